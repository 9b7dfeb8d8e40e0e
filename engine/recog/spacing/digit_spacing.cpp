/*
 * Proposes pitches for a run of figures and keeps the first that the run bears out.
 * digit_pitch_for_word takes candidates from the font's records, then from the mean distance over
 * the region, then over the line. Each goes to digit_run_fits_pitch, which walks the chosen words
 * from the given entry and tests widths and distances. The region is only read, and 0 stands for
 * no pitch throughout.
 */
#include "engine/recog/spacing/digit_spacing.h"

#include "engine/model/fonts/font_record.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/params/recog.h"
#include "engine/recog/spacing/pair_gaps.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

bool is_digit(const WORD_ENTRY& entry) { return entry.choice->code_count == 1 && ChrUIsDigit(entry.choice->codes[0]); }

// A '1' is held to the upper bound only, as it may be far narrower than its place.
bool fits_width(const WORD_ENTRY& digit, double pitch) {
  const int width = digit.result->box.width();
  return width <= (1 + spacing_digit_tolerance) * pitch + 1 &&
         (digit.choice->codes[0] == u'1' || width >= pitch * spacing_digit_min_width);
}

/// Figures that stand apart further than this belong to different numbers.
bool fits_distance(const WORD_ENTRY& left, const WORD_ENTRY& right, double pitch, const POLY_REGN& region) {
  const auto [strokes, boxes] =
      pair_centre_offset({*left.result, *left.choice}, {*right.result, *right.choice}, region.groups);
  const double farthest = pitch * spacing_digit_gap_factor;
  // Boxes or strokes that don't advance, or that lie too far apart, say nothing about the pitch
  // and so don't speak against it.
  if (strokes <= 0 || boxes <= 0 || strokes >= farthest || boxes >= farthest) return true;
  const double least = (1 - spacing_digit_tolerance) * pitch;
  const double most = (1 + spacing_digit_tolerance) * pitch;
  // Fails only if both measures err to the same side. With pitch 20 and a tolerance of 0.1, say,
  // 17 and 19 pass, but 17 and 17 don't.
  return !(strokes < least && boxes < least) && !(strokes > most && boxes > most);
}

// The first entry that isn't a digit ends the walk with success, so a start that isn't one fits
// every pitch. `previous` lives on across words, so the distance over a word boundary is tested
// too.
bool digit_run_fits_pitch(const POLY_REGN& region, int word, int entry, double pitch) {
  const WORD_POS_ARRAY& words = region.word_positions;
  const WORD_ARC& first = *words[word].word;
  const WORD_ENTRY* previous = nullptr;
  for (int i = word; i < static_cast<int>(words.size()); ++i) {
    const auto& [arc, reading] = words[i];
    if (arc->start->text_line != first.start->text_line || arc->font != first.font) break;
    for (int k = i == word ? entry : 0; k < static_cast<int>(reading->entries.size()); ++k) {
      const WORD_ENTRY& digit = reading->entries[k];
      if (!is_digit(digit)) return true;
      if (!fits_width(digit, pitch) || (previous && !fits_distance(*previous, digit, pitch, region))) return false;
      previous = &digit;
    }
  }
  return true;
}

/// From figure to figure within the words of a line, or of the whole region; 0 where there are too few.
double mean_digit_distance(const POLY_REGN& region, const TEXT_LINE* line) {
  const int fewest = line ? 3 : 1;
  double sum = 0;
  int count = 0;
  for (const auto& [word, reading] : region.word_positions) {
    if (line && word->start->text_line != line) continue;
    for (std::size_t i = 1; i < reading->entries.size(); ++i) {
      const WORD_ENTRY& left = reading->entries[i - 1];
      const WORD_ENTRY& right = reading->entries[i];
      if (!is_digit(left) || !is_digit(right)) continue;
      sum += pair_centre_offset({*left.result, *left.choice}, {*right.result, *right.choice}, region.groups).strokes;
      ++count;
    }
  }
  return count < fewest ? 0 : sum / count;
}

}  // namespace

float digit_pitch_for_word(const POLY_REGN& region, int word, int entry) {
  const auto fits = [&](double pitch) { return pitch > 0 && digit_run_fits_pitch(region, word, entry, pitch); };
  const WORD_ARC& arc = *region.word_positions[word].word;
  if (arc.font != 0) {
    const float distance = fonttab_hist3_mean(page_fonts(), arc.font).mean;
    if (fits(distance)) return distance;
    // From this setting on the font's own figure is final, and no measured mean is tried in its
    // place.
    if (spacing_font_stats >= 2) return 0;
  }
  // Null stands for the whole region, where one pair is enough; a single line needs three.
  for (const TEXT_LINE* line :
       {static_cast<const TEXT_LINE*>(nullptr), static_cast<const TEXT_LINE*>(arc.start->text_line)}) {
    if (const double distance = mean_digit_distance(region, line); fits(distance)) return static_cast<float>(distance);
  }
  return 0;
}

}  // namespace tevk
