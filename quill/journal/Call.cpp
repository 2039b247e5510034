#include <quill/journal/Call.h>

#include <exception>

namespace quill {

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

void Call::later(const Output& output) { _outputs->push_back(output); }

void Call::finish(const JournalValue* result, bool failed) {
    if (_outputs)
        for (const Output& output : *_outputs)
            journalWriteParam(output.name, output.describe(output, failed), false);
    delete _outputs;
    _outputs = nullptr;
    _on = false;
    journalEndFunction(result);
}

void Call::input(const char* name, const void* value, Describe describe) {
    journalWriteParam(name, describe(value), true);
}

void Call::leave() { finish(nullptr, std::uncaught_exceptions() > 0); }

void Call::finishResult(const void* value, Describe describe, bool failed) {
    if (!_outputs) return finish(nullptr);
    const JournalValue text = describe(value);
    finish(&text, failed);
}

void Call::finishStatus(int ok) {
    const JournalValue text{"int", ok == 1 ? "Vor_OK" : "Vor_ERROR"};
    finish(&text, ok != 1);
}

} // namespace quill
