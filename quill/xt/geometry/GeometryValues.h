#pragma once

#include <quill/journal/Call.h>
#include <quill/xt/geometry/GeometryClasses.h>

#include <array>
#include <span>
#include <variant>
#include <vector>

// The values of points, curves and surfaces. Each class lists its fields once, in the order of its creator's
// arguments (GeometryClasses.cpp); creating, reading, the journal and both dumps go by that list.

namespace quill {

struct XTField {
    enum Kind {
        plain,
        count,     ///< 1 or more
        length,    ///< in the caller's units outside, in metres inside
        direction, ///< brought to length 1
        poles,     ///< control points: their coordinates are lengths when they lie in space
        curve,     ///< the tag of what it is built on, as the next
        surface,
    };

    const char* name;
    Kind kind;
    std::variant<int*, bool*, double*, MBL_vector*, std::vector<int>*, std::vector<double>*> value;
    const char* label; ///< in the text dump; null when it has no line there
    const char* xml;
    std::array<const int*, 3> factors{}; ///< of an array: the counts whose product is its size
    const bool* rational = nullptr;      ///< of control points, whose last factor is their dimension
    const char* creatorName = name;

    int size() const;                ///< how many numbers; 0 when the counts are bad
    std::span<double> reals() const; ///< none for a field of another type
};

using XTArgument = std::variant<int, bool, double, const int*, const double*, VorXTCurve*, VorXTSurface*>;
using XTArguments = std::initializer_list<XTArgument>;
using XTOutput = std::variant<int*, bool*, double*, int**, double**, VorXTCurve**, VorXTSurface**>;
using XTOutputs = std::initializer_list<XTOutput>;

/// One record of the store, seen field by field.
class XTValues {
  public:
    virtual ~XTValues() = default;
    virtual int ask(int tag) = 0;

    /// The first step of a creator: takes the single numbers, and journals all arguments.
    void take(XTArguments arguments, Call& call);
    /// The second: checks and converts, and gives `made` its new store entity. Answers the error.
    int build(int store, VorXTGeometry& made, XTUnits units, XTArguments arguments);

    bool hasLengths() const;
    void toUnits(double scale); ///< from metres
    void journal(XTOutputs outputs, Call& call);
    void handOut(XTOutputs outputs, const XTGeometry& of);

    std::vector<XTField> fields;

  protected:
    virtual int create(int store, int& tag) const = 0;

  private:
    template <class F> void forLengths(F&& change);

    std::array<int, 17> _sizes{}; // of the arrays that went out, for the journal
};

// The NURBS form of any curve or surface.
std::unique_ptr<XTValues> valuesOf(MBL_bcurve*& record);
std::unique_ptr<XTValues> valuesOf(MBL_bsurf*& record);

int getXTInternals(const VorXTGeometry& self, const char* owner, XTUnits units, XTOutputs outputs,
                   int& error);
template <class T> int getXTInternals(const T& self, XTUnits units, XTOutputs outputs, int& error) {
    return getXTInternals(self, T::className, units, outputs, error);
}

void clearOutputs(XTOutputs outputs);

} // namespace quill
