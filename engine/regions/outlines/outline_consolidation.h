#pragma once
// Straightens the outlines of regions where nothing else needs the room.
namespace tevk {

class POLY_REGN;
struct BlockingPage;

/// Fills notches and steps of a region's outline, or makes it a rectangle.
void consolidate_outline(POLY_REGN& region, const BlockingPage& page);

/// Whether a region must keep out of another one that isn't text. The other is neither the region nor in it.
bool must_keep_clear(const POLY_REGN& region, const POLY_REGN& other);

}  // namespace tevk
