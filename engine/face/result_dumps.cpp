/*
 * Turns recognised regions, a host's letters or a stored tree into lists of XY_RECORD or plain
 * text, and writes or returns them. Two of the writers and the tree reader share one walk,
 * for_results, which picks a result for a group and a choice for that result, then jumps to where
 * the result ends. Spaces get no records of their own: they are held as a pending break, which the
 * next character's first record carries. collect_first_choices goes over the groups by itself,
 * without a filter.
 */
#include "engine/face/result_dumps.h"

#include <algorithm>

#include "engine/face/known_boxes.h"
#include "engine/model/codes/engine_codes.h"
#include "engine/model/files/tree_file.h"
#include "engine/model/regions/region.h"
#include "host/base/file_bytes.h"

namespace tevk {
namespace {

/// The first item of a list that has one of the flags; without flags the first of all.
template <class List, class FlagWord>
auto first_with(const List& list, FlagWord flags) -> decltype(list.front()) {
  for (auto* item : list) {
    if (!flags.any() || item->flags.has_any(flags)) return item;
  }
  return nullptr;
}

const CHOICE* choice_of(const CHAR_RESULT& result, const ResultFilter& filter) {
  // A flagged choice wins even over the reference text. Without wanted flags this step is left
  // out, since first_with would then return the front choice whatever its source.
  const CHOICE* marked = filter.choices.any() ? first_with(result.choices, filter.choices) : nullptr;
  if (marked) return marked;
  const CHOICE* read = nullptr;
  for (const CHOICE* choice : result.choices) {
    const bool is_truth = choice->source == CHOICE_SOURCE::GTRUTH;
    if (is_truth && filter.truth_first) return choice;
    // The search goes on after this, because with truth_first a reference choice may still follow.
    // Without truth_first a result that has only reference choices gives null.
    if (!is_truth && !read) read = choice;
  }
  return read;
}

/// Follows a region's results from one to the next.
template <class Visit>
void for_results(const POLY_REGN& region, const ResultFilter& filter, Visit visit) {
  const CHAR_GROUP* group = region.groups.front();
  while (group) {
    const CHAR_RESULT* result = first_with(group->starting_results, filter.results);
    // With truth_first, groups without a flagged result still take part, so that what was read
    // fills the places that have no reference.
    if (!result && filter.truth_first) result = group->starting_results.front();
    const CHOICE* choice = result ? choice_of(*result, filter) : nullptr;
    if (choice) visit(*group, *result, *choice);
    // A result may span several groups. If one starts at the first group and its end_group is the
    // fourth, the second and third are skipped. This holds even when no choice was found.
    group = result && result->end_group ? result->end_group : region.groups.next_of(group);
  }
}

void append_records(std::vector<XY_RECORD>& records, const CHAR_RESULT& result, XyBreak before, const CHOICE& choice,
                    int zone) {
  // The loop relies on make_xy_record to move position on and to make it negative after the last
  // code, so at least one record is written. Only the first record carries the break.
  for (int position = 0; position >= 0; before = XyBreak::none) {
    records.push_back(make_xy_record(result, before, &choice, position));
    records.back().zone = static_cast<uint16_t>(zone);
  }
}

XyBreak break_of(const CHAR_GROUP& space) {
  // Tested first, so a group with both line flags gives a wide gap.
  if (space.flags.has(GroupFlag::line_end_in_row)) return XyBreak::wide_gap;
  return space.flags.has(GroupFlag::line_end) ? XyBreak::line_end : XyBreak::space;
}

XyBreak break_behind(const LETTER& letter) {
  // The end of a line wins when the letter ends a paragraph or a cell as well.
  if (letter.ends.has(LetterEnd::Line)) return XyBreak::line_end;
  const bool ends_more =
      letter.ends.has_any(Flags(LetterEnd::Paragraph) | LetterEnd::Zone | LetterEnd::Page | LetterEnd::Cell);
  if (ends_more) return XyBreak::wide_gap;
  return letter.is_space() ? XyBreak::space : XyBreak::none;
}

std::vector<XY_RECORD> records_of(const ISLIST<POLY_REGN>& regions, const ResultFilter& filter) {
  std::vector<XY_RECORD> records;
  int zone = 0;
  for (const POLY_REGN* region : regions) {
    XyBreak before = XyBreak::line_end;
    for_results(*region, filter, [&](const CHAR_GROUP& group, const CHAR_RESULT& result, const CHOICE& choice) {
      if (group.space_kind != BreakKind::none) {
        // A later space replaces the pending break, while one with kNoSpaceChoice leaves it as it
        // was. A rejected character doesn't clear it either, so the break reaches the next
        // character that is written.
        if (choice_code_at(choice, 0) != kNoSpaceChoice) before = break_of(group);
      } else if (!choice.flags.has(ChoiceFlag::rejected)) {
        append_records(records, result, before, choice, zone);
        before = XyBreak::none;
      }
    });
    // Regions without records are counted too, so the number stays the region's place in the list.
    ++zone;
  }
  return records;
}

}  // namespace

void collect_word_results(const std::string& path, const ISLIST<POLY_REGN>& regions, const ResultFilter& filter) {
  write_xy_record_list(path, records_of(regions, filter));
}

void xy_records_from_letters(const std::string& path, std::span<const LETTER> letters, F4COORD centre, double slope) {
  std::vector<XY_RECORD> records;
  XyBreak before = XyBreak::none;
  for (const LETTER& letter : letters) {
    if (!letter.is_space()) {
      const I2BOX box = letter.box();
      XY_RECORD& record = records.emplace_back();
      record.left = box.left;
      record.top = box.top;
      // The record holds the last column and row inside the box: a right edge of 20 becomes 19.
      record.right = static_cast<int16_t>(box.right - 1);
      record.bottom = static_cast<int16_t>(box.bottom - 1);
      record.code = engine_code_of(letter.code);
      record.kind = static_cast<uint16_t>(before);
      record.zone = letter.zone;
      turn_record(record, centre, slope);
      before = XyBreak::none;
    }
    // Also done for visible letters, since these can end a line themselves. The larger break is
    // kept, which relies on the order of XyBreak's values: a space after a line end doesn't weaken
    // it.
    before = std::max(before, break_behind(letter));
  }
  write_xy_record_list(path, records);
}

std::optional<std::vector<XY_RECORD>> xy_records_from_tree_file(const std::string& path) {
  OwnedNodes tree;
  // No list at all tells a failed load from a tree without texts, which gives an empty list.
  if (!load_outline_tree(path, tree)) return {};
  ISLIST<POLY_REGN> texts, others;
  POLY_REGN::sort_children_into(tree, texts, others, false);
  return records_of(texts, {.results = ResultFlag::reference, .truth_first = true});
}

void write_choice_text(const std::string& path, const ISLIST<POLY_REGN>& regions, const ResultFilter& filter) {
  std::string text;
  for (const POLY_REGN* region : regions) {
    for_results(*region, filter, [&](const CHAR_GROUP& group, const CHAR_RESULT& result, const CHOICE& choice) {
      if (group.space_kind != BreakKind::none) {
        // Counts only where no line flag is set: a tab or newline is written whatever the choice
        // says.
        const bool is_written = choice_code_at(choice, 0) != kNoSpaceChoice || result.flags.has(ResultFlag::reference);
        if (group.flags.has(GroupFlag::line_end_in_row)) {
          text += '\t';
        } else if (group.flags.has(GroupFlag::line_end)) {
          text += '\n';
        } else if (is_written) {
          text += ' ';
        }
      } else if (!choice.flags.has(ChoiceFlag::rejected)) {
        for (const char16_t code : choice_codes(choice)) {
          // The length is given because the list begins with a zero code, which would otherwise
          // end it. A code above 255 keeps its low byte: 0x0142 is written as 0x42.
          if (!is_one_of(code, {u"\0\x02\r\x0F", 4})) text += static_cast<char>(code);
        }
      }
    });
  }
  write_text(path, text);
}

void collect_first_choices(const std::string& path, const ISLIST<POLY_REGN>& regions) {
  std::vector<XY_RECORD> records;
  for (const POLY_REGN* region : regions) {
    for (const CHAR_GROUP* group : region->groups) {
      const CHAR_RESULT* result = group->starting_results.front();
      // make_xy_record is called once for a result, so only the first code of a longer choice is
      // written.
      int position = 0;
      if (result) records.push_back(make_xy_record(*result, XyBreak::none, result->choices.front(), position));
    }
  }
  write_xy_record_list(path, records);
}

}  // namespace tevk
