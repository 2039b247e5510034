#pragma once

#include <quill/core/VorGuidManager.h>
#include <quill/tarn/base/text/JtString.h>

#include <iosfwd>
#include <unordered_map>
#include <vector>

class _VorGuidManagerImpl {
  public:
    ~_VorGuidManagerImpl();
    static VorGuidManager* createManager(); ///< quill::destroy ends it

    VorGuid* create(VorEntity::TypeID type, const VorString& text); ///< null for a text that the kind refuses
    VorGuid* find(const VorString& text) const;
    int getIndex(const VorGuid* guid, int& index) const;          ///< -1 when it is not one of ours
    int printXML(std::ostream& out, int* status, int mode) const; ///< the moniker GUIDs as one table

    using Guids = std::vector<VorGuid*>; // in the order in which they came
    Guids guids;
    const Guids& ofType(VorEntity::TypeID type) const; ///< VorGUID stands for all

  private:
    VorGuid* add(VorGuid* guid);

    Guids _monikers;

    std::unordered_map<JtString, VorGuid*> _byText;
};
