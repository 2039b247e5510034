/*
 * Checks a facet mesh from filling to reading and to its conversion into bodies. Facets enter
 * through addFacets or addFacetIndices, and the two cannot be mixed in one mesh. The facet count
 * can be read once complete() has closed the mesh, and from then on facets are refused.
 * createXTBodies, in contrast, is called here on meshes that the test has not completed.
 */
#include "XT.h"

namespace {

const double corners[] = {0, 0, 0, 10, 0, 0, 0, 10, 0, 0, 0, 10};
// Three corner numbers per facet. Each edge occurs twice, once in each direction, as 0-2 in the
// first facet and 2-0 in the last, so the four facets close up. Leaving out the last one opens
// three edges.
const int tetrahedron[] = {0, 2, 1, 0, 1, 3, 1, 2, 3, 2, 0, 3};
const double triangle[] = {0, 0, 0, 1, 0, 0, 0, 1, 0}, upwards[] = {0, 0, 1, 0, 0, 1, 0, 0, 1};

class Mesh : public XTTest {
  protected:
    // Lets go of the mesh when the test body ends, ahead of the destruction of the fixture's
    // members.
    void TearDown() override { mesh.reset(); }
    // Gives the mesh the first facets of the index list, without normals. Four make the closed
    // tetrahedron and three an open one.
    int fill(int facets = 4, const int* indices = tetrahedron) {
        return mesh->addFacetIndices(VorMILLIMETERS, 0, 4, corners, 0, nullptr, facets, indices, nullptr,
                                     error);
    }

