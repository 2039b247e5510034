#include <quill/hierarchy/nodes/LoadRoot.h>

#include <quill/core/CoreCalls.h>
#include <quill/core/Message.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/tarn/storage/JtPartition.h>

Jt::SharedPtr<JtNode> quill::loadRoot(const VorString& filename, const char* heading,
                                      const char* textForNoName) {
    Jt::SharedPtr<JtPartition> partition;
    if (filename.isEmpty())
        post(VorInfo::VorWARN, heading, textForNoName);
    else if (!openPartitionFile(JtString(), core(filename), nullptr, partition))
        post(VorInfo::VorWARN, heading, "could not open file\n");
    else if (partition->numChildren())
        return Jt::SharedPtr<JtNode>(partition->firstChild());
    return nullptr;
}
