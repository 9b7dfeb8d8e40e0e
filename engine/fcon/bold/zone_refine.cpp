// What the words of a zone or line, judged together, say against the vote.
#include <algorithm>

#include "engine/fcon/bold/bold.h"
#include "engine/fcon/bold/word_runs.h"
#include "engine/fcon/bold/word_slant.h"

namespace tevk {
namespace {

/// Words of one kind.
struct WordSum {
  // Ink is weighted by letters, so density() is an average over letters: words of 2 letters at 30
  // and of 6 at 50 give 45, not 40.
  void add(const FCON_WORD& word, double ink_factor = 1) {
    ++words;
    letters += word.letters;
    ink += word.ink_percent * word.letters * ink_factor;
  }
  /// Percent of ink.
  double density() const { return letters > 0 ? ink / letters : 0; }

  int words = 0;
  int letters = 0;
  double ink = 0;
};

// Splits a run by the bold marks it has at this moment; votes that follow don't change the sums.
struct BoldAndRegular {
  explicit BoldAndRegular(std::span<const FCON_WORD> run) {
    for (const FCON_WORD& word : run) {
      if (word.flags.has(WordMark::bold)) {
        // Italic letters of the same weight are lighter.
        bold.add(word, word.flags.has(WordMark::slanted) ? 1.1 : 1);
        for_bold += word.for_bold;
      } else {
        regular.add(word);
        against_bold += word.against_bold;
      }
    }
  }

