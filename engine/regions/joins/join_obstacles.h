#pragma once
// Pictures and other things that stand between text regions.
namespace tevk {

class POLY_REGN;
struct BlockingPage;

/// Whether something near a region, closer than the other one at this distance, parts it from that one's lines.
bool is_parted_by_obstacle(const POLY_REGN& region, const POLY_REGN& other, int distance, const BlockingPage& page);

/// Whether a picture fills the gap between two regions side by side, or one of them belongs to it.
bool is_parted_by_graphic(const POLY_REGN& region, const POLY_REGN& other, const BlockingPage& page);

/// Whether other content of the container that they stand in lies in the gap: tall characters or rules.
bool is_parted_by_content(const POLY_REGN& region, const POLY_REGN& other);

}  // namespace tevk
