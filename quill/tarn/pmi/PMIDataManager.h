#pragma once

/// The PMI of one node as a file holds it.
class PMIDataManager {
  public:
    /// Whether entities carry CAD tags with a packed type. A manager takes this at its first entity: set it
    /// for each one before writing.
    static inline bool s_bPersistCADTags = false;
};
