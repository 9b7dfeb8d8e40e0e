/*
 * Cuts an outline's step codes into open chains and joins chains until they close. A chain is two
 * heap records that are each other's partner: the body carries the steps and chop copies, the end
 * only its place. Callers take records out of their key-ordered lists before connect_segments,
 * which frees both and keeps the surviving pair linked.
 */
#include "engine/model/cuts/outline_segment.h"

#include <algorithm>
#include <utility>

#include "engine/model/cuts/chain_closing.h"
#include "engine/model/cuts/segment_views.h"
#include "engine/model/outlines/chain_outline.h"

namespace tevk {
namespace {

/// Keeps a list ordered by key. Where two are equal, what leads back along the cut goes first.
void insert_by_key(SLIST<OUTLINE_SEGMENT>& list, OUTLINE_SEGMENT* segment) {
  // Needs the partner's key already set. Among equal keys, a record that leads back stops before
  // the others, and one that doesn't goes behind them.
  const bool leads_back = segment->key > segment->partner->key;
  SLIST_ITERATOR<OUTLINE_SEGMENT> at(list);
  at.begin();
  while (*at && ((*at)->key < segment->key || ((*at)->key == segment->key && !leads_back))) at.next();
  at.insert(segment);
}

/// The chops between the first and the last point of a piece.
void copy_inner_chops(POLY_STEP& outline, int first_step, OUTLINE_SEGMENT& body) {
  const int count = static_cast<int>(body.steps.size());
  for (CHOP* chop : outline.chop_list()) {
    // Counted round the outline's start: with 10 steps and a piece of 5 from step 8, a chop at
    // step 1 becomes 3. Step 0 is the cut point, and 5 or more is at or past the other end.
    const int step = (chop->step - first_step + outline.step_count) % outline.step_count;
    if (step == 0 || step >= count) continue;
    CHOP& copy = chop_copy(*new CHOP, *chop);
    copy.step = step;
    body.chops.append_at_end(&copy);
  }
}

}  // namespace

void add_outline_segment_pair(POLY_STEP& outline, const OutlineBreak& from, const OutlineBreak& to,
                              SLIST<OUTLINE_SEGMENT>& bodies, SLIST<OUTLINE_SEGMENT>& ends) {
  const int count = (to.step - from.step + outline.step_count) % outline.step_count;
  if (count == 0) return;
  auto* body = new OUTLINE_SEGMENT;
  auto* end = new OUTLINE_SEGMENT;
  body->is_body = true;
  body->point = from.point;
  body->key = from.key;
  body->partner = end;
  end->point = to.point;
  end->key = to.key;
  end->partner = body;

  body->steps.resize(static_cast<std::size_t>(count));
  // For 5 steps from step 8 of 10, the first call copies 2 codes and the second the other 3;
  // without a wrap the second gets an empty span.
  const int before_start = std::min(count, outline.step_count - from.step);
  const std::span<uint8_t> steps(body->steps);
  outline.codes_to_array(from.step, steps.first(static_cast<std::size_t>(before_start)));
  outline.codes_to_array(0, steps.subspan(static_cast<std::size_t>(before_start)));
  copy_inner_chops(outline, from.step, *body);

  insert_by_key(bodies, body);
  insert_by_key(ends, end);
}

void free_outline_segments(SLIST<OUTLINE_SEGMENT>& segments) {
  while (OUTLINE_SEGMENT* segment = segments.pop_front()) delete segment;
}

std::unique_ptr<POLY_STEP> connect_segments(OUTLINE_SEGMENT* a, OUTLINE_SEGMENT* b) {
  if (!a->is_body) std::swap(a, b);
  const std::unique_ptr<OUTLINE_SEGMENT> body(a);
  const std::unique_ptr<OUTLINE_SEGMENT> end(b);
  if (end->partner == body.get()) {
    std::unique_ptr<POLY_STEP> outline = close_segment(*body);
    if (outline) {
      show_closed_outline(*outline);
    } else {
      detach_outline_chops(body->chops);
    }
    return outline;
  }
  OUTLINE_SEGMENT& joined = *end->partner;
  append_segment(joined, *body);
  // The other chain now runs on to the body's far end, which must point back to it because the old
  // body is freed on return.
  joined.partner = body->partner;
  joined.partner->partner = &joined;
  show_joined_chain(joined);
  return nullptr;
}

void detach_outline_chops(DLIST<CHOP>& chops) {
  constexpr int kMostLinks = 100;
  for (CHOP* chop : chops) {
    if (chop->partner && chop->partner->partner == chop) chop->partner->partner = nullptr;
    if (!chop->next) continue;
    CHOP* last = chop->next;
    int links = 0;
    // Finds the last chop in the ring of next pointers and closes the ring without this one: of A,
    // B, C without A, C leads to B; of A and B, B gets null.
    for (; links < kMostLinks && last->next && last->next != chop; ++links) last = last->next;
    if (links < kMostLinks) last->next = last == chop->next ? nullptr : chop->next;
  }
}

}  // namespace tevk
