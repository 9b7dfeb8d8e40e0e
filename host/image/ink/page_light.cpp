#include "host/image/ink/page_light.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <functional>

#include "host/base/lanes.h"

namespace tevk {
namespace {

// Distances in cells.
constexpr int kStrokeReach = 1;
constexpr int kEdgeReach = 2;
constexpr int kInkReach = 4;
constexpr int kPaperReach = 12;

/// An even cell holds no more contrast than grain: so much of its light, in percent, and at least so much.
constexpr int kGrainShare = 12;
constexpr int kLeastGrain = 20;
/// Even cells side by side belong to one patch up to this difference.
constexpr int kPatchStep = 8;
/// A patch without any print is taken for ink when it is darker than so much of the lightest around, in percent,
constexpr int kDarkestPaper = 45;
/// or when it is smaller than so many cells and darker than so much of the lightest around.
constexpr int kSmallestPaper = 60;
constexpr int kTint = 80;
/// The rules around a dark table cell make so many times more marks than the light letters in it. In cells of light.
constexpr int kLargestTableCell = 1500, kRulesAround = 5;

/// The dark and the light half of a cell's pixels, and their extreme.
struct Cells {
  CellValues dark, light, darkest;

  bool is_even(std::size_t i) const {
    return light.values[i] - dark.values[i] <= std::max(light.values[i] * kGrainShare / 100, kLeastGrain);
  }
};

/// Of all lanes of up to sixteen vectors.
template <std::size_t kCount>
int sum_of_bytes(const std::array<ByteLanes, kCount>& parts) {
  Lanes pairs{};
  for (const ByteLanes part : parts) pairs += pair_sums(part);
  return small_sum_of(pairs);
}

bool is_all(ByteLanes lanes, uint8_t value) {
  const auto halves = std::bit_cast<std::array<uint64_t, 2>>(lanes ^ value);
  return (halves[0] | halves[1]) == 0;
}

Cells measure_cells(const CImage& grey) {
  constexpr int kPixels = kCell * kCell;
  const int columns = (grey.x_size() + kCell - 1) / kCell;
  const int rows = (grey.y_size() + kCell - 1) / kCell;
  Cells cells{{columns, rows}, {columns, rows}, {columns, rows}};
  std::size_t i = 0;
  for (int row = 0; row < rows; ++row) {
    const int top = std::min(row * kCell, grey.y_size() - kCell);
    for (int column = 0; column < columns; ++column, ++i) {
      const int left = std::min(column * kCell, grey.x_size() - kCell);
      std::array<ByteLanes, kCell * kCell / kByteLaneCount> pixels;
      for (int y = 0; y < kCell; ++y) {
        std::memcpy(reinterpret_cast<uint8_t*>(pixels.data()) + y * kCell, grey.row(top + y) + left, kCell);
      }
      const ByteLanes darkest = least_of(least_of(pixels[0], pixels[1]), least_of(pixels[2], pixels[3]));
      const ByteLanes lightest = most_of(most_of(pixels[0], pixels[1]), most_of(pixels[2], pixels[3]));
      if (const uint8_t all = darkest[0]; is_all(darkest, all) && is_all(lightest, all)) {
        cells.light.values[i] = cells.dark.values[i] = cells.darkest.values[i] = all;
        continue;
      }
      const int sum = sum_of_bytes(pixels);
      const auto mean = static_cast<uint8_t>(sum / kPixels);
      ByteLanes counts{};
      for (ByteLanes& part : pixels) {
        const auto is_lighter = static_cast<ByteLanes>(part >= mean);
        counts -= is_lighter;
        part &= is_lighter;
      }
      const int lighter = sum_of_bytes(pixels), count = sum_of_bytes(std::array{counts});
      cells.light.values[i] = static_cast<uint8_t>(lighter / count);
      cells.dark.values[i] = count < kPixels ? static_cast<uint8_t>((sum - lighter) / (kPixels - count)) : mean;
      cells.darkest.values[i] = least_lane(darkest);
    }
  }
  return cells;
}

constexpr auto lighter = [](uint8_t a, uint8_t b) { return std::max(a, b); };

/// The mean of each cell and those around it.
CellValues smoothed(const CellValues& map) {
  CellValues result(map.columns, map.rows);
  std::vector<uint16_t> sums(map.columns + 2);  // of three rows, with nothing on either side
  for (int y = 0; y < map.rows; ++y) {
    const int first = std::max(y - 1, 0), end = std::min(y + 2, map.rows);
    std::ranges::fill(sums, 0);
    for (int row = first; row < end; ++row) {
      const uint8_t* values = map.row(row);
      for (int x = 0; x < map.columns; ++x) sums[x + 1] += values[x];
    }
    const auto sum_at = [&sums](int x) { return sums[x] + sums[x + 1] + sums[x + 2]; };
    uint8_t* to = result.row(y);
    // Rounded up, it divides sums of nine bytes exactly.
    const int share = 65536 / (3 * (end - first)) + 1;
    for (int x = 0; x < map.columns; ++x) to[x] = static_cast<uint8_t>(sum_at(x) * share >> 16);
    for (const int x : {0, map.columns - 1}) {
      const int columns = std::min(x + 2, map.columns) - std::max(x - 1, 0);
      to[x] = static_cast<uint8_t>(sum_at(x) / (columns * (end - first)));
    }
  }
  return result;
}

/// Even cells of one colour that hang together: bare paper, a tinted box, the inside of a thick stroke.
struct Patch {
  int cells = 0;
  int dark_marks = 0;  // cells beside it with marks that are darker than the patch
  int light_marks = 0;
  // Sums over the cells.
  int64_t light = 0;
  int64_t lightest_near = 0;
  int64_t light_of_marks = 0;

