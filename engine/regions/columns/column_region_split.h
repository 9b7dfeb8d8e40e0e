/*
 * Cuts text regions that reach past a column along its sides.
 */
#pragma once
namespace tevk {

struct BlockingPage;

void split_regions_by_columns(BlockingPage& page);

}  // namespace tevk
