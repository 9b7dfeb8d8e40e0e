/*
 * Writes a number or a measured figure beside a region and picks the colour that tells what the
 * region is. Both entry points take the next number from view.next_region, so numbers run on over
 * text and other regions in the order of drawing. The figure is looked up by its label in two
 * tables, one for the region and one for its blocking record, and write_beside finds a place for
 * the text. The blocking record may be missing; text and colour then fall back to what the region
 * alone can tell.
 */
#include "engine/face/viewer/region_statistics.h"

#include <algorithm>
#include <array>
#include <span>

#include "engine/blocking/block_records.h"
#include "engine/blocking/letter_share.h"
#include "engine/debug/dump_text.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// Numbers stand left of the region, where there is room; longer texts below it, but on the page.
void write_beside(View& view, const POLY_REGN& region, const std::string& text, int colour) {
  constexpr int kLabelSize = 8;
  constexpr int kLongestBeside = 48, kGap = 3;  // pixels of the picture
  // The size of a window pixel in page units, as the label's width is in pixels but its place is
  // on the page. At scale 0.5 a pixel is 2 units, so a label of 30 pixels with its gap of 3 starts
  // 66 units left of the region.
  const float pixel = 1 / view.window.scale();
  const int width = MANWIN::text_width(kLabelSize, text) + kGap;
  // The gap is counted in, so a text of up to 45 pixels stands beside the region.
  if (width <= kLongestBeside) {
    // Near the left edge the label is held at 0 and may then reach into the region.
    const float x = std::max(0.0F, static_cast<float>(region.box.left) - static_cast<float>(width) * pixel);
    return view.label(x, static_cast<float>(region.box.top) + 20 * pixel, colour, kLabelSize, text);
  }
  const float y = std::min(static_cast<float>(region.box.bottom) + 20 * pixel, static_cast<float>(view.height));
  view.label(region.box.left, y, colour, kLabelSize, text);
}

// Also enters the colour in the view's legend; a region without the flag is explained as plain
// "text", whichever flag was asked for.
int flag_colour(View& view, const POLY_REGN& region, RegionFlag flag, std::string_view meaning) {
  const bool is_set = region.test_flags(flag);
  const int colour = is_set ? pen::magenta : pen::cyan;
  view.explain(colour, is_set ? meaning : "text");
  return colour;
}

// The value of the class indexes both arrays, so their order must follow the enumeration. The last
// two classes share a colour and a meaning.
int pitch_class_colour(View& view, PitchClass pitch) {
  constexpr std::array<int, 7> kColours = {pen::cyan, pen::blue,    pen::green,  pen::gold,
                                           pen::red,  pen::magenta, pen::magenta};
  constexpr std::array<std::string_view, 7> kMeanings = {
      "pitch undecided",     "fixed pitch",       "proportional",     "surely fixed pitch",
      "surely proportional", "pitch as was told", "pitch as was told"};
  const auto number = static_cast<std::size_t>(pitch);
  view.explain(kColours[number], kMeanings[number]);
  return kColours[number];
}

int alignment_colour(View& view, const POLY_REGN& region) {
  constexpr std::array<int, 7> kColours = {pen::gold, pen::magenta, pen::blue, pen::red,
                                           pen::cyan, pen::wine,    pen::green};
  constexpr std::array<std::string_view, 7> kMeanings = {
      "not aligned", "too few lines", "aligned left", "aligned right", "on both sides", "centred", "irregular"};
  // Used as an index without a check: a new alignment needs an entry in both arrays.
  const auto number = static_cast<std::size_t>(region.alignment);
  view.explain(kColours[number], kMeanings[number]);
  return kColours[number];
}

// The two pitch choices need the blocking record. Without it they leave the switch and the region
// is coloured by its dot matrix flag, as for a choice that isn't listed.
int figure_colour(View& view, const POLY_REGN& region, const BK_REGN* blocking) {
  switch (view.options.region_colour) {
    case RegionColour::vertical:
      return flag_colour(view, region, RegionFlag::vertical_text, "vertical text");
    case RegionColour::fixed:
      return flag_colour(view, region, RegionFlag::fixed_pitch, "text of fixed pitch");
    case RegionColour::pitch:
      if (blocking) return pitch_class_colour(view, blocking->pitch_class);
      break;
    case RegionColour::page_pitch:
      if (blocking) return pitch_class_colour(view, blocking->page_pitch_class);
      break;
    case RegionColour::cells:
      return flag_colour(view, region, RegionFlag::separate_cells, "separate cells");
    case RegionColour::inverse:
      return flag_colour(view, region, RegionFlag::inverse, "light text on dark ground");
    case RegionColour::alignment:
      return alignment_colour(view, region);
    default:
      break;
  }
  return flag_colour(view, region, RegionFlag::dot_matrix, "dot matrix text");
}

