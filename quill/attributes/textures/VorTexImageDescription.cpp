/*
 * Lets a host describe an image's pixels, layout and mipmap levels, and read the description back.
 * Two descriptors are kept side by side: _descriptor, which the setters change, and _given, which
 * records the pixels as a texture or a file delivered them. setDescriptor() and loadFromFile() set
 * both alike, and fitsPixels() later compares them to find out whether the host's changes ask for
 * more bytes than were given. Setters check a value before storing it, so a refused call leaves
 * the description as it was.
 */
#include <quill/attributes/textures/_VorTexImageDescription.h>

#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>
#include <quill/tarn/base/Errors.h>

using namespace quill;

namespace {

// The sizes are cast to std::uint16_t when stored, and this is the largest value that survives the
// cast.
constexpr int maxSize = 65535; // what a description can hold

int refuseDescription(const char* heading, const char* why) {
    post(VorInfo::VorWARN, heading, why);
    return 0;
}

// Used when setting and when reading back. The casts to unsigned turn negative values into very
// large ones, so testing the upper end is enough.
int checkPixels(int dataType, int format, const char* heading) {
    if (unsigned(dataType) > VorTexImageDescription::VorPXLDATA_TYPE_INT)
        return refuseDescription(heading, " Not a valid dataType \n");
    if (unsigned(format) > VorTexImageDescription::VorPXLFMT_BGRA)
        return refuseDescription(heading, " Not a valid format \n");
    return 1;
}

bool isAlignment(int bytes) { return bytes == 1 || bytes == 2 || bytes == 4 || bytes == 8; }
// Counts run from 1 to maxLevels, but indices only from 0 to maxLevels - 1.
bool isLevel(int level) { return level >= 0 && level < JtImageDescriptor::maxLevels; }

// With one dimension y is not looked at: 1, 256, 0 passes, while 2, 256, 0 is refused.
int checkSizes(int numDimensions, int x, int y) {
    const char* heading = " VorTexImageDescription::setImageDimensions: \n";
    if (numDimensions != 1 && numDimensions != 2)
        return refuseDescription(heading, " Valid value for numDimensions are 1 and 2 \n");
    if (x < 1) return refuseDescription(heading, " X_size cannot be less than 1 \n");
    if (numDimensions == 2 && y < 1) return refuseDescription(heading, " Y_size cannot be less than 1\n");
    if (x > maxSize || (numDimensions == 2 && y > maxSize))
        return refuseDescription(heading, " Sizes cannot be more than 65535 \n");
    return 1;
}

} // namespace

// Both descriptors start out equal, so any later difference is the host's doing. The image loaded
// from a file is let go, since the pixels now described come from elsewhere.
void _VorTexImageDescription::setDescriptor(const JtImageDescriptor& descriptor) {
    _descriptor = _given = descriptor;
    _image = {};
}

// Each level in use is looked up by its address among all the given levels, because the host may
// have moved a pointer to another level. If a level was given with 64 bytes and the description
// now needs 256 at that address, the answer is false. Addresses that were not given, such as the
// host's own memory, are not measured, as their size is not known here.
bool _VorTexImageDescription::fitsPixels() const {
    for (int level = 0; level < _descriptor.numLevels; ++level)
        for (int given = 0; given < _given.numLevels; ++given)
            if (_given.levels[given] && _given.levels[given] == _descriptor.levels[level] &&
                _descriptor.levelBytes(level) > _given.levelBytes(given))
                return false;
    return true;
}

// On failure both descriptors keep their old values, though the loader has already been handed
// _image to write to.
bool _VorTexImageDescription::loadFromFile(const VorString& fileName) {
    const char* heading = "VorEntityFactory::createTexImageDescription( )\n";
    if (fileName.isEmpty()) return refuseDescription(heading, "Cannot create from empty file name.\n");
    bool ok = false;
    try {
        // Without an image manager nothing is loaded and ok stays false, which ends in the same
        // message as a failed load.
        if (g_pInstanceJtImageIOMgr) g_pInstanceJtImageIOMgr->loadImage(utf8(fileName), _image, ok);
    } catch (const Jt::StdException&) {
        // The loader may have set ok before it raised, so it is put back.
        ok = false;
    }
    if (!ok) return refuseDescription(heading, "Cannot load file.\n");
    _descriptor = _given = _image.description();
    return true;
}

