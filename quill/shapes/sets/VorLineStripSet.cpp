/*
 * Keeps the line type and width of a line strip set in one core style, where having no style
 * stands for solid with width 1. setDrawStyle turns the interface's type into the core's through
 * coreTypes, and getDrawStyle searches the same table backwards. A type or width that can't be
 * used is reported and passed over, so the other one can still take effect.
 */
#include <quill/shapes/sets/_VorLineStripSet.h>

#include <quill/journal/Call.h>
#include <quill/tarn/graph/attributes/Attributes.h>

#include <algorithm>
#include <iterator>

using namespace quill;

// The core layer's line type for each type of the interface.
static constexpr int coreTypes[] = {0, 1, 2, 3, 4, 5, 7, 8, 6, 9, 10, 11, 12, 13, 14, 15};

_VorLineStripSet::_VorLineStripSet() : ShapeOf(VorEntity::VorLINESTRIPSET) {}
_VorLineStripSet::~_VorLineStripSet() = default;

int _VorLineStripSet::setJtLineStyle(JtLineStyle* style) {
    _style = style;
    return 1;
}
JtLineStyle* _VorLineStripSet::getJtLineStyle() const { return _style.get(); }

int _VorLineStripSet::setDrawStyle(lineType type, float width) {
    Call call(this, className, "setDrawStyle");
    if (call) {
        call.in("type", type);
        call.in("width", width);
    }
    const char* const heading = "VorLineStripSet::setDrawStyle().\n";
    if (type == VorSOLID && width == 1) {
        _style.reset();
        return call.status(1);
    }
    const bool goodWidth = width > 0;
    if (!goodWidth)
        post(VorInfo::VorWARN, heading, "Supplied width must be greater then 0.\n",
             "Ignoring supplied width.\n");
    // Solid with a bad width ends here and leaves the earlier style as it was.
    if (type == VorSOLID && !goodWidth) return call.status(0);

    _style = _style ? _style.clone() : new JtLineStyle; // other shapes of a file may have the same
    if (goodWidth) _style->setLineWidth(width);
    if (type >= 0 && std::size_t(type) < std::size(coreTypes)) {
        // Types 6, 7 and 8 are numbered differently in the core: type 8 is stored as 6, for
        // example, and getDrawStyle finds that 6 at index 8 again.
        _style->setLineType(coreTypes[type]);
        return call.status(1);
    }
    post(VorInfo::VorWARN, heading, "Supplied lineType is not a supported value.\n",
         "Ignoring supplied lineType.\n");
    if (!goodWidth) _style.reset();
    return call.status(goodWidth);
}

void _VorLineStripSet::getDrawStyle(lineType& type, float& width) const {
    Call call(this, className, "getDrawStyle");
    if (call) {
        call.out("type", type);
        call.out("width", width);
    }
    type = VorSOLID;
    width = 1;
    if (!_style) return;
    width = _style->lineWidth();
    const auto* found = std::ranges::find(coreTypes, _style->lineType());
    if (found != std::end(coreTypes))
        type = lineType(found - coreTypes);
    else
        post(VorInfo::VorWARN, "VorLineStripSet::getDrawStyle().\n", "Unrecognised line style located.\n",
             "Ignoring.\n");
}
