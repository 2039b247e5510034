#pragma once

#include <Library.h>

#include <quill/core/VorEntityPtr.h>

/// The library with its warnings and errors caught.
class AttributesTest : public LibraryTest {
  protected:
    bool said(const std::string& text) const {
        return (warnings.text() + errors.text()).find(text) != std::string::npos;
    }

    Messages warnings, errors{VorInfo::VorERROR};
};
