/*
 * Measures a letter's weight and strokes on the runs of ink in its box. LetterRuns fetches one row
 * at a time into a buffer that the next row overwrites, so the functions use up each row before
 * they ask for another. StrokeSamples picks the runs that are likely stems by the character's code
 * and averages them. measure_letter_ink stores its results in the letter, while the other
 * functions return theirs and leave the letter as it was.
 */
#include "engine/fcon/shapes/run_measures.h"

#include <algorithm>
#include <array>
#include <bit>

#include "engine/fcon/shapes/letter_shapes.h"
#include "engine/sisits/shape_measures.h"
#include "host/image/bit_rows.h"
#include "host/image/shapes/runs.h"

namespace tevk {
namespace {

/// The ink of a letter's box, row by row. What lies outside the image is white.
class LetterRuns {
 public:
  LetterRuns(const FCON_LETTER& letter, const CImage& image) : letter_(letter), image_(image) {}

  /// Of a row of the letter, from left to right; they stay until the next call.
  std::span<const PixelRun> row(int y) {
    const int line = letter_.top + y;
    // Rows beyond the image yield no runs and so count as white.
    if (line < 0 || line >= image_.y_size()) return {};
    const int right = std::min(letter_.left + letter_.width, image_.x_size());
    // Runs are cut to the box but keep the image's coordinates, which is why others compare them
    // with `letter.left` and not with 0.
    return std::span(runs_).first(GetRuns(image_.row(line), std::max(letter_.left, 0), right, runs_));
  }

 private:
  const FCON_LETTER& letter_;
  const CImage& image_;
  std::array<PixelRun, 63> runs_;
};

int ink_of(std::span<const PixelRun> runs) {
  int ink = 0;
  for (const PixelRun& run : runs) ink += run.length();
  return ink;
}

int gaps_between(std::span<const PixelRun> runs) {
  // The white left and right of the outer runs isn't counted. Runs from 3 to 7 and from 12 to 15
  // span 12 with 7 of ink, which leaves 5.
  return runs.empty() ? 0 : runs.back().end - runs.front().start - ink_of(runs);
}

/// Runs that cross a stem of the letter, and how wide they are together.
class StrokeSamples {
 public:
  explicit StrokeSamples(const FCON_LETTER& letter)
      : code_(letter.code), limit_(width_limit(letter)), centre_(letter.left + letter.width / 2) {}

  void add_row(std::span<const PixelRun> runs) {
    // A run that reaches the centre belongs to neither side, so rows through a bowl or bar aren't
    // taken for two stems.
    const bool on_both_sides = runs.size() > 1 && runs.front().end < centre_ && runs.back().start > centre_;
    // Comes before the other cases, so that a row of an E gives its left run however many follow.
    if (code_ == 'E' && !runs.empty()) {
      add_stem(runs[0]);
    } else if (runs.size() == 1 && !is_one_of(code_, "axyw")) {
      add_stem(runs[0]);
    } else if (runs.size() == 2 && on_both_sides && !is_one_of(code_, "ew")) {
      // Pairs and triples are added without the width limit; being apart already shows that they
      // are no bar.
      add(runs[0]);
      add(runs[1]);
    } else if (runs.size() == 3 && on_both_sides && is_one_of(code_, "mw")) {
      add(runs[0]);
      add(runs[2]);
      if (code_ == 'm') add(runs[1]);
    }
  }

  /// 0 without any, and for letters whose strokes run aslant.
  int mean() const {
    if (count_ == 0 || is_one_of(code_, "AGKMNSWs")) return 0;
    // Rounds to the nearest, but a little lower for an I: 22 over 4 runs gives 6, for an I 5.
    return (sum_ + count_ / 2 - (code_ == 'I' ? 1 : 0)) / count_;
  }

 private:
  /// What is as wide as this is a bar or a bowl.
  static int width_limit(const FCON_LETTER& letter) {
    // Runs must be narrower than the limit, so the extra 1 lets a stem count that fills the whole
    // box.
    if (is_one_of(letter.code, "ilI")) return letter.width + 1;
    const bool is_sans_serif = letter.style.has(LetterStyle::SansSerif);
    if (is_sans_serif && letter.code == 'j') return letter.width;
    if (!is_sans_serif && is_one_of(letter.code, "ERPkfegbdpqhn38")) return letter.width / 2;
    // A width of 30 gives 20, so runs up to 19 count; for the serif letters above it gives 15.
    return 2 * letter.width / 3;
  }

  void add_stem(const PixelRun& run) {
    if (run.length() < limit_) add(run);
  }
  void add(const PixelRun& run) {
    sum_ += run.length();
    ++count_;
  }

