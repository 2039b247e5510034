#include <quill/core/Digest.h>
#include <quill/core/VorDebug.h>
#include <quill/export/ExportRun.h>
#include <quill/export/files/InfoSegment.h>
#include <quill/hierarchy/nodes/KnownFiles.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/hierarchy/references/ChildIndex.h>
#include <quill/import/structure/FileLinks.h>
#include <quill/tarn/storage/bytes/PackedFile.h>

#include <cstdlib>
#include <filesystem>
#include <sstream>

// An update leaves the files of parts that are called and placed as in the last save. A file says so itself,
// in four lines: the part's name, version and id, its two ids in other systems, and a digest of its places.
// That is 0 where the host has named the file, which may be another product's too, and missing where the part
// was exported alone.

namespace quill {
namespace {

void add(std::uint64_t& digest, const JtString& text) {
    for (int i = 0; i < text.length(); ++i) mix(digest, text[i]); // with the zero at its end
}

/// Whether a part that was exported alone is the one to be written. Either may have ids that the other lacks.
bool isSame(const std::string& alone, const std::string& part) {
    std::istringstream one(alone), other(part);
    for (std::string line, its; std::getline(one, line) && std::getline(other, its);)
        if (!line.empty() && !its.empty() && line != its) return false;
    return true;
}

/// False for what was cut off, as by an interrupted copy.
bool isWhole(const JtStorageLocation& file) {
    try {
        Jt::make<Jt::PackedFile>(&file);
        return true;
    } catch (const Jt::StdException&) {
        return false;
    }
}

} // namespace

void ExportRun::describeParts() {
    if (_toBuffer || _reducedFrom) return; // the file of an assembly with one part counts as the assembly's
    std::vector<std::uint64_t> places(_files.size());
    for (int i = 1; i < _tree.size(); ++i) {
        const int part = _tree[i].original < 0 ? i : _tree[i].original;
        if (_tree[part].type != VorEntity::VorPART || !_tree.beginsFile(part)) continue;
        std::uint64_t& digest = places[std::size_t(_tree[part].file)];
        const bool isFirst = digest == 0;
        for (int above = _tree[i].parent; isFirst && above >= 0; above = _tree[above].parent)
            add(digest, _tree[above].block->nameText());
        add(digest, _tree[i].block->nameText());
        for (const auto type : lastingIds) add(digest, _tree[i].block->_getReferenceId(type));
    }
    std::unordered_map<JtString, File*> known; // by the names of their parts
    for (File& each : _files) {
        _VorHierarchy& part = *_tree[each.head].block;
        if (part.type() != VorEntity::VorPART) continue;
        if (const auto [namesake, isNew] = known.emplace(part.itemName(), &each); !isNew) {
            namesake->second->part.clear(); // nothing tells which is whose
            continue;
        }
        int id = 0;
        part.getInitialId(id);
        JtString text;
        part.composeJtName(text, id, true);
        for (const auto type : {VorHierarchy::VorITEM_REFID_PDM, VorHierarchy::VorITEM_REFID_CAD})
            text.append("\n").append(part._getReferenceId(type));
        each.part = text.utf8() + "\n";
        if (each.head != 0)
            each.part += std::to_string(isNamedByHost(each) ? 0 : places[std::size_t(_tree[each.head].file)]);
    }
}

// What was read of an import counts as newer than its file: the host may have changed anything.
std::unordered_set<int> ExportRun::filesDue(const FileList& files) {
    std::unordered_set<int> due(files.begin(), files.end());
    std::erase_if(due, [this](int number) { return isUnread(file(number).head); });
    readOldInfos(due);
    bool isAll = _toBuffer || _options.is(X::VorALL);
    for (int i = 0; i < _tree.size() && !isAll; ++i)
        isAll = _tree[i].block->units() && _tree[i].block->units()->files().import;
    if (isAll) return due;

    const auto root = Jt::make<SourceFile>(locationOf(_files.front()));
    std::error_code none;
    const bool isRootThere = std::filesystem::exists(root->path(), none);
    const FileLinks lastSave({root});
    const auto& saved = _tree[0].block->units()->files().save; // by this process
    std::erase_if(due, [&](int number) {
        File& each = file(number);
        const std::string old = textIn(each.old, savedPartKey).utf8();
        const auto isFromLastSave = [&] {
            if (each.leadsBeside) return false; // the nodes around it may be called otherwise now
            if (!isRootThere) return isNamedByHost(each);
            return (!saved || _tree[each.head].block->units()->files().save == saved) &&
                   lastSave.lead(root->path(), {pathOf(each)});
        };
        each.isCurrent =
            !each.part.empty() &&
            (old.ends_with('\n') ? isSame(old, each.part) : old == each.part && isFromLastSave()) &&
            isWhole(*each.location);
        if (std::getenv("ORM_XLATR_DEBUG_UPDATE") || _VorDebug::testOption(_VorDebug::VorEXPORT_UPDATE, 1))
            post(VorInfo::VorMESSAGE, each.name, "\nLooked for: ", each.part, "\nFound in file: ", old,
                 "\nVERDICT: ", each.isCurrent ? "NO UPDATE NEEDED!!" : "NEEDS UPDATE!!", "\n");
        return each.isCurrent;
    });
    return due;
}

} // namespace quill
