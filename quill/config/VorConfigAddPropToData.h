#pragma once

#include <quill/config/VorConfigData.h>
#include <quill/core/VorEntityList.h>
#include <quill/core/VorEntityPtr.h>

/// Properties that every exported part, assembly or node gets. In a file each takes two lines of the item:
/// its key and its value.
class QUILL_API VorConfigAddPropToData : public VorConfigData {
  public:
    enum Target : int { VorPARTS, VorASSEMBLIES, VorALL_NODES };

    explicit VorConfigAddPropToData(Target target);

    int write(std::ostream& outStream) override;
    int read(VorParser* parser) override;

    VorEntityList& properties() const { return *_properties; }

  private:
    Target _target;
    VorEntityPtr<VorEntityList> _properties;
};
