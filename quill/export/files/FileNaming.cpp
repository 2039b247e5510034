/*
 * Decides which file each assembly and part of an export tree goes into and notes it on the node
 * as the number of a file name. nameFiles() builds a Naming, lets FileOwners find out what kind of
 * save this is, and then runs the one scheme that the file format picks. A scheme either gives a
 * node its own file, by giveOwn() or keepName(), or joins it to the file of an assembly that was
 * named before. Paths are claimed in FileOwners as they are given out, so the order of the nodes
 * decides who gets a name that several want.
 */
#include <quill/export/files/FileNaming.h>

#include <quill/core/Faults.h>
#include <quill/core/system/Files.h>
#include <quill/core/text/TextTools.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/export/_VorCADExporter.h>
#include <quill/export/files/FileOwners.h>
#include <quill/export/files/UnreadFiles.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/hierarchy/nodes/_VorUnitHierarchy.h>
#include <quill/tarn/storage/JtStorageLocation.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <unordered_map>

namespace quill {
namespace {

constexpr FaultKind customFault{VorFault::VorEXPORT_CUSTOM_FAULT, VorFault::VorWARNING_SEVERITY,
                                VorFault::VorEXPORT_CATEGORY};

namespace fs = std::filesystem;

/// The longest name of a file or directory that file systems take, in bytes.
constexpr std::size_t longestName = 255, ending = 3; // ".jt"

// Cuts what is too long in a path, so that a number still fits behind it. `more` bytes follow the last name.
JtString shortened(const JtString& path, std::size_t more = 0) {
    // The ending takes 3 of the 255 bytes, so a name of 252 bytes stays and one of 253 is cut to
    // 220. With 11 for `more`, the last name is cut from 242 bytes on. Directories are measured
    // with the ending too.
    constexpr std::size_t shortName = 220;
    std::string text = path.utf8();
    bool changed = false;
    for (std::size_t at = 0, next; at < text.size(); at = next + 1) {
        next = std::min(text.find_first_of("/\\", at), text.size());
        if (next - at + ending + (next == text.size() ? more : 0) <= longestName) continue;
        // The name is longer than 220 bytes here, so text[end] still lies in it. Stepping back
        // over the inner bytes of a UTF-8 character keeps characters whole and may make the name a
        // little shorter.
        std::size_t end = at + shortName;
        while ((text[end] & 0xC0) == 0x80) --end; // inside a character
        text.erase(end, next - end);
        // The text has shrunk, so the slash behind this name, or the end of the text, is now here.
        next = end;
        changed = true;
    }
    // takeFree() compares the result with what it passed in, to see whether a name was too long.
    return changed ? JtString(text) : path;
}

JtString withSlashes(JtString path) {
    path.replace('\\', '/');
    return path;
}

JtString withoutEnding(const JtString& file) {
    const int stop = file.findLast('.');
    // The dot must stand behind the first character of the last name: "a/wheel.jt" gives
    // "a/wheel", while "v1.2/wheel" and ".jt" stay whole.
    return stop > withSlashes(file).findLast('/') + 1 ? file.part(0, stop) : file;
}

// The public schemes are alternatives, not steps: one of them runs for a tree. It holds references
// to what it is given, so it must not outlive the call of nameFiles(). LeaveOut has to be passed
// as this very type, since another callable would become a temporary that is gone after the
// constructor.
class Naming {
  public:
    using LeaveOut = std::function<bool(int node, const JtString& file)>;

    Naming(ExportTree& tree, FileOwners& owners, const _VorCADExporter& exporter, const LeaveOut& isLeftOut,
           VorEntityList* faults)
        : _tree(tree), _owners(owners), _exporter(exporter), _isLeftOut(isLeftOut), _faults(faults),
          _assemblies(tree.all(VorEntity::VorASSEMBLY)), _parts(tree.all(VorEntity::VorPART)) {
        // The test that drops unread nodes from the lists also names them and takes their paths.
        // That has to happen before a scheme looks for free names, or a new node could get one of
        // those files.
        if (!LoadState::anyUnread()) return;
        for (auto* nodes : {&_assemblies, &_parts})
            std::erase_if(*nodes, [this](int node) { return staysInFile(node); });
    }

    void allInOne() {
        giveOwn(0, cleansed(0));
        for (const auto* nodes : {&_assemblies, &_parts})
            for (int node : *nodes) join(node, 0);
    }

    // The files of parts lie in a directory that is named after the root's.
    void oneEachPart() {
        giveOwn(0, cleansed(0));
        for (int node : _assemblies) join(node, 0);
        // The directory follows the file that the root really got: "car_7.jt" leads to "car_7/",
        // and a part goes into "car_7/wheel.jt". Without assemblies there is none, and a root that
        // is a part keeps the file given to it above.
        const JtString directory =
            _assemblies.empty() ? JtString() : withoutEnding(_tree.fileName(_tree[0].name).name) + "/";
        // Must come before the parts are named, since isFree() asks for this directory when files
        // lie there already.
        if (!directory.empty()) _owners.ownAllBelow(directory);
        for (int node : _parts) giveOwn(node, directory + cleansed(node));
    }

