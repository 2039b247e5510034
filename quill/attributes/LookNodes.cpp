#include <quill/attributes/LookNodes.h>

#include <quill/attributes/CoreAttributes.h>
#include <quill/attributes/_VorAttrib.h>
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/tarn/precise/JtBrepColors.h>

#include <charconv>
#include <map>
#include <string>

namespace quill {
namespace {

constexpr const char* keys[] = {"LOOK_OF_FACES", "LOOK_OF_XT_FACES", "LOOK_OF_WIRES"};

void appendRange(std::string& text, std::size_t first, std::size_t last) {
    if (!text.empty()) text += ' ';
    text += std::to_string(first);
    if (last > first) text += '-' + std::to_string(last);
}

/// Calls `each` with the numbers below `count` in a text like "0-3 7", which rise.
template <class F> void forEachNumber(const std::string& text, std::size_t count, F&& each) {
    const char *at = text.data(), *const end = at + text.size();
    const auto read = [&](std::size_t& number) {
        const auto [behind, error] = std::from_chars(at, end, number);
        at = behind;
        return error == std::errc();
    };
    for (std::size_t next = 0, first = 0, last = 0; read(first) && first >= next; at += at != end) {
        last = first;
        if (at != end && *at == '-' && (++at, !read(last))) return;
        for (next = first; next <= last && next < count; ++next) each(next);
    }
}

} // namespace

void LookNodes::append(JtNode& part, Of kind, const std::vector<Look>& lookOfEach) {
    _VorEntityList buckets(0);
    BucketFinder finder(buckets);
    std::map<Look, int> known;
    std::vector<std::string> lists;
    const auto placeOf = [&](const Look& look) {
        const auto [place, isNew] = known.try_emplace(look, -1);
        if (!isNew) return place->second;
        const VorEntityPtr<AttributeBucket> fresh = new AttributeBucket;
        for (VorAttrib* attrib : look)
            if (_VorAttrib::cast(attrib)) fresh->addAttrib(attrib);
        if (fresh->attribs().size() > 0) place->second = finder.placeOf(fresh);
        lists.resize(std::size_t(buckets.size()));
        return place->second;
    };
    for (std::size_t first = 0, next = 0; first < lookOfEach.size(); first = next) {
        for (next = first + 1; next < lookOfEach.size() && lookOfEach[next] == lookOfEach[first];) ++next;
        if (const int place = placeOf(lookOfEach[first]); place >= 0)
            appendRange(lists[std::size_t(place)], first, next - 1);
    }
    for (int place = 0; place < buckets.size(); ++place) {
        const auto shape = Jt::make<JtNullShape>();
        for (VorEntity* attrib : finder.at(place).attribs())
            shape->appendAttribute(copyForFile(*_VorAttrib::cast(static_cast<VorAttrib*>(attrib))));
        shape->addProp(Jt::make<JtStringPropAtom>(keys[kind]),
                       Jt::make<JtStringPropAtom>(JtString(std::string_view(lists[std::size_t(place)]))));
        part.appendChild(shape);
    }
}

Jt::SharedPtrVec<JtShape> LookNodes::below(JtNode& part, Of kind) {
    Jt::SharedPtrVec<JtShape> looks;
    Jt::collectShapeNodes(part, JtNullShape::classTypeID(), looks);
    const JtString key(keys[kind]);
    std::erase_if(looks, [&](const auto& look) { return !look->propValue(key); });
    return looks;
}

JtVec<int> LookNodes::read(const Jt::SharedPtrVec<JtShape>& looks, std::size_t count) {
    JtVec<int> lookOfEach(count, -1);
    for (std::size_t look = 0; look < looks.size(); ++look)
        for (const char* key : keys)
            if (const auto list = Jt::as<JtStringPropAtom>(looks[look]->propValue(JtString(key))))
                forEachNumber(list->value().utf8(), count,
                              [&](std::size_t number) { lookOfEach[number] = int(look); });
    return lookOfEach;
}

} // namespace quill
