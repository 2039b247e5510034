#pragma once

#include <quill/core/VorString.h>

#include <iosfwd>

class _VorGuidImpl {
  public:
    explicit _VorGuidImpl(const VorString& text) : text(text) {}
    virtual ~_VorGuidImpl() = default;

    /// One element for the listing of a body. Mode 0 writes, others don't; a stream that has failed gives 0
    /// and the status 1001.
    virtual int printXML(int id, std::ostream& out, int* status, int mode) const;
    int print(std::ostream& out, int indent) const; ///< a block of text

    VorString text;

  protected:
    int printElement(const char* element, const VorString& application, int id, std::ostream& out,
                     int* status, int mode) const;
};

class _VorXTMonikerGuidImpl : public _VorGuidImpl {
  public:
    using _VorGuidImpl::_VorGuidImpl;
    int printXML(int id, std::ostream& out, int* status, int mode) const override;

    VorString application;
};
