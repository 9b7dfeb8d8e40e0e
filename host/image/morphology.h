#pragma once
// Ink grows or shrinks by one pixel, in place: over sides only, or over sides and corners.
// Nothing comes in over the borders of the image: ink that reaches them isn't eaten from there.
#include "host/image/image.h"

namespace tevk {

void ImgDilatation4(CImage& ink);
void ImgDilatation8(CImage& ink);
void ImgErosion4(CImage& ink);
void ImgErosion8(CImage& ink);

}  // namespace tevk
