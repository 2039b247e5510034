#include <quill/brep/ulp/_VorULP.h>

// The colours of kernel faces come from their cache, and there is none yet.
int _VorULP::paletteFromXTBrep(const JtXTBrep*) { return 0; }