// Any flag but 0 counts as shared, so a host that sets 5 reads back 1.
int VorTexImageDescription::setShareImageFlag(int flag) {
    Call call(this, className, "setShareImageFlag");
    if (call) call.in("flag", flag);
    impl(*this)._descriptor.shared = flag != 0;
    return call.status(1);
}

int VorTexImageDescription::getShareImageFlag(int& flag) const {
    Call call(this, className, "getShareImageFlag");
    if (call) call.out("flag", flag);
    flag = impl(*this).descriptor().shared;
    return call.status(1);
}

// Every value is refused, 0 included, and nothing is stored.
int VorTexImageDescription::setNumBorderPixels(int numBorderPixels) {
    Call call(this, className, "setNumBorderPixels");
    if (call) call.in("numBorderPixels", numBorderPixels);
    return call.status(refuseDescription("VorTexImageDescription::setNumBorderPixels( )\n",
                                         "Reading and writing borders is no longer supported\n"));
}

// The host's variable is left untouched, so it must not be read after this call.
int VorTexImageDescription::getNumBorderPixels(int& numBorderPixels) const {
    Call call(this, className, "getNumBorderPixels");
    if (call) call.out("numBorderPixels", numBorderPixels);
    return call.status(refuseDescription("VorTexImageDescription::getNumBorderPixels( )\n",
                                         "Reading and writing borders is no longer supported\n"));
}

int VorTexImageDescription::setRowAlignment(int alignment) {
    Call call(this, className, "setRowAlignment");
    if (call) call.in("alignment", alignment);
    if (!isAlignment(alignment))
        return call.status(refuseDescription(" _VorTexImageDescription::setRowAlignment : \n",
                                             " Valid values are 1,2,4 and 8 \n"));
    impl(*this)._descriptor.rowAlignment = alignment;
    return call.status(1);
}

int VorTexImageDescription::getRowAlignment(int& alignment) const {
    Call call(this, className, "getRowAlignment");
    if (call) call.out("alignment", alignment);
    alignment = impl(*this).descriptor().rowAlignment;
    // The value is handed out in any case, and the status tells whether it is one that
    // setRowAlignment would accept.
    return call.status(isAlignment(alignment));
}

int VorTexImageDescription::setPixelParameters(VorPixelDataType dataType, VorPixelFormat format) {
    Call call(this, className, "setPixelParameters");
    if (call) call.in("dataType", dataType), call.in("format", format);
    // Both values are checked before either is stored, so a bad format cannot leave a new data
    // type behind.
    if (!checkPixels(dataType, format, "_VorTexImageDescription::setPixelParameters : \n"))
        return call.status(0);
    impl(*this)._descriptor.dataType = dataType;
    impl(*this)._descriptor.format = format;
    return call.status(1);
}

int VorTexImageDescription::getPixelParameters(VorPixelDataType& dataType, VorPixelFormat& format) const {
    Call call(this, className, "getPixelParameters");
    if (call) call.out("dataType", dataType), call.out("format", format);
    dataType = VorPixelDataType(impl(*this).descriptor().dataType);
    format = VorPixelFormat(impl(*this).descriptor().format);
    // The values have been written by now. A type or format outside the known range is therefore
    // still returned, with status 0 and a warning.
    return call.status(checkPixels(dataType, format, "_VorTexImageDescription::getPixelParameters : \n"));
}

// The depth is recorded in the call but otherwise ignored, and is always stored as 1. With 1, 256,
// 7, 9 the description becomes 256 by 1 by 1.
int VorTexImageDescription::setImageDimensions(int numDimensions, int x_size, int y_size, int z_size) {
    Call call(this, className, "setImageDimensions");
    if (call) {
        call.in("numDimensions", numDimensions);
        call.in("x_size", x_size), call.in("y_size", y_size), call.in("z_size", z_size);
    }
    if (!checkSizes(numDimensions, x_size, y_size)) return call.status(0);
    JtImageDescriptor& descriptor = impl(*this)._descriptor;
    descriptor.dimensions = numDimensions;
    descriptor.xSize = std::uint16_t(x_size);
    descriptor.ySize = std::uint16_t(numDimensions == 1 ? 1 : y_size);
    descriptor.zSize = 1;
    return call.status(1);
}

