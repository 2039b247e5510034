#pragma once

#include <quill/core/VorEntity.h>

#include <string>
#include <string_view>
#include <vector>

// The optional XML trace of the calls that a host makes. Only outermost calls appear: what the library calls
// while it serves one leaves no trace.

namespace quill {

// A program that the library stands on, as the journal's header names it.
struct JournalApplication {
    std::string name;
    std::string version;
};

/// Starts the journal in that file; without it, with an error message, when the file can't be written. The
/// next call that begins is its first entry.
void journalOpen(const char* path, const std::vector<JournalApplication>& kernel = {});
void journalClose();
void journalWriteEnvironment(); // the listing of all options, inside the entry of the call that opened the
                                // journal

// A host may name an object that is gone, and no entry may look into it. These are kept while the journal is
// on.
void journalNoteBirth(const VorEntity* entity);
void journalNoteEnd(const VorEntity* entity);
bool journalKnows(const VorEntity* entity); ///< whether it is still there

struct JournalField;

// How one parameter or result reads in the file.
struct JournalValue {
    std::string type;             // the declared type, with & < > as XML entities
    std::string text;             // escaped where its type asks for it
    bool unknownEncoding = false; // of an input: marks host text that is not UTF-8 and so can't stand here
    unsigned dimension = ~0u;     // of a matrix: its columns
    std::string baseType = {};    // of a result: the declared type, when the object is of a derived one
    std::string pointer = {};     // of a result: its address
    bool endOnSameLine = false;   // of a result: </Function> follows on its line
    bool hasFields = false;       // structured, also without any field: they stand in place of the text
    std::vector<JournalField> fields;
    bool undirected = false; // of a parameter: neither marked as input nor as output
};
struct JournalField {
    std::string name; // "[3]" for an element: the parameter's name goes before it
    JournalValue value;
};

std::string addressText(const void* address); // 16 hexadecimal digits

// The steps of one entry. Call (Call.h) makes them; nobody else needs to.
void journalBeginFunction(const char* method, const char* className, const VorEntity* entity);
void journalBeginFunction(const char* method, const char* className, const void* object);
bool journalIsRecording();
void journalWriteParam(const char* name, const JournalValue& value, bool input);
void journalEndFunction(const JournalValue* result); // null: no result
void journalLeaveFunction(); // until then, what the method still calls counts as part of it

/// The text as it can stand between double quotes. What XML has no place for, and bytes that are not UTF-8,
/// become U+FFFD.
std::string escapeXml(std::string_view utf8);

} // namespace quill
