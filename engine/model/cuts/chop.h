#pragma once
// Chops: the places on an outline where touching characters may be cut apart.
#include <algorithm>
#include <cstdint>
#include <string>

#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/base/recycled.h"

namespace tevk {

class POLY_STEP;

constexpr int kNoChopScore = -300000;
/// No cut crosses more strokes; what does runs in a ring.
constexpr int kMostCrossings = 1000;

enum class ChopFlag : uint32_t {
  ends_run = 0x1,  // ends a horizontal run at a turning point
  kept = 0x2,      // belongs to a cut chosen for its cluster, or to a chain
  rejected = 0x4,
  full = 0x8,     // made by a chopper; copies lack it
  chosen = 0x10,  // picked from a run of parallel cuts, or for a merged cluster
  good_cut = 0x20,
  good_chain = 0x40,
  passed_over = 0x80,  // in a run of parallel cuts, but not chosen
  split = 0x100,       // the group is cut here
};

struct ColumnRange {
  int16_t left = 32767;
  int16_t right = -32767;

  void add(const ColumnRange& other) {
    left = std::min(left, other.left);
    right = std::max(right, other.right);
  }
};

/// One end of a straight cut across a stroke; `partner` is the other end. A cut that crosses several strokes is a
/// chain of such pairs, joined by `next`.
class CHOP : public DLIST_PTR, public Recycled<CHOP> {
 public:
  I2COORD point;  // where step `step` of the outline starts
  CHOP* partner = nullptr;
  CHOP* next = nullptr;
  CHOP* copy = nullptr;  // while copying: its copy; on a copy: its source
  POLY_STEP* outline = nullptr;
  int32_t step = 0;
  uint32_t feature = 0;
  int32_t score = kNoChopScore;  // from the class lookup table
  int16_t value = 0;             // merit of the cut, higher is better
  int8_t side = 0;               // the way the outline runs before the chop: +1 down, -1 up
  uint8_t type = 0;              // 0..3, shown as X, M, V, P
  Flags<ChopFlag> flags;

  // What choppers know of their own chops; copies don't take it along.
  ColumnRange columns;       // of the outline up to the next chop of the list
  int32_t place = 0;         // in its list, as last counted
  int32_t cluster = -1;      // neighbouring chops of one side
  int32_t partner_cost = 0;  // lower is better
  int32_t overlap = 0;       // pixels that the outline beside the cut reaches over it
  I2COORD in_vector;         // sum of the steps that lead in
  I2COORD out_vector;        // sum of the steps that lead away
  float turn = 0;            // from the one to the other
};

constexpr bool is_rejected(const CHOP& chop) { return chop.flags.has(ChopFlag::rejected); }

/// A new chop at a step of the outline, which may lie one round too low or too high. Its list is to own it.
CHOP* make_chop(I2COORD point, int side, bool ends_run, POLY_STEP& outline, int step);
/// Makes `to` a copy that still points at the source's partners; the source remembers it.
CHOP& chop_copy(CHOP& to, CHOP& source);
inline void chop_free(CHOP* chop) { delete chop; }
void clear_chop_list(DLIST<CHOP>& list);
using OwnedChops = OwningList<DLIST<CHOP>, clear_chop_list>;

/// Points a at b, and b back at a when that costs less than b's cut so far.
void chop_set_partner(CHOP& a, CHOP* b, int cost);
/// Lets a copy point at copies wherever there are some.
void chop_relink_copies(CHOP& copy);
/// Appends copies of a whole chain, linked among themselves; each `copy` is its source.
void copy_chop_chain(CHOP& first, DLIST<CHOP>& list);

/// Whether both ends of the cut point at each other.
inline bool chop_is_mutual(const CHOP& chop) { return chop.partner && chop.partner->partner == &chop; }
/// The other end of the cut that begins at a chop: its partner, or the last one of its chain. Null when it has none.
CHOP* chop_chain_end(const CHOP& chop);

/// How sound the link to the partner is: 0 mutual ... 4 one-sided; -1 for none.
int chop_partner_kind(const CHOP& chop);
/// Which of two rival cuts is to stay.
bool chop_better(const CHOP& a, const CHOP& b);

/// Orders for `DLIST::sort`.
int compare_chops_by_x(const CHOP* a, const CHOP* b);
int compare_chops_by_step(const CHOP* a, const CHOP* b);
int compare_chops_by_value_desc(const CHOP* a, const CHOP* b);
int compare_chops_by_value_asc(const CHOP* a, const CHOP* b);
int compare_chops_by_side_x(const CHOP* a, const CHOP* b);
int compare_chops_by_outline_step(const CHOP* a, const CHOP* b);

std::string chop_text(const CHOP& chop);
/// Logs every broken link of the chops on an outline and on those inside it.
void check_chops(const POLY_STEP& outline);

}  // namespace tevk
