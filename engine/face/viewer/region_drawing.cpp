/*
 * Walks the outline tree and draws its regions into the viewer's window. draw_region passes
 * through nodes that it doesn't show and goes on with their children; for the others it makes a
 * RegionDrawing, which takes its switches from the View. What belongs to the region itself comes
 * first, then the regions below it, and its lines, groups and words last, so that these lie over
 * what the children drew. The selected outline is handed down the tree and decides whether a
 * region is drawn whole or just the parts that hold it.
 */
#include "engine/face/viewer/region_drawing.h"

#include <algorithm>
#include <array>
#include <optional>

#include "engine/blocking/block_records.h"
#include "engine/debug/dump_text.h"
#include "engine/face/viewer/cell_map_drawing.h"
#include "engine/face/viewer/group_drawing.h"
#include "engine/face/viewer/region_statistics.h"
#include "engine/face/viewer/text_line_drawing.h"
#include "engine/face/viewer/word_drawing.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

// Indexed by region_type, so the order has to follow the values of that enumeration.
constexpr std::array<std::string_view, 14> kRegionNames = {
    "text",   "table",         "graphic",       "picture",        "noise",         "box",     "cell",
    "no box", "holds regions", "holds a table", "holds graphics", "holds columns", "ignored", "not parsed",
};

void dump_text_sizes(MANWIN& description, const DLIST<TEXT_SIZE>& sizes) {
  for (const TEXT_SIZE* size : sizes) {
    const auto known = [&size](TextSizeFlag value) { return static_cast<int>(size->flags.has(value)); };
    description.wtext(formatted("Text size:xheight=%d@%g, cap=%d@%g, desc=%d@%g, kern=%d@%g, X=%d, C=%d, D=%d, SC=%d\n",
                                size->x_count, size->x_height, size->cap_count, size->cap_height, size->descender_count,
                                size->descender, size->kern_count, size->kern, known(TextSizeFlag::x),
                                known(TextSizeFlag::c), known(TextSizeFlag::d), known(TextSizeFlag::small_capitals)));
  }
}

/// Draws a region and what lies in it. Below the selected outline's holders nothing else is drawn.
class RegionDrawing {
 public:
  // With nothing selected, or with this very region selected, all of it is drawn. Otherwise each
  // line, group and word is tested for the outline.
  RegionDrawing(View& view, const POLY_REGN& region, const POLY_BASE* selected)
      : view_(view), region_(region), selected_(selected), shows_all_(!selected || selected == &region) {}

  bool shows_all() const { return shows_all_; }

  void dump_region() {
    if (!view_.describes(Description::regions) || !(selected_ == &region_ || region_has_outline(region_, selected_)))
      return;
    view_.describe_place("Region", region_.box);
    // A region without a blocking record has no sizes to list; its place is described all the
    // same.
    if (const BK_REGN* blocking = bk_regn_of(region_.blocking_record.get())) {
      dump_text_sizes(*view_.description, blocking->sizes);
    }
  }

  void draw_own() {
    draw_border();
    // A figure other than the order is written even while text regions are switched off;
    // draw_region_statistics then leaves out the border.
    if (region_.region_type == TEXT_REGN &&
        (view_.options.text_regions || view_.options.region_figure != RegionLabel::order)) {
      draw_region_statistics(view_, region_);
    }
    if (view_.options.rule_lines) draw_clumps(region_.rule_lines, false);
    if (view_.options.white_gaps) draw_clumps(region_.white_gaps, true);
    if (view_.options.words && region_.region_type == TEXT_REGN) draw_chosen_words(view_, region_);
    draw_cell_maps(view_, region_);
  }

  void draw_lines() {
    const DISPLAY_OPTIONS& options = view_.options;
    // Graphic regions follow one switch and text regions another; regions of other types get
    // neither line boxes nor baselines.
    const bool is_shown =
        region_.is_graphic() ? options.other_regions : region_.region_type == TEXT_REGN && options.text_regions;
    int index = 0;
    for (const TEXT_LINE* line : region_.text_lines) {
      const bool holds = line_has_outline(*line, region_, selected_);
      const BK_LINE* blocking = bk_line_of(*line);
      if (holds && view_.describes(Description::lines)) {
        view_.describe_place("Line", line->box);
        if (blocking) dump_text_sizes(*view_.description, blocking->line_sizes);
      }
      if (!shows_all_ && !holds) continue;
      if (blocking) draw_text_line(view_, *line, *blocking, selected_, index);
      if (is_shown && options.line_boxes) draw_line_box(view_, *line, region_.test_flags(RegionFlag::vertical_text));
      if (is_shown && options.baselines) draw_baseline(view_, *line, index);
      // Counts the lines that are drawn, not those of the region: if just the third line holds the
      // selected outline, it gets index 0.
      ++index;
    }
  }

