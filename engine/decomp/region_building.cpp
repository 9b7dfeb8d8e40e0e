#include "engine/decomp/region_building.h"

#include <optional>
#include <vector>

#include "engine/decomp/alignment/rotated_analysis.h"
#include "engine/decomp/box_types.h"
#include "engine/decomp/child_places.h"
#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/limits.h"
#include "engine/decomp/maps/region_maps.h"
#include "engine/decomp/outlines/drawings.h"
#include "engine/decomp/outlines/page_rectangle.h"
#include "engine/decomp/region_edits.h"
#include "engine/decomp/text_maps.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"

namespace tevk {
namespace {

constexpr std::size_t kManySiblings = 100;

bool holds_nothing(const POLY_REGN& region) {
  return region.text_hint() == Hint::no && region.table_hint() == Hint::no && region.graphic_hint() == Hint::no;
}

/// What is known of the region around it holds for this one too, except that it needn't be text if the other is.
void inherit_hints(POLY_REGN& region) {
  const POLY_BASE* above = region.parent;
  while (above && above->kind != POLYT_REGN) above = above->parent;
  const POLY_REGN* outer = as_region(above);
  if (!outer) return;
  region.set_graphic_hint(outer->graphic_hint());
  region.set_table_hint(outer->table_hint());
  region.set_text_hint(outer->text_hint() == Hint::yes ? Hint::undecided : outer->text_hint());
}

class RegionBuilder {
 public:
  RegionBuilder(const DecompositionRun& run, ISLIST<POLY_REGN>* collected) : run_(run), collected_(collected) {}

  /// Builds the regions of the node that the iterator stands on, and puts what it became into its place.
  POLY_BASE* build_at(DLIST_ITERATOR<POLY_BASE>& at, int levels);

 private:
  POLY_BASE* build(POLY_BASE* node, int levels);
  int build_children(POLY_BASE& node, int levels);
  bool is_open(const POLY_BASE& node) const;
  void take_clumps(const POLY_BASE& node, DLIST<CHAR_GROUP>& groups);
  void keep_only_chains(POLY_STEP& outline);
  POLY_REGN* make_region(POLY_BASE& node, DLIST<CHAR_GROUP>& groups, int levels);
  void enclose_siblings(POLY_REGN& box, const POLY_BASE& node, DLIST<CHAR_GROUP>& groups, int levels);

