#pragma once

#include "../Library.h"

#include <quill/hierarchy/VorAssembly.h>
#include <quill/hierarchy/VorPart.h>
#include <quill/pmi/store/_VorPMIGenericImpl.h>

#include <algorithm>
#include <string>
#include <vector>

/// A part to put PMI on, and short ways to what lies below the public classes.
class StoreFixture : public LibraryTest {
  protected:
    using E = VorEntity;
    using Texts = std::vector<std::string>;

    VorPMIEntity* make(E::TypeID type, VorUnitHierarchy* owner = nullptr) {
        return VorEntityFactory::createPMI(type, owner ? owner : part.get());
    }
    _VorPMIGenericImpl& generic(E::TypeID type = E::VorPMINOTE, VorUnitHierarchy* owner = nullptr) {
        return *quill::pmi::genericImpl(make(type, owner));
    }
    static int refer(_VorPMIEntityImpl& from, int id, int type, const quill::pmi::IndexPath& path = {}) {
        int reason = -1;
        return from.addReference(id, type, {}, reason, false, !path.empty(), path) ? reason : -1;
    }
    /// "key=value", sorted; a hidden value has a star.
    static Texts contentOf(const _VorPMIPropTableUser& table) {
        Texts texts;
        for (const auto& [key, value] : table.entries())
            texts.push_back(key->text().utf8() + "=" + value->text().utf8() + (value->hidden() ? "*" : ""));
        std::ranges::sort(texts);
        return texts;
    }
    /// "id/type/reason@index.path", in order
    static Texts referencesOf(const _VorPMIEntityImpl& entity, int kind = 0) {
        Texts texts;
        for (int i = 0; i < entity.numReferences(kind); ++i) {
            int id, type, reason, origin;
            VorString path;
            entity.getReference(i, id, type, path, reason, origin, kind);
            std::string text = std::to_string(id) + "/" + std::to_string(type) + "/" + std::to_string(reason);
            const char* before = "@";
            for (int index : entity.indexPathOf(*entity.referenceList(kind)[std::size_t(i)], kind))
                text += std::exchange(before, ".") + std::to_string(index);
            texts.push_back(text + (origin ? " origin" : ""));
        }
        return texts;
    }

    VorEntityPtr<VorPart> part = VorEntityFactory::createPart("part", 1);
};