int VorTexImageDescription::getImageDimensions(int& numDimensions, int& x_size, int& y_size,
                                               int& z_size) const {
    Call call(this, className, "getImageDimensions");
    if (call) {
        call.out("numDimensions", numDimensions);
        call.out("x_size", x_size), call.out("y_size", y_size), call.out("z_size", z_size);
    }
    const JtImageDescriptor& descriptor = impl(*this).descriptor();
    numDimensions = descriptor.dimensions;
    x_size = descriptor.xSize;
    y_size = descriptor.ySize;
    z_size = descriptor.zSize;
    // The sizes beyond the stated dimensions must be 1: 1, 64, 1, 1 is good, and 1, 64, 2, 1 is
    // not. Three dimensions pass here although setImageDimensions takes only 1 or 2, as a
    // descriptor may also come from a texture or a file.
    return call.status(numDimensions >= 1 && numDimensions <= 3 && x_size >= 1 && y_size >= 1 &&
                       z_size >= 1 && (numDimensions > 1 || y_size == 1) &&
                       (numDimensions > 2 || z_size == 1));
}

// Changes only the count; the level pointers stay as they are. A number out of range returns 0
// without a message.
int VorTexImageDescription::setNumMipMaps(int numMipMaps) {
    Call call(this, className, "setNumMipMaps");
    if (call) call.in("numMipMaps", numMipMaps);
    if (numMipMaps < 1 || numMipMaps > JtImageDescriptor::maxLevels) return call.status(0);
    impl(*this)._descriptor.numLevels = std::uint16_t(numMipMaps);
    return call.status(1);
}

int VorTexImageDescription::getNumMipMaps(int& numMipMaps) const {
    Call call(this, className, "getNumMipMaps");
    if (call) call.out("numMipMaps", numMipMaps);
    numMipMaps = impl(*this).descriptor().numLevels;
    return call.status(1);
}

// Stores the address and copies no pixels, so the memory has to outlive the use of this
// description. The level may lie beyond the current number of mipmaps.
int VorTexImageDescription::setImageDataPtr(int mipMaps, void* imagePtr) {
    Call call(this, className, "setImageDataPtr");
    if (call) call.in("mipMaps", mipMaps), call.in("imagePtr", imagePtr);
    const char* heading = "VorTexImageDescription::setImageDataPtr: \n";
    if (!imagePtr) return call.status(refuseDescription(heading, " image data is not valid \n"));
    if (!isLevel(mipMaps))
        return call.status(refuseDescription(heading, " invalid MipMips index supplied\n"));
    _VorTexImageDescription& self = impl(*this);
    // This must come before the new pointer is stored, as it compares with the old one. Forgetting
    // the given address keeps fitsPixels() from measuring unrelated memory that later turns up at
    // the same place. While _image holds pixels of its own the record stays, so a pointer put back
    // to them is still measured.
    if (self._image.pixels().empty() && self._descriptor.levels[mipMaps] != imagePtr)
        self._given.levels[mipMaps] = nullptr; // that texture may be gone, and its memory the host's
    self._descriptor.levels[mipMaps] = imagePtr;
    return call.status(1);
}

int VorTexImageDescription::getImageDataPtr(int mipMaps, void*& imagePtr) const {
    Call call(this, className, "getImageDataPtr");
    if (call) call.in("mipMaps", mipMaps), call.out("imagePtr", imagePtr);
    // The index is checked against maxLevels, not the number of mipmaps in use. A refused index
    // leaves imagePtr unchanged.
    if (!isLevel(mipMaps))
        return call.status(refuseDescription("VorTexImageDescription::getImageDataPtr: \n",
                                             " invalid MipMips index supplied\n"));
    imagePtr = impl(*this).descriptor().levels[mipMaps];
    return call.status(1);
}
