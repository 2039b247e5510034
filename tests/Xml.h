#pragma once

#include <expat.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>

/// Whether an XML parser takes the text as a whole document.
inline testing::AssertionResult isXml(const std::string& text) {
    const std::unique_ptr<XML_ParserStruct, decltype(&XML_ParserFree)> parser(
        XML_ParserCreateNS(nullptr, ' '), XML_ParserFree);
    if (XML_Parse(parser.get(), text.data(), int(text.size()), 1) == XML_STATUS_OK)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << XML_ErrorString(XML_GetErrorCode(parser.get()));
}
