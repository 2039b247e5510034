#pragma once

#include <quill/cae/VorCae.h>
#include <quill/cae/visuals/_VorCaeVisual.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/tarn/graph/Atoms.h>

#include <deque>
#include <string>
#include <string_view>
#include <unordered_set>

namespace quill {

inline constexpr const char* caeVisualsKey = "JT_CAE";

/// All that the text of that property says
struct CaeVisuals {
    VorEntityPtr<_VorCaeColorbar> colorbar;
    std::deque<VorEntityPtr<_VorCaeLegend>> legends; // hosts insert and remove at either end
    std::unordered_set<const VorCaeLegend*> held;    // the same
};
std::optional<CaeVisuals> readCaeXml(std::string_view text);
std::string writeCaeXml(const CaeVisuals& visuals);

} // namespace quill

/// The text of a file is read when a host first asks for the visuals, and kept until one of them changes.
class _VorCae final : public VorCae {
  public:
    _VorCae() : _visuals(std::in_place) {}
    explicit _VorCae(Jt::SharedPtr<JtStringPropAtom> text) : _text(std::move(text)) {}

    bool _ensureCAE(); ///< false when the text can't be read; it stays for the next file then
    Jt::SharedPtr<JtStringPropAtom> _getProperty();

  private:
    friend class VorCae;
    bool isTextCurrent() const;
    bool changed() { return _text.reset(), true; }

    std::optional<quill::CaeVisuals> _visuals; // none until they are read
    Jt::SharedPtr<JtStringPropAtom> _text;
    std::uint64_t _textAt = 0; // by the clock of the visuals
};
