#include "engine/face/viewer/region_drawing.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdio>

#include "engine/blocking/block_records.h"
#include "engine/decomp/maps/region_maps.h"
#include "engine/face/viewer/group_drawing.h"
#include "engine/face/viewer/word_drawing.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// What is described of the things that hold the selected outline.
enum Description : uint32_t { kRegions = 1, kLines = 2, kWords = 3 };

constexpr int kLabelSize = 8;

constexpr std::array<std::string_view, 14> kRegionNames = {
    "text",   "table",         "graphic",       "picture",        "noise",         "box",     "cell",
    "no box", "holds regions", "holds a table", "holds graphics", "holds columns", "ignored", "not parsed",
};

template <class... Values>
std::string format(const char* pattern, Values... values) {
  char text[256];
  std::snprintf(text, sizeof text, pattern, values...);
  return text;
}

std::string place_text(const char* what, const I2BOX& box) {
  return format("%s at (%d,%d)->(%d,%d)\n", what, box.left, box.top, box.right, box.bottom);
}

void describe_sizes(MANWIN& description, const DLIST<TEXT_SIZE>& sizes) {
  for (const TEXT_SIZE* size : sizes) {
    const auto known = [&size](TextSizeFlag value) { return static_cast<int>(size->flags.has(value)); };
    description.wtext(format("Text size:xheight=%d@%g, cap=%d@%g, desc=%d@%g, kern=%d@%g, X=%d, C=%d, D=%d, SC=%d\n",
                             size->x_count, size->x_height, size->cap_count, size->cap_height, size->descender_count,
                             size->descender, size->kern_count, size->kern, known(TextSizeFlag::x),
                             known(TextSizeFlag::c), known(TextSizeFlag::d), known(TextSizeFlag::small_capitals)));
  }
}

/// Draws a region and what lies in it. Below the selected outline's holders nothing else is drawn.
class RegionDrawing {
 public:
  RegionDrawing(View& view, const POLY_REGN& region, const POLY_BASE* selected)
      : view_(view), region_(region), selected_(selected), shows_all_(!selected || selected == &region) {}

  bool shows_all() const { return shows_all_; }

  void describe() {
    if (!describes(kRegions) || !(selected_ == &region_ || region_has_outline(region_, selected_))) return;
    view_.description->wtext(place_text("Region", region_.box));
    if (const BK_REGN* blocking = bk_regn_of(region_.blocking_record.get())) {
      describe_sizes(*view_.description, blocking->sizes);
    }
  }

  void draw_own() {
    draw_border();
    draw_figures();
    if (view_.options.rule_lines) draw_clumps(region_.rule_lines, false);
    if (view_.options.white_gaps) draw_clumps(region_.white_gaps, true);
    if (view_.options.words && region_.region_type == TEXT_REGN) draw_chosen_words(view_, region_);
    draw_maps();
  }

  void draw_lines() {
    int index = 0;
    for (const TEXT_LINE* line : region_.text_lines) {
      const bool holds = line_has_outline(*line, region_, selected_);
      const BK_LINE* blocking = bk_line_of(*line);
      if (holds && describes(kLines)) {
        view_.description->wtext(place_text("Line", line->box));
        if (blocking) describe_sizes(*view_.description, blocking->line_sizes);
      }
      if (!shows_all_ && !holds) continue;
      if (blocking) draw_blocking_line(*line, *blocking, index);
      draw_line(*line, index++);
    }
  }

  void draw_contents(int level) {
    const bool by_band = view_.options.group_colour == GroupColour::band;
    const BK_REGN* blocking = bk_regn_of(region_.blocking_record.get());
    draw_groups(region_.groups, !by_band ? level : !blocking ? 1 : region_.cell_maps ? 0 : 10);
    if (blocking) {
      draw_groups(blocking->small_groups, 14);
      draw_groups(blocking->big_groups, 15);
    }
    draw_groups(region_.loose_groups, 14);
    if (view_.options.results || view_.options.result_rows) draw_results(level);
    for (const WORD_GRAPH_NODE* node : region_.graph_nodes) {
      const bool holds = word_has_outline(*node, region_, selected_);
      if (holds && describes(kWords)) view_.description->wtext(place_text("Word", node->box));
      if (shows_all_ || holds) draw_word_node(view_, *node);
    }
  }

