#pragma once

#include <quill/config/settings/Settings.h>
#include <quill/core/Message.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/import/_VorCADImporter.h>

#include <type_traits>

// The two ways of a setting are made from two functions:
//
//     apply<[](Exporter& e, float v) { return e.setSeamSewingTol(v); }>
//     take<[](Exporter& e) { return e.getSeamSewingTol(); }>
//
// The first one answers whether the value was taken. Their types tell whether the setting is the exporter's
// or the importer's, and what kind of value it has.

namespace quill {

using Exporter = _VorCADExporter;
using Importer = _VorCADImporter;

template <class F> struct SettingTypes;
template <class R, class T, class V> struct SettingTypes<R (*)(T&, V)> {
    using Target = T;
    using Value = std::remove_cvref_t<V>;
};
template <class R, class T> struct SettingTypes<R (*)(T&)> {
    using Target = T;
    using Value = R;
};

// clang-format off
template <class Value> struct KindOf;
template <> struct KindOf<bool> { using Data = VorConfigBoolData; };
template <> struct KindOf<int> { using Data = VorConfigIntData; };
template <> struct KindOf<float> { using Data = VorConfigFPData; };
template <> struct KindOf<VorString> { using Data = VorConfigStringData; };
template <> struct KindOf<VorConfigLoadLODControlData::Levels> { using Data = VorConfigLoadLODControlData; };
// clang-format on

template <class Target> Target* targetOf(VorCADExporter* exporter, VorCADImporter* importer) {
    if constexpr (std::is_same_v<Target, Exporter>)
        return static_cast<Target*>(exporter);
    else
        return static_cast<Target*>(importer);
}

template <auto set>
void apply(const Setting& setting, VorCADExporter* exporter, VorCADImporter* importer, VorConfigData& data) {
    using Types = SettingTypes<decltype(+set)>;
    constexpr auto setter =
        +set; // clang 19 mixes up the lambdas of different files, if they are called as objects
    auto* target = targetOf<typename Types::Target>(exporter, importer);
    auto* value = dynamic_cast<typename KindOf<typename Types::Value>::Data*>(&data);
    if (!target || !value) return;
    const auto* option = dynamic_cast<VorConfigOptionData*>(&data);
    if ((option && !option->isOption()) || !setter(*target, typename Types::Value(value->getValue())))
        post(VorInfo::VorWARN, "  Config file error:", lineEnd, "  Invalid value for ", setting.token, ": ",
             value->getValue(), lineEnd);
}

/// The same for a value that only a file can have given.
template <auto set>
void applyFromFile(const Setting& setting, VorCADExporter* exporter, VorCADImporter* importer,
                   VorConfigData& data) {
    if (data.getInConfigFile()) apply<set>(setting, exporter, importer, data);
}

template <auto get>
bool take(const Setting&, VorCADExporter* exporter, VorCADImporter* importer, _VorConfigItem& item) {
    using Types = SettingTypes<decltype(+get)>;
    constexpr auto getter = +get;
    auto* data = dynamic_cast<typename KindOf<typename Types::Value>::Data*>(item.data());
    if (!data) return false;
    data->setValue(getter(*targetOf<typename Types::Target>(exporter, importer)));
    if (item.isChanged()) item.setWritten(true);
    return true;
}

} // namespace quill
