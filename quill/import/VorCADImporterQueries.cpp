/*
 * Answers questions about a file without building a tree, and puts motion onto a tree that exists.
 * The version is read straight from the opening text of the file with C input. The properties at
 * the head take the longer way: a buffer or a file is wrapped as a storage location, and
 * `readInfo` turns its entries into a list. Motion files go to a `_VorMotionImporter`, which stays
 * in `_motionReader` so that its units can be asked for after loading.
 */
#include <quill/core/Message.h>
#include <quill/core/VorEntityFactory.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/files/InfoSegment.h>
#include <quill/hierarchy/VorHierarchy.h>
#include <quill/import/_VorCADImporter.h>
#include <quill/journal/Call.h>
#include <quill/motion/_VorMotionImporter.h>
#include <quill/tarn/base/streams/MemoryByteStream.h>
#include <quill/tarn/storage/JtPartition.h>

#include <cstring>

using namespace quill;

// What a file tells without being imported, and motion files.

int _VorCADImporter::getJtFileVersion(const VorString& filename, int& major, int& minor) {
    Call call(this, className, "getJtFileVersion");
    if (call) {
        call.in("filename", filename);
        call.out("major", major);
        call.out("minor", minor);
    }
    // Set before the first check, so a caller whose file can't be read finds -1 and not the old
    // values.
    major = minor = -1;
    if (filename.isEmpty()) return call.status(0);
    // Closes the file on every way out. When opening failed the pointer is null, and unique_ptr
    // then doesn't call fclose.
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(openCFile(core(filename)), std::fclose);
    char word[1024];
    // The width 1023 leaves one place in `word` for the closing zero. Leading white space is
    // skipped, and a file whose first word is another one is refused here.
    if (!file || std::fscanf(file.get(), "%1023s", word) != 1 || std::strcmp(word, "Version") != 0)
        return call.status(0);
    // For "Version 9.5" the first number takes 9, `separator` takes the dot and the second number
    // takes 5. At most nine characters are read for each number, so neither can overflow a 32-bit
    // int.
    char separator;
    if (std::fscanf(file.get(), "%9d%c%9d", &major, &separator, &minor) < 1) return call.status(1);
    return call.status(1);
}

namespace {

// The texts at the head of a file; null when they can't be had.
VorEntityPtr<VorEntityList> readInfo(const Jt::SharedPtr<JtStorageLocation>& place) {
    // All or nothing: an entry that isn't a pair of string atoms, or a property that can't be
    // made, gives up the whole list. What was gathered until then is released with `props`.
    Jt::CInfoSegment info;
    try {
        // A library exception ends here and becomes null, which both callers report as 0.
        JtPartition::GetInfo(place, info);
    } catch (const Jt::StdException&) {
        return nullptr;
    }
    VorEntityPtr<VorEntityList> props = VorEntityFactory::createEntityList(0);
    for (const Jt::CInfoSegment::Entry& entry : info.entries()) {
        const auto* key = Jt::as<const JtStringPropAtom>(entry.key.get());
        const auto* value = Jt::as<const JtStringPropAtom>(entry.value.get());
        if (!key || !value) return nullptr;
        // Entries under these two keys are passed over and don't reach the host. A file with no
        // others gives an empty list, which still counts as success, because the callers test only
        // for null.
        if (key->value() == savedForKey || key->value() == savedPartKey) continue;
        const VorEntityPtr<VorProperty> prop =
            VorEntityFactory::createProperty(toVorString(key->value()), toVorString(value->value()), 1, 0);
        if (!prop || !props->append(prop)) {
            post(VorInfo::VorWARN, "VorCADImporter::getInfoSegmentProps( ).\n",
                 "Unable to create new property.\n");
            return nullptr;
        }
    }
    return props;
}

} // namespace

int _VorCADImporter::getInfoSegmentProps(const unsigned char* buffer, int length,
                                         VorEntityList*& props) const {
    Call call(this, className, "getInfoSegmentProps");
    if (call) {
        call.in("buffer", describeBytes(buffer, length));
        call.in("buffLen", length);
        call.out("props", props);
    }
    // Cleared before the checks, so a failure always leaves null. A list that the caller still had
    // in this pointer isn't released.
    props = nullptr;
    if (!buffer || length < 1) return call.status(0);
    const auto stream = Jt::make<Jt::MemoryByteStream>(false);
    stream->setData(buffer, length);
    // The caller takes over the reference that readInfo held; null is passed on as null.
    props = readInfo(Jt::make<Jt::ProxyStorageLocation>(stream)).handOut();
    return call.status(props != nullptr);
}

int _VorCADImporter::getInfoSegmentProps(const VorString& filename, VorEntityList*& props) const {
    Call call(this, className, "getInfoSegmentProps");
    if (call) {
        call.in("filename", filename);
        call.out("props", props);
    }
    // There is no separate check of the name: a place that can't be read comes back from readInfo
    // as null.
    props = readInfo(Jt::make<JtFSStorageLocation>(core(filename))).handOut();
    return call.status(props != nullptr);
}

int _VorCADImporter::loadMotion(const VorString& motionFileName, const VorHierarchy* motionRoot) {
    Call call(this, className, "loadMotion");
    if (call) {
        call.in("motionFileName", motionFileName);
        call.in("motionRoot", motionRoot);
    }
    if (!motionRoot) {
        post(VorInfo::VorWARN, "VorCADImporter::loadMotion()\n",
             "NULL VorHierarchy root detected.  Aborting...\n");
        return call.status(0);
    }
    // Each load gets a fresh reader. It is kept in the importer because the overload with `units`
    // asks it after the load. A null root returns earlier and makes no reader.
    _motionReader = std::make_shared<_VorMotionImporter>();
    VorMotionGroup* group = nullptr;
    // The root is const in the interface, but the reader needs a changeable node, as motion is put
    // onto the tree. `group` only receives an answer that isn't used here.
    return call.status(
        _motionReader->loadMotion(motionFileName, const_cast<VorHierarchy*>(motionRoot), group, true));
}

int _VorCADImporter::loadMotion(const VorString& motionFileName, const VorHierarchy* motionRoot,
                                VorUnits& units) {
    Call call(this, className, "loadMotion");
    if (call) {
        call.in("motionFileName", motionFileName);
        call.in("motionRoot", motionRoot);
        call.out("units", units);
    }
    // Leaves checks and reading to the other overload, which also journals itself, so this call
    // contains a second one.
    const int loaded = loadMotion(motionFileName, motionRoot);
    // Must come after the load, since the reader is made there. When there is none, as with a null
    // root on a new importer, the units are VorUNKNOWN.
    units = _motionReader ? _motionReader->units() : VorUNKNOWN;
    return call.status(loaded);
}
