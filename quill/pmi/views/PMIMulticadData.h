#pragma once

#include <quill/core/VorString.h>
#include <quill/pmi/VorPMIEnums.h>
#include <quill/pmi/store/_VorPMIPropTableUser.h>
#include <quill/tarn/pmi/PMIRecords.h>

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <unordered_map>

class VorProperty;
class _VorPMIGenericImpl;

/// How a piece of reference geometry is shown. A file has this as keys of the entity, in one of two forms;
/// once the record exists, it is the only place of them.
class PMIMulticadData {
  public:
    /// A value that has a default while it isn't set.
    template <class T> class Field {
      public:
        Field(T standard) : _standard(standard) {}
        const T& value() const { return _value ? *_value : _standard; }
        bool isSet() const { return _value.has_value(); }
        void set(const T& value) { _value = value; }
        void unset() { _value.reset(); }

      private:
        T _standard;
        std::optional<T> _value;
    };
    using Colour = std::array<double, 4>;

    Field<Colour> ambientColour{{0.2, 0.2, 0.2, 1}}, diffuseColour{{0.8, 0.8, 0.8, 1}};
    Field<Colour> specularColour{{0, 0, 0, 1}}, emissionColour{{0, 0, 0, 1}};
    Field<double> shininess{15};
    Field<VorPMIRefGeomDrawType> drawStyleType{VorPMI_LINE_SOLID};
    Field<double> customWidth{-1}; ///< in pixels
    Field<VorPMITextLineThickness> drawStyleWidth{TextThicknessUNSET};
    Field<int> visibility{1};
    Field<int> layer{-1};
    JtString endArrow; ///< "CONE", or nothing
};

namespace quill::pmi {

namespace multicad {
inline constexpr const char *nameKey = "QUILL MULTICAD NAME", *visibilityKey = "QUILL MULTICAD VISIBILITY",
                            *customWidthKey = "QUILL MULTICAD CUSTOM WIDTH",
                            *drawStyleKey = "QUILL MULTICAD DRAW STYLE",
                            *numberedLayerKey = "QUILL MULTICAD LAYER", *colourKey = "QUILL MULTICAD COLOR",
                            *propertyTypesKey = "QUILL MULTICAD CUSTOM PROPERTY TYPES",
                            *referenceGeometryKey = "QUILL MULTICAD REFERENCE GEOM",
                            *centerlineKey = "QUILL MULTICAD CENTERLINE", *endArrowKey = "JT END ARROW TYPE";
} // namespace multicad

/// A custom width as a polyline has it, which a file keeps in 16 bits.
inline int wholePixels(double width) { return width > 0 ? int(std::min(width, 32767.0)) : 0; }

/// The record of a kind of reference geometry; null for all others. Making it takes its keys from the table.
PMIMulticadData* getMulticadData(_VorPMIGenericImpl& entity, bool create = true);
/// The way back: all keys of a piece of reference geometry, in the form that the environment asks for. The
/// entity keeps its record, since neither form holds all of it.
struct MulticadKeys final : _VorPMIPropTableUser {
    explicit MulticadKeys(const _VorPMIGenericImpl& entity);
};

/// Appends the properties of a wire as texts, and the list of their types. Reserved keys are left out with a
/// warning.
void exportMulticadProperties(std::span<VorProperty* const> properties, std::vector<PMIKeyValue>& out,
                              bool allowCenterline = false);
/// The VorProperty::SubType of each key in such a list, up to its first damaged entry.
std::unordered_map<JtString, int> parseCustomPropertyTypes(const JtString& text);

} // namespace quill::pmi
