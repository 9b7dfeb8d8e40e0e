// The boxes of a region before its outline is drawn: thin strips, wings of a column, and what text covers.
#include "engine/regions/outlines/box_shaping.h"

#include <algorithm>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/region_lines.h"
#include "engine/model/regions/region.h"
#include "engine/regions/outlines/box_runs.h"
#include "engine/regions/outlines/line_cutting.h"
#include "engine/regions/outlines/sibling_trimming.h"
#include "engine/regions/region_content.h"
#include "engine/regions/splits/region_row_bands.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

using RegionIterator = ISLIST_ITERATOR<POLY_REGN>;

DOUBLE_THRESHOLD polygon_column_width_frac{0.66};  // of the region's width, and of the mean width beyond that
DOUBLE_THRESHOLD polygon_column_height_frac{0.8};  // of the region's height

bool stands_on(const TEXT_LINE* upper, const TEXT_LINE* lower) {
  return upper && lower && upper->box.bottom == lower->box.top && upper->box.h_overlap(lower->box) > 0;
}

/// Gives a box that overlaps a strip the columns of its content beside the strip.
void fit_beside(const POLY_REGN& region, const I2BOX& strip, TEXT_LINE& line) {
  const int left = line.box.right > strip.right ? strip.right + 1 : line.aligned_left;
  const int right = line.box.left < strip.left ? strip.left - 1 : line.aligned_right;
  const RowBand band{line.box.top, line.box.bottom, left, right};
  const I2BOX content = content_in_bands(region, {&band, 1}).front();
  if (content.left >= content.right) return;
  line.box.left = content.left;
  line.box.right = content.right;
}

/// The chain of thin boxes that hang below the first one. Other boxes below it are kept clear of the chain.
std::vector<TEXT_LINE*> follow_strip(POLY_REGN& region, TEXT_LINE* first, double thin) {
  std::vector<TEXT_LINE*> chain{first};
  DLIST_ITERATOR<TEXT_LINE> at(region.text_lines, first);
  at.next();
  while (TEXT_LINE* line = *at) {
    const I2BOX& last = chain.back()->box;
    if (line->box.width() < thin && stands_on(chain.back(), line)) {
      chain.push_back(line);
    } else if (last.contains(line->box)) {
      drop_line(region, at);
      continue;
    } else if (last.overlaps(line->box)) {
      fit_beside(region, last, *line);
    }
    at.next();
  }
  return chain;
}

void split_thin_strips(POLY_REGN& region, double thin, RegionIterator& place) {
  DLIST<TEXT_LINE>& lines = region.text_lines;
  for (TEXT_LINE *first = lines.front(), *next; first; first = next) {
    next = lines.next_of(first);
    if (first->box.width() >= thin) continue;
    const std::vector<TEXT_LINE*> chain = follow_strip(region, first, thin);
    next = lines.next_of(first);
    while (next && std::ranges::find(chain, next) != chain.end()) next = lines.next_of(next);

    int height = 0;
    for (const TEXT_LINE* line : chain) height += line->box.height();
    if (height < thin) continue;
    if (chain.size() == 1) {
      if (stands_on(lines.previous_of(first), first) || stands_on(first, lines.next_of(first))) continue;
      DLIST_ITERATOR<TEXT_LINE> at(lines, first);
      drop_line(region, at);
    } else if (chain.size() < lines.size()) {
      DLIST<TEXT_LINE> strip;
      for (TEXT_LINE* line : chain) {
        lines.remove(line);
        strip.append_at_end(line);
      }
      place.append(&add_part_beside(region, strip));
    }
  }
}

/// Boxes cut off beside a column.
struct Wings {
  DLIST<TEXT_LINE> left;
  DLIST<TEXT_LINE> right;
};

void cut_to_column(TEXT_LINE& line, const I2BOX& column, Wings& wings) {
  I2BOX& box = line.box;
  if (box.h_overlap(column) <= 0) return;
  if (box.left < column.left) {
    wings.left.append_at_end(make_plain_line({box.left, box.top, column.left, box.bottom}));
    line.outer_left = line.aligned_left = box.left = column.left;
  }
  if (column.right < box.right) {
    wings.right.append_at_end(make_plain_line({column.right, box.top, box.right, box.bottom}));
    line.outer_right = line.aligned_right = box.right = column.right;
  }
}

