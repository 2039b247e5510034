#pragma once

#include <quill/cae/VorCaeColorbar.h>
#include <quill/cae/VorCaeLegend.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/Words.h>
#include <quill/core/containers/FindableList.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <vector>

// What colour bars and legends hold.

namespace quill {

class Call;

struct VorCaeColor {
    std::array<float, 3> rgb{};
    bool normalized = false; ///< a file had it as reals, not as 0 to 255

    bool isValid() const {
        return std::ranges::all_of(rgb, [](float c) { return c >= 0 && c <= 1; });
    }
    bool operator==(const VorCaeColor& other) const { return rgb == other.rgb; }
};

/// Names the three as inputs of the call.
VorCaeColor colorIn(Call& call, float r, float g, float b);
/// Names the three as outputs, and ends the call with them; it fails without a colour.
int colorOut(Call& call, const VorCaeColor* color, float& r, float& g, float& b);

inline constexpr Word<VorCaeVisual::VorCaeFormat> caeFormats[] = {
    {VorCaeVisual::VorCAE_FORMAT_PRIMITIVE, "primitive"},
    {VorCaeVisual::VorCAE_FORMAT_DESCRIPTION, "description"}};
inline constexpr Word<VorCaeVisual::VorCaeFormatType> caeFormatTypes[] = {
    {VorCaeVisual::VorCAE_FORMAT_FLOAT, "float"}, {VorCaeVisual::VorCAE_FORMAT_ANCHOR, "anchor"}};
inline constexpr Word<VorCaeVisual::VorCaeFormatCoord> caeFormatCoords[] = {
    {VorCaeVisual::VorCAE_FORMAT_ORTHO, "ortho"},
    {VorCaeVisual::VorCAE_FORMAT_PIXEL, "pixel"},
    {VorCaeVisual::VorCAE_FORMAT_WORLD, "world"}};
inline constexpr Word<VorCaeColorbar::VorCaeColorbarType> colorbarTypes[] = {
    {VorCaeColorbar::VorCAE_COLORBAR_BAND, "band"},
    {VorCaeColorbar::VorCAE_COLORBAR_SMOOTH, "smooth"},
    {VorCaeColorbar::VorCAE_COLORBAR_SCALAR, "scalar"},
    {VorCaeColorbar::VorCAE_COLORBAR_DISCRETE, "discrete"}};
inline constexpr Word<VorCaeColorbar::VorCaeColorbarDisplay> colorbarSides[] = {
    {VorCaeColorbar::VorCAE_COLORBAR_LEFT, "left"},
    {VorCaeColorbar::VorCAE_COLORBAR_RIGHT, "right"},
    {VorCaeColorbar::VorCAE_COLORBAR_TOP, "top"},
    {VorCaeColorbar::VorCAE_COLORBAR_BOTTOM, "bottom"}};

} // namespace quill

/// A visual doesn't know who holds it. It notes when it changed last, and a holder that keeps a text of it
/// compares that with the age of the text.
class _VorCaeVisual {
  public:
    static std::uint64_t now() { return _clock; }
    std::uint64_t changedAt() const { return _changedAt; }

    /// Answers what it is told.
    bool changed(bool really = true) {
        if (really) _changedAt = ++_clock;
        return really;
    }
    template <class T> bool store(T& field, const T& value) {
        if (changed(!(field == value))) field = value;
        return true;
    }
    bool storeColor(quill::VorCaeColor* field, const quill::VorCaeColor& color) {
        return field && color.isValid() && store(*field, color);
    }

    std::optional<VorString> title; ///< a file may have an empty one
    VorCaeVisual::VorCaeFormat format = VorCaeVisual::VorCAE_FORMAT_DESCRIPTION;
    VorCaeVisual::VorCaeFormatType formatType = VorCaeVisual::VorCAE_FORMAT_FLOAT;
    VorCaeVisual::VorCaeFormatCoord formatCoord = VorCaeVisual::VorCAE_FORMAT_ORTHO;
    std::array<int, 2> position{};
    std::array<int, 4> extents{};
    std::array<float, 3> anchor{};

  private:
    static inline std::uint64_t _clock = 0;
    std::uint64_t _changedAt = 0;
};

class _VorCaeLegend final : public _VorCaeVisual, public VorCaeLegend {
  public:
    _VorCaeLegend() : VorCaeLegend(static_cast<_VorCaeVisual&>(*this)) {}

    struct Entry {
        quill::VorCaeColor color;
        VorString text;
    };
    std::deque<Entry> entries; // hosts insert and remove at either end
};

class _VorCaeColorbar final : public _VorCaeVisual, public VorCaeColorbar {
  public:
    _VorCaeColorbar() : VorCaeColorbar(static_cast<_VorCaeVisual&>(*this)) {}

    struct Level {
        double value = 0;
        quill::VorCaeColor color;
        std::vector<quill::VorCaeColor> subLevels;
    };
    struct ByValue {
        std::optional<std::uint64_t> operator()(const std::unique_ptr<Level>& level) const {
            return level ? keyOf(level->value) : std::nullopt;
        }
        static std::optional<std::uint64_t> keyOf(double value) {
            return std::bit_cast<std::uint64_t>(value + 0.0); // both zeros are one
        }
    };
    VorEntityPtr<_VorCaeLegend> legend;
    VorCaeColorbarType type = VorCAE_COLORBAR_SMOOTH;
    VorCaeColorbarDisplay display = VorCAE_COLORBAR_NONE;
    quill::FindableList<std::unique_ptr<Level>, ByValue> levels;
};
