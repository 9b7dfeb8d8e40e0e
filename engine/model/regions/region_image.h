#pragma once
// Parts of page images: what lies in a region or in the zones that a user drew.
#include <cstdint>
#include <optional>

#include "host/base/geometry.h"
#include "host/image/image.h"

namespace tevk {

class POLY_VECT;

/// A pixel value that stands for no colour: what lies outside the user zones.
constexpr uint8_t kMaskedOut = 254;

/// A 1-bit image of the same size with ink where the page's user zones let text be searched; nothing when they don't
/// limit the search.
std::optional<CImage> make_user_zone_mask(const PIXELS& image);
/// Sets the pixels of an 8-bit image to kMaskedOut where the mask has no ink.
void mask_colour_image(const PIXELS& image, const CImage& mask);

/// A 1-bit image of the same size that holds only the ink inside the outline, without what its children cover.
CImage cut_out_region_image(const PIXELS& image, const POLY_VECT& region);

/// Whether the colours of an indexed image change so often inside the outline as they do in scans; drawings are flat.
bool is_scanned_image(const PIXELS& image, const POLY_VECT& region);

/// Removes the ink that an image of the same size doesn't have.
void keep_common_ink(CImage& ink, const PIXELS& image);

}  // namespace tevk
