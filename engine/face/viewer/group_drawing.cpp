/*
 * Draws groups, results and outlines in the viewer, with boxes, labels, row lines and cuts as the
 * display options ask. For most colours a mode first turns the object into a small number, and the
 * table row of that mode then turns the number into a pen, while the explain functions tell the
 * view what the pen means. Labels follow an option of their own, and numbered ones draw on the
 * counter view.next_label, so the order of the drawing calls decides the numbers.
 * draw_outline_boxes goes down the tree of outlines by calling itself.
 */
#include "engine/face/viewer/group_drawing.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <tuple>

#include "engine/chop/class_table.h"
#include "engine/debug/dump_text.h"
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/regions/region.h"
#include "host/page/page.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

/// Numbers of pens for the values 0 to 15.
using ColourRow = std::array<uint8_t, 16>;

// A row for each mode, in the order of `GroupColour` and `ResultColour`.
constexpr std::array<ColourRow, 15> kGroupColours = {{
    {2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 17, 8, 8, 8},
    {3, 6, 6, 7, 17, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 9},
    {6, 5, 17, 7, 8, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3},
    {8, 8, 8, 8, 3, 3, 3, 3, 7, 17, 6, 6, 6, 6, 6, 6},
    {8, 8, 8, 8, 3, 3, 3, 3, 7, 17, 6, 6, 6, 6, 6, 6},
    {8, 7, 17, 5, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6},
    {13, 16, 17, 2, 3, 4, 5, 6, 7, 8, 9, 10, 8, 8, 8, 8},
    {10, 8, 3, 17, 7, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8},
    {9, 10, 8, 7, 6, 5, 4, 3, 8, 7, 16, 15, 4, 13, 13, 18},
    {6, 3, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6},
    {6, 3, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6},
    {6, 7, 3, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6, 6},
    {1, 1, 7, 7, 2, 2, 8, 8, 3, 3, 4, 4, 5, 5, 10, 10},
    {13, 16, 17, 2, 3, 4, 5, 6, 7, 8, 9, 10, 8, 8, 8, 8},
    {7, 5, 6, 17, 3, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8},
}};
// Each row needs its 16 entries, as missing ones would silently become 0. Values from 15 up end in
// the last column.
constexpr std::array<ColourRow, 7> kResultColours = {{
    {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 8, 8, 17},
    {6, 3, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10},
    {6, 5, 17, 7, 8, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3, 3},
    {9, 7, 6, 17, 3, 8, 5, 10, 8, 8, 8, 8, 8, 8, 8, 8},
    {6, 3, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10},
    {10, 10, 17, 3, 4, 5, 6, 7, 8, 10, 10, 10, 10, 10, 10, 10},
    {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 10, 10, 10, 10, 10, 10},
}};
/// Stands for a character without a choice.
constexpr int kNoChoiceValue = 15;

// Takes null as well, so callers can pass on what they found without a test of their own.
const CHOICE* first_choice(const CHAR_RESULT* result) {
  return result && !result->choices.empty() ? result->choices.front() : nullptr;
}

const CHOICE* first_choice(const CHAR_GROUP& group) {
  return first_choice(group.starting_results.empty() ? nullptr : group.starting_results.front());
}

/// Of the first letter that a classifier saw there; combined choices have none.
int seen_distance(const CHAR_RESULT* result) {
  if (!result) return kNoChoiceValue;
  for (const CHOICE* choice : result->choices) {
    // The first choice with a value is taken, not the smallest. If there is none, the result is
    // coloured like one without choices.
    if (choice->D != kNoScore) return choice->D;
  }
  return kNoChoiceValue;
}

int seen_distance(const CHAR_GROUP& group) {
  return seen_distance(group.starting_results.empty() ? nullptr : group.starting_results.front());
}

/// 1 for the first of the flags that is set, 2 for the second, and so on; 0 for none.
int place_of_flag(const CHAR_GROUP& group, std::initializer_list<GroupFlag> flags) {
  int place = 0;
  for (const GroupFlag flag : flags) {
    ++place;
    if (group.flags.has(flag)) return place;
  }
  return 0;
}

