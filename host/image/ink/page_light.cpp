#include "host/image/ink/page_light.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <optional>
#include <vector>

#include "host/base/lanes.h"
#include "host/image/bands.h"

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

/// The first lane of each half in all of it.
ByteLanes first_of_halves(ByteLanes lanes) {
  return __builtin_shufflevector(lanes, lanes, 0, 0, 0, 0, 0, 0, 0, 0, 8, 8, 8, 8, 8, 8, 8, 8);
}
/// The least lane of each half comes first in it.
ByteLanes least_of_halves(ByteLanes lanes) {
  for (const int bits : {32, 16, 8}) {
    lanes = least_of(lanes, std::bit_cast<ByteLanes>(std::bit_cast<Halves>(lanes) >> bits));
  }
  return lanes;
}

/// What two cells are measured as, one in each half of the lanes.
struct TwoCells {
  std::array<uint8_t, 2> dark, light, darkest;

  explicit TwoCells(const std::array<ByteLanes, kCell>& rows) {
    constexpr int kPixels = kCell * kCell;
    ByteLanes least = rows[0], most = rows[0];
    Halves sums{}, light_sums{};
    for (const ByteLanes row : rows) {
      least = least_of(least, row);
      most = most_of(most, row);
      sums += half_sums(row);
    }
    const ByteLanes all = first_of_halves(least);
    const auto differences = std::bit_cast<Halves>((least ^ all) | (most ^ all));
    if ((differences[0] | differences[1]) == 0) {
      dark = light = darkest = {all[0], all[8]};
      return;
    }
    const ByteLanes mean = first_of_halves(std::bit_cast<ByteLanes>(sums / kPixels));
    ByteLanes light_pixels{};
    for (const ByteLanes row : rows) {
      const auto is_light = static_cast<ByteLanes>(row >= mean);
      light_pixels -= is_light;
      light_sums += half_sums(row & is_light);
    }
    least = least_of_halves(least);
    const Halves counts = half_sums(light_pixels), dark_sums = sums - light_sums;
    for (int i = 0; i < 2; ++i) {
      const int count = static_cast<int>(counts[i]);
      light[i] = static_cast<uint8_t>(static_cast<int>(light_sums[i]) / count);
      dark[i] = count == kPixels ? light[i] : static_cast<uint8_t>(static_cast<int>(dark_sums[i]) / (kPixels - count));
      darkest[i] = least[8 * i];
    }
  }
};

Cells measure_cells(const CImage& grey) {
  const int columns = (grey.x_size() + kCell - 1) / kCell;
  const int rows = (grey.y_size() + kCell - 1) / kCell;
  Cells cells{{columns, rows}, {columns, rows}, {columns, rows}};
  const std::ptrdiff_t line = grey.bytes_per_line();
  const auto measure_row = [&](int row) {
    const uint8_t* const top = grey.row(std::min(row * kCell, grey.y_size() - kCell));
    for (int column = 0; column < columns; column += 2) {
      const uint8_t* const first = top + std::min(column * kCell, grey.x_size() - kCell);
      const uint8_t* const second = top + std::min((column + 1) * kCell, grey.x_size() - kCell);
      std::array<ByteLanes, kCell> pixels;
      for (int y = 0; y < kCell; ++y) {
        uint64_t left, right;
        std::memcpy(&left, first + y * line, kCell);
        std::memcpy(&right, second + y * line, kCell);
        pixels[y] = std::bit_cast<ByteLanes>(Halves{left, right});
      }
      const TwoCells two(pixels);
      for (int i = 0; i < 2 && column + i < columns; ++i) {
        cells.dark.row(row)[column + i] = two.dark[i];
        cells.light.row(row)[column + i] = two.light[i];
        cells.darkest.row(row)[column + i] = two.darkest[i];
      }
    }
  };
  for_bands_of_cells(rows, kCell, measure_row);
  return cells;
}

constexpr auto lighter = [](uint8_t a, uint8_t b) { return std::max(a, b); };

/// Changes cells by those of another map.
template <class Change>
void change_by(CellValues& cells, const CellValues& others, Change change) {
  // Its relative in std::ranges, which looks for the end of both, does one cell at a time.
  std::transform(cells.values.begin(), cells.values.end(), others.values.begin(), cells.values.begin(), change);
}

