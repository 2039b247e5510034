#pragma once

#include <quill/core/VorDebug.h>
