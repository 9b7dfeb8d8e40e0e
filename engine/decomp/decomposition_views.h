#pragma once
// What a developer sees of a decomposition: windows and dumps in the debug folder.
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class PIXELS;
class POLY_BASE;

/// The groups by how their text runs.
void show_groups(const DLIST<CHAR_GROUP>& groups, const PIXELS& image);
/// Outlines traced on a map of that size: all of them, and then only the outer ones.
void show_map_outlines(const DLIST<POLY_BASE>& tree, I2COORD map_size);

/// The outlines by what became of them; only while the parameter `imf_MRC_savelayers` is set.
void show_clumps_window(const DLIST<POLY_BASE>& tree, const PIXELS& image);
/// The tree as text, under the same parameter.
void dump_outlines(const DLIST<POLY_BASE>& tree, const char* file_name);

/// What the tree holds, in numbers, for the debug log. The `_Info_total_` parameters keep them.
void log_outline_counts(const DLIST<POLY_BASE>& tree);

}  // namespace tevk
