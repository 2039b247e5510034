/*
 * Creates the configuration and parser objects that hosts ask the factory for. Each creator,
 * itself or through createItem, opens a Call under its own name, notes its arguments there if the
 * call wants them, and answers through created. Items and groups with an empty token are refused
 * before anything is allocated. The parser creators check nothing and pass on what they get.
 */
#include <quill/config/VorConfigBoolData.h>
#include <quill/config/VorConfigFPData.h>
#include <quill/config/VorConfigIntData.h>
#include <quill/config/VorConfigStringData.h>
#include <quill/config/tree/_VorConfig.h>
#include <quill/core/Creating.h>

using namespace quill;

namespace {

// The creator's name goes into the message, so createConfigItem reports
// "VorEntityFactory::createConfigItem() found NULL token parameter". An empty string counts as
// NULL here. T only sets the pointer type of the answer.
template <class T> T* refuseToken(Call& call, const char* creator, const char* token) {
    quill::post(VorInfo::VorWARN, "VorEntityFactory::", creator, "() found NULL ", token, " parameter\n");
    return refused<T>(call, VorInfo::VorWARN, "create failed...\n");
}

// An item with a value of the given kind
template <class Data, class Held, class Value>
VorConfigItem* createItem(const char* creator, const VorString& theToken, const Value& theInitialValue,
                          int writeByDefault) {
    Call call(VorEntityFactory::className, creator);
    if (call) {
        call.in("theToken", theToken);
        // Notes the value as the host gave it, before it is converted to Held.
        call.in("theInitialValue", theInitialValue);
        call.in("writeByDefault", writeByDefault);
    }
    // Stands before the allocation, so a refusal leaves no value object behind.
    if (theToken.isEmpty()) return refuseToken<VorConfigItem>(call, creator, "token");
    auto* data = new Data;
    // Held is the type that the value is reduced to: for a bool item an initial 5 becomes true and
    // is stored as 1, while an int item keeps the 5.
    data->setValue(Held(theInitialValue));
    // The value is set before the item gets it, so the item never holds one that is half made.
    // Only 1 turns writeByDefault on; 2 or -1 count as off.
    return created<VorConfigItem>(call, new _VorConfigItem(theToken, data, writeByDefault == 1));
}

} // namespace

VorConfig* VorEntityFactory::createConfig() {
    Call call(className, "createConfig");
    return created<VorConfig>(call, new _VorConfig);
}

VorConfigGroup* VorEntityFactory::createConfigGroup(const VorString& theBeginToken,
                                                    const VorString& theEndToken, int writeByDefault) {
    Call call(className, "createConfigGroup");
    if (call) {
        call.in("theBeginToken", theBeginToken);
        call.in("theEndToken", theEndToken);
        call.in("writeByDefault", writeByDefault);
    }
    // The begin token is checked first, so when both are empty only that one is reported.
    if (theBeginToken.isEmpty()) return refuseToken<VorConfigGroup>(call, "createConfigGroup", "begin token");
    if (theEndToken.isEmpty()) return refuseToken<VorConfigGroup>(call, "createConfigGroup", "end token");
    return created<VorConfigGroup>(call,
                                   new _VorConfigGroup(theBeginToken, theEndToken, writeByDefault == 1));
}

VorConfigItem* VorEntityFactory::createConfigItem(const VorString& theToken, int writeByDefault) {
    Call call(className, "createConfigItem");
    if (call) {
        call.in("theToken", theToken);
        call.in("writeByDefault", writeByDefault);
    }
    if (theToken.isEmpty()) return refuseToken<VorConfigItem>(call, "createConfigItem", "token");
    // The item starts without a value object; a host gives it one with setData. The creators for a
    // certain kind of value go through createItem instead.
    return created<VorConfigItem>(call, new _VorConfigItem(theToken, nullptr, writeByDefault == 1));
}

VorConfigItem* VorEntityFactory::createBoolConfigItem(const VorString& theToken, int theInitialValue,
                                                      int writeByDefault) {
    // The host's int is narrowed to bool on the way, so any initial value but 0 gives 1.
    return createItem<VorConfigBoolData, bool>("createBoolConfigItem", theToken, theInitialValue,
                                               writeByDefault);
}

VorConfigItem* VorEntityFactory::createIntConfigItem(const VorString& theToken, int theInitialValue,
                                                     int writeByDefault) {
    return createItem<VorConfigIntData, int>("createIntConfigItem", theToken, theInitialValue,
                                             writeByDefault);
}

VorConfigItem* VorEntityFactory::createFPConfigItem(const VorString& theToken, double theInitialValue,
                                                    int writeByDefault) {
    return createItem<VorConfigFPData, double>("createFPConfigItem", theToken, theInitialValue,
                                               writeByDefault);
}

VorConfigItem* VorEntityFactory::createStringConfigItem(const VorString& theToken,
                                                        const VorString& theInitialValue,
                                                        int writeByDefault) {
    // Held and the host's type are both VorString here, so the conversion in createItem merely
    // makes a copy of the string.
    return createItem<VorConfigStringData, VorString>("createStringConfigItem", theToken, theInitialValue,
                                                      writeByDefault);
}

VorParser* VorEntityFactory::createParser() {
    Call call(className, "createParser");
    return created<VorParser>(call, new _VorParser);
}

VorParserAction* VorEntityFactory::createParserAction(const VorString& regExprMatch,
                                                      VorParser::ParserControl (*actionCB)(VorParser*)) {
    Call call(className, "createParserAction");
    if (call) {
        call.in("regExprMatch", regExprMatch);
        call.in("actionCB", actionCB);
    }
    // Neither the expression nor the callback is checked here, so an empty or null one reaches the
    // action as it is.
    return created<VorParserAction>(call, new _VorParserAction(regExprMatch, actionCB));
}

VorParserContext*
VorEntityFactory::createParserContext(const VorString& beginRegExpr, const VorString& endRegExpr,
                                      VorParser::ParserControl (*beginContextCB)(VorParser*),
                                      VorParser::ParserControl (*endContextCB)(VorParser*)) {
    Call call(className, "createParserContext");
    if (call) {
        call.in("beginRegExpr", beginRegExpr);
        call.in("endRegExpr", endRegExpr);
        call.in("beginContextCB", beginContextCB);
        call.in("endContextCB", endContextCB);
    }
    // Begin and end go in pairs, expressions first and then callbacks. Both callbacks have the
    // same type, so swapping them would still compile.
    return created<VorParserContext>(
        call, new _VorParserContext(beginRegExpr, endRegExpr, beginContextCB, endContextCB));
}
