/*
 * Pairs an importer's load option with a level number so that both travel as one configuration
 * value; a freshly made object asks for all levels.
 */
#pragma once

#include <quill/config/VorConfigData.h>
#include <quill/import/VorCADImporter.h>

/// Which levels of detail an import reads.
class QUILL_API VorConfigLoadLODControlData : public VorConfigData {
  public:
    struct Levels {
        VorCADImporter::ShapeLoadOption option = VorCADImporter::VorALL_LODS;
        int lod = 0; ///< counts only with VorLOD_BY_INDEX
    };

    VorConfigLoadLODControlData() = default;

    int write(std::ostream& outStream) override;
    int read(VorParser* parser) override;

    Levels getValue() const { return _value; }
    // Option and level are replaced together, so a number from an earlier choice never lingers.
    void setValue(const Levels& val) { _value = val; }

  protected:
    ~VorConfigLoadLODControlData() override = default;

  private:
    Levels _value;
};
