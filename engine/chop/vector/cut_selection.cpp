#include "engine/chop/vector/cut_selection.h"

#include <algorithm>
#include <string_view>

#include "engine/chop/vector/cut_feature.h"
#include "engine/model/groups/choice.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/params/recog.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD vecchop_min_split_score{-12689};  // the cut is right in seven of ten cases

// Below the first of these a cut yields to a better one near it, and a chain below the second yields anyway. They only
// count where `vecchop_min_split_score` lets such cuts pass.
INT_THRESHOLD vecchop_weak_split_score{-24660};
INT_THRESHOLD vecchop_chain_split_score{-1824};
// Of the height of small letters: which cuts are near, and which are looked at
DOUBLE_THRESHOLD vecchop_split_near{0.7};
DOUBLE_THRESHOLD vecchop_split_far{0.85};

// Characters that are no wider, by the height of small letters, are hardly several.
DOUBLE_THRESHOLD vecchop_min_split_width{1.5};
DOUBLE_THRESHOLD vecchop_wide_letter_width{2.0};

bool has(const CHOP& chop, ChopFlag flag) { return chop.flags.has(flag); }

/// Calls `visit` for all chops of the cut that begins at this one.
template <class Visit>
void for_cut(CHOP& start, Visit visit) {
  CHOP* chop = &start;
  for (int crossings = 0; chop && crossings < kMostCrossings; ++crossings) {
    visit(*chop);
    if (!chop->partner) return;
    visit(*chop->partner);
    chop = chop->partner->next;
  }
}
void reject_cut(CHOP& start) {
  for_cut(start, [](CHOP& chop) {
    chop.flags.clear(ChopFlag::kept);
    chop.flags.set(ChopFlag::rejected);
  });
}

/// The chops of one cluster, which follow each other in the list.
struct Cluster {
  CHOP* first;
  CHOP* end;  // behind the last one
};

/// Selects among the chops of one outline.
class ClusterSelection {
 public:
  explicit ClusterSelection(const DLIST<CHOP>& chops) : chops_(chops) {}

  void run() {
    for (CHOP* chop = chops_.front(); chop;) {
      Cluster cluster{chop, chop};
      while (cluster.end && cluster.end->cluster == chop->cluster) cluster.end = chops_.next_of(cluster.end);
      if (CHOP* best = best_of(cluster)) {
        for_cluster(cluster, [&](CHOP& member) { judge(member, *best); });
      } else {
        for_cluster(cluster, [](CHOP& member) { chop_set_partner(member, nullptr, 0); });
      }
      chop = cluster.end;
    }
  }

 private:
  template <class Visit>
  void for_cluster(const Cluster& cluster, Visit visit) const {
    for (CHOP* chop = cluster.first; chop != cluster.end; chop = chops_.next_of(chop)) visit(*chop);
  }

  CHOP* best_of(const Cluster& cluster) const {
    CHOP* best = nullptr;
    for_cluster(cluster, [&](CHOP& chop) {
      CHOP* partner = chop.partner;
      if (chop_partner_kind(chop) < 0 || (partner->outline != chop.outline && !partner->next)) return;
      if (!best || chop_better(chop, *best)) best = &chop;
      if (CHOP* sibling = better_partner(chop, *best)) {
        chop_set_partner(*sibling, partner, partner->partner_cost);
        best = sibling;
      }
    });
    return best;
  }
  /// The chop of the same cluster that the partner points at, when their cut is better than the best one.
  static CHOP* better_partner(const CHOP& chop, const CHOP& best) {
    const CHOP& partner = *chop.partner;
    CHOP* sibling = partner.partner;
    const bool is_sibling = partner.outline == chop.outline && sibling && sibling != &chop &&
                            sibling->cluster == chop.cluster && sibling->outline == chop.outline &&
                            sibling->partner != &partner;
    if (!is_sibling || !chop_better(partner, best)) return nullptr;
    const CHOP* other = sibling->partner;
    const bool is_free = !other || (other->outline != chop.outline && !other->next) || chop_better(partner, *other);
    return is_free ? sibling : nullptr;
  }

  static bool survives(const CHOP& chop, const CHOP& best) {
    if (&chop == &best || &chop == best.partner) return true;
    return has(chop, ChopFlag::chosen) && !has(chop, ChopFlag::rejected) && chop_is_mutual(chop) &&
           chop.partner != best.partner && has(best, ChopFlag::chosen);
  }
  static void judge(CHOP& chop, const CHOP& best) {
    CHOP* partner = chop.partner;
    if (!partner || !survives(chop, best)) {
      chop.flags.set(ChopFlag::rejected);
      if (!partner || !has(*partner, ChopFlag::kept)) chop.flags.clear(ChopFlag::kept);
      return;
    }
    if (partner->partner != &chop) take_partner(chop, *partner);
    for (CHOP* end : {&chop, partner}) {
      end->flags.clear(ChopFlag::rejected);
      end->flags.set(ChopFlag::kept);
    }
  }
  static void take_partner(CHOP& chop, CHOP& partner) {
    if (has(partner, ChopFlag::chosen) && !has(chop, ChopFlag::chosen)) {
      if (CHOP* old = partner.partner) {
        old->flags.clear(ChopFlag::chosen);
        old->flags.set(ChopFlag::rejected);
      }
      chop.flags.set(ChopFlag::chosen);
    }
    chop_set_partner(partner, &chop, chop.partner_cost);
  }

