#pragma once
// How fine the layers of a page are, as the settings want it.
#include <cstdint>

#include "host/base/geometry.h"
#include "host/image/image.h"

namespace tevk {

class CPage;

/// In which resolution the scanner saw the page, whose images may have been enlarged for reading.
int scanned_resolution(const CPage& page);

/// Of the mask, for ink of that resolution: finer than twice the scan there is nothing to see.
int selector_resolution(int ink, int scan);

enum class ColourLayer { foreground, background };
/// `reduction` is how many times coarser than the mask the layer is to be; it counts where no setting does.
double layer_resolution(ColourLayer layer, int selector, int scan, int reduction);

/// An area of an image in another resolution; a pixel at least.
I2COORD size_at_resolution(const CImage& image, double resolution);

}  // namespace tevk
