#pragma once

#include "../Store.h"

#include <quill/quill.h>

#include <gmock/gmock.h>

/// Public PMI objects on a part, and what the library says while they are used.
class AnnotationFixture : public StoreFixture {
  protected:
    template <class T> T& create() { return *static_cast<T*>(make(T::classTypeID())); }
    static Texts keysOf(const VorPMIGenericEntity& entity) { return contentOf(*entity.getImpl()); }

    /// The member that an adder hands out.
    template <class Object, class Class, class M> static M& added(Object& object, int (Class::*add)(M*&)) {
        M* member = nullptr;
        EXPECT_TRUE((object.*add)(member));
        return *member;
    }

    /// What a call that has to fail reports on one level, without the level's name.
    template <class F> static std::string refusal(F call, VorInfo::Streams level = VorInfo::VorERROR) {
        const Messages said(level);
        EXPECT_EQ(call(), 0);
        const std::string text = said.text();
        return text.empty() ? text : text.substr(text.find(": ") + 2);
    }

    Messages errors{VorInfo::VorERROR}, warnings{VorInfo::VorWARN};
};
