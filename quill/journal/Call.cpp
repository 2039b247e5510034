/*
 * Writes the entry of one journaled call in stages. begin opens it and, if this call is the
 * outermost, makes _outputs, whose existence is also what `if (call)` tests. Inputs go to the file
 * at once, while outputs wait in that vector until finish writes them, closes the entry and drops
 * the vector. leave, which the destructor calls, finishes an entry that had no result and tells
 * the journal in either case that the call is over.
 */
#include <quill/journal/Call.h>

#include <exception>

namespace quill {
namespace {

JournalValue inForm(JournalValue value, const Call::Form& form) {
    if (form.type) value.type = form.type;
    return value;
}

JournalValue describeEnum(int value, EnumText names) { return {enumType(names), enumName(names, value)}; }

} // namespace

void Call::begin(const VorEntity* self, const char* owner, const char* name) {
    journalBeginFunction(name, owner, self);
    record();
}

void Call::begin(const void* self, const char* owner, const char* name) {
    journalBeginFunction(name, owner, self);
    record();
}

void Call::record() {
    if (journalIsRecording()) _outputs = new std::vector<Output>;
}

void Call::in(const char* name, int value, EnumText names) { in(name, describeEnum(value, names)); }

void Call::out(const char* name, int& value, EnumText names, const char* nameOnEntry) {
    in(nameOnEntry ? nameOnEntry : name, value, names);
    later(
        {.name = name,
         .value = &value,
         .describe = [](const Output& o, bool) { return describeEnum(*static_cast<int*>(o.value), o.names); },
         .names = names});
}

void Call::input(const char* name, const void* value, Describe describe, const Form& form) {
    input(name, describe(value), form);
}

void Call::input(const char* name, const JournalValue& value, const Form& form) {
    journalWriteParam(form.nameOnEntry ? form.nameOnEntry : name, inForm(value, form), true);
}

void Call::input(const char* name, const void* value, Describe describe) { input(name, value, describe, {}); }

// Follows _outputs without a test, so an output may be named only while `if (call)` holds.
void Call::later(const Output& output) { _outputs->push_back(output); }

void Call::finish(const JournalValue* result, bool failed) {
    if (!_outputs) return;
    for (const Output& output : *_outputs) {
        const bool untouched = failed && !output.form.evenOnFailure;
        journalWriteParam(output.name, inForm(output.describe(output, untouched), output.form), false);
    }
    // Dropping the vector makes the later finish in leave() return at once, so the entry isn't
    // closed twice.
    delete _outputs;
    _outputs = nullptr;
    journalEndFunction(result);
}

void Call::leave() {
    // An exception may come before the method has set anything, so outputs marked evenOnFailure
    // lose that promise here and their pointers are written as null.
    if (_outputs && std::uncaught_exceptions() > 0)
        for (Output& output : *_outputs) output.form.evenOnFailure = false;
    finish(nullptr, std::uncaught_exceptions() > 0);
    journalLeaveFunction();
}

void Call::finishResult(const void* value, Describe describe, bool failed) {
    if (!_outputs) return;
    const JournalValue text = describe(value);
    finish(&text, failed);
}

void Call::finishStatus(int ok) {
    if (!_outputs) return;
    const JournalValue text{"int", ok == 1 ? "Vor_OK" : "Vor_ERROR"};
    finish(&text, ok != 1);
}

} // namespace quill