  const DLIST<CHOP>& chops_;
};

/// How likely the cut parts two characters, by the table or else by its merit.
int split_score(CHOP& chop, const POLY_STEP& outline, const CHOICE& reading, const CutFrame& frame) {
  if (vecchop_table_mode & 2) {
    classify_chop(chop, reading, frame);
    return chop.score;
  }
  const bool is_wide_letter = is_one_of(choice_code_at(reading, 0), u"mMwW");
  const double widest = frame.height * (is_wide_letter ? vecchop_wide_letter_width : vecchop_min_split_width);
  return outline.box.width() > widest ? chop.value : 0;
}

/// The cuts to one side of a weak one.
struct Rivals {
  bool is_any = false;   // there are others, or the character goes on
  bool is_near = false;  // a better one is so near that both can't be right
};

Rivals rivals_beside(const CHOP& chop, int way, const POLY_STEP& outline, const CutFrame& frame) {
  const DLIST<CHOP>& chops = outline.chop_list();
  const int near = trunc_plus_half(frame.height * vecchop_split_near);
  const int far = trunc_plus_half(frame.height * vecchop_split_far);
  const auto step = [&](const CHOP* at) {
    const CHOP* next = way < 0 ? chops.previous_of(at) : chops.next_of(at);
    return next ? next : way < 0 ? chops.back() : chops.front();
  };
  const int side = way < 0 ? outline.box.left : outline.box.right;
  Rivals found{.is_any = way * (side - chop.point.x) <= far};
  for (const CHOP* at = step(&chop); at != &chop; at = step(at)) {
    const int distance = way * (at->point.x - chop.point.x);
    if (distance > far) break;
    if (distance < 0 || !has(*at, ChopFlag::kept)) continue;
    const bool is_better = at->score > chop.score;
    found.is_any = found.is_any || distance > near || is_better;
    found.is_near = found.is_near || (distance <= near && is_better);
  }
  return found;
}

bool yields_to_rivals(const CHOP& chop, int score, const POLY_STEP& outline, const CutFrame& frame) {
  const Rivals left = rivals_beside(chop, -1, outline, frame);
  const Rivals right = rivals_beside(chop, +1, outline, frame);
  if (!left.is_any || !right.is_any) return false;
  const bool is_weak_chain = chop.partner && chop.partner->next && score < vecchop_chain_split_score;
  return left.is_near || right.is_near || is_weak_chain;
}

}  // namespace

void select_cluster_cuts(const POLY_STEP& outline) { ClusterSelection(outline.chop_list()).run(); }

void reject_broken_chains(const POLY_STEP& outline) {
  for (CHOP* chop : outline.chop_list()) {
    if (!chop_is_mutual(*chop)) continue;
    if (!chop->next && !chop->partner->next) {
      if (!has(*chop, ChopFlag::rejected) || has(*chop->partner, ChopFlag::rejected)) continue;
      chop->partner->flags.set(ChopFlag::rejected);
      chop->flags.clear(ChopFlag::kept);
    } else if (!chop->next && chop->side < 0) {
      bool is_broken = false;
      for_cut(*chop, [&is_broken](const CHOP& member) { is_broken = is_broken || has(member, ChopFlag::rejected); });
      if (is_broken) reject_cut(*chop);
    }
  }
}

void reject_weaker_duplicates(const POLY_STEP& outline) {
  const DLIST<CHOP>& chops = outline.chop_list();
  const auto are_rivals = [](const CHOP& a, const CHOP& b) {
    return has(b, ChopFlag::kept) && a.partner && b.partner && b.partner->outline == a.partner->outline &&
           b.partner->cluster == a.partner->cluster;
  };
  for (CHOP* chop : chops) {
    if (!has(*chop, ChopFlag::kept)) continue;
    for (CHOP* other = chops.next_of(chop); other && other->cluster == chop->cluster; other = chops.next_of(other)) {
      if (!are_rivals(*chop, *other)) continue;
      if (other->value < chop->value) {
        if (!other->next) reject_cut(*other);
      } else if (!chop->next) {
        reject_cut(*chop);
        break;
      }
    }
  }
}

void mark_split_cuts(const POLY_STEP& outline, const CHOICE& reading, const CutFrame& frame) {
  for (CHOP* chop : outline.chop_list()) {
    if (chop->next || !has(*chop, ChopFlag::kept)) continue;
    if (chop->value <= 0) {
      reject_cut(*chop);
      continue;
    }
    if (chop->side > 0 || (vecchop_table_mode & 1)) continue;
    const int score = split_score(*chop, outline, reading, frame);
    if (score < vecchop_min_split_score) continue;
    if (score < vecchop_weak_split_score) {
      classify_outline_chops(outline, reading, frame);
      if (yields_to_rivals(*chop, score, outline, frame)) continue;
    }
    for_cut(*chop, [](CHOP& member) { member.flags.set(ChopFlag::split); });
  }
}

}  // namespace tevk
