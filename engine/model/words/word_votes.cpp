// How a word's letters look: slanted or upright, with or without serifs.
#include <cstdlib>
#include <numeric>

#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word_letters.h"
#include "host/text/characters.h"
#include "host/text/code_set.h"

namespace tevk {
namespace {

// Ink for box area. Letters below the first are thin; those between both are counted once more, as banded.
constexpr float kThinInk = 0.7f;
// Both bounds are exclusive: ink of 0.6 counts as thin and banded, 0.5 only as thin.
constexpr float kBandedInk = 0.55f;

constexpr CodeSet kStems(u"il1"), kStemsAndHooks(u"il1IjJ"), kRound(u"cetimafjM4");
constexpr CodeSet kSlantedStrokes(u"7v"), kSlantedSides(u"7WwYy");
constexpr CodeSet kWithFeet(u"apnmt");

// Gathers votes from the letters of a word. A letter can vote twice, once by the mark on its
// result and once by its measured slant, so count() may reach twice the number of letters.
struct SlantVotes {
  int italic = 0;  // by the marks of their results
  int upright = 0;
  int slanted = 0;  // as measured
  int straight = 0;
  int thin = 0;
  int banded = 0;
  int round = 0;

  void add(const WordLetter& letter, bool recompute_slant);
  int count() const { return italic + upright + slanted + straight; }
  int net() const { return italic - upright + slanted - straight; }
  int decide() const;
};

void SlantVotes::add(const WordLetter& letter, bool recompute_slant) {
  const auto [group, result] = letter;
  const char16_t code = letter.code();
  const bool alnum = ChrUIsAlNum(code);
  bool is_banded = false;
  if (alnum && !kStemsAndHooks.has(code)) {
    const float box_area = static_cast<float>(group.box.width() * group.box.height());
    // A box without area gives 0, which counts as thin but not as banded.
    const float ink = box_area > 0 ? static_cast<float>(group_area(group)) / box_area : 0;
    is_banded = ink < kThinInk && ink > kBandedInk;
    thin += ink < kThinInk;
    banded += is_banded;
  }
  round += kRound.has(code);

  const bool serif = result.flags.has(ResultFlag::serif);
  const bool serif_stroke = serif && kStems.has(code);
  // The marks of these strokes and of banded serif letters with feet are ignored; their measured
  // slant may still count below.
  const bool tells_by_mark = !kSlantedStrokes.has(code) && !(is_banded && serif && kWithFeet.has(code));
  if (tells_by_mark && result.flags.has(ResultFlag::italic)) {
    ++italic;
  } else if (tells_by_mark && !serif_stroke && result.flags.has(ResultFlag::upright)) {
    ++upright;
  }

  if (alnum && !kSlantedSides.has(code)) ++(group_slant(group, recompute_slant).x != 0 ? slanted : straight);
}

// Turns the votes into a verdict, 0 when they are too few or too divided. The more votes there
// are, the more dissent is accepted.
int SlantVotes::decide() const {
  const int n = count();
  const int vote = net();
  // Two or three votes must agree: 3 to 0 passes, 2 to 1 doesn't.
  if (n < 2 || (n < 4 && std::abs(vote) != n)) return 0;
  // With enough banded letters an upright or even vote is doubted. The division drops the
  // remainder: 5 thin letters need 2 banded ones, as 5 / 3 is 1.
  if (vote < 1 && (thin / 3 < banded || (banded >= 1 && thin < 4))) {
    // Measurement overrules the marks here: 4 upright marks against 3 slanted letters net -1, yet
    // give 3.
    if (slanted - straight >= 2) return slanted - straight;
    if (n >= 6 && vote == 0) return 1;
    // A weak upright lead decides nothing: of 8 votes, a net of -2 becomes 0 while -4 goes on to
    // the next test.
    if (n >= 3 && -(n / 2) < vote && vote < 0) return 0;
    return round < n / 2 ? vote : 0;
  }
  // Of five votes 4 to 1 passes with a net of 3, and 3 to 2 is dropped.
  if (n < 6 && std::abs(vote) < n - 2) return 0;
  if (n > 7 || vote >= n - 4) return vote;
  // Six or seven votes need a net of at least n - 4 on either side: with seven, 5 to 2 passes and
  // 4 to 3 gives 0.
  return vote > 4 - n ? 0 : vote;
}

}  // namespace

WordStyleCounts word_style_counts(const WORD_ARC* word, const POLY_REGN& region) {
  WordStyleCounts counts;
  if (!word) return counts;
  for_letters(*word, region, [&](const WordLetter& letter) {
    if (!ChrUIsAlNum(letter.code())) return;
    if (letter.result.flags.has(ResultFlag::serif)) {
      ++counts.serif;
    } else if (letter.result.flags.has(ResultFlag::sans)) {
      ++counts.sans;
    } else {
      ++counts.other;
    }
  });
  return counts;
}

// Tries each place between two entries and keeps the one where the average votes of both sides
// differ most.
SlantSplit word_best_slant_split(const WORD_CHOICE& word, const POLY_REGN& region) {
  std::vector<int> votes;
  for (const WORD_ENTRY& entry : word.entries) votes.push_back(result_slant_vote(*entry.result, region.groups));
  const int count = static_cast<int>(votes.size()), total = std::accumulate(votes.begin(), votes.end(), 0);
  SlantSplit best{0, total, total};
  // A difference must exceed 1 to count as a split; at equal differences the earlier place stays.
  float largest = 1;
  int left = 0;
  for (int k = 1; k < count; ++k) {
    left += votes[k - 1];
    const int right = total - left;
    // One is added to each length so that short sides weigh less. Votes of 1, 1, 1, -1, -1, -1
    // split after the third: 3/4 against -3/4 differ by 1.5. For 1, -1 the difference is just 1,
    // so there is no split.
    const float difference = std::abs(static_cast<float>(left) / (k + 1) - static_cast<float>(right) / (count - k + 1));
    if (difference <= largest) continue;
    largest = difference;
    best = {k, left, right};
  }
  return best;
}

int word_italic_vote(const WORD_ARC& word, const POLY_REGN& region, bool recompute_slant) {
  SlantVotes votes;
  for_letters(word, region, [&](const WordLetter& letter) { votes.add(letter, recompute_slant); });
  return votes.decide();
}

}  // namespace tevk