 private:
  bool describes(Description what) const { return view_.description && view_.options.description == what; }

  /// Numbers stand left of the region, where there is room; longer texts below it, but on the page.
  void write_beside(const std::string& text, int colour) {
    constexpr int kLongestBeside = 48, kGap = 3;  // pixels of the picture
    const float pixel = 1 / view_.window.scale();
    const int width = MANWIN::text_width(kLabelSize, text) + kGap;
    if (width <= kLongestBeside) {
      const float x = std::max(0.0F, static_cast<float>(region_.box.left) - static_cast<float>(width) * pixel);
      return view_.label(x, static_cast<float>(region_.box.top) + 20 * pixel, colour, kLabelSize, text);
    }
    const float y = std::min(static_cast<float>(region_.box.bottom) + 20 * pixel, static_cast<float>(view_.height));
    view_.label(region_.box.left, y, colour, kLabelSize, text);
  }

  /// None for types that aren't to be seen.
  std::optional<int> border_colour() const {
    const bool containers = view_.options.containers != 0, others = view_.options.other_regions != 0;
    const auto if_shown = [](bool shown, int colour) { return shown ? std::optional(colour) : std::nullopt; };
    switch (region_.region_type) {
      case TEXT_REGN:
        return {};
      case CONT_REGN:
        return if_shown(containers, pen::orange);
      case CONT_TABLE_REGN:
        return if_shown(containers, pen::sky);
      case CONT_GR_REGN:
        return if_shown(containers, pen::violet);
      case CONT_COL_REGN:
        return if_shown(containers, pen::gold);
      case NOISE_REGN:
        return if_shown(others, pen::tan);
      case BOX_REGN:
        return if_shown(others, pen::wine);
      default:
        return if_shown(others, region_.region_type + 2);
    }
  }

  void draw_border() {
    const std::optional<int> colour = border_colour();
    if (!colour) return;
    view_.explain(*colour, kRegionNames[region_.region_type]);
    draw_poly_vect(region_, &view_.window, *colour);
    write_beside(order_text(view_.next_region++), *colour);
  }

  int figure_colour(const BK_REGN* blocking) const {
    switch (view_.options.region_colour) {
      case RegionColour::vertical:
        return flag_colour(RegionFlag::vertical_text, "vertical text");
      case RegionColour::fixed:
        return flag_colour(RegionFlag::fixed_pitch, "text of fixed pitch");
      case RegionColour::pitch:
        if (blocking) return pitch_class_colour(blocking->pitch_class);
        break;
      case RegionColour::page_pitch:
        if (blocking) return pitch_class_colour(blocking->page_pitch_class);
        break;
      case RegionColour::cells:
        return flag_colour(RegionFlag::separate_cells, "separate cells");
      case RegionColour::inverse:
        return flag_colour(RegionFlag::inverse, "light text on dark ground");
      case RegionColour::alignment:
        return alignment_colour();
      default:
        break;
    }
    return flag_colour(RegionFlag::dot_matrix, "dot matrix text");
  }

  int flag_colour(RegionFlag flag, std::string_view meaning) const {
    const bool is_set = region_.test_flags(flag);
    const int colour = is_set ? pen::magenta : pen::cyan;
    view_.explain(colour, is_set ? meaning : "text");
    return colour;
  }

  int pitch_class_colour(PitchClass pitch) const {
    constexpr std::array<int, 5> kColours = {pen::cyan, pen::blue, pen::green, pen::gold, pen::magenta};
    constexpr std::array<std::string_view, 5> kMeanings = {"pitch undecided", "fixed pitch", "proportional",
                                                           "surely fixed pitch", "surely proportional"};
    const auto number = static_cast<std::size_t>(pitch);
    view_.explain(kColours[number], kMeanings[number]);
    return kColours[number];
  }