    void oneEachNode() {
        nameAssemblies();
        for (int node : _parts) giveOwn(node, cleansed(node));
    }

    void oneEachAssembly() {
        nameAssemblies();
        // A part that is the root has no assembly above it and gets a file of its own. Its name
        // doesn't go through the exporter's cleanse().
        for (int node : _parts)
            if (const int assembly = assemblyOf(node); assembly >= 0)
                join(node, assembly);
            else
                giveOwn(node, shortened(keptInside(_tree[node].block->itemName())));
    }

    bool asTheHostSays() {
        // The root comes first, so that its path is claimed before findDirectories() claims those
        // of the others, and a root without a name ends the export's naming early.
        if (!nameAsTheHostSays(0, {})) return false;
        // This also reserves the names that the host gave. Otherwise an imported name, which may
        // be changed, could take the path of a later node whose name must hold.
        const std::vector<JtString> directories = findDirectories();
        for (int node = 1; node < _tree.size(); ++node)
            if (!nameAsTheHostSays(node, directories[std::size_t(node)])) return false;
        return true;
    }

    /// Whether a file, named from the directory of the export, still has the name of its node, or that with a
    /// number behind it. `item` is what the node is called by itself.
    bool fits(int node, const JtString& file, const JtString& item) const {
        const _VorHierarchy& block = *_tree[node].block;
        // The host may call the other nodes what it likes, so only the root is compared, by the
        // path that its present name leads to.
        if (isCustom()) {
            const JtString own = block.customFilename(node == 0);
            return node != 0 || (!own.empty() && pathOf(own) == pathOf(file));
        }
        const std::string path = file.utf8(), text = path.substr(path.find_last_of('/') + 1);
        // The root's file lies in the directory of the export itself, so a slash in its name rules
        // it out.
        if (!text.ends_with(".jt") || (node == 0 && text.size() != path.size())) return false;
        // This knows the numbers again that takeFree() appends. For "wheel", "wheel_12_3.jt" fits:
        // the first character behind "wheel" that is no digit or sign is the dot at 10, which is
        // 13 less 3. "wheel_old.jt" stops at 6 instead of 9 and doesn't.
        return std::ranges::any_of(std::array{item, block.nameText()}, [&](const JtString& name) {
            const std::string begin = cleansed(name).utf8();
            return text.starts_with(begin) &&
                   text.find_first_not_of("_-0123456789", begin.size()) == text.size() - ending;
        });
    }

  private:
    bool isCustom() const { return _exporter.options().is(VorCADExporter::VorCUSTOM); }

    std::string pathOf(const JtString& name, const JtString& directory = {}) const {
        // An absolute name replaces the directory in front of it, as std::filesystem joins paths
        // that way.
        const fs::path from = fs::path(_owners.directory()) / directory.utf8();
        return _owners.pathOf((from / withSlashes(name).utf8()).lexically_normal());
    }

    /// A node whose file was not read goes on naming that, and nothing else gets the name.
    bool staysInFile(int node) {
        const LoadState& state = _tree[node].block->units()->loadState();
        if (!state.isUnread()) return false;
        const JtString path = pathOfUnread(state, JtString(_owners.directory()));
        _tree[node].name = _tree.addFileName(path);
        // The answer isn't needed: nodes that share an unread file go on sharing it.
        _owners.take(pathOf(path), node);
        return true;
    }

    bool nameAsTheHostSays(int node, const JtString& directory) {
        const _VorHierarchy& block = *_tree[node].block;
        if (!block.units() || block.units()->loadState().isUnread()) return true;
        const JtString own = block.customFilename(node == 0);
        const int assembly = assemblyOf(node);
        if (own.empty() && assembly < 0) {
            const char* const why = "No name found on root - required for VorCUSTOM export.";
            addFault(_faults, customFault, why, &block.node());
            post(VorInfo::VorWARN, "VorCADExporter::exportJt()\n", why, "\n");
            return false;
        }
        // The assembly must have its name by now, because isFileOf() looks it up. A node whose
        // name leads to the same file is joined to it and not reported as a duplicate.
        const bool isApart =
            !own.empty() && (assembly < 0 || !isFileOf(assembly, own, directory)) && !_isLeftOut(node, own);
        if (!isApart)
            join(node, assembly);
        else if (block.isFilenameImported())
            giveOwn(node, withoutEnding(own), directory, own.part(withoutEnding(own).size()));
        else
            keepName(own, directory, node);
        return true;
    }

