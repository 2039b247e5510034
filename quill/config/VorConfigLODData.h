#pragma once

#include <quill/config/VorConfigIntData.h>
#include <quill/config/VorConfigOptionData.h>
#include <quill/core/VorEntityList.h>

class VorConfigGroup;

/// How the levels of detail of an export are made: one VorTessParams a level, the finest first.
class QUILL_API VorConfigLODData : public VorConfigData {
  public:
    VorConfigLODData(VorConfigIntData* numLODs, VorConfigIntData* chordalOption);

    int write(std::ostream& outStream) override;
    /// Leaves out what the items of the group don't let be written.
    int write(std::ostream& outStream, VorConfigGroup* group);
    int read(VorParser* parser) override;

    /// May hold more than the levels in use, which the item numLODs says.
    VorEntityList* levels() const { return _levels; }
    int numLevels() const { return _numLODs ? _numLODs->getValue() : 0; }
    int currentLevel() const { return _current; } ///< the one that a file is describing, from 1; -1 for none
    /// Adds the levels that are missing; 0 when there would be too many. With `resetLevel` the next save
    /// writes all of them, else only those that a file has described.
    int updateStorage(bool resetLevel);

  protected:
    ~VorConfigLODData() override = default;

  private:
    VorEntityPtr<VorConfigIntData> _numLODs, _chordalOption;
    VorEntityPtr<VorEntityList> _levels;
    int _current = -1;
    int _described = 0; // so many levels at least stand in a file
};
