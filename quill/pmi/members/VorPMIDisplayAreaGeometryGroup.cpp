/*
 * Reads and writes the geometry of a display area group, which callers see as two parallel arrays
 * of types and ids and the property table holds as one text. setGeometry sorts the ids into one
 * bucket per kind and writes each bucket after its word. getGeometry splits the text at the blanks
 * and lets each word set the kind of the ids behind it. Both turn a kind into a place in
 * componentWords and back, so the order of the words has to match the enum.
 */
#include <quill/core/HandOut.h>
#include <quill/core/text/Numbers.h>
#include <quill/core/text/TextTools.h>
#include <quill/pmi/VorPMIDisplayAreaGeometryGroup.h>
#include <quill/pmi/members/SharedRows.h>

#include <algorithm>
#include <string>
#include <vector>

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/members/VorPMIDisplayAreaGeometryGroup.inc>

using Group = VorPMIDisplayAreaGeometryGroup;

// The geometry is one text, with a word before the ids of each kind: "PL 3 9 PG 4 T 0".
static constexpr const char* componentWords[] = {"PL", "PG", "T"};

// The outputs are cleared first, so a caller who gets a failure finds 0 and null pointers.
int Group::getGeometry(unsigned& number, VorPMIGeometryComponent*& types, unsigned*& ids) const {
    number = 0;
    types = nullptr;
    ids = nullptr;
    int count = 0;
    Access access = ACCESS(get, VorPMIDisplayAreaGeometryGroup, Geometry);
    if (Call& call = access.call) {
        call.out("number", number);
        // The count goes in by address because it is still 0 here and rises while the text is
        // read.
        call.outArray("types", &count, &types, {.evenOnFailure = true});
        call.outArray("ids", &count, &ids, {.evenOnFailure = true});
    }
    if (!access.open()) return access.status(0);
    std::vector<JtString> pieces;
    if (VorString text; access.table().getKeyValue(access.key(), text)) splitString(core(text), " ", pieces);
    // A word and one id are the least that makes sense, so a missing or shorter text fails.
    if (pieces.size() < 2) return access.fail();

    // At least one piece must be a word before an id counts, so one place less than the pieces is
    // enough. "PL 3 9 PG 4 T 0" has 7 pieces, gets arrays of 6 and fills 4 of them.
    types = handOut<VorPMIGeometryComponent>(pieces.size() - 1);
    ids = handOut<unsigned>(pieces.size() - 1);
    int ok = 1;
    VorPMIGeometryComponent kind = UnsetComponent;
    for (const JtString& piece : pieces) {
        const auto word = std::ranges::find_if(componentWords, [&](const char* w) { return piece == w; });
        if (word != std::end(componentWords)) {
            kind = VorPMIGeometryComponent(word - componentWords);
        } else if (unsigned id = 0; kind != UnsetComponent && parseUnsigned(piece, id)) {
            types[count] = kind;
            ids[count++] = id;
        } else {
            // An id before the first word, or a piece that is neither word nor number, is passed
            // over; the pairs around it are still handed out.
            ok = access.say("{head}Formating of value not as expected, data nay be incomplete.\n");
        }
    }
    number = unsigned(count);
    return access.status(ok);
}

// The order of the arguments is lost: types PG, PL, PL with ids 4, 9, 3 become "PL 3 9 PG 4", and
// getGeometry returns them in that order.
int Group::setGeometry(unsigned number, VorPMIGeometryComponent* types, unsigned* ids,
                       VorPMIPropertyVisibility visibility) {
    Access access = ACCESS(set, VorPMIDisplayAreaGeometryGroup, Geometry);
    if (Call& call = access.call) {
        call.in("number", number);
        call.array("types", int(number), types);
        call.array("ids", int(number), ids);
        call.in("visibility", visibility);
    }
    if (number == 0 || !types || !ids)
        return access.fail("{head}Invalid argument supplied unable to set geometry\n");

    std::vector<unsigned> ofKind[std::size(componentWords)];
    for (unsigned i = 0; i < number; ++i) {
        // The type also serves as index into ofKind, so this check keeps the access within the
        // array.
        if (types[i] >= PolylineComponent && types[i] <= TextComponent)
            ofKind[types[i]].push_back(ids[i]);
        else
            access.say({"{head}Invalid Type supplied skipping entry.\n", VorInfo::VorWARN});
    }
    JtString text;
    for (std::size_t kind = 0; kind < std::size(ofKind); ++kind) {
        // A kind without ids leaves no word behind.
        if (ofKind[kind].empty()) continue;
        text.append(text.empty() ? "" : " ").append(componentWords[kind]);
        std::ranges::sort(ofKind[kind]);
        for (const unsigned id : ofKind[kind]) text.append(" ").append(std::to_string(id));
    }
    return access.status(access.open() &&
                         access.table().setProperty(access.key(), text, {visibility, displayAreaFlag}));
}

int Group::unsetGeometry() { return ACCESS(unset, VorPMIDisplayAreaGeometryGroup, Geometry).unset(); }
