/*
 * Builds the path keys that attributes lie under, reads the numbers in them and shares one atom
 * per key text. itemKey and widthKey go through formatKeyParts. indexAt alone decides what counts
 * as an index: lastIndex and indicesOf rely on it, and mayHoldReference relies on lastIndex. The
 * pool behind sharedKey is global state that grows on demand until finiPMIKeys empties it.
 */
#include <quill/pmi/store/Keys.h>

#include <quill/core/Services.h>
#include <quill/tarn/base/text/Digits.h>

#include <algorithm>
#include <limits>
#include <string_view>
#include <unordered_map>

namespace quill::pmi {
namespace {

// A model has millions of entries under a few hundred keys. Those that no table uses any more go whenever
// the pool has doubled.
class KeyPool {
  public:
    // The map's key points at the text inside the atom of the same entry, so the two go together.
    // A count of 1 means that only the pool holds the atom. A sweep comes only on a miss; if it
    // leaves 5000 entries, the next one waits for 14096.
    PMIPropAtomPtr atomOf(const JtString& key) {
        if (const auto found = _atoms.find(&key); found != _atoms.end()) return found->second;
        if (_atoms.size() >= _sweepAt) {
            std::erase_if(_atoms, [](const auto& entry) { return entry.second->refCount() == 1; });
            _sweepAt = 2 * _atoms.size() + fewest;
        }
        const auto atom = Jt::make<PMIPropAtom>(key);
        _atoms.emplace(&atom->text(), atom);
        return atom;
    }

  private:
    struct Hash {
        std::size_t operator()(const JtString* text) const { return std::hash<JtString>()(*text); }
    };
    // Hash and Equal go by the text; by address, a caller's own string would not find the stored
    // one.
    struct Equal {
        bool operator()(const JtString* a, const JtString* b) const { return *a == *b; }
    };
    static constexpr std::size_t fewest = 4096;

    std::unordered_map<const JtString*, PMIPropAtomPtr, Hash, Equal> _atoms;
    std::size_t _sweepAt = fewest;
};
auto& keyPool = *new KeyPool;

JtString::Unit inCase(JtString::Unit unit, char from, char to) {
    return unit >= from && unit < from + 26 ? JtString::Unit(unit - from + to) : unit;
}

} // namespace

void KeyPart::appendTo(JtString& key) const {
    if (_utf8) {
        key.append(_utf8);
    } else if (_text) {
        key.append(*_text);
    } else {
        key.append(Jt::Digits(_number));
    }
}

JtString formatKeyParts(const char* format, std::initializer_list<KeyPart> parts) {
    JtString key;
    std::string_view rest = format ? format : "";
    key.reserve(rest.size() + 16 * parts.size());
    for (const KeyPart& part : parts) {
        const std::size_t at = std::min(rest.find("%s"), rest.find("%d"));
        if (at == rest.npos) break;
        part.appendTo(key.append(rest.substr(0, at)));
        rest.remove_prefix(at + 2);
    }
    key.append(rest);
    return key;
}

JtString itemKey(const JtString& list, int index) {
    return index < 0 ? list : formatKey("%s[%d]", list, index);
}

JtString widthKey(const JtString& key, int unit) {
    constexpr int pixels = 1;
    return formatKey(unit == pixels ? "%s.pixelWidth" : "%s.meterWidth", key);
}

JtString legacyFlatKey(const JtString& memberPath, const JtString& property) {
    // For "Text[0].Outline" and "type", dot is 7 and name is 8: "Text[0]." stays, "Outline"
    // becomes "outline" and "type" becomes "Type".
    const int dot = memberPath.findLast('.'), name = dot > 0 ? dot + 1 : 0;
    JtString key = memberPath.part(0, name);
    if (name < memberPath.size()) key.append(inCase(memberPath[name], 'A', 'a')) += memberPath.part(name + 1);
    if (!property.empty()) key.append(inCase(property[0], 'a', 'A')) += property.part(1);
    return key;
}

// Only as the library writes them, so that no two keys mean one item.
int indexAt(const JtString& key, int at, int& close) {
    if (at < 0 || at >= key.size() || key[at] != '[') return -1;
    long long index = 0;
    for (close = at + 1; key[close] >= '0' && key[close] <= '9'; ++close) {
        // A long long has room for one digit beyond an int, so 2147483648 is seen and refused
        // before it can wrap.
        index = 10 * index + (key[close] - '0');
        if (index > std::numeric_limits<int>::max()) return -1;
    }
    const int digits = close - at - 1;
    // "[0]" gives 0 and "[12]" gives 12, but "[]" and "[07]" give -1.
    return key[close] == ']' && digits > 0 && (digits == 1 || key[at + 1] != '0') ? int(index) : -1;
}

int lastIndex(const JtString& key, int& open) {
    if (key.empty() || key[key.size() - 1] != ']') return -1;
    open = key.findLast('[');
    int close = 0;
    const int index = indexAt(key, open, close);
    return close == key.size() - 1 ? index : -1;
}

std::vector<int> indicesOf(const JtString& key) {
    std::vector<int> indices;
    for (int at = 0, close = 0; at < key.size(); ++at)
        if (const int index = indexAt(key, at, close); index >= 0) indices.push_back(index);
    return indices;
}

bool mayHoldReference(const JtString& key) {
    static const JtString inSection = "Curve", others[] = {".Reference", "curveRef", "datumRef",
                                                           "referenceRef", "coordinateSystemRef"};
    int open = key.size();
    // lastIndex can move open and still fail, as for "x]", where it becomes -1. Without brackets
    // the ending is sought at the end of the key.
    if (lastIndex(key, open) < 0) open = key.size();
    const auto endsIn = [&](const JtString& ending) {
        return open >= ending.size() &&
               std::equal(ending.begin(), ending.end(), key.begin() + open - ending.size());
    };
    // "Curve" and "Curve[3]" pass, "Leader[0].Curve" does not: this name counts only when nothing
    // stands before it.
    return std::ranges::any_of(others, endsIn) || (open == inSection.size() && endsIn(inSection));
}

PMIPropAtomPtr sharedKey(const JtString& key) { return keyPool.atomOf(key); }

} // namespace quill::pmi

// Atoms that tables still hold outlive this, but the same key asked for later gets a new atom.
void quill::finiPMIKeys() { pmi::keyPool = {}; }
