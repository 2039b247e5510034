#pragma once

#include <quill/JtBrep/conversion/BodyMesher.h>
#include <quill/marbel/model/Table.h>

#include <map>
#include <optional>
#include <set>
#include <string_view>

namespace marbel {

/// All state of the layer.
struct Session {
    int starts = 0; ///< without their fini yet
    Table kernel{0x40000000, MBL_LAST}, store{1000, 0x40000000};
    std::vector<AttDef*> attdefs; ///< they lie in the kernel's table

    int currentPartition = 0;
    std::set<int> partitions;
    struct Changes {
        std::uint64_t made = 0, changed = 0, deleted = 0;
    } changes;
    std::map<int, Changes> marks;

    /// What somebody wants soon of kernel bodies, by their tags. Nothing changes such a body but its end.
    struct Ahead {
        std::vector<Face*> faces;
        Jt::SharedPtr<Jt::BodyMesher> meshes; ///< at the scale 1
        std::shared_ptr<const JtBox3d> box;   ///< valid once these are made
    };
    std::map<std::vector<int>, Ahead> ahead;

    /// The last meshes of kernel faces, with their tags and what lengths are multiplied by
    using FacesMeshed = std::pair<std::vector<int>, double>;
    FacesMeshed lastMeshed;
    Jt::SharedPtr<Jt::BodyMesher> lastMeshes;
    void forgetLastMeshes() { lastMeshed = {}, lastMeshes = nullptr; }

    int storeSession = 0, storeTag = 0, storePartition = 0;
};

Session& session();
inline Table& kernel() { return session().kernel; }
inline Table& store() { return session().store; }

template <class Work> int kernelCall(Work&& work) {
    return session().starts ? answerOf(work) : MB_NOT_RUNNING;
}
template <class Work> bool succeeds(Work&& work) { return kernelCall(work) == MB_OK; }
template <class Work> int storeCall(Work&& work) {
    return session().storeTag ? answerOf(work) : MB_NOT_RUNNING;
}
/// A call that names its store, or the session of that.
template <class Work> int storeCall(int storeTag, Work&& work) {
    return storeCall([&] { require(storeTag == session().storeTag, MB_NO_ENTITY), work(); });
}
template <class Work> int sessionCall(int tag, Work&& work) {
    if (!session().storeSession) return MB_NOT_RUNNING;
    return tag == session().storeSession ? answerOf(work) : MB_NO_ENTITY;
}

void startKernel();
void stopKernel();

// Classes and field types have other numbers in the kernel's interface; inside, those of the store hold.
int inKernel(int storeCode);
int inStore(int kernelCode);

// Attributes of both sides

AttDef* findAttDef(std::string_view name);
void requireDefinable(const MBL_attdef& record); ///< refuses a name that is known with other fields
AttDef& defineAttribute(MBL_attdef record);      ///< the definition of that name, made when there is none
Attrib& addAttrib(Table& table, Entity& owner, const AttDef& def); ///< without values
Attrib* firstAttrib(const Entity& owner, const AttDef* def);
/// Replaces what a kernel entity has of a definition with one field.
void setAttrib(Entity& owner, const AttDef& def, MBL_field value);
void noteChange(const AttDef& def);
/// Of the attributes that the library defines only when it first needs them; none for other names.
std::optional<MBL_attdef> ownRecord(std::string_view name);
AttDef& ownDefinition(const char* name);

} // namespace marbel
