#include <quill/core/CoreCalls.h>
#include <quill/export/ExportRun.h>
#include <quill/hierarchy/nodes/SceneGraphTools.h>
#include <quill/hierarchy/nodes/_VorHierarchy.h>
#include <quill/tarn/graph/Shapes.h>
#include <quill/tarn/storage/JtPartition.h>

#include <cstdlib>
#include <map>

// Whether a file on the disk still holds the nodes that the model has, each in its version. Set
// ORM_XLATR_DEBUG_UPDATE to see what was found.

namespace quill {
namespace {

class UpdateCheck {
  public:
    /// Of a node that is to stand in the file
    void expect(const JtString& name) {
        const int count = ++_expected[name];
        trace(count > 1 ? "incremented node count:" : "added to list to check:", "\n\tName: ", name,
              "\n\tRef Count: ", count, "\n");
    }

    bool areThere(const JtNode& root) { return visit(root, 0) && _expected.empty(); }

    template <class... T> static void trace(const T&... text) {
        if (isOn()) post(VorInfo::VorMESSAGE, text..., "----------------------\n");
    }
    static bool isOn() { return std::getenv("ORM_XLATR_DEBUG_UPDATE") != nullptr; }

  private:
    // What an instance places stands elsewhere too, and further files are checked by themselves.
    bool visit(const JtNode& node, int depth) {
        const auto name = Jt::as<JtStringPropAtom>(node.propValue(Jt::jtPropName));
        if (name && !take(name->value())) return false;
        if (node.isA(JtInstance::classTypeID()) || (depth > 0 && node.isA(JtPartition::classTypeID())))
            return true;
        for (const auto& child : node.children())
            if (!child->isA(JtShape::classTypeID()) && !child->isA(JtRangeLOD::classTypeID()) &&
                !visit(*child, depth + 1))
                return false;
        return true;
    }

    bool take(const JtString& nameWithId) {
        const JtString name = nameWithId.part(0, std::max(0, nameWithId.findLast(';')));
        const auto found = _expected.find(name);
        trace("Found in file:", "\n\tName: ", name, "\n",
              found == _expected.end() ? "VERDICT: NOT PART OF THE EXPORT IN THIS VERSION!!\n"
                                       : "VERDICT: EXISTING VERSION OK!!\n");
        if (found == _expected.end()) return false;
        if (--found->second == 0) _expected.erase(found);
        return true;
    }

    std::map<JtString, int> _expected;
};

} // namespace

bool ExportRun::isOutOfDate(const File& file) {
    Jt::SharedPtr<JtPartition> onDisk;
    if (!openPartitionFromStorage(locationOf(file), nullptr, onDisk)) {
        UpdateCheck::trace(file.name, "\nVERDICT: NOT FOUND ON DISK!!\n");
        return true;
    }
    UpdateCheck check;
    JtString name;
    for (int i = file.head; i < _tree[file.head].end;) {
        const ExportTree::Node& node = _tree[i];
        node.block->composeJtName(name);
        check.expect(name);
        const bool isLeaf = !node.block->units() || (i != file.head && _tree.beginsFile(i));
        i = isLeaf ? node.end : i + 1;
    }
    if (UpdateCheck::isOn()) PrintJt(onDisk.get());
    const bool isCurrent = check.areThere(*onDisk);
    UpdateCheck::trace("VERDICT: ", isCurrent ? "NO UPDATE NEEDED!!" : "NEEDS UPDATE!!", "\n");
    onDisk->close();
    return !isCurrent;
}

} // namespace quill
