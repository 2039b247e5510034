#pragma once

#include <quill/tarn/storage/segments/PackedSegment.h>

namespace Jt {

// Each kind of heavy data has a pair of functions, listed in HeavyKinds.cpp. The reader raises unless what it
// read is sound.

void writeMesh(const JtBase& mesh, SegmentDraft& draft);
SharedPtr<JtBase> readMesh(SegmentReader& segment);

/// For JtBrep, JtWFRep, JtWrep and UlpData.
template <class Container> void writePrecise(const JtBase& container, SegmentDraft& draft);
template <class Container> SharedPtr<JtBase> readPrecise(SegmentReader& segment);

void writeXtBlock(const JtBase& block, SegmentDraft& draft);
SharedPtr<JtBase> readXtBlock(SegmentReader& segment);

void writeFerit(const JtBase& ferit, SegmentDraft& draft);
SharedPtr<JtBase> readFerit(SegmentReader& segment);

void writePrimitives(const JtBase& primitives, SegmentDraft& draft);
SharedPtr<JtBase> readPrimitives(SegmentReader& segment);

void writeImages(const JtBase& images, SegmentDraft& draft);
SharedPtr<JtBase> readImages(SegmentReader& segment);

/// Both call the text converter, which may report to the host: they belong on the caller's thread.
void writePMI(const JtBase& manager, SegmentDraft& draft);
SharedPtr<JtBase> readPMI(SegmentReader& segment);

} // namespace Jt
