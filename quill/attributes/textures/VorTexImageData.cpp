/*
 * Carries a host's requests about a texture's pictures to the core texture, either as pixel
 * descriptions in memory or as storage locations of files. The methods that return a status open a
 * Call, check their arguments and whether the texture is a cube map, and then run the core work
 * inside succeeds(), so that a missing core or a raised Jt::StdException ends as status 0. Size,
 * data type, format and the mipmap flag are kept on the implementation object. setImageData(
 * void** ) builds its descriptor from the first three, so set them before calling it.
 */
#include <quill/attributes/textures/_VorTexImage.h>

#include <quill/attributes/textures/_VorTexImageDescription.h>
#include <quill/core/Message.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/graph/attributes/TexImage.h>
#include <quill/tarn/storage/JtStorageLocation.h>

#include <algorithm>

// The images of a texture: from memory, or by the names of files.

using namespace quill;

namespace {

using Faces = Jt::TexImage::Faces;
using Locations = Jt::TexImage::Locations;

// The result is always 0, so a caller can pass it straight to call.status() or put it on the right
// of ||, where the message is posted only after the work on the left has failed.
int refuse(VorInfo::Streams level, const char* heading, const char* why) {
    post(level, heading, why);
    return 0;
}
int refuse(const char* heading, const char* why) { return refuse(VorInfo::VorWARN, heading, why); }

// What the core layer raises counts as a refusal.
template <class F> bool succeeds(const Jt::TexImage* core, F&& work) {
    // The core pointer is tested before the work runs, so the lambdas passed in may use
    // texture.texture() without a test of their own. Exceptions other than Jt::StdException still
    // pass through to the caller.
    try {
        return core && work();
    } catch (const Jt::StdException&) {
        return false;
    }
}

// With any persistence but NAME_ONLY the location is made from the whole path as given. NAME_ONLY
// takes the path apart and gives named() both the bare file name and the path put together again.
Jt::SharedPtr<JtStorageLocation> locationOf(const VorString& fileName,
                                            VorTexImage::VorTexImageNamePersistence kept) {
    if (kept != VorTexImage::VorTEXIMAGENAME_NAME_ONLY) return Jt::make<JtFSStorageLocation>(core(fileName));
    JtString directory, name;
    dirname(core(fileName), directory);
    basename(core(fileName), name);
    // Nothing is put between the two parts, so a directory has to arrive with its closing
    // separator still on it.
    return JtFSStorageLocation::named(fileNameOf(core(fileName)), directory + name);
}

/// As the host has given it, who finds the picture there, whatever files tell of it
VorString pathOf(const JtStorageLocation& location) {
    // Only a file system location has a path to give; any other kind answers with its name.
    const auto* const file = Jt::as<JtFSStorageLocation>(&location);
    return file ? toVorString(file->path()) : toVorString(location.name());
}

// The order is plus X, Y, Z and then minus X, Y, Z. The images and names arrays below and the
// core's Faces and Locations are filled by the same index, so a change of order here must be made
// in all of them.
constexpr const char* faceParameters[] = {"ImgData_PlusX", "ImgData_PlusY", "ImgData_PlusZ",
                                          "ImgData_NegX",  "ImgData_NegY",  "ImgData_NegZ"};
constexpr const char* nameParameters[] = {"fileName1_PlusX", "fileName2_PlusY", "fileName3_PlusZ",
                                          "fileName4_NegX",  "fileName5_NegY",  "fileName6_NegZ"};

} // namespace

// A cube map is refused before the pointer is looked at. The result of succeeds() becomes status
// 1; when it is false, refuse() posts the message and supplies the 0.
int VorTexImage::setImageData(VorTexImageDescription* imageData) {
    Call call(this, className, "setImageData");
    if (call) call.in("imageData", imageData);
    const char* heading = " VorTexImage::setImageData : \n";
    _VorTexImage& texture = impl(*this);
    if (texture.isCubeMap())
        return call.status(refuse(heading, "Cannot use setImageData() for a CUBEMAP texture! \n"));
    if (!imageData) return call.status(refuse(heading, "Cannot use setImageData() with NULL description \n"));
    return call.status(succeeds(texture.texture(),
                                [&] {
                                    const _VorTexImageDescription& image = quill::impl(*imageData);
                                    // The sizes are checked first, because the host may have
                                    // enlarged the description since its pixels were given; the &&
                                    // keeps such a description from reaching the core.
                                    return image.fitsPixels() &&
                                           texture.texture()->setImageData(image.descriptor());
                                }) ||
                       refuse(heading, "Unable to bind image.\n"));
}