/// The order is known once the zones are.
std::string order_text(int number, const POLY_REGN& region) {
  // A negative index means that no order is known: the text is then "12", otherwise something like
  // "12 order=3".
  return region.order_index < 0 ? std::to_string(number) : formatted("%d order=%d", number, region.order_index);
}

// A row of a table of figures. The values are plain function pointers returning double, so lambdas
// without captures fit, the tables can be constexpr and one format serves for whole and broken
// numbers.
template <class Record>
struct Figure {
  uint32_t label;
  const char* name;
  double (*value)(const Record&);
};
// Searched before kBlockingFigures; these figures need no blocking record.
constexpr Figure<POLY_REGN> kRegionFigures[] = {
    {RegionLabel::pitch, "Pitch", [](const POLY_REGN& r) -> double { return r.pitch; }},
    {RegionLabel::width, "Width", [](const POLY_REGN& r) -> double { return r.char_width; }},
    {RegionLabel::upright, "portness", [](const POLY_REGN& r) -> double { return r.orientation_vote; }},
    {RegionLabel::lines, "text score", [](const POLY_REGN& r) -> double { return r.text_score; }},
    {RegionLabel::x_height, "x_height", [](const POLY_REGN& r) -> double { return r.x_height; }},
    {RegionLabel::joins, "joininess", [](const POLY_REGN& r) -> double { return r.join_rate; }},
    {RegionLabel::splits, "splittiness", [](const POLY_REGN& r) -> double { return r.split_rate; }},
    {RegionLabel::noise, "noisiness", [](const POLY_REGN& r) -> double { return r.noise_stat; }},
    {RegionLabel::thickness, "thickness", [](const POLY_REGN& r) -> double { return r.stroke_width; }},
    {RegionLabel::dot_area, "dot_area", [](const POLY_REGN& r) -> double { return r.dot_area; }},
    {RegionLabel::noise_area, "max_noise_area", [](const POLY_REGN& r) -> double { return r.noise_limit; }},
    {RegionLabel::dot_size, "mean_dot_size", [](const POLY_REGN& r) -> double { return r.dot_size; }},
    {RegionLabel::figures, "digit_frac", numeric_share},
};
// Divisors are held at 1 or more, so a region without cells or runs doesn't divide by zero.
// Examples: 6 inner breaks in 24 cells give dot_matrix=0.25, and 1 blank in 3 runs gives
// good_blanks of about 33.
constexpr Figure<BK_REGN> kBlockingFigures[] = {
    {RegionLabel::votes, "non_junk", [](const BK_REGN& b) -> double { return b.votes; }},
    {RegionLabel::regular, "nj_frac", [](const BK_REGN& b) { return b.regular_share; }},
    {RegionLabel::size, "med_size", [](const BK_REGN& b) -> double { return b.size_hint; }},
    {RegionLabel::min_size, "min_size", [](const BK_REGN& b) -> double { return b.min_height; }},
    {RegionLabel::spacing, "spacing", [](const BK_REGN& b) { return b.line_spacing; }},
    {RegionLabel::dots, "dot_matrix",
     [](const BK_REGN& b) { return static_cast<double>(b.inner_break_count) / std::max(b.cell_count, 1); }},
    {RegionLabel::min_pitch, "min_pitch", [](const BK_REGN& b) { return b.least_cell_width; }},
    {RegionLabel::max_pitch, "max_pitch", [](const BK_REGN& b) { return b.largest_cell_width; }},
    {RegionLabel::fixed_pitch, "fixed_pitch", [](const BK_REGN& b) { return b.pitch; }},
    {RegionLabel::members, "clump_count", [](const BK_REGN& b) -> double { return b.member_count; }},
    {RegionLabel::cells, "char_count", [](const BK_REGN& b) -> double { return b.cell_count; }},
    {RegionLabel::gaps, "sp_gaps", [](const BK_REGN& b) -> double { return b.gap_count; }},
    {RegionLabel::separate_cells, "viable_gaps", [](const BK_REGN& b) -> double { return b.separate_cell_count; }},
    {RegionLabel::breaks, "dm_gaps", [](const BK_REGN& b) -> double { return b.inner_break_count; }},
    {RegionLabel::rhythm, "fixed_good", [](const BK_REGN& b) { return b.periodicity; }},
    {RegionLabel::cut_good, "chop_good", [](const BK_REGN& b) { return b.grid_share; }},
    {RegionLabel::pitch_score, "FP_metric", [](const BK_REGN& b) { return b.pitch_score; }},
    {RegionLabel::blanks, "good_blanks",
     [](const BK_REGN& b) -> double { return b.blank_count * 100 / std::max(b.run_count, 1); }},
    {RegionLabel::evidence, "fp_ev", [](const BK_REGN& b) { return b.grid_rate; }},
    {RegionLabel::crowded, "chop_good2", [](const BK_REGN& b) { return b.crowded_share; }},
    {RegionLabel::blank_share, "blank_good", [](const BK_REGN& b) { return b.blank_share; }},
    {RegionLabel::mixed_cost, "ev_var", [](const BK_REGN& b) { return b.mixed_cell_cost; }},
    {RegionLabel::cell_cost, "var", [](const BK_REGN& b) { return b.cell_cost; }},
};

