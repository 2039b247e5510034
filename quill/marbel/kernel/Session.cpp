/*
 * Partitions, marks and the general questions about entities are handled here, along with
 * deletion. Partitions and marks live in the session under tags drawn from the kernel. A mark
 * holds the change counters as they stood when it was made, and asking it compares them with the
 * counters of now. MB_PARTITION_delete collects the bodies of the partition and hands them to
 * MB_ENTITY_delete, which checks its whole list before it removes anything.
 */
#include <quill/marbel/model/Session.h>

using namespace marbel;

int MB_SESSION_ask_kernel_version(int& major, int& minor, int& build) {
    return kernelCall([&] { major = 1, minor = 0, build = 0; });
}

int MB_SESSION_is_rollback_on(bool& on) {
    return kernelCall([&] { on = true; });
}

int MB_SESSION_ask_curr_partition(int& partition) {
    return kernelCall([&] { partition = session().currentPartition; });
}

int MB_PARTITION_create_empty(int& partition) {
    return kernelCall([&] { partition = *session().partitions.insert(kernel().newTag()).first; });
}

int MB_PARTITION_set_type(int partition, int) {
    // The type is ignored; the call only makes sure that the partition exists.
    return kernelCall([&] { require(session().partitions.contains(partition), MB_NO_ENTITY); });
}

int MB_PARTITION_make_pmark_2(int partition, const MB_pmark_options&, int& mark) {
    return kernelCall([&] {
        require(session().partitions.contains(partition), MB_NO_ENTITY);
        mark = session().marks.emplace(kernel().newTag(), session().changes).first->first;
    });
}

int MB_PARTITION_delete(int partition, const MB_options&) {
    return kernelCall([&] {
        // The current partition can't go, since loaded bodies are put into it.
        require(partition != session().currentPartition);
        require(session().partitions.erase(partition), MB_NO_ENTITY);
        // The tags are gathered first, because deleting inside forEach would change the table
        // during the walk.
        std::vector<int> bodies;
        kernel().forEach([&](Entity& entity) {
            if (const Body* body = as<Body>(&entity); body && body->partition == partition)
                bodies.push_back(body->tag);
        });
        MB_ENTITY_delete(int(bodies.size()), bodies.data());
    });
}

int MB_PMARK_ask_entities(int mark, int& made, int& changed, int& deleted) {
    return kernelCall([&] {
        // This must come before the lookup below, as operator[] would add a mark for an unknown
        // tag.
        require(session().marks.contains(mark), MB_NO_ENTITY);
        const Session::Changes &then = session().marks[mark], &now = session().changes;
        const auto since = [](std::uint64_t a, std::uint64_t b) {
            // The counters have 64 bits and the answer is an int, so the difference is capped at
            // MBL_LAST. With 5 made at the mark and 9 now, the answer is 4.
            return int(std::min<std::uint64_t>(b - a, MBL_LAST));
        };
        made = since(then.made, now.made);
        changed = since(then.changed, now.changed);
        deleted = since(then.deleted, now.deleted);
    });
}

int MB_PMARK_delete(int mark) {
    return kernelCall([&] { require(session().marks.erase(mark), MB_NO_ENTITY); });
}

int MB_ENTITY_is(int tag, bool& live) {
    // find gives null for a tag that isn't in use, so a dead tag is an answer here and not an
    // error.
    return kernelCall([&] { live = kernel().find(tag); });
}

int MB_ENTITY_ask_class(int tag, int& cls) {
    return kernelCall([&] { cls = inKernel(kernel().get(tag).cls); });
}

int MB_ENTITY_ask_partition(int body, int& partition) {
    return kernelCall([&] { partition = kernel().get<Body>(body).partition; });
}

int MB_ENTITY_delete(int n, const int* tags) {
    return kernelCall([&] {
        require(n == 0 || (n > 0 && tags));
        // The first pass only checks, so that a bad tag late in the list leaves the earlier
        // entities in place. A point may go only while nothing holds it.
        for (int tag : std::span(tags, n)) {
            Entity& entity = kernel().get(tag);
            require(as<Body>(&entity) || as<Attrib>(&entity) ||
                        (entity.cls == MBL_CLASS_point && entity.holders.empty()),
                    MB_WRONG_CLASS);
        }
        for (int tag : std::span(tags, n)) {
            // Looked up again because an entity may have gone since the first pass, for example
            // when a tag is listed twice. Such a tag is passed over.
            Entity* entity = kernel().find(tag);
            // Noted before the removal, as the definition is reached through the attribute.
            if (const Attrib* attrib = as<Attrib>(entity)) noteChange(*attrib->def);
            if (as<Body>(entity)) ++session().changes.deleted, session().forgetLastMeshes();
            if (entity) kernel().remove(*entity);
        }
    });
}
