#pragma once

#include "Describe.h"

#include <Folder.h>
#include <Library.h>

#include <map>
#include <sstream>

/// The base before RoadTest of what works on XT bodies: the kernel is there first and goes last.
struct WithKernel {
    WithKernel() { VorEntityFactory::init(VorEntityFactory::VorMARBEL_ON); }
    ~WithKernel() { VorEntityFactory::fini(); }
};

/// A host that writes models into a directory of its own and reads them back.
class RoadTest : public LibraryTest {
  protected:
    using X = VorCADExporter;
    using I = VorCADImporter;
    using Codes = std::vector<VorFault::FaultCode>;

    RoadTest() {
        // As it stands: no shape is changed, no level is added, and all are read.
        exporter->setExportOption(X::VorRETRISTRIP_OFF);
        exporter->setExportOption(X::VorPART_SIMPLIFY_OFF);
        importer->setShapeLoadOption(I::VorALL_LODS, 0);
        // The one thing that tells two files of one model apart
        VorEntityFactory::createPropertyFilter()->addFilter("Translation Date");
    }
    ~RoadTest() override {
        exporter.reset();
        importer.reset();
    }

    int write(VorHierarchy* root, const std::string& below = "out") {
        exporter->setExportPath((directory / below).c_str());
        VorEntityList* faults = nullptr;
        const int written = exporter->exportJt(root, faults);
        keepCodes(faults);
        return written;
    }
    VorEntityPtr<VorHierarchy> read(const std::string& file) {
        VorEntityList* faults = nullptr;
        VorEntityPtr<VorHierarchy> root = importer->import((directory / file).c_str(), faults);
        keepCodes(faults);
        return root;
    }

    using Files = std::map<std::string, std::string>;
    /// The bytes of all files below a directory, by their names
    Files files(const std::string& below = "out") const {
        Files found;
        for (const auto& entry : fs::recursive_directory_iterator(directory / below))
            if (entry.is_regular_file())
                found[fs::relative(entry.path(), directory / below)] = contents(entry.path());
        return found;
    }
    std::vector<std::string> fileNames(const std::string& below = "out") const {
        std::vector<std::string> names;
        for (const auto& [name, bytes] : files(below)) names.push_back(name);
        return names;
    }

    const Folder folder;
    const fs::path directory = folder.path();
    VorEntityPtr<VorCADExporter> exporter = VorEntityFactory::createCADExporter();
    VorEntityPtr<VorCADImporter> importer = VorEntityFactory::createCADImporter();
    Codes codes; // of the last call's faults
    std::string messages;

  private:
    void keepCodes(VorEntityList* faults) {
        const VorEntityPtr<VorEntityList> list = faults;
        codes.clear();
        messages.clear();
        for (int i = 0; i < list->length(); ++i) {
            const auto& fault = *static_cast<VorFault*>((*list)[i]);
            codes.push_back(fault.getCode());
            messages += (std::ostringstream() << fault.getMessage() << "\n").str();
        }
    }
};
