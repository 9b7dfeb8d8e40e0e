#include "engine/face/viewer/region_statistics.h"

#include <algorithm>
#include <array>

#include "engine/blocking/block_records.h"
#include "engine/debug/dump_text.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// Numbers stand left of the region, where there is room; longer texts below it, but on the page.
void write_beside(View& view, const POLY_REGN& region, const std::string& text, int colour) {
  constexpr int kLabelSize = 8;
  constexpr int kLongestBeside = 48, kGap = 3;  // pixels of the picture
  const float pixel = 1 / view.window.scale();
  const int width = MANWIN::text_width(kLabelSize, text) + kGap;
  if (width <= kLongestBeside) {
    const float x = std::max(0.0F, static_cast<float>(region.box.left) - static_cast<float>(width) * pixel);
    return view.label(x, static_cast<float>(region.box.top) + 20 * pixel, colour, kLabelSize, text);
  }
  const float y = std::min(static_cast<float>(region.box.bottom) + 20 * pixel, static_cast<float>(view.height));
  view.label(region.box.left, y, colour, kLabelSize, text);
}

int flag_colour(View& view, const POLY_REGN& region, RegionFlag flag, std::string_view meaning) {
  const bool is_set = region.test_flags(flag);
  const int colour = is_set ? pen::magenta : pen::cyan;
  view.explain(colour, is_set ? meaning : "text");
  return colour;
}

int pitch_class_colour(View& view, PitchClass pitch) {
  constexpr std::array<int, 5> kColours = {pen::cyan, pen::blue, pen::green, pen::gold, pen::magenta};
  constexpr std::array<std::string_view, 5> kMeanings = {"pitch undecided", "fixed pitch", "proportional",
                                                         "surely fixed pitch", "surely proportional"};
  const auto number = static_cast<std::size_t>(pitch);
  view.explain(kColours[number], kMeanings[number]);
  return kColours[number];
}

int alignment_colour(View& view, const POLY_REGN& region) {
  constexpr std::array<int, 7> kColours = {pen::gold, pen::magenta, pen::blue, pen::red,
                                           pen::cyan, pen::wine,    pen::green};
  constexpr std::array<std::string_view, 7> kMeanings = {
      "not aligned", "too few lines", "aligned left", "aligned right", "on both sides", "centred", "irregular"};
  const auto number = static_cast<std::size_t>(region.alignment);
  view.explain(kColours[number], kMeanings[number]);
  return kColours[number];
}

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
  return region.order_index < 0 ? std::to_string(number) : formatted("%d order=%d", number, region.order_index);
}

std::string blocking_text(uint32_t figure, int number, const POLY_REGN& region, const BK_REGN& blocking) {
  switch (figure) {
    case RegionLabel::fixed:
      return formatted("%d p=%g (%.2f,%.2f), err=%.2f, bw=%.2f%%, fpm=%g", number, blocking.pitch,
                       blocking.least_cell_width, blocking.largest_cell_width, blocking.grid_rate,
                       blocking.grid_share * 100, blocking.pitch_score);
    case RegionLabel::size:
      return formatted("%d med_size=%d", number, blocking.size_hint);
    case RegionLabel::min_size:
      return formatted("%d min_size=%d", number, blocking.min_height);
    case RegionLabel::spacing:
      return formatted("%d spacing=%g", number, blocking.line_spacing);
    case RegionLabel::min_pitch:
      return formatted("%d min_pitch=%g", number, blocking.least_cell_width);
    case RegionLabel::max_pitch:
      return formatted("%d max_pitch=%g", number, blocking.largest_cell_width);
    case RegionLabel::fixed_pitch:
      return formatted("%d fixed_pitch=%g", number, blocking.pitch);
    case RegionLabel::members:
      return formatted("%d clump_count=%d", number, blocking.member_count);
    case RegionLabel::cells:
      return formatted("%d char_count=%d", number, blocking.cell_count);
    case RegionLabel::gaps:
      return formatted("%d sp_gaps=%d", number, blocking.gap_count);
    case RegionLabel::fixed_good:
      return formatted("%d fixed_good=%g", number, blocking.grid_rate);
    case RegionLabel::cut_good:
      return formatted("%d chop_good=%g", number, blocking.grid_share);
    case RegionLabel::pitch_score:
      return formatted("%d FP_metric=%g", number, blocking.pitch_score);
    default:
      return order_text(number, region);
  }
}

std::string figure_text(uint32_t figure, int number, const POLY_REGN& region, const BK_REGN* blocking) {
  switch (figure) {
    case RegionLabel::pitch:
      return formatted("%d Pitch=%d", number, region.pitch);
    case RegionLabel::width:
      return formatted("%d Width=%d", number, region.char_width);
    case RegionLabel::upright:
      return formatted("%d portness=%d", number, region.orientation_vote);
    case RegionLabel::lines:
      return formatted("%d text score=%d", number, region.text_score);
    case RegionLabel::x_height:
      return formatted("%d x_height=%g", number, region.x_height);
    case RegionLabel::joins:
      return formatted("%d joininess=%g", number, region.join_rate);
    case RegionLabel::splits:
      return formatted("%d splittiness=%g", number, region.split_rate);
    case RegionLabel::noise:
      return formatted("%d noisiness=%g", number, region.noise_stat);
    case RegionLabel::thickness:
      return formatted("%d thickness=%g", number, region.stroke_width);
    case RegionLabel::dot_area:
      return formatted("%d dot_area=%g", number, region.dot_area);
    case RegionLabel::noise_area:
      return formatted("%d max_noise_area=%d", number, region.noise_limit);
    case RegionLabel::dot_size:
      return formatted("%d mean_dot_size=%g", number, region.dot_size);
    default:
      return blocking ? blocking_text(figure, number, region, *blocking) : order_text(number, region);
  }
}

/// Of the figures of fixed pitch: whether they agree with each other and with what was decided.
int pitch_colour(View& view, const POLY_REGN& region, const BK_REGN& blocking) {
  constexpr double kLargestScore = 4.5, kLargestShare = 0.5;
  const bool is_fixed = region.test_flags(RegionFlag::fixed_pitch);
  const bool score_says_so = blocking.pitch_score < kLargestScore, share_says_so = blocking.grid_share < kLargestShare;
  const bool is_clear = blocking.pitch_score > -1 && score_says_so == share_says_so;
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
  const int colour = options.region_figure == RegionLabel::fixed && blocking ? pitch_colour(view, region, *blocking)
                                                                             : figure_colour(view, region, blocking);
  if (options.text_regions) draw_poly_vect(region, &view.window, colour);
  write_beside(view, region, figure_text(options.region_figure, view.next_region++, region, blocking), colour);
}

}  // namespace tevk
