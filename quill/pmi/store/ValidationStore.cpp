/*
 * Holds validation values in a store that is made only when first needed; takeValidation tests the
 * key beforehand, so that other properties make none.
 */
#include <quill/pmi/store/ValidationStore.h>

#include <quill/hierarchy/cadproperties/_VorCADPropertyStore.h>

// Defined here, where _VorCADPropertyStore is complete, as unique_ptr needs that to delete it.
_VorPMIValidationUser::_VorPMIValidationUser() = default;
_VorPMIValidationUser::~_VorPMIValidationUser() = default;

_VorCADPropertyStore* _VorPMIValidationUser::getValidationStore(bool create) {
    if (!_store && create) _store = std::make_unique<_VorCADPropertyStore>();
    return _store.get();
}

bool _VorPMIValidationUser::takeValidation(const JtString& key, const JtString& value,
                                           VorEntity::TypeID type) {
    if (!_VorCADPropertyStore::isCadPropertyKey(key, type, -1)) return false;
    getValidationStore(true)->assignProperty(key, value);
    return true;
}
