#include "engine/recog/spacing/word_building.h"

#include <optional>

#include "engine/blocking/block_records.h"
#include "engine/model/files/box_file.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/known_letters.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/spacing/letter_spacing.h"
#include "engine/recog/spacing/spacing_samples.h"
#include "engine/recog/spacing/spacing_strategies.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Leaders: their dots form a word of their own. With the check on, only as far as the gap around them is wide and they
// are low; all in x-heights.
INT_THRESHOLD spacing_mark_height_check{0};
DOUBLE_THRESHOLD spacing_mark_max_height{0.9};
DOUBLE_THRESHOLD spacing_mark_pair_gap{2.0};
DOUBLE_THRESHOLD spacing_mark_gap{0.9};

constexpr double kLongDash = 1.5;  // mean widths of a character

/// Takes the pieces of a cut letter for one letter where letters are set apart.
INT_THRESHOLD spacing_join_pieces{0};

BreakKind real_if(bool is_space) { return is_space ? BreakKind::real : BreakKind::none; }

/// None where neither of the two belongs to a leader.
std::optional<BreakKind> classify_marked_gap(const CHAR_GROUP& left, const CHAR_GROUP& right, double x_height) {
  const bool left_marked = left.flags.has(GroupFlag::row_repeat);
  const bool right_marked = right.flags.has(GroupFlag::row_repeat);
  if (!left_marked && !right_marked) return {};
  if (!spacing_mark_height_check) return real_if(left_marked != right_marked);

  const auto is_too_high = [x_height](const CHAR_GROUP& group, bool is_marked) {
    return is_marked && group.box.height() / x_height > spacing_mark_max_height;
  };
  if (is_too_high(left, left_marked) || is_too_high(right, right_marked)) return {};
  const bool both = left_marked && right_marked;
  const double factor = both ? spacing_mark_pair_gap : spacing_mark_gap;
  if (factor < 0) return real_if(left_marked && !both);
  return real_if(right.box.left - left.box.right > factor * x_height);
}

bool is_long_dash(const CHAR_GROUP& group, const POLY_REGN& region) {
  const CHAR_RESULT* result = group.starting_results.front();
  const CHOICE* choice = result ? result->choices.front() : nullptr;
  return choice && choice_code_at(*choice, 0) == u'-' && region.char_width > 0 &&
         group.box.width() > kLongDash * region.char_width;
}

/// Moves the groups of one line to its region's list, with a space between two words.
class LineWords {
 public:
  LineWords(const LINE_SPACING_INFO& info, POLY_REGN& region)
      : region_(region), x_height_(info.x_height), strategy_(make_line_strategy(info)), runs_(region.groups) {}

  void add(CHAR_GROUP* group) {
    const LineMember member{group, ++index_};
    if (!first_) {
      first_ = group;
    } else if (const BreakKind kind = classify_gap(member); kind == BreakKind::none) {
      runs_.add_to_word(*group);
    } else {
      runs_.begin_word(*group);
      region_.groups.append_at_end(group_make_from_code(*rightmost_.group, group, kind));
      is_one_word_ = false;
    }
    region_.groups.append_at_end(group);
    // A dot or an accent may lie inside the group before it.
    if (!rightmost_.group || group->box.right > rightmost_.group->box.right) rightmost_ = member;
  }

  /// Joins words whose letters are set apart.
  void end_line() {
    runs_.end_line();
    if (runs_.longest_run() < spacing_min_letter_run) return;
    const auto join = spacing_join_pieces ? join_letter_spaced_pieces : join_letter_spaced_words;
    join(runs_.spaces(), first_, region_.groups);
  }

  bool is_one_word() const { return is_one_word_; }

 private:
  BreakKind classify_gap(const LineMember& right) {
    const CHAR_GROUP& left = *rightmost_.group;
    if (right.group->box.left <= left.box.right) return BreakKind::none;
    if (const auto marked = classify_marked_gap(left, *right.group, x_height_)) return *marked;
    const BreakKind kind = strategy_->classify_gap(rightmost_, right);
    return kind == BreakKind::none && is_long_dash(*right.group, region_) ? BreakKind::thin : kind;
  }

  POLY_REGN& region_;
  double x_height_;
  std::unique_ptr<LINE_STRATEGY> strategy_;
  LETTER_RUN_COUNTER runs_;
  CHAR_GROUP* first_ = nullptr;
  LineMember rightmost_;  // the group that reaches furthest
  int index_ = -1;
  bool is_one_word_ = true;
};

bool group_ends_with_hyphen(const CHAR_GROUP& group) {
  for (const CHAR_RESULT* result : group.starting_results) {
    for (const CHOICE* choice : result->choices) {
      const char16_t code = choice_code_at(*choice, choice->code_count - 1);
      if (code == u'-' || code == u'_') return true;
    }
  }
  return false;
}

/// The space between the last group of a line and the first of the next one. A word may go on behind a hyphen.
CHAR_GROUP* make_line_end(const CHAR_GROUP& last, CHAR_GROUP* next, bool is_one_word) {
  const bool stands_beside = next && last.box.right < next->box.left;
  const bool may_go_on = next && !stands_beside && !is_one_word && group_ends_with_hyphen(last);
  CHAR_GROUP* space = group_make_from_code(last, next, may_go_on ? BreakKind::thin : BreakKind::real);
  const bool is_same_row = stands_beside && next->rows.mean < last.rows.base;
  space->flags.set(is_same_row ? GroupFlag::line_end_in_row : GroupFlag::line_end);
  return space;
}

