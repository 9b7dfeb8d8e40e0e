#pragma once
// Joins regions that stand one above the other.
namespace tevk {

class POLY_REGN;
struct BlockingPage;

void join_regions_vertically(BlockingPage& page);
/// Gives up small marked regions inside others.
void dissolve_small_marked_regions(BlockingPage& page);

// These answer how many joins were made.
int join_overlapping_regions(BlockingPage& page);

/// Columns of numbers and of bullets or list marks. `split_by_spacing` cuts them again where their spacing changes.
int join_digit_columns(BlockingPage& page, bool split_by_spacing);
int join_marker_columns(BlockingPage& page, bool split_by_spacing);

}  // namespace tevk
