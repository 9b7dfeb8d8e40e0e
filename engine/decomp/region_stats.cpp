/*
 * Measures subtrees by adding up text scores, ink areas and line lengths, and answers questions
 * about what they contain. The sums come from a recursion that picks a rule by node kind and
 * region type and goes down a limited number of levels. Yes-or-no questions stop at the first node
 * that fits. The same scores also decide which text regions are too weak to remain text.
 */
#include "engine/decomp/region_stats.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/decomp/groups/clear_label.h"
#include "engine/decomp/limits.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// A text region with more groups in its list stays one, whatever its score.
constexpr std::size_t kMostWeakGroups = 30;

unsigned absolute_area(const POLY_BASE& node) { return static_cast<unsigned>(std::abs(node.area)); }

bool is_region_of(const POLY_BASE* node, std::initializer_list<REGION_TYPE> types) {
  const POLY_REGN* region = as_region(node);
  return region && std::ranges::find(types, region->region_type) != types.end();
}

SubtreeStats stats_of(const POLY_BASE& node, int levels);

SubtreeStats stats_of_text(const POLY_REGN& region) {
  SubtreeStats stats;
  stats.text_score = region.text_score;
  double heights = 0;
  for (const POLY_BASE* child : region.children) {
    stats.text_ink_area += absolute_area(*child);
    heights += child->box.height();
  }
  if (!region.children.empty() && region.text_score > 0) {
    // Height times score lets a caller get a weighted mean by dividing the sums. Score 10 at mean
    // height 20 and score 30 at 40 give 200 + 1200 = 1400, and 1400 / 40 = 35. A score of zero or
    // less adds no height.
    stats.text_height = region.text_score * (heights / static_cast<double>(region.children.size()));
  }
  return stats;
}

SubtreeStats stats_of_chain(const POLY_BASE& chain) {
  SubtreeStats stats;
  if (chain.get_tag() > kStraightEdges) {  // a kind of line
    stats.line_kind_area = absolute_area(chain);
  } else {
    (chain.test_flag(NodeFlag::text_like) ? stats.line_art_area : stats.solid_area) = absolute_area(chain);
  }
  return stats;
}

/// The sides of a box's cells are no content of it.
bool is_cell_side(const POLY_BASE& node) {
  const ClumpKind kind = static_cast<ClumpKind>(node.get_tag());
  return node.kind == POLYT_STEP && (kind == ClumpKind::cell_row || kind == ClumpKind::cell_column);
}

SubtreeStats stats_of_content(const POLY_BASE& node, int levels) {
  SubtreeStats stats;
  if (levels == 0) return stats;
  const bool is_box = is_region_of(&node, {BOX_REGN});
  for (const POLY_BASE* child : node.children) {
    // Only boxes leave out their cell sides; elsewhere such outlines count as lines.
    if (!is_box || !is_cell_side(*child)) stats += stats_of(*child, levels - 1);
  }
  if (node.test_flag(NodeFlag::text_like) && !node.test_flag(NodeFlag::line_part)) {
    const unsigned ink = stats.line_art_area + stats.solid_area;
    // A node flagged as text-like has all its ink booked as line art. With 200 of line art and 300
    // solid, text ink of 400 leaves the sum of 500; text ink of 600 outweighs it, and the node's
    // own area is taken instead.
    stats.line_art_area = stats.text_ink_area > ink ? static_cast<unsigned>(std::abs(node.area_sum())) : ink;
    stats.solid_area = 0;
  }
  return stats;
}

