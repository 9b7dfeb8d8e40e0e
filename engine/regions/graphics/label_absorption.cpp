// Text that belongs to a graphic, as labels do, becomes a part of it.
#include "engine/regions/graphics/label_absorption.h"

#include <algorithm>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/regions/region.h"
#include "engine/regions/graphics/enclosing_graphic.h"
#include "engine/regions/graphics/text_tests.h"
#include "engine/regions/outlines/line_cutting.h"
#include "engine/regions/outlines/sibling_trimming.h"
#include "host/image/image.h"

namespace tevk {
namespace {

// Climbs from the text's enclosing region to the nearest one that is a graphic; null when there is
// none.
POLY_REGN* graphic_around(const POLY_REGN& text) {
  POLY_REGN* around = enclosing_region(text);
  while (around && !around->is_graphic()) around = enclosing_region(*around);
  return around;
}

// Notes in each text the graphic that may claim it. One found by the neighbourhood search wins
// over one around the text, but the lines of the latter are cut at the text in either case.
void find_graphics_of_text(BlockingPage& page) {
  Neighbourhood neighbourhood;
  for (POLY_REGN* text : page.text_regions) {
    POLY_REGN* around = graphic_around(*text);
    if (around) cut_lines_at_text(*around, text->text_lines);
    POLY_REGN* beside = find_enclosing_graphic(*text, neighbourhood, page);
    text->enclosing_graphic = beside ? beside : around;
  }
}

/// Of the text that is a part of the graphic already.
int score_of_labels(const POLY_REGN& graphic) {
  int score = 0;
  for_subtree<const POLY_BASE>(graphic, [&score](const POLY_BASE& node) {
    const POLY_REGN* region = as_region(&node);
    // A negative score counts as 0, so that it can't eat up the others.
    if (region && region->region_type == CONT_GR_REGN) score += std::max(0, region->text_score);
  });
  return score;
}

/// The text in a graphic and close to it.
struct NearbyText {
  int score = 0;
  int members = 0;
  // Regions by their members; what can't be a label counts as large.
  int small = 0;
  int middle = 0;
  int large = 0;

  void add(const POLY_REGN& text) {
    score += text.text_score;
    members += blocking_of(text).member_count;
  }
  void add_label(const POLY_REGN& text) {
    constexpr int kSmall = 9, kLarge = 25;
    const int count = blocking_of(text).member_count;
    // 8 members count as small, 9 to 25 as middle, 26 as large.
    ++(count > kLarge ? large : count < kSmall ? small : middle);
    add(text);
  }
  // With 1 large, 2 middle and 6 small ones, 5 < 6 holds. Without any text both tests fail.
  bool is_mostly_small() const { return 3 * large + middle < small || 3 * large < middle; }
};

/// Text that can't belong to the graphic forgets it.
NearbyText find_labels(const POLY_REGN& graphic, const BlockingPage& page) {
  NearbyText nearby;
  for (POLY_REGN* text : page.text_regions) {
    if (text->enclosing_graphic != &graphic) continue;
    if (text_region_absorbable(graphic, *text, page)) {
      nearby.add_label(*text);
      continue;
    }
    // Text that can't be a label adds its score and members only when its box lies in the graphic,
    // but it counts as large in either case.
    if (graphic.box.contains(text->box)) nearby.add(*text);
    ++nearby.large;
    text->enclosing_graphic = nullptr;
  }
  return nearby;
}

int members_inside(const POLY_REGN& graphic, const ISLIST<POLY_REGN>& text_regions) {
  int count = 0;
  for (const POLY_REGN* text : text_regions) {
    if (graphic.box.contains(text->box)) count += blocking_of(*text).member_count;
  }
  return count;
}

bool is_short(const POLY_REGN& text, int resolution) {
  constexpr int kMostMembers = 8;
  // At a resolution of 300 the text may be 450 pixels wide.
  return blocking_of(text).member_count <= kMostMembers && 2 * text.box.width() <= 3 * resolution;
}

/// Whether there was any that may go.
bool take_in_labels(POLY_REGN& graphic, const NearbyText& nearby, BlockingPage& page) {
  const int resolution = page.image.y_resolution();
  // Where there is much other text, only short pieces are labels.
  const bool takes_short_only = members_inside(graphic, page.text_regions) > 2 * nearby.members;
  bool has_taken = false;
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  at.begin();
  while (POLY_REGN* text = *at) {
    if (text->enclosing_graphic != &graphic || text->text_hint() == Hint::yes ||
        (takes_short_only && !is_short(*text, resolution))) {
      at.next();
      continue;
    }
    // Removing moves the iterator on, so no step follows. The text then changes its place in the
    // tree: it leaves its old siblings before it becomes a child of the graphic.
    at.remove();
    text->enclosing_graphic = nullptr;
    text->region_type = CONT_GR_REGN;
    siblings_of(page, *text).remove(text);
    graphic.add_child(text);
    graphic.set_flags(RegionFlag::changed, true);
    has_taken = true;
  }
  return has_taken;
}

}  // namespace

// Assigns text to graphics first, then weighs each graphic's text and takes in its labels, and at
// last clears the assignments that are left. `enclosing_graphic` thus means nothing after this
// call.
bool trim_text(BlockingPage& page) {
  constexpr int kMostMembers = 150;
  find_graphics_of_text(page);
  bool has_taken = false;
  for (POLY_REGN* graphic : page.other_regions) {
    const NearbyText nearby = find_labels(*graphic, page);
    // Goes on when small text prevails, or when the new text scores less than the labels that are
    // there already. PDF pages stop here, after `find_labels` has run.
    if (page.pdf_parse || (!nearby.is_mostly_small() && nearby.score >= score_of_labels(*graphic))) continue;
    if (nearby.score >= 10 * page.image.y_resolution() || nearby.members >= kMostMembers) continue;
    has_taken |= take_in_labels(*graphic, nearby, page);
  }
  for (POLY_REGN* text : page.text_regions) text->enclosing_graphic = nullptr;
  return has_taken;
}

}  // namespace tevk
