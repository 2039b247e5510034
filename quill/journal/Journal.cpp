/*
 * Writes the outermost calls of a host to an XML file, one Function element each. journalOpen
 * writes the header, collects the entities that exist already and only then sets journalOn. From
 * there callDepth decides who may write: beginEntry raises it, journalLeaveFunction lowers it, and
 * the call that brings it to 1 gets the entry. JournalValues are printed recursively, with their
 * text as it stands. journalClose ends the file at once or, inside a call, when the outermost one
 * is left. The state is global, so there is one journal at a time.
 */
#include <quill/journal/Journal.h>

#include <quill/core/Message.h>
#include <quill/core/VorEnvironment.h>
#include <quill/core/VorVersion.h>
#include <quill/core/entities/TypeRegistry.h>
#include <quill/core/system/Files.h>

#include <cstdio>
#include <ctime>
#include <fstream>
#include <locale>
#include <memory>
#include <unordered_set>
#include <utility>

bool quill::journalOn = false;

namespace quill {
namespace {

constexpr const char* journalSchema = "http://schemas.quill.example/schemas/QuillJournal";
constexpr const char* plmSchema = "http://schemas.quill.example/Schemas/PLMXMLSchema";

std::unique_ptr<std::ofstream> journalStream;           // there exactly while journalOn
std::unordered_set<const VorEntity*>* living = nullptr; // the same; entities may end after all statics
unsigned callDepth = 0;
bool closesWithCall = false; // the outermost, which has an entry to finish
unsigned lastId = 0;

void writeApplication(int id, const JournalApplication& application) {
    *journalStream << "<plm:Application id=\"id" << id << "\" name=\"" << application.name << "\" version=\""
                   << application.version << "\"/>" << std::endl;
}

void writeHeader(const std::vector<JournalApplication>& kernel) {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    char when[64];
    std::strftime(when, sizeof when, "date=\"%Y-%m-%d\" time=\"%H:%M:%S\"", &local);

    // Id 1 is the header, 2 Quill itself, 3 to 5 the kernel's. beginEntry raises lastId before
    // using it, so the first Function gets id3 without a kernel and id6 with one, as
    // traverseRootRefs says in advance.
    lastId = kernel.empty() ? 2 : 5; // the kernel's ids are kept free, however many of its parts are there
    std::ostream& out = *journalStream;
    out << "<?xml version=\"1.0\" encoding=\"utf-8\"?>" << std::endl;
    out << "<Journal xmlns=\"" << journalSchema << "\" schemaVersion=\"6.0\" xmlns:plm=\"" << plmSchema
        << "\" author=\"Quill\"" << std::endl;
    out << when << " version=\"2.4\">" << std::endl;
    out << "<Header id=\"id1\" traverseRootRefs=\"#id" << lastId + 1 << "\">" << std::endl;
    writeApplication(2, {"Quill", VorVersion::version() + std::string(".") + VorVersion::build()});
    for (std::size_t i = 0; i < kernel.size(); ++i) writeApplication(int(i) + 3, kernel[i]);
    out << "</Header>" << std::endl;
}

bool beginEntry(const char* method, const char* className) {
    // Inner calls are counted too, since each lowers the depth again in journalLeaveFunction.
    // Without a stream neither place counts. The start tag stays open, so that the caller can add
    // attributes before it writes the bracket.
    if (!journalStream || ++callDepth != 1) return false;
    *journalStream << "<Function id=\"id" << ++lastId << "\" class=\"" << className << "\" name=\"" << method
                   << '"';
    return true;
}

// The value and the end of its element, or its fields and the end of the group.
void writeValue(const char* element, const char* parameter, const JournalValue& value) {
    std::ostream& out = *journalStream;
    if (!value.hasFields && value.fields.empty()) {
        out << " value=\"" << value.text << '"' << (value.unknownEncoding ? " encoding=\"unknown\"" : "")
            << "/>" << std::endl;
        return;
    }
    out << '>' << std::endl;
    for (const JournalField& field : value.fields) {
        // An element such as "[3]" gets the parameter's name in front: for "rows" it reads
        // rows[3]. Other field names stand alone.
        out << "<Field name=\"" << (field.name.starts_with('[') ? parameter : "") << field.name
            << "\" type=\"" << field.value.type << '"';
        writeValue("Field", parameter, field.value);
    }
    out << "</" << element << '>' << std::endl;
}

// Takes the first character off. Bytes that are not UTF-8 and characters that XML has no place for are
// replaced.
std::string_view takeCharacter(std::string_view& text) {
    // The text must not be empty. The lead byte gives the length: 0xE2 takes three bytes, or fewer
    // where the text ends before.
    const unsigned char lead = text[0];
    std::string_view character = text.substr(0, lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4);
    bool good = lead >= 0x20 || lead == '\t' || lead == '\n' || lead == '\r';
    if (lead >= 0x80) {
        good = VorString::isUTF8Encoded(std::string(character).c_str());
        // A bad sequence costs one byte only, so that what follows is looked at afresh: of a stray
        // 0xC3 before "a" the first becomes U+FFFD and the "a" stays.
        if (!good) character = text.substr(0, 1);
        // These two are well-formed UTF-8, but XML 1.0 excludes them.
        good = good && character != "\uFFFE" && character != "\uFFFF";
    }
    text.remove_prefix(character.size());
    return good ? character : "\uFFFD";
}

} // namespace

void journalOpen(const char* path, const std::vector<JournalApplication>& kernel) {
    journalStream = std::make_unique<std::ofstream>();
    journalStream->imbue(std::locale::classic()); // the host's may group digits
    if (!openFileStream(*journalStream, JtString(path))) {
        journalStream.reset();
        post(VorInfo::VorERROR, "Unable to open journal file.", lineEnd);
        return;
    }
    writeHeader(kernel);
    if (!living) living = new std::unordered_set<const VorEntity*>;
    // Births are noted only while the journal is on, so older entities come from the allocation
    // list. Without them journalKnows would take them for gone.
    for (const VorEntity* each = VorEntity::headAllocation(); each; each = each->nextAllocation())
        living->insert(each);
    journalOn = true;
}

void journalClose() {
    if (!journalStream) return;
    closesWithCall = callDepth > 0;
    // The running call still has its end to write, so stream, set and journalOn stay.
    // journalLeaveFunction comes back here once the depth is 0.
    if (closesWithCall) return;
    *journalStream << "</Journal>" << std::endl;
    journalStream.reset();
    journalOn = false;
    delete std::exchange(living, nullptr);
}

// This and journalNoteEnd follow living without a test, so they may be called only while the
// journal is on.
void journalNoteBirth(const VorEntity* entity) { living->insert(entity); }
void journalNoteEnd(const VorEntity* entity) { living->erase(entity); }
// Looks the address up without following it, so it can be asked about an entity that is destroyed.
bool journalKnows(const VorEntity* entity) { return living && living->contains(entity); }

void journalWriteEnvironment() {
    if (journalStream) VorEnvironment::print(*journalStream);
}

bool journalIsRecording() { return journalStream && callDepth == 1; }

void journalBeginFunction(const char* method, const char* className, const VorEntity* entity) {
    if (!beginEntry(method, className)) return;
    // A static method passes null and gets neither attribute. The context is written only where
    // the object's own class differs from the one that serves the method.
    if (entity) {
        *journalStream << " pointer=\"" << entity->allocIndex() << '"';
        const char* own = typeNameOf(entity->typeID());
        if (own && std::string_view(own) != className) *journalStream << " context=\"" << own << '"';
    }
    *journalStream << '>' << std::endl;
}

void journalBeginFunction(const char* method, const char* className, const void* object) {
    if (!beginEntry(method, className)) return;
    if (object) *journalStream << " pointer=\"" << addressText(object) << '"';
    *journalStream << '>' << std::endl;
}

// Outputs and the end are written by the call that has the entry. A call that it made may live on by then.
void journalWriteParam(const char* name, const JournalValue& value, bool input) {
    if (input ? !journalIsRecording() : !journalStream) return;
    const char* const use = value.undirected ? "" : input ? " use=\"input\"" : " use=\"output\"";
    *journalStream << "<Param" << use << " name=\"" << name << "\" type=\"" << value.type << '"';
    if (value.dimension != ~0u) *journalStream << " dimension=\"" << value.dimension << '"';
    writeValue("Param", name, value);
}

void journalEndFunction(const JournalValue* result) {
    // The depth isn't tested here, because Call ends only an entry that it has been recording.
    if (!journalStream) return;
    std::ostream& out = *journalStream;
    if (result) {
        out << "<Return type=\"" << result->type << '"';
        if (!result->baseType.empty()) out << " baseType=\"" << result->baseType << '"';
        out << " value=\"" << result->text << '"';
        if (!result->pointer.empty()) out << " pointer=\"" << result->pointer << '"';
        out << "/>";
        if (!result->endOnSameLine) out << std::endl;
    }
    out << "</Function>" << std::endl;
}

void journalLeaveFunction() {
    if (journalStream && --callDepth == 0 && closesWithCall) journalClose();
}

std::string escapeXml(std::string_view utf8) {
    std::string text;
    text.reserve(utf8.size());
    while (!utf8.empty()) {
        const std::string_view character = takeCharacter(utf8);
        // Tabs and line ends become character references because an XML parser turns bare ones in
        // an attribute into spaces. Longer characters start with a byte from 0x80 up and so fall
        // to the default.
        switch (character[0]) {
        case '\t':
            text += "&#x9;";
            break;
        case '\n':
            text += "&#xA;";
            break;
        case '\r':
            text += "&#xD;";
            break;
        case '"':
            text += "&quot;";
            break;
        case '&':
            text += "&amp;";
            break;
        case '<':
            text += "&lt;";
            break;
        default:
            text += character;
        }
    }
    return text;
}

} // namespace quill
