/*
 * Works out which of several look-alike characters a cell holds: upright strokes, full stops
 * against commas, and the rings 'O' and '0'. For strokes the classifiers vote first and the shape
 * is asked only if the vote leaves it open; for marks the shape comes first and the votes settle
 * what it can't. A lone 'I' or '1' gets its cost from a model tree, under a key made of the ranks
 * that the classifiers gave to the tall letters. Results and words are only read here, and the
 * answers go back as masks, counts or costs.
 */
#include "engine/recog/choices/look_alikes.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdlib>
#include <iterator>
#include <string_view>

#include "engine/model/fonts/font_record.h"
#include "engine/model/fonts/font_statistics.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/recog/choices/choice_selectors.h"
#include "engine/recog/choices/context_keys.h"
#include "engine/recog/recog_context.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// Decides between strokes by their shape where the classifiers don't.
INT_THRESHOLD stroke_height_check{1};
// At 0 `single_i_cost` returns 0 for each reading and the model's trees aren't looked up.
INT_THRESHOLD single_i_costs{1};

constexpr std::array kVoters = {CHOICE_SOURCE::CSEL, CHOICE_SOURCE::PCC, CHOICE_SOURCE::SISITS, CHOICE_SOURCE::FWX,
                                CHOICE_SOURCE::AMM};

/// Calls `visit` for each choice of the classifiers.
template <class Visit>
void for_raw_choices(const SLIST<CHOICE>& choices, Visit visit) {
  // Only the start of the raw choices is searched for; whatever follows it in the list is visited
  // too.
  for (const CHOICE* choice = first_raw_choice(choices); choice; choice = choices.next_of(choice)) visit(*choice);
}

/// A sum of StrokeReading bits for what the source proposes.
int tall_letter_bits(CHOICE_SOURCE source, const SLIST<CHOICE>& choices) {
  int bits = 0;
  for_raw_choices(choices, [&](const CHOICE& choice) {
    if (choice.source != source) return;
    // The first code alone counts, so a choice of several codes that begins with 'l' speaks for
    // 'l' as well.
    switch (choice_code_at(choice, 0)) {
      case u'1':
        bits |= kMayBeOne;
        break;
      case u'I':
        bits |= kMayBeCapitalI;
        break;
      case u'l':
        bits |= kMayBeSmallL;
        break;
      default:
        break;
    }
  });
  return bits;
}

/// Readings that are at most one vote behind the best one.
int readings_by_votes(const SLIST<CHOICE>& choices) {
  constexpr std::array kReadings = {kMayBeOne, kMayBeCapitalI, kMayBeSmallL};
  std::array<int, 3> votes{};
  for (CHOICE_SOURCE source : kVoters) {
    const int bits = tall_letter_bits(source, choices);
    // A source has one vote per letter, however many of its choices begin with that letter.
    for (std::size_t i = 0; i < votes.size(); ++i) votes[i] += (bits & kReadings[i]) != 0;
  }
  // Votes of 3, 2 and 0 give a limit of 2, which keeps '1' and 'I' and drops 'l'. With a best of 1
  // or 0 the limit is 0 or less and all three stay, so a letter needs two votes before another can
  // be dropped. The best one passes its own limit, hence the mask is never 0.
  const int enough = std::ranges::max(votes) - 1;
  int mask = 0;
  for (std::size_t i = 0; i < votes.size(); ++i) mask |= votes[i] >= enough ? kReadings[i] : 0;
  return mask;
}

// '1' together with 'l' counts as decided, and that mask goes back to the caller with both bits.
// Open are the two other pairs, each with 'I', and the set of all three.
bool votes_decide(int mask) {
  return mask != 0 && mask != (kMayBeOne | kMayBeCapitalI) && mask != (kMayBeCapitalI | kMayBeSmallL) &&
         mask != (kMayBeOne | kMayBeCapitalI | kMayBeSmallL);
}

