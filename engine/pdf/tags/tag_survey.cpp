/*
 * Finds a place for the tagged records among the regions that the page already has, and then has
 * new regions made of them. Existing regions are sorted into the root, holders and leaves; a
 * record that gets no host is dropped or turned into text. Lists and tables are placed before
 * container overlaps are resolved, because placing them can end containers and change what these
 * hold. Paragraphs are built from the texts that remain after that, and new regions come last.
 */
#include "engine/pdf/tags/tag_survey.h"

#include <algorithm>

#include "engine/params/pdf.h"
#include "engine/pdf/tags/paragraph_boxes.h"
#include "engine/pdf/tags/paragraph_shapes.h"
#include "engine/pdf/tags/tag_records.h"
#include "engine/pdf/tags/tag_views.h"
#include "engine/pdf/tags/tagged_graphics.h"
#include "engine/pdf/tags/tagged_regions.h"

namespace tevk {
namespace {

void show_step(const TAGZONE_STATE& state, std::string_view title) {
  if (pparse_PDF_tagged_debugdetailwin) show_tagged_records(state, title);
}

/// False for a page without regions.
bool find_root(TAGZONE_STATE& state, const DLIST<POLY_BASE>& tree) {
  for (POLY_BASE* node : tree) {
    POLY_REGN* const region = as_region(node);
    if (!region) continue;
    state.root.emplace_back(*region);
    const bool may_hold_text = region->text_hint() != Hint::no || region->table_hint() != Hint::no;
    state.root_usable = (region->region_type == CONT_REGN && may_hold_text) || pparse_PDF_tagged_debugdetailwin;
    return true;
  }
  return false;
}

// The root itself isn't recorded. An outer holder enters the list before those inside it, so
// region_holding finds the outermost one that fits. Boxes are in neither list, but their children
// are still visited.
void collect_region_records(TAGZONE_STATE& state, const POLY_REGN& around) {
  for (POLY_BASE* node : around.children) {
    POLY_REGN* const region = as_region(node);
    if (!region) continue;
    if (region->region_type == CONT_REGN) {
      state.holder_shape.Union(state.holders.emplace_back(*region).shape);
    } else if (region->region_type != BOX_REGN) {
      state.leaf_shape.Union(state.leaves.emplace_back(*region).shape);
    }
    collect_region_records(state, *region);
  }
}

/// The first region that holds all of a box; null for none.
TZ_REGION* region_holding(std::deque<TZ_REGION>& regions, const I2BOX& box) {
  const auto found =
      std::ranges::find_if(regions, [&box](const TZ_REGION& region) { return holds(region.shape, box); });
  return found == regions.end() ? nullptr : &*found;
}

TZ_REGION* usable_root(TAGZONE_STATE& state) { return state.root_usable ? &state.root.front() : nullptr; }

void place_containers(TAGZONE_STATE& state) {
  for (TZ_CONTAINER& container : state.containers) {
    // Touching a leaf leaves the host null, and so does lying partly in a holder or across two of
    // them. Clear of all holders, the container goes to the root if that is usable. No host means
    // discarded.
    if (!meets(state.leaf_shape, container.box)) {
      container.host = !meets(state.holder_shape, container.box)  ? usable_root(state)
                       : holds(state.holder_shape, container.box) ? region_holding(state.holders, container.box)
                                                                  : nullptr;
    }
    container.discarded = !container.host;
  }
}

/// A list or table that can't be one becomes text.
void items_to_text(TAGZONE_STATE& state, TZ_ITEMS& items) {
  items.discarded = true;
  TZ_TEXT& text = state.texts.emplace_back();
  text.id = items.id;
  text.container = items.container;
  text.section = items.section;
  text.order = items.order;
  text.letters = items.letters;
  // Built from the letters, as the box of the list or table may come from its tag and be larger.
  for (const LETTER* letter : text.letters) text.box |= letter->box();
  text.shape = TRGV_Shape(to_rect(text.box));
}

/// Lists and tables that lie on each other: the one that holds the other stays, otherwise the larger one.
void resolve_items_overlap(TAGZONE_STATE& state, TZ_ITEMS& items) {
  bool is_later = false;
  for (TZ_ITEMS& later : state.items) {
    const bool counts = is_later && !later.discarded && meets(items.shape, later.box);
    is_later = is_later || &later == &items;
    if (!counts) continue;
    // With neither inside the other, areas of 400 and 900 let the later one win; equal areas keep
    // the earlier.
    const bool later_wins =
        !holds(items.shape, later.box) && (holds(later.shape, items.box) || items.box.area() < later.box.area());
    items_to_text(state, later_wins ? items : later);
    if (later_wins) return;
  }
}

void place_items(TAGZONE_STATE& state, TZ_ITEMS& items) {
  if (meets(state.leaf_shape, items.box)) {
    // Wholly inside one leaf, the list or table is dropped; if it just touches leaves or spans
    // several, its letters live on as text.
    if (region_holding(state.leaves, items.box)) {
      items.discarded = true;
    } else {
      items_to_text(state, items);
    }
    return;
  }
  if (meets(state.holder_shape, items.box)) {
    items.host = region_holding(state.holders, items.box);
    if (!items.host) return items_to_text(state, items);
  } else {
    items.host = usable_root(state);
    items.discarded = !items.host;
    if (items.discarded) return;
  }
  // Foreign containers go before the last two checks, so they stay discarded even if this becomes
  // text below.
  for (TZ_CONTAINER& container : state.containers) {
    if (&container != items.container && meets(items.shape, container.box)) container.discarded = true;
  }
  const auto is_inside = [&items](const TZ_TEXT& text) { return holds(items.shape, text.box); };
  if (std::ranges::any_of(state.texts, is_inside)) return items_to_text(state, items);
  resolve_items_overlap(state, items);
}

/// Whether a container still holds more than one list or table.
bool holds_several(const TAGZONE_STATE& state, const TZ_CONTAINER& container) {
  const auto is_inside = [&container](const TZ_RECORD& record) {
    return !record.discarded && record.container == &container;
  };
  // False just when one live list or table is all that points to the container. None at all also
  // gives true, so a container with texts alone is kept.
  return std::ranges::count_if(state.items, is_inside) != 1 || std::ranges::any_of(state.graphics, is_inside) ||
         std::ranges::any_of(state.texts, is_inside);
}

void resolve_container_overlaps(TAGZONE_STATE& state) {
  for (std::size_t i = 0; i < state.containers.size(); ++i) {
    TZ_CONTAINER& container = state.containers[i];
    for (std::size_t k = i + 1; k < state.containers.size() && !container.discarded; ++k) {
      TZ_CONTAINER& later = state.containers[k];
      if (!meets(container.shape, later.box)) continue;
      const bool later_wins = !holds(container.shape, later.box) &&
                              (holds(later.shape, container.box) || container.box.area() < later.box.area());
      (later_wins ? container : later).discarded = true;
    }
    if (container.discarded) continue;
    container.discarded = !holds_several(state, container);
    // Later rounds compare containers further back, so none of them can discard this one any more.
    if (!container.discarded) state.container_shape.Insert(to_rect(container.box));
  }
}

void make_paragraphs(TAGZONE_STATE& state) {
  if (state.texts.empty()) return;
  make_paragboxes(state);
  if (state.paragraphs.empty()) return;
  carve_text_from_graphics(state);
  show_step(state, "Added paragboxes");
  // complete_paragboxes reads the blockers when it sets up its walls, so they have to be collected
  // before it runs.
  collect_blockers(state);
  fix_blocked_paragboxes(state);
  show_step(state, "Added paragboxes");
  complete_paragboxes(state);
  show_step(state, "Complete paragboxes");
}

}  // namespace

void survey_tagged_zones(TAGZONE_STATE& state, DLIST<POLY_BASE>& tree) {
  if (pparse_PDF_tagged_debugdetailwin) show_tagged_regions(state, tree);
  if (!find_root(state, tree)) return;
  collect_region_records(state, *state.root.front().region);
  if (!state.root_usable && state.holders.empty()) return;  // nothing takes what is tagged

  place_containers(state);
  // Tested as its turn comes, because placing one list or table can turn another further back into
  // text.
  for (TZ_ITEMS& items : state.items) {
    if (!items.discarded) place_items(state, items);
  }
  place_graphics(state);
  resolve_container_overlaps(state);
  clip_graphics(state);
  show_step(state, "Surveyed zones");

  make_paragraphs(state);
  clean_graphics(state);
  number_tagged_zones(state);
  make_container_regions(state);
  make_item_regions(state);
  make_graphic_regions(state);
  make_paragbox_regions(state);
  if (pparse_PDF_tagged_debugresultwin) show_tagged_regions(state, tree);
}

}  // namespace tevk