    // A member initialiser runs after the constructor of XTTest and before SetUp, so the session
    // must already be running by the end of that constructor.
    Ptr<VorXTMesh> mesh = F::createXTMesh(error);
};

// The order of the calls matters, as each refusal depends on the state the earlier ones left:
// empty, then filled by addFacets with normals, then completed.
TEST_F(Mesh, ItIsFilledInOneWayAndThenClosed) {
    const Messages warnings;
    int count = -1;
    EXPECT_FALSE(mesh->complete(error));
    EXPECT_TRUE(mesh->addFacets(1, triangle, upwards, error));
    // The first facet came with normals, so a later one without them is refused.
    EXPECT_FALSE(mesh->addFacets(1, triangle, nullptr, error));
    // The indices 0, 2, 1 fit the three vertices, so it is the way of filling that is refused and
    // not the data.
    EXPECT_FALSE(mesh->addFacetIndices(0, 3, triangle, 3, upwards, 1, tetrahedron, tetrahedron, error));
    EXPECT_FALSE(mesh->getNumberOfFacets(count, error));
    EXPECT_EQ(error, 11533);
    // Completing twice succeeds both times; the second call just adds a warning.
    EXPECT_TRUE(mesh->complete(error) && mesh->complete(error));
    EXPECT_FALSE(mesh->addFacets(1, triangle, upwards, error));
    EXPECT_TRUE(mesh->getNumberOfFacets(count, error));
    EXPECT_EQ(count, 1);
    for (const char* text :
         {"Empty VorXTMesh.", "but no normal information specified.", "has been created with addFacets.",
          "Mesh already completed!", "has been marked completed."})
        EXPECT_THAT(warnings.text(), HasSubstr(text));
}

TEST_F(Mesh, AnIndexOutsideItsArrayIsRefused) {
    // There are four corners, so -1 and 4 are the nearest values outside the range. The temporary
    // array lives until the end of the statement, which covers the call.
    for (const int bad : {-1, 4}) EXPECT_FALSE(fill(1, std::array{0, 1, bad}.data()));
    EXPECT_TRUE(mesh->addFacets(1, triangle, nullptr, error)); // it is still empty
}

TEST_F(Mesh, ItIsReadWholeOrInWindows) {
    ASSERT_TRUE(fill() && mesh->complete(error));
    int facets = 0, vertices = 0, numNormals = -1, *ids = nullptr, *vertexIds = nullptr, *indices = nullptr,
        *normalIndices = nullptr;
    double *places = nullptr, *normals = nullptr;
    ASSERT_TRUE(mesh->getInternals(VorCENTIMETERS, facets, ids, vertices, vertexIds, places, numNormals,
                                   &normals, indices, normalIndices, error));
    EXPECT_THAT(taken(ids, facets), ElementsAre(1, 2, 3, 4));
    EXPECT_EQ(std::tie(vertices, numNormals, normals, normalIndices), std::tuple(4, 0, nullptr, nullptr));
    // The second index is 2, and corner 2 is (0, 10, 0) in millimetres, hence (0, 1, 0) in
    // centimetres.
    EXPECT_THAT(std::vector(places + 3 * indices[1], places + 3 * indices[1] + 3), near({0, 1, 0}));

    // The pointer is a variable of its own because the call takes the array pointer by reference.
    int own[2] = {};
    int* ownIds = own;
    // With the last argument 1 the call writes into arrays that the caller provides. Here these
    // are own and the arrays of the first read, which are large enough for two facets. The window
    // starts at the zero-based facet 1, so the ids are 2 and 3.
    ASSERT_TRUE(mesh->getInternals(1, 2, facets, ownIds, vertices, vertexIds, places, numNormals, nullptr,
                                   indices, normalIndices, error, 1));
    EXPECT_THAT(own, ElementsAre(2, 3));
    // Released, these pointers are null, and the same call must now fail because it has nowhere to
    // write.
    taken(vertexIds, 0), taken(places, 0), taken(indices, 0);
    EXPECT_FALSE(mesh->getInternals(1, 2, facets, ownIds, vertices, vertexIds, places, numNormals, nullptr,
                                    indices, normalIndices, error, 1));

    // Ten facets are asked for from facet 3 on, but one is left, so facets comes back as 1. This
    // form gives nine numbers per facet, here corners 2, 0 and 3, instead of shared vertices.
    ASSERT_TRUE(mesh->getInternals(VorMILLIMETERS, 3, 10, facets, ids, vertexIds, places, nullptr, error));
    EXPECT_THAT(taken(places, 9 * facets), near({0, 10, 0, 0, 0, 0, 0, 0, 10}));
    taken(ids, 0), taken(vertexIds, 0);
}

TEST_F(Mesh, AClosedOneBecomesASolidAndAnOpenOneASheet) {
    for (const auto& [facets, expected] :
         {std::pair{4, VorXTBody::VorBODY_TYPE_SOLID}, {3, VorXTBody::VorBODY_TYPE_SHEET}}) {
        mesh = F::createXTMesh(error);
        fill(facets);
        VorEntityList *bodies = nullptr, *faults = nullptr;
        ASSERT_TRUE(F::createXTBodies(mesh, bodies, faults, error));
        // The second conversion appends to the list that the first one made, which is why its
        // length is 2 below.
        ASSERT_TRUE(F::createXTBodies(mesh, bodies, faults, error)); // the mesh is still the host's
        const Ptr<VorEntityList> held = bodies;
        EXPECT_EQ(faults, nullptr);
        ASSERT_EQ(bodies->length(), 2);
        auto* body = static_cast<VorXTBody*>((*bodies)[0]);
        VorXTBody::VorXTBodyType type;
        VorXTBody::VorXTFacetGeometryType facetType;
        body->findType(type, error);
        body->findFacetGeometryType(facetType, error);
        EXPECT_EQ(std::pair(type, facetType), std::pair(expected, VorXTBody::VorFACET_GEOMETRY_TYPE_ALL));

        ASSERT_TRUE(body->printXML(file.c_str(), error));
        const std::string xml = written();
        int listed = 0;
        // The search goes on one character after the last hit. The space in the pattern keeps out
        // longer names that merely begin with Facet.
        for (std::size_t at = 0; (at = xml.find("<Facet ", at + 1)) != std::string::npos;) ++listed;
        EXPECT_EQ(listed, facets);
        ASSERT_TRUE(body->print(file.c_str(), error));
        EXPECT_THAT(written(), testing::EndsWith("} # end VorXTBody\n"));
    }
}

TEST_F(Mesh, AConversionThatMakesNothingFailsWhateverTheListHeld) {
    fill();
    const Ptr<VorEntityList> held = VorEntityFactory::createEntityList(0);
    // With an entry already in the list, success cannot be judged by whether the list is empty.
    held->append(F::createXTBody(error));
    VorEntityList *bodies = held, *faults = nullptr;
    EXPECT_FALSE(F::createXTBodies(mesh, 0, bodies, faults, error));
    EXPECT_EQ(static_cast<VorFault*>((*Ptr<VorEntityList>(faults))[0])->getContextString(), "Precision");

    // The tetrahedron is closed and becomes a solid, so this filter leaves no body at all and the
    // call fails.
    VorEnvironment::setOption(VorEnvironment::VorXT_BREP_BODY_FILTER, 8); // sheets alone
    EXPECT_FALSE(F::createXTBodies(mesh, bodies, faults, error));
    EXPECT_EQ(static_cast<VorFault*>((*Ptr<VorEntityList>(faults))[faults->length() - 1])->getCode(),
              VorFault::VorXT_MESH_CONVERSION_FAULT);
}

} // namespace