int repeat_value(const CHAR_GROUP& group) {
  using enum GroupFlag;
  // Repeats along the row come first: a group with both kinds gives 1 or 2. The flags for sure
  // repeats count only beside the plain ones.
  if (group.flags.has(row_repeat)) return group.flags.has(sure_row_repeat) ? 2 : 1;
  if (group.flags.has(column_repeat)) return group.flags.has(sure_column_repeat) ? 4 : 3;
  return 0;
}

/// What a group is coloured by.
int colour_value(const CHAR_GROUP& group, uint32_t mode, int colour) {
  using enum GroupFlag;
  switch (mode) {
    case GroupColour::holes:
      return group_inner_outline_count(group);
    case GroupColour::distance:
      return seen_distance(group);
    case GroupColour::neighbours:
      // Scores can be negative, so they are moved into the table's range: -8 becomes column 0 and
      // 0 becomes column 8. explain_group takes the 8 away again.
      return group.nbr_score + 8;
    case GroupColour::alignment:
      return group.align_score + 8;
    case GroupColour::compactness:
      // The fraction is cut off before 1 is added, so 2.7 gives column 3.
      return static_cast<int>(outline_metric_base(group)) + 1;
    case GroupColour::shape:
    case GroupColour::turns:
      return group.shape_class;
    case GroupColour::repeats:
      return repeat_value(group);
    case GroupColour::pitch:
      return group.flags.has(pitch_cell);
    case GroupColour::vertical:
      // 2 instead of 1, so that upright text takes the third column of its row.
      return group.flags.has(vertical_text) ? 2 : 0;
    case GroupColour::ragged:
      return static_cast<int>(group_compactness(group));
    case GroupColour::decomp_class:
      return group.decomp_class;
    case GroupColour::script:
      // The order matters for groups with several of these flags: subscript together with
      // like_above gives 1.
      return place_of_flag(group, {subscript, superscript, like_above, like_far_above});
    default:
      // Modes without a case, such as line and band, use the number that the caller passed in.
      return colour;
  }
}

/// The first code of the group's first choice.
std::string code_label(const CHAR_GROUP& group) {
  const CHOICE* choice = first_choice(group);
  if (!choice) return " ";
  const char16_t code = choice_code_at(*choice, 0);
  return shown_text({&code, 1});
}

std::string group_label(const CHAR_GROUP& group, View& view) {
  switch (view.options.group_label) {
    case GroupLabel::number:
      // Counts up only when a label is really made, so groups drawn without one use up no number.
      return std::to_string(view.next_label++);
    case GroupLabel::code:
      return code_label(group);
    case GroupLabel::distance:
      // The test for a choice keeps the 15 that stands for a missing one out of the labels.
      return first_choice(group) ? std::to_string(seen_distance(group)) : " ";
    case GroupLabel::neighbours:
      return std::to_string(group.nbr_score);
    case GroupLabel::alignment:
      return std::to_string(group.align_score);
    case GroupLabel::compactness:
      return formatted("%.2f", outline_metric_base(group));
    case GroupLabel::shape:
      return std::to_string(group.shape_class);
    case GroupLabel::undecided:
      return group.flags.has(GroupFlag::undecided) ? "-1" : "0";
    case GroupLabel::band:
      return std::to_string(group.band_mark);
    case GroupLabel::ragged:
      return std::to_string(static_cast<int>(group_compactness(group)));
    case GroupLabel::decomp_class:
      return std::to_string(group.decomp_class);
    default:
      return "0";
  }
}

void draw_rows(View& view, const CHAR_GROUP& group) {
  const std::tuple<int16_t, int, std::string_view> rows[] = {{group.rows.second, pen::red, "end of descenders"},
                                                             {group.rows.top, pen::blue, "top of capitals"},
                                                             {group.rows.mean, pen::magenta, "top of small letters"},
                                                             {group.rows.base, pen::gold, "baseline"}};
  for (const auto& [row, colour, meaning] : rows) {
    // Each row line is left out by itself, and its pen is then not explained either.
    if (row == kUnsetRow) continue;
    view.explain(colour, meaning);
    view.window.pen_color(colour);
    view.line(group.box.left, row, group.box.right, row);
  }
}