  void draw_contents(int level) {
    const bool by_band = view_.options.group_colour == GroupColour::band;
    const BK_REGN* blocking = bk_regn_of(region_.blocking_record.get());
    // By default the colour is the depth in the tree. By band it is 1 without a blocking record, 0
    // if the region has cell maps and 10 otherwise.
    draw_groups(region_.groups, !by_band ? level : !blocking ? 1 : region_.cell_maps ? 0 : 10);
    if (blocking) {
      draw_groups(blocking->small_groups, 14);
      draw_groups(blocking->big_groups, 15);
    }
    draw_groups(region_.loose_groups, 14);
    if (view_.options.results || view_.options.result_rows) draw_results(level);
    for (const WORD_GRAPH_NODE* node : region_.graph_nodes) {
      const bool holds = word_has_outline(*node, region_, selected_);
      if (holds && view_.describes(Description::words)) view_.describe_place("Word", node->box);
      if (shows_all_ || holds) draw_word_node(view_, *node);
    }
  }

 private:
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
        // The remaining types take their colour from their number: type 3 gets pen 5. A new type
        // needs a name in kRegionNames too, since draw_border looks it up by the same number.
        return if_shown(others, region_.region_type + 2);
    }
  }

  void draw_border() {
    const std::optional<int> colour = border_colour();
    // Without a colour no number is written either, so the region doesn't use one up from
    // view.next_region. Text regions end here and get theirs in draw_region_statistics.
    if (!colour) return;
    view_.explain(*colour, kRegionNames[region_.region_type]);
    draw_poly_vect(region_, &view_.window, *colour);
    write_region_number(view_, region_, *colour);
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
      // The kind is both the index into kRules and the source of the colour: an underline, kind 3,
      // gets pen 2 and a leader, kind 11, gets pen 10. Kinds 0 to 2 are held at pen 1.
      const int kind = static_cast<int>(clump->kind), colour = std::max(1, kind - 1);
      view_.explain(colour, !are_gaps                          ? kRules[static_cast<std::size_t>(kind)]
                            : clump->kind == ClumpKind::column ? "white gap between columns"
                                                               : "white gap between rows");
      view_.window.pen_color(colour);
      view_.line(a.x, a.y, b.x, b.y);
    }
  }

  void draw_groups(const DLIST<CHAR_GROUP>& groups, int colour) {
    for (const CHAR_GROUP* group : groups) {
      if (shows_all_ || group_has_outline(*group, selected_)) draw_group(view_, *group, selected_, colour);
    }
  }

  // Goes through the region's main groups, not the small, big or loose ones. A result is reached
  // by the group that lists it as starting there, so with a selection it shows if that group holds
  // the outline.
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
  // A region that isn't shown still lets its children be drawn, and still counts as a level, so
  // colours by depth don't shift when all_regions is switched.
  if (!region || (region->region_type != TEXT_REGN && !view.options.all_regions)) {
    for (const POLY_BASE* child : node.children) draw_region(view, *child, selected, level + 1);
    return;
  }
  RegionDrawing drawing(view, *region, selected);
  drawing.dump_region();
  if (drawing.shows_all()) drawing.draw_own();
  // Below a region that is drawn whole the selection is dropped, so its children are drawn whole
  // too. With keep_selection it stays, and a child shows no more than what holds the outline,
  // unless it is the outline itself.
  const POLY_BASE* below = drawing.shows_all() && !view.options.keep_selection ? nullptr : selected;
  for (const POLY_BASE* child : node.children) draw_region(view, *child, below, level + 1);
  drawing.draw_lines();
  drawing.draw_contents(level);
}

}  // namespace tevk
