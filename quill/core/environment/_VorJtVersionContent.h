#pragma once

#include <cstdint>

namespace quill {

/// What only newer JT versions can hold. Whoever puts such content onto core objects marks it here.
enum JtFeature : std::uint64_t {
    masterNotation = 1ull << 0,
    xtBrep = 1ull << 1,
    wireRepresentation = 1ull << 2,
    attributes81 = 1ull << 4,
    attributeProperties = 1ull << 5,
    cadTags = 1ull << 6,
    faceGroups = 1ull << 10,
    taggedWires = 1ull << 11,
    textureTypes91 = 1ull << 13,
    lwpa = 1ull << 15,
    pmiGlyphs = 1ull << 17,
    attributes94 = 1ull << 19,
    attributes95 = 1ull << 21,
    pmi100 = 1ull << 23,
    xtSharing = 1ull << 24,
    extendedCae = 1ull << 25,
    attributes100 = 1ull << 26,
    utcDates = 1ull << 27,
    pmi102 = 1ull << 28,
    pmiContainer = 1ull << 29,
    facetXt = 1ull << 30,
    faceGroupAttributes = 1ull << 31,
    ulp = 1ull << 32,
    stt = 1ull << 33,
    advancedPrimitives = 1ull << 34,
    lineStyles106 = 1ull << 35,
    hybridXt = 1ull << 36,
    pmi107 = 1ull << 37,
    standardMaterials = 1ull << 38,
};

} // namespace quill

/// The features in use since the last file was written. The exporter picks the lowest version that knows them
/// all.
class _VorJtVersionContent {
  public:
    /// 0, with a message and without effect, when none of the bits is a known feature; unknown ones ride
    /// along.
    int setFeatureOptions(std::uint64_t features);
    int unsetFeatureFlag(std::uint64_t features);
    std::uint64_t features() const { return _features; }
    void reset() { _features = 0; }

  private:
    std::uint64_t _features = 0;
};

namespace quill {
extern _VorJtVersionContent versionContent;
inline void markFeatures(std::uint64_t features) { versionContent.setFeatureOptions(features); }
} // namespace quill
