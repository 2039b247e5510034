#pragma once

#include <quill/tarn/base/JtCADTag.h>
#include <quill/tarn/pmi/PMIDrawing.h>

// What a caller fills and hands to a PMIDataManager. All are plain values, empty at first.

struct PMIKeyValue {
    JtString key, value;
    int hidden = 0;          ///< of the value
    std::uint64_t flags = 0; ///< of the value

    bool operator==(const PMIKeyValue&) const = default;
};

namespace Jt {

/// An annotation, a piece of reference geometry, a section, the style of a view or a feature.
struct PMIAttrGeneric {
    enum DisplayFlag : std::uint16_t { FLAT_TO_SCREEN = 1, NAME_AS_TEXT = 2, NOT_PRIME = 4 };

    JtString label; ///< the entity's own name
    std::uint16_t typeCode = 0;
    JtString typeName; ///< "Dimension"
    std::uint16_t parentCode = 0;
    JtString parentName;   ///< "PMI"
    int referenceType = 0; ///< its entity type as the end of an association
    std::uint16_t displayFlags = 0;
    int valid = 0;
    int flag = 0; ///< 1 for measurement points and spot welds of older files
    int displayField = 0, displayKind = 0;
    float textHeight = 0, textScale = 0;
    std::array<float, 9> frame{}; ///< origin, a point along x, a point along y
    std::vector<Prim2dTextData> texts;
    PMIPolylineData polylines;
    PolygonData polygon;
    std::vector<PMIKeyValue> properties;

    bool operator==(const PMIAttrGeneric&) const = default;
};

struct PMIAttrDesignGroup {
    struct Attribute {
        enum Kind : int { INTEGER = 1, REAL = 2, TEXT = 3 };

        int kind = 0; ///< which of the three values counts
        JtString label, description;
        int integer = 0;
        double real = 0;
        JtString text;

        bool operator==(const Attribute&) const = default;
    };

    std::array<std::uint32_t, 2> words{}; ///< kept as they are
    JtString name;
    std::vector<Attribute> attributes;

    bool operator==(const PMIAttrDesignGroup&) const = default;
};

struct PMIAttrModelView {
    std::array<float, 4> eyeDirection{}; ///< an axis and the angle about it
    std::array<float, 3> eyePosition{}, targetPoint{}, viewAngle{};
    float viewportDiameter = 0, clipThickness = 0;
    int clipFlag = 0, activeFlag = 0, viewId = 0;
    JtString name;
    std::vector<PMIKeyValue> properties;

    bool operator==(const PMIAttrModelView&) const = default;
};

struct PMIAttrAssociation {
    struct End {
        int entityType = 0, id = -1;
        int nodeId = -1;
        JtCADTag tag;
    };

    End source, destination;
    int reason = 0;
};

} // namespace Jt
