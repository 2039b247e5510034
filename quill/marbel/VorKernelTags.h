#pragma once

// Entities of the solid-modelling kernel as the interface names them: numbers, 0 for none.
using MB_BODY_t = int;
using MB_FACE_t = int;
using MB_EDGE_t = int;
using MBL_BODY_t = int;
