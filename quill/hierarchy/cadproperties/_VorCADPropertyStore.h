#pragma once

#include <quill/hierarchy/VorAssembly.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/base/text/JtString.h>

#include <array>
#include <vector>

class JtPropAtom;
class KivMetaDataNode;

/// What a CAD system says about an assembly, a part, an annotation or a model view: mass properties, names,
/// and the counts and measures by which a receiver checks a translation. Every value has a number and a key
/// in files. Getters clear their outputs and answer false for a value that isn't there.
class _VorCADPropertyStore {
  public:
    enum Id : unsigned {
        massUnits = 1,
        mass = 2,
        assertedMass = 3,
        volume = 4,
        assertedVolume = 5,
        surfaceArea = 6,
        assertedSurfaceArea = 7,
        density = 8,
        assertedDensity = 9,
        materialThickness = 10,
        centerOfGravity = 11,
        assertedCenterOfGravity = 12,
        cadSource = 13,
        cadPartName = 14,
        forceUnits = 15,
        youngsModulus = 16,
        momentOfInertia = 17, ///< the last one whose key a node writes with "::" behind it
        firstCount = 18,
        modelViewCount = 40,
        lastCount = 50,
        childInstanceCount = 51,
        polylineLength = 52, ///< the first of five lengths and areas with a unit of their own
        associatedArea = 56,
        pmiCentroid = 57,
        notionalSolidCentroid = 58,
        pmiString = 59,
        associatedOrigins = 60,
        attachedOrigins = 61,
        viewString = 62,
        cameraPoints = 63, ///< in pairs
        viewOrigins = 64,
        versionMajor = 65,
        versionMinor = 66,
    };

    /// Empty for a number without a key.
    static const JtString& propertyKey(unsigned id, bool& suffix);
    static unsigned propertyId(const JtString& key); ///< 0 when there is none

    /// Whether a node's property is really one of these. `suffixPos` is where "::" stands in the key, or -1.
    static bool isCadPropertyKey(const JtString& key, int suffixPos);
    /// The same for the validation values that an entity of that type may have.
    static bool isCadPropertyKey(const JtString& key, VorEntity::TypeID type, int suffixPos);
    /// The CAD key that a host's key would collide with: keys without "::" are compared without regard to
    /// case.
    static bool findCadPropertyKey(const VorString& key, JtString& found);
    bool hasProperty(const JtString& key) const;

    bool setCount(unsigned id, unsigned count);
    bool getCount(unsigned id, unsigned& count) const;
    bool setDouble(unsigned id, double value);
    bool getDouble(unsigned id, double& value) const;
    bool setPoint(unsigned id, double x, double y, double z);
    bool getPoint(unsigned id, double& x, double& y, double& z) const;
    bool setUnits(unsigned id, unsigned unit); ///< of the length, area or point of that number
    bool getUnits(unsigned id, unsigned& unit) const;
    bool setString(unsigned id, const JtString& text);
    bool setString(unsigned id, const VorString& text);
    const JtString& getString(unsigned id) const;
    bool getString(unsigned id, VorString& text) const;
    bool addPoint(unsigned id, double x, double y, double z);
    bool numPoints(unsigned id, unsigned& count) const;
    bool getPoint(unsigned id, int index, double& x, double& y, double& z) const;

    // Each of these takes only its own number.
    bool setMassUnits(unsigned id, unsigned unit);
    bool getMassUnits(unsigned id, unsigned& unit) const;
    bool setForceUnits(unsigned id, unsigned unit);
    bool getForceUnits(unsigned id, unsigned& unit) const;
    bool setMomentOfInertia(unsigned id, double xx, double yy, double zz, double xy, double xz, double yz);
    bool getMomentOfInertia(unsigned id, double& xx, double& yy, double& zz, double& xy, double& xz,
                            double& yz) const;

    bool setValidationVersion(int major, int minor); ///< a minor of 0 leaves the old one
    bool getValidationVersion(int& major, int& minor) const;

    // Nodes keep the values as properties, annotations and model views as pairs of texts.

    struct Text {
        JtString key, value;
    };
    void writeProperties(KivMetaDataNode& node) const;
    /// False for a value that can't be read. The node is the one that warnings name.
    bool readProperty(const JtString& key, const JtPropAtom* value, VorHierarchy& node);
    std::vector<Text> annotationProperties() const;
    std::vector<Text> modelViewProperties() const;
    bool assignProperty(const JtString& key, const JtString& value);

  private:
    using Point = std::array<double, 3>;

    // A node has a handful of values, so they lie side by side.
    template <class T> class Values {
      public:
        const T* find(unsigned id) const {
            for (const auto& [key, value] : _values)
                if (key == id) return &value;
            return nullptr;
        }
        T& operator[](unsigned id) {
            for (auto& [key, value] : _values)
                if (key == id) return value;
            return _values.emplace_back(id, T()).second;
        }

      private:
        std::vector<std::pair<unsigned, T>> _values;
    };

    Jt::SharedPtr<JtPropAtom> valueAtom(unsigned id) const;
    void writeProperty(unsigned id, KivMetaDataNode& node) const;
    bool writeVersion(KivMetaDataNode& node) const;
    bool readInertia(const JtString& text);
    bool readVersion(const JtPropAtom& value);

    Values<unsigned> _counts;
    Values<double> _doubles;
    Values<Point> _points;
    Values<unsigned> _units;
    Values<JtString> _texts;
    Values<std::vector<Point>> _pointLists;
    std::vector<double> _inertia; // xx, yy, zz, xy, xz, yz, or nothing
    unsigned _massUnits = 0;
    unsigned _forceUnits = 0;
};

namespace quill {

// The number of a value from the kind by which a node, an annotation or a model view calls it. False for a
// kind that has none.
bool unitHierarchyCountPropertyId(int kind, unsigned& id);
bool validationCountPropertyId(int kind, unsigned& id); ///< of a model view
bool assemblyCountPropertyId(int kind, unsigned& id);
bool assemblyCentroidPropertyId(int kind, unsigned& id);
bool validationLengthPropertyId(int kind, unsigned& id);
bool validationAreaPropertyId(int kind, unsigned& id);
bool validationCentroidPropertyId(int kind, unsigned& id);
bool annotationOriginPropertyId(int kind, unsigned& id);
bool modelViewOriginPropertyId(int kind, unsigned& id);

} // namespace quill
