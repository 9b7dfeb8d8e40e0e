#include "host/image/shapes/print_direction.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <numbers>
#include <utility>

#include "host/base/host_parameters.h"
#include "host/base/statistics.h"
#include "host/image/shapes/runs.h"

namespace tevk {
namespace {

/// What the letters along rows tell.
struct Rows {
  int neighbours = 0;     // letters that closely follow another one of about their size
  int in_line = 0;        // they share an edge, the lower or the upper one
  int on_one_foot = 0;    // they share the lower edge and differ in the upper one, as "n" beside "d"
  int under_one_top = 0;  // the other way round, as "n" beside "p"

  /// How much upright print they look like, in standard deviations.
  double votes() const { return (on_one_foot - under_one_top) / std::sqrt(on_one_foot + under_one_top + 1.0); }
};

Rows look_along_rows(std::vector<tagRECT> letters) {
  std::ranges::sort(letters, {}, &tagRECT::left);
  int rows = 0;
  for (const tagRECT& letter : letters) rows = std::max<int>(rows, letter.bottom);
  std::vector<const tagRECT*> last_on_row(rows);
  Rows found;
  for (const tagRECT& letter : letters) {
    const tagRECT* before = std::exchange(last_on_row[(letter.top + letter.bottom) / 2], &letter);
    std::fill(last_on_row.begin() + letter.top, last_on_row.begin() + letter.bottom, &letter);
    if (!before) continue;
    const auto [lower, higher] = std::minmax({letter.height(), before->height()});
    const int gap = letter.left - before->right;
    const bool is_beside = 4 * gap > -higher && 2 * gap <= higher;  // italic letters reach over their neighbours
    if (!is_beside || 2 * lower <= higher) continue;
    ++found.neighbours;
    const int same = std::max(higher / 12, 1), apart = std::max(higher / 6, 3);
    const int foot = std::abs(letter.bottom - before->bottom), top = std::abs(letter.top - before->top);
    found.in_line += std::min(foot, top) <= same;
    found.on_one_foot += foot <= same && top >= apart;
    found.under_one_top += top <= same && foot >= apart;
  }
  return found;
}

/// How closely letters lie on lines, for lines of any angle.
class LineSearch {
 public:
  explicit LineSearch(std::span<const tagRECT> letters) {
    std::vector<int> sizes;
    for (const tagRECT& letter : letters) {
      const F4COORD centre((letter.left + letter.right) / 2.0F, (letter.top + letter.bottom) / 2.0F);
      centres_.push_back(centre);
      farthest_ = std::max<double>(farthest_, std::hypot(centre.x, centre.y) + 1);  // one for what is rounded
      sizes.push_back(std::max(letter.width(), letter.height()));
    }
    const int usual = ranked_value(std::move(sizes));
    length_ = kLength * usual;
    height_ = kHeight * usual;
  }

  /// How many others lie with each letter on a piece of such a line.
  double closeness(double angle) const {
    const auto place = [this](double at, double step) { return static_cast<int>((at + farthest_) / step); };
    const int rows = place(farthest_, height_) + 1;
    std::vector<int> pieces(rows * (place(farthest_, length_) + 1));
    const double cosine = std::cos(angle), sine = std::sin(angle);
    int neighbours = 0;
    for (const F4COORD centre : centres_) {
      const double along = centre.x * cosine - centre.y * sine, across = centre.x * sine + centre.y * cosine;
      neighbours += pieces[place(along, length_) * rows + place(across, height_)]++;
    }
    return static_cast<double>(neighbours) / std::ssize(centres_);
  }

 private:
  static constexpr double kLength = 20, kHeight = 0.25;  // of a piece, in letters

