#pragma once
// What was read on a page, written to files for tests.
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/model/files/box_file.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/choice.h"
#include "host/base/flags.h"
#include "host/base/list.h"
#include "host/page/letter.h"

namespace tevk {

class POLY_REGN;

/// Which results and choices are written. Groups without a result that has one of the flags are left out; of the
/// choices the first with one of the flags is taken, otherwise the first that isn't from the reference text.
struct ResultFilter {
  Flags<ResultFlag> results{};
  Flags<ChoiceFlag> choices{};
  bool truth_first = false;  // takes the reference text where there is one, and else what was read
};

/// The characters with their places, as a box file.
void collect_word_results(const std::string& path, const ISLIST<POLY_REGN>& regions, const ResultFilter& filter = {});
/// The same of the letters that a host got, turned round a point as `turn_record` does.
void xy_records_from_letters(const std::string& path, std::span<const LETTER> letters, F4COORD centre, double slope);
/// The characters of a tree file, by the reference text where it has one; none when it can't be read.
std::optional<std::vector<XY_RECORD>> xy_records_from_tree_file(const std::string& path);
/// Their text alone, a byte for each code.
void write_choice_text(const std::string& path, const ISLIST<POLY_REGN>& regions, const ResultFilter& filter = {});
/// The characters with their places for the first choices of all groups, without spaces.
void collect_first_choices(const std::string& path, const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
