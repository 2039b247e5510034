#pragma once

#include <quill/core/VorString.h>

#include <vector>

// Nine fonts of plain strokes for the characters 32 to 127; any other is drawn as "#". Capitals are 1 high.
//   1 regular   2 narrow   3 wide   4 condensed   5 italic   6 small capitals   7 bold
//   8 condensed italic   9 capitals only

/// One character: polyline k runs through the x, y pairs polylineStarts[k] to polylineStarts[k + 1] - 1, and
/// `count` is the length of polylineStarts. Both arrays go back through VorEntityFactory::deleteMemory. 0,
/// and no arrays, for an unknown font.
QUILL_API int PMICreatePolylineForSymbol(int character, int font, float& width, short*& polylineStarts,
                                         int& count, float*& coordinates);

/// A base for hosts that draw frames of their own. Each call appends x, y pairs to `points` and, for each
/// polyline, the number of points up to its end to `ends`; it moves the cursor on and answers 1. An unknown
/// font draws nothing.
class QUILL_API PMIFrame {
  public:
    virtual ~PMIFrame() = default;
    virtual int getPolylines(std::vector<int>& ends, std::vector<float>& points) = 0;

  protected:
    /// `symbol` is the character's code less 32.
    int _getPolylineForSymbol(int symbol, int font, float& cursorX, float scale, std::vector<int>& ends,
                              std::vector<float>& points, float offsetY, float glyphScale);
    int _getPolylineForString(int font, float& cursorX, float scale, const char* text, std::vector<int>& ends,
                              std::vector<float>& points, float offsetY, float glyphScale);
    int _getPolylineForString(int font, float& cursorX, float scale, const VorString& text,
                              std::vector<int>& ends, std::vector<float>& points, float offsetY,
                              float glyphScale);
    /// A vertical line. Mode 1 draws it at the cursor and mode 2 half a cell on, and both move on by half a
    /// cell; any other puts it in the middle of a whole cell.
    int _getPolylineForDivider(float& cursorX, float scale, float height, float offsetY, int mode,
                               std::vector<int>& ends, std::vector<float>& points);
};
