#pragma once

#include <quill/config/VorConfigData.h>
#include <quill/config/VorConfigItem.h>
#include <quill/config/parser/_VorParserAction.h>

namespace quill {
struct Initial;
struct Setting;
} // namespace quill

class _VorConfigItem : public VorConfigItem {
  public:
    _VorConfigItem(const VorString& token, VorConfigData* data, bool write);
    explicit _VorConfigItem(const quill::Setting& setting); ///< with its default, and with what applies it
    ~_VorConfigItem() override;

    int setToken(const VorString& theToken) override;
    int getTokenSize(int& bufferSize) override;
    int getToken(VorString& theTokenBuffer) override;
    int setUpdateCallback(UpdateCB theCallback) override;
    int setData(VorConfigData* theData) override;
    int getData(VorConfigData*& theData) override;

    const VorString& token() const { return _token; }
    VorConfigData* data() const { return _data; }
    _VorParserAction* action() const { return _action; }

    bool isWritten() const { return _written; } ///< by a save
    void setWritten(bool written) { _written = written; }
    bool isChanged() const; ///< and so written, though a new configuration doesn't, or the next load lacks it

    int _write(std::ostream& out, int depth) const;
    int _update(VorCADExporter* exporter, VorCADImporter* importer) const; ///< 1 to go on

  private:
    static VorParser::ParserControl read(VorParser* parser);

    VorString _token;
    VorEntityPtr<VorConfigData> _data;
    VorEntityPtr<_VorParserAction> _action;
    const quill::Setting* _setting = nullptr;
    const quill::Initial* _initial = nullptr; // of an item that a new configuration doesn't write
    UpdateCB _callback = nullptr;
    bool _written;
};