  uint16_t code_;
  int limit_;
  int centre_;
  int sum_ = 0;
  int count_ = 0;
};

int column_gaps(const FCON_LETTER& letter, const CImage& image) {
  const tagRECT box{letter.left, letter.top, letter.left + letter.width, letter.top + letter.height};
  const VertRuns columns(image, box);
  int gaps = 0;
  for (int x = box.left; x < box.right; ++x) gaps += gaps_between(columns.column(x));
  return gaps;
}

/// The height at which a character's left stroke is measured, in eighths from the top; 0 when it has none.
int stroke_height(uint16_t code) {
  constexpr struct {
    int height;
    std::string_view characters;
  } kHeights[] = {{2, "37Pbhu"}, {3, "CV"}, {4, "012DILOQTUZcilnoq"}, {5, "p"}};
  const auto fits = [code](const auto& row) { return is_one_of(code, row.characters); };
  const auto row = std::ranges::find_if(kHeights, fits);
  return row == std::end(kHeights) ? 0 : row->height;
}

}  // namespace

void measure_letter_ink(FCON_LETTER& letter, const CImage& image) {
  LetterRuns runs(letter, image);
  StrokeSamples strokes(letter);
  // Ink is summed over all rows, strokes only from `margin` to `6 * margin`: a height of 35
  // samples rows 5 to 30.
  const int margin = letter.height / 7;  // serifs and bars
  letter.black_pixels = 0;
  for (int y = 0; y < letter.height; ++y) {
    const std::span<const PixelRun> row = runs.row(y);
    letter.black_pixels += ink_of(row);
    if (y >= margin && y <= 6 * margin) strokes.add_row(row);
  }
  letter.stroke_width = strokes.mean();
  letter.ink_percent = percent_of(letter.black_pixels, letter.width * letter.height);
}

InkAndEdge letter_ink_and_edge_count(const FCON_LETTER& letter, const CImage& image) {
  const PIXELS pixels = letter_pixels(letter, image);
  const int words = pixels.bytes_per_line() / 4;
  const auto at = [&](int i, int y) {
    const bool is_inside = i >= 0 && i < words && y >= 0 && y < pixels.y_size();
    // Words outside the box read as paper, which makes ink on its sides edge.
    return is_inside ? row_word(pixels.image_data(0, y), i) : 0;
  };
  InkAndEdge count{};
  for (int y = 0; y < pixels.y_size(); ++y) {
    for (int i = 0; i < words; ++i) {
      const uint32_t ink = at(i, y);
      // Keeps the bits whose left and right neighbours are both ink. The highest bit is the
      // leftmost pixel, so the missing neighbour comes from bit 31 of the next word or bit 0 of
      // the one before.
      const uint32_t beside = (ink << 1 | at(i + 1, y) >> 31) & (ink >> 1 | at(i - 1, y) << 31);
      count.ink += std::popcount(ink);
      // Ink with ink on all four sides is taken out. A solid block of 3 by 3 has 9 ink and 8 edge.
      count.edge += std::popcount(ink & ~(beside & at(i, y - 1) & at(i, y + 1)));
    }
  }
  return count;
}

std::optional<int> letter_stroke_ratio(const FCON_LETTER& letter, const CImage& image, GapDirection direction) {
  LetterRuns runs(letter, image);
  int ink = 0;
  int gaps = 0;
  for (int y = 0; y < letter.height; ++y) {
    const std::span<const PixelRun> row = runs.row(y);
    ink += ink_of(row);
    gaps += gaps_between(row);
  }
  if (ink == 0) return {};
  // Replaces the gaps of the rows; the ink is the same in both directions.
  if (direction == GapDirection::along_columns) gaps = column_gaps(letter, image);
  return gaps * 100 / ink;
}

std::optional<int> letter_line_width(const FCON_LETTER& letter, const CImage& image) {
  constexpr int kLeastHeight = 8;  // pixels
  const int height = stroke_height(letter.code);
  if (height == 0 || letter.height < kLeastHeight) return {};
  LetterRuns runs(letter, image);
  int sum = 0;
  int count = 0;
  // A band of 3/32 of the height to either side of the chosen eighth. For 4 eighths and a height
  // of 32 these are rows 14 to 18.
  for (int y = (4 * height - 3) * letter.height / 32 + 1; y < (4 * height + 3) * letter.height / 32; ++y) {
    const std::span<const PixelRun> row = runs.row(y);
    // Blank rows are left out, so that they don't pull the mean down.
    if (row.empty()) continue;
    sum += row[0].length();
    ++count;
  }
  if (count == 0) return {};
  return sum / count;
}

std::optional<I2COORD> contour_start_point(const FCON_LETTER& letter, const CImage& image) {
  const int right = letter.left + letter.width;
  const int bottom = letter.top + letter.height;
  // The box needs a pixel of image on every side.
  if (letter.left < 1 || letter.top < 1 || right >= image.x_size() || bottom >= image.y_size()) return {};
  LetterRuns runs(letter, image);
  for (const int y : {0, letter.height - 1}) {
    const std::span<const PixelRun> row = runs.row(y);
    // The top row is tried before the bottom one. A row whose ink begins at the box's left side
    // gives no point.
    if (!row.empty() && row[0].start > letter.left) return I2COORD{row[0].start, letter.top + y};
  }
  return {};
}

}  // namespace tevk
