/*
 * Chooses fonts for single words by scoring candidates against the word's heights, style votes and
 * strokes. One pass goes over words whose font differs from a neighbour's, the other over words
 * with no font. Both build a FontChoice, which tries the neighbours' fonts first and searches the
 * whole page when asked; if no font is found, the neighbours' strokes decide. Words are changed in
 * place from front to back, so a font given to one word is already seen as the neighbour of the
 * next.
 */
#include "engine/recog/fonts/odd_words.h"

#include <cmath>
#include <limits>

#include "engine/model/regions/region.h"
#include "engine/recog/fonts/font_tests.h"
#include "engine/recog/fonts/ink_match.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

FONT_RECORD* font_of(const WORD_GRAPH_NODE* word) {
  return word ? fonttab_get(page_fonts(), static_cast<int>(word->font)) : nullptr;
}

/// How far a space parts two words. A line end doesn't where a word goes on behind it.
int distance_over(const CHAR_GROUP& space) {
  if (!space.flags.has(GroupFlag::line_end)) return space.box.width();
  // The extremes make a line end nearer or farther than any real space, without measuring its box.
  return space.space_kind == BreakKind::thin ? std::numeric_limits<int>::min() : std::numeric_limits<int>::max();
}
bool is_nearer_to_next(const FONT_WORD& word) {
  const WORD_GRAPH_NODE* previous = word.region.graph_nodes.previous_of(&word.node);
  // Needs a space on both sides, and it must be strictly smaller behind the word. In a tie or
  // without a previous word the answer is no, which favours the font before.
  return previous && previous->end_group && word.node.end_group &&
         distance_over(*word.node.end_group) < distance_over(*previous->end_group);
}

/// The fonts that a word may have, from its neighbours to all of the page.
class FontChoice {
 public:
  FontChoice(const FONT_WORD& word, WEIGHT_GRID& grid)
      : word_(word),
        metrics_(fit_word_metrics(word)),
        weight_offset_(grid.at({word.arc()->box.left, word.arc()->box.top}).offset),
        bonus_(metrics_.is_estimated() ? 2 : 0) {}

  void try_neighbours(FONT_RECORD* before, FONT_RECORD* after) {
    if (before) take(before, neighbour_score(*before), kLeastScore);
    if (!after) return;
    const int after_score = neighbour_score(*after);
    const bool wins_tie = best_ && best_ == before && is_nearer_to_next(word_);
    // The font behind must beat the one before by a point, or equal it where the word stands
    // nearer to it. If the one before was refused, best_score_ is still -2, so the limit is the
    // usual -1.
    take(after, after_score, wins_tie ? best_score_ : best_score_ + 1);
  }

  void try_own(FONT_RECORD* own) {
    forget_estimates();
    // The word's own font gets no bonus and must be strictly better, so in a tie the neighbour's
    // font replaces it and stray fonts die out.
    if (own) take(own, score(*own), best_score_ + 1);
  }

  FONT_RECORD* best_of_page(int slant_hint) {
    forget_estimates();
    // The search gets the score to compete with; when it finds nothing, the neighbour's or own
    // font stands.
    FONT_RECORD* found = find_page_font_for_word({word_, metrics_, weight_offset_}, best_score_, slant_hint);
    return found ? found : best_;
  }

  FONT_RECORD* best() const { return best_; }
  int best_score() const { return best_score_; }

 private:
  static constexpr int kLeastScore = -1;
  // So low that the bonus can't lift a font with a conflict over the least score.
  static constexpr int kNoScore = -1000;

  int score(const FONT_RECORD& font) const {
    const bool fits = !font_style_vote_conflict(word_, font) && !font_height_conflict(word_, font, metrics_);
    return fits ? -word_font_mismatch(word_, font, weight_offset_) : kNoScore;
  }
  /// Lines of one typewriter font may have cells or none, so the pitch tells nothing against the word's own font.
  int neighbour_score(const FONT_RECORD& font) const {
    return font_pitch_conflict(word_, font) ? kNoScore : score(font) + bonus_;
  }

  void take(FONT_RECORD* font, int font_score, int least) {
    if (font_score < least) return;
    best_ = font;
    best_score_ = font_score;
  }

  /// Where both heights are estimated they count as measured: only fonts of that size will do.
  void forget_estimates() {
    if (metrics_.is_estimated()) metrics_.x_height_estimated = metrics_.cap_height_estimated = false;
  }

  const FONT_WORD& word_;
  WordMetrics metrics_;
  float weight_offset_;
  int bonus_;
  FONT_RECORD* best_ = nullptr;
  int best_score_ = kLeastScore - 1;
};

/// The slant of the words beside one that tells none itself.
int slant_hint(const FONT_WORD& word, const FONT_RECORD* before, const FONT_RECORD* after) {
  const int slant_before = before ? before->italic_balance : 0;
  const int slant_after = after ? after->italic_balance : 0;
  if (word.slant_vote != 0 || opposed(slant_before, slant_after)) return 0;
  // A sum of 0 gives -1 too, so the hint is 0 only if the word has its own vote or the neighbours
  // disagree.
  return slant_before + slant_after > 0 ? 1 : -1;
}

