/*
 * Implements annotations composed of other entities. Callouts and composite frames keep their
 * parts as sub-entities, and the SUB_ENTITIES macro writes their add, num, get and unset methods,
 * each of which runs through a temporary SubEntities that journals the call, reaches the data and
 * sets the status. A chamfer instead keeps its symbol text as a child member under a key, reached
 * through Access.
 */
#include <quill/pmi/VorPMICalloutDimension.h>
#include <quill/pmi/VorPMICalloutFitDesignation.h>
#include <quill/pmi/VorPMIChamfer.h>
#include <quill/pmi/VorPMICompositeFeatureControlFrame.h>
#include <quill/pmi/VorPMIFeatureControlFrame.h>
#include <quill/pmi/VorPMIParameterDimension.h>
#include <quill/pmi/VorPMIParameterFitDesignation.h>
#include <quill/pmi/views/SharedRows.h>

// Annotations that are made of others, their parts, and chamfers.

using namespace quill;
using namespace quill::pmi;

#include <quill/pmi/annotations/VorPMICalloutDimension.inc>
#include <quill/pmi/annotations/VorPMICalloutFitDesignation.inc>
#include <quill/pmi/annotations/VorPMIChamfer.inc>
#include <quill/pmi/annotations/VorPMIParameterDimension.inc>
#include <quill/pmi/annotations/VorPMIParameterFitDesignation.inc>

namespace {

/// One whole call about the sub-entities of an annotation.
class SubEntities {
  public:
    // A template only because each holder has its own className; afterwards nothing depends on the
    // holder's class. The data pointer may be null, which every method tests.
    template <class Holder>
    SubEntities(const Holder& holder, const char* method)
        : _call(&holder, Holder::className, method), _data(holder.getImpl()) {}

    template <class Sub> int add(const char* name, Sub*& sub) {
        if (_call) _call.out(name, sub);
        VorPMIEntity* made = nullptr;
        if (_data) _data->addSubEntity(made);
        // The cast is unchecked, so the pairing of holder and part in the macro's uses must match
        // what the holder's data really creates.
        sub = static_cast<Sub*>(made);
        return _call.status(sub != nullptr);
    }
    // Without data the number is 0 and the call fails; a holder that has data but no parts also
    // gives 0, but with a result of 1.
    int count(int& number) {
        if (_call) _call.out("number", number);
        number = _data ? _data->numSubEntities() : 0;
        return _call.status(_data != nullptr);
    }
    template <class Sub> int get(int index, const char* name, Sub*& sub) {
        if (_call) {
            _call.in("index", index);
            _call.out(name, sub);
        }
        VorPMIEntity* found = nullptr;
        if (_data) _data->getSubEntity(index, found);
        sub = static_cast<Sub*>(found);
        return _call.status(sub != nullptr);
    }
    int unset(int index) {
        if (_call) _call.in("index", index);
        return _call.status(_data && _data->unsetSubEntity(index));
    }

  private:
    Call _call;
    // Borrowed from the holder and never freed here.
    _VorPMIGenericImpl* _data;
};

} // namespace

// Stem and Plural are pasted into the method names, while name is only the journal's label for the
// argument. FeatureControlFrame with "fcf" gives addFeatureControlFrame, whose output is
// journalled as "fcf".
#define SUB_ENTITIES(Class, Stem, Plural, name)                                                              \
    int Class::add##Stem(VorPMI##Stem*& sub) { return SubEntities(*this, "add" #Stem).add(name, sub); }      \
    int Class::num##Plural(int& number) const { return SubEntities(*this, "num" #Plural).count(number); }    \
    int Class::get##Stem(int index, VorPMI##Stem*& sub) const {                                              \
        return SubEntities(*this, "get" #Stem).get(index, name, sub);                                        \
    }                                                                                                        \
    int Class::unset##Stem(int index) { return SubEntities(*this, "unset" #Stem).unset(index); }

SUB_ENTITIES(VorPMICalloutDimension, ParameterDimension, ParameterDimensions, "parameterDimension")
SUB_ENTITIES(VorPMICalloutFitDesignation, ParameterFitDesignation, ParameterFitDesignation,
             "parameterFitDesignation")
SUB_ENTITIES(VorPMICompositeFeatureControlFrame, FeatureControlFrame, FeatureControlFrames, "fcf")

int VorPMIChamfer::addChamferSymbol(VorPMIText*& newText) {
    Access access = ACCESS(add, VorPMIChamfer, ChamferSymbol);
    if (access.call) access.call.out("newText", newText);
    // The child is made only once open() has succeeded; otherwise the caller gets null and a
    // failed status.
    newText = access.open() ? static_cast<VorPMIText*>(getImpl()->addChildMember(VorPMITEXT, access.key()))
                            : nullptr;
    return access.status(newText != nullptr);
}

int VorPMIChamfer::getChamferSymbol(VorPMIText*& gotText) const {
    return ACCESS(get, VorPMIChamfer, ChamferSymbol).getMember(gotText);
}

int VorPMIChamfer::unsetChamferSymbol() {
    return ACCESS(unset, VorPMIChamfer, ChamferSymbol).unsetMember<VorPMIText>();
}
