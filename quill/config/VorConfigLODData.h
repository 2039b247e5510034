#pragma once

#include <quill/config/VorConfigIntData.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/VorEntityPtr.h>

class VorConfigGroup;
class VorTessParams;

/// How the levels of detail of an export are made: one VorTessParams a level, the finest first.
class QUILL_API VorConfigLODData : public VorConfigData {
  public:
    /// Both values stand in items of their own: how many levels there are, and the chordal option.
    VorConfigLODData(VorConfigIntData* numLODs, VorConfigIntData* chordalOption);

    int write(std::ostream& outStream) override;
    /// Leaves out what the items of the group don't let be written.
    int write(std::ostream& outStream, VorConfigGroup* group);
    int read(VorParser* parser) override;

    /// May hold more than the levels in use.
    VorEntityList* levels() const { return _levels; }
    int numLevels() const; ///< in use; never more than there are
    /// Adds the levels that are missing; 0 when they are too many. With `resetLevel` the next save writes
    /// all, else only those that files have described.
    int updateStorage(bool resetLevel);

    /// The level that a file is describing; null for none.
    VorTessParams* current() const;
    int currentLevel() const { return _current; } ///< from 1; -1 for none
    bool isChordalPerLevel() const;

  protected:
    ~VorConfigLODData() override = default;

  private:
    VorEntityPtr<VorConfigIntData> _numLODs, _chordalOption;
    VorEntityPtr<VorEntityList> _levels;
    int _current = -1;
    int _described = 0; // the last level that a file has described
};