    /// Whether a name leads to the file of a node, or is the same text.
    bool isFileOf(int node, const JtString& name, const JtString& directory) const {
        const ExportTree::FileName& file = _tree.fileName(_tree[node].name);
        return name == file.name || pathOf(name, directory) == pathOf(file.name, file.directory);
    }

    /// A file lies below the directories of those above it. What the host calls one is taken from here on.
    std::vector<JtString> findDirectories() {
        std::vector<JtString> directories(std::size_t(_tree.size())), below = directories;
        for (int node = 0; node < _tree.size(); ++node) {
            const _VorHierarchy& block = *_tree[node].block;
            JtString& directory = directories[std::size_t(node)];
            // Relies on parents standing before their children in the tree. A node without units
            // hands on the directory that it got from above.
            if (const int parent = _tree[node].parent; parent >= 0) directory = below[std::size_t(parent)];
            below[std::size_t(node)] = directory;
            if (!block.units() || block.units()->loadState().isUnread()) continue;
            const JtString own = block.customFilename(node == 0);
            const int assembly = assemblyOf(node);
            // A node with the same name as its assembly will join that, so it claims nothing.
            // Imported names are left to takeFree(), which would refuse a path that was claimed
            // here.
            if (!own.empty() && !block.isFilenameImported() &&
                (assembly < 0 || own != _tree[assembly].block->customFilename(assembly == 0)))
                _owners.take(pathOf(own, directory), node);
            const fs::path way = fs::path(withSlashes(own).utf8()).parent_path();
            // With "out/car.jt" on the root and "parts/wheel.jt" below it, the second file is
            // "out/parts/wheel.jt", and what stands under the wheel starts from "out/parts".
            if (!way.empty()) below[std::size_t(node)] = JtString((directory.utf8() / way).native());
        }
        return directories;
    }

    /// The assembly that a node stands in. What stands below an instance stands where that does.
    int assemblyOf(int node) const {
        // Nodes without units are passed over. The answer is -1 for the root.
        int above = _tree[node].parent;
        while (above >= 0 && !_tree[above].block->units()) above = _tree[above].parent;
        return above;
    }

    JtString cleansed(JtString name) const {
        _exporter.paths().cleanse(name, _exporter.options().is(VorCADExporter::VorCLEANSE_FILENAMES_ON));
        return shortened(keptInside(name));
    }
    JtString cleansed(int node) const { return cleansed(_tree[node].block->itemName()); }

    void nameAssemblies() {
        // An assembly that is left out shares the file of the one above it, which therefore has to
        // come earlier in the list.
        for (int node : _assemblies)
            if (const JtString name = cleansed(node); _isLeftOut(node, name + ".jt"))
                join(node, assemblyOf(node));
            else
                giveOwn(node, name);
    }

    // Copies the number that the assembly has at this moment; a name given to it later wouldn't
    // reach the node.
    void join(int node, int assembly) { _tree[node].name = _tree[assembly].name; }

    /// The file that the node has had, or one with a name that is free.
    void giveOwn(int node, const JtString& name, const JtString& directory = {}, const JtString& end = ".jt",
                 const char* whyNot = nullptr) {
        // Schemes may come by a node twice, and unread nodes were named in the constructor. The
        // first name holds.
        if (_tree[node].name >= 0) return;
        // The path is taken last, once all else speaks for the old file. The root isn't tested
        // with fits() again: begin() has done so, perhaps with the name in the file's mark instead
        // of the present one.
        if (const JtString own = _owners.nameBefore(node);
            _owners.save() == FileOwners::inPlace && !own.empty() &&
            (node == 0 || fits(node, own, _tree[node].block->itemName())) &&
            _owners.take(pathOf(own), node) == node) {
            _tree[node].name = _tree.addFileName(own);
            return;
        }
        const JtString file = takeFree(node, name, directory, end);
        _tree[node].name = _tree.addFileName(file, directory);
        // A root with another name than expected is reported, since the host may look for its
        // file. Other nodes get a number silently unless the caller gave a reason.
        if (node == 0 && !(file == name + end)) whyNot = "is there already, and isn't one of this model";
        if (whyNot) reportOther(node, name + end, whyNot, file);
    }

