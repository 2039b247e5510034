#include <quill/config/tree/_VorConfigItem.h>

#include <quill/config/ServedObject.h>
#include <quill/config/settings/Settings.h>
#include <quill/core/Message.h>
#include <quill/core/text/Margin.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

#include <ostream>
#include <unordered_map>

using namespace quill;

// Never destroyed: a host's own static items may go later.
static auto& itemsByToken() {
    static auto* const items = new std::unordered_map<JtString, std::unordered_set<_VorConfigItem*>>;
    return *items;
}

const std::unordered_set<_VorConfigItem*>& _VorConfigItem::called(const JtString& token) {
    static const std::unordered_set<_VorConfigItem*> none;
    const auto known = itemsByToken().find(token);
    return known == itemsByToken().end() ? none : known->second;
}

void _VorConfigItem::enter() { itemsByToken()[core(_token)].insert(this); }
void _VorConfigItem::leave() {
    const auto known = itemsByToken().find(core(_token));
    known->second.erase(this);
    if (known->second.empty()) itemsByToken().erase(known);
}

_VorConfigItem::_VorConfigItem(const VorString& token, VorConfigData* data, bool write)
    : _token(token), _data(data), _action(new _VorParserAction(token, read)), _written(write) {
    _action->_setClientData(new ServedObject(this));
    enter();
}
_VorConfigItem::_VorConfigItem(const Setting& setting)
    : _VorConfigItem(setting.token, setting.initial.make(setting.initial), setting.written) {
    _setting = &setting;
}
_VorConfigItem::~_VorConfigItem() {
    leave();
    _action->_setClientData(nullptr);
}

/// Called where the token stands in a file.
VorParser::ParserControl _VorConfigItem::read(VorParser* parser) {
    const auto item = servedObject<_VorConfigItem, _VorParserAction>(parser);
    if (const VorEntityPtr<VorConfigData> data = item ? item->_data : nullptr) {
        data->setInConfigFile(1);
        if (data->read(parser) == 1) item->_written = true;
    }
    return VorParser::VorPARSER_CONTINUE;
}

int _VorConfigItem::setToken(const VorString& theToken) {
    Call call(this, className, "setToken");
    if (call) call.in("theToken", theToken);
    if (theToken.isEmpty()) return call.status(0);
    leave();
    _token = theToken;
    enter();
    ++numRenamed;
    return call.status(_action->setRegExpr(theToken));
}

int _VorConfigItem::getTokenSize(int& bufferSize) {
    Call call(this, className, "getTokenSize");
    if (call) call.out("bufferSize", bufferSize);
    bufferSize = 4 * _token.length() + 1;
    return call.result(0);
}

int _VorConfigItem::getToken(VorString& theTokenBuffer) {
    Call call(this, className, "getToken");
    if (call) call.out("theTokenBuffer", theTokenBuffer);
    theTokenBuffer = _token;
    return call.status(1);
}

int _VorConfigItem::setUpdateCallback(UpdateCB theCallback) {
    Call call(this, className, "setUpdateCallback");
    if (call) call.in("theCallback", theCallback);
    _callback = theCallback;
    _setting = nullptr;
    return call.status(1);
}

int _VorConfigItem::setData(VorConfigData* theData) {
    Call call(this, className, "setData");
    if (call) call.in("theData", theData);
    _data = theData;
    return call.status(1);
}

int _VorConfigItem::getData(VorConfigData*& theData) {
    Call call(this, className, "getData");
    if (call) call.out("theData", theData);
    theData = _data;
    return call.status(1);
}

int _VorConfigItem::_update(VorCADExporter* exporter, VorCADImporter* importer) const {
    if (_callback) return _callback(exporter, importer, _data);
    if (_setting && _setting->way.apply && _data) _setting->way.apply(*_setting, exporter, importer, *_data);
    return 1;
}

int _VorConfigItem::_write(std::ostream& out, int depth) const {
    if (!_written) return 1;
    out << quill::margin(depth, "\t") << _token;
    int ok = 1;
    if (_data) {
        out << " = ";
        ok = _data->write(out);
    } else {
        post(VorInfo::VorWARN, "VorConfig::save() no VorConfigData found for VorConfigItem\n",
             "skipping associated item...\n");
    }
    out << '\n';
    return ok;
}
