/*
 * Writes the roles as one flat run of numbers, three to a role with single spaces between, and
 * reads that back. Nothing in the text marks where a role starts, so reading relies on the count
 * being a multiple of three.
 */
#include <quill/pmi/exchange/ReferenceRoles.h>

#include <quill/core/text/Numbers.h>
#include <quill/tarn/base/text/Digits.h>

#include <algorithm>
#include <unordered_map>

namespace quill::pmi {

JtString formatRoles(const ReferenceRoles& roles) {
    JtString text;
    for (const auto& [sub, place, origin] : roles)
        for (const int number : {sub, place, origin}) {
            if (!text.empty()) text.append(" ");
            text.append(Jt::Digits(number));
        }
    return text;
}

ReferenceRoles parseRoles(const JtString& text) {
    std::vector<int> numbers;
    if (!parseIntList(text, " ", numbers) || numbers.size() % 3) return {};
    ReferenceRoles roles;
    std::unordered_map<int, int> halves;
    for (std::size_t i = 0; i < numbers.size(); i += 3) {
        roles.push_back({numbers[i], numbers[i + 1], numbers[i + 2]});
        if (numbers[i + 1] >= ReferenceRole::firstIntersection) ++halves[numbers[i + 1]];
    }
    // Places 0 and 1 aren't counted. A place of 2 or more found in one role, or in three, empties
    // the whole list.
    return std::ranges::all_of(halves, [](const auto& each) { return each.second == 2; }) ? roles
                                                                                          : ReferenceRoles();
}

} // namespace quill::pmi
