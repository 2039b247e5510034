#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

class _VorCaeVisual;

/// What colour bars and legends have in common: a title and a place. Colours are red, green and blue from 0
/// to 1; files hold them in steps of 1/255. Operations answer 1 for success, and 0, without a message or a
/// change, for a bad index, colour or enumerator.
class QUILL_API VorCaeVisual : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorCaeVisual, VorCAEVISUAL)

    VOR_ENUM(VorCaeFormat, VorCAE_FORMAT_PRIMITIVE = 1, VorCAE_FORMAT_DESCRIPTION)
    /// Position and extents come back from a file for a floating visual, the anchor for an anchored one.
    VOR_ENUM(VorCaeFormatType, VorCAE_FORMAT_FLOAT = 1, VorCAE_FORMAT_ANCHOR)
    VOR_ENUM(VorCaeFormatCoord, VorCAE_FORMAT_ORTHO = 1, VorCAE_FORMAT_PIXEL, VorCAE_FORMAT_WORLD)

    int setTitle(const VorString& str); ///< an empty one takes it off
    VorString getTitle() const;

    int setFormat(VorCaeFormat format); ///< VorCAE_FORMAT_DESCRIPTION at first
    int getFormat(VorCaeFormat& format) const;
    int setFormatType(VorCaeFormatType type); ///< VorCAE_FORMAT_FLOAT at first
    int getFormatType(VorCaeFormatType& type) const;
    int setFormatCoord(VorCaeFormatCoord coord); ///< VorCAE_FORMAT_ORTHO at first
    int getFormatCoord(VorCaeFormatCoord& coord) const;

    int setFormatPosition(int x, int y);
    int getFormatPosition(int& x, int& y) const;
    int setFormatExtents(int left, int right, int top, int bottom); ///< left <= right, top <= bottom
    int getFormatExtents(int& left, int& right, int& top, int& bottom) const;
    int setFormatAnchor(float x, float y, float z);
    int getFormatAnchor(float& x, float& y, float& z) const;

  protected:
    explicit VorCaeVisual(_VorCaeVisual& visual) : _visual(visual) {}
    ~VorCaeVisual() override = default;

  private:
    _VorCaeVisual& _visual;
};
