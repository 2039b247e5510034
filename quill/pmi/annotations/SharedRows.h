#pragma once

#include <quill/pmi/VorPMIText.h>
#include <quill/pmi/accessors/Rows.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <initializer_list>

// What several kinds of annotation have.

#define COORDINATED_ENTITIES(Class)                                                                          \
    MEMBERS(Class, CoordinatedEntity, VorPMIText, int, .key = "CoordinatedEntity", .journals = textsJournal, \
            .fails = every(silent))

namespace quill::pmi {

inline constexpr int datumLinks = 1; ///< the list of references with a frame's datums and a datum's targets

/// The whole call setPMIType of a class that takes these codes. `parent` becomes the parent type of all but
/// its own code.
struct ParentType {
    int code = codePMI;
    const char* name = "PMI";
};
int setPMIType(const VorPMIGenericEntity& self, const char* owner, int type, const VorString& name,
               std::initializer_list<int> accepted, ParentType parent = {});

} // namespace quill::pmi