/// Empty for a figure that isn't among these.
template <class Record>
std::string figure_among(std::span<const Figure<Record>> figures, uint32_t label, int number, const Record& record) {
  // The first row with the label wins. The result reads like "7 Pitch=24.5", with the region's
  // number in front.
  const auto figure = std::ranges::find(figures, label, &Figure<Record>::label);
  return figure == figures.end() ? "" : formatted("%d %s=%g", number, figure->name, figure->value(record));
}

// Tries the region's table, then that of the blocking record. An empty text means that no figure
// was found, which is also how the label for the order gets to order_text at the end.
std::string figure_text(uint32_t label, int number, const POLY_REGN& region, const BK_REGN* blocking) {
  std::string text = figure_among<POLY_REGN>(kRegionFigures, label, number, region);
  if (text.empty() && blocking) text = figure_among<BK_REGN>(kBlockingFigures, label, number, *blocking);
  // This label has no row in the tables: it joins several figures of fixed pitch in one line, with
  // grid_share as a percentage.
  if (label == RegionLabel::fixed && blocking) {
    text = formatted("%d p=%g (%.2f,%.2f), err=%.2f, bw=%.2f%%, fpm=%g", number, blocking->pitch,
                     blocking->least_cell_width, blocking->largest_cell_width, blocking->periodicity,
                     blocking->grid_share * 100, blocking->pitch_score);
  }
  return text.empty() ? order_text(number, region) : text;
}

/// Of the figures of fixed pitch: whether they agree with each other and with what was decided.
int pitch_colour(View& view, const POLY_REGN& region, const BK_REGN& blocking) {
  constexpr double kLargestScore = 4.5, kLargestShare = 0.5;
  const bool is_fixed = region.test_flags(RegionFlag::fixed_pitch);
  const bool score_says_so = blocking.pitch_score < kLargestScore, share_says_so = blocking.grid_share < kLargestShare;
  // The two figures are compared just with each other, and a score of -1 or less is never clear. A
  // score of 3.2 with a share of 0.3 agrees and is clear; 3.2 with 0.7 isn't.
  const bool is_clear = blocking.pitch_score > -1 && score_says_so == share_says_so;
  // The flag picks between fixed and proportional, the figures between clear and doubtful: gold
  // and blue are fixed, magenta and red proportional, the second of each pair being the doubtful
  // one.
  const int colour = is_clear ? (is_fixed ? pen::gold : pen::magenta) : is_fixed ? pen::blue : pen::red;
  view.explain(colour, std::string(is_clear ? "clearly " : "perhaps ") + (is_fixed ? "fixed pitch" : "proportional"));
  return colour;
}

}  // namespace

void write_region_number(View& view, const POLY_REGN& region, int colour) {
  write_beside(view, region, order_text(view.next_region++, region), colour);
}

void draw_region_statistics(View& view, const POLY_REGN& region) {
  const DISPLAY_OPTIONS& options = view.options;
  const BK_REGN* blocking = bk_regn_of(region.blocking_record.get());
  // The colour by agreement needs the blocking record; without it the chosen region colour is
  // used, even for this figure.
  const int colour = options.region_figure == RegionLabel::fixed && blocking ? pitch_colour(view, region, *blocking)
                                                                             : figure_colour(view, region, blocking);
  // The switch governs the border alone. The figure is written and a number used up in either
  // case, so the numbering doesn't depend on it.
  if (options.text_regions) draw_poly_vect(region, &view.window, colour);
  write_beside(view, region, figure_text(options.region_figure, view.next_region++, region, blocking), colour);
}

}  // namespace tevk
