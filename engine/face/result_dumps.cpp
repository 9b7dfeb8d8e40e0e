#include "engine/face/result_dumps.h"

#include <algorithm>
#include <vector>

#include "engine/model/files/box_file.h"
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

const CHOICE* choice_of(const CHAR_RESULT& result, Flags<ChoiceFlag> flags) {
  const CHOICE* marked = flags.any() ? first_with(result.choices, flags) : nullptr;
  if (marked) return marked;
  for (const CHOICE* choice : result.choices) {
    if (choice->source != CHOICE_SOURCE::GTRUTH) return choice;
  }
  return nullptr;
}

/// Follows a region's results from one to the next.
template <class Visit>
void for_results(const POLY_REGN& region, const ResultFilter& filter, Visit visit) {
  const CHAR_GROUP* group = region.groups.front();
  while (group) {
    const CHAR_RESULT* result = first_with(group->starting_results, filter.results);
    const CHOICE* choice = result ? choice_of(*result, filter.choices) : nullptr;
    if (choice) visit(*group, *result, *choice);
    group = result && result->end_group ? result->end_group : region.groups.next_of(group);
  }
}

void append_records(std::vector<XY_RECORD>& records, const CHAR_RESULT& result, XyBreak before, const CHOICE& choice,
                    int zone) {
  for (int position = 0; position >= 0; before = XyBreak::none) {
    records.push_back(make_xy_record(result, before, &choice, position));
    records.back().zone = static_cast<uint16_t>(zone);
  }
}

XyBreak break_of(const CHAR_GROUP& space) {
  if (space.flags.has(GroupFlag::line_end_in_row)) return XyBreak::wide_gap;
  return space.flags.has(GroupFlag::line_end) ? XyBreak::line_end : XyBreak::space;
}

}  // namespace

void collect_word_results(const std::string& path, const ISLIST<POLY_REGN>& regions, const ResultFilter& filter) {
  std::vector<XY_RECORD> records;
  int zone = 0;
  for (const POLY_REGN* region : regions) {
    XyBreak before = XyBreak::line_end;
    for_results(*region, filter, [&](const CHAR_GROUP& group, const CHAR_RESULT& result, const CHOICE& choice) {
      if (group.space_kind != BreakKind::none) {
        if (choice_code_at(choice, 0) != kNoSpaceChoice) before = break_of(group);
      } else if (!choice.flags.has(ChoiceFlag::rejected)) {
        append_records(records, result, before, choice, zone);
        before = XyBreak::none;
      }
    });
    ++zone;
  }
  write_xy_record_list(path, records);
}

void write_choice_text(const std::string& path, const ISLIST<POLY_REGN>& regions, const ResultFilter& filter) {
  std::string text;
  for (const POLY_REGN* region : regions) {
    for_results(*region, filter, [&](const CHAR_GROUP& group, const CHAR_RESULT& result, const CHOICE& choice) {
      if (group.space_kind != BreakKind::none) {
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
      int position = 0;
      if (result) records.push_back(make_xy_record(*result, XyBreak::none, result->choices.front(), position));
    }
  }
  write_xy_record_list(path, records);
}

}  // namespace tevk