float stroke_distance(float stroke, const FONT_RECORD* font) {
  constexpr float kNoFont = 1000;
  return font ? std::abs(stroke - font->stroke_width.mean) : kNoFont;
}

/// A neighbour's font that has the word's serifs and strokes, where the chosen one hasn't.
FONT_RECORD* by_serifs(const FONT_WORD& word, FONT_RECORD* chosen, FONT_RECORD* before, FONT_RECORD* after) {
  const int style = serif_style(word);
  // The chosen font is replaced only if its serifs speak against the word's. The neighbour must
  // then share the word's style and have strictly closer strokes; the one before is asked first.
  if (!opposed(style, chosen->serif_balance)) return chosen;
  const float stroke = word.mean_stroke();
  for (FONT_RECORD* font : {before, after}) {
    if (font && style * font->serif_balance > 0 && stroke_distance(stroke, chosen) > stroke_distance(stroke, font)) {
      return font;
    }
  }
  return chosen;
}

/// The neighbour's font whose strokes are most like the word's; none that leans the other way.
FONT_RECORD* by_strokes(const FONT_WORD& word, FONT_RECORD* before, FONT_RECORD* after) {
  if (before && font_style_vote_conflict(word, *before)) before = nullptr;
  if (after && font_style_vote_conflict(word, *after)) after = nullptr;
  // Strokes are compared only where one neighbour is bold and the other isn't. Otherwise the font
  // before is preferred, and the result is null if neither is left.
  if (before && after && opposed(before->rel_boldness, after->rel_boldness)) {
    const float stroke = word.mean_stroke();
    return stroke_distance(stroke, before) < stroke_distance(stroke, after) ? before : after;
  }
  return before ? before : after;
}

void set_font(WORD_GRAPH_NODE& word, FONT_RECORD* font) {
  // Stores the number of the root, since a merged font stands for the one it was merged into.
  // Without a font the word keeps what it has.
  if (font) word.font = static_cast<uint32_t>(font_root(*font));
}

void review_word(WORD_GRAPH_NODE& node, FONT_RECORD* before, FONT_RECORD* after, POLY_REGN& region, WEIGHT_GRID& grid) {
  const FONT_WORD word(node, region);
  FontChoice choice(word, grid);
  choice.try_neighbours(before, after);
  choice.try_own(font_of(&node));
  // A score of 1 or more takes the bonus: an estimated word whose neighbour mismatches by 1 gets
  // -1 + 2 = 1 and skips the page search, while a mismatch of 2 gives 0 and doesn't.
  FONT_RECORD* chosen = choice.best_score() < 1 ? choice.best_of_page(slant_hint(word, before, after)) : choice.best();
  set_font(node, chosen ? by_serifs(word, chosen, before, after) : by_strokes(word, before, after));
}

/// Of the first word behind this one that has a font.
FONT_RECORD* next_font(const WORD_GRAPH_NODE& word, const POLY_REGN& region) {
  constexpr int kReach = 9;  // words
  const WORD_GRAPH_NODE* next = &word;
  for (int i = 0; i < kReach; ++i) {
    next = region.graph_nodes.next_of(next);
    // A word without letters ends the search, even if fonts follow within reach.
    if (!next || !next->first_group) return nullptr;
    if (next->font != 0) return font_of(next);
  }
  return nullptr;
}

}  // namespace

void review_odd_word_fonts(const ISLIST<POLY_REGN>& regions, WEIGHT_GRID& grid) {
  for (POLY_REGN* region : regions) {
    const WORD_GRAPH_NODE* previous = nullptr;
    for (WORD_GRAPH_NODE* word : region->graph_nodes) {
      const WORD_GRAPH_NODE* next = region->graph_nodes.next_of(word);
      if (next && !next->first_group) next = nullptr;
      const auto other_font = [word](const WORD_GRAPH_NODE* neighbour) {
        // A neighbour with the same font counts as none, so a word that matches both sides is left
        // alone.
        return neighbour && neighbour->font != word->font ? font_of(neighbour) : nullptr;
      };
      FONT_RECORD* before = other_font(previous);
      FONT_RECORD* after = other_font(next);
      // FontChoice reads the word's arc, so a word without one must not get there.
      if ((before || after) && word->first_group && !word->outgoing.empty()) {
        review_word(*word, before, after, *region, grid);
      }
      previous = word;
    }
  }
}

void assign_fonts_to_unfonted_words(const ISLIST<POLY_REGN>& regions, WEIGHT_GRID& grid) {
  for (POLY_REGN* region : regions) {
    FONT_RECORD* before = nullptr;
    for (WORD_GRAPH_NODE* node : region->graph_nodes) {
      if (node->font == 0 && node->first_group && !node->outgoing.empty()) {
        const FONT_WORD word(*node, *region);
        FONT_RECORD* after = next_font(*node, *region);
        FontChoice choice(word, grid);
        choice.try_neighbours(before, after);
        FONT_RECORD* chosen = choice.best_of_page(0);
        set_font(*node, chosen ? chosen : by_strokes(word, before, after));
      }
      // Words that have just got a font count as well, so one font can run on through a row of
      // words without any. It starts afresh in each region.
      if (node->font != 0) before = font_of(node);
    }
  }
}

}  // namespace tevk
