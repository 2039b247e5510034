#pragma once

#include <quill/core/VorRefCounted.h>

/// One raw image in memory. The pixels stay the host's: keep them until a texture has taken the description.
class QUILL_API VorTexImageDescription : public VorRefCounted {
    VOR_CLASS(VorTexImageDescription, VorTEXIMAGEDESCRIPTION)
    VorTexImageDescription(const VorTexImageDescription&) = delete;

    VOR_ENUM(VorPixelDataType, VorPXLDATA_TYPE_NONE, VorPXLDATA_TYPE_BYTE, VorPXLDATA_TYPE_FLOAT,
             VorPXLDATA_TYPE_UNSIGNED_BYTE, VorPXLDATA_TYPE_BITMAP, VorPXLDATA_TYPE_UNSIGNED_SHORT,
             VorPXLDATA_TYPE_SHORT, VorPXLDATA_TYPE_UNSIGNED_INT, VorPXLDATA_TYPE_INT)
    VOR_ENUM(VorPixelFormat, VorPXLFMT_NONE, VorPXLFMT_RGB, VorPXLFMT_RGBA, VorPXLFMT_LUM, VorPXLFMT_LUMA,
             VorPXLFMT_STENCIL_INDEX, VorPXLFMT_DEPTH_COMPONENT, VorPXLFMT_RED, VorPXLFMT_GREEN,
             VorPXLFMT_BLUE, VorPXLFMT_ALPHA, VorPXLFMT_BGR, VorPXLFMT_BGRA)

    int setShareImageFlag(int flag);
    int getShareImageFlag(int& flag) const;
    int setNumBorderPixels(int numBorderPixels);        ///< no longer supported: answers 0
    int getNumBorderPixels(int& numBorderPixels) const; ///< no longer supported: answers 0
    int setRowAlignment(int alignment); ///< each row starts at a multiple of 1, 2, 4 or 8 bytes
    int getRowAlignment(int& alignment) const;
    int setPixelParameters(VorPixelDataType dataType, VorPixelFormat format);
    int getPixelParameters(VorPixelDataType& dataType, VorPixelFormat& format) const;
    int setImageDimensions(int numDimensions, int x_size, int y_size,
                           int z_size); ///< 1 or 2 dimensions, sizes up to 65535
    int getImageDimensions(int& numDimensions, int& x_size, int& y_size, int& z_size) const;
    int setNumMipMaps(int numMipMaps); ///< 1 to 16
    int getNumMipMaps(int& numMipMaps) const;
    int setImageDataPtr(int mipMaps, void* imagePtr);        ///< the pixels of one level
    int getImageDataPtr(int mipMaps, void*& imagePtr) const; ///< only lent: never free it
};
