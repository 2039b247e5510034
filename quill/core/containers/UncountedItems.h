#pragma once

class VorEntity;

namespace quill {

class Entities;

/// Which lists name an entity that they can't keep alive, as those of managers. When it ends, its places in
/// them become null.
namespace uncountedItems {
void add(const VorEntity* entity, const Entities& list, int index);
void remove(const VorEntity* entity, const Entities& list); ///< one of its places there
void end(const VorEntity* entity);
} // namespace uncountedItems

} // namespace quill
