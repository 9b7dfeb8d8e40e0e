/*
 * Describes a result by small digits and looks up costs by them. The context class selects a pair
 * of trees and with it the builder of the keys: for pitch cells, for pieces of a word or for
 * results before that. Agreement of the classifiers, gaps, cuts, widths and flags each become a
 * digit with its number of values. The order and the ranges of the digits belong to the model's
 * trees, so a change here needs a model counted the same way. The lookup then mixes the costs of
 * neighbouring keys where a region's measures lie between their limits.
 */
#include "engine/recog/choices/context_keys.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "engine/chop/separator_chopper.h"
#include "engine/chop/word_gap.h"
#include "engine/model/fonts/font_record.h"
#include "engine/model/fonts/font_statistics.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/groups/result_measures.h"
#include "engine/model/regions/region.h"
#include "engine/recog/choices/agreement.h"
#include "engine/recog/recog_context.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Shares of a region's characters that touch, and that are in pieces. Below the first limits they count as none, above
// the second ones as many.
FLOAT_THRESHOLD context_measure1_low{0.1F};
FLOAT_THRESHOLD context_measure1_high{0.11F};
FLOAT_THRESHOLD context_measure2_low{0.1F};
FLOAT_THRESHOLD context_measure2_high{0.11F};

/// Takes the distance between the middles of two neighbours for their gap where it is the larger one.
INT_THRESHOLD context_centre_gap{0};

using Digit = TREE_KEY::Digit;

/// Digits that several keys share.
Digit bit(bool value) { return TREE_KEY::bit(value); }
Digit bit(const CHAR_RESULT& result, ResultFlag flag) { return bit(result.flags.has(flag)); }
// Compares with the lower limit only. Between the limits the digit is therefore 1, and
// `context_cost` mixes in the costs for 0.
Digit often_touching(const POLY_REGN& region) { return bit(region.split_rate > context_measure1_low); }
Digit often_in_pieces(const POLY_REGN& region) { return bit(region.join_rate > context_measure2_low); }

/// Pixels between two neighbours, either of which may be missing.
int gap_between(const CHAR_RESULT* left, const CHAR_RESULT* right, int font_id, const POLY_REGN& region) {
  // A missing neighbour or a space counts as a whole character's width away, so at the edge of a
  // word the gap on the other side usually decides.
  if (!left || !right || is_space(*left) || is_space(*right)) return region.char_width;
  // Neighbours that overlap count as touching.
  return std::max(0, word_gap({*left, font_id}, {*right, font_id}, region.groups));
}

/// Pixels to the nearer neighbour.
int least_gap(const CHAR_RESULT& result, int font_id, const POLY_REGN& region) {
  return std::min(gap_between(single_before(result), &result, font_id, region),
                  gap_between(&result, single_after(result), font_id, region));
}

/// 0 for characters that touch, 3 for those that stand far apart.
Digit gap_class(int gap, float mean_gap) {
  // Counts half mean gaps, rounded. With a mean of 4 pixels, gaps of 0, 2, 4 and 6 give 0, 1, 2
  // and 3. The mean is taken as at least 2, which also keeps a region without one from dividing by
  // zero.
  return {std::clamp(static_cast<int>(2 * gap / std::max(2.0F, mean_gap) + 0.5F), 0, 3), 4};
}

bool may_be_ampersand(const CHAR_RESULT& result) {
  for (const CHOICE* choice : result.choices) {
    if (choice_code_at(*choice, 0) == u'&') return true;
  }
  return false;
}

/// How many places in the result look like cuts between characters, at most 2; 3 for gaps where no such place is.
Digit split_class(const CHAR_RESULT& result, const POLY_REGN& region) {
  bool has_gap = false;
  const CHAR_GROUP* previous = nullptr;
  for (const CHAR_GROUP* group : GroupRun(result, region.groups)) {
    // Asks for a clear column between one group and the next; the first group has nothing to
    // compare with.
    if (previous && group->box.left > previous->box.right) has_gap = true;
    previous = group;
  }
  // Where the thin strokes of an ampersand meet the thick ones it looks so by nature.
  const int cuts = may_be_ampersand(result) ? 0 : result.strong_chops;
  // The comparison with the flag holds only for no cuts and a gap. So 5 cuts give 2, none with a
  // gap 3, and none without a gap 0. An ampersand in pieces that stand apart still gives 3.
  return {cuts < has_gap ? 3 : std::min(cuts, 2), 4};
}