  WordSum bold, regular;
  // Letters that surely are
  int for_bold = 0;
  // Taken from regular words only, as `for_bold` is from bold ones.
  int against_bold = 0;
};

/// Whether some words of a line are so few that they may be wrong.
bool are_few(const WordSum& some, const WordSum& others) {
  // Two words against three are few, and so are 10 letters against 31. A side without words passes
  // as well when the other has letters.
  return (some.words > 0 && some.words <= 2 && some.words < others.words) || 3 * some.letters < others.letters;
}

}  // namespace

// The steps build on each other's marks: zones are settled before lines are compared, and the line
// step is left out when regular marks exceed a twentieth of the letters, say 51 of 1000.
void CBold::refine_words() {
  if (has_one_weight_) boldZonesByMarks();
  refineZoneWords(base_density_);
  refineZoneItalic();
  if (20 * regular_marks_ <= static_cast<int>(letters().size())) refineLineMinorities(1.15);
}

void CBold::boldZonesByMarks() {
  // The division drops the rest: 650 letters with 100 marks give 6 and go on, 700 give 7 and stop.
  if (bold_marks_ == 0 || static_cast<int>(letters().size()) / bold_marks_ > 6) return;
  for (const std::span<FCON_WORD> zone : zones_of_words(state_.galley.words)) {
    int letters = 0, for_bold = 0;
    for (const FCON_WORD& word : zone) {
      letters += word.letters;
      for_bold += word.for_bold;
    }
    // A zone with 10 letters for bold may have 61 letters at most. One without any is skipped.
    if (letters >= 6.2 * for_bold) continue;
    for (FCON_WORD& word : zone)
      if (word.against_bold < 3) word.flags.set(WordMark::bold);
  }
}

void CBold::refineZoneWords(int base_density) {
  bool has_dark_regular_zone = false;  // before this one
  for (const std::span<FCON_WORD> zone : zones_of_words(state_.galley.words)) {
    const BoldAndRegular sums(zone);
    const auto& [bold, regular, for_bold, against_bold] = sums;
    const double darker = bold.density() - regular.density();
    // Without regular words their density is 0 and `darker` means nothing, so the bold density
    // alone decides.
    if ((regular.words == 0 || darker < 5) && bold.density() > 20 && bold.density() < 40) {
      vote(zone, false);
    } else if (bold.words >= 7 && regular.words >= 8) {
      // Too close to be two weights, so the whole zone gets one. With 80 bold and 70 regular
      // letters it becomes bold if at most 10 letters speak against it, else regular.
      if (darker < 1.7) {
        vote(zone, regular.letters <= bold.letters && against_bold <= bold.letters / 8);
      } else if (has_dark_regular_zone && against_bold < std::min(for_bold / 8, 4) && darker < 3 &&
                 for_bold > (regular.letters + bold.letters) / 16) {
        vote(zone, true);
      } else if (darker < 5 && !(regular.letters < bold.letters && regular.words <= bold.words / 3)) {
        for (FCON_WORD& word : zone) {
          const bool is_light_italic =
              word.flags.has(WordMark::slanted) && word.ink_percent * 1.15 < regular.density() + 7;
          // With regular words at 40, an upright word at 48 loses the mark at once, while one at
          // 50 only gets a vote against it. So does a slanted word at 40, since 46 is below 47.
          if (!is_light_italic && word.ink_percent < regular.density() + 10) {
            word.flags.clear(WordMark::bold);
          } else {
            word_not_bold_vote(word);
          }
        }
      }
    }
    // Set behind the tests, so a zone doesn't count for itself; once set, it holds for all later
    // zones.
    has_dark_regular_zone |= regular.words > 70 && bold.words == 0 && regular.density() + 3 < base_density &&
                             against_bold > regular.letters / 16;
  }
}

void CBold::refineZoneItalic() {
  GALLEY& galley = state_.galley;
  for (const std::span<FCON_WORD> zone : zones_of_words(galley.words)) {
    struct Evidence {
      WordSum sum;
      int measured = 0;  // letters
      int upright = 0;
    } slanted, upright;
    // Works because the zones point into `galley.words` itself; set_word_slant needs indexes.
    const int first = static_cast<int>(zone.data() - galley.words.data());
    const int end = first + static_cast<int>(zone.size());
    int bold = 0;
    for (int i = first; i < end; ++i) {
      const FCON_WORD& word = galley.words[i];
      // An earlier decision for upright outranks both the word's mark and its font's slant.
      const bool is_slanted = !word.flags.has(WordMark::set_regular) &&
                              (word.flags.has(WordMark::slanted) || font(word.group).slant >= kSlanted);
      Evidence& evidence = is_slanted ? slanted : upright;
      evidence.sum.add(word);
      for (const FCON_LETTER& letter : state_.galley.letters_of(word)) {
        if (!letter.slant_state.has(SlantState::measured)) continue;
        ++evidence.measured;
        evidence.upright += letter.slant_state.has(SlantState::upright);
      }
      bold += word.flags.has(WordMark::bold);
      // Must follow the count above, as it rewrites the `upright` bits that are counted there.
      set_word_slant(galley, i, is_slanted ? SlantState::slanted : SlantState::upright);
    }
    const auto set_all = [&](SlantState slant) {
      for (int i = first; i < end; ++i) set_word_slant(galley, i, slant);
    };

    const double slanted_ink = slanted.sum.density();
    const double upright_ink = upright.sum.density();
    const int regular = static_cast<int>(zone.size()) - bold;
    // Only in zones with more than eight bold words to a regular one, where the slanted words are
    // about as dark as the upright ones.
    if (slanted_ink > 0 && upright_ink > 50 && slanted_ink + 2 > upright_ink && bold > 8 * regular) {
      const int slanted_words = slanted.sum.words, upright_words = upright.sum.words;
      // Against 6 upright words it takes 31 slanted ones, and almost no letter measured as
      // upright.
      if (slanted_words > 5 * upright_words && upright_words >= 6 && slanted.upright < 3 && upright.upright < 2) {
        set_all(SlantState::slanted);
      } else if (slanted_words < 5 * upright_words && upright_words >= 21 && slanted.upright >= 31 &&
                 upright.upright >= 101 && 4 * upright.upright > 3 * upright.measured) {
        set_all(SlantState::upright);
      }
    }
    // No measured letter is upright. Then 5 slanted words are enough against 12 upright ones, and
    // 11 against 30 or more, if both sides have enough measured letters.
    if (slanted.upright + upright.upright == 0 && slanted.sum.words > std::min(upright.sum.words / 3, 10) &&
        std::min(slanted.measured, upright.measured) > slanted.sum.words)
      set_all(SlantState::slanted);
  }
}

void CBold::refineLineMinorities(double factor) {
  for (const std::span<FCON_WORD> line : lines_of_words(state_.galley.words)) {
    if (line.size() < 2) continue;
    const BoldAndRegular sums(line);
    const auto& [bold, regular, for_bold, against_bold] = sums;
    // One word alone gets a fixed margin, several get a share. With 1.15 and regular ink at 40, a
    // lone bold word must stay below 41.15, several below 46.
    const auto is_as_dark = [&](const WordSum& few) {
      return (few.words == 1 ? regular.density() + factor : regular.density() * factor) > bold.density();
    };
    if (are_few(regular, bold) && is_as_dark(regular)) {
      for (FCON_WORD& word : line)
        if (!word.flags.has(WordMark::bold)) word_bold_vote(word);
    } else if (are_few(bold, regular) && is_as_dark(bold)) {
      for (FCON_WORD& word : line)
        if (word.flags.has(WordMark::bold)) {
          word_not_bold_vote(word);
          word_not_bold_vote(word);
        }
    }
  }
}

}  // namespace tevk