/// How often such a cut parts characters, and one that is read as this choice.
void dump_chop(const View& view, const CHOP& chop, const CHOICE* choice) {
  // box_on_scan works on boxes, so the point is passed as a box with both corners there, and its
  // left and top are read back.
  const tagRECT place = view.page->box_on_scan(to_rect(I2BOX(chop.point, chop.point)));
  view.description->wtext(formatted("Chop at (%d,%d), kcon=%u, lp=%d, v=%d\n", place.left, place.top, chop.feature,
                                    chop.score, chop.value));
  const CLASS_LOOKUP_TABLE& table = class_lookup_table();
  // The cut itself has been described by now; only the line about the choice needs the table.
  if (!choice || !table.ready) return;
  const int score = classind_table_lookup(table, classind_find(table.classes, choice_codes(*choice)), chop.feature);
  view.description->wtext(formatted("Ch=%s -> lp=%d\n", shown_text(choice_text(*choice)).c_str(), score));
}

void draw_chops(View& view, const CHAR_GROUP& group, const POLY_BASE* selected) {
  // Only the group that holds the selected outline is described, otherwise the cuts of the whole
  // page would fill the text.
  const bool describes = view.describes(Description::cuts) && group_has_outline(group, selected);
  for (const POLY_STEP* outline : group.outlines) {
    for (const CHOP* chop : outline->chop_list()) {
      draw_chop_point(view, *chop);
      if (describes) dump_chop(view, *chop, first_choice(group));
    }
    // Cuts of inner outlines are drawn but not described, and inner outlines that aren't chains
    // are passed over.
    for (const POLY_BASE* inner : outline->children) {
      if (const POLY_STEP* chain = as_chain(inner)) {
        for (const CHOP* chop : chain->chop_list()) draw_chop_point(view, *chop);
      }
    }
  }
}

/// By more than one column in eight rows.
bool is_slanted(const CHAR_GROUP& group) {
  const I2COORD slant = group_cached_slant(group);
  // Rows grow downwards, so a slant to the upper right has a negative y. With x at 1, a y of -7
  // counts as slanted and -8 doesn't.
  return slant.x > 0 && slant.y > -8;
}

int result_value(const CHAR_RESULT& result, uint32_t mode, int index) {
  const CHAR_GROUP* group = result.first_group;
  switch (mode) {
    case ResultColour::none:
      return kNoChoiceValue;
    case ResultColour::holes:
      // A result without a first group gives 0, the same as one without the flag.
      return group && group->flags.has(GroupFlag::hole);
    case ResultColour::distance:
      return seen_distance(&result);
    case ResultColour::cuts:
      // The two marks add up, so each mixture has a column of its own: 2 for slanted, 4 for split
      // marks, 6 for both.
      return !group ? 0 : (is_slanted(*group) ? 2 : 0) + (group->split_marks.any() ? 4 : 0);
    case ResultColour::pitch:
      return group && group->flags.has(GroupFlag::pitch_cell);
    default:
      // A negative index gets the same pen as its positive counterpart; draw_result shows the
      // difference by the label's place.
      return std::abs(index);
  }
}

std::string result_label(const CHAR_RESULT& result, View& view) {
  const CHOICE* choice = first_choice(&result);
  const uint32_t mode = view.options.result_label;
  // Comes before the test for a choice, so that results without one are numbered as well.
  if (mode == ResultLabel::number) return std::to_string(view.next_label++);
  if (!choice) return " ";
  if (mode == ResultLabel::distance) return std::to_string(seen_distance(&result));
  // Long texts are cut to 32 codes.
  if (mode == ResultLabel::text) return shown_text(choice_short_text(*choice).substr(0, 32));
  return mode == ResultLabel::flags ? formatted("0x%02x", choice->flags.word()) : " ";
}

void explain_result(View& view, int colour, int value) {
  const uint32_t mode = view.options.result_colour;
  // This mode gives each result the same pen, so there is no value to tell.
  if (mode == ResultColour::none) return view.explain(colour, "taken as a character");
  view.explain(colour, mode_name(kResultColourModes, mode), value);
}

