/*
 * Compares locations, and keeps the name of a file, which other JT files use, apart from the path
 * that is opened. _absolute overrides the name once it is set; place() follows links on the first
 * call and keeps the answer in mutable members.
 */
#include <quill/tarn/storage/JtStorageLocation.h>

#include <quill/tarn/base/streams/MemoryByteStream.h>

#include <filesystem>

bool JtStorageLocation::isEqual(const JtStorageLocation* other) const {
    return other && type() == other->type() && _name == other->_name;
}

JtFSStorageLocation::JtFSStorageLocation(const JtString& directory, const JtString& name)
    : JtStorageLocation(JtString((std::filesystem::path(directory.utf8()) / name.utf8()).native().c_str())) {}

Jt::SharedPtr<JtFSStorageLocation> JtFSStorageLocation::named(const JtString& name, const JtString& path) {
    const auto file = Jt::make<JtFSStorageLocation>(name);
    // The path is kept as given and not made absolute.
    file->_absolute = path.utf8();
    return file;
}

Jt::SharedPtr<JtFSStorageLocation> JtFSStorageLocation::anchored(const std::string& at) const {
    const auto copy = Jt::make<JtFSStorageLocation>(*this);
    std::error_code ignored; // it stays relative then
    // When this fails the result is empty, and path() falls back to the name.
    copy->_absolute = std::filesystem::absolute(at.empty() ? path() : at, ignored).native();
    // The copy brought along what place() had found for the old path, which doesn't hold for
    // another one.
    if (!at.empty()) copy->_isPlaceKnown = false;
    return copy;
}

std::string JtFSStorageLocation::place() const {
    if (!_isPlaceKnown) {
        std::error_code error;
        const std::filesystem::path place = std::filesystem::canonical(path(), error);
        // Empty stands for "path() will do", both after an error and when no link was in the way.
        _place = error || place == path() ? std::string() : place.native();
        _isPlaceKnown = true;
    }
    return _place.empty() ? path() : _place;
}

bool JtFSStorageLocation::isEqual(const JtStorageLocation* other) const {
    if (!JtStorageLocation::isEqual(other)) return false;
    const std::string& theirs = static_cast<const JtFSStorageLocation*>(other)->_absolute;
    // A location without its own path is compared by name alone: "a.jt" equals an "a.jt" anchored
    // in /x and one anchored in /y, though those two differ.
    return _absolute.empty() || theirs.empty() || _absolute == theirs;
}

namespace Jt {

ProxyStorageLocation::ProxyStorageLocation(const SharedPtr<MemoryByteStream>& stream)
    : JtStorageLocation("Proxy.jt"), _stream(stream) {}
// Defaulted here because the header only declares MemoryByteStream.
ProxyStorageLocation::ProxyStorageLocation(const ProxyStorageLocation&) = default;
ProxyStorageLocation::~ProxyStorageLocation() = default;

bool ProxyStorageLocation::isEqual(const JtStorageLocation* other) const {
    const auto* proxy = as<ProxyStorageLocation>(other);
    // The stream object counts, not its bytes: two copies of one image are two locations.
    return proxy && proxy->_stream == _stream;
}

} // namespace Jt
