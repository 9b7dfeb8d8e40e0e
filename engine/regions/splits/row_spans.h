#pragma once
// The rows that an outline covers, as spans one below the other without gaps.
#include <vector>

namespace tevk {

/// Covers the rows from top up to, not including, bottom.
struct RowSpan {
  int left;
  int top;
  int right;
  int bottom;
  int height() const { return bottom - top; }
};

class RowSpans {
 public:
  /// Widens the spans between two rows to x. Rows above and below all others are added.
  void widen(int y1, int y2, int x) { add(y1, y2, x, Side::any); }
  /// The same to the right only. False when x lies left of a span: it is dropped with those below it.
  bool widen_right(int y1, int y2, int x) { return add(y1, y2, x, Side::right); }

  std::vector<RowSpan>& all() { return spans_; }

 private:
  enum class Side { any, right };
  bool add(int y1, int y2, int x, Side side);
  void cover(int top, int bottom, int x);
  void cut_at(int y);

  std::vector<RowSpan> spans_;
};

}  // namespace tevk
