#pragma once
// What a developer sees of a decomposition: windows and dumps in the debug folder.
#include <string_view>

#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class MANWIN;
class PIXELS;
class POLY_BASE;

/// The groups by how their text runs.
void show_groups(const DLIST<CHAR_GROUP>& groups, const PIXELS& image);
/// Outlines traced on a map of that size: all of them, and then only the outer ones.
void show_map_outlines(const DLIST<POLY_BASE>& tree, I2COORD map_size);

/// A node by what is known of its shape.
void draw_node_by_shape(MANWIN& window, const POLY_BASE& node);

// Only while the parameter `imf_MRC_savelayers` is set.
/// Newly traced outlines, apart from the regions that hold them.
void show_traced_outlines(const PIXELS& image, std::string_view caption, const DLIST<POLY_BASE>& tree);
/// The outlines by what became of them.
void show_clumps_window(const DLIST<POLY_BASE>& tree, const PIXELS& image);
/// The tree as text.
void dump_outlines(const DLIST<POLY_BASE>& tree, const char* file_name);

/// What the tree holds, in numbers, for the debug log. The `_Info_total_` parameters keep them.
void log_outline_counts(const DLIST<POLY_BASE>& tree);

}  // namespace tevk
