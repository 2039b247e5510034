#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/core/VorString.h>

class VorHierarchy;

/// Tells in advance which node carries an identifier, so that references are resolved without a search. It
/// holds no references on the nodes.
class QUILL_API VorReferenceMap : public VorRefCounted {
    VOR_CLASS(VorReferenceMap, VorREFERENCEMAP)

    virtual int find(const VorString& key, VorHierarchy*& node) const = 0;
    virtual int add(const VorString& key, VorHierarchy* node) = 0; ///< the first node of a key stays
};
