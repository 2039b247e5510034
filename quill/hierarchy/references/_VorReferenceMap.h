#pragma once

#include <quill/hierarchy/VorReferenceMap.h>
#include <quill/tarn/base/text/JtString.h>

#include <unordered_map>

class _VorReferenceMap : public VorReferenceMap {
  public:
    int find(const VorString& key, VorHierarchy*& node) const override;
    int add(const VorString& key, VorHierarchy* node) override;

  private:
    std::unordered_map<JtString, VorHierarchy*> _nodes;
};
