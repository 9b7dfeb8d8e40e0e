#pragma once
namespace tevk {

class CHAR_GROUP;
class CLUMP_BUCKETS;

/// Finds the band of the text line around a group by the ink beside it. Without one its scores say so.
void compute_clump_band(CLUMP_BUCKETS& grid, CHAR_GROUP& clump);
/// The same for all groups whose band is still to be found.
void compute_clump_bands(CLUMP_BUCKETS& grid);

}  // namespace tevk