/// An unknown class has one too.
ClassWidthStatistic class_width_statistic(int class_id) {
  const COMBINATION_MODEL& model = recog_context().model;
  // Callers take a spread of 0 for nothing known and must test it before they divide.
  if (model.widths.empty()) return {};
  // Entry 0 serves class -1 and classes beyond the model's; class 0 has entry 1.
  return model.widths[class_id < model.class_count() ? std::size_t(class_id + 1) : 0];
}

/// How much wider the result is than its character usually is.
Digit size_class(const CHAR_RESULT& result, int class_id, const POLY_REGN& region) {
  const ClassWidthStatistic usual = class_width_statistic(class_id);
  if (usual.spread == 0) return {0, 4};
  // Measured in spreads. For a mean of 1.0 and a spread of 0.2, a relative width of 1.5 is 2.5
  // spreads too wide and gives class 2. Anything less than 1.5 spreads too wide, and everything
  // narrower, gives 0.
  const float excess = (relative_width(result, region) - usual.mean) / usual.spread;
  return {std::clamp(static_cast<int>((excess - 0.75F) / 0.75F), 0, 3), 4};
}

/// 0 as expected, then wider and narrower by turns, the further the higher.
Digit width_class(float difference, float unit) {
  const float size = std::abs(difference);
  // The unit must not be 0 if "as expected" is to be a possible answer, for no size is below 0.
  if (size < 1.5F * unit) return {0, 7};
  const int step = size < 2.5F * unit ? 0 : size < 3.5F * unit ? 1 : 2;
  // Odd digits are wider, even ones narrower. With a unit of 2, a difference of -6 lies between
  // 2.5 and 3.5 units, so the step is 1 and the digit 4; +6 gives 3.
  return {1 + 2 * step + (difference < 0), 7};
}

/// How wide the result is for its character.
Digit own_width_class(const CHAR_RESULT& result, int class_id, const POLY_REGN& region) {
  const ClassWidthStatistic usual = class_width_statistic(class_id);
  return usual.spread == 0 ? Digit{0, 7} : width_class(relative_width(result, region) - usual.mean, usual.spread);
}

// The current choice goes before the list's first. Null when there is neither, which the two
// helpers below turn into empty votes and class -1.
const CHOICE* class_choice(const CHAR_RESULT& result) {
  return result.current_choice ? result.current_choice : result.choices.front();
}
AGREEMENT agreement_with(const CHOICE* choice, const CHAR_RESULT& result) {
  return choice ? classifier_agreement(*choice, result) : AGREEMENT{};
}
int class_of(const CHOICE* choice) { return choice ? class_index_of_choice(*choice) : -1; }

/// Whether the adaptive matcher has a say: only in held results.
Digit adaptive_votes(const AGREEMENT& votes, bool held) { return held ? Digit{votes.amm, 5} : Digit{0, 1}; }

/// Before results are classified as pieces of a word.
ContextKeys blob_keys(CHAR_RESULT& result, const POLY_REGN& region) {
  // Stands in for the missing right neighbour, so that the end of a word is looked up as if a
  // space followed.
  static const CHOICE no_neighbour = choice_init_single(CHOICE_SOURCE::SYSTEM, 0, kSpaceChoice);
  const CHOICE* choice = result_choice_or_reject(result);
  const CHAR_RESULT* next = single_after(result);
  const CHOICE* next_choice = next ? result_choice_or_reject(*next) : &no_neighbour;
  const AGREEMENT votes = agreement_with(choice, result);
  const AGREEMENT next_votes = next ? agreement_with(next_choice, *next) : AGREEMENT{.csel = 1, .fwx = 1};
  const int class_id = class_of(choice);
  int gap = gap_between(&result, next, 0, region);
  // Off by default. The distance between the middles can only widen the gap, never narrow it.
  if (context_centre_gap && next) {
    gap = std::max(gap, group_centre_gap(*result.first_group, *next->first_group, {0, -1}));
  }
  // A missing neighbour has no flags set.
  auto next_bit = [next](ResultFlag flag) { return bit(next && next->flags.has(flag)); };
  // The first key describes the result by itself, the second one the seam to its right, which is
  // why only the second one holds the neighbour's votes and flags. Neither names a split or join
  // digit, so their costs are looked up without mixing.
  return {.own = {.tree = kBlobContext,
                  .class_id = class_id,
                  .key = {{votes.csel, 4},
                          {votes.fwx, 4},
                          gap_class(least_gap(result, 0, region), region.kern),
                          split_class(result, region),
                          size_class(result, class_id, region),
                          bit(result, ResultFlag::csel_join),
                          bit(result, ResultFlag::csel_misfit),
                          bit(has_separator_cut(result, region.groups))},
                  .second_class = class_of(result.current_choice)},
          .before_next = {.tree = kBlobContext + 1,
                          .class_id = class_id,
                          .key = {{votes.csel, 4},
                                  {votes.fwx, 4},
                                  {next_votes.csel, 4},
                                  {next_votes.fwx, 4},
                                  gap_class(gap, region.kern),
                                  bit(result, ResultFlag::pcc_junk),
                                  next_bit(ResultFlag::pcc_junk),
                                  bit(result, ResultFlag::csel_misfit),
                                  next_bit(ResultFlag::csel_misfit)},
                          .second_class = class_of(next_choice)}};
}

