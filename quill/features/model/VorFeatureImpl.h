#pragma once

#include <quill/core/VorEntityPtr.h>
#include <quill/features/VorDiscreteJoinFeature.h>
#include <quill/features/VorHoleElement.h>
#include <quill/features/VorHolePosition.h>
#include <quill/features/VorThread.h>
#include <quill/features/model/Values.h>
#include <quill/hierarchy/VorUnitHierarchy.h>
#include <quill/hierarchy/references/NodePath.h>
#include <quill/hierarchy/references/PathText.h>
#include <quill/pmi/store/ValueTexts.h>
#include <quill/shapes/VorTriStripSet.h>
#include <quill/tarn/pmi/PMIRecords.h>

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <unordered_set>
#include <utility>
#include <vector>

// What features and their parts hold. A class that has nothing but plain values needs no state of its own.

namespace quill::features {

using Triple = std::array<double, 3>;
using Threads = std::vector<VorEntityPtr<VorThread>>;

struct Face {
    int id;
    PathText path;
};
using Faces = std::vector<Face>;

struct AssociatedGeometryRecord {
    int id = 0, type = 0;
    PathText path;
};

/// The assembly that the paths of a feature lead down from. Its parts share it.
struct Home {
    VorHierarchy* node = nullptr; ///< null for a feature of a part, which has no use for paths
    PathText follow(const JtString& path) const;
    VorString textOf(const PathText& path) const { return toVorString(path.from(node)); }
};

struct GeneralAttributeRecord : pmi::GeneralAttribute {
    std::vector<VorString> listValues;
};

struct Label {
    VorString text; ///< empty: there is none
    Triple origin{}, xAxis{1, 0, 0}, yAxis{0, 1, 0};
    double height = 1;
    bool flatToScreen = false;
};

struct Polylines {
    std::vector<int> indices;
    std::vector<float> vertices;
    // Each is empty or has an entry for every polyline.
    std::vector<int> widths;
    std::vector<VorFeature::PolylineStyle> styles;
    std::vector<float> colours;
    int colourComponents = 3;
    bool coloursOpaque = false;

    bool empty() const { return indices.empty() || vertices.empty(); }
};

struct WeldSymbol {
    VorDiscreteJoinFeature::VorSymbolType type = VorDiscreteJoinFeature::VorSYMBOLTYPE_UNSET;
    double radius = 0, height = 0;
    unsigned sides = 3;
};

struct SectionPlane {
    VorString name;
    Triple origin{}, xAxis{1, 0, 0}, zAxis{0, 0, 1};
};

/// A public class with its state: what creators and adders make.
template <class Public, class Impl> class Made : public Public {
  public:
    Made() { this->_impl = new Impl; }
};

/// For the arrays of three that hosts pass. Null is read as zeros, and nothing is written to it.
inline Triple tripleOf(const double* from) { return from ? Triple{from[0], from[1], from[2]} : Triple{}; }
inline void copyOut(const Triple& from, double* to) {
    for (int i = 0; to && i < 3; ++i) to[i] = from[i];
}

} // namespace quill::features

class VorFeatureImpl {
  public:
    virtual ~VorFeatureImpl() = default;
    /// Whether files keep a value of the feature's class under that key.
    bool isReservedName(const JtString& name) const;

    VorFeature::SubType subType = VorFeature::Threaded;
    const std::shared_ptr<quill::features::Home> home = std::make_shared<quill::features::Home>();
    quill::features::Values values;
    std::vector<PMIKeyValue> properties;
    std::vector<quill::features::GeneralAttributeRecord> generalAttributes;
    std::vector<quill::features::AssociatedGeometryRecord> associatedGeometry;
    quill::features::Label label;
    quill::features::Polylines polylines;
    bool isFromFile = false; ///< the next file has it too, however incomplete it is
};

class VorFeatureGroupImpl : public VorFeatureImpl {
  public:
    std::vector<VorEntityPtr<VorFeature>> children;
    std::unordered_set<const VorFeature*> members; ///< the same, to be found among thousands
};

class VorArcWeldFeatureImpl : public VorFeatureImpl {
  public:
    VorEntityPtr<VorTriStripSet> lightweight;
};

class VorDiscreteJoinFeatureImpl : public VorFeatureImpl {
  public:
    quill::features::WeldSymbol symbol;
};

class VorDatumFeatureImpl : public VorFeatureImpl {
  public:
    std::optional<std::array<bool, 3>> controls;
    std::optional<quill::features::SectionPlane> section;
};

class VorHoleFeatureImpl : public VorFeatureImpl {
  public:
    std::vector<VorEntityPtr<VorHoleElement>> holeElements;
    std::vector<VorEntityPtr<VorHolePosition>> holePositions;
};

class VorThreadedFeatureImpl : public VorFeatureImpl {
  public:
    quill::features::Threads threads;
    quill::features::Faces faces;
    std::optional<quill::features::AssociatedGeometryRecord> start;
};

class VorHoleElementImpl {
  public:
    std::shared_ptr<quill::features::Home> home; ///< its feature's
    quill::features::Values values;
    quill::features::Threads threads;
    quill::features::Faces faces;
};

class VorHolePositionImpl {
  public:
    quill::features::Values values;
};

class VorThreadImpl {
  public:
    quill::features::Values values;
};

namespace quill::features {

/// The paths of a feature, and of those that it groups, follow the nodes below that assembly from now on. A
/// feature that another one holds as well stays with that.
void settle(const VorFeature& feature, VorUnitHierarchy& node, PathFinder& paths);
/// Those of the feature alone that don't know their nodes
void follow(const VorFeature& feature, PathFinder& paths);
/// One path, which leads from that node
void follow(PathText& path, VorHierarchy* node, PathFinder& paths);
/// Calls for each path of the feature alone that is open.
void forEachOpenPath(const VorFeature& feature, const std::function<void(const PathText&)>& call);
bool anyPath(const VorFeature& feature, const PathTest& test); ///< whether it holds for one of them

/// Calls for the feature and for those that it groups.
template <class F> void forEachFeature(const VorFeature& feature, const F& call) {
    call(feature);
    if (const auto* group = dynamic_cast<const VorFeatureGroupImpl*>(feature.getImpl()))
        for (const VorFeature* child : group->children) call(*child); // which are no groups
}

/// The state of a feature whose class is known.
template <class Impl> Impl& stateOf(const VorFeature& feature) {
    return static_cast<Impl&>(*feature.getImpl());
}

/// Appends a new element, position or thread.
template <class Public, class Impl, class Base> Public* addTo(std::vector<VorEntityPtr<Base>>& list) {
    VorEntityPtr<Base> made = new Made<Public, Impl>;
    return static_cast<Public*>(list.emplace_back(std::move(made)).get());
}

template <class Element> Element* addElementTo(VorHoleFeatureImpl& hole) {
    auto* element = addTo<Element, VorHoleElementImpl>(hole.holeElements);
    element->getImpl()->home = hole.home;
    return element;
}

} // namespace quill::features
