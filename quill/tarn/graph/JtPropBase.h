#pragma once

#include <quill/tarn/base/memory/Few.h>
#include <quill/tarn/graph/Atoms.h>

/// What carries properties: nodes and attributes. Keys keep the order in which they were added. The trailing
/// bools of the operations have no effect; callers pass them for symmetry with late-loaded pairs.
class JtPropBase : public JtBase {
  public:
    JT_TYPE(JtPropBase, JtBase)

    /// Replaces the value of an equal key in its place. False for a null key or value.
    bool addProp(Jt::SharedPtr<JtPropAtom> key, Jt::SharedPtr<JtPropAtom> value, bool = true);
    Jt::SharedPtr<JtPropAtom> propValue(const JtPropAtom* key,
                                        bool = true) const; ///< null when there is none
    Jt::SharedPtr<JtPropAtom> propValue(const Jt::SharedPtr<JtPropAtom>& key, bool = true) const {
        return propValue(key.get());
    }
    Jt::SharedPtr<JtPropAtom> propValue(const JtString& key) const;
    Jt::SharedPtrVec<JtPropAtom> allPropKeys(bool = true) const;
    int numProps(bool = true) const { return int(_props.size()); }
    bool removeProp(const JtPropAtom* key, bool = true); ///< true also when the key isn't there
    bool removeProp(const Jt::SharedPtr<JtPropAtom>& key, bool = true) { return removeProp(key.get()); }
    bool removeProp(const JtString& key);
    void removeAllProps(bool = true) { _props.clear(); }

    struct Prop {
        Jt::SharedPtr<JtPropAtom> key, value;
    };
    const Jt::Few<Prop>& props() const { return _props; }             ///< in order
    void appendProp(Prop prop) { _props.push_back(std::move(prop)); } ///< for a key known to be new
    void replaceProp(std::size_t index, Prop prop) { _props[index] = std::move(prop); }
    void reserveProps(std::size_t count) { _props.reserve(count); }

  private:
    Jt::Few<Prop> _props;
};

namespace Jt {

/// Key texts that the library itself reads.
extern const SharedPtr<JtPropAtom> jtPropName;             ///< "JT_PROP_NAME"
extern const SharedPtr<JtPropAtom> jtPropMeasurementUnits; ///< "JT_PROP_MEASUREMENT_UNITS"

} // namespace Jt
