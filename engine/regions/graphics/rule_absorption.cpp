#include "engine/regions/graphics/rule_absorption.h"

#include <vector>

#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/regions/region.h"
#include "engine/regions/outlines/covering_boxes.h"
#include "engine/regions/outlines/outline_consolidation.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD polygon_rule_reach{20};  // pixels between a graphic and the rules that it takes in
INT_THRESHOLD polygon_rule_inset{20};  // pixels at a rule's ends that needn't lie along the graphic

bool is_clear(const POLY_REGN& graphic, const I2BOX& box, const BlockingPage& page) {
  for (const POLY_REGN* text : page.text_regions) {
    if (!lies_in(*text, graphic) && text->box_overlap_area(box) != 0) return false;
  }
  for (const POLY_REGN* other : page.other_regions) {
    if (must_keep_clear(graphic, *other) && other->box_overlap_area(box) != 0) return false;
  }
  return true;
}

bool lies_in_inner_text(const POLY_REGN& graphic, const I2BOX& rule, const BlockingPage& page) {
  for (const POLY_REGN* text : page.text_regions) {
    if (lies_in(*text, graphic) && text->contains_box(rule)) return true;
  }
  return false;
}

/// Grows the graphic over a rule that runs along it, when the graphic lies on that side: 1 to the right or below, -1 to
/// the left or above.
bool take_in_rule(POLY_REGN& graphic, const I2BOX& rule, int side, const BlockingPage& page) {
  const bool is_upright = rule.width() <= rule.height();
  I2COORD step;
  (is_upright ? step.x : step.y) = static_cast<int16_t>(side * polygon_rule_reach);
  I2BOX inside = rule, reach = rule;
  inside.translate(step);
  reach |= inside;
  inside.outset(is_upright ? 0 : -polygon_rule_inset, is_upright ? -polygon_rule_inset : 0);
  if (!is_clear(graphic, reach, page) || !graphic.contains_box(inside)) return false;

  std::vector<I2BOX> boxes = covering_boxes(graphic);
  boxes.push_back(reach);
  set_outline_round(graphic, boxes);
  graphic.simplify();
  consolidate_outline(graphic, page);
  return true;
}

/// Takes in a region's rules along the graphic, and drops those inside it. Whether the graphic has grown.
bool take_in_rules_of(POLY_REGN& holder, POLY_REGN& graphic, const BlockingPage& page) {
  bool has_grown = false;
  DLIST_ITERATOR<CLUMP> at(holder.rule_lines);
  at.begin();
  while (const CLUMP* rule = *at) {
    const bool is_inside = graphic.contains_box(rule->box);
    const bool is_taken =
        !is_inside && (take_in_rule(graphic, rule->box, 1, page) || take_in_rule(graphic, rule->box, -1, page));
    has_grown |= is_taken;
    if (is_taken || (is_inside && !lies_in_inner_text(graphic, rule->box, page))) {
      delete at.remove();
    } else {
      at.next();
    }
  }
  return has_grown;
}

}  // namespace

void absorb_rule_lines_into_graphics(BlockingPage& page) {
  for (POLY_REGN* graphic : page.other_regions) {
    if (!graphic->is_graphic() || graphic->graphic_hint() == Hint::yes) continue;
    for (POLY_REGN* holder = graphic; holder; holder = enclosing_region(*holder)) {
      while (take_in_rules_of(*holder, *graphic, page)) continue;
    }
  }
}

}  // namespace tevk
