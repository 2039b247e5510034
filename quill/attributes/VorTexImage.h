#pragma once

#include <quill/attributes/VorAttrib.h>

class VorTexImageDescription;

/// A texture: an image, or six of them for a cube map, and how it lies on the surface. Its type is fixed when
/// it is created.
class QUILL_API VorTexImage : public VorAttrib {
    VOR_CLASS(VorTexImage, VorTEXIMAGE)

    VOR_ENUM(VorTexType, VorTEXTYPE_NONE, VorTEXTYPE_IMAGE_1D_POST, VorTEXTYPE_IMAGE_2D_POST,
             VorTEXTYPE_IMAGE_3D_POST, VorTEXTYPE_NORMALMAP_TAN, VorTEXTYPE_IMAGE_CUBE_POST,
             VorTEXTYPE_DEPTHMAP, VorTEXTYPE_IMAGE_CUBE_PRE, VorTEXTYPE_IMAGE_1D_PRE, VorTEXTYPE_IMAGE_2D_PRE,
             VorTEXTYPE_IMAGE_3D_PRE, VorTEXTYPE_ENVMAP_CUBE, VorTEXTYPE_GLOSSMAP_1D, VorTEXTYPE_GLOSSMAP_2D,
             VorTEXTYPE_GLOSSMAP_3D, VorTEXTYPE_GLOSSMAP_CUBE, VorTEXTYPE_BUMPMAP_HEIGHT,
             VorTEXTYPE_NORMALMAP_WCS, VorTEXTYPE_ENVMAP_SPHERE, VorTEXTYPE_ENVMAP_LATLONG,
             VorTEXTYPE_LMAP_SPHERE_DIFF, VorTEXTYPE_LMAP_CUBE_DIFF, VorTEXTYPE_LMAP_LATLONG_DIFF,
             VorTEXTYPE_LMAP_SPHERE_SPEC, VorTEXTYPE_LMAP_CUBE_SPEC, VorTEXTYPE_LMAP_LATLONG_SPEC,
             VorTEXTYPE_SEPARATOR)
    VOR_ENUM(VorTexBlendType, VorTEXBLEND_NONE, VorTEXBLEND_DECAL, VorTEXBLEND_MODULATE, VorTEXBLEND_REPLACE,
             VorTEXBLEND_BLEND, VorTEXBLEND_ADD, VorTEXBLEND_COMBINE)
    VOR_ENUM(VorTexBorderMode, VorTEXBORDER_NONE, VorTEXBORDER_CONSTANT, VorTEXBORDER_EXPLICIT)
    VOR_ENUM(VorTexCoordGenCoord, VorTEXCOORTGENCOORD_NONE, VorTEXCOORDGENCOORD_S, VorTEXCOORDGENCOORD_T,
             VorTEXCOORDGENCOORD_R, VorTEXCOORDGENCOORD_Q)
    VOR_ENUM(VorTexCoordGenMode, VorTEXCOORDGENMODE_NONE, VorTEXCOORDGENMODE_MCS_LINEAR,
             VorTEXCOORDGENMODE_VCS_LINEAR, VorTEXCOORDGENMODE_SPHERE_MAP, VorTEXCOORDGENMODE_REFLECTION_MAP,
             VorTEXCOORDGENMODE_NORMAL_MAP)
    VOR_ENUM(VorTexFilterType, VorTEXFILTER_NONE, VorTEXFILTER_NEAREST, VorTEXFILTER_LINEAR,
             VorTEXFILTER_NEAREST_IN_MIP, VorTEXFILTER_LINEAR_IN_MIP, VorTEXFILTER_NEAREST_BTWN_MIP,
             VorTEXFILTER_LINEAR_BTWN_MIP)
    /// Whether a file stores the image's name as it was given, or without its directory.
    VOR_ENUM(VorTexImageNamePersistence, VorTEXIMAGENAME_VERBATIM, VorTEXIMAGENAME_NAME_ONLY)
    VOR_ENUM(VorTexWrapMode, VorTEXWRAP_NONE, VorTEXWRAP_CLAMP, VorTEXWRAP_REPEAT, VorTEXWRAP_MIRRORED_REPEAT,
             VorTEXWRAP_CLAMP_TO_EDGE, VorTEXWRAP_CLAMP_TO_BORDER)

    int getTextureType(VorTexType& type) const;