// The core fills a local descriptor, and the host's description is written only after that has
// succeeded, so a refusal leaves it as it was.
int VorTexImage::getImageData(VorTexImageDescription* imageData) const {
    Call call(this, className, "getImageData");
    if (call) call.in("imageData", imageData);
    const char* heading = "VorTexImage::getImageData:\n";
    const _VorTexImage& texture = impl(*this);
    if (!imageData) return call.status(refuse(heading, "imageData is required to allocated! \n"));
    if (texture.isCubeMap())
        return call.status(refuse(heading, "Cannot use getImageData() for a CUBEMAP texture! \n"));
    JtImageDescriptor image;
    if (!succeeds(texture.texture(), [&] { return texture.texture()->getImageData(image); }))
        return call.status(refuse("VorTexImage::getImageData: Unable to get image\n", ""));
    // This replaces the description's current values and its record of the given pixels together,
    // and drops an image it had loaded from a file.
    quill::impl(*imageData).setDescriptor(image);
    return call.status(1);
}

// All six faces go to the core in one call, or none do. A single null or unfitting description
// refuses the whole set.
int VorTexImage::setCubeMapImageData(VorTexImageDescription* ImgData_PlusX,
                                     VorTexImageDescription* ImgData_PlusY,
                                     VorTexImageDescription* ImgData_PlusZ,
                                     VorTexImageDescription* ImgData_NegX,
                                     VorTexImageDescription* ImgData_NegY,
                                     VorTexImageDescription* ImgData_NegZ) {
    VorTexImageDescription* const images[] = {ImgData_PlusX, ImgData_PlusY, ImgData_PlusZ,
                                              ImgData_NegX,  ImgData_NegY,  ImgData_NegZ};
    Call call(this, className, "setCubeMapImageData");
    if (call)
        for (int i = 0; i < 6; ++i) call.in(faceParameters[i], images[i]);
    const char* heading = "VorTexImage::setCubeMapImageData:\n";
    _VorTexImage& texture = impl(*this);
    if (!texture.isCubeMap()) return call.status(refuse(heading, " VorTexImage is not a cube map\n"));
    Faces faces;
    bool fit = true;
    // A null face returns at once, while an unfitting one is only remembered. If face 0 does not
    // fit and face 3 is null, the host is therefore told of the null pointer.
    for (int i = 0; i < 6; ++i) {
        if (!images[i]) return call.status(refuse(heading, " VorTexImage null pointer supplied\n"));
        faces[i] = quill::impl(*images[i]).descriptor();
        fit = fit && quill::impl(*images[i]).fitsPixels();
    }
    // The fit is tested inside the work, so pixels that do not fit and a refusal by the core end
    // in the same message.
    return call.status(
        succeeds(texture.texture(), [&] { return fit && texture.texture()->setCubeMapImageData(faces); }) ||
        refuse(" VorTexImage::setCubeMapImageData: \n",
               "Unable to bind cube mapping image - data not suitable!\n"));
}

