#pragma once
// What was read on a page, written to files for tests.
#include <string>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/choice.h"
#include "host/base/flags.h"
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Which results and choices are written. Groups without a result that has one of the flags are left out; of the
/// choices the first with one of the flags is taken, otherwise the first that isn't from the reference text.
struct ResultFilter {
  Flags<ResultFlag> results{};
  Flags<ChoiceFlag> choices{};
};

/// The characters with their places, as a box file.
void collect_word_results(const std::string& path, const ISLIST<POLY_REGN>& regions, const ResultFilter& filter = {});
/// Their text alone, a byte for each code.
void write_choice_text(const std::string& path, const ISLIST<POLY_REGN>& regions, const ResultFilter& filter = {});
/// The characters with their places for the first choices of all groups, without spaces.
void collect_first_choices(const std::string& path, const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