    /// The texture copies the pixels that it is given. Those that it shows are its own: they go with it.
    int setImageData(VorTexImageDescription* imageData);
    int getImageData(VorTexImageDescription* imageData) const;
    int setCubeMapImageData(VorTexImageDescription* ImgData_PlusX, VorTexImageDescription* ImgData_PlusY,
                            VorTexImageDescription* ImgData_PlusZ, VorTexImageDescription* ImgData_NegX,
                            VorTexImageDescription* ImgData_NegY, VorTexImageDescription* ImgData_NegZ);
    int getCubeMapImageData(VorTexImageDescription* ImgData_PlusX, VorTexImageDescription* ImgData_PlusY,
                            VorTexImageDescription* ImgData_PlusZ, VorTexImageDescription* ImgData_NegX,
                            VorTexImageDescription* ImgData_NegY, VorTexImageDescription* ImgData_NegZ) const;

    /// The image by the name of its file, which stays outside the JT file.
    int setImageFileName(const VorString& fileName, VorTexImageNamePersistence persistence);
    int getImageFileName(VorString& fileName) const;
    int setCubeMapImageFileNames(const VorString& fileName1_PlusX, const VorString& fileName2_PlusY,
                                 const VorString& fileName3_PlusZ, const VorString& fileName4_NegX,
                                 const VorString& fileName5_NegY, const VorString& fileName6_NegZ,
                                 VorTexImageNamePersistence persistence);
    int getCubeMapImageFileNames(VorString& fileName1_PlusX, VorString& fileName2_PlusY,
                                 VorString& fileName3_PlusZ, VorString& fileName4_NegX,
                                 VorString& fileName5_NegY, VorString& fileName6_NegZ) const;

    /// Raw pixels, one array a level, as the settings below describe them.
    void setImageData(void** imageData);
    void getImageDataSize(int& size) const; ///< the number of levels
    void setImageAttributes(int xSize, int ySize);
    void getImageAttributes(int& xSize, int& ySize) const;
    void useMipmap(bool flag);
    void getUseMipmap(bool& flag) const;
    void setImageDataType(int type); ///< 0 none, 1 unsigned byte, 2 float
    void getImageDataType(int& type) const;
    void setImageFormat(int format); ///< 0 none, 1 RGB, 2 RGBA
    void getImageFormat(int& format) const;

    /// Where the image lies. A matrix holds until the next translation, rotation, scale or centre is set.
    void setMatrix(const float* values);
    void getMatrix(float*& values) const;
    void setTranslation(const float* translation);
    void getTranslation(float*& translation) const;
    void setRotation(float rotation); ///< in radians
    void getRotation(float& rotation) const;
    void setScale(const float* scale);
    void getScale(float*& scale) const;
    void setCenter(const float* center);
    void getCenter(float*& center) const;

    int setWrapMode(VorTexWrapMode wrapS, VorTexWrapMode wrapT, VorTexWrapMode wrapR);
    int getWrapMode(VorTexWrapMode& wrapS, VorTexWrapMode& wrapT, VorTexWrapMode& wrapR) const;
    int setBlending(VorTexBlendType blending);
    int getBlending(VorTexBlendType& blending) const;
    int setBlendColor(const float color[4]); ///< each value from 0 to 1
    int getBlendColor(float color[4]) const;
    int setFilterType(VorTexFilterType magFilter, VorTexFilterType minFilter);
    int getFilterType(VorTexFilterType& magFilter, VorTexFilterType& minFilter) const;
    int setTextureChannel(int channel); ///< -1 to 7
    int getTextureChannel(int& channel) const;
    int setBorderMode(VorTexBorderMode mode);
    int getBorderMode(VorTexBorderMode& mode) const;
    int setBorderColor(const float color[4]); ///< after VorTEXBORDER_CONSTANT was set
    int getBorderColor(float color[4]) const;
    void useEnvironmentMapping(bool flag);
    void getUseEnvironmentMapping(bool& flag) const;
    int setTexCoordGenParams(VorTexCoordGenCoord coord, VorTexCoordGenMode mode, const float params[4]);
    int getTexCoordGenParams(VorTexCoordGenCoord coord, VorTexCoordGenMode& mode, float params[4]) const;

    int operator==(const VorTexImage& otherTexture) const;
    int operator!=(const VorTexImage& otherTexture) const { return !(*this == otherTexture); }
};
