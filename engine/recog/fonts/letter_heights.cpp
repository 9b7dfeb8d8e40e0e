/*
 * Corrects the rows of single letters (base, depth, x-height and capitals) from the average
 * heights of the font that their word has. The page's fonts are first turned into FontRows; then
 * the letters of words with a font, a text line and a known capital height are checked one by one.
 * Letters whose rows already agree with the font are left alone. The others get rows laid out from
 * the word's baseline, and lose their choices if that changed anything, unless these were set by
 * hand. Words must have their fonts before this runs.
 */
#include "engine/recog/fonts/letter_heights.h"

#include <cstdlib>
#include <vector>

#include "engine/model/fonts/font_record.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/groups/line_fit.h"
#include "engine/model/regions/region.h"
#include "engine/recog/fonts/student_test.h"
#include "engine/recog/fonts/word_metrics.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr float kLeastSpread = 0.5F;  // pixels

/// What a font tells of the rows around its letters.
class FontRows {
 public:
  explicit FontRows(const FONT_RECORD& font)
      : sizes_(font_get_sizes(font)),
        x_height_(font.heights[kXHeight]),
        cap_height_(font.heights[kCapHeight]),
        depth_(font.heights[kDepth]) {
    for (FontHeight height : {kDigitHeight, kUpperCaseHeight, kAscenderHeight, kTallHeight}) {
      const SampleSummary summary = summary_of(font.heights[height]);
      // A negative answer puts the x-height outside this sample. A height known from fewer than
      // two letters gives 0 and is left out, so it can't vouch for a letter later.
      if (t_test_value_in_sample(summary, x_height_.mean, kLeastSpread) < 0) other_heights_.push_back(summary);
    }
  }

  bool is_known() const { return cap_height_.mean != 0; }

  /// The line was measured with rows that differ by no more than heights of one font do: they are as good.
  bool agree_with(const LineRows& rows) const {
    // y grows downwards: base 100, mean 80 and top 70 make an x-height of 20 and a capital height
    // of 30.
    const LetterHeights own{.x_height = rows.base - rows.mean, .cap_height = rows.base - rows.top};
    const HeightTolerance tolerance = height_tolerance(sizes_, own);
    return std::abs(own.x_height - sizes_.x_height) <= tolerance.x_height &&
           std::abs(own.cap_height - sizes_.cap_height) <= tolerance.cap_height;
  }

  LineRows rows_of(const CHAR_GROUP& letter, double base) const {
    const auto row = [](double y) { return clamp_coordinate(round_half_away(y)); };
    // Such a letter keeps its own top as the capital row, because the font's capital height would
    // miss its real top.
    const bool is_own_cap = !reads_as_t(letter) && is_another_height(static_cast<float>(base - letter.box.top));
    return {row(base), row(base + depth_.mean), row(base - x_height_.mean),
            is_own_cap ? letter.box.top : row(base - cap_height_.mean)};
  }

 private:
  /// A t may end anywhere between x and capitals.
  static bool reads_as_t(const CHAR_GROUP& letter) {
    const CHAR_RESULT* result = letter.starting_results.front();
    const CHOICE* choice = result ? result_best_choice(*result) : nullptr;
    return choice && choice->codes[0] == u't';
  }

  /// Of digits or ascenders that the font has higher or lower than its capitals.
  bool is_another_height(float height) const {
    // Only -2, beyond the 99% limit, counts as clear of the x-height. An x-height from fewer than
    // two letters gives 0, so the answer is then no.
    if (height <= x_height_.mean || t_test_value_in_sample(summary_of(x_height_), height, kLeastSpread) != -2) {
      return false;
    }
    for (const SampleSummary& other : other_heights_) {
      if (t_test_value_in_sample(other, height, kLeastSpread) == 2) return true;
    }
    return false;
  }

  FontSizes sizes_;
  StatBlock x_height_;
  StatBlock cap_height_;
  StatBlock depth_;
  std::vector<SampleSummary> other_heights_;  // those that differ from the x-height
};

/// Letters whose rows change are to be read again.
void set_rows(CHAR_GROUP& letter, const LineRows& rows) {
  if (!group_set_line_metrics(letter, rows)) return;
  CHAR_RESULT* result = letter.starting_results.front();
  if (result && !result->flags.has(ResultFlag::set_by_hand)) result_clear_choices(*result);
}

void check_word(const WORD_GRAPH_NODE& word, const FontRows& font, const POLY_REGN& region) {
  const Flags<GroupFlag> moved = Flags(GroupFlag::subscript) | GroupFlag::superscript;
  for (CHAR_GROUP* group : GroupRun(word.first_group, word.end_group, region.groups)) {
    if (group->space_kind != BreakKind::none || group->flags.has_any(moved) || font.agree_with(group->rows)) continue;
    // The baseline is a curve, so it is taken anew at each letter's left edge.
    set_rows(*group, font.rows_of(*group, baseline_curve_value(word.text_line->baseline, group->box.left)));
  }
}

}  // namespace

void check_letter_heights_vs_fonts(const ISLIST<POLY_REGN>& regions) {
  std::vector<FontRows> fonts;
  const FONT_RECORD no_font;
  // Empty slots get a blank record, so that a word's font number stays its position in this
  // vector.
  for (const auto& font : page_fonts().fonts) fonts.emplace_back(font ? *font : no_font);
  for (const POLY_REGN* region : regions) {
    for (const WORD_GRAPH_NODE* word : region->graph_nodes) {
      if (word->font == 0 || !word->text_line || !fonts[word->font].is_known()) continue;
      check_word(*word, fonts[word->font], *region);
    }
  }
}

}  // namespace tevk
