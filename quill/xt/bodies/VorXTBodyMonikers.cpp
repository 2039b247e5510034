/*
 * Moves monikers between the objects of a body and the attributes on its kernel bodies, and
 * answers the public calls on them. _readMonikers first collects the GUID rows of all kernel
 * bodies in a table, then resolves the number on each face through it. _writeMonikers goes the
 * other way and hands out numbers as it meets new GUIDs. The read and write helpers deal with one
 * attribute each and return false when that fails, and their callers add the answers up. A reader
 * and its writer must agree on the names and types of the fields.
 */
#include <quill/xt/bodies/_VorXTBody.h>

#include <quill/core/VorEntityFactory.h>
#include <quill/core/VorGuidManager.h>
#include <quill/core/VorXTMonikerGuid.h>
#include <quill/core/text/VorStringImpl.h>
#include <quill/xt/topology/Links.h>

#include <climits>
#include <string>
#include <unordered_map>

// On a kernel body each body moniker is an attribute, and so is each GUID that its faces use, with a number.
// An attribute of a face names one moniker by that number and the host's id.

using namespace quill;

namespace {

using GuidTable = std::unordered_map<int, VorXTMonikerGuid*>; // no array: the numbers come from a file

MonikerLink<VorXTBody, VorXTBodyMoniker> monikers(const VorXTBody& self) {
    return {self, impl(self).monikers, "bodyMoniker"};
}

// The kernel calls return zero for success. A field with no number or with several is refused too,
// and the caller's number then keeps its value.
bool readNumber(int attrib, const char* field, int& number) {
    std::vector<int> values;
    if (MB_ATTRIB_ask_named_ints(attrib, field, values) || values.size() != 1) return false;
    number = values[0];
    return true;
}

bool readBodyMoniker(int attrib, _VorXTBody& body) {
    std::vector<double> id;
    std::string application;
    // The id is stored as a double and has to fit an int, or the cast below would be undefined.
    // The range test is negated as a whole so that NaN, which fails both comparisons, is refused
    // as well. A fraction is cut off: 7.9 becomes 7.
    if (MB_ATTRIB_ask_doubles(attrib, 0, id) || id.size() != 1 || !(id[0] >= INT_MIN && id[0] <= INT_MAX) ||
        MB_ATTRIB_ask_string(attrib, 1, application))
        return false;
    body.monikers.emplace_back(new _VorXTBodyMoniker(int(id[0]), toVorString(application)));
    return true;
}

bool readGuid(int attrib, GuidTable& table) {
    std::string text, application;
    int index = -1;
    VorGuidManager* manager = VorEntityFactory::getGuidManager();
    if (!manager || MB_ATTRIB_ask_named_string(attrib, "GUID", text) ||
        MB_ATTRIB_ask_named_string(attrib, "application", application) ||
        !readNumber(attrib, "index", index) || index < 0)
        return false;
    VorGuid* guid = manager->createGuid(VorEntity::VorXTMONIKERGUID, toVorString(text));
    if (!guid || !guid->isOfType(VorEntity::VorXTMONIKERGUID))
        return false; // the text may name a plain GUID already
    // When two rows have the same index, the later one wins. This happens with several kernel
    // bodies, as _writeMonikers puts the same rows on each of them.
    table[index] = static_cast<VorXTMonikerGuid*>(guid);
    table[index]->setAppName(toVorString(application));
    return true;
}

bool readEntityMoniker(int attrib, const GuidTable& table, _VorXTFace& face) {
    int index = 0, id = 0;
    // A number that the table lacks is refused here, so at() below can't throw.
    if (!readNumber(attrib, "GUIDIndex", index) || !readNumber(attrib, "entityID", id) ||
        !table.contains(index))
        return false;
    face.monikers.emplace_back(new _VorXTEntityMoniker(id, table.at(index)));
    return true;
}

bool create(int entity, const char* definition, int& attrib) {
    return MB_ATTRIB_create_empty(entity, findKernelAttribDef(definition), attrib) == 0;
}

bool writeBodyMoniker(int kernelBody, const _VorXTBodyMoniker& moniker) {
    const double id = moniker.id;
    int attrib = 0;
    return create(kernelBody, xtBodyMonikerName, attrib) && !MB_ATTRIB_set_doubles(attrib, 0, 1, &id) &&
           !MB_ATTRIB_set_string(attrib, 1, utf8(moniker.application).c_str());
}

bool writeGuid(int kernelBody, const VorXTMonikerGuid& guid, int index) {
    VorString text, application;
    guid.getUidString(text);
    guid.getAppName(application);
    int attrib = 0;
    return create(kernelBody, xtGuidTableName, attrib) &&
           !MB_ATTRIB_set_named_string(attrib, "GUID", utf8(text).c_str()) &&
           !MB_ATTRIB_set_named_string(attrib, "application", utf8(application).c_str()) &&
           !MB_ATTRIB_set_named_ints(attrib, "index", 1, &index);
}

bool writeEntityMoniker(int kernelFace, int index, int id) {
    int attrib = 0;
    return create(kernelFace, xtEntityMonikerName, attrib) &&
           !MB_ATTRIB_set_named_ints(attrib, "GUIDIndex", 1, &index) &&
           !MB_ATTRIB_set_named_ints(attrib, "entityID", 1, &id);
}

bool hasMonikers(const _VorXTFace* face) { return !face->monikers.empty(); }

} // namespace