SubtreeStats stats_of(const POLY_BASE& node, int levels) {
  // A chain outline answers for itself, and what lies inside it isn't visited.
  if (node.kind == POLYT_STEP) return stats_of_chain(node);
  const POLY_REGN* region = as_region(&node);
  // A plain vector outline adds nothing of its own, only its content.
  if (!region) return stats_of_content(node, levels);

  SubtreeStats stats;
  // Directly inside a cell or a table container, graphics and pictures add no area, though their
  // rule lines still count below.
  const bool is_in_cell = is_region_of(region->parent, {CELL_REGN, CONT_TABLE_REGN});
  switch (region->region_type) {
    case TEXT_REGN:
      stats = stats_of_text(*region);
      break;
    case GRAPHIC_REGN:
      if (!is_in_cell) stats.line_art_area = absolute_area(*region);
      break;
    case PICTURE_REGN:
      if (!is_in_cell) stats.solid_area = absolute_area(*region);
      break;
    default:
      stats = stats_of_content(*region, levels);
  }
  for (const CLUMP* rule : region->rule_lines) stats.line_length += static_cast<unsigned>(rule->length);
  return stats;
}

bool is_nontext(const POLY_BASE& node) {
  return node.kind == POLYT_REGN || node.test_flag(Flags(NodeFlag::clump) | NodeFlag::line_part);
}

template <class Test>
bool any_in_subtree(const POLY_BASE& root, Test test) {
  if (test(root)) return true;
  if (root.children.empty()) return false;
  // A list of open nodes replaces recursion, so a deep tree needs no deep call stack. Children are
  // tested before they are stored, and leaves aren't stored at all.
  std::vector<const POLY_BASE*> open{&root};
  while (!open.empty()) {
    const POLY_BASE* node = open.back();
    open.pop_back();
    for (const POLY_BASE* child : node->children) {
      if (test(*child)) return true;
      if (!child->children.empty()) open.push_back(child);
    }
  }
  return false;
}

bool is_weak(const POLY_REGN& region, int weak_score) {
  switch (region.region_type) {
    case TEXT_REGN:
      // Text is weak only if all four tests agree. With a weak score of 5, a region that scores 5
      // with 30 groups can be demoted, but one with 31 groups stays text.
      return region.text_score <= weak_score && region.groups.size() <= kMostWeakGroups &&
             region.text_hint() != Hint::yes && !is_clear_label(region.groups);
    case TABLE_REGN:
      return region.table_hint() != Hint::yes;
    case NOISE_REGN:
      return !region.test_flags(RegionFlag::keep);
    default:
      // Boxes, pictures and the remaining types count as weak whatever their score.
      return true;
  }
}

}  // namespace

SubtreeStats& SubtreeStats::operator+=(const SubtreeStats& other) {
  text_score += other.text_score;
  text_height += other.text_height;
  line_kind_area += other.line_kind_area;
  text_ink_area += other.text_ink_area;
  line_art_area += other.line_art_area;
  solid_area += other.solid_area;
  line_length += other.line_length;
  return *this;
}

SubtreeStats child_type_stats(const POLY_BASE& node) { return stats_of(node, kDeepestRegions); }

int text_group_area(const POLY_BASE& root) {
  int area = 0;
  for_subtree<const POLY_BASE>(root, [&area](const POLY_BASE& node) {
    const POLY_REGN* region = as_region(&node);
    if (!region || region->region_type != TEXT_REGN) return;
    for (const CHAR_GROUP* group : region->groups) {
      // The signed areas are subtracted, so dark and inverse text offset each other: sums of 500
      // and -200 give -300.
      if (const POLY_STEP* outline = group->outlines.front()) area -= outline->area_sum();
    }
  });
  return area;
}

bool subtree_has_nontext(const POLY_BASE& root) { return any_in_subtree(root, is_nontext); }

bool list_has_region(const DLIST<POLY_BASE>& nodes) {
  const auto is_region = [](const POLY_BASE& node) { return node.kind == POLYT_REGN; };
  for (const POLY_BASE* node : nodes) {
    if (any_in_subtree(*node, is_region)) return true;
  }
  return false;
}

void retype_weak_text_regions(DLIST<POLY_BASE>& nodes, int weak_score) {
  for (POLY_BASE* root : nodes) {
    for_subtree(*root, [weak_score](POLY_BASE& node) {
      POLY_REGN* region = as_region(&node);
      // Only the type changes; hints, groups and children stay, so the walk through the tree isn't
      // disturbed.
      if (region && is_weak(*region, weak_score)) region->region_type = CONT_GR_REGN;
    });
  }
}

}  // namespace tevk
