/*
 * Keeps the set values of one object as a short list of field and value, where a field without an
 * entry is unset. Setting checks the field's limit first, and reading falls back on the field's
 * default before it gives up with a warning.
 */
#include <quill/features/model/Values.h>

#include <quill/core/Message.h>

#include <algorithm>

namespace quill::features {
namespace {

// A word with a default is kept even when it equals unset, or the default would replace it.
bool standsForNone(const Field& field, const Value& value) {
    if (field.form == Form::text) return std::get<VorString>(value).isEmpty();
    return field.form == Form::word && !field.standard && std::get<int>(value) == field.unset;
}

} // namespace

bool Values::set(const Field& field, Value value) {
    if (const Limit& limit = field.limit; limit.refuses && limit.refuses(value)) {
        post(VorInfo::VorWARN, limit.postsAs ? limit.postsAs : field.owner, "::", field.setter, "( )\n",
             limit.text);
        return false;
    }
    if (field.form == Form::flag) value = int(std::get<int>(value) != 0);
    // Fields are told apart by address. Erasing first leaves one entry at most, and lets an empty
    // text clear the old one.
    std::erase_if(_values, [&](const auto& entry) { return entry.first == &field; });
    if (!standsForNone(field, value)) _values.emplace_back(&field, std::move(value));
    return true;
}

const Value* Values::find(const Field& field) const {
    for (const auto& [row, value] : _values)
        if (row == &field) return &value;
    if (!field.standard) return nullptr;
    // A standard of 1 gives the int 1, and a vector gives three zeros.
    static const Value origin = Numbers(3), whole[] = {0, 1};
    return field.form == Form::vector ? &origin : &whole[*field.standard];
}

const Value* Values::get(const Field& field) const {
    if (const Value* value = find(field)) return value;
    const char* const owner = field.postsAs ? field.postsAs : field.owner;
    if (field.missing)
        post(VorInfo::VorWARN, owner, "::", field.getter, "( )\n", field.missing);
    else
        post(VorInfo::VorWARN, owner, "::", field.getter, "( )\n", "Failed to get '", field.stem, "'\n");
    return nullptr;
}

} // namespace quill::features
