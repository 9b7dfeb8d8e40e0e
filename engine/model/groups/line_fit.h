#pragma once
// Whether a character fits the rows of its text line: 'p' hangs below the base row, 'x' doesn't reach the top row.
#include <cstdint>

#include "engine/model/groups/choice.h"
#include "engine/model/groups/line_rows.h"
#include "host/base/flags.h"

namespace tevk {

/// How a box lies to the rows that its characters ask for.
enum class FitFlag : uint8_t {
  ends_at_second = 0x01,  // the characters end on the second row
  starts_at_mean = 0x02,
  starts_at_top = 0x04,
  top_too_high = 0x08,
  top_too_low = 0x10,
  bottom_too_low = 0x20,
  bottom_too_high = 0x40,
};

/// True when the result's box doesn't fit the choice's characters. With `use_alternatives`, look-alikes may fit in
/// their place.
bool choice_misfits_line(const CHOICE& choice, const CHAR_RESULT& result, bool use_alternatives, const LineRows& rows);
/// The same test, told in detail.
Flags<FitFlag> choice_line_fit(const CHOICE& choice, const CHAR_RESULT& result, bool use_alternatives,
                               const LineRows& rows);
/// The test for a single character, on the rows of the result's first group; marks for rejects and joins always fit.
bool choice_code_misfits_group(uint16_t engine_code, const CHAR_RESULT& result);
/// Sets or clears the choice's misfit mark by the rows of the result's first group.
void choice_mark_misfit(CHOICE& choice, const CHAR_RESULT& result);
/// Gives a letter that doesn't fit its other case when that one fits; true when it did.
bool choice_fix_case(CHOICE& choice, const CHAR_RESULT& result, const LineRows& rows);

/// Rows told by a recognised character: those it doesn't reach equal the base row.
struct InferredRows {
  LineRows rows;
  bool known = false;
};
InferredRows choice_infer_rows(const CHOICE& choice, const CHAR_RESULT& result, int base_row);

}  // namespace tevk
