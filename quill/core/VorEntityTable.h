#pragma once

#include <quill/core/VorRefCounted.h>

/// Finds entities by a number of the host's. It holds no references: an entity that ends leaves the table.
class QUILL_API VorEntityTable : public VorRefCounted {
    VOR_CLASS(VorEntityTable, VorENTITYTABLE)

    /// How often the id has been added by now; the first entity stays. -1 for null.
    virtual int add(int id, VorEntity* edge) = 0;
    virtual VorEntity* remove(int id) = 0; ///< the entity that stood there, or null
    virtual VorEntity* exists(int id) = 0; ///< the entity, or null
    virtual int clear() = 0;
};
