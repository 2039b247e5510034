#pragma once

#include <quill/core/containers/FindableList.h>
#include <quill/tarn/base/SharedPtr.h>
#include <quill/xt/VorXTSharingGroup.h>
#include <quill/xt/VorXTSharingManager.h>

#include <memory>
#include <span>
#include <unordered_map>

class _VorPart;

class _VorXTSharingGroup : public VorXTSharingGroup {
  public:
    ~_VorXTSharingGroup() override { release(0, parts.size()); }

    bool admit(VorPart* part); ///< false after a message
    void release(std::size_t first, std::size_t count);

    quill::FindableList<_VorPart*> parts;
};

class _VorXTSharingManager : public VorXTSharingManager {
  public:
    static _VorXTSharingManager* instance(); ///< null without an XT session
    static void start();
    static void stop();
    ~_VorXTSharingManager() override { groups.clear(); }

    /// Of an import: the parts that come with one key form a group. The key is held until the next call.
    int assignToGroup(VorPart* part, const Jt::RefCounted* key);
    void clearImportSharing(bool* hadEntries = nullptr);
    void erase(std::size_t first, std::size_t count);

    quill::FindableList<std::unique_ptr<_VorXTSharingGroup>, quill::ByEntity> groups;
    std::unordered_map<const VorPart*, _VorXTSharingGroup*> groupOf;

  private:
    struct Imported {
        Jt::SharedPtr<const Jt::RefCounted> key; // or its address could come again, for strangers
        _VorXTSharingGroup* group = nullptr;
    };
    std::unordered_map<const Jt::RefCounted*, Imported> _imported;
};

namespace quill {

/// Whether all kernel bodies of these parts lie in one partition.
bool shareOnePartition(std::span<_VorPart* const> parts);

/// Links the containers on the core nodes of one file's parts, as the exporter's option for sharing says.
/// What can't be shared is reported, and written by itself.
void exportXTSharing(int mode, std::span<_VorPart* const> parts, VorEntity* node, VorEntityList* faults);

inline _VorXTSharingGroup& impl(const VorXTSharingGroup& group) {
    return static_cast<_VorXTSharingGroup&>(const_cast<VorXTSharingGroup&>(group));
}

} // namespace quill
