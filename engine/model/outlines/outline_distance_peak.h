#pragma once
#include <cstdint>
#include <vector>

namespace tevk {

class POLY_STEP;
class SCANLINE_TABLE;
struct I2BOX;

/// How deep the ink inside an outline is: 1 for a stroke of one pixel. The buffer can be used again and again.
int outline_distance_peak(const POLY_STEP& outline, std::vector<uint8_t>& buffer);
/// The same for all that the outlines of a table enclose in a box.
int distance_peak(const SCANLINE_TABLE& table, const I2BOX& box, std::vector<uint8_t>& buffer);

}  // namespace tevk
