#include <quill/tarn/storage/JtPartition.h>

#include <quill/tarn/base/JtLib.h>
#include <quill/tarn/graph/attributes/ByValue.h>
#include <quill/tarn/storage/Graph.h>
#include <quill/tarn/storage/JtStorageManager.h>
#include <quill/tarn/storage/bytes/PackedFile.h>

#include <algorithm>
#include <mutex>
#include <unordered_map>

namespace {

/// Runs a piece of work that may raise. False, with the reason in the error state, when it did.
template <class F> bool attempt(F&& work) {
    try {
        Jt::guarded(work);
        return true;
    } catch (const Jt::StdException& e) {
        Jt::throwStdError(e.code(), e.where());
        return false;
    }
}

/// Hands a segment to a file when that is written. What is copied is there then, whatever becomes of the
/// graph.
std::function<void(Jt::FileWriter&)> adderOf(const Jt::GraphWriter::Heavy& heavy, bool isCopied) {
    const auto [kind, value, packed] = heavy;
    if (packed && !isCopied) return [packed](Jt::FileWriter& writer) { writer.add(*packed); };
    if (packed) return [copy = packed->copy()](Jt::FileWriter& writer) { writer.add(*copy); };
    const std::uint64_t bytes = Jt::plainBytesOf(*value);
    if (!isCopied && kind != Jt::SegmentKind::PMI)
        return [=](Jt::FileWriter& writer) {
            writer.add(kind, bytes, [=] { return Jt::draftOf(*value, kind); });
        };
    if (!isCopied) // the text converter isn't for the workers
        return [=](Jt::FileWriter& writer) {
            writer.add(kind, bytes, [draft = Jt::draftOf(*value, kind)] { return draft; });
        };
    Jt::SegmentDraft draft = Jt::draftOf(*value, kind);
    draft.takeIn();
    return [=](Jt::FileWriter& writer) { writer.add(kind, bytes, [=] { return draft; }); };
}

} // namespace

/// How often files are open among a first one and all that were reached from it. Most aren't open yet when
/// they are read, so nobody has to look for them above.
class JtPartition::OpenFiles : public Jt::RefCounted {
  public:
    void add(const Jt::PackedFile& file) {
        const std::lock_guard lock(_mutex);
        ++_counts[file.place()];
    }
    void remove(const Jt::PackedFile& file) {
        const std::lock_guard lock(_mutex);
        const auto known = _counts.find(file.place());
        if (--known->second == 0) _counts.erase(known);
    }
    bool contains(const Jt::PackedFile& file) const {
        const std::lock_guard lock(_mutex);
        return _counts.contains(file.place());
    }

  private:
    mutable std::mutex _mutex; // nodes that go may be the last to hold a file, on any thread
    std::unordered_map<std::uint64_t, int> _counts;
};

JtPartition::JtPartition(int) : _contents(Jt::make<Home>()) { _contents->partition = this; }
JtPartition::JtPartition(const Jt::SharedPtr<JtStorageLocation>& location) : JtPartition() {
    _location = location;
}
JtPartition::JtPartition(const JtPartition& other)
    : JtGroup(other), _location(other._location), _contents(Jt::make<Home>()), _info(other._info),
      _major(other._major), _minor(other._minor), _noOpen(other._noOpen) {
    _contents->partition = this;
}

JtPartition::~JtPartition() {
    _contents->partition = nullptr;
    if (_file) _openFiles->remove(*_file);
    // Bytes that belong to somebody else may go now; an open file stays readable for those who still need it.
    if (_file && _file->isBorrowed()) _file->takeIn();
}

bool JtPartition::setStorageLocation(const Jt::SharedPtr<JtStorageLocation>& location) {
    _location = location;
    return true;
}

void JtPartition::datastoreVersion(int& major, int& minor) const {
    major = _major;
    minor = _minor;
}

void JtPartition::setReference(const JtString& reference, int major, int minor) {
    _location = Jt::make<JtStorageLocation>(reference);
    _major = major;
    _minor = minor;
}

void JtPartition::resolveReference() {
    const JtPartition* parent = partition();
    _location =
        JtFSStorageManager::resolve(_location->name(), parent ? parent->storageLocation().get() : nullptr);
}

bool JtPartition::openPartition(const Jt::SharedPtr<JtStorageLocation>& location, JtPartition* reference,
                                Jt::SharedPtr<JtPartition>& out) {
    out.reset();
    if (!location) {
        Jt::throwStdError(JtNULL);
        return false;
    }
    const bool relative = reference && location->isA(JtFSStorageLocation::classTypeID());
    const auto partition = Jt::make<JtPartition>(
        relative ? JtFSStorageManager::resolve(location->name(), reference->storageLocation().get())
                 : location);
    if (!attempt([&] { partition->read(); })) return false;
    out = partition;
    return true;
}

bool JtPartition::ensurePartition(bool) {
    if (isOpen() || numChildren() > 0) return true;
    if (_noOpen || !_location) return false;
    return attempt([&] { read(); });
}

std::uint64_t JtPartition::fileNumber() const { return _file ? _file->place() : 0; }

