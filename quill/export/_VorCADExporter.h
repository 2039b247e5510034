/*
 * Declares the exporter that holds all settings for writing JT files, grouped by the source file
 * that defines the methods. Hosts change the settings through the overridden methods, which mostly
 * check their input and return 1 or 0. The export code reads them through const accessors or, as a
 * friend, directly. The settings live in a few members, one for each concern, and stay in place
 * between exports.
 */
#pragma once

#include <quill/attributes/properties/_VorPropertyFilter.h>
#include <quill/core/VorClientData.h>
#include <quill/core/containers/_VorEntityList.h>
#include <quill/export/ExportOptions.h>
#include <quill/export/LodParameters.h>
#include <quill/export/OutputNames.h>
#include <quill/export/VorCADExporter.h>
#include <quill/export/files/InfoSegment.h>
#include <quill/export/levels/LodOptimiser.h>
#include <quill/export/precise/XTForExport.h>
#include <quill/tarn/base/SharedPtr.h>

#include <optional>

// Declared only, as the callback type below needs no more than pointers to them.
class JtBrep;
class JtXTBrep;

namespace Jt {
class MemoryByteStream;
}
namespace quill {
class ExportRun;
class FileExport;
class PreciseJob;
} // namespace quill

/// Holds how to write; each run lives in a quill::ExportRun of its own.
class _VorCADExporter : public VorCADExporter {
  public:
    using XTBrepCheckCB = int (*)(JtBrep* brep, JtXTBrep* xtBrep, VorClientData* data);

    _VorCADExporter();
    ~_VorCADExporter() override;

    // VorCADExporterOptions.cpp

    int setExportOption(Options option) override;
    int getExportOption(OptionsMask mask, Options& option) override;
    int testOption(Options option) override;
    // These three read one group each and leave an entry in the journal, unlike options() below.
    Options brepSaveOption();
    Options chordalOption();
    Options fileFormat();

    // Gives the live settings and not a snapshot, so a later setExportOption shows through the
    // reference. Nothing is journalled.
    const quill::ExportOptions& options() const { return _options; }
    int setAutoXTBrepQACallback(XTBrepCheckCB callback, VorClientData* data); ///< 0 without a callback

    // VorCADExporterLods.cpp

    int setNumLOD(int size) override;
    int getNumLOD() override;
    int getLODParams(VorEntityPtr<VorEntityList>& tessParamsList) override;
    // On success tessParams points to a new object; one that is passed in is not filled.
    int getLODParams(int lodIndex, VorTessParams*& tessParams) override;
    // The length of the list also becomes the number of levels.
    int setLODParams(VorEntityList* tessParamsList) override;
    int setLODParams(int lodIndex, VorTessParams* tessParams) override;
    int setSeamSewingTol(float tol) override;
    void setAdvancedCompressionLevel(float level) override;
    void getAdvancedCompressionLevel(float& level) override;
    // Takes 0.001 to 0.1 and returns 0 for anything else.
    int setULPPrecision(float precision) override;
    int getULPPrecision(float& precision) override;

    const quill::LodParameters& lods() const { return _lods; }
    // The same number as getNumLOD gives, but without a journal entry and usable on a const
    // exporter.
    int getNumLODs() const { return _lods.count; }
    float getSeamSewingTol() const { return _lods.seamSewingTolerance; }
    Options determineChordalType(int lodIndex) const; ///< relative or absolute, as the level says if it may
    bool simplifies() const;                          ///< coarser levels, as the host has asked

    // VorCADExporterNames.cpp

    void addCleanseMacro(const VorString& find, const VorString& replace) override;
    int setExportPath(const VorString& path) override;
    // Takes several directories in one text, separated by "*".
    int setCommonPartsPath(const VorString& path) override;
    int getCommonPartsPath(VorString& path) override;

    const quill::OutputPaths& paths() const { return _paths; }

    // InfoSegment.cpp

    int addInfoSegmentPropTranslator(const VorString& name, const VorString& version) override;
    int addInfoSegmentProp(VorProperty* prop) override;
    int _addInfoSegmentProp(const VorString& key, const VorString& value, const char* caller);
    const quill::InfoTexts& infoTexts() const { return _infoTexts; }

    /// Properties that every part or assembly has in the files, though not in the model. 0 for an empty list.
    int cpPrtConfigPropList(const _VorEntityList& list);
    int cpAsmConfigPropList(const _VorEntityList& list);
    // Whatever the list held before is dropped, here and in the assembly form.
    void getPrtConfigPropList(_VorEntityList& out) const { copy(_partProperties, out); }
    void getAsmConfigPropList(_VorEntityList& out) const { copy(_assemblyProperties, out); }

    /// What is added to the filter of the process while this exporter writes
    _VorPropertyFilter::Addition filter;
    bool hasCleanseString = false; ///< from its settings

    // VorCADExporter.cpp

    int exportJt(VorHierarchy* root, unsigned char*& buffer, int& length, VorEntityList*& faults) override;
    int exportJt(VorHierarchy* root, unsigned char*& buffer, int& length) override;
    int exportJt(VorHierarchy* root, VorEntityList*& faults) override;
    int exportJt(VorHierarchy* root) override;

  private:
    // These classes can use the private members directly, so a change to the meaning of a member
    // below may reach them too.
    friend class quill::ExportRun;
    friend class quill::FileExport;
    friend class quill::PreciseJob;

    // The target is cleared before the source is read, so the two must be different lists; a list
    // copied onto itself would end up empty.
    template <class From, class To> static void copy(const From& from, To& to) {
        to.clear();
        to.append(from.begin(), from.size());
    }
    int exportTree(VorHierarchy* root, Jt::SharedPtr<Jt::MemoryByteStream>* bytes, VorEntityList* faults);
    int exportToBuffer(VorHierarchy* root, unsigned char*& buffer, int& length, VorEntityList* faults);

    // PreciseJob.cpp
    Response _processPreciseGeom(VorPart& part, std::optional<quill::XTForExport>& xt, VorEntityList* faults);

    // Holds one choice for each option group, so two options of the same group can't both be on.
    quill::ExportOptions _options;
    // Only the first count entries of its levels are in use.
    quill::LodParameters _lods;
    quill::OutputPaths _paths;
    quill::InfoTexts _infoTexts;
    quill::Entities _partProperties, _assemblyProperties;
    KivGESimpLODOptimizer _lodOptimiser;
    // Null until setAutoXTBrepQACallback has been given a callback; the data below is replaced
    // together with it.
    XTBrepCheckCB _xtBrepCheck = nullptr;
    VorEntityPtr<VorClientData> _xtBrepCheckData;
};
