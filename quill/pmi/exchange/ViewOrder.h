#pragma once

class _VorPMIDataManager;
class _VorPMIModelViewListImpl;

namespace quill::pmi {

/// How many of the node's model views a list holds, by itself or through its view sets. Files have only lists
/// that cover all.
int numViewsCovered(const _VorPMIModelViewListImpl& list, const _VorPMIDataManager& manager);

} // namespace quill::pmi
