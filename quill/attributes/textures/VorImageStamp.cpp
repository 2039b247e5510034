/*
 * Handles image stamps: pictures at one of nine screen positions, with a resolution for each axis.
 * In the core a stamp is a TexImage that four properties mark as such. applyStampProperties writes
 * these from the fields, and readImageStampProperties recognises and reads them, for
 * isImageStampTexture as well as for initFromCore. The keys and the kinds of atom must therefore
 * agree on both sides.
 */
#include <quill/attributes/textures/_VorImageStamp.h>

#include <quill/attributes/VorTexImage.h>
#include <quill/core/CoreCalls.h>
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/graph/attributes/TexImage.h>

using namespace quill;

namespace {

// The value under a key, when it is of that kind.
template <class Atom> const Atom* read(const JtAttribute& core, const char* key) {
    return Jt::as<const Atom>(core.propValue(JtString(key)).get());
}

// A file may hold any number.
int toDPI(float value) { return value >= 1 && value < 1e9f ? int(value) : 0; }

bool readImageStampProperties(const JtAttribute* core, int& position, int& xDPI, int& yDPI) {
    // A stamp has four properties, so a texture with fewer is turned down before any look-up.
    if (!core || !core->isA(Jt::TexImage::classTypeID()) || core->numProps() < 4) return false;
    const auto* mark = read<JtStringPropAtom>(*core, "Watermark");
    const auto* location = read<JtInt32PropAtom>(*core, "Location");
    const auto* x = read<JtFloat32PropAtom>(*core, "X DPI");
    const auto* y = read<JtFloat32PropAtom>(*core, "Y DPI");
    // A value of the wrong kind counts as missing. The outputs are written only after this, so a
    // texture that is no stamp leaves them alone.
    if (!mark || !(mark->value() == "Watermark") || !location || !x || !y) return false;
    position = location->value();
    // Cut to a whole number: 300.7 gives 300. A value below 1, from 1e9 on, or not a number gives
    // 0, which keeps the conversion to int in range.
    xDPI = toDPI(x->value());
    yDPI = toDPI(y->value());
    return true;
}

} // namespace

bool quill::isImageStampTexture(const JtAttribute* core) {
    int position, xDPI, yDPI;
    return readImageStampProperties(core, position, xDPI, yDPI);
}

_VorImageStamp::_VorImageStamp() : _VorAttrib(new Jt::TexImage(VorTexImage::VorTEXTYPE_IMAGE_2D_POST)) {}

int _VorImageStamp::loadFromFile(const VorString& fileName, VorScreenPosition position, int xDPI, int yDPI) {
    // No file name is no failure, but position and resolution are then not set either.
    if (fileName.isEmpty()) return 1;
    Jt::SharedPtr<Jt::TexImage> loaded;
    if (!callCore(loaded, [&](auto& out) { out = Jt::TexImage::s_LoadImage(utf8(fileName)); })) {
        post(VorInfo::VorERROR, "VorEntityFactory::createImageStamp()\n", "Unable to load image from file \"",
             fileName, "\".\n");
        return 0;
    }
    init(loaded.get());
    return setScreenPosition(position) && setDPI(xDPI, yDPI);
}

int _VorImageStamp::initFromCore(Jt::TexImage* core) {
    int position, xDPI, yDPI;
    // The properties are read first, so that a texture that is no stamp doesn't get to init.
    if (!readImageStampProperties(core, position, xDPI, yDPI) || !init(core)) return 0;
    // Goes through the setter: a position outside 1 to 9 in a file gives a message and leaves the
    // one the stamp has.
    setScreenPosition(VorScreenPosition(position));
    // Set directly, as setDPI refuses 0.
    _xDPI = xDPI; // 0 is what a stamp without a resolution was written with
    _yDPI = yDPI;
    return 1;
}

int _VorImageStamp::applyStampProperties() {
    JtAttribute* core = getJtAttribute();
    const auto mark = Jt::make<JtStringPropAtom>("Watermark");
    core->addProp(Jt::make<JtStringPropAtom>("X DPI"), Jt::make<JtFloat32PropAtom>(float(_xDPI)));
    core->addProp(Jt::make<JtStringPropAtom>("Y DPI"), Jt::make<JtFloat32PropAtom>(float(_yDPI)));
    core->addProp(Jt::make<JtStringPropAtom>("Location"), Jt::make<JtInt32PropAtom>(_position));
    // One atom serves as both key and value; the reader checks that the value is this very text.
    core->addProp(mark, mark);
    return 1;
}

int VorImageStamp::getDPI(int& nXDPI, int& nYDPI) const {
    Call call(this, className, "getDPI");
    if (call) call.out("nXDPI", nXDPI), call.out("nYDPI", nYDPI);
    const auto& stamp = static_cast<const _VorImageStamp&>(*this);
    nXDPI = stamp._xDPI;
    nYDPI = stamp._yDPI;
    return call.status(1);
}

int VorImageStamp::setDPI(int nXDPI, int nYDPI) {
    Call call(this, className, "setDPI");
    if (call) call.in("nXDPI", nXDPI), call.in("nYDPI", nYDPI);
    // Both axes are checked before the return, so each bad one gets its message. Neither field
    // changes unless both are good.
    if (nXDPI < 1) post(VorInfo::VorERROR, "VorImageStamp::setDPI()\n", "X DPI should be greater than 0. \n");
    if (nYDPI < 1) post(VorInfo::VorERROR, "VorImageStamp::setDPI()\n", "Y DPI should be greater than 0. \n");
    if (nXDPI < 1 || nYDPI < 1) return call.status(0);
    auto& stamp = static_cast<_VorImageStamp&>(*this);
    stamp._xDPI = nXDPI;
    stamp._yDPI = nYDPI;
    return call.status(1);
}

int VorImageStamp::getScreenPosition(VorScreenPosition& nPosition) const {
    Call call(this, className, "getScreenPosition");
    if (call) call.out("nPosition", nPosition);
    nPosition = static_cast<const _VorImageStamp&>(*this)._position;
    return call.status(1);
}

int VorImageStamp::setScreenPosition(VorScreenPosition nPosition) {
    Call call(this, className, "setScreenPosition");
    if (call) call.in("nPosition", nPosition);
    if (nPosition < VorSCREENPOSITION_TOP_LEFT || nPosition > VorSCREENPOSITION_BOTTOM_RIGHT)
        post(VorInfo::VorERROR, "VorImageStamp::setScreenPosition()\n",
             "Screen position must be between 1 and 9. \n");
    else
        static_cast<_VorImageStamp&>(*this)._position = nPosition;
    return call.status(1);
}
