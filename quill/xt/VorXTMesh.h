#pragma once

#include <quill/xt/VorXTSurface.h>

/// A surface of triangles. Fill it with one of the two calls, as often as needed and always with or always
/// without normals; complete it; then read it, or give it to VorXTEntityFactory::createXTBodies.
class QUILL_API VorXTMesh : public VorXTSurface {
    VOR_CLASS(VorXTMesh, VorXTMESH)

    /// Nine doubles a facet in each array; `normals` may be null.
    int addFacets(VorUnits units, int numFacets, const double* positions, const double* normals, int& error);
    int addFacets(int numFacets, const double* positions, const double* normals, int& error);
    /// Three indices a facet. Relative ones count from the vertices and normals of this call.
    int addFacetIndices(VorUnits units, int isIndexRelative, int numVertices, const double* vertices,
                        int numNormals, const double* normals, int numFacets, const int* verticesIndices,
                        const int* normalIndices, int& error);
    int addFacetIndices(int isIndexRelative, int numVertices, const double* vertices, int numNormals,
                        const double* normals, int numFacets, const int* verticesIndices,
                        const int* normalIndices, int& error);
    int complete(int& error);
    int getNumberOfFacets(int& numFacets, int& error) const;

    // Facet ids count from 1, and a window begins after `startFacetId`. Null for `normals` asks for none.

    /// Over shared vertices. With `useApplicationMemory` the caller's own arrays are filled.
    int getInternals(VorUnits units, int startFacetId, int maxNumFacets, int& numFacets, int*& facetIds,
                     int& numVertices, int*& vertexIds, double*& vertices, int& numNormals, double** normals,
                     int*& verticesIndices, int*& normalIndices, int& error,
                     int useApplicationMemory = 0) const;
    int getInternals(int startFacetId, int maxNumFacets, int& numFacets, int*& facetIds, int& numVertices,
                     int*& vertexIds, double*& vertices, int& numNormals, double** normals,
                     int*& verticesIndices, int*& normalIndices, int& error,
                     int useApplicationMemory = 0) const;
    int getInternals(VorUnits units, int& numFacets, int*& facetIds, int& numVertices, int*& vertexIds,
                     double*& vertices, int& numNormals, double** normals, int*& verticesIndices,
                     int*& normalIndices, int& error) const;
    int getInternals(int& numFacets, int*& facetIds, int& numVertices, int*& vertexIds, double*& vertices,
                     int& numNormals, double** normals, int*& verticesIndices, int*& normalIndices,
                     int& error) const;
    /// Each facet with corners of its own.
    int getInternals(VorUnits units, int startFacetId, int maxNumFacets, int& numFacets, int*& facetIds,
                     int*& vertexIds, double*& positions, double** normals, int& error) const;
    int getInternals(int startFacetId, int maxNumFacets, int& numFacets, int*& facetIds, int*& vertexIds,
                     double*& positions, double** normals, int& error) const;
    int getInternals(VorUnits units, int& numFacets, int*& facetIds, int*& vertexIds, double*& positions,
                     double** normals, int& error) const;
    int getInternals(int& numFacets, int*& facetIds, int*& vertexIds, double*& positions, double** normals,
                     int& error) const;
};
