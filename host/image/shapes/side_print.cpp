#include "host/image/shapes/side_print.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <utility>

#include "host/image/shapes/ink_parts.h"

namespace tevk {
namespace {

constexpr int kNone = -1;

struct Letter {
  tagRECT box;
  int beside = INT_MAX;  // pixels to the nearest letter on its left or right
  int line = kNone;
};

/// Parts that have the size of letters; a bare stroke on its side is wide and flat.
std::vector<Letter> letters_among(const std::vector<InkPart>& parts) {
  constexpr int kSmallest = 8, kLargest = 150;  // pixels of the longer side
  constexpr int kMostStretched = 9;             // times the shorter one
  std::vector<Letter> letters;
  for (const InkPart& part : parts) {
    const auto [shorter, longer] = std::minmax({part.box.width(), part.box.height()});
    if (longer >= kSmallest && longer <= kLargest && longer <= kMostStretched * shorter) letters.push_back({part.box});
  }
  return letters;
}

void measure_gaps_along_rows(std::vector<Letter>& letters, int rows) {
  std::ranges::sort(letters, {}, [](const Letter& letter) { return letter.box.left; });
  std::vector<Letter*> last_on_row(rows);
  for (Letter& letter : letters) {
    for (int y = letter.box.top; y < letter.box.bottom; ++y) {
      Letter* const before = std::exchange(last_on_row[y], &letter);
      if (!before) continue;
      const int gap = std::max(0, letter.box.left - before->box.right);
      letter.beside = std::min(letter.beside, gap);
      before->beside = std::min(before->beside, gap);
    }
  }
}

/// Letters that follow each other down the page.
class Line {
 public:
  explicit Line(const Letter& letter) : box_(letter.box), letters_{&letter} {}

  /// Whether a letter goes on with it, at most a space below its last one.
  bool takes(const Letter& letter) const {
    const tagRECT& last = letters_.back()->box;
    const int height = std::max(box_.width(), letter.box.width());
    const int gap = letter.box.top - last.bottom;
    const int shared = std::min(box_.right, letter.box.right) - std::max(box_.left, letter.box.left);
    const bool is_next = 4 * gap > -height && 10 * gap <= 8 * height;
    const bool is_on_line = 2 * shared >= letter.box.width();
    const bool is_speck = box_.width() > 3 * letter.box.width() + 4 * letter.box.height();
    return is_next && is_on_line && !is_speck;
  }
  void add(const Letter& letter) {
    const tagRECT& last = letters_.back()->box;
    const int height = std::max(last.width(), letter.box.width()), gap = letter.box.top - last.bottom;
    const int apart = std::min(std::abs(letter.box.left - last.left), std::abs(letter.box.right - last.right));
    close_ += 3 * gap <= height && gap < std::min(letter.beside, letters_.back()->beside);
    in_line_ += apart <= std::max(1, height / 8);
    box_ = {std::min(box_.left, letter.box.left), box_.top, std::max(box_.right, letter.box.right),
            std::max(box_.bottom, letter.box.bottom)};
    letters_.push_back(&letter);
  }

  /// Letters of lines along the page also stand above each other, but closer to those beside them.
  bool is_print() const {
    constexpr int kFewest = 5;
    const int steps = static_cast<int>(letters_.size()) - 1;
    return steps + 1 >= kFewest && 2 * close_ >= steps && 5 * in_line_ >= 3 * steps &&
           box_.height() >= 2 * box_.width();
  }

  SideLine found() const {
    SideLine line{box_, {}};
    for (const Letter* letter : letters_) line.letters.push_back(letter->box);
    return line;
  }

 private:
  tagRECT box_;
  std::vector<const Letter*> letters_;
  int close_ = 0;    // steps from letter to letter that are no space, and shorter than those to the side
  int in_line_ = 0;  // steps between letters that share an edge
};

std::vector<Line> follow_columns(std::vector<Letter>& letters, int columns) {
  std::ranges::sort(letters, {}, [](const Letter& letter) { return letter.box.top; });
  std::vector<int> line_on_column(columns, kNone);
  std::vector<Line> lines;
  for (Letter& letter : letters) {
    const int above = line_on_column[(letter.box.left + letter.box.right) / 2];
    if (above != kNone && lines[above].takes(letter)) {
      letter.line = above;
      lines[above].add(letter);
    } else {
      letter.line = static_cast<int>(lines.size());
      lines.emplace_back(letter);
    }
    std::fill(line_on_column.begin() + letter.box.left, line_on_column.begin() + letter.box.right, letter.line);
  }
  return lines;
}

/// Gives the dots, accents and commas to the nearest line that they stand beside.
void add_marks(std::vector<SideLine>& lines, const std::vector<InkPart>& parts) {
  std::vector<tagRECT> boxes;
  for (const SideLine& line : lines) boxes.push_back(line.box);
  for (const InkPart& part : parts) {
    const tagRECT& mark = part.box;
    int nearest = kNone, least = INT_MAX;
    for (int i = 0; i < std::ssize(boxes); ++i) {
      const tagRECT& box = boxes[i];
      const int reach = box.width() / 2;
      const int apart = std::max({0, box.left - mark.left, mark.right - box.right});
      if (2 * std::max(mark.width(), mark.height()) > box.width() || apart > reach || apart >= least ||
          mark.top < box.top - reach || mark.bottom > box.bottom + reach) {
        continue;
      }
      nearest = i, least = apart;
    }
    if (nearest == kNone) continue;
    tagRECT& box = lines[nearest].box;
    box = {std::min(box.left, mark.left), std::min(box.top, mark.top), std::max(box.right, mark.right),
           std::max(box.bottom, mark.bottom)};
  }
}

}  // namespace

std::vector<SideLine> find_side_lines(const CImage& ink) {
  const std::vector<InkPart> parts = find_ink_parts(ink);
  std::vector<Letter> letters = letters_among(parts);
  measure_gaps_along_rows(letters, ink.y_size());
  std::vector<SideLine> found;
  for (const Line& line : follow_columns(letters, ink.x_size())) {
    if (line.is_print()) found.push_back(line.found());
  }
  if (!found.empty()) add_marks(found, parts);
  return found;
}

}  // namespace tevk
