#pragma once

#include <quill/config/VorConfigData.h>

class VorEntityList;

/// Properties that every exported part, assembly or node gets. In a file each takes two lines of the item:
/// its key and its value. All configurations share them; they go with the last configuration.
class QUILL_API VorConfigAddPropToData : public VorConfigData {
  public:
    enum Target : int { VorPARTS, VorASSEMBLIES, VorALL_NODES };

    explicit VorConfigAddPropToData(Target target);

    int write(std::ostream& outStream) override;
    int read(VorParser* parser) override;

    static VorEntityList& prtConfigPropList(); ///< of parts
    static VorEntityList& asmConfigPropList(); ///< of assemblies; both hold what all nodes get
    static void fini();

  protected:
    ~VorConfigAddPropToData() override;

  private:
    Target _target;
};