std::string outline_label(const POLY_BASE& node, View& view) {
  switch (view.options.group_label) {
    case GroupLabel::number:
      return std::to_string(view.next_label++);
    case GroupLabel::compactness:
      return formatted("%.2f", outline_node_compactness_at(node, 0));
    case GroupLabel::shape:
      return std::to_string(node.get_tag());
    default:
      // The other label modes have no counterpart for a bare outline.
      return "0";
  }
}

int outline_value(const POLY_BASE& node, uint32_t mode) {
  switch (mode) {
    case GroupColour::holes:
      return static_cast<int>(node.children.size());
    case GroupColour::compactness:
      return static_cast<int>(outline_node_compactness_at(node, 0)) + 1;
    case GroupColour::shape:
      return node.get_tag();
    default:
      // In the remaining modes an outline is 1 when it is marked as a clump and 0 otherwise.
      return node.test_flag(NodeFlag::clump);
  }
}

void explain_group(View& view, int colour, int value) {
  const uint32_t mode = view.options.group_colour;
  if (mode == GroupColour::turns) {
    // The parts of one outline have different pens in this mode, so the four are explained
    // together, and the given colour and value aren't used.
    for (const auto& [pen, turn] : {std::pair(pen::blue, "horizontal"),
                                    {pen::gold, "vertical"},
                                    {pen::cyan, "bends"},
                                    {pen::magenta, "doubles back"}}) {
      view.explain(pen, turn);
    }
  } else if (mode == GroupColour::line || mode == GroupColour::band) {
    view.explain(colour, "characters, line by line");
  } else {
    const bool is_shifted = mode == GroupColour::neighbours || mode == GroupColour::alignment;
    // The value comes in after clamping: a score of 3 was moved to 11 and is shown as 3 again, but
    // one of 12 became 20, was cut to 15 and is shown as 7.
    view.explain(colour, mode_name(kGroupColourModes, mode), is_shifted ? value - 8 : value);
  }
}

template <std::size_t Rows>
int colour_in(const std::array<ColourRow, Rows>& table, uint32_t mode, int value) {
  // Gives a pen for whatever comes in: an unknown mode falls back to the first row, a value of 20
  // reads column 15 and one of -3 column 0.
  return table[mode < Rows ? mode : 0][std::clamp(value, 0, 15)];
}

}  // namespace

int group_colour(uint32_t mode, int value) { return colour_in(kGroupColours, mode, value); }
int result_colour(uint32_t mode, int value) { return colour_in(kResultColours, mode, value); }

void draw_group(View& view, const CHAR_GROUP& group, const POLY_BASE* selected, int colour) {
  const DISPLAY_OPTIONS& options = view.options;
  MANWIN& window = view.window;
  if (view.describes(Description::groups) && group_has_outline(group, selected)) {
    // The counter isn't moved on here, so a numbered label drawn for this group further down shows
    // the same number.
    view.describe_place(formatted("Clump %d", view.next_label), group.box);
    for (const CHAR_RESULT* result : group.starting_results) {
      for (const CHOICE* choice : result->choices) view.description->wtext(utf8_from_utf16(choice_dump(*choice)));
    }
  }
  // colour_in clamps too, but explain_group needs the value of the column that was really used.
  const int value = std::clamp(colour_value(group, options.group_colour, colour), 0, 15);
  const int pen = group_colour(options.group_colour, value);
  // Spaces get no box, explanation, rows or slant. Outlines and labels are drawn without this
  // test.
  const bool is_ink = !is_space(group);
  if (is_ink && (options.group_boxes || options.group_outlines)) explain_group(view, pen, value);
  window.brush_color(pen::none);
  if (options.group_boxes && is_ink) {
    // A copy, because the band mode stretches the box down to the end of the band and the group
    // must keep its own.
    I2BOX box = group.box;
    if (options.group_colour == GroupColour::band) box.bottom = group.band_bottom;
    window.pen_color(pen);
    view.box(box);
  }
  // Turns can be seen only along the outlines, so in that mode asking for boxes is enough to have
  // these drawn.
  if (options.group_outlines || (options.group_boxes && options.group_colour == GroupColour::turns)) {
    if (options.group_colour == GroupColour::turns) {
      // One pen can't show the turns, so the group's own isn't passed on.
      draw_chain_by_turns(view, group.outlines);
    } else {
      for (const POLY_STEP* outline : group.outlines) draw_poly_subtree(*outline, &window, pen);
    }
  }
  // A label alone isn't drawn: it needs the boxes or the outlines to belong to.
  if (options.group_label != GroupLabel::none && (options.group_boxes || options.group_outlines)) {
    view.label(group.box.left, group.box.top, pen::gold,
               options.group_label == GroupLabel::code && view.is_close() ? 8 : 4, group_label(group, view));
  }
  if (options.group_rows && is_ink) draw_rows(view, group);
  if (options.slants && is_ink) {
    const I2COORD slant = group_cached_slant(group);
    window.pen_color(pen::red);
    // The slant is drawn five times its length from the lower left corner: with (1, -4) a line
    // from (100, 200) ends at (105, 180).
    view.line(group.box.left, group.box.bottom, group.box.left + 5.0F * slant.x, group.box.bottom + 5.0F * slant.y);
  }
  draw_chops(view, group, selected);
}