void build_line_words(TEXT_LINE& line, POLY_REGN& region, LINE_SPACING_INFO::Samples& samples) {
  DLIST<CHAR_GROUP>& members = bk_line_of(line)->members;
  line.first_group = members.front();
  line.end_group = nullptr;
  if (members.empty()) return;
  LineWords words(LINE_SPACING_INFO(region, line, samples), region);
  while (CHAR_GROUP* group = members.pop_front()) words.add(group);
  words.end_line();

  const TEXT_LINE* next = region.text_lines.next_of(&line);
  while (next && bk_line_of(*next)->members.empty()) next = region.text_lines.next_of(next);
  line.end_group =
      make_line_end(*region.groups.back(), next ? bk_line_of(*next)->members.front() : nullptr, words.is_one_word());
  region.groups.append_at_end(line.end_group);
}

/// Lets the results of each group end at the next one.
void relink_region_results(const DLIST<CHAR_GROUP>& groups) {
  for (const CHAR_GROUP* group : groups) {
    CHAR_GROUP* next = groups.next_of(group);
    for (CHAR_RESULT* result : group->starting_results) result_set_end(*result, next);
  }
}

WORD_GRAPH_NODE* append_node(POLY_REGN& region) {
  auto* node = new WORD_GRAPH_NODE;
  region.graph_nodes.append_at_end(node);
  return node;
}

/// Ends a word with a space, and begins the next one.
WORD_GRAPH_NODE* end_word(WORD_GRAPH_NODE& node, CHAR_GROUP* space, POLY_REGN& region) {
  node.end_group = space;
  node.break_kind = space->space_kind;
  WORD_GRAPH_NODE* next = append_node(region);
  wordgraph_add_arc(node, node, *next, node.box, 1);
  return next;
}

void build_region_word_nodes(POLY_REGN& region) {
  WORD_GRAPH_NODE* node = append_node(region);
  for (CHAR_GROUP* group : region.groups) {
    if (!node->first_group) node->first_group = group;
    if (group->space_kind != BreakKind::none) {
      node = end_word(*node, group, region);
    } else {
      node->box |= group->box;
      ++node->group_count;
    }
  }
}

void assign_lines_to_word_nodes(POLY_REGN& region) {
  WORD_GRAPH_NODE* node = region.graph_nodes.front();
  for (TEXT_LINE* line : region.text_lines) {
    if (!line->first_group) continue;
    line->first_word = node;
    for (; node; node = region.graph_nodes.next_of(node)) {
      node->text_line = line;
      line->last_word = node;
      if (node->end_group == line->end_group) break;
    }
    if (node) node = region.graph_nodes.next_of(node);
  }
}

/// Builds the word graph over a region's groups, in which spaces part the words.
void build_word_graph(POLY_REGN& region) {
  relink_region_results(region.groups);
  build_region_word_nodes(region);
  assign_lines_to_word_nodes(region);
}

void vote_region_spacing(POLY_REGN& region) {
  group_list_clear(region.groups);
  LINE_SPACING_INFO::Samples samples;
  for (TEXT_LINE* line : region.text_lines) build_line_words(*line, region, samples);
  build_word_graph(region);
}

/// Moves the groups of the lines to the region's list, with a space between two lines and where a known letter begins a
/// word.
class PlainWords {
 public:
  explicit PlainWords(POLY_REGN& region) : region_(region) {}

  void add_line(TEXT_LINE& line) {
    DLIST<CHAR_GROUP>& members = bk_line_of(line)->members;
    line.first_group = members.front();
    line.end_group = nullptr;
    if (members.empty()) return;
    while (CHAR_GROUP* group = members.pop_front()) add(group, group == line.first_group);
    line_ = &line;
  }

  void end_region() {
    if (!line_) return;
    CHAR_GROUP* space = group_make_from_code(*region_.groups.back(), nullptr, BreakKind::thick);
    space->flags.set(GroupFlag::line_end);
    region_.groups.append_at_end(space);
    line_->end_group = space;
  }

 private:
  void add(CHAR_GROUP* group, bool begins_line) {
    const XY_RECORD* letter = known_letters_find_pair(box_file_letters(), group->box).first;
    const XyBreak known_break = letter ? letter->break_before() : XyBreak::none;
    const bool begins_word = begins_line || (known_break != XyBreak::none && letter != word_letter_);
    if (begins_word) {
      if (rightmost_) add_space(group, known_break, begins_line);
      word_letter_ = letter;
    }
    region_.groups.append_at_end(group);
    if (begins_line || group->box.right > rightmost_->box.right) rightmost_ = group;
  }

  void add_space(CHAR_GROUP* next, XyBreak known_break, bool begins_line) {
    CHAR_GROUP* space = group_make_from_code(*rightmost_, next, BreakKind::real);
    if (known_break == XyBreak::wide_gap) space->flags.set(GroupFlag::line_end_in_row);
    if (known_break == XyBreak::line_end) space->flags.set(GroupFlag::line_end);
    region_.groups.append_at_end(space);
    if (begins_line) line_->end_group = space;
  }

  POLY_REGN& region_;
  TEXT_LINE* line_ = nullptr;              // the last one with groups
  const CHAR_GROUP* rightmost_ = nullptr;  // of its groups
  const XY_RECORD* word_letter_ = nullptr;
};

}  // namespace

void vote_spacing(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) vote_region_spacing(*region);
}

void build_words_plain(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    group_list_clear(region->groups);
    PlainWords words(*region);
    for (TEXT_LINE* line : region->text_lines) words.add_line(*line);
    words.end_region();
    build_word_graph(*region);
  }
}

}  // namespace tevk
