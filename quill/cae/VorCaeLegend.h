#pragma once

#include <quill/cae/VorCaeVisual.h>

/// Lines of text, each in a colour of its own. An empty text is refused.
class QUILL_API VorCaeLegend : public VorCaeVisual {
  public:
    VOR_CLASS_TYPE(VorCaeLegend, VorCAELEGEND)

    int getNumStrings(int& c) const;
    int appendString(const VorString& str, float r, float g, float b);
    int insertString(int i, const VorString& str, float r, float g, float b);
    int removeString(int start, int c); ///< a negative count takes the rest
    int setString(int i, const VorString& str);
    VorString getString(int i) const; ///< empty for a bad index
    int setColor(int i, float r, float g, float b);
    int getColor(int i, float& r, float& g, float& b) const;

  protected:
    explicit VorCaeLegend(_VorCaeVisual& visual) : VorCaeVisual(visual) {}
    ~VorCaeLegend() override = default;
};