/// For how much a source speaks for each mark.
struct MarkVotes {
  int full_stop = 0;
  int comma = 0;
};
// A lower `R` is the better rank. A mark proposed alone gets 2 points; of two marks the better
// gets 2 and the other 1, so ranks 0 and 1 give {2, 1}, and equal ranks give 2 each. If a source
// proposes a mark twice, the later choice in the list counts.
MarkVotes mark_votes(CHOICE_SOURCE source, const SLIST<CHOICE>& choices) {
  constexpr int kNone = 1000;
  int full_stop = kNone;
  int comma = kNone;
  for_raw_choices(choices, [&](const CHOICE& choice) {
    if (choice.source != source) return;
    if (choice_code_at(choice, 0) == u'.') full_stop = choice.R;
    if (choice_code_at(choice, 0) == u',') comma = choice.R;
  });
  if (full_stop == kNone && comma == kNone) return {0, 0};
  if (comma == kNone) return {2, 0};
  if (full_stop == kNone) return {0, 2};
  return {full_stop <= comma ? 2 : 1, comma <= full_stop ? 2 : 1};
}

/// What a mark at the baseline may be by its tail: a comma is taller than wide and goes below the line, in whatever
/// font. Both where that isn't clear.
int mark_by_shape(const I2BOX& box, const LineRows& rows) {
  constexpr int kLongestOfFullStop = 44, kShortestOfComma = 60;  // percent of an x
  // On lines of figures alone the mean row is a guess.
  const int x_height = std::max(rows.base - rows.mean, 2 * (rows.base - rows.top) / 3);
  // This also guards the division below: a box without width or a line without height leaves both
  // readings open.
  if (rows.mean == kUnsetRow || x_height <= 0 || box.width() <= 0) return kMayBeFullStop | kMayBeComma;
  const int below_line = box.bottom - rows.base;
  // Height over width, times height plus depth below the line over the x height, in percent. With
  // an x height of 20, a dot of 4 by 4 on the line gives 20, and a mark 4 wide and 8 high that
  // goes 4 below the line gives 120.
  const int tail = 100 * (box.height() + below_line) * box.height() / (box.width() * x_height);
  // The ranges overlap: under 44 it is a full stop, over 60 a comma, and from 44 to 60 both bits
  // are set. So at least one bit is set for any value.
  return (tail <= kShortestOfComma ? kMayBeFullStop : 0) | (tail >= kLongestOfFullStop ? kMayBeComma : 0);
}

/// A small square on the base line.
bool is_full_stop(const I2BOX& box, const LineRows& rows) {
  const int x_height = rows.base - rows.mean;
  const int slack = std::max(x_height / 10, 1);
  const int longer = std::max(box.width(), box.height()), shorter = std::min(box.width(), box.height());
  // With an x height of 30 the slack is 3: the bottom lies within 3 of the base line, the sides
  // measure 5 to 10, and they differ by 3 at most.
  return std::abs(box.bottom - rows.base) <= slack && 3 * longer <= x_height && 20 * shorter >= 3 * x_height &&
         longer <= shorter + slack;
}

/// How high the sources rank the tall letters: 0 not at all, 1 first, 2 later.
struct TallLetterVotes {
  using Letters = std::array<int, 3>;  // 'I', 'l', '1'

