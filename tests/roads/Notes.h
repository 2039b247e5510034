#pragma once

#include "Describe.h"

#include <quill/pmi/store/Codes.h>

#include <gtest/gtest.h>

/// Notes that refer to nodes
namespace notes {

/// One that refers to a face of the last node
inline void add(VorUnitHierarchy& owner, std::initializer_list<VorHierarchy*> nodes) {
    const VorEntityPtr<VorEntityList> way = VorEntityFactory::createEntityList();
    for (VorHierarchy* node : nodes) way->append(node);
    VorPMIReference face;
    EXPECT_TRUE(face.setPath(way));
    face.setEntityId(7);
    face.setEntityType(quill::pmi::endFace);
    auto* const note = static_cast<VorPMINote*>(VorEntityFactory::createPMI(VorEntity::VorPMINOTE, &owner));
    EXPECT_TRUE(note->addReference(face, 1, 1));
}

/// The name of the node that the first note of another one refers to
inline std::string endOf(VorHierarchy& owner) {
    VorPMIEntity* note = nullptr;
    VorPMIReference face;
    int reason = 0, origin = 0;
    VorHierarchy* last = nullptr;
    const bool isThere = static_cast<VorUnitHierarchy&>(owner).getPMI(0, note, VorEntity::VorPMINOTE) &&
                         static_cast<VorPMINote*>(note)->getReference(0, face, reason, origin) &&
                         face.getLastLinkNode(last);
    return isThere ? describe::text(last->name()) : "nothing";
}

} // namespace notes
