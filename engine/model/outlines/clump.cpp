/*
 * Turns, moves, describes, orders and frees clumps. A turn carries the box and both ends along
 * with the page, puts the ends back in reading order and changes the kind to its twin. It doesn't
 * touch a list that holds the clump, so an order by end_a has to be made anew afterwards.
 */
#include "engine/model/outlines/clump.h"

#include <array>
#include <cstdio>
#include <utility>

#include "host/base/numbers.h"

namespace tevk {
namespace {

/// The kind of the same thing after a quarter turn.
ClumpKind turned_kind(ClumpKind kind) {
  if (kind < ClumpKind::underline) return kind;
  // Odd kinds go up by one and even ones down: row (5) becomes column (6), and the next turn makes
  // it row again.
  return static_cast<ClumpKind>(static_cast<int>(kind) + (clump_is_first_of_pair(kind) ? 1 : -1));
}

}  // namespace

void CLUMP::rotate(Turn turn, I2COORD size) {
  const bool right = turn == Turn::Right;
  box = right ? box.rotate_right(size) : box.rotate_left(size);
  end_a = right ? end_a.rotate_right(size) : end_a.rotate_left(size);
  end_b = right ? end_b.rotate_right(size) : end_b.rotate_left(size);
  // Axes run to the right and downwards.
  if (clump_is_first_of_pair(kind) != right) std::swap(end_a, end_b);
  // Must follow the swap, which needs the kind from before the turn.
  kind = turned_kind(kind);
}

void CLUMP::shift(float dx, float dy) {
  // The box goes back to whole numbers while the ends keep their fractions, so many small shifts
  // can move the two apart.
  box = I2BOX(trunc_plus_half(box.left + dx), trunc_plus_half(box.top + dy), trunc_plus_half(box.right + dx),
              trunc_plus_half(box.bottom + dy));
  end_a += F4COORD(dx, dy);
  end_b += F4COORD(dx, dy);
}

void delete_clump_list(DLIST<CLUMP>& list) {
  while (CLUMP* clump = list.pop_front()) delete clump;
}

std::string clump_debug_text(const CLUMP& clump, I2COORD origin) {
  constexpr float kScale = 8;
  const F4COORD a = clump.end_a * kScale + F4COORD(origin), b = clump.end_b * kScale + F4COORD(origin);
  std::array<char, 256> text;
  std::snprintf(text.data(), text.size(), "Line (%g,%g->%g,%g/%g) dse=%d%d%d, l=%g/%g, min=%g, d=%g, h=%d", a.x, a.y,
                b.x, b.y, clump.thickness * kScale, clump.level, clump.start_done, clump.end_done, clump.length,
                clump.sized_length, clump.text_size, clump.size_step, clump.ink);
  return text.data();
}

void clump_insert_by_key1(CLUMP* clump, DLIST<CLUMP>& list) {
  const auto key = [](const CLUMP& line) { return std::pair(line.end_a.y, line.end_a.x); };
  DLIST_ITERATOR<CLUMP> place(list);
  // Stops at the first key that isn't smaller, or at the list's end.
  for (place.begin(); *place && key(**place) < key(*clump);) place.next();
  place.insert(clump);
}

}  // namespace tevk
