#pragma once

#include <quill/core/Message.h>
#include <quill/journal/Call.h>
#include <quill/pmi/VorPMIGenericEntity.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

namespace quill::pmi {

/// For calls that work on an entity's record rather than on keys. Null, with a debug message under that
/// heading, for a handle without data.
inline _VorPMIGenericImpl* dataOf(const VorPMIGenericEntity& entity, const char* heading) {
    _VorPMIGenericImpl* data = entity.getImpl();
    if (!data) post(VorInfo::VorDEBUG, heading, "PMI has no data as present time\n");
    return data;
}

/// An array of the caller's that a getter fills whatever happens. The journal shows it on entry too.
struct FilledArray {
    double* values;
    int count = 3;
};
inline JournalValue describe(const FilledArray& array) { return describeArray(array.count, array.values); }

inline void setDisplayFlag(_VorPMIGenericImpl& data, Jt::PMIAttrGeneric::DisplayFlag flag, bool on) {
    std::uint16_t& flags = data.pmiData().displayFlags;
    flags = std::uint16_t(on ? flags | flag : flags & ~flag);
}

} // namespace quill::pmi
