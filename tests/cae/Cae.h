/*
 * Provides what the CAE tests share: a small mesh over the corners of a square, whose nodes and
 * elements can be given numbers, and a fixture that sends a model through a file and back. The
 * numbers go to the one manager that both refer to, so ids made through a Plate are found through
 * the fixture. A trip empties that manager between writing and reading, so what it holds
 * afterwards came from the file.
 */
#pragma once

#include <roads/Models.h>
#include <roads/Road.h>
#include <roads/content/Cae.h>

#include <gmock/gmock.h>

#include <numeric>

using namespace content;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The largest int, 2147483647, fills the unused half of a pair: id(none, 5) asks for node 5, and
// id(7, none) for element 7 without a node. The manager refuses it as the number of a node.
constexpr int none = 0x7FFFFFFF;
constexpr auto scalar = CaeArray::VorCAE_RESULT_TYPE_SCALAR, vector = CaeArray::VorCAE_RESULT_TYPE_VECTOR,
               tensor = CaeArray::VorCAE_RESULT_TYPE_TENSOR;
constexpr auto atNodes = CaeArray::VorCAE_LOCATION_NODAL, atElements = CaeArray::VorCAE_LOCATION_ELEMENTAL,
               atElementNodes = CaeArray::VorCAE_LOCATION_ELEMENT_NODAL;
using List = VorEntityPtr<VorEntityList>;
using StepLegend = VorCaeResultQuantityStepLegend;

/// Two primitives over the corners of a square, each with records of its own: triangles that share an edge,
/// lines, or groups of points.
struct Plate {
    explicit Plate(VorEntity::TypeID kind = VorEntity::VorTRISTRIPSET, const char* name = "plate") {
        using F = VorEntityFactory;
        shape = kind == VorEntity::VorTRISTRIPSET ? static_cast<VorShape*>(F::createTriStripSet())
                : kind == VorEntity::VorPOINTSET  ? static_cast<VorShape*>(F::createPointSet())
                                                  : F::createLineStripSet();
        shape->addPrim(corners, 3);
        // Starts one corner later, so corners 1 and 2 occur in both primitives: six records at
        // four places.
        shape->addPrim(corners + 3, 3);
        part = F::createPart(name, 1);
        part->addPolyShape(shape, 0);
    }

    // At most four, the size of the arrays. The places come from corners, so node first + 2 lies
    // at (0, 1, 0).
    List nodes(int first, int count = 4) {
        int ids[4];
        std::iota(ids, ids + 4, first);
        float* locations[] = {corners, corners + 3, corners + 6, corners + 9};
        VorEntityList* made = nullptr;
        EXPECT_TRUE(manager.createCaeIds(ids, count, locations, shape, made));
        return made;
    }
    List groups() {
        List list = VorEntityFactory::createEntityList();
        for (const int strip : {0, 1}) {
            VorTessGroup* group = VorEntityFactory::createTessGroup();
            group->setTriStripSet(static_cast<VorTriStripSet*>(shape.get()));
            group->addSetNum(strip);
            list->append(group);
        }
        return list;
    }
    List elements(int first) {
        int ids[] = {first, first + 1}, indices[] = {0, 1};
        VorEntityList* made = nullptr;
        auto* points = dynamic_cast<VorPointSet*>(shape.get());
        EXPECT_TRUE(points    ? manager.createCaeIds(ids, 2, points, indices, made)
                    : lines() ? manager.createCaeIds(ids, 2, lines(), indices, made)
                              : manager.createCaeIds(ids, 2, groups(), made));
        return made;
    }
    // For lines and triangles. Both elements number a shared corner alike: with first = 10,
    // element 10 has nodes 10, 11, 12 and element 11 has 11, 12, 13.
    List elementNodes(int first) {
        int ids[] = {first, first + 1}, indices[] = {0, 1}, counts[] = {3, 3};
        int numbers[] = {first, first + 1, first + 2, first + 3}, *nodes[] = {numbers, numbers + 1};
        float* locations[] = {corners, corners + 3};
        VorEntityList* made = nullptr;
        EXPECT_TRUE(lines() ? manager.createCaeIds(ids, lines(), indices, 2, nodes, locations, counts, made)
                            : manager.createCaeIds(ids, groups(), 2, nodes, locations, counts, made));
        return made;
    }
    List ids(VorCaeManager::Location kind, int first) {
        return kind == atNodes ? nodes(first) : kind == atElements ? elements(first) : elementNodes(first);
    }
    void move(float by) { // along x
        const VorEntityPtr<VorTransform> there = VorEntityFactory::createTransform();
        there->translate(by, 0, 0);
        shape->applyTransform(there);
        // Ids made later take their places from corners, which must therefore follow the shape.
        for (int corner = 0; corner < 4; ++corner) corners[3 * corner] += by;
    }
    VorLineStripSet* lines() { return dynamic_cast<VorLineStripSet*>(shape.get()); }

    // The manager must be on when a Plate is made, as there is none to refer to while
    // VorCAE_MANAGER_ENABLE is 0.
    VorCaeManager& manager = *VorEntityFactory::getCaeManager();
    float corners[12] = {0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 1, 0};
    VorEntityPtr<VorShape> shape;
    VorEntityPtr<VorPart> part;
};

/// A host with the options that exporter and importer have at first
class CaeTest : public RoadTest {
  protected:
    CaeTest() {
        exporter = VorEntityFactory::createCADExporter();
        importer = VorEntityFactory::createCADImporter();
    }
    /// What a host finds who starts anew with the file
    VorEntityPtr<VorHierarchy> again(VorHierarchy* root) {
        // Each trip has its own directory, out1, out2 and so on, so a model that came from one
        // trip isn't written over its own file by the next.
        const std::string below = "out" + std::to_string(++_trips);
        EXPECT_TRUE(write(root, below));
        EXPECT_THAT(codes, IsEmpty());
        manager.destroyAll();
        std::ostringstream file;
        file << below << "/" << root->name() << ".jt";
        return read(file.str());
    }
    // Two colours of three numbers each, and the first two numbers of the ramp, 0 and 0.1, as
    // custom values.
    StepLegend* localLegend(const char* description, double min = 0, double max = 1) {
        return manager.createCaeResultQuantityStepLocalLegend(StepLegend::VorCAE_SCALE_CUSTOM, ramp, 6,
                                                              description, ramp, 2, min, max);
    }
    // Null if the manager has no such id.
    VorCaeId* id(int element, int node) {
        VorCaeId* found = nullptr;
        manager.caeId(element, node, found);
        return found;
    }

    VorCaeManager& manager = *VorEntityFactory::getCaeManager();
    const double ramp[6] = {0, 0.1, 1, 1, 0.5, 0};

  private:
    int _trips = 0;
};