  int alignment_colour() const {
    constexpr std::array<int, 7> kColours = {pen::gold, pen::magenta, pen::blue, pen::red,
                                             pen::cyan, pen::wine,    pen::green};
    constexpr std::array<std::string_view, 7> kMeanings = {
        "not aligned", "too few lines", "aligned left", "aligned right", "on both sides", "centred", "irregular"};
    const auto number = static_cast<std::size_t>(region_.alignment);
    view_.explain(kColours[number], kMeanings[number]);
    return kColours[number];
  }

  std::string figure_text(int number, const BK_REGN* blocking) const {
    switch (view_.options.region_figure) {
      case RegionLabel::pitch:
        return format("%d Pitch=%d", number, region_.pitch);
      case RegionLabel::width:
        return format("%d Width=%d", number, region_.char_width);
      case RegionLabel::upright:
        return format("%d portness=%d", number, region_.orientation_vote);
      case RegionLabel::lines:
        return format("%d text score=%d", number, region_.text_score);
      case RegionLabel::x_height:
        return format("%d x_height=%g", number, region_.x_height);
      case RegionLabel::joins:
        return format("%d joininess=%g", number, region_.join_rate);
      case RegionLabel::splits:
        return format("%d splittiness=%g", number, region_.split_rate);
      case RegionLabel::noise:
        return format("%d noisiness=%g", number, region_.noise_stat);
      case RegionLabel::thickness:
        return format("%d thickness=%g", number, region_.stroke_width);
      case RegionLabel::dot_area:
        return format("%d dot_area=%g", number, region_.dot_area);
      case RegionLabel::noise_area:
        return format("%d max_noise_area=%d", number, region_.noise_limit);
      case RegionLabel::dot_size:
        return format("%d mean_dot_size=%g", number, region_.dot_size);
      default:
        return blocking ? blocking_text(number, *blocking) : order_text(number);
    }
  }
  /// The order is known once the zones are.
  std::string order_text(int number) const {
    return region_.order_index < 0 ? std::to_string(number) : format("%d order=%d", number, region_.order_index);
  }

  std::string blocking_text(int number, const BK_REGN& blocking) const {
    switch (view_.options.region_figure) {
      case RegionLabel::fixed:
        return format("%d p=%g (%.2f,%.2f), err=%.2f, bw=%.2f%%, fpm=%g", number, blocking.pitch,
                      blocking.least_cell_width, blocking.largest_cell_width, blocking.grid_rate,
                      blocking.grid_share * 100, blocking.pitch_score);
      case RegionLabel::size:
        return format("%d med_size=%d", number, blocking.size_hint);
      case RegionLabel::min_size:
        return format("%d min_size=%d", number, blocking.min_height);
      case RegionLabel::spacing:
        return format("%d spacing=%g", number, blocking.line_spacing);
      case RegionLabel::min_pitch:
        return format("%d min_pitch=%g", number, blocking.least_cell_width);
      case RegionLabel::max_pitch:
        return format("%d max_pitch=%g", number, blocking.largest_cell_width);
      case RegionLabel::fixed_pitch:
        return format("%d fixed_pitch=%g", number, blocking.pitch);
      case RegionLabel::members:
        return format("%d clump_count=%d", number, blocking.member_count);
      case RegionLabel::cells:
        return format("%d char_count=%d", number, blocking.cell_count);
      case RegionLabel::gaps:
        return format("%d sp_gaps=%d", number, blocking.gap_count);
      case RegionLabel::fixed_good:
        return format("%d fixed_good=%g", number, blocking.grid_rate);
      case RegionLabel::cut_good:
        return format("%d chop_good=%g", number, blocking.grid_share);
      case RegionLabel::pitch_score:
        return format("%d FP_metric=%g", number, blocking.pitch_score);
      default:
        return order_text(number);
    }
  }