ContextKeys piece_keys(CHAR_RESULT& result, int tree, const POLY_REGN& region) {
  const CHOICE* choice = class_choice(result);
  const AGREEMENT votes = agreement_with(choice, result);
  const int class_id = class_of(choice);
  const Digit width = own_width_class(result, class_id, region);
  // Outside held results this digit has a single value, but it keeps its place, so the places
  // after it are the same for both pairs of trees.
  const Digit adaptive = adaptive_votes(votes, tree == kHeldContext);
  // The split and join digits are places counted from 0: 7 is `often_touching` and 8 is
  // `often_in_pieces` in both keys. Whoever adds or moves a digit before them has to change these
  // numbers too.
  return {.own = {.tree = tree,
                  .class_id = class_id,
                  .key = {width,
                          {votes.fwx, 4},
                          adaptive,
                          split_class(result, region),
                          bit(result, ResultFlag::csel_join),
                          bit(result, ResultFlag::csel_misfit),
                          bit(result, ResultFlag::chosen_before),
                          often_touching(region),
                          often_in_pieces(region),
                          bit(has_separator_cut(result, region.groups))},
                  .split_digit = 7,
                  .join_digit = 8},
          .before_next = {.tree = tree + 1,
                          .class_id = class_id,
                          .key = {width,
                                  {votes.fwx, 4},
                                  adaptive,
                                  gap_class(least_gap(result, 0, region), region.kern),
                                  bit(result, ResultFlag::pcc_junk),
                                  bit(result, ResultFlag::csel_misfit),
                                  bit(result, ResultFlag::chosen_before),
                                  often_touching(region),
                                  often_in_pieces(region)},
                          .split_digit = 7,
                          .join_digit = 8}};
}

/// Letters of fixed pitch are judged by the adaptive matcher alone.
ContextKeys pitch_cell_keys(const CHAR_RESULT& result, int tree) {
  // The adaptive matcher's votes take the values 0 to 4, so 5 is free to mean that it wasn't
  // asked.
  constexpr int kNotHeld = 5;
  const CHOICE* choice = class_choice(result);
  const bool held = result.flags.has(ResultFlag::held);
  const TREE_KEY key = {{held ? agreement_with(choice, result).amm : kNotHeld, 6}};
  const int class_id = class_of(choice);
  // Both costs go by the same key; only the trees differ.
  return {.own = {.tree = tree, .class_id = class_id, .key = key},
          .before_next = {.tree = tree + 1, .class_id = class_id, .key = key}};
}

// These two tests expect the even number that `tree_pair` gives, not `kOwnContext` or the odd tree
// of a pair.
bool is_pitch_cell(int context_class) { return context_class <= kPitchContext; }
bool is_piece(int context_class) { return context_class == kPieceContext || context_class == kHeldContext; }

/// The even number of a pair of trees.
int tree_pair(const CHAR_RESULT& result, int context_class) {
  // `kOwnContext` is replaced by the result's own class; of other classes the lowest bit is
  // cleared, so 11 becomes 10.
  return (context_class >= kOwnContext ? result_context_class(result) : context_class) & ~1;
}

/// How far a share lies between its limits; 1 when it doesn't.
float part_between(float share, float low, float high) {
  // Limits of 0.1 and 0.11 put a share of 0.105 halfway, at 0.5. On a limit or outside them the
  // answer is 1, which means no mixing. Equal limits never reach the division.
  return low < share && share < high ? (share - low) / (high - low) : 1;
}

}  // namespace

int result_kind_class(CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  // The held flag has to be brought up to date first, as it makes up the highest bit of the class.
  result_update_held(result, groups);
  return result_kind_class(result);
}

int result_kind_class(const CHAR_RESULT& result) {
  // Held counts 4, classified 2 and not being a pitch cell 1. A classified result outside pitch
  // cells that isn't held is 3, a held one 7. The held flag is read as the last update left it.
  return 4 * result.flags.has(ResultFlag::held) + 2 * result.flags.has(ResultFlag::classified) +
         !result.first_group->flags.has(GroupFlag::pitch_cell);
}

