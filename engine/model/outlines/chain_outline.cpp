/*
 * Builds closed step chains from loose codes or from a traced contour, then measures, copies and
 * turns them. Building stores the packed codes first, slides a window of five codes round the
 * closed chain and turns the counts into flags and a tag. The signed area must be set before that
 * last step, because it decides the hole flag. The step count selects where codes are stored, so
 * room is allocated before they are written.
 */
#include "engine/model/outlines/chain_outline.h"

#include <cstdlib>
#include <cstring>
#include <utility>

#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/image/shapes/contour.h"

namespace tevk {

/// How a chain runs.
struct POLY_STEP::Figures {
  int straight = 0;
  int slanted = 0;
  int turning = 0;
  int reversals = 0;
};

namespace {

// Share of a chain's windows that are straight, or straight or slanted.
constinit DOUBLE_THRESHOLD straight_share(0.9);
constinit DOUBLE_THRESHOLD slanted_share(0.85);
constinit INT_THRESHOLD many_straight_windows(5000);
constinit INT_THRESHOLD large_child_windows(100);

/// Fewer steps can't go round a pixel.
constexpr std::size_t kFewestSteps = 4;
constexpr int kWindow = 5;

/// What steps add to the figures of a chain, told by the window of codes that ends with each.
struct WindowFigures {
  uint8_t straight = 0;
  uint8_t slanted = 0;
  int8_t turn = 0;        // of the last step against the one before: +1 left, -1 right
  uint8_t reversals = 0;  // steps that go back on the one before
};

/// The last code of the window stands highest.
constexpr WindowFigures figures_of(unsigned window) {
  WindowFigures figures;
  std::array<int, 4> count{};
  for (int i = 0; i < kWindow; ++i) ++count[window >> 2 * i & 3];
  for (int code = 0; code < 4; ++code) {
    // No two directions can both have three of five codes, so a window counts once at most. Three
    // easts with one north and one south are straight; three easts with two norths are slanted.
    if (count[code] < 3 || count[code ^ 2] > 1) continue;
    bool is_straight = count[code ^ 1] <= 1 && count[code ^ 3] <= 1;
    ++(is_straight ? figures.straight : figures.slanted);
  }
  unsigned turn = ((window >> 8) - (window >> 6)) & 3;
  figures.turn = turn == 1 ? 1 : turn == 3 ? -1 : 0;
  figures.reversals = turn == 2;
  return figures;
}

/// Figures of many steps in one word, a byte each. The turning has 2 added for each pair of steps.
struct PackedFigures {
  // A pair adds at most 4 to a byte, when both steps turn left: 1 + 1 + 2. So 63 pairs reach 252,
  // while 64 could carry into the next byte.
  static constexpr int kMostPairs = 63;
  static constexpr int kTurnOffset = 2;

  uint32_t word = 0;

