#pragma once

#include <quill/core/VorProfiler.h>
