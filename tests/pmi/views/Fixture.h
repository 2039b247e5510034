/*
 * Lets a test create entities in the store and check that a call is refused with a given message:
 * EXPECT_REFUSED wraps the call in a lambda, which refusal runs.
 */
#pragma once

#include "../Store.h"

#include <quill/quill.h>

#include <gmock/gmock.h>

#include <array>

using testing::ElementsAre;
using testing::HasSubstr;
using Point = std::array<double, 3>;

class ViewsFixture : public StoreFixture {
  protected:
    template <class T> T& create(VorUnitHierarchy* owner = nullptr) {
        return *static_cast<T*>(make(T::classTypeID(), owner));
    }

    /// The errors and warnings of a call that must fail.
    template <class F> static std::string refusal(F call) {
        // Both must exist before the call runs; errors precede warnings in the result.
        const Messages errors(VorInfo::VorERROR), warnings;
        return call() ? "succeeded" : errors.text() + warnings.text();
    }

  private:
    Messages _errors{VorInfo::VorERROR}, _warnings;
};

#define EXPECT_REFUSED(call, text) EXPECT_THAT(refusal([&] { return call; }), HasSubstr(text))
