#pragma once

#include <quill/core/VorEntity.h>
#include <quill/tarn/base/text/JtString.h>

#include <memory>

class _VorCADPropertyStore;

/// The values by which a receiver checks an annotation or a model view. Few have any.
class _VorPMIValidationUser {
  public:
    _VorCADPropertyStore* getValidationStore(bool create);
    const _VorCADPropertyStore* validationStore() const { return _store.get(); }
    /// Takes a property of a file if it is one of these values. The type is that of the one who has them.
    bool takeValidation(const JtString& key, const JtString& value, VorEntity::TypeID type);

  protected:
    _VorPMIValidationUser();
    ~_VorPMIValidationUser();

  private:
    std::unique_ptr<_VorCADPropertyStore> _store;
};