// All that can fail comes first, so that a partition is read whole or not at all.
void JtPartition::read() {
    if (const auto* place = Jt::as<JtFSStorageLocation>(_location.get())) _location = place->anchored();
    const auto file = Jt::make<Jt::PackedFile>(_location.get());
    const JtPartition* above = partition();
    while (above && !above->_openFiles) above = above->partition();
    const auto openFiles = above ? above->_openFiles : Jt::make<OpenFiles>();
    if (openFiles->contains(*file))
        for (; above; above = above->partition())
            if (above->_file && above->_file->isSameFile(*file)) Jt::throwStdException(JtDUPLICATE);
    Jt::SegmentReader structure = file->structure(), about = file->info(); // which says when it was saved
    const std::uint32_t checksum = file->contentsChecksum() ^ about.checksum();
    const std::uint64_t edition = std::uint64_t(checksum) << 32 | structure.checksum();
    Jt::CInfoSegment info = Jt::PackedFile::readInfo(std::move(about));
    const Jt::GraphReader graph(structure, *this, _contents, [&](std::uint32_t number, Jt::SegmentKind kind) {
        return file->heavy(number, kind);
    });

    _read.assign(children().begin(), children().end());
    _file = file;
    _openFiles = openFiles;
    _openFiles->add(*_file);
    _info = std::move(info);
    _major = file->major();
    _minor = file->minor();
    _edition = edition;
    _status |= s_uOpenMark;

    // What a referring file said of this one is kept; the file adds what that didn't know, repeated or not.
    const JtPartition& root = graph.root();
    Jt::SetByValue<JtPropAtom> saidKeys;
    for (const Prop& prop : props()) saidKeys.insert(prop.key.get());
    for (const Prop& prop : root.props())
        if (!saidKeys.contains(prop.key.get())) appendProp(prop);
    Jt::SetByValue<JtAttribute> said;
    for (const auto& attribute : attributes()) said.insert(attribute.get());
    for (const auto& attribute : root.attributes())
        if (!said.contains(attribute.get())) linkAttribute(attribute);
    if (root.bounds().known()) setBounds(root.bounds());
}

bool JtPartition::close() {
    if (!isOpen()) return true;
    _status &= ~s_uOpenMark;
    Jt::SharedPtrVec<JtNode> own;
    if (!std::ranges::equal(children(), _read)) {
        Jt::PointerSet fromFile;
        for (const auto& child : _read) fromFile.insert(child.get());
        for (const auto& child : children())
            if (!fromFile.contains(child.get())) own.push_back(child);
    }
    _read = Jt::SharedPtrVec<JtNode>();
    removeAllChildren(); // what nobody else holds is gone now
    for (auto& child : own) linkChild(std::move(child));
    return letFileGo();
}

bool JtPartition::letFileGo() {
    if (!_file) return true;
    _openFiles->remove(*_file);
    return std::exchange(_file, nullptr)->takeIn();
}

bool JtPartition::save() { return saveAs(_location); }

bool JtPartition::saveAs(const Jt::SharedPtr<JtStorageLocation>& location) {
    return saveAs(location, 0, [](Jt::FileOfBatch file) { file.output->commit(); });
}

bool JtPartition::saveAs(const Jt::SharedPtr<JtStorageLocation>& location, const Commit& commit) {
    constexpr std::uint64_t mostCopied = std::uint64_t(1) << 20; // larger ones keep all threads busy
    return saveAs(location, mostCopied, commit);
}

bool JtPartition::saveAs(const Jt::SharedPtr<JtStorageLocation>& location, std::uint64_t mostCopied,
                         const Commit& commit) {
    if (!location) {
        Jt::throwStdError(JtNULL);
        return false;
    }
    return attempt([&] {
        update();
        Jt::GraphWriter graph(*this, [&](const JtPartition& nested) {
            // What is below it goes into a file of its own. Without one, all of it would be lost.
            if (!nested.storageLocation() && nested.numChildren() > 0) Jt::throwStdException(JtNOT_FOUND);
            return JtFSStorageManager::reference(nested.storageLocation().get(), location.get());
        });
        Jt::SegmentDraft structure = graph.structure();
        std::uint64_t plainBytes = structure.plainBytes();
        for (const Jt::GraphWriter::Heavy& heavy : graph.heavy())
            plainBytes += heavy.packed ? heavy.packed->length() : Jt::plainBytesOf(*heavy.value);
        const bool isCopied = plainBytes <= mostCopied;
        if (isCopied) structure.takeIn();
        std::vector<std::function<void(Jt::FileWriter&)>> segments;
        for (const Jt::GraphWriter::Heavy& heavy : graph.heavy())
            segments.push_back(adderOf(heavy, isCopied));
        unsigned major, minor;
        JtLib::getVersion(major, minor);
        auto write = [=, info = _info.entries()] {
            std::unique_ptr<Jt::Output> output = Jt::Output::create(location.get());
            Jt::FileWriter writer(*output, major, minor, info, structure);
            for (const auto& add : segments) add(writer);
            writer.finish();
            return output;
        };
        Jt::FileOfBatch file;
        if (isCopied)
            file = {nullptr, std::move(write), plainBytes};
        else
            file.output = write();
        // When the bytes that this partition was read from are about to be replaced, its nodes take in their
        // own first.
        if (_file && _file->isBorrowed() && location->isEqual(_location.get()) && !_file->takeIn())
            Jt::throwStdExceptionFromErrorState();
        commit(std::move(file));
        _major = int(major);
        _minor = int(minor);
    });
}

void JtPartition::GetInfo(const Jt::SharedPtr<JtStorageLocation>& location, Jt::CInfoSegment& info) {
    info = {};
    Jt::guarded([&] { info = Jt::PackedFile::readInfo(location.get()); });
}