  /// Of the figures of fixed pitch: whether they agree with each other and with what was decided.
  int pitch_colour(const BK_REGN& blocking) const {
    constexpr double kLargestScore = 4.5, kLargestShare = 0.5;
    const bool is_fixed = region_.test_flags(RegionFlag::fixed_pitch);
    const bool score_says_so = blocking.pitch_score < kLargestScore,
               share_says_so = blocking.grid_share < kLargestShare;
    const bool is_clear = blocking.pitch_score > -1 && score_says_so == share_says_so;
    const int colour = is_clear ? (is_fixed ? pen::gold : pen::magenta) : is_fixed ? pen::blue : pen::red;
    view_.explain(colour,
                  std::string(is_clear ? "clearly " : "perhaps ") + (is_fixed ? "fixed pitch" : "proportional"));
    return colour;
  }

  void draw_figures() {
    const DISPLAY_OPTIONS& options = view_.options;
    if (region_.region_type != TEXT_REGN || (!options.text_regions && options.region_figure == RegionLabel::order))
      return;
    const BK_REGN* blocking = bk_regn_of(region_.blocking_record.get());
    const int colour =
        options.region_figure == RegionLabel::fixed && blocking ? pitch_colour(*blocking) : figure_colour(blocking);
    if (options.text_regions) draw_poly_vect(region_, &view_.window, colour);
    write_beside(figure_text(view_.next_region++, blocking), colour);
  }

  void draw_clumps(const DLIST<CLUMP>& clumps, bool are_gaps) {
    constexpr std::array<std::string_view, 12> kRules = {"none",
                                                         "",
                                                         "",
                                                         "underline",
                                                         "crossed rule line",
                                                         "horizontal rule line",
                                                         "vertical rule line",
                                                         "row of cells",
                                                         "column of cells",
                                                         "row of a grid",
                                                         "column of a grid",
                                                         "leader"};
    view_.window.brush_color(pen::none);
    for (const CLUMP* clump : clumps) {
      const auto [a, b] = std::pair(clump->end_a, clump->end_b);
      const int kind = static_cast<int>(clump->kind), colour = std::max(1, kind - 1);
      view_.explain(colour, !are_gaps                          ? kRules[static_cast<std::size_t>(kind)]
                            : clump->kind == ClumpKind::column ? "white gap between columns"
                                                               : "white gap between rows");
      view_.window.pen_color(colour);
      view_.line(a.x, a.y, b.x, b.y);
    }
  }

  void draw_maps() {
    const DISPLAY_OPTIONS& options = view_.options;
    const auto is_on = [](uint8_t shown) { return shown != 0; };
    if (!region_.cell_maps || (!options.map_scores && std::ranges::none_of(options.map_letters, is_on))) return;
    TTBK_INFO& maps = static_cast<TTBK_INFO&>(*region_.cell_maps);
    view_.window.text_size(6);
    draw_map_letters(maps.class_map());
    if (options.map_scores) draw_map_scores(maps.score_map());
  }

