/*
 * Implements what regions do as nodes of the outline tree: copying, merging, turning and freeing
 * their contents, and the search for regions above a node. A region owns its lists, and merge
 * moves list entries to another region instead of copying them. Text lines point back to their
 * region, so that pointer has to follow whenever lines move.
 */
#include "engine/model/regions/region.h"

#include "engine/model/codes/page_languages.h"

namespace tevk {

const char* region_type_name(REGION_TYPE type) {
  static constexpr const char* names[] = {
      "TEXT_REGN",   "TABLE_REGN", "GRAPHIC_REGN",    "PICTURE_REGN", "NOISE_REGN",    "BOX_REGN",    "CELL_REGN",
      "NONBOX_REGN", "CONT_REGN",  "CONT_TABLE_REGN", "CONT_GR_REGN", "CONT_COL_REGN", "IGNORE_REGN", "NOPARSE_REGN",
  };
  // The names are indexed by the enum's value, so both must keep the same order; CONT_REGN is 8
  // and finds the ninth name.
  return type >= TEXT_REGN && type <= NOPARSE_REGN ? names[type] : "UNKNOWN";
}

POLY_REGN::POLY_REGN() : POLY_VECT(POLYT_REGN) {}

POLY_REGN::~POLY_REGN() {
  forget_dying_region(this);
  blocking_record.reset();
  cell_maps.reset();
  owned_node.reset();
  delete_poly_list(nodes);
  free_wordgraph_nodes(graph_nodes);
  textline_list_clear(text_lines);
  delete_clump_list(white_gaps);
  delete_clump_list(rule_lines);
  group_list_clear(noise_groups);
  group_list_clear(loose_groups);
  group_list_clear(groups);
}

void POLY_REGN::release_contents() {
  blocking_record.reset();
  cell_maps.reset();
  owned_node.reset();
  delete_clump_list(rule_lines);
  group_list_clear(groups);
  free_steps();
}

void POLY_REGN::copy_attributes(const POLY_REGN& other) {
  POLY_VECT::copy(other);
  // Assigns only the REGION_ATTRIBUTES part. Fields declared in POLY_REGN itself are left alone,
  // so a duplicate starts with order_index -1.
  static_cast<REGION_ATTRIBUTES&>(*this) = other;
  region_flags_ = other.region_flags_;
  text_hint_ = other.text_hint_;
  table_hint_ = other.table_hint_;
  graphic_hint_ = other.graphic_hint_;
}

POLY_BASE* POLY_REGN::duplicate() const {
  POLY_REGN* copy = new POLY_REGN;
  copy->copy_attributes(*this);
  return copy;
}

void POLY_REGN::merge(POLY_REGN& other) {
  // Must come before the splice, while the other's lines can still be told from this region's own.
  for (TEXT_LINE* line : other.text_lines) line->region = this;
  groups.splice_back(other.groups);
  loose_groups.splice_back(other.loose_groups);
  rule_lines.splice_back(other.rule_lines);
  text_lines.splice_back(other.text_lines);
  graph_nodes.splice_back(other.graph_nodes);

  // Compared before add_counts raises text_score: with 40 here and 60 there, the other's flags and
  // x_height win, and the score then becomes 100.
  const bool other_is_larger = other.text_score > text_score;
  if (other_is_larger) region_flags_ = other.region_flags_;
  if (other_is_larger || x_height == 0) x_height = other.x_height;
  adopt_children(other.children);
  add_counts(other);
  // Comes last, since the flags may just have been taken from the other region.
  if (region_type != TEXT_REGN) set_flags(RegionFlag::vertical_text, false);
}

void POLY_REGN::add_counts(const POLY_REGN& other) {
  text_score += other.text_score;
  box |= other.box;
}

void POLY_REGN::rotate(Turn turn, I2COORD extent, bool with_children) {
  // Passes false because the children are turned at the end, and must not be turned twice.
  POLY_VECT::rotate(turn, extent, false);
  for (CHAR_GROUP* group : groups) group_rotate(*group, turn, extent);
  for (CLUMP* clump : rule_lines) clump->rotate(turn, extent);
  for (CLUMP* clump : white_gaps) clump->rotate(turn, extent);
  for (TEXT_LINE* line : text_lines) {
    line->box = turn == Turn::Right ? line->box.rotate_right(extent) : line->box.rotate_left(extent);
  }
  if (with_children) rotate_children(turn, extent);
}

int POLY_REGN::counted_area() const {
  switch (region_type) {
    case CONT_REGN:
      return area;
    case TABLE_REGN:
    case BOX_REGN:
    case CELL_REGN:
    case CONT_TABLE_REGN:
      // A cell with an area of 500 counts as -500 when it is a hole; CONT_REGN ignores that flag.
      return test_flag(NodeFlag::hole) ? -area : area;
    default:
      return 0;
  }
}

POLY_REGN* find_region_ancestor(const POLY_BASE* node, REGION_TYPE type) {
  // Starts at the parent, so the node itself is never the answer. Nodes that aren't regions are
  // passed over.
  for (POLY_BASE* above = node->parent; above; above = above->parent) {
    POLY_REGN* region = as_region(above);
    if (region && region->region_type == type) return region;
  }
  return nullptr;
}

POLY_REGN* enclosing_region(const POLY_BASE& node) {
  for (POLY_BASE* above = node.parent; above; above = above->parent) {
    if (POLY_REGN* region = as_region(above)) return region;
  }
  return nullptr;
}

}  // namespace tevk
