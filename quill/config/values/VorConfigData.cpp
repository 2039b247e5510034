/*
 * Stores, reads and writes the plain values of a configuration: switches, whole and real numbers,
 * and texts. Getters and setters wrap the access in a Call, which is told the argument and the
 * result. Reading goes through ReadCall::value, which takes the equals sign and then lets a lambda
 * parse the rest. The lambdas change the stored value only after a successful parse, so a failed
 * read keeps the former one. Writing puts out the value alone, without its name or a line end.
 */
#include <quill/config/VorConfigBoolData.h>
#include <quill/config/VorConfigFPData.h>
#include <quill/config/VorConfigIntData.h>
#include <quill/config/VorConfigStringData.h>
#include <quill/config/values/ValueCalls.h>
#include <quill/core/text/VorStringImpl.h>

#include <cmath>
#include <limits>
#include <ostream>

using namespace quill;

// Values that say just what they are: switches, numbers and texts.

namespace {

template <class T> T tell(const VorConfigData* value, const char* owner, T stored) {
    Call call(value, owner, "getValue");
    return call.result(stored);
}

template <class T> void store(const VorConfigData* value, const char* owner, const T& given, T& stored) {
    Call call(value, owner, "setValue");
    if (call) call.in("val", given);
    stored = given;
}

} // namespace

VorConfigData::~VorConfigData() = default;

// A value that overrides neither of these writes nothing and takes nothing from the parser, but
// still reports success.
int VorConfigData::write(std::ostream& outStream) { return WriteCall(this, className, outStream).status(1); }
int VorConfigData::read(VorParser* parser) { return ReadCall(this, className, parser).status(1); }

int VorConfigData::getInConfigFile() const {
    Call call(this, className, "getInConfigFile");
    return call.result(_inConfigFile);
}
void VorConfigData::setInConfigFile(int val) {
    Call call(this, className, "setInConfigFile");
    if (call) call.in("val", val);
    _inConfigFile = val;
}

int VorConfigBoolData::getValue() const { return tell(this, className, _value); }
void VorConfigBoolData::setValue(int val) { store(this, className, val, _value); }

int VorConfigBoolData::write(std::ostream& outStream) {
    WriteCall call(this, className, outStream);
    outStream << (_value ? "true" : "false");
    return call.status(1);
}

int VorConfigBoolData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    return call.status(call.value("VorConfigBoolData::read", [this](_VorParser& file) {
        std::string word;
        if (!file.readWord(word)) return false;
        if (word == "true" || word == "TRUE")
            _value = 1;
        else if (word == "false" || word == "FALSE")
            _value = 0;
        else
            post(VorInfo::VorWARN, "VorConfigBoolData::read the value is not true/false\n");
        // An unknown word, which "True" is too, leaves the old value and still counts as read.
        // With false here, value would post a second warning.
        return true;
    }));
}

int VorConfigIntData::getValue() const { return tell(this, className, _value); }
void VorConfigIntData::setValue(int val) { store(this, className, val, _value); }

int VorConfigIntData::write(std::ostream& outStream) {
    WriteCall call(this, className, outStream);
    outStream << _value;
    return call.status(1);
}

int VorConfigIntData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    return call.status(call.value("VorConfigIntData::read", [this](_VorParser& file) {
        // Parsed into a local first, so that _value is untouched when the word holds no number.
        int number = 0;
        if (!file.readNumberInWord(number)) return false;
        _value = number;
        return true;
    }));
}

double VorConfigFPData::getValue() const { return tell(this, className, _value); }
void VorConfigFPData::setValue(double val) { store(this, className, val, _value); }

int VorConfigFPData::write(std::ostream& outStream) {
    WriteCall call(this, className, outStream);
    using Int = std::numeric_limits<int>;
    // The stream belongs to the caller, so its format is saved here and put back after the number.
    const auto flags = outStream.flags();
    const auto precision = outStream.precision();
    outStream.unsetf(std::ios_base::floatfield);
    // Whole numbers within the range of int get one decimal: 5 is written as 5.0 and 100000000 as
    // 100000000.0 instead of with an exponent. Everything else, NaN included since it fails the
    // comparisons, uses the general format with the precision the stream came with.
    if (_value >= Int::min() && _value <= Int::max() && _value == std::trunc(_value)) {
        outStream.setf(std::ios_base::fixed, std::ios_base::floatfield);
        outStream.precision(1);
    }
    outStream << _value + 0.0; // which has no sign when it is zero
    outStream.flags(flags);
    outStream.precision(precision);
    return call.status(1);
}

int VorConfigFPData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    return call.status(call.value("VorConfigFPData::read", [this](_VorParser& file) {
        float number = 0;
        if (!file.readNumberInWord(number)) return false;
        _value = number;
        return true;
    }));
}

const VorString& VorConfigStringData::getValue() const {
    Call call(this, className, "getValue");
    // This does not go through tell, which returns a copy; a reference to that would dangle once
    // the function is left.
    return call.result<const VorString&>(_value);
}
void VorConfigStringData::setValue(const VorString& val) { store(this, className, val, _value); }

int VorConfigStringData::write(std::ostream& outStream) {
    WriteCall call(this, className, outStream);
    const std::string text = utf8(_value);
    // Checked before any output, so a refused text leaves the stream as it was.
    if (text.find('"') != std::string::npos) {
        post(VorInfo::VorERROR, "VorConfigStringData::write a text can not hold double quotes: ", text, "\n");
        return call.status(0);
    }
    outStream << '"' << text << '"';
    return call.status(1);
}

int VorConfigStringData::read(VorParser* parser) {
    ReadCall call(this, className, parser);
    return call.status(call.value("VorConfigStringData::read", [this](_VorParser& file) {
        std::string text;
        JtString value;
        // The text must be both readable and valid UTF-8 before it replaces the old one.
        if (!file.readQuoted(text) || !value.setUtf8(text)) return false;
        _value = toVorString(value);
        return true;
    }));
}
