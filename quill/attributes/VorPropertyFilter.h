#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

/// Decides which properties of nodes are written: all but the visible ones with the listed keys, or only
/// those; then hidden ones and lasting ids stay out, too. Properties of materials, mass, CAD source and the
/// like are always written. There is one filter; VorEntityFactory::createPropertyFilter hands it out. The
/// keys of a configuration join it only while an exporter writes to which that was applied. If they have the
/// other direction, what either holds back stays out.
class QUILL_API VorPropertyFilter : public VorRefCounted {
    VOR_CLASS(VorPropertyFilter, VorPROPERTYFILTER)
    VorPropertyFilter(const VorPropertyFilter&) = delete;

    int addFilter(const VorString& key); ///< stored with "::" behind it, as visible properties are looked up
    int removeFilter(int index);
    int findKey(const VorString& key) const; ///< -1 when there is none
    int isFiltered(const VorString& key) const;
    int setFilterDirection(int exclude); ///< 0: only the listed keys are written
    int getFilterDirection(int& exclude) const;
    int numFilters() const;
    VorString filterKey(int index) const;

    /// 1 when both list the same keys in the same order.
    int operator==(const VorPropertyFilter& otherFilter) const;
    int operator!=(const VorPropertyFilter& otherFilter) const { return !(*this == otherFilter); }
};
