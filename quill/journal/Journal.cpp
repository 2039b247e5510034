#include <quill/journal/Journal.h>

#include <quill/core/Message.h>
#include <quill/core/TypeRegistry.h>
#include <quill/core/VorString.h>

#include <ctime>
#include <fstream>
#include <iomanip>
#include <memory>

bool quill::journalOn = false;

namespace quill {
namespace {

std::unique_ptr<std::ofstream> journalStream;
unsigned journalCallDepth = 0;
unsigned journalIdCounter = 0;

unsigned journalNextId() { return ++journalIdCounter; }

void startTag(const char* method, const char* className) {
    *journalStream << "<Function id=\"id" << journalNextId() << '"';
    if (className) *journalStream << " class=\"" << className << '"';
    *journalStream << " name=\"" << method << '"';
}

} // namespace

bool journalIsRecording() { return journalStream && journalCallDepth == 1; }

void journalBeginFunction(const char* method, const char* className, const VorEntity* entity) {
    if (!journalStream || ++journalCallDepth != 1) return;
    startTag(method, className);
    if (entity) {
        *journalStream << " pointer=\"" << entity->allocIndex() << '"';
        const char* own = typeNameOf(entity->typeID());
        if (own && std::string_view(own) != className) *journalStream << " context=\"" << own << '"';
    }
    *journalStream << '>' << std::endl;
}

void journalWriteParam(const char* name, const JournalValue& value, bool input) {
    if (!journalIsRecording()) return;
    std::ostream& out = *journalStream;
    out << "<Param use=\"" << (input ? "input" : "output") << "\" name=\"" << name << "\" type=\"" << value.type << '"';
    if (!value.fields.empty()) {
        out << '>' << std::endl;
        for (const JournalField& field : value.fields)
            out << "<Field name=\"" << (field.name.starts_with('[') ? name : "") << field.name << "\" type=\""
                << field.type << "\" value=\"" << field.text << "\"/>" << std::endl;
        out << "</Param>" << std::endl;
        return;
    }
    if (value.dimension != ~0u) out << " dimension=\"" << value.dimension << '"';
    out << " value=\"" << value.text << '"';
    if (input && value.bytes && !VorString::isUTF8Encoded(value.bytes)) out << " encoding=\"unknown\"";
    out << "/>" << std::endl;
}

void journalEndFunction(const JournalValue* result) {
    if (!journalStream) return;
    if (journalCallDepth-- != 1) return;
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

std::string escapeXml(const std::string& utf8) {
    std::string text;
    text.reserve(utf8.size());
    for (char c : utf8) switch (c) {
        case '\t': text += "&#x9;"; break;
        case '\n': text += "&#xA;"; break;
        case '\r': text += "&#xD;"; break;
        case '"': text += "&quot;"; break;
        case '&': text += "&amp;"; break;
        case '<': text += "&lt;"; break;
        default: text += c;
        }
    return text;
}

} // namespace quill
