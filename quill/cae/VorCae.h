#pragma once

#include <quill/core/VorRefCounted.h>

class VorCaeColorbar;
class VorCaeLegend;

/// What a part or an assembly shows beside its CAE results: at most one colour bar, and legends in the order
/// in which they are shown. It holds a reference on each; several may hold the same. As long as nothing is
/// changed, what was read from a file is written back letter for letter.
///
/// Operations answer 1 for success and 0 for failure unless they answer a value.
class QUILL_API VorCae : public VorRefCounted {
    VOR_CLASS(VorCae, VorCAE)

    int getColorbar(VorCaeColorbar*& colorbar) const; ///< null, with success, when there is none
    int setColorbar(VorCaeColorbar* colorbar);        ///< null takes it off
    int hasColorbar() const;

    int getNumLegends(int& c) const;
    int getLegend(VorCaeLegend*& legend, int i) const;
    int appendLegend(VorCaeLegend* legend); ///< a legend stands in the list only once
    int insertLegend(VorCaeLegend* legend, int i);
    int removeLegend(int start, int c); ///< a negative count takes the rest
    int removeLegend(VorCaeLegend* legend);
    int clearLegends();
    int hasLegends() const;
};
