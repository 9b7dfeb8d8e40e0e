// Smooths the edges of outlines that are to be judged by their shape.
#include <cstdlib>

#include "engine/model/outlines/chain_outline.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

constinit DOUBLE_THRESHOLD fewest_dropped(0.0625);  // share of the steps that makes the smoothing worth it
constinit INT_THRESHOLD child_area_divisor(6);      // of the height: larger children stay

constexpr int kFewestSteps = 12;

/// Walks round a chain and leaves out loops round a single pixel and notches of one step.
class NotchSmoother {
 public:
  explicit NotchSmoother(const POLY_STEP& outline)
      : start_(outline.start), codes_(static_cast<std::size_t>(outline.step_count)), end_(codes_.size()) {
    outline.codes_to_array(0, codes_);
    kept_.reserve(codes_.size());
    for (std::size_t i = 0; i < end_; ++i) {
      uint8_t code = codes_[i];
      if (closes_loop(code)) {
        bool crosses_start = kept_.size() < 3;
        drop_loop();
        if (crosses_start) continue;
      } else if (kept_.size() >= 2 && closes_notch(code) && !(i + 1 < end_ && closes_loop_after(code, codes_[i + 1]))) {
        kept_.erase(kept_.end() - 2);  // out, along and back becomes a step along
      } else {
        kept_.push_back(code);
        continue;
      }
      if (++i < end_) kept_.push_back(codes_[i]);
    }
  }

  I2COORD start() const { return start_; }
  const std::vector<uint8_t>& kept() const { return kept_; }

 private:
  /// The code k places back; before the first kept one stand the last of the chain.
  int recent(std::size_t k) const {
    return k < kept_.size() ? kept_[kept_.size() - 1 - k] : codes_[end_ - 1 - (k - kept_.size())];
  }
  static bool all_differ(int a, int b, int c) { return a != b && b != c && a != c; }
  static bool are_opposite(int a, int b) { return (a ^ b) == 2; }
  /// Out, along and back. Where something was removed, two neighbours may undo each other: no notch.
  bool closes_notch(int code) const { return all_differ(recent(1), recent(0), code) && are_opposite(recent(1), code); }
  bool closes_loop(int code) const {
    return closes_notch(code) && (1 << recent(2) | 1 << recent(1) | 1 << recent(0) | 1 << code) == 0xF;
  }
  bool closes_loop_after(int code, int next) const {
    return (1 << recent(1) | 1 << recent(0) | 1 << code | 1 << next) == 0xF;
  }
  /// Takes back the three steps before the one that closes the loop; the start moves back over those that lie before
  /// it.
  void drop_loop() {
    for (int i = 0; i < 3; ++i) {
      if (!kept_.empty()) {
        kept_.pop_back();
      } else {
        start_ -= POLY_STEP::direction_vector(codes_[--end_]);
      }
    }
  }

  I2COORD start_;
  std::vector<uint8_t> codes_;
  std::size_t end_;
  std::vector<uint8_t> kept_;
};

}  // namespace

void POLY_STEP::smooth_notches() {
  if (step_count < kFewestSteps || box.width() <= 1 || box.height() <= 1) return;
  DLIST<POLY_BASE> former = std::move(children);
  NotchSmoother smoothed(*this);
  int steps = step_count;
  int kept = static_cast<int>(smoothed.kept().size());
  if (kept > steps / 2 && static_cast<float>(steps - kept) > dblmuldbl(steps, fewest_dropped)) {
    POLY_BASE* old_parent = parent;
    Flags<NodeFlag> old_flags = flags_;
    uint8_t old_depth = depth;
    set_chain(smoothed.start(), smoothed.kept());
    parent = old_parent;
    flags_ = old_flags;
    set_flag(NodeFlag::centre_tested, false);
    depth = old_depth;
  }
  int smallest = (box.height() - 1 + child_area_divisor) / child_area_divisor;
  while (POLY_BASE* child = former.pop_front()) {
    if (std::abs(child->area_with_holes()) > smallest) {
      children.append_at_end(child);
      box |= child->box;
    } else {
      delete_poly(child);
    }
  }
}

}  // namespace tevk