  static constexpr PackedFigures of_pair(const WindowFigures& first, const WindowFigures& second) {
    const int turn = first.turn + second.turn + kTurnOffset;
    return {static_cast<uint32_t>(first.straight + second.straight) |
            static_cast<uint32_t>(first.slanted + second.slanted) << 8 | static_cast<uint32_t>(turn) << 16 |
            static_cast<uint32_t>(first.reversals + second.reversals) << 24};
  }
};

/// By the six codes that end with a pair of steps.
constexpr auto kPairFigures = [] {
  std::array<PackedFigures, 1 << 2 * (kWindow + 1)> table{};
  for (unsigned codes = 0; codes < table.size(); ++codes) {
    table[codes] = PackedFigures::of_pair(figures_of(codes & 0x3FF), figures_of(codes >> 2));
  }
  return table;
}();

/// Drops steps that the next one undoes, also across the start, which may move.
void cancel_reversals(I2COORD& start, std::vector<uint8_t>& codes) {
  std::size_t kept = 0;
  // Works as a stack in the same array: kept never overtakes the reading place, so no unread code
  // is overwritten. East, north, south, west shrinks to nothing.
  for (uint8_t code : codes) {
    if (kept > 0 && code == (codes[kept - 1] ^ 2)) {
      --kept;
    } else {
      codes[kept++] = code;
    }
  }
  std::size_t cut = 0;
  // In east, north, east, south, west, west the last step undoes the first: the start moves one
  // east, and north, east, south, west is left.
  while (cut < kept / 2 && codes[cut] == (codes[kept - 1 - cut] ^ 2)) {
    start += POLY_STEP::direction_vector(codes[cut++]);
  }
  codes.resize(kept - cut);
  codes.erase(codes.begin(), codes.begin() + static_cast<std::ptrdiff_t>(cut));
}

/// Packs codes four to a byte.
template <class CodeAt>
void pack_codes(uint8_t* packed, int count, CodeAt code_at) {
  int i = 0;
  for (; i + 4 <= count; i += 4) {
    *packed++ = static_cast<uint8_t>(code_at(i) | code_at(i + 1) << 2 | code_at(i + 2) << 4 | code_at(i + 3) << 6);
  }
  // The last one to three codes are added by OR, so the final byte must be 0 beforehand, as
  // allocate_codes leaves it.
  for (int shift = 0; i < count; ++i, shift += 2) *packed = static_cast<uint8_t>(*packed | code_at(i) << shift);
}

/// Maps each code of a byte at once.
constexpr std::array<uint8_t, 256> turned_bytes(int by) {
  std::array<uint8_t, 256> table{};
  for (int byte = 0; byte < 256; ++byte) {
    for (int shift = 0; shift < 8; shift += 2) {
      table[byte] |= static_cast<uint8_t>((((byte >> shift) + by) & 3) << shift);
    }
  }
  return table;
}

}  // namespace

POLY_STEP::~POLY_STEP() {
  if (!is_inline()) delete[] far_codes_;
  clear_chop_list(chops_);
}

void POLY_STEP::allocate_codes(int steps) {
  const std::size_t bytes = static_cast<std::size_t>(steps + 3) / 4;
  uint8_t* room = steps > kInlineSteps ? new uint8_t[bytes] : nullptr;
  // Must run before step_count changes, because is_inline tells by the old count whether there is
  // an array to free.
  if (!is_inline()) delete[] far_codes_;
  step_count = steps;
  if (room) {
    room[bytes - 1] = 0;
    far_codes_ = room;
  } else {
    std::memset(inline_codes_, 0, sizeof inline_codes_);
  }
}

void POLY_STEP::init(I2COORD first, const I2BOX& frame, int signed_area, int windows, int steps) {
  reset_node();
  start = first;
  box = frame;
  area = signed_area;
  straight_windows_ = windows;
  allocate_codes(steps);
  std::ranges::fill_n(codes(), (steps + 3) / 4, uint8_t{0});
}

void POLY_STEP::codes_to_array(int first, std::span<uint8_t> out) const {
  for (uint8_t& code : out) code = static_cast<uint8_t>(code_at(first++));
}

void POLY_STEP::pack(std::span<const uint8_t> codes) {
  int count = codes.size() < kFewestSteps ? 0 : static_cast<int>(codes.size());
  allocate_codes(count);
  pack_codes(this->codes(), count, [codes](int i) { return codes[i] & 3; });
}

POLY_STEP::Figures POLY_STEP::measure() const {
  constexpr int kStepsPerByte = 4, kWordBytes = 8;
  Figures sum;
  if (step_count == 0) return sum;
  unsigned before = 0;  // four codes, the last one highest
  // The chain is closed, so its last four steps go before the first one and the windows reach
  // across the start.
  for (int i = std::max(step_count - kStepsPerByte, 0); i < step_count; ++i) before = before >> 2 | code_at(i) << 6;

  const uint8_t* byte = codes();
  const uint8_t* const end = byte + step_count / kStepsPerByte;
  while (byte != end) {
    // Sides of large outlines run straight for long.
    uint64_t next = 0;
    if (end - byte >= kWordBytes) std::memcpy(&next, byte, kWordBytes);
    // Holds when the eight bytes and the four codes before them share one direction. All 32
    // windows are then straight without a turn, and before stays right because the last byte
    // equals it.
    if (end - byte >= kWordBytes && next == (before & 3) * 0x5555555555555555u && before == (next & 0xFF)) {
      sum.straight += kWordBytes * kStepsPerByte;
      byte += kWordBytes;
      continue;
    }
    // Two pairs to a byte make the count even, so a batch ends at 62 pairs, or 31 bytes, before a
    // packed sum can overflow.
    const auto pairs = static_cast<int>(std::min<std::ptrdiff_t>(2 * (end - byte), PackedFigures::kMostPairs - 1));
    uint32_t figures = 0;
    for (const uint8_t* const stop = byte + pairs / 2; byte != stop; ++byte) {
      const unsigned codes = *byte;
      // The index joins the four codes before with the byte's first two; the next lookup joins the
      // last two before with all four of the byte.
      figures += kPairFigures[before | (codes & 0xF) << 8].word;
      figures += kPairFigures[before >> 4 | codes << 4].word;
      before = codes;
    }
    sum.straight += figures & 0xFF;
    sum.slanted += figures >> 8 & 0xFF;
    sum.turning += static_cast<int>(figures >> 16 & 0xFF) - PackedFigures::kTurnOffset * pairs;
    sum.reversals += figures >> 24;
  }
  for (int i = step_count / kStepsPerByte * kStepsPerByte; i < step_count; ++i) {
    const WindowFigures figures = figures_of(before | code_at(i) << 8);
    before = before >> 2 | code_at(i) << 6;
    sum.straight += figures.straight;
    sum.slanted += figures.slanted;
    sum.turning += figures.turn;
    sum.reversals += figures.reversals;
  }
  return sum;
}

void POLY_STEP::take_figures(const Figures& figures) {
  straight_windows_ = figures.straight;
  set_flag(NodeFlag::hole, area < 0);
  set_flag(NodeFlag::odd_turning, std::abs(figures.turning) != 4);
  auto more_than = [this](int windows, double share) {
    return static_cast<float>(windows) > dblmuldbl(step_count, share);
  };
  // At the shares given above, 100 steps with 86 straight and no slanted windows miss 2 but get 1,
  // as the second test counts both kinds.
  set_tag(more_than(figures.straight, straight_share)                    ? 2
          : more_than(figures.straight + figures.slanted, slanted_share) ? 1
                                                                         : 0);
}

int POLY_STEP::set_chain(I2COORD first, std::span<const uint8_t> codes) {
  reset_node();
  start = first;
  pack(codes);
  Figures figures = measure();
  // A chain too short to be packed measures no reversals, so in here codes.size() equals
  // step_count. Cancelling changes the windows, which is why the figures are taken again.
  if (figures.reversals > 0) {
    std::vector<uint8_t> kept(codes.size());
    codes_to_array(0, kept);
    cancel_reversals(start, kept);
    pack(kept);
    figures = measure();
  }
  I2BOX frame(start, start);
  int64_t sum = 0;
  for (ChainStep step : steps()) {
    frame |= I2COORD(step.x, step.y);
    // Horizontal steps alone give the signed area. With y growing downwards, east, north, west,
    // south from (0, 0) sums to 1; the same square walked the other way gives -1, a hole.
    sum += step.dx() * step.y;
  }
  box = frame;
  area = static_cast<int32_t>(sum);
  take_figures(figures);
  return step_count;
}

int POLY_STEP::set_from_contour(const CONTOUR& contour, std::span<const uint8_t> steps) {
  reset_node();
  start = contour.start;
  box = contour.box;
  area = contour.is_hole ? -contour.area : contour.area;
  allocate_codes(static_cast<int>(contour.step_count));
  set_packed_codes(steps);
  Figures figures = measure();
  take_figures(figures);
  // Comes after take_figures, which would overwrite the tag. So many straight windows decide it
  // whatever their share.
  if (figures.straight > many_straight_windows) set_tag(2);
  return step_count;
}

void POLY_STEP::copy_outline(const POLY_STEP& source) {
  parent = source.parent;
  depth = source.depth;
  flags_ = source.flags_;
  color_ = source.color_;
  start = source.start;
  box = source.box;
  area = source.area;
  straight_windows_ = source.straight_windows_;
  allocate_codes(source.step_count);
  set_packed_codes(source.packed_codes());
  for (CHOP* chop : source.chops_) {
    CHOP& copy = chop_copy(*new CHOP, *chop);
    copy.outline = this;
    chops_.append_at_end(&copy);
  }
}

POLY_BASE* POLY_STEP::duplicate() const {
  POLY_STEP* copy = new POLY_STEP;
  copy->copy_outline(*this);
  return copy;
}

POLY_STEP& POLY_STEP::copy_from(const POLY_STEP& source) {
  // The source must not be this outline or one of its descendants, since these go before it is
  // read.
  delete_poly_list(children);
  copy_outline(source);
  // Chains whose children are still to be copied, each with its copy. The list replaces recursion,
  // so deep nesting doesn't use up the call stack.
  std::vector<std::pair<const POLY_BASE*, POLY_BASE*>> open;
  auto copy_children = [&open](const POLY_BASE& from, POLY_BASE& to) {
    for (const POLY_BASE* child : from.children) {
      POLY_BASE* copy = child->duplicate();
      if (!copy) continue;
      copy->parent = &to;
      to.children.append_at_end(copy);
      if (child->kind == POLYT_STEP && !child->children.empty()) open.emplace_back(child, copy);
    }
  };
  copy_children(source, *this);
  while (!open.empty()) {
    auto [from, to] = open.back();
    open.pop_back();
    copy_children(*from, *to);
  }
  if (!parent || parent->kind == POLYT_REGN) relink_chop_copies();
  return *this;
}

void POLY_STEP::rotate(Turn turn, I2COORD extent, bool with_children) {
  static constexpr auto kTurnedRight = turned_bytes(3);
  static constexpr auto kTurnedLeft = turned_bytes(1);
  rotate_frame(turn, extent);
  const auto& table = turn == Turn::Right ? kTurnedRight : kTurnedLeft;
  for (uint8_t& byte : std::span(codes(), packed_codes().size())) byte = table[byte];
  // The table also turns the unused zero codes of the last byte, to 3 or 1, so they are cleared
  // again.
  clear_unused_codes();
  if (with_children) rotate_children(turn, extent);
}

float POLY_STEP::corner_score() const {
  int sum = 0;
  std::size_t count = 0;
  for (const POLY_BASE* node : children) {
    const POLY_STEP* child = as_chain(node);
    // At a limit of 100, an outline of 400 windows with children of 200, 200 and 80 skips the last
    // and scores 400 + 400 / sqrt(2), about 683.
    if (!child || child->straight_windows_ <= large_child_windows) continue;
    sum += child->straight_windows_;
    ++count;
  }
  return static_cast<float>(straight_windows_) + divided_by_root(sum, count);
}

}  // namespace tevk
