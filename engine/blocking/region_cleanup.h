#pragma once
// Does away with regions that are too small or too thin for what they are said to be.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
struct BlockingPage;

void remove_thin_regions(BlockingPage& page);

enum class CleanupScale { normal, fine };
/// Small graphics become noise, small boxes are dissolved. Answers how many.
int cleanup_small_regions(ISLIST<POLY_REGN>& regions, const BlockingPage& page,
                          CleanupScale scale = CleanupScale::normal);

/// Gives small graphics inside a text region to it.
void absorb_small_graphics(BlockingPage& page);

}  // namespace tevk
