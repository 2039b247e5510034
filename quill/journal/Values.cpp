/*
 * Turns parameters and results into JournalValues, a type and a text that the journal prints
 * unchanged. Host text therefore passes through escapeXml here, and type names carry their
 * ampersands escaped already. The describe overloads serve parameters and the describeResult ones
 * return values, whose form differs in places. Entities are looked up with journalKnows before
 * they are followed, as a host may hand in one that is gone. Enumerators are found by parsing
 * their declared list on demand.
 */
#include <quill/journal/Values.h>

#include <quill/core/entities/TypeRegistry.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/base/text/Digits.h>

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <cstdio>
#include <string_view>

namespace quill {
namespace {

std::string number(double value, int precision) {
    return std::string(Jt::Digits(value, std::chars_format::general, precision));
}

std::string_view trim(std::string_view text) {
    while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
    while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
    return text;
}

// The enumerator with that value, read from the list as it was declared; empty when there is none.
std::string_view enumerator(EnumText text, int value) {
    // Counts as C++ does: in "A, B = 5, C" A is 0, B sets the count to 5 and C gets 6. Where two
    // names share a value, the first one is returned.
    int next = 0;
    for (std::string_view rest = text.values; !rest.empty();) {
        const std::size_t comma = rest.find(',');
        std::string_view name = trim(rest.substr(0, comma));
        rest.remove_prefix(comma == rest.npos ? rest.size() : comma + 1);
        if (const std::size_t equals = name.find('='); equals != name.npos) {
            const std::string_view digits = trim(name.substr(equals + 1));
            const bool hex = digits.starts_with("0x");
            // from_chars takes no "0x" in base 16, so the prefix is skipped: "0x10" gives 16.
            std::from_chars(digits.data() + (hex ? 2 : 0), digits.data() + digits.size(), next,
                            hex ? 16 : 10);
            name = trim(name.substr(0, equals));
        }
        if (next++ == value) return name;
    }
    return {};
}

std::string qualified(EnumText text, std::string_view name) {
    return (text.owner ? text.owner + std::string("::") : std::string()).append(name);
}

// "VorPart" reads VorEntity::VorPART.
std::string typeIDText(VorEntity::TypeID id, const char* unknown) {
    const char* name = typeNameOf(id);
    std::string text = name ? name : unknown;
    // Starts behind the three letters of the prefix, which keep their case. The text for an
    // unknown id is used as given.
    if (name)
        for (std::size_t i = 3; i < text.size(); ++i)
            if (text[i] >= 'a' && text[i] <= 'z') text[i] = char(text[i] - 'a' + 'A');
    return "VorEntity::" + text;
}

// What is gone has the number of no object.
std::string entityText(const VorEntity* v) {
    // allocIndex is read only from an entity that is still there; one that is gone gives -1, and
    // null gives NULL.
    return v ? std::to_string(journalKnows(v) ? v->allocIndex() : -1) : "NULL";
}

std::string ownType(const VorEntity* v) {
    // Empty for an entity that is gone or has no registered name. The callers then fall back on
    // another type.
    const char* name = journalKnows(v) ? typeNameOf(v->typeID()) : nullptr;
    return name ? name : "";
}

} // namespace

std::string addressText(const void* address) {
    // Sixteen digits and the terminating zero.
    char text[17];
    std::snprintf(text, sizeof text, "%016llX",
                  static_cast<unsigned long long>(reinterpret_cast<std::uintptr_t>(address)));
    return text;
}

std::string enumType(EnumText text) { return qualified(text, text.name); }

std::string enumName(EnumText text, int value) {
    const std::string_view name = enumerator(text, value);
    return name.empty() ? "UNKNOWN (" + std::to_string(value) + ")" : qualified(text, name);
}

JournalValue describe(const int& v) { return {"int", std::to_string(v)}; }
JournalValue describe(const unsigned& v) { return {"unsigned int", std::to_string(v)}; }
JournalValue describe(const long& v) { return {"long", std::to_string(v)}; }
JournalValue describe(const unsigned long& v) { return {"unsigned long", std::to_string(v)}; }
JournalValue describe(const short& v) { return {"short", std::to_string(v)}; }
// A character stands as it is, also one that means something to XML; those that no file could hold are
// replaced.
JournalValue describe(const char& v) {
    // Printable ASCII stays bare, even '<' or '&'. A tab goes through escapeXml and reads &#x9;.
    const std::string text(1, v);
    return {"char", v >= ' ' && v < 0x7F ? text : escapeXml(text)};
}
// By its byte: what a host gives for an output need not hold a truth value yet.
JournalValue describe(const bool& v) {
    return {"bool", reinterpret_cast<const unsigned char&>(v) ? "true" : "false"};
}
JournalValue describe(const float& v) { return {"float", number(v, 8)}; }
JournalValue describe(const double& v) { return {"double", number(v, 16)}; }

JournalValue describe(const char* const& v) {
    if (!v) return {"const char*", "NULL"};
    const bool utf8 = VorString::isUTF8Encoded(v);
    // Text in another encoding is left out whole and marked, not replaced byte by byte as for
    // unsigned char below.
    return {.type = "const char*", .text = utf8 ? escapeXml(v) : "", .unknownEncoding = !utf8};
}

JournalValue describe(const unsigned char* const& v) {
    return {"unsigned char*", v ? escapeXml(reinterpret_cast<const char*>(v)) : "NULL"};
}

JournalValue describe(VorString& v) { return {"VorString&amp;", escapeXml(utf8(v))}; }
JournalValue describe(const VorString& v) { return {"const VorString&amp;", escapeXml(utf8(v))}; }
JournalValue describe(const VorEntity::TypeID& v) {
    return {"VorEntity::TypeID", typeIDText(v, "VorUNKNOWN")};
}

JournalValue describeBytes(const unsigned char* bytes, int length) {
    if (!bytes) return describe(bytes);
    // The bytes need no terminating zero: the text ends at the first zero or after `length` bytes,
    // and a negative length counts as 0. The copy adds the zero that describe needs.
    std::vector<unsigned char> text(bytes, std::find(bytes, bytes + std::max(length, 0), 0));
    text.push_back(0);
    return describe(static_cast<const unsigned char*>(text.data()));
}

JournalValue describePointer(const char* type, const void* v) { return {type, v ? addressText(v) : "NULL"}; }

JournalValue describeEntity(const VorEntity* v, const char* declared) {
    // The declared class goes first, then the object's own, then VorEntity. The star is added only
    // where the declared text has none.
    std::string type = declared && *declared ? declared : ownType(v);
    if (type.empty()) type = "VorEntity";
    if (type.back() != '*') type += '*';
    return {type, entityText(v)};
}

// A returned bool reads 1 or 0, where a parameter reads true or false.
JournalValue describeResult(bool v) { return {"bool", v ? "1" : "0"}; }

JournalValue describeResult(const char* v) {
    return {.type = "const char*",
            .text = v ? escapeXml(v) : "NULL",
            .pointer = addressText(v),
            .endOnSameLine = true};
}

JournalValue describeResult(void* v) { return {"void*", addressText(v)}; }

JournalValue describeResult(const VorString& v) {
    return {.type = "VorString", .text = escapeXml(utf8(v)), .endOnSameLine = true};
}

JournalValue describeResult(VorEntity::TypeID v) { return {"VorEntity::TypeID", typeIDText(v, "VorNONE")}; }

JournalValue describeResult(const VorEntity* v, const char* declared) {
    const std::string own = ownType(v), base = declared ? declared : "";
    // The object's own class is preferred to the declared one, which then goes into baseType if it
    // differs: a VorPart returned as VorEntity has type "VorPart*" and baseType "VorEntity*". For
    // null or a gone object only the declared class is left.
    JournalValue value{(own.empty() ? base.empty() ? "VorEntity" : base : own) + "*", entityText(v)};
    if (!own.empty() && !base.empty() && own != base) value.baseType = base + "*";
    return value;
}

JournalValue describeEnumResult(EnumText text, int value) {
    // Unlike enumName, a result without an enumerator reads plain UNKNOWN, without its number.
    const std::string_view name = enumerator(text, value);
    return {.type = enumType(text),
            .text = name.empty() ? "UNKNOWN" : qualified(text, name),
            .endOnSameLine = true};
}

} // namespace quill