// The reverse of setCubeMapImageData, with the faces in the same order. The pointers are checked
// before the kind of texture, so a null on a plain texture is reported as invalid input.
int VorTexImage::getCubeMapImageData(VorTexImageDescription* ImgData_PlusX,
                                     VorTexImageDescription* ImgData_PlusY,
                                     VorTexImageDescription* ImgData_PlusZ,
                                     VorTexImageDescription* ImgData_NegX,
                                     VorTexImageDescription* ImgData_NegY,
                                     VorTexImageDescription* ImgData_NegZ) const {
    VorTexImageDescription* const images[] = {ImgData_PlusX, ImgData_PlusY, ImgData_PlusZ,
                                              ImgData_NegX,  ImgData_NegY,  ImgData_NegZ};
    Call call(this, className, "getCubeMapImageData");
    if (call)
        for (int i = 0; i < 6; ++i) call.in(faceParameters[i], images[i]);
    const char* heading = " VorTexImage::getCubeMapImageData: \n";
    const _VorTexImage& texture = impl(*this);
    // The count is used as a truth value: one null among the six is enough to refuse.
    if (std::count(std::begin(images), std::end(images), nullptr))
        return call.status(refuse(heading, " Invalid input VorTexImageDescription(s)! \n"));
    if (!texture.isCubeMap())
        return call.status(refuse("VorTexImage::getCubeMapImageData:\n", " VorTexImage is not a cube map\n"));
    Faces faces;
    if (!succeeds(texture.texture(), [&] { return texture.texture()->getCubeMapImageData(faces); }))
        return call.status(refuse(heading, "Unable to get cube mapping images\n"));
    // Reached only when the core has delivered every face, so a failure leaves all six
    // descriptions unchanged. If the host passes one description for two faces, the later face is
    // what it keeps.
    for (int i = 0; i < 6; ++i) quill::impl(*images[i]).setDescriptor(faces[i]);
    return call.status(1);
}

// An empty name is refused before the kind of texture is looked at, and both of these refusals are
// warnings. A failure in the core is posted as an error instead.
int VorTexImage::setImageFileName(const VorString& fileName, VorTexImageNamePersistence persistence) {
    Call call(this, className, "setImageFileName");
    if (call) call.in("fileName", fileName), call.in("persistence", persistence);
    _VorTexImage& texture = impl(*this);
    if (fileName.isEmpty())
        return call.status(refuse("VorTexImage::setImageFileName :\n", " Invalid input file name! \n"));
    if (texture.isCubeMap())
        return call.status(refuse("VorTexImage::setImageFileName:\n",
                                  " VorTexImage is of cube type please use setCubeMapImageFileNames\n"));
    // The location is built inside the lambda, so a Jt::StdException raised while taking the path
    // apart also counts as a failure to load.
    if (succeeds(texture.texture(),
                 [&] { return texture.texture()->setImageLocation(locationOf(fileName, persistence)); }))
        return call.status(1);
    // Posted directly because refuse() takes a single text, and this message is pieced together
    // around the file name.
    post(VorInfo::VorERROR, "VorTexImage::setImageFileName\n", "Unable to load image from location \"",
         fileName, "\".\n");
    return call.status(0);
}

// The name is cleared before any check, so it is empty after every refusal and never keeps what
// the host passed in.
int VorTexImage::getImageFileName(VorString& fileName) const {
    Call call(this, className, "getImageFileName");
    if (call) call.out("fileName", fileName);
    fileName.clear();
    const _VorTexImage& texture = impl(*this);
    if (texture.isCubeMap())
        return call.status(refuse("VorTexImage::getImageFileName:\n",
                                  " VorTexImage is of cube type please use setCubeMapImageFileNames\n"));
    Jt::SharedPtr<JtStorageLocation> location;
    // A core that answers but has no location counts as a failure too, since the location is
    // dereferenced below. This case returns 0 without a message.
    if (!succeeds(texture.texture(),
                  [&] { return texture.texture()->getImageLocation(location) && location; }))
        return call.status(0);
    fileName = pathOf(*location);
    return call.status(1);
}