/// The mean of each cell and those around it.
CellValues smoothed(const CellValues& map) {
  const int columns = map.columns;
  CellValues result(columns, map.rows);
  std::vector<uint16_t> sums(columns + 2);  // of three rows, with nothing on either side
  for (int y = 0; y < map.rows; ++y) {
    const int first = std::max(y - 1, 0), end = std::min(y + 2, map.rows);
    std::ranges::fill(sums, 0);
    for (int row = first; row < end; ++row) {
      const uint8_t* const values = map.row(row);
      for (int x = 0; x < columns; ++x) sums[x + 1] += values[x];
    }
    const auto sum_at = [before = sums.data()](int x) { return before[x] + before[x + 1] + before[x + 2]; };
    uint8_t* const to = result.row(y);
    // Rounded up, it divides sums of nine bytes exactly.
    const int share = 65536 / (3 * (end - first)) + 1;
    for (int x = 0; x < columns; ++x) to[x] = static_cast<uint8_t>(sum_at(x) * share >> 16);
    for (const int x : {0, columns - 1}) {
      const int beside = std::min(x + 2, columns) - std::max(x - 1, 0);
      to[x] = static_cast<uint8_t>(sum_at(x) / (beside * (end - first)));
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
  explicit Patches(const Cells& cells) : cells_(cells), patch_of_(cells.light.values.size()) {
    for (std::size_t i = 0; i < patch_of_.size(); ++i) patch_of_[i] = cells.is_even(i) ? kPaper : kNone;
    collect();
    if (std::ssize(patches_) > kPaper + 1) vote();
  }

  /// Moves the colour of patches of ink from the paper to the ink, which stays 0 elsewhere.
  void part(CellValues& paper, CellValues& ink) const {
    std::vector<std::optional<uint8_t>> papers(kPaper + 1);  // around patches of ink
    for (std::size_t i = papers.size(); i < patches_.size(); ++i) {
      papers.push_back(patches_[i].is_ink() ? std::optional(patches_[i].paper()) : std::nullopt);
    }
    for (std::size_t i = 0; i < patch_of_.size(); ++i) {
      const std::optional<uint8_t> around = papers[patch_of_[i]];
      if (!around) continue;
      ink.values[i] = std::max<uint8_t>(paper.values[i], 1);
      paper.values[i] = *around;
    }
  }

 private:
  /// Cells with marks, and all patches that are surely paper.
  static constexpr int kNone = 0, kPaper = 1;

  template <class Visit>
  void for_neighbours(int place, Visit visit) const {
    const int columns = cells_.light.columns;
    const int x = place % columns;
    if (x > 0) visit(place - 1);
    if (x + 1 < columns) visit(place + 1);
    if (place >= columns) visit(place - columns);
    if (place + columns < std::ssize(patch_of_)) visit(place + columns);
  }

  /// The patches that may be ink. They have a cell that is darker than marks beside it, or than most paper around.
  void collect() {
    constexpr int kDarker = kLeastGrain / 2 + 1;  // it lies below the middle of the marks
    const CellValues lightest = greatest_around(cells_.light, kPaperReach), beside = greatest_around(cells_.light, 1);
    const std::vector<uint8_t>& light = cells_.light.values;
    for (int i = 0; i < std::ssize(patch_of_); ++i) {
      if (patch_of_[i] != kPaper) continue;
      if (light[i] < beside.values[i] - kDarker || 100 * light[i] < kTint * lightest.values[i]) collect(i, lightest);
    }
  }
  void collect(int start, const CellValues& lightest) {
    const std::vector<uint8_t>& light = cells_.light.values;
    const int number = static_cast<int>(patches_.size());
    Patch patch;
    std::vector<int> open = {start};
    patch_of_[start] = number;
    while (!open.empty()) {
      const int place = open.back();
      open.pop_back();
      ++patch.cells;
      patch.light += light[place];
      patch.lightest_near += lightest.values[place];
      for_neighbours(place, [&](int next) {
        if (patch_of_[next] != kPaper || std::abs(light[next] - light[place]) > kPatchStep) return;
        patch_of_[next] = number;
        open.push_back(next);
      });
    }
    patches_.push_back(patch);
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
  std::vector<Patch> patches_{kPaper + 1};
};

/// Boxes of ink with light letters in them. What lies beside them is measured without them: otherwise small print close
/// to a box would be lost.
class InkBoxes {
 public:
  explicit InkBoxes(const CellValues& patch_ink)
      : is_any_(std::ranges::max(patch_ink.values) != 0),
        borders_(is_any_ ? greatest_around(patch_ink, kStrokeReach) : patch_ink),
        boxes_(is_any_ ? with_gaps_closed(patch_ink, kLetterReach, kLetterReach) : patch_ink) {}

  CellValues least_beside(const CellValues& cells, int reach) const {
    CellValues least = least_around(cells, reach);
    if (!is_any_) return least;
    CellValues outside = cells;
    change_by(outside, borders_, [](uint8_t value, uint8_t border) { return border != 0 ? 255 : value; });
    outside = least_around(outside, reach);
    change_by(outside, boxes_, [](uint8_t value, uint8_t box) { return box != 0 ? 0 : value; });
    change_by(least, outside, lighter);
    return least;
  }

 private:
  static constexpr int kLetterReach = 3;

  bool is_any_;
  CellValues borders_;
  CellValues boxes_;  // with their letters
};

/// That one in five of the cells has whose marks are no fainter than that.
int contrast_of_marks(const CellValues& paper, const CellValues& ink, int faintest) {
  std::array<int, 101> cells{};
  int marked = 0;
  for (std::size_t i = 0; i < paper.values.size(); ++i) {
    const int light = std::max<int>(paper.values[i], 1), difference = 100 * (paper.values[i] - ink.values[i]);
    if (difference >= faintest * light) ++cells[difference / light], ++marked;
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
  change_by(ink, patch_ink, lighter);

  CellValues grain = cells.light;
  change_by(grain, cells.dark, std::minus<int>());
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
