#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/xt/bodies/_VorXTBody.h>
#include <quill/xt/geometry/GeometryValues.h>

#include <array>
#include <fstream>
#include <string>

class VorMaterial;

namespace quill {

/// The walk down a body that both dumps share. It knows what lies below each entity, and in which order; a
/// writer says what an entity looks like. Nothing more is written after the first error.
class Dump {
  public:
    bool open(const VorString& outputFile, const char* defaultName);
    int close(); ///< answers the error of the whole dump

  protected:
    Dump(XTUnits units, const char* method) : _units(resolved(units)), _method(method) {}
    virtual ~Dump() = default;

    void walk(const VorXTEntity* entity); ///< null is nothing

    // Each is called for one entity, and calls `below` where those under it belong.
    virtual void write(const _VorXTBody&) = 0;
    virtual void write(const _VorXTRegion&) = 0;
    virtual void write(const _VorXTShell&) = 0;
    virtual void write(const _VorXTFacade&) = 0;
    virtual void write(const _VorXTFace&) = 0;
    virtual void write(const _VorXTLoop&) = 0;
    virtual void write(const _VorXTFin&) = 0;
    virtual void write(const _VorXTEdge&) = 0;
    virtual void write(const _VorXTSpoke&) = 0;
    virtual void write(const _VorXTVertex&) = 0;
    virtual void write(const _VorXTEntityMoniker&) = 0;
    /// With its values in metres; null for a class that has none.
    virtual void write(const VorXTGeometry&, const XTClass&, XTValues* values) = 0;
    virtual bool wants(const VorXTEntity&) { return true; }
    void below(const VorXTEntity& entity);

    bool failed(); ///< also looks at the file
    double scale(const char* owner) const;
    std::string unitsName() const;
    static std::array<JtVec4f, 4>
    colorsOf(const VorMaterial& material); ///< ambient, diffuse, specular, emission

    template <class Values> void join(const Values& values, const char* separator) {
        const char* before = "";
        for (const auto& value : values) _out << std::exchange(before, separator) << value;
    }
    template <class T> void join(const JtFixedVec<T, 4>& color, const char* separator) {
        join(std::span(color.data(), 4), separator);
    }
    void join(const XTField& field, const char* separator);

    std::ofstream _out;
    int _error = 0; ///< for the getters, too
    const VorUnits _units;

  private:
    const char* _method;
};

} // namespace quill
