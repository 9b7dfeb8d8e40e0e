/*
 * Finds which of four lines a glyph's top and bottom lie on, and turns that into a choice of class
 * lists or a test of a character. line_at searches for both csel_sublines, whose reach follows the
 * resolution, and csel_line_fit, whose reach is fixed in pixels. The place from the first suits
 * choose_libset, the bits from the second code_fits_lines.
 */
#include "engine/csel/sublines.h"

#include <algorithm>
#include <cstdlib>

#include "engine/model/groups/line_fit_tables.h"

namespace tevk {
namespace {

using LineOrder = std::array<Subline, 4>;
// The order settles which line wins when several are within reach: a top goes to the ascender line
// before the mean line.
constexpr LineOrder kOrderForTops{kOnAscender, kOnMean, kOnBaseline, kOnDescender};
constexpr LineOrder kOrderForBottoms{kOnBaseline, kOnDescender, kOnMean, kOnAscender};
constexpr LineOrder kOrderOfEquals{kOnMean, kOnAscender, kOnBaseline, kOnDescender};

int row_of(const GlyphLines& lines, Subline line) {
  switch (line) {
    case kOnAscender:
      return lines.ascender;
    case kOnMean:
      return lines.mean;
    case kOnBaseline:
      return lines.baseline;
    case kOnDescender:
      return lines.descender;
  }
  return 0;
}

/// The first line that is less than `reach` rows away, else the nearest one.
Subline line_at(int row, const GlyphLines& lines, int reach, const LineOrder& order, const LineOrder& equals) {
  auto distance = [&](Subline line) { return std::abs(row_of(lines, line) - row); };
  const auto close = std::ranges::find_if(order, [&](Subline line) { return distance(line) < reach; });
  // Of equally near lines min_element takes the first, so the order of `equals` breaks ties.
  return close != order.end() ? *close : *std::ranges::min_element(equals, {}, distance);
}

}  // namespace

GlyphPlace csel_sublines(const GlyphSample& glyph, int scale) {
  if (!glyph.lines_known) return {};
  // At a scale of 4 this is 2, so a line may be 1 row away; at a scale of 1 it is 8.
  const int reach = 7 / scale + 1;  // 1/150 inch
  return {line_at(0, glyph.lines, reach, kOrderForTops, kOrderForTops),
          line_at(glyph.height - 1, glyph.lines, reach, kOrderForBottoms, kOrderForBottoms)};
}

GlyphLineFit csel_line_fit(const GlyphSample& glyph) {
  if (!glyph.lines_known) return {};
  constexpr int reach = 2;
  const int top = line_at(0, glyph.lines, reach, kOrderForTops, kOrderOfEquals);
  const int bottom = line_at(glyph.height - 1, glyph.lines, reach, kOrderForBottoms, kOrderOfEquals);
  // A top on the ascender line becomes 8 << 4 = 128, in the half that stands for tops.
  return {static_cast<uint16_t>(top << 4), static_cast<uint16_t>(bottom)};
}

bool code_fits_lines(uint16_t code, const GlyphLineFit& place) {
  // Both ends must be allowed. When the lines aren't known both are 0, and no code fits.
  const uint16_t lines = line_fit_of_code(code);
  return (lines & place.top) && (lines & place.bottom);
}

int choose_libset(GlyphPlace place, bool strict, CselContent content) {
  if (content == CselContent::numeric) return 19;
  if (content == CselContent::alphabetic) return strict ? 16 : 18;
  // A top on the mean line and a bottom on the baseline give 4 << 4 | 2, and so set 0, or 1 if
  // strict.
  switch (place.top << 4 | place.bottom) {
    case kOnDescender << 4 | kOnDescender:
    case kOnBaseline << 4 | kOnDescender:
      return 8;
    case kOnBaseline << 4 | kOnBaseline:
      return 10;
    case kOnMean << 4 | kOnDescender:
      return strict ? 4 : 5;
    case kOnMean << 4 | kOnBaseline:
      return strict ? 1 : 0;
    case kOnMean << 4 | kOnMean:
    case kOnMean << 4 | kOnAscender:
      return strict ? 11 : 12;
    case kOnAscender << 4 | kOnDescender:
      return strict ? 7 : 6;
    case kOnAscender << 4 | kOnBaseline:
      return strict ? 3 : 2;
    case kOnAscender << 4 | kOnMean:
    case kOnAscender << 4 | kOnAscender:
      return 9;
    default:
      return strict ? 13 : 14;  // unknown lines, or lines that run into each other
  }
}

}  // namespace tevk
