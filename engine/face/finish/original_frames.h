#pragma once
// Frames and lines that the user drew, put back where the engine found none.
#include <cstdint>

namespace tevk {

class CPage;

void MergeOriginalFrames(CPage& page);
/// On a page without user zones only when the descriptor says that nothing is searched outside them.
void MergeOriginalLines(CPage& page, uint32_t descriptor);

}  // namespace tevk
