/*
 * Moves settings between three places: an exporter or importer, the tree of groups, and a file.
 * Loading from an exporter or importer fills the items through the take functions of their rows;
 * loading from a file parses it into the same items. Saving writes one format of the tree, chosen
 * by its argument. Applying sends the format chosen with setFormat to an exporter or importer,
 * between two optional callbacks. The formats share their common groups, so a load reaches both,
 * whichever is selected.
 */
#include <quill/config/tree/_VorConfig.h>

#include <quill/config/ServedObject.h>
#include <quill/config/settings/Settings.h>
#include <quill/config/tree/DefaultTree.h>
#include <quill/config/values/MetadataValues.h>
#include <quill/core/Message.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/VorCADExporter.h>
#include <quill/import/VorCADImporter.h>
#include <quill/journal/Call.h>
#include <quill/tarn/base/Errors.h>
#include <quill/tarn/storage/JtStorageLocation.h>
#include <quill/tarn/storage/bytes/PackedFile.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <utility>

using namespace quill;

namespace {

// The answer is always 0, so a caller can post and fail in one expression.
template <class... Text> int fail(VorInfo::Streams level, const char* method, const Text&... why) {
    post(level, method, lineEnd, why..., lineEnd);
    return 0;
}

const char* const loadExporter = "VorConfig::load( VorCADExporter* )";
const char* const loadImporter = "VorConfig::load( VorCADImporter* )";
const char* const applyExporter = "VorConfig::apply( VorCADExporter* )";
const char* const applyImporter = "VorConfig::apply( VorCADImporter* )";
const char* const saveFile = "VorConfig::save( const VorString&, int )";

bool writeFile(const VorString& path, const std::string& text) {
    try {
        const Jt::SharedPtr<JtFSStorageLocation> place = new JtFSStorageLocation(core(path));
        const auto output = Jt::Output::create(place.get());
        output->write({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
        // Comes only after the whole text has been handed over. An exception on the way gives
        // false, and the caller does the reporting.
        output->commit();
        return true;
    } catch (const Jt::StdException&) {
        return false;
    }
}

// Why a file can't be a whole configuration; null when it may be one.
const char* damageOf(const VorString& path) {
    // With an error code the check doesn't throw for a path that can't be looked at.
    std::error_code ignored;
    if (!std::filesystem::is_regular_file(utf8(path), ignored)) return nullptr; // which nothing opens
    std::ifstream in(utf8(path), std::ios::binary);
    bool inText = false, inComment = false;
    for (char c; in.get(c);) {
        if (c == 0) return "It is no text.";
        // Must come before inText is updated: a # counts only outside a text, and a double quote
        // only outside a comment. In a "b # c" # d" the first # is text and the last quote is
        // comment.
        inComment = c != '\n' && (inComment || (c == '#' && !inText));
        // A counting quote turns the state round: the first gives false != true, which is true,
        // the second true != true, which is false. A line end clears both states.
        inText = c != '\n' && inText != (c == '"' && !inComment);
    }
    // Only the last line can leave a text open, and only without a line end: a file that ends with
    // Label "High is damaged, but not when a line end follows.
    return inText ? "It ends inside a text." : nullptr;
}

// Takes every setting of the group over from the exporter or importer.
bool takeSettings(std::span<const Setting> settings, _VorConfigGroup& group, VorCADExporter* exporter,
                  VorCADImporter* importer) {
    bool ok = true;
    for (const Setting& setting : settings) {
        // Some rows can only be applied, such as FilenameSanitizeSetAdd. They are no failure here.
        if (!setting.way.take) continue;
        _VorConfigItem* item = group.findItem(setting.token);
        // A row that fails doesn't keep the later ones from being taken. It only makes the result
        // false.
        if (item && setting.way.take(setting, exporter, importer, *item)) continue;
        ok = fail(VorInfo::VorWARN, exporter ? loadExporter : loadImporter, "can not set ", setting.token,
                  " or no data");
    }
    // Comes after the loop, since the take functions decide which items are written.
    group.writeForItems();
    return ok;
}

} // namespace

_VorConfig::_VorConfig() : _parser(new _VorParser) {
    for (const VorEntityPtr<_VorConfigGroup>& format : makeFormats()) {
        _formats.append(format);
        // The parser needs the contexts of both formats, as a file may be in either.
        _parser->addContext(format->context());
    }
}

/// The formats share what they both have, so the first one that has it will do.
_VorConfigGroup* _VorConfig::findGroup(const char* token) const {
    // The importer's group stands only in the second format, so the search must not end with the
    // first.
    for (VorEntity* format : _formats)
        if (auto* group = static_cast<_VorConfigGroup*>(format)->findGroup(token)) return group;
    return nullptr;
}

int _VorConfig::load(VorCADExporter* theExporter) {
    Call call(this, className, "load");
    if (call) call.in("theExporter", theExporter);
    // The take functions use the exporter without asking, so a null one has to stop here.
    if (!theExporter)
        return call.status(
            fail(VorInfo::VorWARN, loadExporter, "Unable to load exporter", lineEnd, "load aborted..."));
    bool ok = true;
    _VorConfigGroup* const translator = findGroup(translatorToken);
    // A failure is noted and the other groups are still taken, so a load that answers 0 may have
    // changed much of the configuration.
    if (!translator || !takeSettings(translatorSettings(), *translator, theExporter, nullptr))
        ok = fail(VorInfo::VorMESSAGE, loadExporter, "unable to update OrmTranslator group.");
    // A missing filter or metadata group is passed over in silence, while a missing translator or
    // level group makes the load fail.
    if (_VorConfigGroup* const filter = findGroup(filterToken))
        ok &= takeSettings(filterSettings(), *filter, theExporter, nullptr);
    if (_VorConfigGroup* const metadata = findGroup(metadataToken))
        ok &= takeSettings(metadataSettings(), *metadata, theExporter, nullptr);
    if (const _VorConfigGroup* levels = findGroup(lodToken))
        takeLevels(*levels, *theExporter);
    else
        ok = fail(VorInfo::VorMESSAGE, loadExporter, "unable to update LOD groups.");
    return call.status(ok);
}

int _VorConfig::load(VorCADImporter* theImporter) {
    Call call(this, className, "load");
    if (call) call.in("theImporter", theImporter);
    if (!theImporter)
        return call.status(fail(VorInfo::VorWARN, loadImporter, "please provide a non NULL importer", lineEnd,
                                "load aborted..."));
    _VorConfigGroup* const group = findGroup(importerToken);
    // The importer has just this one group, so any failed row makes the whole load answer 0,
    // though the other rows have been taken.
    if (!group || !takeSettings(importerSettings(), *group, nullptr, theImporter))
        return call.status(fail(VorInfo::VorMESSAGE, loadImporter, "unable to update OrmJTRead group."));
    return call.status(1);
}

int _VorConfig::load(const VorString& theFile) {
    Call call(this, className, "load");
    if (call) call.in("theFile", theFile);
    if (theFile.isEmpty()) {
        post(VorInfo::VorWARN, "VorConfig::load() Unable to create '", theFile, "'\n", "load aborted...\n");
        return call.status(0);
    }
    forgetHalfProperty();
    const char* why = damageOf(theFile);
    // Gives null for a missing group or item, which the casts below pass on as null.
    const auto dataOf = [group = findGroup(filterToken)](const char* token) -> VorConfigData* {
        const _VorConfigItem* const item = group ? group->findItem(token) : nullptr;
        return item ? item->data() : nullptr;
    };
    const auto* const filter = dynamic_cast<VorConfigIntData*>(dataOf("MetadataFilter"));
    auto* const keys = dynamic_cast<VorConfigMetadataKeyData*>(dataOf("MetadataKey"));
    const int excludes = filter ? filter->getValue() : 0;
    // The known keys are moved out before the parse, so that what the list holds afterwards came
    // from this file.
    const std::vector<JtString> known = keys ? std::exchange(keys->keys, {}) : std::vector<JtString>();
    // A damaged file isn't parsed at all, so none of its settings get into the groups.
    const bool isParsed = !why && _parser->parse(theFile);
    // The last "}" may have no line end, without which the parser doesn't see it.
    if (const auto open = servedObject<_VorConfigGroup, _VorParserContext>(_parser)) open->writeForItems();
    // A file may turn the filter round. What was to be left out isn't all that is to be written then.
    if (keys && (!filter || filter->getValue() == excludes)) {
        std::erase_if(keys->keys, [&](const JtString& key) { return std::ranges::count(known, key) > 0; });
        // Known keys go first, followed by the new ones: with A and B known and B and C from the
        // file, B is dropped from the latter and the list becomes A, B, C. After a damaged file
        // the list is empty, and this puts the known keys back.
        keys->keys.insert(keys->keys.begin(), known.begin(), known.end());
    }
    // Without a reason of its own, a failed parse gives 0 and no message from here.
    if (!why && !isParsed) return call.status(0);
    // Can be asked only after the parse, and only if no other reason was found.
    if (!why && !_parser->beganAtTop()) why = "It has no version line.";
    if (why) post(VorInfo::VorWARN, "VorConfig::load() Unable to read '", theFile, "'\n", why, "\n");
    return call.status(!why);
}

int _VorConfig::save(const VorString& theFile, int format) {
    Call call(this, className, "save");
    if (call) {
        call.in("theFile", theFile);
        call.in("format", format);
    }
    const auto abort = [&] {
        return fail(VorInfo::VorWARN, saveFile, "Unable to create '", theFile, "'", lineEnd,
                    "save aborted...");
    };
    if (theFile.isEmpty()) return call.status(abort());
    // With an index that doesn't exist, an empty file is still made where there was none. An
    // existing file is left alone.
    if (format < 0 || format >= _formats.size()) {
        if (!fileExists(core(theFile))) writeFile(theFile, "");
        return call.status(fail(VorInfo::VorERROR, saveFile, "Invalid 'Format' value."));
    }
    // Has to run before the groups are gone through below, since it changes which items are
    // written and what they say.
    if (_VorConfigGroup* const filter = findGroup(filterToken)) sayCleanseSet(*filter);
    // These two groups start out as not written, so they are looked at again once their items may
    // have changed.
    for (const char* token : {filterToken, metadataToken})
        if (_VorConfigGroup* const group = findGroup(token)) group->writeForItems();
    vorencodingstream text;
    // The text is gathered in memory first. If a group can't be written, the file on disk stays
    // untouched.
    const int result = static_cast<_VorConfigGroup*>(_formats.begin()[format])->_write(text, 0);
    if (result == 1 && !writeFile(theFile, text.str())) return call.status(abort());
    return call.status(result);
}

/// Whether a group is there decides about nothing but a warning: hosts may have settings of their own.
int _VorConfig::apply(VorCADExporter* exporter, VorCADImporter* importer, const char* heading,
                      const char* token, const char* name) {
    // setFormat takes any number, so a wrong one shows up here: formatGroup posts a warning,
    // nothing is applied, and the answer is 1.
    const VorEntityPtr<VorConfigGroup> format = formatGroup(_format);
    if (!format) return 1;
    auto* group = static_cast<_VorConfigGroup*>(format.get());
    if (!group->findGroup(token))
        fail(VorInfo::VorWARN, heading, "Unable to find ", name, " group in selected format group.");
    // Runs before any value is sent, so what the host changes in the format here still reaches the
    // exporter or importer.
    if (_beforeApply) _beforeApply(format, exporter, importer);
    // One of the two pointers is null. The settings of the other side see that and do nothing, so
    // a format with both kinds of groups can be applied to either.
    const int result = group->_update(exporter, importer);
    if (_afterApply) _afterApply(format, exporter, importer);
    return result;
}

int _VorConfig::apply(VorCADExporter* theExporter) {
    Call call(this, className, "apply");
    if (call) call.in("theExporter", theExporter);
    if (!theExporter)
        return call.status(fail(VorInfo::VorWARN, applyExporter, "NULL VorCADExporter specified", lineEnd,
                                "no apply performed..."));
    return call.status(apply(theExporter, nullptr, applyExporter, translatorToken, "OrmTranslator"));
}

int _VorConfig::apply(VorCADImporter* theImporter) {
    Call call(this, className, "apply");
    if (call) call.in("theImporter", theImporter);
    if (!theImporter)
        return call.status(fail(VorInfo::VorWARN, applyImporter, "NULL VorCADImporter specified", lineEnd,
                                "no apply performed..."));
    return call.status(apply(nullptr, theImporter, applyImporter, importerToken, "OrmJTRead"));
}

int _VorConfig::setPreApplyCallback(ApplyCB theCallback) {
    Call call(this, className, "setPreApplyCallback");
    if (call) call.in("theCallback", theCallback);
    // There is one place for a callback: a later call replaces the earlier one, and null turns it
    // off.
    _beforeApply = theCallback;
    return call.status(1);
}

int _VorConfig::setPostApplyCallback(ApplyCB theCallback) {
    Call call(this, className, "setPostApplyCallback");
    if (call) call.in("theCallback", theCallback);
    _afterApply = theCallback;
    return call.status(1);
}

int _VorConfig::numFormats() {
    Call call(this, className, "numFormats");
    return call.result(_formats.size());
}

VorConfigGroup* _VorConfig::formatGroup(int index) {
    Call call(this, className, "formatGroup");
    if (call) call.in("index", index);
    // The index is checked here for apply as well, which passes on whatever setFormat was given.
    if (index >= 0 && index < _formats.size())
        return call.result(static_cast<VorConfigGroup*>(_formats.begin()[index]));
    post(VorInfo::VorWARN, "VorConfig::formatGroup Index out of range\n");
    return call.result<VorConfigGroup*>(nullptr);
}

int _VorConfig::setFormat(int format) {
    Call call(this, className, "setFormat");
    if (call) call.in("format", format);
    // Counts for apply only. save() is told its format by its caller.
    _format = format;
    return call.status(1);
}

int _VorConfig::getFormat(int& format) {
    Call call(this, className, "getFormat");
    if (call) call.out("format", format);
    // Gives back the number as it was set, even if no format has that index.
    format = _format;
    return call.status(1);
}
