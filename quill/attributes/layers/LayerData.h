#pragma once

#include <quill/core/VorClientData.h>
#include <quill/core/VorEntityPtr.h>
#include <quill/core/VorString.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/tarn/base/text/JtString.h>

#include <array>
#include <functional>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

class VorHierarchy;
class VorLayer;
class VorLayerFilter;
class VorPart;
class VorUnitHierarchy;
class VorWire;

/// The layer filters that an import was asked for. After the new tree stands it is walked twice: first to see
/// whether there is anything to filter by, then to leave out what the filters don't select.
class LayerData : public VorClientData {
  public:
    explicit LayerData(const VorString& option) { setFilterNames(option); }

    void setFilterNames(const VorString& option); ///< separated by commas
    const VorString& option() const { return _option; }

    /// Puts placeholders, parts without geometry, where something is left out. 0 when the walk failed.
    int applyLayerFilters(VorHierarchy* root);
    /// The nodes of the last tree that lack something since, with its kinds of LoadState. It says so once.
    std::vector<std::pair<VorEntityPtr<VorHierarchy>, unsigned>> takeLeftOut();

  private:
    enum State : unsigned { layersSeen = 2, defaultSeen = 4, nameSeen = 8 };
    /// What the layers on the way down to a node say of it
    enum Verdict { none, wanted, unwanted };
    struct Level {
        VorHierarchy* node = nullptr;
        VorLayerFilter* defaultFilter = nullptr;
        std::vector<VorLayer*> layers;
        bool isPlacedByInstance = false;
        Verdict verdict = none;
        bool showsAny = false; // part, itself or below
    };

    static int probe(VorHierarchy* node, int depth, VorClientData* info);
    static int leaveProbe(VorHierarchy* node, int depth, VorClientData* info);
    static int enter(VorHierarchy* node, int depth, VorClientData* info);
    static int leave(VorHierarchy* node, int depth, VorClientData* info);

    void push(VorHierarchy* node, bool isPlacedByInstance = false);
    void updateFlags();
    bool needsFiltering() const { return (_flags & layersSeen) && (_flags & (defaultSeen | nameSeen)); }
    Verdict verdict() const; ///< on the last node of the current path
    bool matches(const std::vector<VorLayer*>& layers) const;
    void filterPlace(VorHierarchy& node, bool isWanted);
    void filterPMI(VorUnitHierarchy& node);
    void filterWires(VorPart& part);

    unsigned _flags = 0;
    VorString _option;
    std::vector<JtString> _names;
    std::vector<std::pair<VorEntityPtr<VorHierarchy>, unsigned>> _leftOut;
    std::vector<VorEntityPtr<VorHierarchy>> _places;         // of all nodes, in their order
    std::unordered_map<const VorHierarchy*, bool> _isWanted; // each of them, by any way there
    // Whether an assembly or a part shows any part, for each verdict under which it was seen
    std::unordered_map<const VorHierarchy*, std::array<std::optional<bool>, 3>> _shown;
    std::vector<Level>
        _path; // the root first; for an instance two levels, its own and that of what it places
};

namespace quill {

/// An empty part with the name and properties of the place, to stand there when that is left out.
VorPart* makeLayerPlaceholder(VorHierarchy& place);

/// Those that are still in the file stay: they are on no layer. Defined with the B-reps.
void removeWires(VorPart& part, const std::function<bool(VorWire&)>& isUnwanted);

} // namespace quill
