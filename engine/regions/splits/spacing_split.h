#pragma once
// Cuts text regions where the look of their lines changes. New regions enter the list before the old one.
namespace tevk {

struct BlockingPage;

enum class SplitRegions { all, narrow_columns };
void split_regions_by_spacing(BlockingPage& page, SplitRegions which = SplitRegions::all);

}  // namespace tevk
