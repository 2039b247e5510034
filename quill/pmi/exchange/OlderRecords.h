#pragma once

#include <quill/tarn/pmi/PMIDataManager.h>

// Older files have a typed array for each of twelve kinds of PMI. The model knows only generic records.

namespace quill::pmi {

inline constexpr int numOlderClasses = PMI_COORD_SYSTEM + 1;
PMIDataManager::OlderArray olderArray(const PMIDataManager& core, PMIClass kind);
/// Fills an empty record. False, with a warning, when what is drawn for the entity can't be used.
bool mapOlderRecord(PMIClass kind, const PMI3dData& entity, const PMIDataManager& core,
                    Jt::PMIAttrGeneric& record);

} // namespace quill::pmi
