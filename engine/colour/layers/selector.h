#pragma once
// The mask of a page's layers: ink where the foreground shows.
#include "host/image/image.h"

namespace tevk {

class CPage;

/// The ink of all zones but pictures, and the page's rule lines. Light text on dark ground counts as ink.
CImage selector_from_zones(const CPage& page);

/// Smooths an image of 8 or 24 bits a pixel: each pixel becomes the mean of itself and those right of and below it.
void mrc_filter_2x2(CImage& image);
/// Ink grows by three pixels.
void dilate_three_times(CImage& ink);

}  // namespace tevk
