#pragma once

#include <quill/config/VorConfigData.h>
#include <quill/import/VorCADImporter.h>

/// Which levels of detail an import reads.
class QUILL_API VorConfigLoadLODControlData : public VorConfigData {
  public:
    VorConfigLoadLODControlData() = default;

    int write(std::ostream& outStream) override;
    int read(VorParser* parser) override;

    VorCADImporter::ShapeLoadOption getOption() const;
    int getLOD() const; ///< counts only with VorLOD_BY_INDEX
    void setValue(VorCADImporter::ShapeLoadOption option, int lod);

  protected:
    ~VorConfigLoadLODControlData() override = default;

  private:
    VorCADImporter::ShapeLoadOption _option = VorCADImporter::VorALL_LODS;
    int _lod = 0;
};
