#pragma once

#include <quill/export/VorCADExporter.h>

#include <array>

namespace quill {

/// What an exporter has chosen: one option in each group.
class ExportOptions {
  public:
    using Option = VorCADExporter::Options;
    using Group = VorCADExporter::OptionsMask;

    ExportOptions(); ///< what a new exporter has chosen

    /// The group that an option belongs to; VorNULL_OPTION has the group 0. False for no option.
    static bool optionGroup(Option option, Group& group);
    static bool isOptionGroup(Group group);

    bool choose(Option option); ///< false for no option
    Option chosen(Group group) const { return _chosen[group]; }

    bool is(Option option) const { return compare(option) == 0; }
    /// Options of a group are compared by their order, which for versions is their age.
    bool atLeast(Option option) const { return compare(option) >= 0; }
    bool below(Option option) const { return compare(option) < 0; }

  private:
    int compare(Option option) const;

    std::array<Option, 25> _chosen{}; // by group
};

} // namespace quill
