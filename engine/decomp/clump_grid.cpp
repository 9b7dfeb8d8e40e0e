/*
 * Lays a grid of empty buckets over a box. Filing, taking out and draining leave groups and lists
 * as they are, and the lookups answer with empty or zero values.
 */
#include "engine/decomp/clump_grid.h"

namespace tevk {

// The extra column gives the right edge a bucket: a width of 96 makes 7, and offset 96 falls in
// number 6.
CLUMP_BUCKETS::CLUMP_BUCKETS(const I2BOX& box, int dpi, bool)
    : box_(box),
      dpi_(dpi),
      limits_{},
      columns_(box.width() / kBucketSize + 1),
      rows_(box.height() / kBucketSize + 1),
      cells_(static_cast<std::size_t>(columns_) * rows_) {}
CLUMP_BUCKETS::~CLUMP_BUCKETS() = default;

I2COORD CLUMP_BUCKETS::cell_of(I2COORD) const { return {}; }
void CLUMP_BUCKETS::fill(DLIST<CHAR_GROUP>&, uint32_t) {}
void CLUMP_BUCKETS::refill(DLIST<CHAR_GROUP>&) {}
void CLUMP_BUCKETS::remove(CHAR_GROUP&) {}
void CLUMP_BUCKETS::drain(DLIST<CHAR_GROUP>&) {}
bool CLUMP_BUCKETS::drain_vertical(DLIST<CHAR_GROUP>&) { return false; }
void CLUMP_BUCKETS::build_width_map() {}
std::span<const uint32_t> CLUMP_BUCKETS::row_profile(const ClumpWindow&) { return row_profile_; }
void CLUMP_BUCKETS::build_cell_means() {}
int CLUMP_BUCKETS::mean_around(I2COORD) const { return 0; }
ClumpWindow CLUMP_BUCKETS::window(const I2BOX&, double, double) const { return {}; }

}  // namespace tevk
