/*
 * Lends one set of attribute calls to several classes. The macro defines the public methods of a
 * class; each builds a fresh object from *this and passes its arguments on, so no state is kept
 * here between calls. The object is made from a const reference even for calls that change the
 * entity, so only the signatures in the macro tell readers from writers. List values hang below an
 * attribute: the first index picks the attribute, the second the value.
 */
#pragma once

#include <quill/pmi/accessors/Access.h>

namespace quill::pmi {

/// The general attributes of an annotation, a model view or a piece of reference geometry. Each method is one
/// whole public call.
struct GeneralAttributes {
    /// The three classes treat a negative list index, and the output that goes with it, each in its own way.
    enum Rules { ofAnnotation, ofModelView, ofReferenceGeometry };

    // The macro fills these three by position, so their order must match its braces.
    Holder holder;
    // The macro passes the class name as a string literal, which lasts as long as the program.
    const char* owner;
    // Matters only to getListValue and unsetListValue; the other methods work alike for all
    // classes.
    Rules rules;

    // The name must not be empty. The visibility applies to the value's copy under the bare name,
    // not to the record.
    int add(const VorString& name, const VorString& value, const VorString& unit, const VorString& category,
            VorMeasureEnum dimensionality, VorDataType type, int editable,
            VorPMIPropertyVisibility visibility);
    int count(int& number);
    // Overwrites every output even when it returns failure, so callers cannot keep defaults of
    // their own in them.
    int get(int index, VorString& name, VorString& value, VorString& unit, VorString& category,
            VorMeasureEnum& dimensionality, VorDataType& type, int& editable);
    // Also updates or removes the copy under the bare name, depending on whether another attribute
    // still has that name.
    int unset(int index);
    int addListValue(int index, const VorString& listValue, VorPMIPropertyVisibility visibility);
    int countListValues(int index, int& number);
    // The rules change the message for a negative list index and, for reference geometry, the
    // moment at which the output is cleared.
    int getListValue(int index, int listIndex, VorString& listValue);
    // With a list index of -1 and a good attribute index, an annotation fails, while the other
    // classes report success and change nothing.
    int unsetListValue(int index, int listIndex);
};

} // namespace quill::pmi

/// Defines what VOR_GENERAL_ATTRIBUTES declares: GENERAL_ATTRIBUTES(VorPMIModelView, ofModelView)
#define GENERAL_ATTRIBUTES(Class, rules)                                                                     \
    static quill::pmi::GeneralAttributes attributesOf(const Class& self) {                                   \
        return {self, #Class, quill::pmi::GeneralAttributes::rules};                                         \
    }                                                                                                        \
    int Class::addGeneralAttribute(const VorString& name, const VorString& value, const VorString& unit,     \
                                   const VorString& category, VorMeasureEnum dimensionality,                 \
                                   VorDataType type, int editable, VorPMIPropertyVisibility visibility) {    \
        return attributesOf(*this).add(name, value, unit, category, dimensionality, type, editable,          \
                                       visibility);                                                          \
    }                                                                                                        \
    int Class::numGeneralAttributes(int& number) const { return attributesOf(*this).count(number); }         \
    int Class::getGeneralAttribute(int index, VorString& name, VorString& value, VorString& unit,            \
                                   VorString& category, VorMeasureEnum& dimensionality, VorDataType& type,   \
                                   int& editable) const {                                                    \
        return attributesOf(*this).get(index, name, value, unit, category, dimensionality, type, editable);  \
    }                                                                                                        \
    int Class::unsetGeneralAttribute(int index) { return attributesOf(*this).unset(index); }                 \
    int Class::addGeneralAttributeListValue(int index, const VorString& listValue,                           \
                                            VorPMIPropertyVisibility visibility) {                           \
        return attributesOf(*this).addListValue(index, listValue, visibility);                               \
    }                                                                                                        \
    int Class::numGeneralAttributeListValues(int index, int& number) const {                                 \
        return attributesOf(*this).countListValues(index, number);                                           \
    }                                                                                                        \
    int Class::getGeneralAttributeListValue(int index, int listIndex, VorString& listValue) const {          \
        return attributesOf(*this).getListValue(index, listIndex, listValue);                                \
    }                                                                                                        \
    int Class::unsetGeneralAttributeListValue(int index, int listIndex) {                                    \
        return attributesOf(*this).unsetListValue(index, listIndex);                                         \
    }
