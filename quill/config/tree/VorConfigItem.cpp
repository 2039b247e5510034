/*
 * Ties a token to a value: the parser fills the value where the token stands in a file, saving
 * writes both as one line, and applying passes the value to a callback or to the setting the item
 * was made from. The parser action leads back to the item through its client data, and an index by
 * token serves the searches of the groups. Whether an item is saved depends on its mark, or else
 * on a comparison with its default.
 */
#include <quill/config/tree/_VorConfigItem.h>

#include <quill/config/ServedObject.h>
#include <quill/config/settings/Settings.h>
#include <quill/config/tree/ByToken.h>
#include <quill/core/Message.h>
#include <quill/core/text/Margin.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/journal/Call.h>

#include <sstream>

using namespace quill;

_VorConfigItem::_VorConfigItem(const VorString& token, VorConfigData* data, bool write)
    : _token(token), _data(data), _action(new _VorParserAction(token, read)), _written(write) {
    _action->_setClientData(new ServedObject(this));
    ByToken<_VorConfigItem>::enter(this, _token);
}
_VorConfigItem::_VorConfigItem(const Setting& setting)
    : _VorConfigItem(setting.token, setting.initial.make(setting.initial), setting.written) {
    _setting = &setting;
    // Kept only for items that aren't written by default, as the others need no comparison. Both
    // pointers lead into the setting, which must therefore outlive the item.
    if (!setting.written) _initial = &setting.initial;
}
_VorConfigItem::~_VorConfigItem() {
    ByToken<_VorConfigItem>::leave(this, _token);
    _action->_setClientData(nullptr);
}

/// Called where the token stands in a file.
VorParser::ParserControl _VorConfigItem::read(VorParser* parser) {
    const auto item = servedObject<_VorConfigItem, _VorParserAction>(parser);
    if (const VorEntityPtr<VorConfigData> data = item ? item->_data : nullptr) {
        // Set before reading, so the data knows that its token stood in the file even if read()
        // then fails. The mark for saving needs a successful read.
        data->setInConfigFile(1);
        if (data->read(parser) == 1) item->_written = true;
    }
    return VorParser::VorPARSER_CONTINUE;
}

int _VorConfigItem::setToken(const VorString& theToken) {
    Call call(this, className, "setToken");
    if (call) call.in("theToken", theToken);
    if (theToken.isEmpty()) return call.status(0);
    // Leaves the index under the old token before the change, as the index could not find the item
    // under the new one.
    ByToken<_VorConfigItem>::leave(this, _token);
    _token = theToken;
    ByToken<_VorConfigItem>::enter(this, _token);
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
    // From now on the callback alone applies the value. Null is accepted too, and then nothing
    // applies it.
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
    // The result of a setting isn't asked for, so only a callback can end the walk over the items.
    if (_setting && _setting->way.apply && _data) _setting->way.apply(*_setting, exporter, importer, *_data);
    return 1;
}

bool _VorConfigItem::isChanged() const {
    if (!_initial || !_data) return false;
    std::ostringstream first, now;
    // Compares the text of a fresh default with that of the present value, so any kind of data can
    // be compared by its write(). A value that is set but reads the same as the default counts as
    // unchanged.
    VorEntityPtr<VorConfigData>(_initial->make(*_initial))->write(first);
    _data->write(now);
    return now.str() != first.str();
}

int _VorConfigItem::_write(std::ostream& out, int depth) const {
    // An item left out gives 1 as well, or the group would stop before its other items.
    if (!_written && !isChanged()) return 1;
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