  int csel = 0;  // which can't tell them apart
  Letters fwx{};
  Letters pcc{};
  Letters amm{};
};
TallLetterVotes tall_letter_votes(const SLIST<CHOICE>& choices) {
  TallLetterVotes votes;
  for_raw_choices(choices, [&](const CHOICE& choice) {
    if (choice.flags.has(ChoiceFlag::rejected) || choice.code_count != 1) return;
    // The position in this string is the index into `Letters`, so both must keep the same order.
    const std::size_t letter = std::u16string_view(u"Il1").find(choice.codes[0]);
    if (letter == std::u16string_view::npos) return;
    // Rank 0 becomes 1 and later ranks become 2. That leaves 0 for a letter nobody proposed and
    // keeps a vote to the three values that the keys have room for.
    const int vote = std::min(choice.R + 1, 2);
    // CSEL has one number for all three letters, the best of their ranks; the initial 0 means no
    // vote and must not win the minimum.
    if (choice.source == CHOICE_SOURCE::CSEL) votes.csel = votes.csel == 0 ? vote : std::min(vote, votes.csel);
    if (choice.source == CHOICE_SOURCE::FWX) votes.fwx[letter] = vote;
    if (choice.source == CHOICE_SOURCE::PCC) votes.pcc[letter] = vote;
    if (choice.source == CHOICE_SOURCE::AMM) votes.amm[letter] = vote;
  });
  return votes;
}

}  // namespace

bool language_has_slashed_l() {
  constexpr int32_t kPolish = 16;
  return recog_context().current_language == kPolish;
}

int stroke_class_mask(const CHAR_RESULT& result, const StrokeQuestion& question, const POLY_REGN& region) {
  const int mask = readings_by_votes(result.choices);
  if (votes_decide(mask) || question.by_votes_only || !stroke_height_check) return mask;
  const FONT_RECORD* font = fonttab_get(page_fonts(), question.font_id);
  // Without a font record a fixed correction stands in.
  int by_shape = result_analyse_overhangs(result, font ? font_bold_correction(*font) : I2COORD(0, -1),
                                          language_has_slashed_l(), region.groups);
  // This adds '1' to what the shape allows; if the votes have dropped it, the next line still
  // keeps it out.
  if (question.allow_one) by_shape |= kMayBeOne;
  // The shape narrows the votes and brings in nothing new but the slashed l, for which no votes
  // are counted. Where shape and votes share no reading the mask is 0.
  return by_shape & (mask | kMayBeSlashedL);
}

int punct_class_mask(const CHAR_RESULT& result) {
  const int by_shape = mark_by_shape(result.box, result.first_group->rows);
  if (by_shape != (kMayBeFullStop | kMayBeComma)) return by_shape;
  MarkVotes all;
  for (CHOICE_SOURCE source : kVoters) {
    const auto [full_stop, comma] = mark_votes(source, result.choices);
    all.full_stop += full_stop;
    all.comma += comma;
  }
  // One mark must lead by at least two points to win: 4 against 6 is a comma, while 5 against 6
  // leaves both open.
  if (all.full_stop < all.comma - 1) return kMayBeComma;
  if (all.comma < all.full_stop - 1) return kMayBeFullStop;
  return kMayBeFullStop | kMayBeComma;
}

bool has_full_stop_beside(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  const LineRows& rows = result.first_group->rows;
  const int x_height = rows.base - rows.mean;
  if (x_height <= 0 || result.box.height() < x_height) return false;
  // It takes one end of the cell, and nothing else reaches into its columns.
  const I2BOX* stop = nullptr;
  const auto for_outlines = [&](auto visit) {
    for (const CHAR_GROUP* group : result_groups(result, groups)) {
      for (const POLY_STEP* outline : group->outlines) visit(outline->box);
    }
  };
  // The address of the outline's own box is kept, so that the second pass can tell the stop from
  // the others. If several outlines qualify, the last one visited is taken.
  for_outlines([&](const I2BOX& box) {
    const bool is_at_end = box.left == result.box.left || box.right == result.box.right;
    if (is_at_end && is_full_stop(box, rows)) stop = &box;
  });
  if (!stop) return false;
  bool is_apart = true;
  // Boxes that merely touch the stop's columns still count as apart; one shared column is enough
  // to fail.
  for_outlines(
      [&](const I2BOX& box) { is_apart &= &box == stop || box.right <= stop->left || box.left >= stop->right; });
  return is_apart;
}