  bool is_ink() const {
    const int64_t share = 100 * light / std::max<int64_t>(lightest_near, 1);
    const bool is_dark = share < kDarkestPaper;
    if (is_dark && cells < kLargestTableCell && kRulesAround * light_marks >= dark_marks) return true;
    if (dark_marks != light_marks) return light_marks > dark_marks;
    return is_dark || (share < kTint && cells < kSmallestPaper);
  }
  uint8_t paper() const {
    return static_cast<uint8_t>(light_marks > 0 ? light_of_marks / light_marks : lightest_near / cells);
  }
};

class Patches {
 public:
  explicit Patches(const Cells& cells) : cells_(cells), patch_of_(cells.light.values.size(), kNone) {
    collect();
    vote();
  }

  /// Moves the colour of patches of ink from the paper to the ink, which stays 0 elsewhere.
  void part(CellValues& paper, CellValues& ink) const {
    for (std::size_t i = 0; i < patch_of_.size(); ++i) {
      if (patch_of_[i] == kNone) continue;
      const Patch& patch = patches_[patch_of_[i]];
      if (!patch.is_ink()) continue;
      ink.values[i] = std::max<uint8_t>(paper.values[i], 1);
      paper.values[i] = patch.paper();
    }
  }

 private:
  static constexpr int kNone = -1;

  template <class Visit>
  void for_neighbours(int place, Visit visit) const {
    const int columns = cells_.light.columns;
    const int x = place % columns;
    if (x > 0) visit(place - 1);
    if (x + 1 < columns) visit(place + 1);
    if (place >= columns) visit(place - columns);
    if (place + columns < std::ssize(patch_of_)) visit(place + columns);
  }

  void collect() {
    const CellValues lightest = greatest_around(cells_.light, kPaperReach);
    std::vector<int> open;
    for (int start = 0; start < std::ssize(patch_of_); ++start) {
      if (patch_of_[start] != kNone || !cells_.is_even(start)) continue;
      Patch patch;
      const int number = static_cast<int>(patches_.size());
      patch_of_[start] = number;
      open.push_back(start);
      while (!open.empty()) {
        const int place = open.back();
        open.pop_back();
        ++patch.cells;
        patch.light += cells_.light.values[place];
        patch.lightest_near += lightest.values[place];
        for_neighbours(place, [&](int next) {
          if (patch_of_[next] != kNone || !cells_.is_even(next)) return;
          if (std::abs(cells_.light.values[next] - cells_.light.values[place]) > kPatchStep) return;
          patch_of_[next] = number;
          open.push_back(next);
        });
      }
      patches_.push_back(patch);
    }
  }

  /// Cells with marks tell whether the patches beside them are their paper or their ink.
  void vote() {
    for (int place = 0; place < std::ssize(patch_of_); ++place) {
      if (patch_of_[place] != kNone) continue;
      const int dark = cells_.dark.values[place];
      const int light = cells_.light.values[place];
      const int middle = (dark + light) / 2;
      int darker = kNone, lighter = kNone;
      for_neighbours(place, [&](int next) {
        if (patch_of_[next] != kNone) (cells_.light.values[next] < middle ? darker : lighter) = patch_of_[next];
      });
      // Between two patches there is no mark but their border.
      if ((darker == kNone) == (lighter == kNone)) continue;
      if (lighter != kNone) {
        ++patches_[lighter].dark_marks;
      } else {
        ++patches_[darker].light_marks;
        patches_[darker].light_of_marks += light;
      }
    }
  }

