/*
 * Gives words in capitals a font record whose size fits the text around them. Neighbouring words
 * of similar height form a run, which gets one size, taken from the words beside it or from its
 * own measures, and one font. The pass for figures reads the full capital height that the runs'
 * pass writes, so it belongs after it. Words share font records, so a size that conflicts with a
 * record goes into a copy at the end of the page's fonts.
 */
#include "engine/recog/corrections/small_capital_fonts.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <utility>

#include "engine/model/fonts/font_record.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr float kSameSize = 1.5F;  // pixels

using Run = std::span<const CapitalsWord>;

bool are_near(float a, float b) { return std::abs(a - b) <= kSameSize; }

// Null outside the region, so callers may ask for the neighbours of the first and last word.
const WORD_ARC* word_at(const POLY_REGN& region, int index) {
  const auto& words = region.word_positions;
  return index >= 0 && index < static_cast<int>(words.size()) ? words[index].word : nullptr;
}
FONT_RECORD* font_of(const WORD_ARC* word) {
  return word ? fonttab_get(page_fonts(), static_cast<int>(word->start->font)) : nullptr;
}
bool is_noise(const POLY_REGN& region, int index) {
  const WORD_ARC* word = word_at(region, index);
  return word && word->flags.has(ArcFlag::junk);
}

/// Of the word beside a run; noise doesn't count.
float size_beside(const POLY_REGN& region, int index, int step) {
  // Steps over one noise word at most; 0 stands for no word or no font.
  const FONT_RECORD* font = font_of(word_at(region, is_noise(region, index) ? index + step : index));
  return font ? font->heights[kCapHeight].mean : 0;
}

bool continues(const CapitalsWord& word, const CapitalsWord& next, const POLY_REGN& region) {
  const bool follows =
      next.index == word.index + 1 || (next.index == word.index + 2 && is_noise(region, word.index + 1));
  // A height of 0 is unknown and fits any other. Only neighbours are compared, so the first and
  // last word of a run may differ by more.
  return follows && (word.full_height == 0 || next.full_height == 0 ||
                     approximately_equal_double(word.full_height, next.full_height, kSameLetterHeight));
}

float height_of(Run run) {
  // The first word's height wins over the mean; heights of 0, 20 and 22 give 21.
  if (run.front().full_height != 0) return run.front().full_height;
  float sum = 0;
  int count = 0;
  for (const CapitalsWord& word : run) {
    if (word.full_height <= 0) continue;
    sum += word.full_height;
    ++count;
  }
  return count > 0 ? sum / static_cast<float>(count) : 0;
}

/// The size of the text that the run stands in; none when its own font has it already.
std::optional<float> size_of_run(const POLY_REGN& region, Run run) {
  if (!font_of(word_at(region, run.front().index))) return {};
  const float height = height_of(run);
  for (const float beside :
       {size_beside(region, run.front().index - 1, -1), size_beside(region, run.back().index + 1, 1)}) {
    // Takes the neighbour's size and not the measured one, so that both agree exactly: 20 beside
    // 21 gives 21. The left side is tried first.
    if (are_near(height, beside)) return beside;
  }
  const float own = run.front().font_size;
  // With an own size of 14, a height of 20 gives 20, 15 gives 14, and 12 gives none, which leaves
  // the run's fonts alone.
  if (height > own + kSameSize) return height;
  return are_near(height, own) ? std::optional(own) : std::nullopt;
}

int most_used_font(const POLY_REGN& region, Run run) {
  std::vector<std::pair<int, int>> counts;  // by font, in the order of their words
  for (const CapitalsWord& word : run) {
    const int font = static_cast<int>(word_at(region, word.index)->start->font);
    const auto found = std::ranges::find(counts, font, &std::pair<int, int>::first);
    if (found == counts.end()) {
      counts.emplace_back(font, 1);
    } else {
      ++found->second;
    }
  }
  // The first of equal counts wins, so fonts 3, 5, 5, 3 give 3. The run must not be empty.
  return std::ranges::max_element(counts, {}, &std::pair<int, int>::second)->first;
}

FONT_RECORD& add_copy(const FONT_RECORD& font) {
  auto copy = std::make_unique<FONT_RECORD>();
  font_copy(*copy, font);
  // Read before the append, while the count is still the index that the copy will get.
  copy->font_index = page_fonts().count();
  copy->parent = copy.get();
  FONT_RECORD& added = *copy;
  fonttab_append(page_fonts(), std::move(copy));
  return added;
}

void set_run_font(const POLY_REGN& region, Run run, float size) {
  FONT_RECORD* font = fonttab_get(page_fonts(), most_used_font(region, run));
  if (!font) return;
  if (font->full_capital_height <= 0) {
    font->full_capital_height = size;
  } else if (!are_near(font->full_capital_height, size)) {
    // Other words may use the record with its present size: 20 serves a run of 21, but one of 24
    // needs a copy.
    font = &add_copy(*font);
    font->full_capital_height = size;
  }
  for (const CapitalsWord& word : run)
    word_at(region, word.index)->start->font = static_cast<uint32_t>(font->font_index);
}

}  // namespace

void assign_small_caps_fonts(const POLY_REGN& region, const std::vector<CapitalsWord>& words) {
  for (std::size_t begin = 0, end; begin < words.size(); begin = end) {
    for (end = begin + 1; end < words.size() && continues(words[end - 1], words[end], region);) ++end;
    const Run run = Run(words).subspan(begin, end - begin);
    if (const std::optional<float> size = size_of_run(region, run)) set_run_font(region, run, *size);
  }
}

void fix_digit_word_fonts(const POLY_REGN& region, const std::vector<CapitalsWord>& words) {
  for (const CapitalsWord& word : words) {
    // The word before, or the second word when the figures come first.
    const WORD_ARC* neighbour = word_at(region, word.index > 0 ? word.index - 1 : 1);
    const FONT_RECORD* around = font_of(neighbour);
    const FONT_RECORD* own = font_of(word_at(region, word.index));
    if (!around || !own || !neighbour->flags.has(ArcFlag::small_capitals)) continue;
    const float size = around->full_capital_height;
    // Changes only words whose font disagrees with the neighbour's size while their measured
    // height agrees with it.
    if (approximately_equal_double(own->heights[kCapHeight].mean, size, kSameLetterHeight) ||
        !approximately_equal_double(word.full_height, size, kSameLetterHeight)) {
      continue;
    }
    FONT_RECORD& font = add_copy(*own);
    font.heights[kCapHeight].mean = size;
    word_at(region, word.index)->start->font = static_cast<uint32_t>(font.font_index);
  }
}

}  // namespace tevk