    /// The name, with the node's id behind it when another file has it, then with its version, then with a
    /// number.
    JtString takeFree(int number, const JtString& name, const JtString& directory, const JtString& end) {
        _VorHierarchy& node = *_tree[number].block;
        JtString file;
        // A free name is claimed at once, and `file` holds the last one tried, which is the one to
        // return.
        const auto isFree = [&](const JtString& candidate) {
            file = candidate + end;
            return _owners.takeFree(pathOf(file, directory), number);
        };
        const auto behind = [](const JtString& text, int count) {
            return text + JtString("_" + std::to_string(count));
        };
        if (isFree(name)) return file;
        JtString candidate = name;
        // Node 12 in version 3 tries "wheel_12.jt" and then "wheel_12_3.jt", each built on the one
        // before. Either is skipped if it is too long.
        for (int count : {node.number(), node.node().version()}) {
            candidate = behind(candidate, count);
            if (shortened(candidate) == candidate && isFree(candidate)) return file;
        }
        // Leaves room for the longest number that an int can hold, so the loop below needn't
        // shorten again.
        const JtString base = shortened(name, std::string("_2147483647").size());
        // Starts at 0, so "wheel_1.jt" is tried first. Keeping the last number for each directory
        // and name spares many nodes of one name from trying all the earlier numbers again.
        int& last = _lastNumbers[directory + "/" + base];
        do candidate = behind(base, ++last);
        while (!isFree(candidate));
        return file;
    }

    void reportOther(int node, const JtString& wanted, const char* whyNot, const JtString& file) const {
        const std::string why =
            "The file \"" + wanted.utf8() + "\" " + whyNot + ". The node goes into \"" + file.utf8() + "\".";
        addFault(_faults,
                 {VorFault::VorEXPORT_DUPLICATE_FILENAME, VorFault::VorWARNING_SEVERITY,
                  VorFault::VorEXPORT_CATEGORY},
                 why.c_str(), &_tree[node].block->node(), toVorString(file));
        post(VorInfo::VorWARN, "VorCADExporter::exportJt()", lineEnd, why, lineEnd);
    }

    /// A name from the host holds, unless it is that of the root's file.
    void keepName(const JtString& name, const JtString& directory, int number) {
        const _VorHierarchy& node = *_tree[number].block;
        const int owner = _owners.take(pathOf(name, directory), number);
        // Nothing may share the root's file by accident, so here even the host's name gets a
        // number.
        if (owner == 0 && number != 0)
            return giveOwn(number, withoutEnding(name), directory, name.part(withoutEnding(name).size()),
                           "is that of the root");
        _tree[number].name = _tree.addFileName(name, directory);
        // The owner has been named by now: paths were claimed in the order of the tree, or by
        // unread nodes before that. If it went into another file, the name is this node's alone.
        // Otherwise both keep it and a fault says so.
        if (owner == number || !isFileOf(owner, name, directory)) return; // what is left out needs none
        const bool isPart = node.type() == VorEntity::VorPART;
        const std::string kind = isPart ? "VorPart" : "VorAssembly";
        const std::string ending =
            isPart ? ". Part will not be output correctly." : ". Assembly will not be output correctly.";
        addFault(_faults,
                 {VorFault::VorEXPORT_DUPLICATE_FILENAME, VorFault::VorWARNING_SEVERITY,
                  VorFault::VorEXPORT_CATEGORY},
                 ("Unable to generate unique output JT filename for " + kind + ending).c_str(), &node.node(),
                 toVorString(name));
        post(VorInfo::VorWARN, "VorCADExporter::exportJt()", lineEnd,
             "Unable to generate unique output JT filename for ", kind, ": \"", name, "\"", ending, lineEnd);
    }

    ExportTree& _tree;
    FileOwners& _owners;
    const _VorCADExporter& _exporter;
    const LeaveOut& _isLeftOut;
    VorEntityList* const _faults;
    // Numbers of the nodes in the tree, without those whose file was not read.
    std::vector<int> _assemblies, _parts;
    std::unordered_map<JtString, int> _lastNumbers; // behind names that many nodes have
};

} // namespace

bool nameFiles(ExportTree& tree, FileOwners& owners, const _VorCADExporter& exporter,
               const ExportOptions& options, const std::function<bool(int, const JtString&)>& isLeftOut,
               VorEntityList* faults) {
    // Comes before begin(), which calls back into fits(). begin() in turn has to come before the
    // schemes, because giveOwn() and isFree() go by the kind of save that it finds.
    Naming naming(tree, owners, exporter, isLeftOut, faults);
    const _VorHierarchy& root = *tree[0].block;
    owners.begin(options.is(VorCADExporter::VorCUSTOM) ? root.customFilename(true) : root.itemName(),
                 [&](const JtString& file, const JtString& name) { return naming.fits(0, file, name); });
    switch (options.chosen(VorCADExporter::VorEXPORT_FILE_FORMAT)) {
    case VorCADExporter::VorPER_PART:
        naming.oneEachPart();
        return true;
    case VorCADExporter::VorQX_SHATTER:
        naming.oneEachAssembly();
        return true;
    case VorCADExporter::VorFULL_SHATTER:
        naming.oneEachNode();
        return true;
    case VorCADExporter::VorCUSTOM:
        return naming.asTheHostSays();
    default:
        naming.allInOne();
        return true;
    }
}

} // namespace quill