SINGLE_I_KEY single_i_key(const CHAR_RESULT& result) {
  const int tree = result_kind_class(result);
  const auto& [csel, fwx, pcc, amm] = tall_letter_votes(result.choices);
  // These trees take the votes of all sources, ten digits of three values each. The order of the
  // digits is part of the key, so it must not change without the model.
  if (tree > 1) {
    return {tree,
            {{csel, 3},
             {fwx[0], 3},
             {fwx[1], 3},
             {fwx[2], 3},
             {pcc[0], 3},
             {pcc[1], 3},
             {pcc[2], 3},
             {amm[0], 3},
             {amm[1], 3},
             {amm[2], 3}}};
  }
  // The smaller key has room for one source beside CSEL. FWX stands in when PCC proposed none of
  // the letters, and the last bit tells which of them the digits came from.
  const bool pcc_votes = pcc != TallLetterVotes::Letters{};
  const auto& second = pcc_votes ? pcc : fwx;
  return {tree, {{csel, 3}, {second[0], 3}, {second[1], 3}, {second[2], 3}, TREE_KEY::bit(!pcc_votes)}};
}

int single_i_cost(const CHAR_RESULT& result, const CHOICE& reading) {
  const char16_t code = choice_code_at(reading, 0);
  if (!single_i_costs || reading.code_count != 1 || (code != u'I' && code != u'1')) return 0;
  const auto [tree, key] = single_i_key(result);
  return dimtree_lookup(recog_context().model.class_trees_2[tree], code == u'1', key);
}

bool may_be_either(const CHAR_RESULT& result, char16_t a, char16_t b) {
  constexpr int kSameDistance = 2;
  const auto choice_of_image = [&result](char16_t code) -> const CHOICE* {
    for (const CHOICE* choice : result.choices) {
      if (choice->source == CHOICE_SOURCE::CSEL && choice->code_count == 1 && choice->codes[0] == code) return choice;
    }
    return nullptr;
  };
  const CHOICE* first = choice_of_image(a);
  const CHOICE* second = choice_of_image(b);
  // Both readings must come from CSEL as single characters. Distances of 10 and 12 can be either,
  // 10 and 13 can't, and a missing reading gives false.
  return first && second && std::abs(first->D - second->D) <= kSameDistance;
}

int misplaced_rings(const WORD_CHOICE& reading) {
  // The nearest characters that aren't rings tell, whatever marks stand between.
  const auto code_of = [](const WORD_ENTRY& entry) { return entry.choice->codes[0]; };
  const auto is_neighbour = [&](const WORD_ENTRY& entry) {
    return ChrUIsAlNum(code_of(entry)) && !is_ring(code_of(entry));
  };
  const auto& entries = reading.entries;
  int misplaced = 0;
  for (auto ring = entries.begin(); ring != entries.end(); ++ring) {
    if (!ring->result || !is_ring(code_of(*ring))) continue;
    // As wide as an 'O' is in nearly all fonts, and hardly any nought.
    const bool is_letter = 5 * ring->result->box.width() >= 4 * ring->result->box.height();
    // A ring 20 high counts as a letter from a width of 16. Where the reading agrees with that,
    // there is nothing to count.
    if (is_letter == (code_of(*ring) == u'O')) continue;
    const auto behind = std::find_if(ring, entries.end(), is_neighbour);
    // The reverse iterator starts at the entry before the ring, so the two searches go outwards
    // from it.
    const auto before = std::find_if(std::reverse_iterator(ring), entries.rend(), is_neighbour);
    // A side without a neighbour passes, as at the start or end of a word, but at least one side
    // must have one.
    const auto stands_among = [&](auto test) {
      return (behind != entries.end() || before != entries.rend()) &&
             (behind == entries.end() || test(code_of(*behind))) &&
             (before == entries.rend() || test(code_of(*before)));
    };
    misplaced += is_letter ? stands_among(ChrUIsUpper) : stands_among(ChrUIsDigit);
  }
  return misplaced;
}

}  // namespace tevk
