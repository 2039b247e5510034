/*
 * Declares the configuration as a whole, which is loaded, saved and applied through one parser and
 * a list of format groups, with one format number as its current choice.
 */
#pragma once

#include <quill/config/VorConfig.h>
#include <quill/config/parser/_VorParser.h>
#include <quill/config/tree/_VorConfigGroup.h>

class _VorConfig : public VorConfig {
  public:
    _VorConfig();

    int load(VorCADExporter* theExporter) override;
    int load(VorCADImporter* theImporter) override;
    int load(const VorString& theFile) override;
    int save(const VorString& theFile, int format) override;
    int apply(VorCADExporter* theExporter) override;
    int apply(VorCADImporter* theImporter) override;
    int setPreApplyCallback(ApplyCB theCallback) override;
    int setPostApplyCallback(ApplyCB theCallback) override;
    int numFormats() override;
    VorConfigGroup* formatGroup(int index) override;
    int setFormat(int format) override;
    int getFormat(int& format) override;

  private:
    _VorConfigGroup* findGroup(const char* token) const;
    // Serves exporter and importer with one signature, while the public overloads each take just
    // one of the two.
    int apply(VorCADExporter* exporter, VorCADImporter* importer, const char* heading, const char* token,
              const char* name);

    VorEntityPtr<_VorParser> _parser;
    _VorEntityList _formats; // in the order of their contexts
    // Both are null until their setters are called, so they need a test before use.
    ApplyCB _beforeApply = nullptr, _afterApply = nullptr;
    int _format = 0;
};
