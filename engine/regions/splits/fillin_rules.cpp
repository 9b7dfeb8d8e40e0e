/*
 * Lengthens lines of text by the rules or dots that continue them, and joins small ring marks to
 * the text that ends just left of them. For each region, a search proposes one rule at a time;
 * tests against graphics, other text, column rules and the page's columns then attach it, set it
 * aside or end the search. Attaching widens the line and its region, so the next search starts
 * from the new end. The same offsets also tell whether two regions form rows filled in by rules.
 */
#include "engine/regions/splits/fillin_rules.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/splits/rule_tests.h"
#include "host/base/numbers.h"
#include "host/image/image.h"

namespace tevk {
namespace {

I2BOX joined_box(const I2BOX& a, const I2BOX& b) {
  I2BOX both = a;
  both |= b;
  return both;
}

constexpr ClumpKind kSetAside = ClumpKind::cell_row;  // no later step gives these to a text

struct FillinRule {
  CLUMP* rule;
  POLY_REGN* owner;  // of the rule
  TEXT_LINE* line;   // that it continues
};

/// On a turned page only dots are taken.
bool may_continue(const CLUMP& rule, const I2BOX& text, const BlockingPage& page) {
  const I2BOX& box = rule.box;
  // The rule may hang a little below the text: with text in rows 100 to 200 and a rule 4 high, its
  // bottom must lie above 224. A rule already inside the text is refused, which keeps an attached
  // one from being found again.
  return is_row_rule(rule) && box.top > text.top && box.bottom < text.bottom + 6 * box.height() &&
         !text.contains(box) && (!page.turned || rule.style == ClumpStyle::dotted);
}

/// Dots may stand in the middle of the line where turned text is looked for.
bool is_on_baseline(const RuleOffset& offset, const FillinRule& found, const BlockingPage& page) {
  double distance = std::abs(offset.above_baseline);
  if ((page.options & page_option::rotated_text) && found.rule->style == ClumpStyle::dotted) {
    // With a mean height of 20, dots 10 above the baseline have a distance of 0.
    distance = std::min(distance, std::abs(offset.above_baseline - bk_line_of(*found.line)->mean_height / 2));
  }
  return distance < dblmuldbl(offset.line_height, regntidy_fillin_baseline_tolerance);
}

/// The first rule that continues a line of the region closely, or the fourth that does so at some distance.
std::optional<FillinRule> find_fillin_rule(POLY_REGN& region, const BlockingPage& page) {
  constexpr double kClose = 1.2, kNear = 1.5;  // heights of the line
  constexpr int kManyNear = 4;
  int near_count = 0;
  // The region's own rules come first, then those of the regions around it, from the inside out.
  for (POLY_REGN* owner = &region; owner; owner = enclosing_region(*owner)) {
    for (CLUMP* rule : owner->rule_lines) {
      if (!may_continue(*rule, region.box, page)) continue;
      for (TEXT_LINE* line : region.text_lines) {
        const FillinRule found{rule, owner, line};
        const RuleOffset offset = rule_offset(*rule, *line);
        if (!offset.continues_line(kNear) || !is_on_baseline(offset, found, page)) continue;
        // The count runs over pairs of rule and line and across all owners, so one rule near two
        // lines counts twice.
        if (offset.continues_line(kClose) || ++near_count == kManyNear) return found;
      }
    }
  }
  return std::nullopt;
}

bool touches_graphic(const CLUMP& rule, const POLY_REGN& region, const ISLIST<POLY_REGN>& other_regions) {
  for (const POLY_REGN* other : other_regions) {
    // Boxes don't count, nor does a graphic whose box overlaps the text region itself.
    if (other->region_type != BOX_REGN && other->box.touches(rule.box) && !other->box.overlaps(region.box)) return true;
  }
  return false;
}

bool touches_column_rule(const I2BOX& box, const POLY_REGN& region) {
  for (const POLY_REGN* owner = &region; owner; owner = enclosing_region(*owner)) {
    for (const CLUMP* rule : owner->rule_lines) {
      if (is_column_rule(*rule) && rule->box.touches(box)) return true;
    }
  }
  return false;
}

/// Whether a rule belongs to other text: it runs through it or between its lines, or frames it above or below.
class OtherTextTest {
 public:
  // At a resolution of 300 the slack is 15, and the surroundings reach 100 above and below the
  // rule.
  OtherTextTest(const CLUMP& rule, int resolution) : rule_(rule.box), around_(rule.box), slack_(resolution / 20) {
    around_.outset(0, resolution / 3);
  }

