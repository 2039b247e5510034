#pragma once

namespace quill {

/// A checkpoint of a long step: one line with time and memory on standard error, while
/// VorEnvironment::VorMEMORY_PROFILE_ENABLED is on.
void memoryProfile(const char* label);

} // namespace quill
