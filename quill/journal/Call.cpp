#include <quill/journal/Call.h>

namespace quill {

void Call::begin(const VorEntity* self, const char* owner, const char* name) {
    journalBeginFunction(name, owner, self);
    if (journalIsRecording()) _outputs = new std::vector<Output>;
}

void Call::later(const Output& output) { _outputs->push_back(output); }

void Call::finish(const JournalValue* result) {
    if (_outputs)
        for (const Output& output : *_outputs) journalWriteParam(output.name, output.describe(output), false);
    delete _outputs;
    _outputs = nullptr;
    _on = false;
    journalEndFunction(result);
}

void Call::finishStatus(int ok) {
    const JournalValue text{"int", ok == 1 ? "Vor_OK" : "Vor_ERROR"};
    finish(&text);
}

} // namespace quill
