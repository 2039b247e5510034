#pragma once

#include <quill/attributes/VorAttrib.h>
#include <quill/attributes/properties/_VorPropTable.h>
#include <quill/journal/Call.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/text/JtString.h>

#include <array>

class JtAttribute;
class VorEntityList;

/// What all attributes have behind their public class: the core attribute that a file stores, and what is put
/// onto it only while a file is written.
class _VorAttrib {
  public:
    /// Null for null, and for the kinds that stand outside this scheme: unsupported attributes and XT
    /// materials.
    static _VorAttrib* cast(const VorAttrib* attrib);
    /// The same for every kind.
    static _VorAttrib* partOf(const VorAttrib* attrib) { return attrib ? attrib->part() : nullptr; }

    int init(JtAttribute* core); ///< takes another core attribute in place of its own
    JtAttribute* getJtAttribute() const { return _core.get(); }

    // What a file gets beside the core attribute's own values. Each is taken back after the file is written.
    int applyName();
    int unapplyName();
    int applyProperties(VorEntity* context, VorEntityList* faults);
    int unapplyProperties();
    virtual void applyFieldScopes() {} ///< of materials: what each field means for the nodes below

    bool setFinal(bool final);
    bool getIgnoreFlag(bool& flag) const;
    bool setIgnoreFlag(bool ignore);

    /// A shape may hold a transform of any scope, other holders only their own.
    int setScope(VorAttrib::Scope scope, VorEntity::TypeID holderType);
    VorAttrib::Scope scope() const { return _scope; }
    static inline std::size_t scopeChanges = 0; ///< of all attributes
    /// Whether both core attributes are one object, or of one class with equal values.
    virtual bool equals(const _VorAttrib& other) const;

    /// How much red, green and blue there is in its colours. It never tells two apart that count as equal.
    virtual std::array<double, 3> tint() const { return {}; }

    /// The class of an attribute that has no name, scope or properties; null for all others.
    virtual const char* bareKind() const { return nullptr; }

    const JtString& name() const { return _name; }
    void setName(const JtString& name) { _name = name; }
    _VorPropTable& properties() { return _properties; }
    const _VorPropTable& properties() const { return _properties; }
    int deleteProp(const VorString& key, bool isHidden); ///< the key with or without "::"
    bool needsJt81() const { return _needsJt81; }        ///< whether only newer files can hold the attribute

  protected:
    explicit _VorAttrib(Jt::SharedPtr<JtAttribute> core, VorAttrib::Scope scope = VorAttrib::VorINHERITED);
    _VorAttrib(const _VorAttrib&) = delete;
    virtual ~_VorAttrib();
    /// False after a message.
    virtual bool acceptsScope(VorAttrib::Scope, VorEntity::TypeID) const { return true; }

    bool _needsJt81 = false;

  private:
    Jt::SharedPtr<JtAttribute> _core;
    JtString _name;
    VorAttrib::Scope _scope;
    _VorPropTable _properties;
};

namespace quill {

/// The comparison that each kind of attribute offers for itself.
template <class T> int equalAttribs(const T& a, const char* parameter, const T& b) {
    Call call(&a, T::className, "operator==");
    if (call) call.in(parameter, b);
    return call.status(_VorAttrib::partOf(&a)->equals(*_VorAttrib::partOf(&b)));
}

} // namespace quill
