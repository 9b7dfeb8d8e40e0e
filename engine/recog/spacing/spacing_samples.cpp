#include "engine/recog/spacing/spacing_samples.h"

#include <algorithm>
#include <cmath>

#include "engine/blocking/block_records.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/regions/region.h"
#include "engine/recog/spacing/line_codes.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD spacing_min_kern{2.0};         // pixels
DOUBLE_THRESHOLD spacing_min_kern_ratio{0.08};  // x-heights

DOUBLE_THRESHOLD spacing_pitch_cell_ratio{0.5};  // cells needed for each group

// Which gaps are surely those between words: from a multiple of the gap between characters up to so many x-heights.
DOUBLE_THRESHOLD spacing_sample_min_factor{2.5};
DOUBLE_THRESHOLD spacing_sample_max{2.1};

// Slanted text: its share of leaning groups, their mean slant, and how much of it the boxes overlap.
DOUBLE_THRESHOLD spacing_slanted_share{0.37};
DOUBLE_THRESHOLD spacing_min_slant{0.01};
DOUBLE_THRESHOLD spacing_slant_factor{0.2};

double known_x_height(const BK_LINE& bline, const TEXT_LINE& line, const POLY_REGN& region) {
  for (double height : {line_size(bline).x_height, double{line.x_height}, double{region.x_height}}) {
    if (height > 0) return height;
  }
  return kDefaultXHeight;
}

bool has_too_few_cells(const BK_LINE& bline) {
  int count = 0;
  for (const CHAR_GROUP* group : bline.members) {
    if (!group->flags.has(GroupFlag::row_repeat)) ++count;
  }
  return count >= 1 && dblmuldbl(spacing_pitch_cell_ratio, count) > static_cast<float>(bline.pitch_gaps.size());
}

/// Columns a row that the letters of slanted text lean; 0 for upright text.
double line_slant(const BK_LINE& bline) {
  double columns = 0, rows = 0;
  int leaning = 0;
  for (CHAR_GROUP* group : bline.members) {
    const I2COORD slant = group_slant(*group);
    const double length = std::hypot(slant.x, slant.y);
    columns += slant.x / length;
    rows -= slant.y / length;
    if (slant.x > 0) ++leaning;
  }
  if (rows <= 0) return 0;
  const double slant = columns / rows;
  const double leaning_share = static_cast<double>(leaning) / static_cast<double>(bline.members.size());
  return leaning_share > spacing_slanted_share && slant > spacing_min_slant ? slant : 0;
}

bool is_stroke(char16_t code) { return code == u'1' || code == u'l' || code == u'I'; }

/// Pixels between the characters of a word. Beside a 1 they are more than elsewhere, as it is set like wider figures: in
/// a line of dates these gaps would pass for the usual ones.
double letter_gap(const BK_LINE& bline, double x_height, LINE_SPACING_INFO::Samples& samples) {
  constexpr double kLargest = 0.5;  // x-heights
  constexpr int kManyStrokes = 5;   // one in so many characters
  constexpr std::size_t kFewest = 3;
  const LINE_CODES codes(bline.members, x_height);
  samples.clear();
  const CHAR_GROUP* previous = nullptr;
  int strokes = 0, i = 0;
  for (const CHAR_GROUP* group : bline.members) {
    strokes += is_stroke(codes[i]);
    if (previous && !is_stroke(codes[i]) && !is_stroke(codes[i - 1])) {
      const int gap = std::max(1, group->box.left - previous->box.right);
      if (gap < kLargest * x_height) samples.push_back(gap);
    }
    previous = group;
    ++i;
  }
  const double usual = line_size(bline).kern;
  const bool is_known = strokes * kManyStrokes >= i && samples.size() >= kFewest;
  return is_known ? std::min(usual, median_of(samples)) : usual;
}

bool is_ascii_alnum(char16_t code) { return code < 128 && ChrUIsAlNum(code); }

}  // namespace

LINE_SPACING_INFO::LINE_SPACING_INFO(const POLY_REGN& region, const TEXT_LINE& line, Samples& sample_buffer)
    : bline(*bk_line_of(line)),
      samples(sample_buffer),
      x_height(known_x_height(bline, line, region)),
      kern_ratio(std::max<double>(spacing_min_kern_ratio,
                                  std::max<double>(spacing_min_kern, letter_gap(bline, x_height, samples)) / x_height)),
      prechop_fraction(region.split_rate),
      pitch(line.pitch),
      fixed_pitch(line.flags.has(TextLineFlag::fixed_pitch)),
      use_median(has_too_few_cells(bline)) {}

double median_of(std::span<double> values) {
  const auto middle = values.begin() + static_cast<std::ptrdiff_t>((values.size() - 1) / 2);
  std::ranges::nth_element(values, middle);
  if (values.size() % 2 != 0) return *middle;
  return (*middle + *std::min_element(middle + 1, values.end())) / 2;
}

double line_median_letter_height(const LINE_SPACING_INFO& info) {
  const LINE_CODES codes(info.bline.members, info.x_height);
  info.samples.clear();
  int i = 0;
  for (const CHAR_GROUP* group : info.bline.members) {
    if (is_ascii_alnum(codes[i++])) info.samples.push_back(group->box.height());
  }
  return info.samples.empty() ? info.x_height : median_of(info.samples);
}

WordGapSamples line_sample_word_gaps(const LINE_SPACING_INFO& info) {
  const double slant_overlap = spacing_slant_factor * line_slant(info.bline);
  const double least = (slant_overlap + info.kern_ratio) * spacing_sample_min_factor;
  info.samples.clear();
  const CHAR_GROUP* previous = nullptr;
  for (const CHAR_GROUP* group : info.bline.members) {
    if (previous) {
      const double gap = (group->box.left - previous->box.right) / info.x_height;
      if (gap >= least && gap <= spacing_sample_max) info.samples.push_back(gap);
    }
    previous = group;
  }
  if (info.samples.empty()) return {};
  return {static_cast<int>(info.samples.size()), median_of(info.samples)};
}

}  // namespace tevk
