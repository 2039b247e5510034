#pragma once

#include <quill/pmi/store/VisualData.h>
#include <quill/tarn/pmi/PMIDrawing.h>

// The lines of an entity between the host's precision and that of files.

namespace quill::pmi {

/// Empty when the arrays of the file don't fit each other.
PMIPolylineSet loadPMIPolylineData(const Jt::PMIPolylineData& stored);
Jt::PMIPolylineData exportVisualPolylineData(const PMIPolylineSet& lines);

} // namespace quill::pmi
