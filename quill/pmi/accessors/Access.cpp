#include <quill/core/Message.h>
#include <quill/pmi/VorPMICrosshatchPattern.h>
#include <quill/pmi/VorPMIGenericEntity.h>
#include <quill/pmi/VorPMIMember.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/pmi/accessors/Access.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>
#include <quill/pmi/store/_VorPMIModelViewImpl.h>

#include <algorithm>
#include <string_view>
#include <utility>

// The frame of a call: where its key lies, what is checked, what is reported.

namespace quill::pmi {

namespace {

Verb verbOf(const char* method) {
    switch (method[0]) {
    case 'a':
        return Verb::add;
    case 'n':
        return Verb::num;
    case 's':
        return Verb::set;
    case 'u':
        return Verb::unset;
    default:
        return Verb::get;
    }
}

constexpr PerVerb<Message> usualFailures = {.add = "{head}Failed to add {key}\n",
                                            .num = "{head}\nFailed to count the number of {key}",
                                            .get = notFound,
                                            .set = "{head}Failed to set {key}\n",
                                            .unset = "{head}Failed to unset {key}\n"};

} // namespace

Holder::Holder(const VorPMIGenericEntity& handle)
    : self(&handle), table(handle.getImpl()), entity(handle.getImpl()) {}

Holder::Holder(const VorPMIModelView& view) : self(&view), table(view.getImpl()) {}

Holder::Holder(const VorPMICrosshatchPattern& pattern)
    : self(&pattern), table(pattern.getImpl()), entity(pattern.getImpl()) {}

Holder::Holder(const VorPMIMember& handle)
    : self(&handle), table(handle.getImpl()->owner()), entity(handle.getImpl()->owner()),
      member(handle.getImpl()) {}

Access::Access(Holder holder, const char* method, const Property& row, std::initializer_list<ItemIndex> at)
    : holder(holder), row(row), call(holder.self, row.owner, method), _method(method), _verb(verbOf(method)) {
    _tail = row.tails[_verb] ? row.tails[_verb] : "( )\n";
    for (const ItemList* outer = list(); outer; outer = outer->in) ++_depth;
    for (const ItemIndex& index : at) _at[_numIndices++] = index;
    if (call && !(row.odd == Odd::visibilityFirst && _verb == Verb::add)) journalIndices();
}

void Access::journalIndices(const ItemList* list, int position) {
    if (!list) return;
    journalIndices(list->in, position - 1);
    if (list->choices.empty())
        call.in(list->journal, index(position));
    else if (row.odd != Odd::noChoice || _verb != Verb::unset)
        call.in(list->journal, index(position), list->chosenBy);
}

void Access::journalIndices() {
    journalIndices(list(), _depth - 1);
    if (_numIndices == _depth) return;
    if (_at[_depth].isUnsigned)
        call.in(row.journalIndex, unsigned(_at[_depth].value));
    else
        call.in(row.journalIndex, index(_depth));
}

// Keys

JtString Access::inTable(const char* key, const char* suffix, bool flat) const {
    JtString path(_item);
    path.append(key).append(suffix);
    return holder.member ? holder.member->key(path, flat) : path;
}

JtString Access::key(const char* suffix) const {
    if (_own < 0) return inTable(row.key, suffix, row.flat);
    return std::move(itemKey(inTable(row.key), _own).append(suffix));
}

int Access::numItems() const { return table().countItems(inTable(row.key)); }

// Checks

bool Access::isWithin(const char* list, int position, const Message& bounds) const {
    const long long index = _at[position].value;
    if (holder.table && index >= 0 && index < table().countItems(inTable(list))) return true;
    say(bounds, VorInfo::VorERROR);
    return false;
}

bool Access::enter(const ItemList* list, int position) {
    if (!list) return true;
    if (!enter(list->in, position - 1)) return false;
    long long& index = _at[position].value;
    if (!list->choices.empty()) {
        if (index < 0 || index >= std::ssize(list->choices)) index = std::ssize(list->choices) - 1;
        _item.append(list->choices[std::size_t(index)]).append(".");
        return true;
    }
    if (!isWithin(list->key, position, list->bounds)) return false;
    _item.append(list->key).append("[").append(std::to_string(index)).append("].");
    return true;
}

bool Access::open() {
    if (!holder.table && (row.noData[_verb].text || _numIndices == 0)) {
        _answer = sayNoData();
        return false;
    }
    if (!enter(list(), _depth - 1)) return false;
    if (_numIndices > _depth) {
        if (!isWithin(row.key, _depth, row.bounds[_verb].text ? row.bounds[_verb] : outOfBounds))
            return false;
        _own = index(_depth);
    }
    const bool writes = _verb == Verb::add || _verb == Verb::set;
    if (writes && row.rival.key && table().hasKey(beside(row.rival.key)))
        return say(row.rival.message), false;
    return !row.before[_verb] || row.before[_verb](*this);
}

bool Access::openNext() {
    if (!open()) return false;
    _own = numItems();
    if (row.limit.most == 0 || _own < row.limit.most) return true;
    say(row.limit.message);
    return false;
}

bool Access::refuses(double value) const {
    if (!row.refuses.test || !row.refuses.test(value)) return false;
    say(row.refuses.message);
    return true;
}

// Messages

int Access::say(const Message& message, VorInfo::Streams usual) const {
    const VorInfo::Streams level = message.level != VorInfo::VorNONE ? message.level : usual;
    if (!*message.text || VorInfo::isFiltered(level)) return message.answer;

    const std::string name = std::string(row.owner) + "::" + _method;
    const std::pair<std::string_view, std::string> fields[] = {
        {"{name}", name},
        {"{head}", name + _tail},
        {"{key}", subject()},
        {"{stem}", row.stem},
        {"{rival}", row.rival.key ? row.rival.key : ""},
        {"{index}", std::to_string(_at[std::max(_numIndices - 1, 0)].value)}};
    std::string text = message.text;
    for (const auto& [field, value] : fields)
        if (const std::size_t at = text.find(field); at != text.npos) text.replace(at, field.size(), value);
    post(level, text);
    return message.answer;
}

int Access::say(const Message& message) const {
    return say(message, _verb == Verb::get ? VorInfo::VorWARN : VorInfo::VorERROR);
}

int Access::sayFailure() const {
    if (row.fails[_verb].text) return say(row.fails[_verb]);
    return say(_verb == Verb::get && row.in ? row.in->absent : usualFailures[_verb]);
}

int Access::sayNoData() const {
    if (row.noData[_verb].text) return say(row.noData[_verb]);
    const bool hasDefault = _verb == Verb::get && (row.standard || row.absent);
    return hasDefault && !holder.member ? say(noDataAtPresent) : sayFailure();
}

// Names in the journal

const char* Access::journalName() {
    if (const char* name = row.journals[_verb].of[0]) return name;
    if (_verb == Verb::num) return "number";
    if (row.journal.of[0]) return row.journal.of[0];
    _journalName = subject();
    if (char& first = _journalName[0]; first >= 'A' && first <= 'Z') first += 'a' - 'A';
    return _journalName.c_str();
}

const char* Access::journalName(int component) const {
    static constexpr Names usual = {"v1", "v2", "v3"};
    return (row.journals[_verb].of[0] ? row.journals[_verb]
            : row.journal.of[0]       ? row.journal
                                      : usual)
        .of[component];
}

} // namespace quill::pmi
