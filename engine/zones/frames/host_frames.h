#pragma once
#include "engine/zones/frames/frame_checks.h"

namespace tevk {

/// Puts a frame on the page for a region that passed all checks. One that covers the page gives it its colour instead.
void insert_host_frame(FrameStep& step, POLY_REGN& region, const FRAME_CHECK& check);
/// The same for a box that only lines draw.
void insert_line_frame(CPage& page, const FRAME_CHECK& check);

}  // namespace tevk
