#pragma once

#include <quill/attributes/VorProperty.h>
#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

class VorAttrib;
class VorClientData;
class VorLight;
class VorMaterial;
class VorPoint;
class VorTexImage;
class VorTransform;
class _VorHierarchy;

/// A node of the product structure: what assemblies, parts and instances have in common. Nodes come from
/// VorEntityFactory. An assembly holds a reference on each of its children, so releasing the root releases
/// the tree. What a getter hands out stays the node's and carries no reference for the caller.
///
/// Operations answer 1 for success and 0 for failure unless they answer a value. A node is known among its
/// siblings by its name and its id. VorEnvironment::VorHIERARCHY_DUPLICATE_IDS says whether a host may give
/// an id to several nodes of one name; the library issues each id once among siblings. An instance passes
/// shared properties and shared attributes on to the node that it places.
class QUILL_API VorHierarchy : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorHierarchy, VorHIERARCHY)

    /// The identifiers that other systems know a node by. Item ids belong to the assembly or part, instance
    /// ids to its place in the structure.
    VOR_ENUM(VorRefIdType, VorREFID_UNKNOWN, VorITEM_REFID_PDM, VorITEM_REFID_CAD, VorINST_REFID_PDM,
             VorINST_REFID_CAD, VorITEM_REFID_NAME, VorINST_CLONE_PDM, VorINST_CSID_SUBSET,
             VorINST_CSID_MEMBER)

    VorString name() const; ///< an instance without a name answers that of the node it places
    int setName(const VorString& name);
    int version() const;
    int setId(int instId);
    int getId(int& instId); ///< issues an id when the node has none yet
    int setReferenceId(VorRefIdType idType, const VorString& id);
    int getReferenceId(VorRefIdType idType, VorString& id) const;
    VorHierarchy* parent() const; ///< null for a root
    void setClientData(VorClientData* data);
    VorClientData* getClientData() const;

    /// Properties are found by their key as a file holds it: a visible one is "Colour::", a hidden one
    /// "Colour".
    int addProp(VorProperty* prop);
    int getProp(int index, VorString& key, VorProperty*& prop) const;
    int getProp(const VorString& key, VorProperty*& prop) const;
    int numProps(VorProperty::Visibility visType, int& numProps) const;
    int numProps(int& numProps) const;
    int deleteProp(int index);
    int deleteProp(const VorString& key);

    /// Attributes are counted and indexed by type, shared ones first; VorEntity::VorATTRIB takes all of them.
    int addAttrib(VorAttrib* attrib);
    int deleteAttrib(VorAttrib* theAttrib);
    int deleteAttrib(int index, VorEntity::TypeID type);
    int getAttrib(int index, VorAttrib*& theAttrib, VorEntity::TypeID type) const;
    int numAttribs(VorEntity::TypeID type) const;
    /// A setter replaces every attribute of its kind; null only removes them. A getter hands out the first
    /// one, which is a shared one if there is any, or null with success when there is none.
    int setTransform(VorTransform* xform);
    int getTransform(VorTransform*& xform) const;
    int setMaterial(VorMaterial* material);
    int getMaterial(VorMaterial*& material) const;
    int setTexImage(VorTexImage* texImage);
    int getTexImage(VorTexImage*& texImage) const;
    int setLight(VorLight* light);
    int getLight(VorLight*& light) const;

    int setBBox(VorPoint* min, VorPoint* max);
    /// What the file said or a host has set; null for a new node. It doesn't follow edits.
    int getBBox(VorPoint*& min, VorPoint*& max) const;

    /// The positions that the node takes one after the other in a motion.
    int addFrames(VorTransform** sequence, int size);
    int numFrames() const;
    int getFrame(int index, VorTransform*& aFrame) const;
    int setNumFrames(int numFrames); ///< only to fewer than there are
    int resetMotionList();

    /// The file that the node was read from or is to be written to. An instance answers for the node it
    /// places.
    int setJtFilename(const VorString& jtFilename);
    int getJtFilename(VorString& jtFilename, int& major, int& minor) const;
    int getJtFilename(VorString& jtFilename) const;
    int getJtFileVersion(int& major, int& minor) const; ///< -1 and -1 unless it was read from a file

  protected:
    friend class _VorHierarchy;
    explicit VorHierarchy(_VorHierarchy& block) : _block(block) {}
    VorHierarchy(const VorHierarchy&) = delete; ///< it would share what the other holds
    ~VorHierarchy() override = default;

    _VorHierarchy& _block; // what the node holds
};
