#pragma once

#include <quill/core/VorEntity.h>

#include <string>
#include <vector>

// The optional XML trace of the calls that a host makes. Only outermost calls appear: what the library calls
// while it serves one leaves no trace.

namespace quill {

void journalOpen(const char* path);
void journalClose();
void journalWriteEnvironment(); // the listing of all options, inside the entry of the call that opened the journal

// One part of a structured parameter. A name like "[0]" follows that of the parameter.
struct JournalField {
    std::string name, type, text;
};

// How one parameter or result reads in the file.
struct JournalValue {
    std::string type;  // the declared type, with & < > as XML entities
    std::string text;  // escaped where its type asks for it
    const char* bytes = nullptr;       // host text that may not be UTF-8: tested, and marked when it is not
    unsigned dimension = ~0u;          // of a matrix: its columns
    std::string baseType = {};         // of a result: the declared type, when the object is of a derived one
    std::string pointer = {};          // of a result: its address
    bool endOnSameLine = false;        // of a result: </Function> follows on its line
    std::vector<JournalField> fields = {}; // of a structured parameter, in place of a text
};

// The steps of one entry. Call (Call.h) makes them; nobody else needs to.
void journalBeginFunction(const char* method, const char* className, const VorEntity* entity);
void journalBeginFunction(const char* method, const char* className, const void* object);
bool journalIsRecording();
void journalWriteParam(const char* name, const JournalValue& value, bool input);
void journalEndFunction(const JournalValue* result); // null: no result

std::string escapeXml(const std::string& utf8);

} // namespace quill
