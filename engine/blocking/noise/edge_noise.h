#pragma once
namespace tevk {

struct BlockingPage;

/// Makes noise of graphics beside the page's text, and trims text regions at its edge.
void remove_edge_noise(BlockingPage& page);
/// The same inside boxes and tables.
void clean_box_table_regions(BlockingPage& page);

}  // namespace tevk
