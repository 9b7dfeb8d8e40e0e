#include "host/image/ink/separate_dots.h"

#include <leptonica/allheaders.h>

#include <algorithm>
#include <functional>
#include <new>
#include <utility>
#include <vector>

#include "host/base/statistics.h"
#include "host/image/leptonica.h"
#include "host/image/shapes/ink_parts.h"

namespace tevk {
namespace {

constexpr int kFewestDots = 500;
constexpr int kSmallestDot = 2, kLargestDot = 12;  // pixels

struct Dots {
  int size = 0;                // in pixels; 0 when the page isn't made of dots
  std::vector<tagRECT> boxes;  // from left to right
};

/// Dots of one size, if nearly all of the ink is.
Dots find_dots(const CImage& ink) {
  constexpr double kLeastShare = 0.8;
  constexpr double kLeastInk = 0.3;  // beside rules; specks around other print have less
  const std::vector<InkPart> parts = find_ink_parts(ink);
  if (std::ssize(parts) < kFewestDots) return {};
  std::vector<int> sides;
  for (const InkPart& part : parts) sides.push_back(std::max(part.box.width(), part.box.height()));
  Dots dots;
  dots.size = ranked_value(std::move(sides));
  if (dots.size < kSmallestDot || dots.size > kLargestDot) return {};
  int64_t ink_of_dots = 0, all_ink = 0;
  for (const InkPart& part : parts) {
    all_ink += part.pixels;
    const auto [shorter, longer] = std::minmax({part.box.width(), part.box.height()});
    if (shorter < dots.size - 1 || longer > dots.size + 1) continue;
    dots.boxes.push_back(part.box);
    ink_of_dots += part.pixels;
  }
  if (dots.boxes.size() < kLeastShare * parts.size() || ink_of_dots < kLeastInk * all_ink) return {};
  std::ranges::sort(dots.boxes, {}, &tagRECT::left);
  return dots;
}

/// The commonest white between dots that stand side by side, in pixels; 0 for none.
int usual_gap(const Dots& dots, int rows) {
  const int widest = 2 * dots.size;
  std::vector<int> counts(widest + 1);
  std::vector<int> last_end(rows, -widest - 1);
  for (const tagRECT& dot : dots.boxes) {
    const int gap = dot.left - last_end[(dot.top + dot.bottom) / 2];
    if (gap > 0 && gap <= widest) ++counts[gap];
    std::fill(last_end.begin() + dot.top, last_end.begin() + dot.bottom, dot.right);
  }
  return static_cast<int>(std::ranges::max_element(counts) - counts.begin());
}

/// Within a pixel: screens that lie aslant keep no even distance.
bool has_ink_at(const CImage& ink, int x, int y) {
  for (int j = y - 1; j <= y + 1; ++j) {
    for (int i = x - 1; i <= x + 1; ++i) {
      if (ink.GetPixel(i, j)) return true;
    }
  }
  return false;
}

/// Whether dots at this distance form letters: most follow each other along strokes. On a shaded ground nearly all have
/// others on all sides, and along dotted rules hardly any have others slantwise beside them.
bool are_print(const Dots& dots, int distance, const CImage& ink) {
  constexpr double kLeastBeside = 0.6, kMostInside = 0.25, kLeastSlantwise = 0.2;
  int beside = 0, inside = 0, slantwise = 0;
  for (const tagRECT& box : dots.boxes) {
    const int x = (box.left + box.right) / 2, y = (box.top + box.bottom) / 2;
    const auto has = [&](int right, int down) { return has_ink_at(ink, x + right * distance, y + down * distance); };
    const int neighbours = has(-1, 0) + has(1, 0) + has(0, -1) + has(0, 1);
    beside += neighbours > 0;
    inside += neighbours == 4;
    slantwise += has(-1, -1) || has(1, -1) || has(-1, 1) || has(1, 1);
  }
  const std::size_t count = dots.boxes.size();
  return beside >= kLeastBeside * count && inside <= kMostInside * count && slantwise >= kLeastSlantwise * count;
}

}  // namespace

bool join_separate_dots(CImage& ink) {
  const Dots dots = find_dots(ink);
  if (dots.size == 0) return false;
  const int gap = usual_gap(dots, ink.y_size());
  if (gap == 0 || !are_print(dots, dots.size + gap, ink)) return false;
  // The letterhead of a form stays as it is.
  CImage alone(ink.x_size(), ink.y_size(), 1);
  for (const tagRECT& box : dots.boxes) alone.CopyRect({box.left, box.top}, ink, box);
  const PixPointer grown(pixDilateBrick(nullptr, to_pix(alone).get(), gap + 1, gap + 1));
  if (!grown) throw std::bad_alloc();
  std::ranges::transform(ink.data(), to_image(*grown).data(), ink.data().begin(), std::bit_or());
  return true;
}

}  // namespace tevk
