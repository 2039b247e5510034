#pragma once

#include <quill/pmi/VorPMIGenericEntity.h>

class VorPMIReference;

/// PMI that can point at other things and carry a finished picture of itself.
class QUILL_API VorPMIVisualEntity : public VorPMIGenericEntity {
  public:
    VOR_PMI_HANDLE(VorPMIVisualEntity, VorPMIVISUALENTITY)

    /// What the entity is about: geometry or other PMI, in its own node or in the one that the path leads to.
    /// A reason of -1 becomes the usual one for that kind of destination.
    int addReference(const VorPMIReference& destination, int reason, int origin);
    int addReference(int dstId, int dstType, const VorString& path, int reason);
    int numReference(int& number) const;
    int getReference(int index, VorPMIReference& destination, int& reason, int& origin) const;
    int getReference(int index, int& dstId, int& dstType, VorString& path, int& reason) const;
    int getReference(int index, int& dstId, int& dstType, VorString& path) const;
    int unsetReference(int index);

    /// Only 1 switches these on.
    int getShowFlatToScreenOnly(int& flatToScreenOnly) const;
    int setShowFlatToScreenOnly(int flatToScreenOnly);
    int getUseNameAsAnnotation(int& useName) const;
    int setUseNameAsAnnotation(int useName);

    /// An empty text unsets its colour. The getter succeeds when it finds any of the three.
    int getVisualColour(VorString& textBackground, VorString& textForeground, VorString& geometry) const;
    int setVisualColour(const VorString& textBackground, const VorString& textForeground,
                        const VorString& geometry, VorPMIPropertyVisibility visibility);
    /// Of the text's background, from 0 to 100; 0 and 100 until they are set.
    int getVisualOpacity(unsigned& inPlane, unsigned& flatToScreen) const;
    int setVisualOpacity(const unsigned& inPlane, const unsigned& flatToScreen,
                         VorPMIPropertyVisibility visibility);
    /// The plane of all that is drawn in two dimensions, kept in single precision.
    int getVisualFrame(double origin[3], double bottomRight[3], double topLeft[3]) const;
    int setVisualFrame(const double origin[3], const double bottomRight[3], const double topLeft[3]);
    int unsetVisualFrame();
    int getVisualTextHeight(float& height) const; ///< the first text sets it too
    int setVisualTextHeight(float height);

    // Polygons and polylines. Primitive i lies between entry i and entry i + 1 of its indices; widths,
    // styles, colours and identifiers have one entry a primitive, or are null. The getters hand out arrays
    // for VorEntityFactory::deleteMemory.

    /// `primTypes` holds pairs: the number of primitives at the end of a run, and their type. Data that is
    /// refused leaves the entity without polygons.
    int setVisualPolygonData(int dim, int primIndexLength, int primTypeLength, int iNumVertices,
                             const int* primTypes, const int* primIndices, const int* vertIndices,
                             bool normalBinding, bool colorBinding, bool texcoordBinding,
                             const float* pgVertices, const float* pgNormals, const float* pgColors,
                             const float* pgTexcoords, const unsigned* identifiers = nullptr);
    int getVisualPolygonData(int& dim, int& primIndexLength, int& primTypeLength, int& iNumVertices,
                             int*& primTypes, int*& primIndices, int*& vertIndices, bool& normalBinding,
                             bool& colorBinding, bool& texcoordBinding, float*& pgVertices, float*& pgNormals,
                             float*& pgColors, float*& pgTexcoords, unsigned*& identifiers) const;
    int getVisualPolygonData(int& dim, int& primIndexLength, int& primTypeLength, int& iNumVertices,
                             int*& primTypes, int*& primIndices, int*& vertIndices, bool& normalBinding,
                             bool& colorBinding, bool& texcoordBinding, float*& pgVertices, float*& pgNormals,
                             float*& pgColors, float*& pgTexcoords) const;
    int getVisualPolygonDataOutline(int& polyDim, int& nLines, int*& indices, float*& vertices) const;
    int unsetVisualPolygonData();

    /// Colours have 3 or 4 components from 0 to 1.
    int setVisualPolylines(int dimension, int indicesLength, int typesLength, const int* indices,
                           const int* types, const double* vertices, const int* width = nullptr,
                           const VorPMIPolylineStyle* styles = nullptr, int colourComponents = 0,
                           const double* colours = nullptr, const unsigned* identifiers = nullptr);
    int getVisualPolylines(int& dimension, int& indicesLength, int& typesLength, int*& indices, int*& types,
                           double*& vertices, int*& width, VorPMIPolylineStyle*& styles,
                           int& colourComponents, double*& colours, unsigned*& identifiers) const;
    int getVisualPolylines(int& dimension, int& indicesLength, int& typesLength, int*& indices, int*& types,
                           double*& vertices, int*& width, VorPMIPolylineStyle*& styles,
                           int& colourComponents, double*& colours) const;
    int unsetVisualPolylines();

    // Texts as they are laid out. A box is three points in the frame: origin, bottom right, top left. A
    // colour outside 0 to 1 is left out with a warning; a text without colour answers -1 for each component.

    int addVisualTextData(const VorString& text, const double box[6], int font, double slant, int orientation,
                          const double* rgba);
    int addVisualTextData(const VorString& text, const double box[6], int font, double slant,
                          int orientation);
    int addVisualTextData(int font, const VorString& text, const double box[6], int numColourComponent,
                          const double* colour, int hasId, unsigned id);
    int numVisualTextData(int& number) const;
    int getVisualTextData(int index, int& font, VorString& text, double box[6], int& numColourComponent,
                          double colour[4], int& hasId, unsigned& id) const;
    int getVisualTextData(int index, VorString& text, double box[6], int& font, double& slant,
                          int& orientation, double colour[4]) const;
    int getVisualTextData(int index, VorString& text, double box[6], int& font, double& slant,
                          int& orientation) const;
    int unsetVisualTextData(int index);

    /// The strokes of a text, kept in single precision. The getter's arrays stay the entity's, and are good
    /// until that text or its strokes are set or unset.
    int setVisualTextDataPolyline(int index, int polyDim, int primIndexLength, int polyTypesLength,
                                  const int* primIndices, const int* polyTypes, const double* polylines);
    int getVisualTextDataPolyline(int index, int& polyDim, int& primIndexLength, int& polyTypesLength,
                                  int*& primIndices, int*& polyTypes, double*& polylines) const;
    int unsetVisualTextDataPolyline(int index);
};
