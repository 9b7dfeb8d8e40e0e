/*
 * Drives the decision on weight and face for a batch of letters. Letters first get the face of
 * their font and marks for weight, then they are gathered into words, whose weights are voted on
 * and revised, and at the end the outcome goes back into the letters. All steps work in place on
 * the galley in `state_`, so their order counts: each builds on the marks that the earlier ones
 * left.
 */
#include "engine/fcon/bold/bold.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "engine/fcon/bold/word_runs.h"
#include "engine/fcon/dumps.h"
#include "engine/fcon/words.h"
#include "engine/model/codes/engine_codes.h"
#include "engine/params/fcon.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

/// On others, letters have too few pixels, or nobody has tried the limits.
constexpr int kLeastResolution = 200;
constexpr int kEndOfResolutions = 600;

// Cleared together before one is set, so that a letter never ends up with both.
const Flags<LetterStyle> kFaces = Flags(LetterStyle::Serif) | LetterStyle::SansSerif;

/// Whether only the part before the hyphen is bold.
bool is_bold_up_to_hyphen(std::span<const FCON_LETTER> letters, const FCON_WORD& word) {
  // At least six letters before the hyphen and two after it. One letter before it may lack its
  // mark if there are eight or more: 7 of 8 pass, 6 of 7 don't.
  const int hyphen = word.hyphen;
  if (hyphen < 6 || word.letters - hyphen < 3 || word.flags.has(WordMark::line_end)) return false;
  const auto count_bold = [](std::span<const FCON_LETTER> part) {
    return std::ranges::count_if(part, [](const FCON_LETTER& letter) { return letter.status.has(LetterStatus::bold); });
  };
  const auto before = count_bold(letters.first(hyphen));
  return count_bold(letters.subspan(hyphen + 1)) == 0 && (before == hyphen || (before == hyphen - 1 && hyphen >= 8));
}

/// Most words, but not all: one that is set otherwise may be wrong.
bool are_most_of(int count, int words) { return count < words && count > words * 8 / 5 / 2; }

}  // namespace

// Only the resolution is given; the other lengths follow from it by whole division, so `px37` is
// 37 at 300 dots per inch and 25 at 200.
CBold::CBold(FCON_STATE& state) : state_(state), px_{state.image.x_resolution()} {}

void CBold::classify(Flags<FontAttribute> wanted) {
  if (px_.r < kLeastResolution || px_.r >= kEndOfResolutions) return;
  unify_faces();
  if (wanted.has(FontAttribute::weight)) mark_letters();
  // Needed whatever is wanted, since apply_line_faces goes over the words too.
  build_fcon_words(state_);
  if (wanted.has(FontAttribute::slant) && zconv_debug_italic) classifyItalic();
  if (wanted.has(FontAttribute::weight)) {
    dump_weights(state_.galley, "bold-letters.txt");
    voteWords();
    revise_by_ink();
    dump_weights(state_.galley, "bold-words.txt");
    if (fcon_bold_new) {
      refine_words();
      dump_weights(state_.galley, "bold-refined.txt");
    }
    apply_weights();
  }
  apply_line_faces();
}

void CBold::mark_letters() {
  if (fcon_bold_new) mark_by_strokes();
  loadKnowledgeBase();
  classifyByDensity();
  build_fcon_words(state_);
  mark_dark_fonts();
}

void CBold::unify_faces() {
  struct Votes {
    int serif = 0;
    int sans_serif = 0;
  };
  // One slot at least, so that letters of group 0 can vote even when there are no fonts. Letters
  // with a group out of range neither vote nor change.
  std::vector<Votes> fonts(std::max<std::size_t>(state_.fonts.size(), 1));
  const auto votes_of = [&](const FCON_LETTER& letter) {
    return letter.group >= 0 && letter.group < static_cast<int>(fonts.size()) ? &fonts[letter.group] : nullptr;
  };
  for (const FCON_LETTER& letter : letters())
    if (Votes* votes = votes_of(letter)) {
      if (letter.style.has(LetterStyle::Serif)) {
        ++votes->serif;
      } else if (letter.style.has(LetterStyle::SansSerif)) {
        ++votes->sans_serif;
      }
    }
  for (FCON_LETTER& letter : letters())
    if (const Votes* votes = votes_of(letter)) {
      letter.style.clear(kFaces);
      // A face needs more than twice the votes of the other: 5 to 2 settles it, 4 to 2 leaves the
      // letters with neither.
      letter.style.set(LetterStyle::Serif, votes->serif > 2 * votes->sans_serif);
      letter.style.set(LetterStyle::SansSerif, votes->sans_serif > 2 * votes->serif);
    }
}

void CBold::apply_weights() {
  for (const FCON_WORD& word : state_.galley.words) {
    const std::span<FCON_LETTER> its_letters = state_.galley.letters_of(word);
    // Has to be asked before the loop, which overwrites the marks of the letters that it counts.
    // The hyphen itself becomes regular with what follows it.
    const bool in_parts = is_bold_up_to_hyphen(its_letters, word);
    for (int i = 0; i < word.letters; ++i)
      its_letters[i].status.set(LetterStatus::bold, in_parts ? i < word.hyphen : is_bold(word));
  }
}

void CBold::apply_line_faces() {
  for (const std::span<FCON_WORD> line : lines_of_words(state_.galley.words)) {
    const int words = static_cast<int>(line.size());
    const auto count_fonts = [&](auto is_such) {
      return static_cast<int>(
          std::ranges::count_if(line, is_such, [&](const FCON_WORD& word) { return font(word.group); }));
    };
    Flags<LetterStyle> face;
    // For six words the limit is 6 * 8 / 5 / 2 = 4, so five must agree. In shorter lines no count
    // can pass it and still leave a word out.
    if (are_most_of(count_fonts([](const FONT_GROUP& font) { return font.face == FaceForm::sans_serif; }), words)) {
      face = LetterStyle::SansSerif;
    } else if (are_most_of(count_fonts(std::mem_fn(&FONT_GROUP::is_surely_serif)), words)) {
      face = LetterStyle::Serif;
    }
    // Uniform, mixed and short lines keep the line style that their letters had.
    if (!face.any()) continue;
    for (const FCON_WORD& word : line)
      for (FCON_LETTER& letter : state_.galley.letters_of(word)) {
        letter.line_style.clear(kFaces);
        letter.line_style.set(face);
      }
  }
}

std::unique_ptr<MANWIN> CBold::open_view(std::string_view caption) const {
  return MANWIN::create_over(PIXELS(const_cast<CImage*>(&state_.image)), caption);
}

// `letter` must be an index within the batch; just its neighbours are checked against the ends.
bool CBold::shares_box(int letter) const {
  const std::span<FCON_LETTER> all = letters();
  const auto begins_here = [&](int other) {
    return other >= 0 && other < static_cast<int>(all.size()) && !all[other].is_line_end() &&
           all[other].left == all[letter].left;
  };
  return begins_here(letter + 1) || begins_here(letter - 1);
}

}  // namespace tevk