void draw_result(View& view, const CHAR_RESULT& result, int index) {
  const DISPLAY_OPTIONS& options = view.options;
  // A result without a first group counts as no ink, which also guards the use of first_group for
  // the rows at the end.
  const bool is_ink = result.first_group && !is_space(*result.first_group);
  if (options.results) {
    const int value = std::clamp(result_value(result, options.result_colour, index), 0, 15);
    const int colour = result_colour(options.result_colour, value);
    // Spaces get a box only in the mode that is about them; the other modes box ink alone.
    if (options.result_colour == ResultColour::spaces || is_ink) {
      view.window.brush_color(pen::none);
      if (options.result_colour == ResultColour::spaces) {
        const int pen = space_colour(result.first_group);
        // The pen already tells the kind of space, so its meaning is looked up by the pen and not
        // by the group.
        view.explain(pen, space_meaning(pen));
        view.window.pen_color(pen);
      } else {
        explain_result(view, colour, value);
        view.window.pen_color(colour);
      }
      view.box(result.box);
    }
    if (options.result_label != ResultLabel::none && options.result_label != ResultLabel::nothing) {
      // Results with a negative index are labelled below the box, which keeps their text apart
      // from labels at the top.
      const float y = index < 0 ? result.box.bottom + 4.0F : result.box.top;
      view.label(result.box.left, y, colour, 8, result_label(result, view));
    }
  }
  if (options.result_rows && is_ink) draw_rows(view, *result.first_group);
}

void draw_outline_boxes(View& view, const POLY_BASE& node, const POLY_BASE* selected, int level) {
  const DISPLAY_OPTIONS& options = view.options;
  const bool is_drawn = !selected || selected == &node;
  if (is_drawn && (options.outline_boxes || options.outlines)) {
    const uint32_t mode = options.group_colour;
    // By line, the depth in the tree is itself the number of the pen and doesn't pass through the
    // table.
    const int colour = mode == GroupColour::line ? level : group_colour(mode, outline_value(node, mode));
    if (options.outline_boxes) {
      view.window.brush_color(pen::none);
      view.window.pen_color(colour);
      view.box(node.box);
    }
    if (options.outlines) draw_poly(node, &view.window, colour);
    // Regions are outlined like the other nodes but get no label.
    if (options.group_label != GroupLabel::none && node.kind != POLYT_REGN) {
      view.label(node.box.left, node.box.top, pen::cyan, 4, outline_label(node, view));
    }
  }
  // Once the selected node is reached, null is passed on and everything below it is drawn too,
  // unless keep_selection limits the drawing to that node. Above it the selection is handed down,
  // so the search goes on.
  const POLY_BASE* below = is_drawn && !options.keep_selection ? nullptr : selected;
  // Done for nodes that weren't drawn as well, or a selected node deeper in the tree would not be
  // found.
  for (const POLY_BASE* child : node.children) draw_outline_boxes(view, *child, below, level + 1);
}

}  // namespace tevk