/// Cuts the widest boxes to the columns of those above and below, in a region of mostly narrow ones.
Wings cut_wings(POLY_REGN& region, const I2BOX& frame) {
  std::vector<TEXT_LINE*> lines;
  int width_sum = 0, narrow_height = 0;
  for (TEXT_LINE* line : region.text_lines) {
    lines.push_back(line);
    width_sum += line->box.width();
    const bool is_narrow = line->box.width() < dblmuldbl(frame.width(), polygon_column_width_frac);
    if (is_narrow) narrow_height += line->box.height();
  }
  if (lines.size() < 2 || narrow_height <= polygon_column_height_frac * frame.height()) return {};

  const int mean = width_sum / static_cast<int>(lines.size());
  const auto fits = [mean](const TEXT_LINE* line) {
    return line->box.width() - mean <= polygon_column_width_frac * mean;
  };
  Wings wings;
  for (auto at = lines.begin(); at != lines.end(); ++at) {
    if (fits(*at)) continue;
    I2BOX column;
    if (at != lines.begin()) column = at[-1]->box;
    const auto below = std::find_if(at + 1, lines.end(), fits);
    if (below != lines.end()) column |= (*below)->box;
    cut_to_column(**at, column, wings);
  }
  return wings;
}

void add_wing(POLY_REGN& region, DLIST<TEXT_LINE>& boxes, RegionIterator& place) {
  if (boxes.empty()) return;
  POLY_REGN& wing = add_part_beside(region, boxes);
  place.append_after(&wing);
  split_box_runs(wing, place);
}

/// Whether a line has text in a box that it runs across, and not just words on both sides. Frames have no letters: they
/// cover all.
bool covers(const TEXT_LINE& text, const I2BOX& box) {
  const BK_LINE* line = bk_line_of(text);
  if (!line) return true;
  int width = 0;
  for (const CHAR_GROUP* member : line->members) width += std::max(0, member->box.h_overlap(box));
  return 2 * width > box.width();
}

/// Keeps a box out of a line of text that reaches over one of its ends. False when the text covers it all.
bool keep_clear(TEXT_LINE& line, const TEXT_LINE& text) {
  const int left = std::max(line.aligned_left, line.outer_left);
  const int right = std::min(line.outer_right, line.aligned_right);
  const auto reaches_over = [&text](int x) { return text.box.left < x && x < text.box.right; };
  if (text.box.left < left && text.box.right > right) return !covers(text, line.box);
  if (reaches_over(left)) {
    line.outer_left = line.aligned_left = std::min(text.outer_right, text.aligned_right);
    line.box.left = std::max(line.box.left, line.outer_left);
  } else if (reaches_over(right)) {
    line.outer_right = line.aligned_right = std::max(text.outer_left, text.aligned_left);
    line.box.right = std::min(line.box.right, line.outer_right);
  }
  return true;
}

/// Whether a box was cut or dropped.
bool trim_boxes_at(const DLIST<TEXT_LINE>& text, POLY_REGN& region) {
  bool has_changed = false;
  const TEXT_LINE* beside = text.front();
  DLIST_ITERATOR<TEXT_LINE> at(region.text_lines);
  at.begin();
  while (TEXT_LINE* line = *at) {
    while (beside && beside->box.bottom <= line->box.top) beside = text.next_of(beside);
    if (!beside) break;
    const I2BOX box = line->box;
    if (beside->box.top >= box.bottom || keep_clear(*line, *beside)) {
      has_changed |= line->box != box;
      at.next();
    } else {
      drop_line(region, at);
      has_changed = true;
    }
  }
  return has_changed;
}

}  // namespace

void split_thin_strips_and_wings(RegionIterator& place) {
  POLY_REGN& region = **place;
  if (!region.parent) return;
  const I2BOX frame = region.box;
  const double thin = thin_width(region);
  if (frame.width() >= thin) split_thin_strips(region, thin, place);
  split_box_runs(region, place);
  lines_to_row_bands(region);
  Wings wings = cut_wings(region, frame);
  add_wing(region, wings.right, place);
  add_wing(region, wings.left, place);
}

void trim_boxes_by_text_siblings(RegionIterator& place) {
  POLY_REGN& region = **place;
  if (region.region_type == BOX_REGN || !region.parent) return;
  bool has_changed = false;
  for (const POLY_REGN* other : neighbours_of(region)) {
    const bool is_text = other->region_type == TEXT_REGN || other->region_type == BOX_REGN;
    if (is_text && other->box.overlaps(region.box)) has_changed |= trim_boxes_at(other->text_lines, region);
  }
  if (region.text_lines.empty()) {
    region.region_type = NOISE_REGN;
  } else if (has_changed) {
    split_box_runs(region, place);
  }
}

}  // namespace tevk
