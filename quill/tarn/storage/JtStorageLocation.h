#pragma once

#include <quill/tarn/base/JtBase.h>
#include <quill/tarn/base/text/JtString.h>

namespace Jt {
class MemoryByteStream;
}

/// Where a file or an image lies.
class JtStorageLocation : public JtBase {
  public:
    JT_TYPE(JtStorageLocation, JtBase)
    JtStorageLocation() = default;
    explicit JtStorageLocation(JtString name) : _name(std::move(name)) {}

    const JtString& name() const { return _name; }
    virtual bool isEqual(const JtStorageLocation* other) const; ///< the same kind and name

  private:
    JtString _name;
};

/// A file. Without a directory the current one is meant, and the name may be a whole path.
class JtFSStorageLocation : public JtStorageLocation {
  public:
    JT_TYPE(JtFSStorageLocation, JtStorageLocation)
    JtFSStorageLocation() = default;
    explicit JtFSStorageLocation(const JtString& path) : JtFSStorageLocation(JtString(), path) {}
    JtFSStorageLocation(const JtString& directory, const JtString& name);

    /// What lies at `path`, and goes by another name in JT files
    static Jt::SharedPtr<JtFSStorageLocation> named(const JtString& name, const JtString& path);

    /// What to open: name(), which is the whole path, or that as it was meant when this was anchored or
    /// named.
    std::string path() const { return _absolute.empty() ? name().utf8() : _absolute; }
    /// The same file under the same name, wherever the current directory will be. It lies at path(), unless
    /// that is known better.
    Jt::SharedPtr<JtFSStorageLocation> anchored(const std::string& at = {}) const;
    /// One text for all links that lead to the file, as they are when somebody first asks. Not for several
    /// threads.
    std::string place() const;
    bool isEqual(const JtStorageLocation* other) const override;

    /// In the current directory, in place of one that isn't where its parent says
    bool isFoundByChance() const { return _isFoundByChance; }
    void setFoundByChance() { _isFoundByChance = true; }

  private:
    std::string _absolute; // or as it was named
    bool _isFoundByChance = false;
    mutable std::string _place; // where that is not path()
    mutable bool _isPlaceKnown = false;
};

namespace Jt {

/// A file in memory. It holds the stream.
class ProxyStorageLocation : public JtStorageLocation {
  public:
    JT_TYPE(ProxyStorageLocation, JtStorageLocation)
    explicit ProxyStorageLocation(const SharedPtr<MemoryByteStream>& stream);
    ProxyStorageLocation(const ProxyStorageLocation&);
    ~ProxyStorageLocation() override;

    const SharedPtr<MemoryByteStream>& stream() const { return _stream; }
    bool isEqual(const JtStorageLocation* other) const override; ///< the same stream

  private:
    SharedPtr<MemoryByteStream> _stream;
};

} // namespace Jt
