#pragma once

#include <quill/config/VorConfigData.h>
#include <quill/config/VorConfigItem.h>
#include <quill/config/parser/_VorParserAction.h>
#include <quill/tarn/base/memory/Few.h>
#include <quill/tarn/base/text/JtString.h>

#include <unordered_set>

class _VorConfigGroup;
namespace quill {
struct Setting;
}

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

    static inline std::size_t numRenamed = 0; ///< of all items that got another token
    const VorString& token() const { return _token; }
    /// All that have it, in any configuration
    static const std::unordered_set<_VorConfigItem*>& called(const JtString& token);
    Jt::Few<_VorConfigGroup*>& holders() {
        return _holders;
    } ///< a group for each time that it holds the item
    VorConfigData* data() const { return _data; }
    VorParserAction* action() const { return _action; }

    bool isWritten() const { return _written; } ///< by a save
    void setWritten(bool written) { _written = written; }

    int _write(std::ostream& out, int depth) const;
    int _update(VorCADExporter* exporter, VorCADImporter* importer) const; ///< 1 to go on

  private:
    static VorParser::ParserControl read(VorParser* parser);

    void enter();
    void leave();

    VorString _token;
    Jt::Few<_VorConfigGroup*> _holders;
    VorEntityPtr<VorConfigData> _data;
    VorEntityPtr<_VorParserAction> _action;
    const quill::Setting* _setting = nullptr;
    UpdateCB _callback = nullptr;
    bool _written;
};