  std::vector<F4COORD> centres_;
  double farthest_ = 0;
  double length_ = 0, height_ = 0;
};

std::vector<tagRECT> letters_of(std::span<const InkPart> parts) {
  constexpr int kSmallest = 6, kLargest = 200;  // pixels of the longer side
  constexpr int kMostStretched = 4;             // times the shorter one
  std::vector<tagRECT> letters;
  for (const InkPart& part : parts) {
    const auto [shorter, longer] = std::minmax({part.box.width(), part.box.height()});
    if (longer >= kSmallest && longer <= kLargest && longer <= kMostStretched * shorter) letters.push_back(part.box);
  }
  return letters;
}

/// Clockwise, in radians, for their lines to run along rows or columns. 0 where they nearly do, and where there are
/// none.
double tilt_of(std::span<const tagRECT> letters) {
  constexpr double kDegree = std::numbers::pi / 180;
  constexpr double kLeast = 0.8;           // degrees; lines that lie less askew are found as they are
  constexpr int kSlight = 5;               // degrees; farther away lie no letters of the same lines
  constexpr double kNeighbours = 1.5;      // on the line of a letter
  constexpr double kNearlyStraight = 2.5;  // by chance no row or column has so many
  constexpr double kFewNeighbours = 1;     // do where lines lie but slightly askew
  constexpr double kMostOtherwise = 0.7;   // of these, on lines of another angle: dots of a screen lie both ways alike
  const LineSearch lines(letters);
  const auto closeness = [&lines](int degrees) { return lines.closeness(degrees * kDegree); };
  const double along = closeness(0), down = closeness(90), straight = std::max(along, down);
  double most = straight;
  int best = along < down ? 90 : 0;
  const auto look = [&](int degrees) {
    const double found = closeness(degrees);
    if (found <= most) return false;
    most = found;
    best = degrees;
    return true;
  };
  if (straight < kNearlyStraight) {
    for (int degrees = -45; degrees < 135; degrees += 3) look(degrees);
  }
  while (look(best - 1) || look(best + 1)) {
  }
  // The top of a parabola through it and its neighbours.
  const double before = closeness(best - 1), after = closeness(best + 1), bend = 2 * most - before - after;
  const double tilt = std::remainder(bend > 0 ? best + (after - before) / bend / 2 : best, 90);
  if (std::abs(tilt) < kLeast) return 0;
  const bool is_slight = std::abs(tilt) <= kSlight;
  const double otherwise = is_slight ? std::max(closeness(best - kSlight), closeness(best + kSlight))
                                     : std::max(closeness(best + 90), straight);
  const bool are_lines = most >= (is_slight ? kFewNeighbours : kNeighbours) && otherwise <= kMostOtherwise * most;
  return are_lines ? tilt * kDegree : 0;
}

std::vector<tagRECT> mirrored(std::vector<tagRECT> letters) {
  for (tagRECT& box : letters) box = {box.top, box.left, box.bottom, box.right};
  return letters;
}

}  // namespace

PrintDirection print_direction(const CImage& ink) { return print_direction(find_ink_parts(ink)); }

PrintDirection print_direction(std::span<const InkPart> parts) {
  constexpr int kFewestNeighbours = 40;
  constexpr int kSurerSide = 2;  // times as many neighbours down the page as along it: lines run down
  constexpr int kFewestLetters = 12;
  constexpr int kFewestAlongEdge = 5;  // one letter in so many stands on one foot with its neighbour, or under one top
  // Broken or grown letters and figures can look as if they stood the other way up, even with 12. Letters tell then.
  constexpr double kSurelyUpright = 13, kUpsideDown = 4;
  const std::vector<tagRECT> letters = letters_of(parts);
  const Rows along = look_along_rows(letters), down = look_along_rows(mirrored(letters));
  const int count = static_cast<int>(letters.size());
  if (straighten_pages && count >= kFewestLetters) {
    if (const double tilt = tilt_of(letters); tilt != 0) return {0, PrintDoubt::any, tilt};
  }
  if (down.neighbours >= kFewestNeighbours && down.neighbours > kSurerSide * along.neighbours) {
    const bool is_sure = std::abs(down.votes()) >= kSurelyUpright;
    return {down.votes() > 0 ? 1 : 3, is_sure ? PrintDoubt::none : PrintDoubt::upside_down};
  }
  if (along.neighbours < kFewestNeighbours) return {0, PrintDoubt::any};
  if (along.votes() >= kSurelyUpright) return {};
  // Upright letters of broken strokes can look as if they stood on their head. So can words whose letters touch, but
  // few of those share an edge.
  const bool are_letters = kFewestAlongEdge * (along.on_one_foot + along.under_one_top) >= along.neighbours;
  return {along.votes() <= -kUpsideDown && are_letters ? 2 : 0, PrintDoubt::upside_down};
}

bool has_lines_of_print(const CImage& ink) {
  // In foliage and the like half of the specks do so by chance.
  constexpr int kFewestInLine = 6;
  constexpr double kLeastShare = 0.7;
  const auto has_lines = [](const CImage& image) {
    const Rows rows = look_along_rows(find_letters(image));
    return rows.in_line >= kFewestInLine && rows.in_line >= kLeastShare * rows.neighbours;
  };
  if (has_lines(ink)) return true;
  CImage white_as_black = ink;
  white_as_black.InvertRect();
  return has_lines(white_as_black);
}

bool is_negative(const CImage& ink) {
  constexpr std::size_t kFewestLetters = 20;
  if (2 * count_ink(ink) <= int64_t{ink.x_size()} * ink.y_size()) return false;
  // A dark photograph beside black print is none.
  CImage positive = ink;
  positive.InvertRect();
  const std::size_t white_letters = find_letters(positive).size();
  return white_letters >= kFewestLetters && white_letters > 2 * find_letters(ink).size();
}

std::vector<tagRECT> find_letters(const CImage& ink) { return letters_of(find_ink_parts(ink)); }

}  // namespace tevk
