#pragma once

#include <quill/cae/VorCaeVisual.h>

class VorCaeLegend;

/// A scale of levels, each with a value, a colour and finer colours below it. Levels are numbered in the
/// order in which they were added; from a file they come in the order of their values.
class QUILL_API VorCaeColorbar : public VorCaeVisual {
  public:
    VOR_CLASS_TYPE(VorCaeColorbar, VorCAECOLORBAR)

    VOR_ENUM(VorCaeColorbarType, VorCAE_COLORBAR_BAND = 1, VorCAE_COLORBAR_SMOOTH, VorCAE_COLORBAR_SCALAR,
             VorCAE_COLORBAR_DISCRETE)
    /// The side of the window that it is docked to. A docked one has no place of its own in a file.
    VOR_ENUM(VorCaeColorbarDisplay, VorCAE_COLORBAR_NONE, VorCAE_COLORBAR_LEFT, VorCAE_COLORBAR_RIGHT,
             VorCAE_COLORBAR_TOP, VorCAE_COLORBAR_BOTTOM)

    int setLegend(VorCaeLegend* legend); ///< null takes it off
    int getLegend(VorCaeLegend*& legend) const;
    int hasLegend() const;
    int setType(VorCaeColorbarType type); ///< VorCAE_COLORBAR_SMOOTH at first
    int getType(VorCaeColorbarType& type) const;
    int setDisplay(VorCaeColorbarDisplay display);
    int getDisplay(VorCaeColorbarDisplay& display) const;

    int getNumLevels(int& c) const;
    int addLevel(double val, float r, float g, float b); ///< no two have the same value
    int removeLevel(int start, int c);                   ///< a negative count takes the rest
    int getLevelValue(int level, double& val) const;
    int setLevelColor(int level, float r, float g, float b);
    int getLevelColor(int level, float& r, float& g, float& b) const;

    int getNumSubLevels(int level, int& c) const;
    int addSubLevel(int level, float r, float g, float b);
    int removeSubLevel(int level, int start, int c);
    int setSubLevelColor(int level, int sublevel, float r, float g, float b);
    int getSubLevelColor(int level, int sublevel, float& r, float& g, float& b) const;

  protected:
    explicit VorCaeColorbar(_VorCaeVisual& visual) : VorCaeVisual(visual) {}
    ~VorCaeColorbar() override = default;
};
