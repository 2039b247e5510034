#pragma once

#include <quill/core/text/KeyTests.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/pmi/PMIProperties.h>

#include <initializer_list>
#include <vector>

// Every attribute of a PMI entity is a text under a key, and a key is a path: "Leader[1].Jog[0].position".
// A list is the keys Name[0], Name[1], ... up to the first gap.

namespace quill::pmi {

/// A text or a number that goes into a key.
class KeyPart {
  public:
    KeyPart(const char* utf8) : _utf8(utf8 ? utf8 : "") {}
    KeyPart(const JtString& text) : _text(&text) {}
    KeyPart(const VorString& text) : _text(&core(text)) {}
    KeyPart(int number) : _number(number) {}
    KeyPart(unsigned number) : _number(number) {}
    void appendTo(JtString& key) const;

  private:
    const char* _utf8 = nullptr;
    const JtString* _text = nullptr;
    long long _number = 0;
};

JtString formatKeyParts(const char* format, std::initializer_list<KeyPart> parts);
/// Each "%s" and "%d" takes the next part, as long as there is one. What a part holds is never a format.
template <class... Part> JtString formatKey(const char* format, const Part&... parts) {
    return formatKeyParts(format, {KeyPart(parts)...});
}

/// "list[index]"; the bare name for an index below 0.
JtString itemKey(const JtString& list, int index);
/// The part of a width that holds it in that VorWidthMeasurementType.
JtString widthKey(const JtString& key, int unit);
/// Where older files have a property of an outline: "Text[0].Outline" and "type" give "Text[0].outlineType".
JtString legacyFlatKey(const JtString& memberPath, const JtString& property);

/// The index in the brackets that open at `at`, and where they close; -1 when they hold none.
int indexAt(const JtString& key, int at, int& close);
/// The index that a key ends in, and where its brackets open; -1 for a key that is no item of a list.
int lastIndex(const JtString& key, int& open);
std::vector<int> indicesOf(const JtString& key);

/// Whether the value may be the text of a reference: what a leader ends on, or a member points at.
bool mayHoldReference(const JtString& key);

/// The one atom that all tables use for a key.
PMIPropAtomPtr sharedKey(const JtString& key);

} // namespace quill::pmi
