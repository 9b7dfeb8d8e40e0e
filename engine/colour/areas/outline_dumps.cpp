/*
 * Turns a list of nodes into a text file with one record per node, parents before what lies below
 * them. The two entry points differ in the content they pass down: it decides which nodes get a
 * record, which form the record has and which children are listed. Nodes are named by their
 * addresses, so parent and child entries can be matched within a dump but not between runs.
 */
#include "engine/colour/areas/outline_dumps.h"

#include <fstream>
#include <utility>
#include <vector>

#include "engine/model/regions/region.h"
#include "engine/params/zones.h"
#include "host/base/settings.h"

namespace tevk {
namespace {

enum class Content { outlines, regions };

void write_box(std::ostream& out, const POLY_BASE& node) {
  const I2BOX& box = node.box;
  out << "Box(" << box.left << ',' << box.top << ',' << box.right << ',' << box.bottom << ")\n";
  out << "Color=" << node.get_color() << '\n';
}

const char* plain_type(const POLY_REGN& region) {
  const REGION_TYPE type = region.region_type;
  const bool is_plain = type == TEXT_REGN || type == TABLE_REGN || type == GRAPHIC_REGN || type == CONT_REGN;
  return is_plain ? region_type_name(type) : "Another";
}

void write_outline(std::ostream& out, const POLY_BASE& node) {
  // Indexed by `kind`, so the names must stay in the order of its values.
  constexpr const char* kKinds[] = {"POLYT_BASE", "POLYT_STEP", "POLYT_VECT", "POLYT_REGN"};
  out << "Type:" << kKinds[node.kind] << '\n';
  if (const POLY_REGN* region = as_region(&node)) out << "Region Type:" << region->region_type << ", \n";
  out << node.flags().word() << '\n';
  write_box(out, node);
}

void write_region(std::ostream& out, const POLY_REGN& region) {
  out << "Type:" << plain_type(region) << '\n';
  out << (region.test_shape(ShapeFlag::rectangular) ? "RECTANGULAR\n"
          : region.test_shape(ShapeFlag::regular)   ? "REGULAR\n"
                                                    : "ANOTHER\n");
  write_box(out, region);
  out << "Area=" << region.area << '\n';
}

void write_nodes(std::ostream& out, const DLIST<POLY_BASE>& nodes, Content content) {
  const auto is_written = [content](const POLY_BASE& node) { return content == Content::outlines || as_region(&node); };
  for (const POLY_BASE* node : nodes) {
    // The whole branch is passed over with the node: a region below a skipped node gets no record
    // either.
    if (!is_written(*node)) continue;
    out << "\nId:" << node << ",parent:" << node->parent << '\n';
    content == Content::regions ? write_region(out, *as_region(node)) : write_outline(out, *node);
    std::vector<std::pair<int, const POLY_BASE*>> children;
    int number = 0;
    for (const POLY_BASE* child : node->children) {
      // The number is the place among all children, so gaps show what was left out: a vector node
      // followed by two regions gives 1 and 2 in a dump of regions, with nchildren 2.
      if (is_written(*child)) children.emplace_back(number, child);
      ++number;
    }
    out << "nchildren:" << children.size() << '\n';
    for (const auto& [place, child] : children) out << place << ". child: " << child << '\n';
    write_nodes(out, node->children, content);
  }
}

void write_file(const char* name, const DLIST<POLY_BASE>& nodes, Content content) {
  if (!cpparse_writeoutlinetree) return;
  const auto path = debug_file(name);
  if (!path) return;
  std::ofstream out(*path);
  out << "\nBegin:\n";
  write_nodes(out, nodes, content);
  out << "\nEnd.\n";
}

}  // namespace

void dump_outlines(const char* name, const DLIST<POLY_BASE>& nodes) { write_file(name, nodes, Content::outlines); }
void dump_regions(const char* name, const DLIST<POLY_BASE>& nodes) { write_file(name, nodes, Content::regions); }

}  // namespace tevk
