/*
 * Works out a box for each text line from its groups, lets underlines, leaders and neighbours in
 * the same row widen it, and derives the region's box and the lines' side limits from the result.
 * Text without a usable line is taken out; other regions with content get a single line over it
 * instead. The steps for a text run in a fixed order, since the later ones read the line boxes and
 * their union as the earlier ones left them. The trimming flag set here decides which regions the
 * later outline steps pass over.
 */
#include "engine/regions/outlines/region_boxes.h"

#include <climits>
#include <cmath>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/regions/region.h"
#include "engine/regions/pdf_region_order.h"
#include "engine/run/run_state.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD boxup_rule_baseline_dist{0.33};  // heights of the line
DOUBLE_THRESHOLD boxup_rule_max_length{1.3};      // widths of the line

// The baseline is given at column 0 and has a slope, so it is read at the middle column: baseline
// 100, slope 0.02 and columns 200 to 600 give 100 + 0.02 * 400 = 108.
double baseline_in_middle(const TEXT_LINE& line) {
  const BK_LINE& figures = *bk_line_of(line);
  return figures.baseline + figures.slope * ((figures.left + figures.right) / 2);
}

bool overlaps_any(const std::vector<const POLY_REGN*>& regions, const I2BOX& box) {
  for (const POLY_REGN* region : regions) {
    if (region->box.overlaps(box)) return true;
  }
  return false;
}

/// Whether no other text reaches into the box, outside the region's own box.
bool is_clear_of_other_text(const I2BOX& box, const POLY_REGN& region, const ISLIST<POLY_REGN>& text_regions) {
  for (const POLY_REGN* other : text_regions) {
    if (other == &region || !other->box.overlaps(box)) continue;
    for (const TEXT_LINE* line : other->text_lines) {
      // Lines that already reach into the region's own box don't count. That is still the box from
      // before the run, as run() sets the new one only after the underlines.
      if (line->box.overlaps(box) && !line->box.overlaps(region.box)) return false;
    }
  }
  return true;
}

class LineBoxer {
 public:
  LineBoxer(POLY_REGN& region, const ISLIST<POLY_REGN>& text_regions)
      : region_(region), text_regions_(text_regions), keeps_outline_(region.text_hint() == Hint::yes) {}

  bool run() {
    if (!keeps_outline_) region_.set_flags(RegionFlag::trimming, true);
    if (region_.text_lines.empty()) return false;
    find_surroundings();
    if (!box_lines()) return false;
    for (POLY_BASE* node = &region_; node; node = node->parent) {
      if (POLY_REGN* region = as_region(node)) take_underlines(*region);
    }
    take_leaders();
    region_.text_score = text_score_;
    // Leaves bounds_ as it is, since a union of boxes that lie in it lies in it too.
    join_rows();
    if (keeps_outline_) {
      widen_lines_to_outline();
    } else {
      region_.set_box(bounds_);
    }
    set_limits();
    return !dropped_lines_ || measure_line_spacing_linear(blocking_of(region_), region_);
  }

 private:
  /// Lines grow inside the nearest region that keeps its box, and not into its neighbours of that kind.
  void find_surroundings() {
    const auto keeps_box = [](const POLY_BASE* node) {
      const POLY_REGN* region = as_region(node);
      return region && region->test_flags(RegionFlag::keeps_box);
    };
    frame_ = region_.parent;
    while (frame_ && frame_->parent && !keeps_box(frame_)) frame_ = frame_->parent;
    // Without a region that keeps its box the climb ends at the root, and only then are neighbours
    // gathered.
    if (!frame_ || keeps_outline_ || keeps_box(frame_)) return;
    for (const POLY_BASE* node : frame_->children) {
      if (node != &region_ && keeps_box(node)) fixed_neighbours_.push_back(as_region(node));
    }
  }

  bool box_lines() {
    DLIST_ITERATOR<TEXT_LINE> at(region_.text_lines);
    at.begin();
    while (TEXT_LINE* line = *at) {
      const BK_LINE& members = *bk_line_of(*line);
      // A line with nothing but held-out groups goes too. The loop counts on drop_line to leave
      // the iterator on the next line.
      if (members.members.empty()) {
        drop_line(region_, at);
        dropped_lines_ = true;
        continue;
      }
      line->box = {};
      for (const CHAR_GROUP* member : members.members) {
        line->box |= member->box;
        text_score_ += member->align_score;
      }
      for (const CHAR_GROUP* member : members.held_out) line->box |= member->box;
      if (!keeps_outline_ && frame_) grow_by_a_pixel(line->box);
      bounds_ |= line->box;
      at.next();
    }
    return !region_.text_lines.empty();
  }