  void draw_map_letters(CellMap map) {
    constexpr uint8_t kText = 0x01, kFixed = 0x20, kLast = 0x80;
    constexpr std::string_view kLetters = "TMNGSFBP";
    constexpr std::array<int, 8> kColours = {pen::gold,   pen::cyan, pen::red,  pen::grey,
                                             pen::orange, pen::cyan, pen::blue, pen::magenta};
    constexpr std::array<std::string_view, 8> kMeanings = {"text (T)",
                                                           "doubtful (M)",
                                                           "speck (N)",
                                                           "picture (G)",
                                                           "line (S)",
                                                           "text area (F)",
                                                           "upright text, later dense areas (B)",
                                                           "text that runs up or down, later bridged gaps (P)"};
    for (std::size_t place = 0; place < kMapBits.size(); ++place) {
      if (!view_.options.map_letters[place]) continue;
      const uint8_t bit = kMapBits[place];
      const int number = std::countr_zero(bit);
      for (int row = 0; row < map.height(); ++row) {
        for (int column = 0; column < map.width(); ++column) {
          const uint8_t cell = map.at(column, row);
          if (!(cell & bit) || (bit == kLast && cell & (kText | kFixed))) continue;
          const int colour = !(cell & kLast) ? kColours[number]
                             : bit == kText  ? pen::wine
                             : bit == kFixed ? pen::olive
                                             : kColours[number];
          view_.explain(colour, kMeanings[number]);
          const float x = static_cast<float>(region_.box.left + 8 * column + 3 * (number & 1));
          const float y = static_cast<float>(region_.box.top + 8 * row + 8) - 1.5F * static_cast<float>(number & 2);
          if (view_.is_close()) {
            view_.label(x, y, colour, 4, kLetters.substr(number, 1));
          } else {
            view_.window.pen_color(colour);
            view_.line(x, y - 2, x + 3, y - 2);
          }
        }
      }
    }
  }

  void draw_map_scores(CellMap map) {
    view_.window.text_color(pen::gold);
    for (int row = 0; row < map.height(); ++row) {
      for (int column = 0; column < map.width(); ++column) {
        if (const int score = map.at(column, row)) {
          view_.window.text(static_cast<float>(region_.box.left + 8 * column),
                            static_cast<float>(region_.box.top + 8 * (row + 1)), std::to_string(score));
        }
      }
    }
  }

  static double baseline_at(const TEXT_LINE& line, const BK_LINE& blocking, double x) {
    return line.baseline.piece_count > 0 ? baseline_curve_value(line.baseline, x)
                                         : x * blocking.slope + blocking.baseline;
  }

  void draw_blocking_line(const TEXT_LINE& line, const BK_LINE& blocking, int index) {
    for (const CHAR_GROUP* group : blocking.members) draw_group(view_, *group, selected_, 7 - index % 6);
    for (const CHAR_GROUP* group : blocking.held_out) draw_group(view_, *group, selected_, 1);
    if (view_.options.line_members) draw_members(blocking);
    if (view_.options.line_profiles) draw_profile(line, blocking);
    if (view_.options.pitch_gaps) draw_gaps(line, blocking);
  }

  void draw_members(const BK_LINE& blocking) {
    int number = 0;
    for (const COMPONENT_INFO* info : blocking.infos) {
      const int by_height = static_cast<int>(info->height_class) + 3,
                by_bottom = static_cast<int>(info->bottom_class) + 3;
      const int mode = view_.options.member_colour;
      view_.window.pen_color(mode == 0 ? by_height : mode == 1 ? by_bottom : pen::gold);
      view_.box(info->box);
      view_.label(info->box.left, info->box.top, pen::gold, 4, std::to_string(number++));
    }
  }

  void draw_profile(const TEXT_LINE& line, const BK_LINE& blocking) {
    for (std::size_t i = 0; i < blocking.ink_profile.size(); ++i) {
      const float x = static_cast<float>(blocking.left) + static_cast<float>(i);
      const float base = static_cast<float>(baseline_at(line, blocking, x));
      const int height = blocking.ink_profile[i];
      const bool is_cut = i < blocking.chop_profile.size() && blocking.chop_profile[i].is_marked;
      if (height == 0 && !is_cut) continue;
      view_.window.pen_color(height >= 1 ? pen::cyan : height != 0 ? pen::red : pen::green);
      view_.line(x, base, x, height != 0 ? base - static_cast<float>(height) : base + 10);
    }
  }

  void draw_gaps(const TEXT_LINE& line, const BK_LINE& blocking) {
    constexpr std::array<int, 6> kColours = {pen::black, pen::gold, pen::blue, pen::cyan, pen::green, pen::red};
    for (const PITCH_GAP& gap : blocking.pitch_gaps) {
      const float base = static_cast<float>(baseline_at(line, blocking, gap.x));
      view_.window.pen_color(kColours[std::clamp<int>(gap.kind, 0, 5)]);
      view_.line(gap.x, base, gap.x, base - static_cast<float>(blocking.height_estimate));
    }
  }