  bool claims_rule(const POLY_REGN& region, const ISLIST<POLY_REGN>& text_regions) const {
    int common_edges = 0;
    for (const POLY_REGN* other : text_regions) {
      const I2BOX& box = other->box;
      if (other == &region || other->text_lines.empty()) continue;
      if (box.h_overlap(around_) <= 0 || box.v_overlap(around_) <= -slack_) continue;
      if (box.bottom <= rule_.top) common_edges += common_edge_count(*other->text_lines.back());
      if (box.top >= rule_.bottom) common_edges += common_edge_count(*other->text_lines.front());
      if (runs_through(other->text_lines)) return true;
    }
    // Two shared ends are needed in all: both ends of one neighbouring line, or one end each of a
    // line above and a line below.
    return common_edges > 1;
  }

 private:
  int common_edge_count(const TEXT_LINE& line) const {
    return (std::abs(line.box.left - around_.left) <= slack_) + (std::abs(line.box.right - around_.right) <= slack_);
  }

  bool runs_through(const DLIST<TEXT_LINE>& lines) const {
    const TEXT_LINE* line = lines.front();
    while (line && line->box.bottom < rule_.top) line = lines.next_of(line);
    if (!line) return false;
    I2BOX text = line->box;
    // The first line not above the rule starts below it, so the rule lies between two lines and
    // only the width they share counts. With no line above, the rule merely precedes the text.
    if (text.top >= rule_.bottom) {
      const TEXT_LINE* above = lines.previous_of(line);
      if (!above) return false;
      text.left = std::max(text.left, above->box.left);
      text.right = std::min(text.right, above->box.right);
    }
    return text.h_overlap(around_) > slack_;
  }