// The names must all be filled in; one empty name refuses the set before any location is made, and
// no face is changed.
int VorTexImage::setCubeMapImageFileNames(const VorString& fileName1_PlusX, const VorString& fileName2_PlusY,
                                          const VorString& fileName3_PlusZ, const VorString& fileName4_NegX,
                                          const VorString& fileName5_NegY, const VorString& fileName6_NegZ,
                                          VorTexImageNamePersistence persistence) {
    const VorString* const names[] = {&fileName1_PlusX, &fileName2_PlusY, &fileName3_PlusZ,
                                      &fileName4_NegX,  &fileName5_NegY,  &fileName6_NegZ};
    Call call(this, className, "setCubeMapImageFileNames");
    if (call) {
        for (int i = 0; i < 6; ++i) call.in(nameParameters[i], *names[i]);
        call.in("persistence", persistence);
    }
    _VorTexImage& texture = impl(*this);
    if (std::any_of(std::begin(names), std::end(names),
                    [](const VorString* name) { return name->isEmpty(); }))
        return call.status(
            refuse("VorTexImage::setCubeMapImageFileNames :\n", " Has invalid input file name(s)! \n"));
    if (!texture.isCubeMap())
        return call.status(
            refuse("VorTexImage::setCubeMapImageFileNames:\n", " VorTexImage is of not a cube map\n"));
    // Each location keeps the index of its name, which is what ties a file to its face, and the
    // one persistence applies to all six.
    Locations locations;
    for (int i = 0; i < 6; ++i) locations[i] = locationOf(*names[i], persistence);
    return call.status(
        succeeds(texture.texture(), [&] { return texture.texture()->setCubeMapImageLocations(locations); }) ||
        refuse(" VorTexImage::setCubeMapImageFileNames\n", "Unable to set filenames\n"));
}

int VorTexImage::getCubeMapImageFileNames(VorString& fileName1_PlusX, VorString& fileName2_PlusY,
                                          VorString& fileName3_PlusZ, VorString& fileName4_NegX,
                                          VorString& fileName5_NegY, VorString& fileName6_NegZ) const {
    VorString* const names[] = {&fileName1_PlusX, &fileName2_PlusY, &fileName3_PlusZ,
                                &fileName4_NegX,  &fileName5_NegY,  &fileName6_NegZ};
    Call call(this, className, "getCubeMapImageFileNames");
    if (call)
        for (int i = 0; i < 6; ++i) call.out(nameParameters[i], *names[i]);
    // All six are cleared first, so a refusal leaves no old names behind.
    for (VorString* name : names) name->clear();
    const _VorTexImage& texture = impl(*this);
    if (!texture.isCubeMap())
        return call.status(
            refuse("VorTexImage::getCubeMapImageFileNames:\n", " VorTexImage is not a cube map\n"));
    Locations locations;
    if (!succeeds(texture.texture(), [&] { return texture.texture()->getCubeMapImageLocations(locations); }))
        return call.status(0);
    // A face without a location keeps its empty name and the status is still 1, unlike
    // getImageFileName, where a missing location gives 0. Callers have to test each name.
    for (int i = 0; i < 6; ++i)
        if (locations[i]) *names[i] = pathOf(*locations[i]);
    return call.status(1);
}

// Takes an array with one pixel pointer for each mipmap level and describes the image from the
// attributes set earlier. There is no status to return, so a refusal shows only as a posted
// message.
void VorTexImage::setImageData(void** imageData) {
    Call call(this, className, "setImageData");
    _VorTexImage& texture = impl(*this);
    // The cap keeps the copy below within image.levels; the host's array must hold at least this
    // many pointers.
    const int numLevels = std::min(texture.numLevels(), JtImageDescriptor::maxLevels);
    if (call) call.array("imageData", numLevels, imageData);
    // A null array is accepted only while the data type is 0, in which case no pointers are
    // copied.
    if (!imageData && texture._imageDataType != 0) {
        refuse("VorTexImage::setImageData( void** )\n", "NULL image data.\n");
        return;
    }
    if (!texture.texture()) return;
    JtImageDescriptor image;
    image.format = texture._imageFormat;
    image.dataType = texture._imageDataType;
    image.dimensions = 2;
    // The sizes are kept as int but described in 16 bits, so the cast may change them. A size of
    // 70000 becomes 4464 and -1 becomes 65535; the comparison below notices the difference and the
    // image is refused.
    image.xSize = std::uint16_t(texture._xSize);
    image.ySize = std::uint16_t(texture._ySize);
    image.zSize = 1;
    image.numLevels = std::uint16_t(numLevels);
    const bool fits = image.xSize == texture._xSize && image.ySize == texture._ySize;
    // Only the pointers are copied, not the pixels they lead to.
    if (fits && imageData && image.dataType) std::copy_n(imageData, numLevels, image.levels);
    // Sizes that do not fit never reach the core. They share one message with whatever the core
    // refuses.
    if (!fits || !succeeds(texture.texture(), [&] { return texture.texture()->setImageData(image); }))
        refuse("Unable to bind image.  Must be power of 2 by power of 2\n", "");
    // Wrap mode and blend type are set whether or not the image was accepted.
    texture.texture()->setWrapMode(VorTEXWRAP_REPEAT, VorTEXWRAP_REPEAT, VorTEXWRAP_REPEAT);
    texture.texture()->setBlendType(VorTEXBLEND_DECAL);
}

