#pragma once

#include <quill/config/VorConfigData.h>
#include <quill/config/parser/_VorParser.h>
#include <quill/core/Message.h>
#include <quill/journal/Call.h>

// What all values do alike when they are read and written.

namespace quill {

class WriteCall : public Call {
  public:
    WriteCall(const VorConfigData* value, const char* owner, std::ostream& outStream)
        : Call(value, owner, "write") {
        if (*this) in("outStream", static_cast<void*>(&outStream));
    }
};

class ReadCall : public Call {
  public:
    ReadCall(const VorConfigData* value, const char* owner, VorParser* parser)
        : Call(value, owner, "read"), _parser(static_cast<_VorParser*>(parser)) {
        if (*this) in("parser", parser);
    }

    /// Takes the next word. Without one it posts these texts and answers false.
    template <class... Text> bool word(std::string& word, const Text&... missing) {
        if (_parser && _parser->readWord(word)) return true;
        post(VorInfo::VorWARN, missing...);
        return false;
    }
    /// Takes the equals sign, for which any word does.
    template <class... Text> bool sign(const Text&... missing) {
        std::string any;
        return word(any, missing...);
    }
    void skipLine() {
        std::string line;
        if (_parser) _parser->readLine(line);
    }
    _VorParser& file() const { return *_parser; } ///< there once the sign was taken

    /// Takes the sign and lets `take` read what stands behind it. Posts it when there is nothing fit.
    template <class Take> bool value(const char* method, Take&& take) {
        if (sign(method, " missing '=' sign\n") && take(file())) return true;
        post(VorInfo::VorWARN, method, " parsing not successfully\n");
        return false;
    }

  private:
    _VorParser* _parser;
};

} // namespace quill
