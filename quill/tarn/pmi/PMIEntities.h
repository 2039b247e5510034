#pragma once

#include <quill/tarn/base/Vectors.h>
#include <quill/tarn/pmi/PMIProperties.h>

// What a PMIDataManager holds and hands out. Each lives, at one address, as long as its manager.

namespace Jt {
class PMISegment;
}

/// What a typed id can name. The values go into files.
enum PMIClass : int {
    PMI_DIMENSION = 0, // to PMI_COORD_SYSTEM: the typed arrays of older files
    PMI_NOTE,
    PMI_DATUM_FEATURE_SYMBOL,
    PMI_DATUM_TARGET,
    PMI_FEATURE_CONTROL_FRAME,
    PMI_LINE_WELD,
    PMI_SPOT_WELD,
    PMI_MEASUREMENT_POINT,
    PMI_SURFACE_FINISH,
    PMI_LOCATOR,
    PMI_REFERENCE_FRAME,
    PMI_COORD_SYSTEM,
    PMI_DESIGN_GROUP,
    PMI_NO_CLASS,
    PMI_VERTEX,
    PMI_EDGE,
    PMI_FACE,
    PMI_MODEL_VIEW,
    PMI_GENERIC,
    PMI_WIRE = 19,
    PMI_NODE = 21,
    PMI_BODY = 22,
    PMI_CONTAINER = 23,
};

/// A class and a number in it: directly the id, or else the place of a CAD tag in the manager.
struct PMITypedID {
    int type = PMI_NO_CLASS;
    int index = -1;
    bool direct = true;

    bool operator==(const PMITypedID&) const = default;
};

class PMIEntity {
  public:
    PMIEntity() = default;
    PMIEntity(const PMIEntity&) = delete;
    virtual ~PMIEntity() = default;

    virtual const JtString& name() const = 0;
    int nodeId() const { return _nodeId; }

  private:
    friend class PMIDataManager;
    friend class Jt::PMISegment;
    JtCADTag _tag;
    int _nodeId = -1;
};

class PMIBasicData : public PMIEntity {
  public:
    virtual const JtString& userLabel() const = 0;
};

class PMIDataGeneric : public PMIBasicData, public PMIPropData {
  public:
    enum Kind : int { GENERIC = 1, VIEW_STYLE = 784, FEATURE = 0x8000 };

    const JtString& name() const override { return _record.typeName; }
    const JtString& userLabel() const override { return _record.label; }
    int typeCode() const { return _record.typeCode; } ///< 0: none
    bool isFlagSet(int flag) const { return (_record.displayFlags & flag) != 0; }
    bool isOfType(int kind) const {
        return kind == GENERIC || _record.typeCode == kind || _record.parentCode == kind;
    }
    /// All but the properties, which are atoms now.
    const Jt::PMIAttrGeneric& record() const { return _record; }

  private:
    friend class PMIDataManager;
    friend class Jt::PMISegment;
    Jt::PMIAttrGeneric _record;
};

class PMIDesignGroup : public PMIEntity {
  public:
    const JtString& name() const override { return _record.name; }
    const JtString& groupName() const { return _record.name; }
    const Jt::PMIAttrDesignGroup& record() const { return _record; }

  private:
    friend class PMIDataManager;
    friend class Jt::PMISegment;
    Jt::PMIAttrDesignGroup _record;
};

class PMIModelView : public PMIEntity, public PMIPropData {
  public:
    const JtString& name() const override { return _record.name; }
    const JtString& viewName() const { return _record.name; }
    /// All but the properties, which are atoms now.
    const Jt::PMIAttrModelView& record() const { return _record; }

  private:
    friend class PMIDataManager;
    friend class Jt::PMISegment;
    Jt::PMIAttrModelView _record;
};

struct PMIAssociation {
    struct End {
        PMITypedID id;
        int nodeId = -1;
        JtString path; ///< of the occurrence that owns it; empty for the node itself
    };

    End source, destination;
    int reason = 0;

    const JtString& srcOwningEntity() const { return source.path; }
    const JtString& dstOwningEntity() const { return destination.path; }
};

/// Two texts, by their numbers for PMIDataManager::GetString.
struct PMIStringPair {
    int key = -1, value = -1;
};

/// An entity of the twelve typed arrays of older files. One shape serves them all; what a kind doesn't have
/// stays empty.
struct PMI3dData : PMIBasicData {
    struct TextItem {
        int stringId = -1;   ///< for PMIDataManager::GetString
        Prim2dTextData data; ///< without its text and the dimension of its strokes
    };

    JtString label, ownText;
    float scale = 0;
    std::uint8_t displayField = 0;
    std::array<float, 9> frame{};
    std::vector<TextItem> texts;
    Jt::PMIPolylineData polylines; ///< only measurement points, spot welds and frames know their dimension
    Jt::PolygonData polygon;
    int urlFlag = 0;
    JtString levelText;
    JtVec3f anchorPoint, normalDirection;
    JtVec3f measurementDirection, coordinateDirection; ///< of a measurement point
    JtVec3f approachDirection, clampingDirection;      ///< of a spot weld

    const JtString& name() const override { return label; }
    const JtString& userLabel() const override { return label; }
    const JtString& text() const { return ownText; }
    const JtString& coordSystemName() const { return ownText; }
    const JtString& level() const { return levelText; }
    const std::vector<float>& nonTextPolyline() const { return polylines.vertices; }
};
using PMIDataMp = PMI3dData;
using PMIDataSw = PMI3dData;
using PMICoordSystem = PMI3dData;
