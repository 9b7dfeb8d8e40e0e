/*
 * Turns the groups of a batch into fonts and leaves each letter with the number of its font. Line
 * by line, groups get fonts, which are merged with their neighbours and with those of the line
 * above, then across the page. After the fonts are completed, runs of letters without one get a
 * group from either side or a new one. Until the last step letters hold group numbers, and their
 * fonts are looked up through the shared table, so a merge needs no change to the letters.
 */
#include "engine/fcon/groups/font_matching.h"

#include <algorithm>
#include <cstdlib>

#include "engine/fcon/groups/font_completion.h"
#include "engine/fcon/groups/font_likeness.h"
#include "engine/fcon/groups/fonts_of_groups.h"
#include "engine/fcon/groups/group_statistics.h"
#include "engine/fcon/groups/letter_predicates.h"
#include "engine/fcon/groups/letter_rings.h"

namespace tevk {
namespace {

/// Fonts of a line in reading order; the same ones don't follow each other.
std::vector<int> fonts_of_line(const GALLEY& galley, const FontsOfGroups& fonts, const BATCH_LINE& line) {
  std::vector<int> found;
  for (int i = line.first; i < line.last; ++i) {
    const int font = fonts.font_of(galley.letters[i]);
    // Letters without a font are skipped, so the same font on both sides of them is listed once.
    if (font != 0 && (found.empty() || found.back() != font)) found.push_back(font);
  }
  return found;
}

/// Gives fonts to the groups of a line; false when there is no room for them.
bool add_fonts_of_line(FCON_STATE& state, FontsOfGroups& fonts, const BATCH_LINE& line) {
  for (int i = line.first; i < line.last; ++i) {
    FCON_LETTER& letter = state.galley.letters[i];
    // Words left out of the groups carry -1; from here on they count as letters without a group.
    letter.group = std::max(letter.group, 0);
    const bool is_alone = letter.status.has(LetterStatus::word_start) && letter.status.has(LetterStatus::word_end);
    const int group =
        letter.group == 0 && is_alone ? fonts.add_group({i}, collect_group_statistics(state, {i})) : letter.group;
    if (group != 0 && !fonts.add_font_of(group)) return false;
  }
  return true;
}

void merge_neighbours(const GALLEY& galley, FontsOfGroups& fonts, const BATCH_LINE& line) {
  while (true) {
    const std::vector<int> found = fonts_of_line(galley, fonts, line);
    // A likeness of 1 is too weak to merge. The closest pair goes first: with 4 between the first
    // two fonts and 6 between the last two, the last two merge, and the first is then compared
    // with the result. Equal pairs go from left to right.
    int best = 1;
    std::size_t place = 0;
    for (std::size_t i = 1; i < found.size(); ++i) {
      const int likeness = font_likeness(fonts[found[i - 1]], fonts[found[i]], FontComparison::neighbours);
      if (likeness > best) {
        best = likeness;
        place = i;
      }
    }
    if (place == 0) return;
    fonts.merge(found[place - 1], found[place]);
  }
}

void merge_with_line_above(const GALLEY& galley, FontsOfGroups& fonts, const BATCH_LINE& line,
                           const BATCH_LINE& above) {
  // Both lists are out of date after a merge, so each pass makes one merge at most and the next
  // reads them anew.
  const auto merge_one = [&] {
    const std::vector<int> fonts_above = fonts_of_line(galley, fonts, above);
    for (const int font : fonts_of_line(galley, fonts, line))
      for (const int other : fonts_above)
        if (font != other && font_likeness(fonts[font], fonts[other], FontComparison::neighbours) > 1) {
          fonts.merge(font, other);
          return true;
        }
    return false;
  };
  while (merge_one()) {
  }
}

void merge_on_page(FontsOfGroups& fonts) {
  // Page comparisons carry no bonus, so more than 3 means that both fonts share a known measure.
  // After a merge b steps back, and the same number is compared again.
  for (int a = 1; a <= fonts.count(); ++a)
    for (int b = a + 1; b <= fonts.count(); ++b)
      if (font_likeness(fonts[a], fonts[b], FontComparison::page) > 3) fonts.merge(a, b--);
}

void match_groups(FCON_STATE& state, FontsOfGroups& fonts, const std::vector<BATCH_LINE>& lines) {
  const GALLEY& galley = state.galley;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    // Without room for more fonts the matching ends here, and the merge across the page is left
    // out too.
    if (!add_fonts_of_line(state, fonts, lines[i])) return;
    merge_neighbours(galley, fonts, lines[i]);
    // A slant with negative votes serves only within its line; it is made unknown before the line
    // above is compared.
    for (const int font : fonts_of_line(galley, fonts, lines[i]))
      if (fonts[font].slant_votes < 0) fonts[font].slant = fonts[font].slant_votes = 0;
    if (i > 0) merge_with_line_above(galley, fonts, lines[i], lines[i - 1]);
  }
  merge_on_page(fonts);
}

/// The group whose font some letters without one have, by the groups on both sides; 0 when there is no room for theirs.
int group_of_run(FCON_STATE& state, FontsOfGroups& fonts, int first, int before, int behind) {
  const GALLEY& galley = state.galley;
  const auto font_of_group = [&](int group) -> const FONT_GROUP& { return fonts[fonts.font_of_group(group)]; };
  // Between letters of one font a run is measured only if it leans clearly otherwise: slants 2 and
  // 5 are near enough, 1 and 6 are not.
  if (fonts.font_of_group(before) == fonts.font_of_group(behind)) {
    const int slant = word_slant_verdict(galley, first);
    const int font_slant = font_of_group(before).slant;
    if (std::min(slant, font_slant) >= 5 || std::abs(slant - font_slant) < 4) return before;
  }
  const LetterRing run = ring_ungrouped_run(galley, first);
  if (run.empty()) return before;
  const FONT_GROUP measured = collect_group_statistics(state, run);
  const auto likeness = [&](const FONT_GROUP& font) {
    return font_likeness(measured, font, FontComparison::few_letters);
  };
  const int like_before = likeness(font_of_group(before));
  // The group behind must be strictly closer to win; a tie goes to the one before. Only if neither
  // is possible does the run get a group of its own.
  if (likeness(font_of_group(behind)) > like_before) return behind;
  if (like_before != 0) return before;

  const int group = fonts.add_group(run, measured);
  if (group == 0 || !fonts.add_font_of(group)) return 0;
  const int added = fonts.font_of_group(group);  // none for letters without heights
  // Bonuses count here, so fonts without a common measure can reach 4 as well, by 3 and an
  // agreeing face. The first such font takes the new one.
  for (int font = 1; font < added; ++font)
    if (likeness(fonts[font]) > 3) {
      fonts.merge(font, added);
      break;
    }
  return group;
}

void match_ungrouped_runs(FCON_STATE& state, FontsOfGroups& fonts, const BATCH_LINE& line) {
  std::vector<FCON_LETTER>& letters = state.galley.letters;
  int before = 0;
  for (int i = line.first; i < line.last;) {
    if (fonts.font_of(letters[i]) != 0) {
      before = letters[i++].group;
      continue;
    }
    // Signs are drawn into the run even if they have a font, so that it ends only at a letter or
    // digit with one, or with the line.
    int end = i + 1;
    while (end < line.last && (fonts.font_of(letters[end]) == 0 || !is_letter_or_digit(letters[end]))) ++end;
    const int behind = end < line.last ? letters[end].group : before;
    // No letter of the line has a font to go by, so the run stays as it is.
    if (behind == 0) return;
    // At the beginning of a line the group behind stands for both sides, as the one before does at
    // the end.
    const int group = group_of_run(state, fonts, i, before == 0 ? behind : before, behind);
    if (group == 0) return;
    for (; i < end; ++i) letters[i].group = group;
  }
}

/// Letters get the numbers of their fonts, and marks where these have small capitals.
void number_letters(GALLEY& galley, FontsOfGroups& fonts) {
  for (FCON_LETTER& letter : galley.batch()) {
    // From here on this is a font number, and looking it up as a group would give a wrong font.
    letter.group = fonts.font_of(letter);
    if (letter.group == 0 || fonts[letter.group].case_mode != CaseMode::small_capitals) continue;
    const FONT_GROUP& font = fonts[letter.group];
    const int off_capital = std::abs(letter.height - font.cap_height);
    // With capitals of 30 and small ones of 22, a letter 28 high is 2 from the first and 6 from
    // the second, so a capital of that height is a large one.
    const bool is_large =
        is_capital(letter) && off_capital < 3 && off_capital <= std::abs(letter.height - font.x_height);
    letter.status.set(LetterStatus::weight_unknown);
    if (is_large) letter.status.set(LetterStatus::first_capital);
  }
}

}  // namespace

void assign_page_fonts(FCON_STATE& state) {
  FontsOfGroups fonts(state);
  const std::vector<BATCH_LINE> lines = lines_of(state.galley);
  match_groups(state, fonts, lines);
  // The runs are matched after this, so that they are compared with faces and heights already
  // filled in.
  complete_fonts(state.galley, fonts);
  for (const BATCH_LINE& line : lines) match_ungrouped_runs(state, fonts, line);
  number_letters(state.galley, fonts);
}

}  // namespace tevk
