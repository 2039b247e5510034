/*
 * Sends one text both to the posted warnings and to a caller's fault list, and puts together the
 * id numbers that such texts contain.
 */
#include <quill/cae/model/Reports.h>

namespace quill {

void report(VorEntityList* faults, const CaeReport& kind, const std::string& text,
            const FaultContext& context, VorEntity* first, VorEntity* second) {
    post(VorInfo::VorWARN, kind.heading, lineEnd, text, lineEnd);
    addFault(faults, {kind.code, VorFault::VorWARNING_SEVERITY, VorFault::VorCAE_CATEGORY}, text.c_str(),
             first, context, second);
}

// Element 7 and node 9 with the texts "E", " N" and "" give "E7 N9". A key with neither number
// gives an empty string.
std::string numbersOf(CaeKey key, const char* beforeElement, const char* beforeNode, const char* after) {
    std::string text;
    if (key.hasElement()) text += beforeElement + std::to_string(key.element) + after;
    if (key.hasNode()) text += beforeNode + std::to_string(key.node) + after;
    return text;
}

} // namespace quill