  const DecompositionRun& run_;
  ISLIST<POLY_REGN>* collected_;
  /// The children of a node while they are built one after the other.
  struct Siblings {
    std::optional<ChildPlaces> places;  // from the first frame among many on
    I2COORD centre;                     // at which the child in work is filed there
  };
  std::vector<Siblings> open_siblings_;    // from the top node down
  std::vector<POLY_BASE*> open_outlines_;  // kept for its storage
};

POLY_BASE* RegionBuilder::build_at(DLIST_ITERATOR<POLY_BASE>& at, int levels) {
  POLY_BASE* node = *at;
  POLY_BASE* built = build(node, levels);
  if (built == node) return node;
  at.append_after(built);
  at.remove();
  POLY_REGN* region = as_region(built);
  if (run_.tree_given) {
    region->children.append_at_end(node);
    node->parent = region;
  } else {
    region->owned_node.reset(node);
  }
  return region;
}

/// Answers the node, or the region that took its children over.
POLY_BASE* RegionBuilder::build(POLY_BASE* node, int levels) {
  if (levels == 0 || node->test_flag(NodeFlag::clump)) return node;
  POLY_REGN* region = as_region(node);
  if (region && region->graphic_hint() == Hint::yes) {
    region->region_type = PICTURE_REGN;
    return region;
  }
  const int inner_regions = build_children(*node, levels);
  if (run_is_cancelled() || (region && holds_nothing(*region))) return node;

  if (region && region->region_type == CONT_TABLE_REGN && run_.finds_rotated_text()) settle_unvoted_clumps(*region);
  DLIST<CHAR_GROUP> groups;
  take_clumps(*node, groups);
  if (region && region->parent && inner_regions > 0 && region->text_hint() == Hint::yes) {
    flatten_undecided_regions(*region, groups);
  }
  if (groups.empty() && inner_regions == 0 && !(region && holds_drawing(*region))) return node;

  if (!region) region = make_region(*node, groups, levels);
  region->set_flag(NodeFlag::made_region, true);
  region->groups.splice_back(groups);
  if (run_is_cancelled()) return region;
  if (collected_) {
    maps_of(*region);
    collected_->append_at_end(region);
  } else {
    compute_text_maps(run_, *region);
    type_boxes(run_, *region, inner_regions > 0);
  }
  if (!run_.force_sure_text && region->region_type == TABLE_REGN) merge_table_text_regions(*region);
  return region;
}

/// Answers how many of the children became regions or were ones.
int RegionBuilder::build_children(POLY_BASE& node, int levels) {
  int regions = 0;
  open_siblings_.emplace_back();
  DLIST_ITERATOR<POLY_BASE> at(node.children);
  for (POLY_BASE* child = at.begin(); child && !run_is_cancelled(); child = at.next()) {
    if (!is_open(*child)) continue;
    open_siblings_.back().centre = child->box.centre();
    POLY_BASE* built = build_at(at, levels - 1);
    if (auto& [places, centre] = open_siblings_.back(); places) places->replace(child, centre, built);
    regions += built->kind == POLYT_REGN;
    node.box |= built->box;
  }
  open_siblings_.pop_back();
  return regions;
}

/// Whether there may be regions in a node that aren't built yet.
bool RegionBuilder::is_open(const POLY_BASE& node) const {
  if (node.children.empty() || node.get_tag() > kStraightEdges) return false;  // higher tags are kinds of lines
  if (run_.tree_given && node.test_flag(NodeFlag::line_part)) return false;
  return !node.test_flag(Flags(NodeFlag::clump) | NodeFlag::made_region);
}

/// Makes character groups of the clumps directly below the node.
void RegionBuilder::take_clumps(const POLY_BASE& node, DLIST<CHAR_GROUP>& groups) {
  CancelPoll poll;
  for (POLY_BASE* child : node.children) {
    if (poll.is_cancelled()) return;
    POLY_STEP* outline = as_chain(child);
    if (!outline || !outline->test_flag(NodeFlag::clump)) continue;
    groups.append_at_end(group_init_from_outline(outline));
    keep_only_chains(*outline);
  }
}

/// Dissolves everything inside a clump but its holes and what is in them.
void RegionBuilder::keep_only_chains(POLY_STEP& outline) {
  if (outline.children.empty()) return;
  open_outlines_.assign(1, &outline);
  while (!open_outlines_.empty()) {
    POLY_BASE& parent = *open_outlines_.back();
    open_outlines_.pop_back();
    DLIST_ITERATOR<POLY_BASE> at(parent.children);
    for (POLY_BASE* node = at.begin(); node;) {
      if (node->kind == POLYT_STEP) {
        if (!node->children.empty()) open_outlines_.push_back(node);
        node = at.next();
        continue;
      }
      for (POLY_BASE* inner : node->children) inner->parent = &parent;
      at.splice_after(node->children);
      delete_poly(at.remove());
      node = *at;
    }
  }
}

/// A region in the place of an outline. The outline's groups may be joined by those that the region encloses.
POLY_REGN* RegionBuilder::make_region(POLY_BASE& node, DLIST<CHAR_GROUP>& groups, int levels) {
  constexpr int kPolygonScale = 8, kPolygonTolerance = 2;
  POLY_REGN* region = new POLY_REGN;
  if (const POLY_STEP* chain = as_chain(&node)) {
    const bool is_rectangle = chain_to_region_polygon(*region, *chain, kPolygonScale, kPolygonTolerance) == 4 ||
                              fit_page_rectangle(*region, run_.image->size());
    region->region_type = is_rectangle ? BOX_REGN : CONT_GR_REGN;
  } else {
    region->copy(static_cast<const POLY_VECT&>(node));
    region->region_type = CONT_REGN;
  }
  region->parent = node.parent;
  inherit_hints(*region);
  if (region->region_type == BOX_REGN && node.parent) enclose_siblings(*region, node, groups, levels);
  if (node.kind == POLYT_STEP) region->set_flags(RegionFlag::inverse, node.test_flag(NodeFlag::hole) != groups.empty());
  region->adopt_children(node.children);
  return region;
}

/// What a frame's outline doesn't enclose may still lie inside the frame's rectangle.
void RegionBuilder::enclose_siblings(POLY_REGN& box, const POLY_BASE& node, DLIST<CHAR_GROUP>& groups, int levels) {
  DLIST<POLY_BASE>& siblings = node.parent->children;
  auto& [places, centre] = open_siblings_.back();
  if (!places && siblings.size() >= kManySiblings) {
    places.emplace(*node.parent);
    centre = node.box.centre();
  }
  DLIST<POLY_BASE> inside;
  if (places) {
    std::vector<POLY_BASE*> near = places->find_in(box.box);
    std::erase(near, &node);
    box.nest_nodes(near, siblings, inside);
    places->remove(inside);
  } else {
    box.nest_list(siblings, inside, &node);
  }
  box.adopt_children(inside);
  build_children(box, levels);
  take_clumps(box, groups);
}

}  // namespace

void build_regions(const DecompositionRun& run, DLIST<POLY_BASE>& tree, ISLIST<POLY_REGN>* collected) {
  RegionBuilder builder(run, collected);
  DLIST_ITERATOR<POLY_BASE> at(tree);
  for (POLY_BASE* root = at.begin(); root && !run_is_cancelled(); root = at.next()) {
    builder.build_at(at, kDeepestRegions);
  }
}

}  // namespace tevk
