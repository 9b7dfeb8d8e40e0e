#pragma once
// Ink grows or shrinks by one pixel, in place: over sides only, or over sides and corners.
// Nothing comes in over the borders of the image: ink that reaches them isn't eaten from there.
#include "host/image/image.h"

namespace tevk {

void ImgDilatation4(CImage& ink);
void ImgDilatation8(CImage& ink);
void ImgErosion4(CImage& ink);
void ImgErosion8(CImage& ink);

/// Leaves the ink, or the paper, that squares of so many pixels a side fit into, up to 31. Around an image all is
/// paper.
CImage without_narrow_ink(const CImage& ink, int side);
CImage without_narrow_paper(const CImage& ink, int side);
/// Leaves the middle of each such square, from a side of 2 on: that of an even one is the pixel to the lower right.
CImage middles_of_ink(const CImage& ink, int side);

}  // namespace tevk
