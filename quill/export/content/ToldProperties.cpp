/*
 * Keeps a record of which properties an export has put on a part and which ones gave way to them.
 * tell writes the record through tellNothingOf, and takeBackTold undoes it.
 */
#include <quill/export/content/ToldProperties.h>

#include <quill/attributes/properties/_VorProperty.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/hierarchy/part/_VorPart.h>

#include <algorithm>
#include <ranges>

namespace quill {

void tell(_VorPart& part, VorProperty* property) {
    // Holds the property while those of its key are deleted, since it may be one of them.
    const VorEntityPtr<VorProperty> alive = property;
    tellNothingOf(part, impl(*property).jtKey());
    if (part.addProp(property)) part.propertiesTold.now.push_back(alive);
}

void tellNothingOf(_VorPart& part, const JtString& jtKey) {
    _VorPropTable& table = part.properties();
    _VorPart::PropertiesTold& told = part.propertiesTold;
    VorProperty* known = nullptr;
    while (table.getProp(toVorString(jtKey), known)) {
        const int place = table.placeOf(known);
        // What this export told itself is dropped for good; others are noted with their place at
        // that moment.
        if (std::erase(told.now, known) == 0) told.before.emplace_back(place, known);
        table.deleteProp(place);
    }
}

void takeBackTold(_VorPart& part) {
    const _VorPart::PropertiesTold told = std::exchange(part.propertiesTold, {});
    _VorPropTable& table = part.properties();
    std::vector<JtString> keysOfHost;
    // A told property that is no longer in the table was removed by the host, so its key is left
    // alone.
    for (VorProperty* property : told.now)
        if (!table.deleteProp(table.placeOf(property))) keysOfHost.push_back(impl(*property).jtKey());

    // Gathered before any is put back, or the first would keep out a second of the same key.
    // Places were noted as the table shrank, so the way back is in reverse: A from 0, then B from
    // 1, return as B, then A.
    std::vector<std::pair<int, VorProperty*>> back;
    for (const auto& [place, property] : told.before | std::views::reverse) {
        const JtString key = impl(*property).jtKey();
        VorProperty* ofHost = nullptr;
        if (!std::ranges::count(keysOfHost, key) && !table.getProp(toVorString(key), ofHost))
            back.emplace_back(place, property);
    }
    for (const auto& [place, property] : back) table.insertProp(std::min(place, table.numProps()), property);
}

} // namespace quill
