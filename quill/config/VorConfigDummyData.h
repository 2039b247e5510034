#pragma once

#include <quill/config/VorConfigData.h>
#include <quill/core/VorString.h>

/// A setting without a meaning any more. Files may still name it: that posts a message and changes nothing.
class QUILL_API VorConfigDummyData : public VorConfigData {
  public:
    explicit VorConfigDummyData(const VorString& message) : _message(message) {}

    int read(VorParser* parser) override;

  protected:
    ~VorConfigDummyData() override = default;

  private:
    VorString _message;
};

/// A remark. What stands behind it on the line is skipped.
class QUILL_API VorConfigCommentData : public VorConfigData {
  public:
    VorConfigCommentData() = default;

    int read(VorParser* parser) override;

  protected:
    ~VorConfigCommentData() override = default;
};
