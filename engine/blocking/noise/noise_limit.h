#pragma once
namespace tevk {

class POLY_REGN;
struct SpeckCounts;

/// Whether the region's strokes are so thick that larger specks belong to them.
bool has_thick_strokes(const POLY_REGN& region);

struct NoiseLimit {
  int area = 0;           // of the largest outline that is noise
  bool is_final = false;  // the dots are so large that nothing below the limit can be text
};
/// From the region's dots and strokes, and from how speckled it is.
NoiseLimit find_noise_limit(const POLY_REGN& region, const SpeckCounts& specks);

}  // namespace tevk
