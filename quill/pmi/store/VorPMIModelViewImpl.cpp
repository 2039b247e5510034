/*
 * Gives new model views, folders and containers their default names, and runs the list that
 * gathers model views and view sets. Both kinds of list member pass through one add, which accepts
 * only those under the list's own owner node. Setters and getters of the list return 1 on success;
 * on 0 they leave the list and the caller's variable as they were.
 */
#include <quill/pmi/store/_VorPMIModelViewImpl.h>

#include <quill/core/Message.h>
#include <quill/pmi/VorPMIModelView.h>
#include <quill/pmi/VorPMIModelViewList.h>
#include <quill/pmi/VorPMIViewSet.h>
#include <quill/pmi/store/_VorPMIFolderImpl.h>
#include <quill/pmi/store/_VorPMIModelViewListImpl.h>

#include <utility>

using namespace quill;
using namespace quill::pmi;

// Model views, and the folders and lists that order them

_VorPMIModelViewImpl* VorPMIModelView::getImpl() const {
    return static_cast<_VorPMIModelViewImpl*>(VorPMIEntity::getImpl());
}

void _VorPMIModelViewImpl::initNameAndId(int id) {
    // Id 7 gives the name "ModelView7", and the same number becomes the view's id in the record.
    record.name = formatKey("%s%d", "ModelView", id);
    record.viewId = id;
    setId(id);
}

_VorPMIFolderImpl* VorPMIFolder::getImpl() const {
    return static_cast<_VorPMIFolderImpl*>(VorPMIEntity::getImpl());
}

int _VorPMIFolderImpl::referenceType() const { return kind() == container ? endContainer : endFolder; }

void _VorPMIFolderImpl::initNameAndId(int id) {
    // The kind is tested before the type, so a container with id 3 is "Container3" whatever its
    // type. Folders become "ViewSet3" or "DesignGroup3".
    const char* word = kind() == container                  ? "Container"
                       : type() == VorEntity::VorPMIVIEWSET ? "ViewSet"
                                                            : "DesignGroup";
    designGroup.name = formatKey("%s%d", word, id);
    setId(id);
}

VorPMIModelViewList::~VorPMIModelViewList() { delete _impl; }

void VorPMIModelViewList::setImpl(_VorPMIModelViewListImpl* impl) {
    // The list owns its impl and deletes the one it replaces. Marking an impl as taken keeps two
    // lists from owning, and later deleting, the same one. A null or taken impl changes nothing.
    if (impl && !std::exchange(impl->isTaken, true)) delete std::exchange(_impl, impl);
}

int _VorPMIModelViewListImpl::addMember(VorPMIModelView* view) {
    return add(view, "Please provide a non NULL model view.\n");
}

int _VorPMIModelViewListImpl::addMember(VorPMIViewSet* set) {
    return add(set, "Please provide a non NULL views set.\n");
}

int _VorPMIModelViewListImpl::add(VorPMIEntity* member, const char* ifNull) {
    // A member without an impl is turned down without a message, before its owner node is looked
    // at. Null goes on to the next test, where ifNull supplies the text.
    if (member && !member->getImpl()) return 0;
    if (!member || pmiOwnerNode(member) != _ownerNode) {
        post(VorInfo::VorERROR, "VorPMIModelViewList::addMember()\n",
             member ? "The owning node of this model view is not the same as that of the model view list.\n"
                    : ifNull);
        return 0;
    }
    // Nothing looks for duplicates, so a member added twice is listed twice.
    _members.emplace_back(member);
    return 1;
}

int _VorPMIModelViewListImpl::getMember(int index, VorPMIEntity*& member) const {
    if (index < 0 || index >= numMembers()) {
        post(VorInfo::VorERROR, "VorPMIModelViewList::getMember()\n", "Specified index out of bounds.\n");
        return 0;
    }
    member = _members[std::size_t(index)];
    return 1;
}

int _VorPMIModelViewListImpl::setCurrent(int current) {
    // Other values are refused rather than read as true, and the former state stays.
    if (current != 0 && current != 1) {
        post(VorInfo::VorWARN, "VorPMIModelViewList::setCurrent()\n",
             "Invalid value for setting the list current, ",
             "should be 1 to set current or 0 to set non-current.\n");
        return 0;
    }
    _current = current;
    return 1;
}

int _VorPMIModelViewListImpl::setName(const VorString& name) {
    if (name.isEmpty()) {
        post(VorInfo::VorERROR, "VorPMIModelViewList::setName()\n",
             "Please provide a non NULL and non empty list name.\n");
        return 0;
    }
    _name = name;
    return 1;
}