  // Moves each side on its own and takes it back if it runs into a fixed neighbour, so one blocked
  // side doesn't hold up the others. A box that overlaps such a neighbour from the start isn't
  // checked. A side at the frame's edge stays.
  void grow_by_a_pixel(I2BOX& box) const {
    const bool stays_clear = !fixed_neighbours_.empty() && !overlaps_any(fixed_neighbours_, box);
    const auto move = [&](int16_t& side, int step) {
      side = static_cast<int16_t>(side + step);
      if (stays_clear && overlaps_any(fixed_neighbours_, box)) side = static_cast<int16_t>(side - step);
    };
    const I2BOX& frame = frame_->box;
    if (box.left > frame.left) move(box.left, -1);
    if (box.top > frame.top) move(box.top, -1);
    if (box.right < frame.right) move(box.right, 1);
    if (box.bottom < frame.bottom) move(box.bottom, 1);
  }

  void take_underlines(POLY_REGN& holder) {
    for (CLUMP* rule : holder.rule_lines) {
      if (rule->kind != ClumpKind::underline) continue;
      if (TEXT_LINE* line = underlined_line(*rule)) {
        I2BOX joined = line->box;
        joined |= rule->box;
        if (is_clear_of_other_text(joined, region_, text_regions_)) widen(*line, joined);
      } else if (&holder == &region_) {
        // An underline of the region itself that fits no line becomes a row. One from further out
        // is left alone, since other text there may still claim it.
        rule->kind = ClumpKind::row;
      }
    }
  }

  TEXT_LINE* underlined_line(const CLUMP& rule) const {
    const double y = (rule.end_a.y + rule.end_b.y) / 2;
    TEXT_LINE* nearest = nullptr;
    int least_distance = INT_MAX;
    for (TEXT_LINE* line : region_.text_lines) {
      const I2BOX& box = line->box;
      const bool crosses = box.top <= y && y < box.bottom;
      const int distance = crosses ? 0 : static_cast<int>(std::abs(y - baseline_in_middle(*line)));
      if (distance >= least_distance || distance >= boxup_rule_baseline_dist * box.height()) continue;
      if (rule.end_a.x >= box.right || rule.end_b.x <= box.left) continue;
      if (rule.box.width() >= boxup_rule_max_length * box.width()) continue;
      nearest = line;
      least_distance = distance;
    }
    return nearest;
  }

  void take_leaders() {
    for (const CLUMP* leader : region_.rule_lines) {
      if (leader->kind != ClumpKind::leader) continue;
      for (TEXT_LINE* line : region_.text_lines) {
        const int height = line->box.height();
        if (std::abs(leader->box.top - baseline_in_middle(*line)) >= height / 2) continue;
        // A negative overlap is the gap between the two: at a height of 20 a leader 39 pixels away
        // still counts, one 40 away doesn't. The first line that fits takes it.
        if (-leader->box.h_overlap(line->box) >= 2 * height) continue;
        widen(*line, leader->box);
        break;
      }
    }
  }

  void widen(TEXT_LINE& line, const I2BOX& box) {
    line.box |= box;
    bounds_ |= line.box;
  }

  /// Gives the parts of a row one box.
  void join_rows() {
    // The union grows forward to the last part of the row and is then copied back, so parts at 10
    // to 50 and 60 to 90 both get 10 to 90. The test for the next part sees the union so far.
    const DLIST<TEXT_LINE>& lines = region_.text_lines;
    for (TEXT_LINE *first = lines.front(), *next; first; first = next) {
      TEXT_LINE* last = first;
      while ((next = lines.next_of(last)) && goes_on_in(*last, *next)) {
        next->box |= last->box;
        last = next;
      }
      for (; first != last; first = lines.next_of(first)) first->box = last->box;
    }
  }

  // A part that ends no lower than the line belongs to its row. One that ends lower must start to
  // the right and share more than half its height: 24 high from row 100, it joins a line ending at
  // 113, as 12 < 13, but not one ending at 112.
  static bool goes_on_in(const TEXT_LINE& line, const TEXT_LINE& next) {
    if (line.flags.has(TextLineFlag::single_group)) return false;
    if (next.box.bottom <= line.box.bottom) return true;
    return line.box.right < next.box.left && next.box.height() / 2 < line.box.bottom - next.box.top;
  }

  void widen_lines_to_outline() {
    POLY_SCAN scan(region_, true);
    for (TEXT_LINE* line : region_.text_lines) {
      // The outermost crossings over the line's rows count, so notches and holes in the outline
      // don't narrow it.
      for (int y = line->box.top; y < line->box.bottom; ++y) {
        const std::span<const int16_t> crossings = scan.row_spans(y);
        if (crossings.empty()) continue;
        line->box.left = std::min(line->box.left, crossings.front());
        line->box.right = std::max(line->box.right, crossings.back());
      }
    }
  }