  const I2BOX rule_;
  I2BOX around_;
  int slack_;
};

int overlap_count(const DLIST<POLY_BASE>& columns, const I2BOX& box) {
  int count = 0;
  for (const POLY_BASE* column : columns) count += column->box.overlaps(box);
  return count;
}

void attach(const FillinRule& found, POLY_REGN& region) {
  if (found.owner != &region) {
    // A rule found in an enclosing region changes lists, so that only its new region holds it.
    found.owner->rule_lines.remove(found.rule);
    region.rule_lines.append_at_end(found.rule);
  }
  // Moves the line's end for the next search: after a line ending at 400 takes a rule from 410 to
  // 700, another rule at 720 is 20 away instead of 320.
  found.line->box |= found.rule->box;
  found.rule->kind = ClumpKind::leader;
  region.set_box(joined_box(region.box, found.rule->box));
}

/// Whether a rule was attached or set aside, so that there may be another.
bool attach_next_rule(POLY_REGN& region, const BlockingPage& page) {
  const std::optional<FillinRule> found = find_fillin_rule(region, page);
  if (!found) return false;
  const I2BOX both = joined_box(region.box, found->rule->box);
  if (touches_graphic(*found->rule, region, page.other_regions)) {
    // The caller searches again after this, so the kind must be one that is_row_rule refuses;
    // otherwise the same rule would come up without end.
    found->rule->kind = kSetAside;
    return true;
  }
  // The rule keeps its kind here, so the answer has to be false: another search would find the
  // same rule again.
  if (OtherTextTest(*found->rule, page.image.x_resolution()).claims_rule(region, page.text_regions)) return false;
  // Tests the joined box, so a column rule that touches the text or the gap counts as well as one
  // at the fill-in rule.
  if (touches_column_rule(both, region)) {
    found->rule->kind = kSetAside;
    return true;
  }
  // Text and rule together would reach into two columns, so the rule is left alone.
  if (overlap_count(page.margins, both) >= 2) return false;
  attach(*found, region);
  return true;
}

/// Whether a rule continues the line, at its baseline or half an x-height above.
bool is_filled_in(const TEXT_LINE& line, const std::vector<const CLUMP*>& rules) {
  const double half_x_height = line_size(*bk_line_of(line)).x_height / 2;
  return std::ranges::any_of(rules, [&](const CLUMP* rule) {
    const RuleOffset offset = rule_offset(*rule, line);
    const float tolerance = dblmuldbl(offset.line_height, regntidy_fillin_baseline_tolerance);
    // The baseline gets the wider margin: with a tolerance of 6 and an x-height of 20, offsets
    // under 9 either way pass, and so do those between 4 and 16 above.
    return offset.continues_line(1.2) && (std::abs(offset.above_baseline) < 1.5f * tolerance ||
                                          std::abs(offset.above_baseline - half_x_height) < tolerance);
  });
}

/// The outline of a region that is no more than a small ring.
const POLY_STEP* as_ring(const POLY_REGN& region, int largest) {
  const int width = region.box.width(), height = region.box.height();
  if (region.text_hint() == Hint::yes || width > largest || height > largest || region.text_lines.size() != 1 ||
      !approximately_equal_int(width, height, 1.3)) {
    return nullptr;
  }
  const DLIST<CHAR_GROUP>& members = bk_line_of(*region.text_lines.front())->members;
  if (members.size() != 1 || members.front()->outlines.size() != 1) return nullptr;
  const POLY_STEP* ring = members.front()->outlines.front();
  if (ring->children.size() != 1) return nullptr;
  const I2BOX& hole = ring->children.front()->box;
  // The hole must take up at least a third of the ring both ways, so a ring 18 wide needs a hole
  // of 6 or more.
  return 3 * hole.width() >= ring->box.width() && 3 * hole.height() >= ring->box.height() ? ring : nullptr;
}

POLY_REGN* text_ending_at(const I2BOX& ring, const ISLIST<POLY_REGN>& text_regions, int reach) {
  const auto covers_height = [&ring](const I2BOX& box) { return box.top <= ring.top && box.bottom >= ring.bottom; };
  for (POLY_REGN* region : text_regions) {
    const I2BOX& box = region->box;
    if (region->text_hint() == Hint::yes || !covers_height(box)) continue;
    // With a reach of 37 and a ring starting at 500, the text must end from 463 to 499. This also
    // keeps out the ring's own region.
    if (box.right < ring.left - reach || box.right >= ring.left) continue;
    for (const TEXT_LINE* line : region->text_lines) {
      if (covers_height(line->box) && line->box.right >= ring.left - reach) return region;
    }
  }
  return nullptr;
}

}  // namespace

RuleOffset rule_offset(const CLUMP& rule, const TEXT_LINE& line) {
  const BK_LINE& fit = *bk_line_of(line);
  // Takes the fitted baseline at the middle of the line: 200 with a slope of 0.01 between 100 and
  // 500 gives 203.
  const double baseline = fit.baseline + fit.slope * ((fit.left + fit.right) / 2);
  const F4COORD near_end = line.box.left < rule.box.left ? rule.end_a : rule.end_b;
  // Rows count downwards, so a rule above the baseline gets a positive offset. The negated overlap
  // is the gap: a line ending at 400 and a rule starting at 430 give 30, and overlapping boxes
  // give a negative value.
  return {baseline - near_end.y, -rule.box.h_overlap(line.box), line.box.height()};
}

bool form_rows_with_rules(const POLY_REGN& left, const POLY_REGN& right, int resolution) {
  const std::size_t left_count = left.text_lines.size(), right_count = right.text_lines.size();
  const std::size_t fewer = std::min(left_count, right_count), more = std::max(left_count, right_count);
  // Three lines beside five pass; three beside six don't, nor does a side with only two.
  if (fewer <= 2 || more - fewer >= 3) return false;
  I2BOX around = joined_box(left.box, right.box);
  around.outset(resolution / 20, resolution / 20);
  std::vector<const CLUMP*> rules;
  for (const POLY_REGN* owner = &left; owner; owner = enclosing_region(*owner)) {
    for (const CLUMP* rule : owner->rule_lines) {
      const bool is_inside = left.box.contains(rule->box) || right.box.contains(rule->box);
      if (is_row_rule(*rule) && rule->box.overlaps(around) && !is_inside) rules.push_back(rule);
    }
  }
  const auto filled_lines = [&rules](const POLY_REGN& region) {
    std::size_t count = 0;
    for (const TEXT_LINE* line : region.text_lines) count += is_filled_in(*line, rules);
    return count;
  };
  // One side alone must have enough filled lines: with 5 and 4 lines, four on either side do, but
  // two on each don't.
  return !rules.empty() && std::max(filled_lines(left), filled_lines(right)) >= fewer;
}

void attach_fillin_rules(BlockingPage& page) {
  for (POLY_REGN* region : page.text_regions) {
    if (region->text_hint() == Hint::yes) continue;
    while (attach_next_rule(*region, page)) continue;
  }
}

int join_ring_marks(BlockingPage& page) {
  const int resolution = page.image.x_resolution();
  int joins = 0;
  for (POLY_REGN* region : page.text_regions) {
    const POLY_STEP* ring = as_ring(*region, resolution / 15);
    POLY_REGN* text = ring ? text_ending_at(ring->box, page.text_regions, resolution / 8) : nullptr;
    if (!text) continue;
    // The ring's region is passed as the survivor, so the region the loop stands on isn't the one
    // given up.
    merge_regions(page, *region, text);
    ++joins;
  }
  return joins;
}

}  // namespace tevk
