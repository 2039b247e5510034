#pragma once

#include <quill/pmi/store/ValidationStore.h>
#include <quill/pmi/store/VisualData.h>
#include <quill/pmi/store/_VorPMIEntityImpl.h>
#include <quill/pmi/store/_VorPMIMemberImpl.h>
#include <quill/tarn/pmi/PMIRecords.h>

#include <cstddef>
#include <functional>
#include <memory>
#include <unordered_map>
#include <vector>

class PMIMulticadData;
class VorPMICrosshatchPattern;

/// An annotation, a section or a piece of reference geometry: a table of attributes, and a record with its
/// name, its type and what is drawn for it.
class _VorPMIGenericImpl final : public _VorPMIEntityImpl,
                                 public _VorPMIPropTableUser,
                                 public _VorPMIValidationUser {
  public:
    _VorPMIGenericImpl();
    ~_VorPMIGenericImpl() override;

    /// Its polylines and properties stay empty.
    Jt::PMIAttrGeneric& pmiData() { return _record; }
    const Jt::PMIAttrGeneric& pmiData() const { return _record; }
    int referenceType() const override { return _record.referenceType; }
    const JtString& name() const override { return _record.label; }
    void setName(const JtString& name) override { _record.label = name; }
    void initNameAndId(int id) override;

    PMIPolylineSet polylines;
    std::shared_ptr<PMIMulticadData> multicad; ///< while there is one, its keys are not in the table

    PMITextPolylines& strokesOfText(int index); ///< made when the host asks
    void removeText(int index);

    // Members. The entity owns them; a pointer is good until its member is unset. A name may be a whole
    // path, and an index of -1 means a single member. With `flat` an outline keeps the older form of keys.

    /// Writes its marker key, whether there is one or not.
    VorPMIMember* addChildMember(VorEntity::TypeID type, const JtString& name, int index = -1,
                                 bool flat = false, int visibility = quill::pmi::hidden);
    VorPMIMember* getChildMember(VorEntity::TypeID type, const JtString& name, int index = -1,
                                 bool flat = false);
    /// With all below it; later items move down. A member that isn't there counts as unset.
    int unsetChildMember(VorEntity::TypeID type, const JtString& name, int index = -1, bool flat = false);
    bool hadMembers() const { return _hadMembers; } ///< whether any has been added or fetched
    std::vector<JtString> memberPaths(VorEntity::TypeID type) const; ///< of those that are objects by now

    // The frames of a composite frame, the parameters of a callout, the surface finish of a line weld. A
    // file has them as keys of their holder; they become entities when the first is asked for.

    int numSubEntities() const;
    const auto& subEntities() const { return _subEntities; } ///< those that are entities by now
    int addSubEntity(VorPMIEntity*& sub); ///< a new one of the holder's kind; null when it takes none
    int getSubEntity(int index, VorPMIEntity*& sub);
    int unsetSubEntity(int index);
    using DestinationText = std::function<JtString(const VorPMIAttrAssociation&)>;
    /// Those that are entities by now, as keys of their holder.
    void storeSubEntities(PMIPropData& into, const DestinationText& textOf) const;

    int getCrosshatchPattern(VorPMICrosshatchPattern*& pattern); ///< 0, and untouched, when there is none
    VorPMICrosshatchPattern* addCrosshatchPattern();             ///< null when there is one
    int unsetCrosshatchPattern();                                ///< with its keys

    VorPMIEntity* derivesFrom() const { return _derivesFrom; } ///< the cutting plane symbol of a section
    int setDerivesFrom(VorPMIEntity* symbol);

  private:
    struct Destroy {
        void operator()(const VorEntity* entity) const { quill::destroy(entity); }
    };
    struct Member {
        JtString tail;
        VorEntity::TypeID type;
        std::unique_ptr<VorPMIMember, Destroy> object;
    };
    using Members = std::unordered_map<const quill::pmi::KeyTree*, std::vector<Member>>; // by place

    VorPMIMember* newChildMember(VorEntity::TypeID type, const JtString& path, bool flat);
    void followRemoval(const Place& place) override;
    VorUnitHierarchy* startOfPaths() const override { return ownerNode(); }
    int listFor(const Association& record, int flag) const override;
    VorPMIEntity* newSubEntity();
    void loadSubEntities();

    Jt::PMIAttrGeneric _record;
    std::vector<PMITextPolylines> _strokesForHost; // of the texts
    Members _members;
    bool _hadMembers = false;
    std::unique_ptr<VorPMICrosshatchPattern, Destroy> _pattern;
    VorEntityPtr<VorPMIEntity> _derivesFrom;
};

namespace quill::pmi {
/// Of an entity that is a generic one; else null.
_VorPMIGenericImpl* genericImpl(const VorPMIEntity* entity);
/// The key under which a file has the datum of a frame: the path is compartment, group and place.
JtString datumReferenceKey(const IndexPath& path);
} // namespace quill::pmi
