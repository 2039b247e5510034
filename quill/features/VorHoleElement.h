#pragma once

#include <quill/core/VorRefCounted.h>
#include <quill/features/VorFeatureValues.h>

class VorHoleElementImpl;

/// One step of a hole, which makes and holds it. An element that names its faces needs no measures.
class QUILL_API VorHoleElement : public VorRefCounted {
  public:
    VOR_CLASS_TYPE(VorHoleElement, VorHOLEELEMENT)
    VorHoleElement(const VorHoleElement&) = delete;
    VorHoleElement& operator=(const VorHoleElement&) = delete;

    /// The id is not negative. The path leads from an assembly to the part that has the face; a part's
    /// features lose it in a file.
    int addFace(int faceId, const VorString& path = VorString());
    int numFaces() const;
    int getFace(int index, int& faceId, VorString& path) const;
    int getFace(int index, int& faceId) const;

    VorHoleElementImpl* getImpl() const { return _impl; }

  protected:
    VorHoleElement() = default;
    ~VorHoleElement() override;

    VorHoleElementImpl* _impl = nullptr;
};