  void draw_line(const TEXT_LINE& line, int index) {
    const DISPLAY_OPTIONS& options = view_.options;
    const bool is_shown =
        region_.is_graphic() ? options.other_regions : region_.region_type == TEXT_REGN && options.text_regions;
    if (options.line_boxes && is_shown && line.box.left <= line.box.right) {
      view_.explain(pen::cyan, "text line");
      view_.window.brush_color(pen::none);
      view_.window.pen_color(pen::cyan);
      view_.box(line.box);
      draw_edges(line);
    }
    if (!options.baselines || !is_shown || line.baseline.piece_count == 0) return;
    view_.explain(pen::gold, "baseline, with how far letters lie from it");
    view_.window.pen_color(pen::gold);
    constexpr int kStep = 32;
    const auto y_at = [&line](int x) { return static_cast<float>(baseline_curve_value(line.baseline, x)); };
    view_.window.move(line.box.left, y_at(line.box.left));
    for (int x = line.box.left + kStep; x < line.box.right; x += kStep) {
      view_.window.draw(static_cast<float>(x), y_at(x));
    }
    view_.window.draw(line.box.right, y_at(line.box.right));
    if (!view_.is_close()) return;
    view_.label(line.box.right + 4.0F, line.box.bottom, pen::gold, 4,
                format("%d: %.3f/%d", index, line.baseline.fit_error, line.baseline.piece_count));
  }

  /// How far the line reaches, and where it keeps to its neighbours' edges.
  void draw_edges(const TEXT_LINE& line) {
    const std::pair<int, int> edges[] = {{line.outer_left, pen::red},
                                         {line.aligned_left, pen::blue},
                                         {line.outer_right, pen::red},
                                         {line.aligned_right, pen::blue}};
    const I2BOX& box = line.box;
    for (const auto& [place, colour] : edges) {
      const float at = static_cast<float>(place);
      view_.explain(colour, colour == pen::red ? "how far the line may reach" : "edge shared with other lines");
      view_.window.pen_color(colour);
      if (region_.test_flags(RegionFlag::vertical_text)) {
        view_.line(box.left, at, box.right, at);
      } else {
        view_.line(at, box.top, at, box.bottom);
      }
    }
  }

  void draw_groups(const DLIST<CHAR_GROUP>& groups, int colour) {
    for (const CHAR_GROUP* group : groups) {
      if (shows_all_ || group_has_outline(*group, selected_)) draw_group(view_, *group, selected_, colour);
    }
  }

  void draw_results(int index) {
    for (const CHAR_GROUP* group : region_.groups) {
      if (!shows_all_ && !group_has_outline(*group, selected_)) continue;
      for (const CHAR_RESULT* result : group->starting_results) {
        if (result->flags.has(ResultFlag::chosen)) draw_result(view_, *result, index);
      }
    }
  }

  View& view_;
  const POLY_REGN& region_;
  const POLY_BASE* selected_;
  const bool shows_all_;
};

}  // namespace

void draw_region(View& view, const POLY_BASE& node, const POLY_BASE* selected, int level) {
  const POLY_REGN* region = as_region(&node);
  if (!region || (region->region_type != TEXT_REGN && !view.options.all_regions)) {
    for (const POLY_BASE* child : node.children) draw_region(view, *child, selected, level + 1);
    return;
  }
  RegionDrawing drawing(view, *region, selected);
  drawing.describe();
  if (drawing.shows_all()) drawing.draw_own();
  const POLY_BASE* below = drawing.shows_all() && !view.options.keep_selection ? nullptr : selected;
  for (const POLY_BASE* child : node.children) draw_region(view, *child, below, level + 1);
  drawing.draw_lines();
  drawing.draw_contents(level);
}

}  // namespace tevk