int result_context_class(const CHAR_RESULT& result) {
  // A pitch cell is one whatever its other flags say, and a result that wasn't classified counts
  // as a blob even if it is held.
  if (result.first_group->flags.has(GroupFlag::pitch_cell)) {
    return result.flags.has(ResultFlag::chosen_before) ? kSeenPitchContext : kPitchContext;
  }
  if (!result.flags.has(ResultFlag::classified)) return kBlobContext;
  return result.flags.has(ResultFlag::held) ? kHeldContext : kPieceContext;
}

ContextKeys context_keys(CHAR_RESULT& result, int context_class, const POLY_REGN& region) {
  // The pair has to be settled before the builder is chosen, since a result's own class may turn
  // out to be any of the three kinds.
  const int tree = tree_pair(result, context_class);
  if (is_pitch_cell(tree)) return pitch_cell_keys(result, tree);
  return is_piece(tree) ? piece_keys(result, tree, region) : blob_keys(result, region);
}

WidthSurroundings width_surroundings(const CHAR_RESULT& result, int font_id, const POLY_REGN& region) {
  const SampleSummary font_gap = fonttab_hist0_estimate(page_fonts(), font_id);
  // A font without measured gaps falls back on the region's mean.
  return {.gap = gap_class(least_gap(result, font_id, region), font_gap.count ? font_gap.mean : region.kern),
          .cuts = split_class(result, region)};
}

CONTEXT_KEY width_key(const CHAR_RESULT& result, const CHOICE& reading, int font_id,
                      const WidthSurroundings& surroundings, const POLY_REGN& region) {
  const int class_id = class_index_of_choice(reading);
  ClassWidth expected = fonttab_class_width(page_fonts(), reading, font_id);
  // The font has no width for this reading, so the model's relative one is turned into pixels: a
  // mean of 1.2 and a spread of 0.1 at a character width of 20 make 24 and 2. A result 30 pixels
  // wide is then 3 spreads too wide, digit 3.
  if (expected.width == 0) {
    const ClassWidthStatistic usual = class_width_statistic(class_id);
    expected = {usual.mean * region.char_width, usual.spread * region.char_width};
  }
  // Without a spread the width digit can only be 6 for narrower and 5 for all else, so such
  // readings have a tree of their own.
  return {.tree = expected.spread != 0 ? 4 : 5,
          .class_id = class_id,
          .key = {width_class(result.box.width() - expected.width, expected.spread), surroundings.gap,
                  surroundings.cuts, bit(result, ResultFlag::csel_join), bit(reading.flags.has(ChoiceFlag::misfit)),
                  bit(result, ResultFlag::chosen_before)}};
}

int context_cost(const CONTEXT_KEY& key, const POLY_REGN& region) {
  const DIM_TREE& tree = recog_context().model.context_trees[key.tree];
  auto cost = [&](const TREE_KEY& digits) { return dimtree_lookup(tree, key.class_id, digits, key.second_class); };
  auto mixed = [](auto cost_of, const TREE_KEY& digits, int place, float part) {
    // The cost for the key as it stands. A part of 1 saves the second lookup.
    const int many = cost_of(digits);
    if (part == 1) return many;
    TREE_KEY others = digits;
    // Flips a digit of two values. With a part of 0.25, a cost of 40 for the flipped key and 80
    // for the given one make 50.
    others.digits[place] ^= 1;
    return static_cast<int>(std::lerp(float(cost_of(others)), float(many), part));
  };
  // Place 0 means that the key has no such digit, so these digits can't be the first of a key.
  const float touching =
      key.split_digit ? part_between(region.split_rate, context_measure1_low, context_measure1_high) : 1;
  const float in_pieces =
      key.join_digit ? part_between(region.join_rate, context_measure2_low, context_measure2_high) : 1;
  auto by_touching = [&](const TREE_KEY& digits) { return mixed(cost, digits, key.split_digit, touching); };
  // The mixing is nested: each of the two costs mixed by pieces is itself mixed by touching. A
  // region between both pairs of limits thus takes four lookups, and fractions are cut off after
  // each mixing.
  return mixed(by_touching, key.key, key.join_digit, in_pieces);
}

float relative_width(const CHAR_RESULT& result, const POLY_REGN& region) {
  // A region without a character width counts as 1 pixel, which avoids dividing by zero. Otherwise
  // 30 pixels in a region of 20 give 1.5.
  return static_cast<float>(result.box.width()) / static_cast<float>(std::max(region.char_width, 1));
}

}  // namespace tevk