  const Cells& cells_;
  std::vector<int> patch_of_;
  std::vector<Patch> patches_;
};

/// Boxes of ink with light letters in them. What lies beside them is measured without them: otherwise small print close
/// to a box would be lost.
class InkBoxes {
 public:
  explicit InkBoxes(const CellValues& patch_ink)
      : borders_(greatest_around(patch_ink, kStrokeReach)),
        boxes_(with_gaps_closed(patch_ink, kLetterReach, kLetterReach)),
        is_any_(std::ranges::max(patch_ink.values) != 0) {}

  CellValues least_beside(const CellValues& cells, int reach) const {
    CellValues least = least_around(cells, reach);
    if (!is_any_) return least;
    CellValues outside = cells;
    for (std::size_t i = 0; i < outside.values.size(); ++i)
      if (borders_.values[i] != 0) outside.values[i] = 255;
    outside = least_around(outside, reach);
    for (std::size_t i = 0; i < least.values.size(); ++i)
      if (boxes_.values[i] == 0) least.values[i] = outside.values[i];
    return least;
  }

 private:
  static constexpr int kLetterReach = 3;

  CellValues borders_;
  CellValues boxes_;  // with their letters
  bool is_any_;
};

/// That one in five of the cells has whose marks are no fainter than that.
int contrast_of_marks(const CellValues& paper, const CellValues& ink, int faintest) {
  std::array<int, 101> cells{};
  int marked = 0;
  for (std::size_t i = 0; i < paper.values.size(); ++i) {
    const int contrast = 100 * (paper.values[i] - ink.values[i]) / std::max<int>(paper.values[i], 1);
    if (contrast >= faintest) ++cells[contrast], ++marked;
  }
  int contrast = 100;
  for (int above = cells[contrast]; contrast > 0 && above * 5 < marked;) above += cells[--contrast];
  return contrast;
}

}  // namespace

PageLight measure_light(const CImage& grey) {
  const Cells cells = measure_cells(grey);
  CellValues paper = cells.light;
  CellValues patch_ink(paper.columns, paper.rows);
  Patches(cells).part(paper, patch_ink);
  // First thin strokes give way to the paper around them, then light paper to the tinted box beside it.
  paper = greatest_around(paper, kStrokeReach);
  const InkBoxes boxes(patch_ink);
  paper = boxes.least_beside(paper, kStrokeReach + kEdgeReach);

  CellValues ink = smoothed(boxes.least_beside(cells.darkest, kInkReach));
  // Darker print nearby doesn't turn a patch of ink into paper.
  patch_ink = greatest_around(patch_ink, kStrokeReach);
  std::ranges::transform(ink.values, patch_ink.values, ink.values.begin(), lighter);

  CellValues grain(paper.columns, paper.rows);
  std::ranges::transform(cells.light.values, cells.dark.values, grain.values.begin(), std::minus<int>());
  paper = smoothed(paper);
  const int contrast = contrast_of_marks(paper, ink, kFaintestMark);
  return {std::move(paper), std::move(ink), smoothed(least_around(grain, kInkReach)), cells.darkest, contrast};
}

int depth_of_specks(const PageLight& light) {
  constexpr int kNoise = 3;          // percent; any scanner has it
  constexpr int kDeepest = 4;        // times as deep as the darkest pixels of the evenest tenth of the cells
  constexpr std::size_t kStep = 31;  // cells; a glance is enough
  std::array<int, 101> cells{};
  int seen = 0;
  for (std::size_t i = 0; i < light.paper.values.size(); i += kStep, ++seen) {
    const int paper = light.paper.values[i], below = paper - light.darkest.values[i];
    ++cells[std::max(100 * below / std::max(paper, 1), 0)];
  }
  int even = 0;
  for (int below = cells[0]; 10 * below < seen;) below += cells[++even];
  if (even <= kNoise) return 0;
  // The paler half of the print stays, however rough the paper is.
  const int depth = kDeepest * even;
  return std::min(depth, contrast_of_marks(light.paper, light.ink, std::max(kFaintestMark, depth)) / 2);
}

}  // namespace tevk
