/*
 * Weighs a glyph's size against its line where print is so small that letters pass for marks.
 * credible_scale corrects a scale that would make the line too low, and glyph_is_small tells
 * whether the line is at most about 8 points high. choose_split_half picks one of two candidate
 * lists, first by their codes, then by their fit to the line, last by how the glyph itself stands.
 */
#include "engine/csel/small_print.h"

#include <algorithm>
#include <cstdlib>

#include "engine/model/codes/engine_codes.h"
#include "engine/model/groups/choice.h"
#include "engine/model/groups/line_fit.h"

namespace tevk {
namespace {

/// From the tops of capitals to the ends of descenders, in pixels.
int line_height(const CSEL_GLYPH& glyph) { return glyph.lines.descender - glyph.lines.ascender; }

bool is_letter_like(uint16_t code) { return engine_code_kind(code) & (kDigitCode | kLowerCode | kUpperCode); }

// Reject and join codes don't reach the test, and an empty list gives false.
template <class Test>
bool any_code(const CSEL_LIST& list, Test test) {
  return std::any_of(list.entries.begin(), list.entries.begin() + list.count, [&](const CSEL_ENTRY& entry) {
    return entry.code != kRejectCode && entry.code != kJoinCode && test(entry.code);
  });
}

bool is_mark_or_reject(const CSEL_LIST& list) {
  return !any_code(list, is_letter_like) && (list.entries[0].code == kRejectCode || any_code(list, [](uint16_t code) {
                                               return code == ',' || code == '-' || code == '.';
                                             }));
}

int rounded_share(int size, int percent) { return (size * percent + 50) / 100; }

/// Whether the glyph stands on its line as a letter does.
bool stands_like_letter(const CSEL_GLYPH& glyph) {
  const auto [baseline, mean, ascender, descender] = glyph.lines;
  const int x_height = baseline - mean;
  if (x_height <= 0) return false;
  // With the baseline at 20, the mean line at 0 and the ascender line at -10, a height of 18
  // passes: it is at least 20 - 3, ends within 3 rows of the baseline and starts on the mean line.
  const int slack = rounded_share(x_height, 15);
  if (glyph.height < x_height - slack) return false;
  const int capital_height = baseline - ascender;
  if (capital_height > 0 && std::abs(baseline - glyph.height) > rounded_share(capital_height, 10)) return false;
  return glyph.height >= x_height || std::abs(mean) <= slack;
}

}  // namespace

int credible_scale(const CSEL_GLYPH& glyph, int scale) {
  constexpr int point = 1200 / 72;
  // Print below 4 points doesn't exist; what seems so small is taken for 8.
  const int height = glyph.lines_known ? line_height(glyph) : 0;
  // Height times scale is in 1/1200 inch, where 4 points make 64. A line of 12 rows at a scale of
  // 4 makes 48, so the answer is 128 / 12 = 10.
  return height > 0 && height * scale < 4 * point ? 8 * point / height : scale;
}

bool glyph_is_small(const CSEL_GLYPH& glyph, int scale) {
  // This is 8 points in pixels, rounded: 33 at a scale of 4. The scale must not be 0.
  const int small_glyph_limit = (1200 / scale * 8 + 36) / 72;
  return glyph.lines_known && line_height(glyph) > 0 && line_height(glyph) <= small_glyph_limit;
}

// The answer refers to one of the two lists passed in, so they must outlive its use.
const CSEL_LIST& choose_split_half(const CSEL_LIST& usual_size, const CSEL_LIST& half_size, const CSEL_GLYPH& glyph,
                                   const CHAR_RESULT* result) {
  if (usual_size.count + half_size.count > static_cast<int>(usual_size.entries.size())) return usual_size;
  if (!is_mark_or_reject(usual_size) || !any_code(half_size, is_letter_like)) return usual_size;
  if (result) {
    auto fits_line = [&](uint16_t code) { return !choice_code_misfits_group(code, *result); };
    const bool usual_fits = any_code(usual_size, fits_line);
    const bool half_fits = any_code(half_size, fits_line);
    // When both or neither fit, the result settles nothing and the glyph's own stand decides.
    if (usual_fits != half_fits) return usual_fits ? usual_size : half_size;
  }
  return stands_like_letter(glyph) ? half_size : usual_size;
}

}  // namespace tevk
