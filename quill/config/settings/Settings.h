#pragma once

#include <quill/config/VorConfigBoolData.h>
#include <quill/config/VorConfigFPData.h>
#include <quill/config/VorConfigLoadLODControlData.h>
#include <quill/config/VorConfigOptionData.h>
#include <quill/config/VorConfigStringData.h>
#include <quill/config/tree/_VorConfigGroup.h>

#include <span>

// Every setting of a configuration is one row: its name in a file, its default, whether a new configuration
// writes it, and how it gets to an exporter or importer and back.

namespace quill {

/// A value's kind, with what a new one holds.
struct Initial {
    VorConfigData* (*make)(const Initial& initial);
    double number = 0;
    const char* text = "";
};
template <class Kind> VorConfigData* makeValue(const Initial& initial) {
    auto* value = new Kind;
    if constexpr (requires { value->setValue(initial.text); })
        value->setValue(initial.text);
    else if constexpr (requires { value->setValue(initial.number); })
        value->setValue(decltype(value->getValue())(initial.number));
    return value;
}
constexpr Initial flag(bool on) { return {makeValue<VorConfigBoolData>, double(on)}; }
constexpr Initial whole(int number) { return {makeValue<VorConfigIntData>, double(number)}; }
constexpr Initial real(double number) { return {makeValue<VorConfigFPData>, number}; }
constexpr Initial text(const char* text) { return {makeValue<VorConfigStringData>, 0, text}; }
template <class Kind> constexpr Initial option(int number) { return {makeValue<Kind>, double(number)}; }

struct Setting;

/// How a setting gets to its exporter or importer, and back.
struct Way {
    /// Does nothing without the exporter, or the importer, that the setting is for.
    void (*apply)(const Setting&, VorCADExporter*, VorCADImporter*, VorConfigData&) = nullptr;
    /// False when the item has no value of the right kind.
    bool (*take)(const Setting&, VorCADExporter*, VorCADImporter*, _VorConfigItem&) = nullptr;
};

struct Setting {
    const char* token;
    Initial initial;
    bool written;
    Way way = {};
};

std::span<const Setting> translatorSettings();
std::span<const Setting> importerSettings();
std::span<const Setting> filterSettings();
std::span<const Setting> metadataSettings();

/// For a new group, and before a save: a set for file names that a file can't say is said by what differs
/// from the default.
void sayCleanseSet(_VorConfigGroup& filter);

void takeLevels(const _VorConfigGroup& group, VorCADExporter& exporter);

} // namespace quill
