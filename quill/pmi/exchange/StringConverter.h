#pragma once

#include <quill/tarn/base/text/UCS2Converter.h>

class VorEntityList;

namespace quill::pmi {

/// While it lives, a PMI text that can't be converted for its file, or from it, is cut down to ASCII and
/// reported, where it would otherwise be kept raw or fail. Does nothing unless `enable` is set.
class StringConverterScope {
  public:
    explicit StringConverterScope(bool enable, VorEntityList* importFaults = nullptr);
    StringConverterScope(const StringConverterScope&) = delete;
    ~StringConverterScope();

  private:
    Jt::SharedPtr<Jt::UCS2Converter> _before;
};

} // namespace quill::pmi
