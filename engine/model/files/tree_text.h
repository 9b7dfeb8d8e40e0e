#pragma once
// Text files of outline trees: all nodes for reading along, or the regions alone, which can be read back.
#include <optional>
#include <string>

#include "engine/model/outlines/outline_node.h"
#include "host/base/list.h"

namespace tevk {

/// Writes every node below and with the root; false when the file isn't complete.
bool write_outline_tree_text(const std::string& path, const POLY_BASE& root);

/// Writes the regions of the lists with all regions below them; false when the file isn't complete.
bool write_polygon_file(const std::string& path, const DLIST<POLY_BASE>& regions, const DLIST<POLY_BASE>* more_regions,
                        int dpi);

struct POLYGON_FILE {
  int dpi = 0;
  OwnedNodes regions;
};
/// None for a file that is damaged anywhere.
std::optional<POLYGON_FILE> read_polygon_file(const std::string& path);

}  // namespace tevk
