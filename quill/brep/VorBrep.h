#pragma once

#include <quill/brep/VorTopology.h>
#include <quill/core/VorString.h>

class VorEdge;
class VorEntityList;
class VorPoint;
class VorRegion;
class VorTessParams;
class VorWire;

/// The exact geometry of a part: regions of trimmed faces, and wires. One that was read from a file makes its
/// regions when they are first asked for.
class QUILL_API VorBrep : public VorTopology {
    VOR_CLASS(VorBrep, VorBREP)

    int addChild(VorEdge* edge); ///< a file keeps only the edges of faces
    int addChild(VorWire* wire);
    int addChild(VorRegion* region);
    int getChild(VorEdge*& edge, int index) const;
    int getChild(VorWire*& wire, int index) const;
    int getChild(VorRegion*& region, int index);
    int deleteChild(VorEntity::TypeID type, int index); ///< VorREGION, VorEDGE or VorWIRE
    int numChildren(VorEntity::TypeID type);

    /// Whether meshes get texture coordinates though no face has a texture.
    void texCoordGenerationON();
    void texCoordGenerationFF();

    /// The box that relative tolerances of an export are measured by. One that was set stays, a computed one
    /// follows edits.
    int setBBox(VorPoint* lowerPt, VorPoint* upperPt);
    int getBBox(VorPoint*& lowerPt, VorPoint*& upperPt) const; ///< new points, the caller's
    void calcBBox();

    int print(const VorString& outputFile); ///< as text; an empty name stands for "VorBrepInfo.out"

    /// A new list of strip sets, the caller's: one for each look of faces. The face group of a face is its
    /// place among all faces. A face that can't be meshed is named in a warning and left out.
    int tessellate(VorTessParams* params, VorEntityList*& tessResult);

    /// By its box and by how many entities of each kind it has.
    int operator==(const VorBrep& otherBrep) const;
    int operator!=(const VorBrep& other) const { return !(*this == other); }
};
