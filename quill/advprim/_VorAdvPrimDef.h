#pragma once

#include <quill/JtBrep/primitives/AnalyticPrimitive.h>
#include <quill/advprim/VorAdvPrimDef.h>
#include <quill/advprim/VorAdvPrimLoop.h>
#include <quill/advprim/VorAdvPrimProfile.h>
#include <quill/core/VorEntityPtr.h>

#include <array>
#include <initializer_list>
#include <span>
#include <string_view>
#include <vector>

class VorEntityList;
namespace Jt {
struct PrimLoopList;
}

namespace quill {

class Call;

/// What one setter of a definition sets.
struct DefField {
    std::string_view setter;
    std::array<const char*, 3> names; ///< of its parameters; null after the last one
    bool (*accepts)(const double* numbers);
    int width = 1; ///< of each parameter
};

/// A class of definitions. Its fields stand in the order of its creator, which is that of the core's values.
struct DefKind {
    enum Section { plain, loops, profile };
    enum Caps { never, asGiven, asFlag };

    VorEntity::TypeID type;
    const char* className;
    VorAdvPrimDef* (*make)(const DefKind&);
    const char* creator; ///< as the journal names it
    const char* word;    ///< for the creator's message, where it has one
    Jt::PrimKind coreKind;
    std::span<const DefField> fields;
    Caps caps;
    Section section;
};

const DefKind* findDefKind(VorEntity::TypeID type); ///< null for any class without objects of its own
const DefKind* findDefKind(const Jt::AecPrimitive<double>& primitive);

} // namespace quill

/// What every definition holds, and what it does with it by the rows of its kind.
class _VorAdvPrimDef {
  public:
    // One pointer for each parameter that is made of doubles
    using Inputs = std::initializer_list<const double*>;
    using Outputs = std::initializer_list<double*>;
    struct OtherOutputs {
        int* capped = nullptr;
        VorEntityList** loopList = nullptr;
        VorAdvPrimProfile** profile = nullptr;
    };

    static _VorAdvPrimDef& of(const VorAdvPrimDef& def) { return *def.part(); }
    static _VorAdvPrimDef* cast(const VorEntity* entity); ///< null for what is no definition
    const quill::DefKind& kind() const { return _kind; }

    /// Takes the placement and the values unchecked. One that is null leaves the definition invalid.
    void init(quill::Call& call, Inputs values, int capped);
    int isValidPrimData() const; ///< warns when it isn't

    int set(const char* setter, Inputs values);
    int setIsCapped(int capped);
    int getInternals(Outputs values, const OtherOutputs& others) const;
    int numNullFaces() const { return int(_values[0]); }

    /// Null without a section, or with a curve that describes none. Raises for what the core refuses.
    Jt::PrimitivePtr toCorePrimitive() const;
    /// Null unless all of its section can be had. It isn't validated.
    static VorEntityPtr<VorAdvPrimDef> fromCorePrimitive(const Jt::AecPrimitive<double>& primitive);

  protected:
    _VorAdvPrimDef(VorAdvPrimDef& self, const quill::DefKind& kind) : _self(self), _kind(kind) {}
    ~_VorAdvPrimDef() = default;

  private:
    friend class VorAdvPrimDef;
    friend class VorAdvPrimAreaBaseDef;
    friend class VorAdvPrimProfileBaseDef;

    /// Calls `visit(name, width, numbers)` for the placement and then for each value.
    template <class Def, class Visit> static void forEachParameter(Def& def, Visit&& visit);
    void storeCapped(int capped) { _capped = _kind.caps == quill::DefKind::asFlag ? capped != 0 : capped; }
    bool toCoreSection(Jt::PrimLoopList& section) const;
    bool takeSectionFromCore(const Jt::PrimLoopList& section);

    VorAdvPrimDef& _self;
    const quill::DefKind& _kind;
    Jt::PrimFrame _frame;
    Jt::PrimValues _values{};
    int _capped = 0;
    std::vector<VorEntityPtr<VorAdvPrimLoop>> _loops;
    VorEntityPtr<VorAdvPrimProfile> _profile;
};
