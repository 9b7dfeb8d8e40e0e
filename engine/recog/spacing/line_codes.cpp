/*
 * Reduces a line to one code per group and uses these to narrow gaps beside figures. LINE_CODES
 * corrects codes whose case or place shows in their height; numeric_gap_adjust then looks at the
 * two groups beside a gap and adds an amount for each. A digit counts at once, while a look-alike
 * or mark must first be shown to stand in a number by scanning its surroundings.
 */
#include "engine/recog/spacing/line_codes.h"

#include <span>
#include <string_view>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Heights above the baseline from which on a letter is another one, in x-heights.
DOUBLE_THRESHOLD spacing_tall_o_ratio{1.1};
DOUBLE_THRESHOLD spacing_tall_j_ratio{1.1};

// By the digit or mark that stands beside the gap
DOUBLE_THRESHOLD spacing_num_adj_one{-0.15};
DOUBLE_THRESHOLD spacing_num_adj_two{-0.05};
DOUBLE_THRESHOLD spacing_num_adj_three{-0.03};
DOUBLE_THRESHOLD spacing_num_adj_five{-0.05};
DOUBLE_THRESHOLD spacing_num_adj_seven{-0.05};
DOUBLE_THRESHOLD spacing_num_adj_period{-0.15};
DOUBLE_THRESHOLD spacing_num_adj_comma{-0.15};
DOUBLE_THRESHOLD spacing_num_adj_dollar{0.0};
DOUBLE_THRESHOLD spacing_num_adj_percent{0.0};

// Refers to the threshold itself, so a lookup reads the value that it has at that time.
struct CodeAdjust {
  char16_t code;
  const DOUBLE_THRESHOLD& adjust;
};
// The sides have tables of their own: '2', '7' and '$' count only left of a gap, '%' only right of
// it. An 'l' shares the value of '1'.
const CodeAdjust kLeftOfGap[] = {
    {u'1', spacing_num_adj_one},    {u'l', spacing_num_adj_one},   {u'2', spacing_num_adj_two},
    {u'3', spacing_num_adj_three},  {u'5', spacing_num_adj_five},  {u'7', spacing_num_adj_seven},
    {u'.', spacing_num_adj_period}, {u',', spacing_num_adj_comma}, {u'$', spacing_num_adj_dollar},
};
const CodeAdjust kRightOfGap[] = {
    {u'1', spacing_num_adj_one},     {u'l', spacing_num_adj_one},    {u'3', spacing_num_adj_three},
    {u'5', spacing_num_adj_five},    {u'.', spacing_num_adj_period}, {u',', spacing_num_adj_comma},
    {u'%', spacing_num_adj_percent},
};

char16_t last_code(const CHAR_GROUP& group) {
  const CHAR_RESULT* result = group.starting_results.front();
  const CHOICE* choice = result ? result->choices.front() : nullptr;
  return choice ? choice_code_at(*choice, choice->code_count - 1) : kEmptyCode;
}

char16_t code_by_height(const CHAR_GROUP& group, double x_height) {
  const char16_t code = last_code(group);
  // Rows grow downwards, so this is the height above the baseline. With an x-height of 20 an 'o'
  // that is 24 high passes the limit of 22 and becomes 'O'.
  const int height = group.rows.base - group.box.top;
  if (code == u'o' && height > spacing_tall_o_ratio * x_height) return u'O';
  if (code == u'j' && height > spacing_tall_j_ratio * x_height) return u'l';
  // A comma whose lower edge lies more than an x-height above the baseline is an apostrophe.
  if (code == u',' && group.rows.base - group.box.bottom > x_height) return u'\'';
  return code;
}

bool is_digit(char16_t code) { return code >= u'0' && code <= u'9'; }
/// Stands in numbers, or looks like what does.
bool may_be_numeric(char16_t code) {
  return is_digit(code) || (code != 0 && std::u16string_view(u"Ol$%.,").find(code) != std::u16string_view::npos);
}

enum class Scan { stopped, found_number };
/// Looks for a digit or the sign to one side, past what may belong to a number.
Scan scan_for_number(const LINE_CODES& codes, int i, int step, char16_t sign, int& skipped) {
  // Needs no bounds check, as codes past either end read as 0 and stop the scan.
  for (i += step;; i += step) {
    const char16_t code = codes[i];
    if (code == sign || is_digit(code)) return Scan::found_number;
    if (code != u'O' && code != u'l' && code != u'.') return Scan::stopped;
    ++skipped;
  }
}

bool code_in_numeric_context(const LINE_CODES& codes, int i) {
  int skipped = 0;
  // `skipped` adds up over both scans, so it must be tested last. The '.' in "l.l" counts as
  // numeric with one look-alike on each side; in "l." it doesn't.
  return scan_for_number(codes, i, -1, u'$', skipped) == Scan::found_number ||
         scan_for_number(codes, i, 1, u'%', skipped) == Scan::found_number || skipped >= 2;
}

double adjust_beside(const LINE_CODES& codes, int i, int neighbour, std::span<const CodeAdjust> adjusts) {
  const char16_t code = codes[i];
  // Both sides of the pair must look numeric, or a digit beside a plain letter would be adjusted
  // too.
  if (!may_be_numeric(code) || !may_be_numeric(codes[neighbour])) return 0;
  for (const auto& [adjusted, adjust] : adjusts) {
    if (adjusted == code) return is_digit(code) || code_in_numeric_context(codes, i) ? adjust : 0.0;
  }
  return 0;
}

}  // namespace

LINE_CODES::LINE_CODES(const DLIST<CHAR_GROUP>& members, double x_height) {
  codes_.reserve(members.size());
  // Unread groups get an entry too, so that an index into the codes stays the group's position in
  // the line.
  for (const CHAR_GROUP* group : members) codes_.push_back(code_by_height(*group, x_height));
}

double numeric_gap_adjust(const LINE_CODES& codes, int left, int right) {
  // For a '1' and a '5' side by side the values above give -0.15 - 0.05, so the gap counts as 0.2
  // x-heights narrower.
  return adjust_beside(codes, left, left + 1, kLeftOfGap) + adjust_beside(codes, right, right - 1, kRightOfGap);
}

}  // namespace tevk
