#pragma once

#include <quill/core/system/Files.h>
#include <quill/hierarchy/nodes/LoadState.h>
#include <quill/import/_VorCADImporter.h>
#include <quill/import/content/ContentIndex.h>
#include <quill/import/content/TextureImport.h>

#include <functional>
#include <optional>

class JtPartition;
class VorUnitHierarchy;

namespace quill {

/// A file in which nodes leave content, or which they stand for, and how the import would have read that.
class ImportedFile : public SourceFile {
  public:
    ImportedFile(const JtPartition& file, const ImportOptions& options, bool liesSomewhere = true)
        : SourceFile(file, liesSomewhere), options(options) {}

    static const ImportOptions& optionsOf(const LoadState& state) {
        return static_cast<const ImportedFile&>(*state.file()).options;
    }
    const ImportOptions options;
};

/// A file while somebody reads it. The last one to let it go closes it.
class OpenFile : public Jt::RefCounted {
  public:
    explicit OpenFile(const Jt::SharedPtr<JtPartition>& partition);
    ~OpenFile() override;

    JtPartition& partition() const { return *_partition; }
    bool close(); ///< false when some of what was read can't be had any more
    const ContentIndex& content();
    /// The textures that one model has of this file. Another model gets its own.
    TextureCache& texturesFor(const VorHierarchy* root);
    const std::optional<FileStamp> stamp; ///< of the file when it was opened

  private:
    Jt::SharedPtr<JtPartition> _partition;
    std::optional<ContentIndex> _content;
    TextureCache _textures;
    const VorHierarchy* _root = nullptr;
};

// Late loading: what an import left in its file comes when somebody asks for it. The last few files stay open
// for that. All but the very last are used only while they lie on the disk as they were.

void keepOpen(const Jt::SharedPtr<OpenFile>& file); ///< from now on nodes may ask for their content
void useLateLoading();                              ///< the same without a file
void letGo(const Jt::SharedPtr<OpenFile>& file);    ///< if it is kept

/// Of the file that was opened, though another one may lie in its place by now; nothing for a buffer
std::optional<FileStamp> stampOf(const JtPartition& file);

/// The file that has what an import left out. Null when it isn't there, or has changed since.
Jt::SharedPtr<OpenFile> openSourceOf(const LoadState::LeftOut& leftOut);

/// Reads something into a node. False, with a message, when it throws: then only some of it may be there.
bool readLate(VorUnitHierarchy& node, const std::function<void()>& read);

/// Why the last file couldn't be opened, as a line; empty when nothing is known.
const char* openFailure();
constexpr const char* foreignLayoutText = "It is a JT file in a layout that Quill doesn't read.\n";

} // namespace quill
