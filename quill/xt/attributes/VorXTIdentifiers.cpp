/*
 * Moves the ids of a part's faces and edges from the jtTag attribute to the entityId attribute.
 * For each body, processEntitiesForAttributes first brings either attribute down to one per
 * entity, then writes the id and deletes the jtTag. Entities whose values contradict each other
 * are reported and passed over. errorCount is only added to, so the caller sets its start value.
 */
#include <quill/xt/VorXT.h>

#include <quill/hierarchy/part/_VorPart.h>
#include <quill/marbel/Kernel.h>
#include <quill/xt/attributes/KernelAttributes.h>

#include <algorithm>
#include <iostream>

using namespace quill;

namespace {

// The answer of the kernel is not looked at: processEntitiesForAttributes also asks for attribute
// 0 and counts on an empty list.
std::vector<int> intsOf(int attrib) {
    std::vector<int> values;
    MB_ATTRIB_ask_ints(attrib, 0, values);
    return values;
}

/// The one attribute of that definition that is left, or 0. False when several disagree.
bool single(int entity, int definition, const char* name, const char* kind, int& attrib) {
    std::vector<int> attribs;
    if (definition) MB_ENTITY_ask_attribs(entity, definition, attribs);
    int count = int(attribs.size());
    if (count > 1 &&
        VorXT::removeRedundantAttributeValues(entity, name, kind, definition, attribs.data(), count))
        return false;
    // The removal has put the survivor first and set count to 1. A definition of 0 ends here too,
    // with no attribute and success.
    attrib = count ? attribs[0] : 0;
    return true;
}

// Kernel calls answer 0 for success, hence the negations.
bool writeId(int entity, int definition, int id) {
    int attrib = 0;
    return !MB_ATTRIB_create_empty(entity, definition, attrib) && !MB_ATTRIB_set_ints(attrib, 0, 1, &id);
}

} // namespace

int VorXT::filterXTIDAttribute(_VorPart* part, int& errorCount) {
    if (!part) return 0;
    const int jtTag = findKernelAttribDef(MB_ATT_jtTag), entityId = findKernelAttribDef(MB_ATT_entityId);
    int result = 1;
    // getBrep answers 0 past the last body, which ends the loop.
    for (int i = 0, body = 0; part->getBrep(i, body); ++i) {
        std::vector<int> faces = kernelFacesOf(body), edges;
        MB_BODY_ask_edges(body, edges);
        result &= processEntitiesForAttributes(faces.data(), int(faces.size()), jtTag, entityId, "face",
                                               errorCount);
        result &= processEntitiesForAttributes(edges.data(), int(edges.size()), jtTag, entityId, "edge",
                                               errorCount);
    }
    return result;
}

int VorXT::processEntitiesForAttributes(int* entities, int count, int jtEntityPropDef, int xtEntityIdDef,
                                        const char* kind, int& errorCount) {
    // An empty vector may give a null pointer, so null is fine as long as count is 0.
    if (!entities) return count < 1;
    int result = 1;
    for (int i = 0; i < count; ++i) {
        const int entity = entities[i];
        int jtAttrib = 0, idAttrib = 0;
        if (!single(entity, jtEntityPropDef, MB_ATT_jtTag, kind, jtAttrib) ||
            !single(entity, xtEntityIdDef, MB_ATT_entityId, kind, idAttrib)) {
            ++errorCount;
            result = 0;
            continue;
        }
        const std::vector<int> tags = intsOf(jtAttrib), ids = intsOf(idAttrib);
        if (tags.empty()) continue;
        // Such a mismatch shows in errorCount alone; result stays as it is.
        if (!ids.empty() && ids[0] != tags[0]) {
            std::cout << " there are multiple values of JT_ENTITY_PROP and XT_ENTITY_ID "
                      << "that do not match each other and hence this entity won't be processed" << std::endl;
            ++errorCount;
            continue;
        }
        if (ids.empty() && idAttrib) MB_ENTITY_delete(1, &idAttrib);
        // The jtTag goes only when its id is in the other attribute. Tag 12 without an id writes
        // 12 and then deletes the tag, tag 12 with id 12 only deletes it, and a failed write
        // leaves it.
        if (!ids.empty() ||
            std::ranges::all_of(tags, [&](int tag) { return writeId(entity, xtEntityIdDef, tag); }))
            MB_ENTITY_delete(1, &jtAttrib);
    }
    return result;
}

// Answers 0 for success. Only first values are compared, and nothing is deleted before all have
// been. With the values none, 7 and 7, the second attribute is swapped to the front and the two
// behind it are deleted.
int VorXT::removeRedundantAttributeValues(int, const char* attrName, const char* kind, int, int* attribs,
                                          int& count) {
    if (count < 2 || !attribs) return 0;
    std::vector<int> kept;
    for (int i = 0; i < count; ++i) {
        const std::vector<int> values = intsOf(attribs[i]);
        if (values.empty()) continue;
        if (kept.empty()) {
            kept = values;
            std::swap(attribs[0], attribs[i]);
        } else if (values[0] != kept[0]) {
            std::cout << " There are multiple values of " << attrName << " for this " << kind
                      << " and hence this " << kind << " will not be processed" << std::endl;
            return 1;
        }
    }
    return MB_ENTITY_delete(std::exchange(count, 1) - 1, attribs + 1);
}
