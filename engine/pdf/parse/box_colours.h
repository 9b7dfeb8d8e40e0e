#pragma once
namespace tevk {

class PIXELS;
class POLY_BASE;

/// Whether the area that an outline of a palette image encloses has one colour, as drawn boxes have. Photographs and
/// areas whose colour changes gradually haven't.
bool has_plain_colour(const PIXELS& image, const POLY_BASE& outline);

}  // namespace tevk