int VorXTBodyMoniker::getInternals(int& bodyId, VorString& appName) const {
    XTCall call(*this, "getInternals", answered("bodyId", bodyId), answered("appName", appName));
    bodyId = impl(*this).id;
    appName = impl(*this).application;
    // The id is set even when the application name is empty; the status is then given as false.
    return call.status(!appName.isEmpty());
}

int VorXTEntityMoniker::getInternals(int& entityId, VorXTMonikerGuid*& guid) const {
    XTCall call(*this, "getInternals", answered("entityId", entityId), answered("guid", guid));
    entityId = impl(*this).id;
    guid = impl(*this).guid();
    return call.status(1);
}

int VorXTBody::addBodyMoniker(VorXTBodyMoniker* bodyMoniker) {
    return monikers(*this).add("addBodyMoniker", bodyMoniker);
}
int VorXTBody::numBodyMonikers() const { return monikers(*this).count("numBodyMonikers"); }
int VorXTBody::getBodyMoniker(VorXTBodyMoniker*& bodyMoniker, int index) const {
    return monikers(*this).get("getBodyMoniker", bodyMoniker, index);
}
int VorXTBody::deleteBodyMoniker(int index) { return monikers(*this).erase("deleteBodyMoniker", index); }

bool _VorXTBody::_hasMonikerInfo() const {
    return isInStore() && (!monikers.empty() || std::ranges::any_of(faces(), hasMonikers));
}

bool _VorXTBody::_hasValidMonikerInfo() const {
    const std::vector<_VorXTFace*> all = faces();
    // all_of is true for an empty range, so a body without faces needs the test of its own.
    return !all.empty() && std::ranges::all_of(all, hasMonikers);
}

// Appends to what the objects already hold and clears nothing, so a second call would double the
// monikers.
bool _VorXTBody::_readMonikers() {
    bool whole = true, tableWhole = true;
    GuidTable table;
    for (const int kernelBody : _kernelBodies) {
        for (const int attrib : kernelAttribs(kernelBody, xtBodyMonikerName))
            whole &= readBodyMoniker(attrib, *this);
        for (const int attrib : kernelAttribs(kernelBody, xtGuidTableName))
            tableWhole &= readGuid(attrib, table);
    }
    // One bad GUID row ends the read before a face is touched, while a bad body moniker only
    // lowers the result. The body monikers read so far stay in the object.
    if (!tableWhole) return false;
    for (_VorXTFace* face : faces())
        for (const int attrib : kernelAttribs(kernelTagOf(face), xtEntityMonikerName))
            whole &= readEntityMoniker(attrib, table, *face);
    return whole;
}

bool _VorXTBody::_writeMonikers() const {
    if (_kernelBodies.empty()) return false;
    // The old attributes go first, because the numbers start at 0 again and would clash with rows
    // left over.
    bool whole = _deleteKernelMonikers();
    // These go on the first kernel body alone: _readMonikers gathers them from all, so copies
    // would come back as duplicates. One without an application is skipped and doesn't make the
    // result false.
    for (const VorXTBodyMoniker* moniker : monikers)
        if (!impl(*moniker).application.isEmpty())
            whole &= writeBodyMoniker(_kernelBodies[0], impl(*moniker));

    std::unordered_map<const VorXTMonikerGuid*, int> numbers;
    for (const _VorXTFace* face : faces())
        for (const VorXTEntityMoniker* held : face->monikers) {
            const _VorXTEntityMoniker& moniker = impl(*held);
            if (moniker.id < 0 || !moniker.guid()) {
                whole = false;
                continue;
            }
            // The size is taken before the insertion, so the numbers run from 0 without gaps, and
            // a GUID seen before keeps its number. Faces that hold G, H and G again get 0, 1 and
            // 0, and each kernel body gets two rows.
            const auto [entry, isNew] = numbers.emplace(moniker.guid(), int(numbers.size()));
            if (isNew) // each kernel body comes back from a file as a body of its own
                for (const int kernelBody : _kernelBodies)
                    whole &= writeGuid(kernelBody, *moniker.guid(), entry->second);
            whole &= writeEntityMoniker(kernelTagOf(face), entry->second, moniker.id);
        }
    return whole;
}

bool _VorXTBody::_deleteKernelMonikers() const {
    bool gone = true;
    for (const int kernelBody : _kernelBodies) {
        gone &= deleteKernelAttribs(kernelBody, xtBodyMonikerName);
        gone &= deleteKernelAttribs(kernelBody, xtGuidTableName);
        // Without a definition there is nothing to look for on the faces, and the walk over them
        // is saved.
        if (!findKernelAttribDef(xtEntityMonikerName)) continue;
        for (const int face : kernelFacesOf(kernelBody))
            gone &= deleteKernelAttribs(face, xtEntityMonikerName);
    }
    return gone;
}