// The size is a number of mipmap levels, not of bytes. It is not capped at maxLevels as it is in
// setImageData( void** ).
void VorTexImage::getImageDataSize(int& size) const {
    Call call(this, className, "getImageDataSize");
    if (call) call.out("size", size);
    size = impl(*this).numLevels();
}

// The sizes are stored as given, without a check; setImageData( void** ) refuses those that 16
// bits cannot hold.
void VorTexImage::setImageAttributes(int xSize, int ySize) {
    Call call(this, className, "setImageAttributes");
    if (call) call.in("xSize", xSize), call.in("ySize", ySize);
    impl(*this)._xSize = xSize;
    impl(*this)._ySize = ySize;
}

void VorTexImage::getImageAttributes(int& xSize, int& ySize) const {
    Call call(this, className, "getImageAttributes");
    if (call) call.out("xSize", xSize), call.out("ySize", ySize);
    xSize = impl(*this)._xSize;
    ySize = impl(*this)._ySize;
}

// Only the flag is stored here; no image is sent to the core again.
void VorTexImage::useMipmap(bool flag) {
    Call call(this, className, "useMipmap");
    if (call) call.in("flag", flag);
    impl(*this)._mipmap = flag;
}

void VorTexImage::getUseMipmap(bool& flag) const {
    Call call(this, className, "getUseMipmap");
    if (call) call.out("flag", flag);
    flag = impl(*this)._mipmap;
}

// The host's numbers 0, 1 and 2 are places in the table below and stand for no data, unsigned
// bytes and floats. Any other number is ignored without a message, and the earlier type stays.
void VorTexImage::setImageDataType(int type) {
    Call call(this, className, "setImageDataType");
    if (call) call.in("type", type);
    constexpr int stored[] = {VorTexImageDescription::VorPXLDATA_TYPE_NONE,
                              VorTexImageDescription::VorPXLDATA_TYPE_UNSIGNED_BYTE,
                              VorTexImageDescription::VorPXLDATA_TYPE_FLOAT};
    // As unsigned, a negative type becomes a very large number, so one comparison guards both ends
    // of the table.
    if (unsigned(type) < std::size(stored)) impl(*this)._imageDataType = stored[type];
}

// Undoes the table of setImageDataType. Only unsigned byte is translated back to 1; the rest is
// returned as stored, so the round trip rests on NONE and FLOAT having the values 0 and 2.
void VorTexImage::getImageDataType(int& type) const {
    Call call(this, className, "getImageDataType");
    if (call) call.out("type", type);
    const int stored = impl(*this)._imageDataType;
    type = stored == VorTexImageDescription::VorPXLDATA_TYPE_UNSIGNED_BYTE ? 1 : stored;
}

// Unlike the data type, the format is stored under the host's own number. A negative one or one
// above RGBA is ignored silently and the earlier format stays.
void VorTexImage::setImageFormat(int format) {
    Call call(this, className, "setImageFormat");
    if (call) call.in("format", format);
    if (unsigned(format) <= VorTexImageDescription::VorPXLFMT_RGBA) impl(*this)._imageFormat = format;
}

void VorTexImage::getImageFormat(int& format) const {
    Call call(this, className, "getImageFormat");
    if (call) call.out("format", format);
    format = impl(*this)._imageFormat;
}
