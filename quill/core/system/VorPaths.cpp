#include <quill/core/VorPaths.h>

#include <quill/core/system/Files.h>
#include <quill/core/system/Programs.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/VorStringImpl.h>

using quill::core;
using quill::toVorString;

namespace {

VorString changed(const VorString& text, void (*change)(JtString&)) {
    JtString copy = core(text);
    change(copy);
    return toVorString(copy);
}

} // namespace

void quill::basename(const VorString& path, VorString& out) { out = changed(path, basename); }
void quill::basename(VorString& path) { basename(path, path); }
void quill::dirname(const VorString& path, VorString& out) { out = changed(path, dirname); }
void quill::dirname(VorString& path) { dirname(path, path); }
void removeExtension(VorString& path) { path = changed(path, quill::removeExtension); }

VorString which(const VorString& name) { return toVorString(quill::which(core(name))); }

bool run(const VorString& program, const std::vector<VorString>& arguments) {
    std::vector<JtString> texts;
    for (const VorString& argument : arguments) texts.push_back(core(argument));
    return quill::run(core(program), texts);
}
bool run(const VorString& program, const VorString& arguments) {
    return quill::run(core(program), core(arguments));
}

void getCleanseString(VorString& out) { out = changed({}, quill::getCleanseString); }
void setCleanseString(const VorString& characters) { quill::setCleanseString(core(characters)); }
void kivAPI_cleanseFilename(VorString& name) { name = changed(name, quill::kivAPI_cleanseFilename); }
void kivAPI_cleanseFilenameASCII(VorString& name) { kivAPI_cleanseFilename(name); }
