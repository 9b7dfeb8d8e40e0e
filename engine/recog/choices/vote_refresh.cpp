/*
 * Decides anew which choices of each classifier stay in play, by margins of distance that the
 * model lists for the class of a leading choice. The sources are handled one by one in the order
 * of their numbers: all choices of a source are rejected first, then the leaders clear themselves
 * and the rivals near enough to them. The sources share one fact, whether CSEL read an at sign.
 */
#include "engine/recog/choices/vote_refresh.h"

#include <algorithm>
#include <cstddef>
#include <vector>

#include "engine/model/groups/char_result.h"
#include "engine/recog/choices/choice_selectors.h"
#include "engine/recog/recog_context.h"

namespace tevk {
namespace {

constexpr char16_t kAtSign = u'@';
constexpr char16_t kSlashedL = u'\u0142';

using SequenceList = std::vector<MODEL_SEQUENCE>;

/// Null for a class that the model doesn't know.
const MODEL_SEQUENCE* sequence_of(const SequenceList& list, const CHOICE& leader) {
  // A negative class index turns into a huge number here and so fails the bounds check below.
  const auto class_id = static_cast<std::size_t>(class_index_of_choice(leader));
  return class_id < list.size() ? &list[class_id] : nullptr;
}

int margin_of(const MODEL_SEQUENCE& sequence, int class_id) {
  // The binary search needs `classes` in ascending order, with `margins` parallel to it.
  const auto place = std::ranges::lower_bound(sequence.classes, class_id);
  const bool listed = place != sequence.classes.end() && *place == class_id;
  return listed ? sequence.margins[static_cast<std::size_t>(place - sequence.classes.begin())]
                : sequence.default_margin;
}

/// Whether CSEL takes the result for an at sign, which the others hardly know.
struct SharedVotes {
  bool csel_reads_at_sign = false;
};

bool may_stay(const CHOICE& choice, const CHOICE& leader, const MODEL_SEQUENCE& sequence, const SharedVotes& shared) {
  // CSEL must have been handled before FWX for this to take hold, so its source number has to be
  // the lower one.
  if (choice.source == CHOICE_SOURCE::FWX && choice_code_at(choice, 0) == kAtSign && shared.csel_reads_at_sign) {
    return true;
  }
  const int class_id = class_index_of_choice(choice);
  if (class_id < 0) {
    return choice.source == CHOICE_SOURCE::AMM && choice_code_at(choice, 0) == kSlashedL &&
           choice_code_at(leader, 0) == u'l';
  }
  const int behind = choice.D - leader.D;
  // With a leader at 10 and a margin of 5, distances 11 to 15 stay; one equal to the leader's
  // doesn't.
  return behind > 0 && behind <= margin_of(sequence, class_id);
}

void refresh_source(const std::vector<CHOICE*>& votes, const SequenceList& list, SharedVotes& shared) {
  auto set_rejected = [&](bool on) {
    for (CHOICE* choice : votes) choice->flags.set(ChoiceFlag::rejected, on);
  };
  set_rejected(true);
  int last_rank = 0;  // of the choices that stay and agree with the first ones
  for (CHOICE* leader : votes) {
    const bool stays = !leader->flags.has(ChoiceFlag::rejected);
    // Choices of rank 0 lead in any case. A later one leads only if it was let in and its rank is
    // no higher than that of some let-in choice that agreed with its leader: if rank 1 agrees with
    // rank 0, it may in turn let in rank 2.
    if (leader->R != 0 && !(stays && leader->R <= last_rank)) continue;
    leader->flags.clear(ChoiceFlag::rejected);
    if (leader->source == CHOICE_SOURCE::CSEL && choice_code_at(*leader, 0) == kAtSign)
      shared.csel_reads_at_sign = true;
    const MODEL_SEQUENCE* sequence = sequence_of(list, *leader);
    // Without a sequence for the leader, or when it reads '6', nothing can be ruled out and the
    // whole source is let in.
    if (!sequence || choice_code_at(*leader, 0) == u'6') return set_rejected(false);
    for (CHOICE* choice : votes) {
      if (choice->R <= 0 || !choice->flags.has(ChoiceFlag::rejected)) continue;
      if (!may_stay(*choice, *leader, *sequence, shared)) continue;
      choice->flags.clear(ChoiceFlag::rejected);
      if (choices_agree(choice, leader)) last_rank = std::max<int>(last_rank, choice->R);
    }
  }
}

}  // namespace

void refresh_source_votes(CHAR_RESULT& result) {
  const auto& lists = recog_context().model.sequence_lists;
  SharedVotes shared;
  for (std::size_t source = 0; source < lists.size(); ++source) {
    // Sources without a list keep their flags as they are.
    if (lists[source].empty()) continue;
    std::vector<CHOICE*> votes;
    for (CHOICE* choice : result.choices) {
      if (choice->source == static_cast<CHOICE_SOURCE>(source)) votes.push_back(choice);
    }
    refresh_source(votes, lists[source], shared);
  }
}

}  // namespace tevk
