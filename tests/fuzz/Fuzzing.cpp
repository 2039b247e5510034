// Part of every program here.
#include <quill/tarn/storage/bytes/Deflate.h>

[[maybe_unused]] static const bool switchedOn = Jt::fuzzing = true;
