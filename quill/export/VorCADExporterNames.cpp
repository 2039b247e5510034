/*
 * Keeps the exporter's output path, common parts path and name replacements in _paths, and applies
 * the replacements to names. Paths are brought into one form when they are set, so later users
 * needn't do it. Setting the common parts path also renews the search paths of the storage manager
 * at once.
 */
#include <quill/export/OutputNames.h>

#include <quill/core/Message.h>
#include <quill/core/text/Cleansing.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/journal/Call.h>
#include <quill/tarn/storage/JtStorageManager.h>

namespace quill {
namespace {

// What takes a text's place is not searched again.
void replaceAll(JtString& name, const JtString& find, const JtString& replacement) {
    // An empty text would take nothing away from the name, so the loop might find it again without
    // end.
    if (find.empty()) return;
    // With "a" replaced by "aa", "bab" becomes "baab" and the search goes on at 3, behind the new
    // text.
    for (int at = name.find(find); at >= 0; at = name.find(find, at + replacement.size()))
        name = name.part(0, at) + replacement + name.part(at + find.size());
}

} // namespace

// The replacements run even when characters is false. They run in the order they were added, each
// on the result of the one before: "a" to "b" and then "b" to "c" turns "a" into "c". What they
// insert is not cleansed afterwards.
void OutputPaths::cleanse(JtString& name, bool characters) const {
    if (characters && !name.empty()) kivAPI_cleanseFilename(name);
    for (const auto& [find, replacement] : macros) replaceAll(name, find, replacement);
}

// The list belongs to the storage manager's class and not to one exporter, so the last call
// decides. "x*y" gives "x/" and "y/", followed by the two fixed entries.
void searchCommonParts(const JtString& paths) {
    JtFSStorageManager::removeAllSearchPaths();
    std::vector<JtString> directories;
    splitString(paths, "*", directories);
    for (const JtString& directory : directories)
        if (!directory.empty()) JtFSStorageManager::appendSearchPath(directory + "/");
    JtFSStorageManager::appendSearchPath(JtFSStorageManager::relativeToParent);
    JtFSStorageManager::appendSearchPath("");
}

} // namespace quill

using quill::Call;
using quill::core;
using quill::post;

void _VorCADExporter::addCleanseMacro(const VorString& find, const VorString& replace) {
    Call call(this, className, "addCleanseMacro");
    if (call) {
        call.in("find", find);
        call.in("replace", replace);
    }
    _paths.macros.emplace_back(core(find), core(replace));
}

int _VorCADExporter::setExportPath(const VorString& path) {
    Call call(this, className, "setExportPath");
    if (call) call.in("path", path);
    if (path.isEmpty()) {
        post(VorInfo::VorWARN, "VorCADExporter::setExportPath()\n",
             "NULL string argument detected -- set failed.\n");
        return call.status(0);
    }
    _paths.exportPath = core(path);
    // Backslashes are turned first, so that one at the end also counts as the closing slash: both
    // "C:\out" and "C:\out\" become "C:/out/".
    _paths.exportPath.replace('\\', '/');
    if (_paths.exportPath.findLast('/') != _paths.exportPath.size() - 1) _paths.exportPath += "/";
    return call.status(1);
}

int _VorCADExporter::setCommonPartsPath(const VorString& path) {
    Call call(this, className, "setCommonPartsPath");
    if (call) call.in("path", path);
    _paths.commonParts = core(path);
    quill::searchCommonParts(core(path));
    return call.status(1);
}

int _VorCADExporter::getCommonPartsPath(VorString& path) {
    Call call(this, className, "getCommonPartsPath");
    if (call) call.out("path", path);
    path = quill::toVorString(_paths.commonParts.value_or(JtString()));
    // The status tells a path that was never set, 0, from one that was set to an empty text, 1.
    return call.status(_paths.commonParts.has_value());
}
