#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

class VorCrosshatchGroup;
class _VorCrosshatchPattern;

/// How a cut face is hatched: a name and groups of lines. Nodes, materials and sections take a pattern once
/// it has lines.
class QUILL_API VorCrosshatchPattern : public VorRefCounted {
    VOR_CLASS_TYPE(VorCrosshatchPattern, VorCROSSHATCHPATTERN)

    VorCrosshatchPattern(const VorCrosshatchPattern& other); ///< with groups of its own
    VorCrosshatchPattern& operator=(const VorCrosshatchPattern&) { return *this; }

    int getName(VorString& name) const;
    int numGroups() const;
    int addGroup(VorCrosshatchGroup*& group); ///< a new one, which the pattern keeps
    int getGroup(int index, VorCrosshatchGroup*& group) const;

    _VorCrosshatchPattern* impl() const { return _impl; }

  protected:
    VorCrosshatchPattern();
    explicit VorCrosshatchPattern(const VorString& name);
    ~VorCrosshatchPattern() override;
    friend class _VorCrosshatchPattern;

  private:
    _VorCrosshatchPattern* _impl;
};
