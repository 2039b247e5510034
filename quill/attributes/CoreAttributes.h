#pragma once

#include <quill/tarn/base/SharedPtr.h>

class JtAttribute;
class JtPropAtom;
class VorAttrib;
class VorEntity;
class VorEntityList;
class VorMaterial;
class VorProperty;
class _VorAttrib;
namespace Jt {
class Material;
}

// From core attributes, as files hold them, to attributes of the interface, and back. Problems go to the list
// of faults, when there is one, and stop nothing.

namespace quill {

/// Fills the material with the values and the state of the core material. False only when one is missing.
bool convertJtMaterial(Jt::Material* core, VorMaterial* material, VorEntityList* faults = nullptr);

/// Copies the flags, the palette index and what each field means for the nodes below.
bool applyAttributeState(const JtAttribute* source, JtAttribute* destination, VorAttrib* attrib,
                         VorEntityList* faults = nullptr);

/// Every property of the core attribute: the name, the override and the pattern name of a material go where
/// they belong, all others become properties of the attribute.
bool copyCorePropertiesToAttrib(JtAttribute* core, VorAttrib* attrib, VorEntityList* faults = nullptr);

/// The core attribute with all that a file says of it. The attribute's own may stand on other holders in that
/// file, and stays as it is.
Jt::SharedPtr<JtAttribute> copyForFile(_VorAttrib& attrib, VorEntity* context = nullptr,
                                       VorEntityList* faults = nullptr);

/// A property from a file. Null for what no property can hold. Without the flag it is visible when its key
/// ends in
/// "::".
VorProperty* createPropertyFromAtoms(const JtPropAtom* key, const JtPropAtom* value, bool isVisible);
VorProperty* createPropertyFromAtoms(const JtPropAtom* key, const JtPropAtom* value);

} // namespace quill
