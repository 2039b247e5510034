#pragma once

#include <quill/tarn/base/SharedPtr.h>

class JtStorageLocation;
class VorHierarchy;
class VorUnitHierarchy;

namespace quill {

class FileLinks;

/// Once the file of a node has been read: lets references of the nodes above lead on to what that holds. With
/// the last file that the model has waited for, those that still lead nowhere are looked for everywhere.
/// `lastBefore` is the number of the last child that an assembly had before, else -1.
void followReferencesInto(VorUnitHierarchy& node, bool wasAwaited, long lastBefore);
/// Once it has placed nodes again that the model had already: their references may begin at assemblies that
/// are above them only now.
void followReferencesFromNewPlaces(VorUnitHierarchy& node);
/// Before an export that a callback of an import makes: lets references of the nodes there find those that
/// have got other names since. Elsewhere the structure may be half there.
void followReferencesOfRenamed(VorHierarchy& root);
/// An export has written it. Nodes that were not read may lead there.
void noteNewFile(const Jt::SharedPtr<JtStorageLocation>& place);
/// Which files lead where, of all assemblies that were not read; until the last of these is. Each is opened
/// once, however many nodes change.
FileLinks& linksOfUnread();

} // namespace quill
