/*
 * Writes the looks of faces and wires into a part as shapes without geometry, and reads them back.
 * append groups the numbers by equal look and stores each group as a text such as "0-3 7" beside
 * copies of the attributes. below finds these shapes again, and read turns their texts into one
 * index for each face or wire. Looks are compared by the digests of their attributes, not by
 * pointers alone.
 */
#include <quill/attributes/LookNodes.h>

#include <quill/attributes/CoreAttributes.h>
#include <quill/attributes/_VorAttrib.h>
#include <quill/attributes/materials/AttributeBucket.h>
#include <quill/attributes/textures/_VorImageStamp.h>
#include <quill/tarn/graph/attributes/TexImage.h>
#include <quill/tarn/precise/JtBrepColors.h>

#include <charconv>
#include <map>
#include <set>
#include <string>

namespace quill {
namespace {

// Indexed by LookNodes::Of, so the order must follow that enum.
constexpr const char* keys[] = {"LOOK_OF_FACES", "LOOK_OF_XT_FACES", "LOOK_OF_WIRES"};

// Ranges 0 to 3 and 7 to 7, added in turn, give "0-3 7".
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
    // Stops at the first thing that is no number or does not rise: after "3" next is 4, so a
    // following "1" ends it. One separator of any kind is skipped between entries. Numbers from
    // count on are never passed to each, and a huge upper end costs no more than count steps.
    for (std::size_t next = 0, first = 0, last = 0; read(first) && first >= next; at += at != end) {
        last = first;
        if (at != end && *at == '-' && (++at, !read(last))) return;
        for (next = first; next <= last && next < count; ++next) each(next);
    }
}

using Digest = std::vector<std::uint64_t>;

// Keeps the order of the attributes, so the same ones in another order count as another look.
// Empty when no attribute can be cast.
Digest digestOfLook(const LookNodes::Look& look) {
    Digest digest;
    for (const VorAttrib* attrib : look)
        if (_VorAttrib::cast(attrib)) digest.push_back(digestOf(*attrib));
    return digest;
}

} // namespace

bool LookNodes::areToldByMeshes(const std::vector<Look>& lookOfEach) {
    _VorEntityList buckets;
    BucketFinder finder(buckets);
    std::vector<Digest> shown; // by each bucket
    std::set<Look> known;
    for (const Look& look : lookOfEach) {
        if (!known.insert(look).second) continue;
        const VorEntityPtr<AttributeBucket> bucket = new AttributeBucket;
        for (VorAttrib* attrib : look)
            if (_VorAttrib::cast(attrib)) bucket->addAttrib(attrib);
        Digest digest = digestOfLook(look);
        const auto place = std::size_t(finder.placeOf(bucket));
        // A place equal to the size means a bucket not met before, so shown has to grow in step
        // with buckets. A known place with another digest means that two different looks share a
        // bucket.
        if (place == shown.size())
            shown.push_back(std::move(digest));
        else if (shown[place] != digest)
            return false;
    }
    return true;
}

void LookNodes::append(JtNode& part, Of kind, const std::vector<Look>& lookOfEach) {
    struct Entry {
        const Look* look;
        std::string list;
    };
    std::vector<Entry> entries;
    std::map<Digest, std::size_t> known;
    for (std::size_t first = 0, next = 0; first < lookOfEach.size(); first = next) {
        // Finds a run of identical looks, so that the digest is computed once for it. Equal looks
        // made of different objects are joined afterwards by digest: looks A A B A give the lists
        // "0-1 3" and "2".
        for (next = first + 1; next < lookOfEach.size() && lookOfEach[next] == lookOfEach[first];) ++next;
        const Digest digest = digestOfLook(lookOfEach[first]);
        // Such faces or wires get no entry, and read gives -1 for them.
        if (digest.empty()) continue;
        const auto [place, isNew] = known.try_emplace(digest, entries.size());
        if (isNew) entries.push_back({&lookOfEach[first], ""});
        appendRange(entries[place->second].list, first, next - 1);
    }
    for (const auto& [look, list] : entries) {
        const auto shape = Jt::make<JtNullShape>();
        for (VorAttrib* attrib : *look)
            if (_VorAttrib* const core = _VorAttrib::cast(attrib)) shape->appendAttribute(copyForFile(*core));
        shape->addProp(Jt::make<JtStringPropAtom>(keys[kind]),
                       Jt::make<JtStringPropAtom>(JtString(std::string_view(list))));
        part.appendChild(shape);
    }
}

// Other null shapes may be among those collected; only those with the key of this kind stay.
Jt::SharedPtrVec<JtShape> LookNodes::below(JtNode& part, Of kind) {
    Jt::SharedPtrVec<JtShape> looks;
    Jt::collectShapeNodes(part, JtNullShape::classTypeID(), looks);
    const JtString key(keys[kind]);
    std::erase_if(looks, [&](const auto& look) { return !look->propValue(key); });
    return looks;
}

// With a count of 4, a first look listing "0-1 3" gives 0, 0, -1, 0. When two looks list the same
// number, the later one wins.
JtVec<int> LookNodes::read(const Jt::SharedPtrVec<JtShape>& looks, std::size_t count) {
    JtVec<int> lookOfEach(count, -1);
    for (std::size_t look = 0; look < looks.size(); ++look)
        for (const char* key : keys)
            if (const auto list = Jt::as<JtStringPropAtom>(looks[look]->propValue(JtString(key))))
                forEachNumber(list->value().utf8(), count,
                              [&](std::size_t number) { lookOfEach[number] = int(look); });
    return lookOfEach;
}

bool isTextured(const JtNode& part) {
    for (const auto& attribute : part.attributes())
        if (attribute->isA(Jt::TexImage::classTypeID()) && !isImageStampTexture(attribute.get())) return true;
    // Only the first leaf is examined, reached by going down the first children.
    const JtNode* node = &part;
    while (node->numChildren()) node = node->firstChild();
    const auto* set = Jt::as<const JtTriStripSet>(node);
    return set && Jt::Bindings(set->bindings()).channel(0);
}

} // namespace quill
