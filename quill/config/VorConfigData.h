#pragma once

#include <quill/core/VorRefCounted.h>

#include <iosfwd>

class VorParser;

/// The value of an item, or of the begin or end of a group. Derive from it for values with a text of their
/// own.
class QUILL_API VorConfigData : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorConfigData, VorCONFIGDATA)

    VorConfigData() = default;

    /// Writes what stands behind "token = ". Any answer but 1 ends the save.
    virtual int write(std::ostream& outStream);
    /// Reads everything behind the token, the equals sign too. 1 lets the next save write the item.
    virtual int read(VorParser* parser);

    int getInConfigFile() const; ///< 1 once a file has named the item
    void setInConfigFile(int val);

  protected:
    ~VorConfigData() override;

  private:
    int _inConfigFile = 0;
};