  void set_limits() {
    std::optional<POLY_SCAN> scan;
    if (region_.parent && region_.parent->kind != POLYT_STEP)
      scan.emplace(static_cast<POLY_VECT&>(*region_.parent), bounds_);
    for (TEXT_LINE* line : region_.text_lines) {
      line->region = &region_;
      // Lines in a given outline keep their own sides; otherwise the lines share the sides of the
      // region's bounds.
      const I2BOX& reach = keeps_outline_ ? line->box : bounds_;
      line->outer_left = reach.left;
      line->outer_right = reach.right;
      if (scan) limit_to_parent(*line, *scan);
      line->aligned_left = line->outer_left;
      line->aligned_right = line->outer_right;
    }
  }

  // Crossings come in pairs, where the parent's outline is entered and left. The pair round the
  // line's middle clips the limits: 100 to 500 within 50 to 450 becomes 100 to 450. A clip also
  // ends trimming, so that build_region_polygons gives the text an outline.
  void limit_to_parent(TEXT_LINE& line, POLY_SCAN& scan) {
    const I2COORD middle = line.box.centre();
    const std::span<const int16_t> crossings = scan.row_spans(middle.y);
    for (std::size_t i = 0; i + 1 < crossings.size(); i += 2) {
      const int16_t left = crossings[i], right = crossings[i + 1];
      if (middle.x <= left || middle.x >= right) continue;
      if (left <= line.outer_left && right >= line.outer_right) continue;
      line.outer_left = std::max(line.outer_left, left);
      line.outer_right = std::min(line.outer_right, right);
      region_.set_flags(RegionFlag::trimming, false);
    }
  }

  POLY_REGN& region_;
  const ISLIST<POLY_REGN>& text_regions_;
  const bool keeps_outline_;  // the host gave the region
  const POLY_BASE* frame_ = nullptr;
  std::vector<const POLY_REGN*> fixed_neighbours_;
  I2BOX bounds_;
  int text_score_ = 0;
  bool dropped_lines_ = false;
};

/// Whether a region is no more than what lies in it.
bool stands_for_its_content(const POLY_REGN& region) {
  switch (region.region_type) {
    case BOX_REGN:
    case TABLE_REGN:
    case CONT_TABLE_REGN:
      return false;
    default:
      return !region.test_flags(RegionFlag::own_outline) && region.graphic_hint() != Hint::yes;
  }
}

bool lies_in_graphic(const POLY_REGN& region) {
  const POLY_REGN* parent = as_region(region.parent);
  return parent && parent->is_graphic();
}

/// Leaves its outlines and rule lines to the regions around it.
void dissolve_text_region(BlockingPage& page, POLY_REGN* region) {
  if (POLY_REGN* outer = enclosing_region(*region)) outer->rule_lines.splice_back(region->rule_lines);
  dissolve_region(page, region);
}

bool is_empty(const POLY_REGN& region) {
  return region.children.empty() && region.region_type != BOX_REGN && region.region_type != TABLE_REGN &&
         region.graphic_hint() != Hint::yes;
}

}  // namespace

void boxup_text_regions(BlockingPage& page, ISLIST<POLY_REGN>& regions) {
  ISLIST_ITERATOR<POLY_REGN> at(regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    end_if_cancelled();
    // The order matters: a region to keep isn't boxed at all, while one the host gave is boxed and
    // stays even without a usable line.
    if (region->test_flags(RegionFlag::keep) || box_region_lines(*region, regions) ||
        region->text_hint() == Hint::yes) {
      at.next();
      continue;
    }
    // The list may be one other than the page's, so the region has to leave both. One that lies in
    // a graphic isn't dissolved.
    at.remove();
    page.text_regions.remove(region);
    if (!lies_in_graphic(*region)) dissolve_text_region(page, region);
  }
}

void boxup_text_regions(BlockingPage& page) {
  boxup_text_regions(page, page.text_regions);
  if (page.pdf_parse) sort_regions_by_order(page.text_regions);
}

void boxup_regions(BlockingPage& page) {
  boxup_text_regions(page);
  ISLIST_ITERATOR<POLY_REGN> at(page.other_regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    if (is_empty(*region)) {
      at.remove();
      destroy_region(page, region);
    } else {
      region_single_line(*region);
      at.next();
    }
  }
}

bool box_region_lines(POLY_REGN& region, const ISLIST<POLY_REGN>& text_regions) {
  return LineBoxer(region, text_regions).run();
}

// A region that stands for its content shrinks to the union of its children, or keeps its box when
// it has none; others keep theirs, and the line spans it. trim_regions calls this again after
// cuts, so that a graphic can take in the nodes it was given.
void region_single_line(POLY_REGN& region) {
  region.set_flags(RegionFlag::changed, false);
  drop_all_lines(region);
  const bool is_plain = stands_for_its_content(region);
  I2BOX content = region.box;
  if (is_plain && !region.children.empty()) {
    content = {};
    for (const POLY_BASE* child : region.children) content |= child->box;
  }
  if (region.graphic_hint() != Hint::yes) region.set_flags(RegionFlag::trimming, true);
  if (is_plain) region.set_box(content);
  add_plain_line(region, content);
}

}  // namespace tevk
