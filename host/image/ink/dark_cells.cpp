#include "host/image/ink/dark_cells.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <utility>
#include <vector>

#include "host/image/bit_rows.h"
#include "host/image/morphology.h"
#include "host/image/rotate.h"
#include "host/image/shapes/ink_parts.h"
#include "host/image/shapes/runs.h"

namespace tevk {
namespace {

constexpr int kSolid = 8;  // pixels: thicker than rules, and than strokes of text

/// Whether the page has solid ink in stretches as wide as a word. Most pages have none.
bool has_solid_ink(const CImage& ink) {
  constexpr int kLeastWidth = 6, kFewest = 120;  // squares: a single dark cell has more
  int squares = 0;
  std::vector<uint8_t> common(ink.bytes_per_line());
  for (int top = 0; top + kSolid <= ink.y_size(); top += kSolid) {
    std::copy_n(ink.row(top), common.size(), common.begin());
    for (int y = top + 1; y < top + kSolid; ++y) {
      const uint8_t* row = ink.row(y);
      for (std::size_t i = 0; i < common.size(); ++i) common[i] &= row[i];
    }
    int stretch = 0;
    for (const uint8_t square : common) {
      stretch = square == 0xFF ? stretch + 1 : 0;
      if (stretch >= kLeastWidth) squares += stretch == kLeastWidth ? kLeastWidth : 1;
    }
  }
  return squares >= kFewest;
}

/// Where paper lies in squares that are too large for letters.
CImage bare_paper(CImage ink) {
  ink.InvertRect();
  return middles_of_ink(ink, 2 * kSolid);
}

/// Paper as small as letters, with solid ink above or below. Cells as small have bare paper beside their text.
std::vector<tagRECT> light_letters(const CImage& ink, const CImage& solid) {
  constexpr int kBeside = kSolid / 2;
  const auto has_solid = [&](const tagRECT& box, int y) {
    return y >= 0 && y < ink.y_size() && 2 * count_ink(solid.row(y), box.left, box.right) >= box.width();
  };
  const CImage bare = bare_paper(ink);
  const auto is_bare = [&](const tagRECT& box) {
    for (int y = box.top; y < box.bottom; ++y) {
      if (count_ink(bare.row(y), box.left, box.right) > 0) return true;
    }
    return false;
  };
  std::vector<tagRECT> letters;
  for (const InkPart& part : find_paper_parts(ink)) {
    const tagRECT& box = part.box;
    if (box.height() > ink.y_resolution() / 4 || box.width() > ink.x_resolution()) continue;
    if (!has_solid(box, box.top - kBeside) && !has_solid(box, box.bottom - 1 + kBeside)) continue;
    if (!is_bare(box)) letters.push_back(box);
  }
  return letters;
}

struct Span {
  int from;
  int to;  // one past the last pixel
};

/// A dark area with its letters, in the page's ink.
class DarkArea {
 public:
  DarkArea(CImage& ink, CImage shape, I2COORD place)
      : ink_(ink), shape_(std::move(shape)), columns_(mirrored(rotated(shape_, 1))), place_(place) {}

  bool has_text(const std::vector<I2COORD>& letters) const {
    constexpr int kFewest = 2;
    return std::ranges::count_if(letters, [&](I2COORD letter) {
             return shape_.GetPixel(letter.x - place_.x, letter.y - place_.y) != 0;
           }) >= kFewest;
  }

  /// Whether it is as high as a line of text nearly everywhere. Thick rules close together aren't.
  bool is_high() const {
    constexpr int kLargest = 30;  // pixels
    const CImage high = without_narrow_ink(shape_, std::min(ink_.y_resolution() / 12, kLargest));
    return 2 * count_ink(high) >= count_ink(shape_);
  }

  /// Whether rules end at the area, as those of a grid do at its cells.
  bool is_in_grid() const {
    constexpr std::size_t kFewest = 2;
    return has_straight_sides(kLevel) && has_straight_sides(kUpright) &&
           rule_ends(kLevel).size() + rule_ends(kUpright).size() >= kFewest;
  }

  /// All but its sides, which are rules then.
  void turn_over() {
    constexpr int kRule = 3;  // pixels
    std::vector<Span> rules = rule_ends(kLevel);
    for (int y = kRule; y < shape_.y_size(); ++y) {
      // Below a dark head a dark column goes on.
      const Span above = extent(kLevel, y - 1), row = extent(kLevel, y);
      if (above.to - above.from > row.to - row.from + kLongEnough) rules.push_back({y - kRule, y});
    }
    std::ranges::sort(rules, {}, &Span::from);
    shape_ = middles_of_ink(shape_, 2 * kRule + 1);
    for (int y = 0; y < shape_.y_size(); ++y) {
      merge_rows(ink_.row(place_.y + y), place_.x, shape_.row(y), 0, shape_.x_size(),
                 [](uint8_t& byte, uint8_t bits, uint8_t mask) { byte ^= bits & mask; });
    }
    continue_rules(rules);
  }

 private:
  enum Course { kLevel, kUpright };
  static constexpr int kLongEnough = 20;  // pixels, of a rule

  bool is_ink(Course course, Span along, int across) const {
    const bool is_level = course == kLevel;
    for (int i = along.from; i < along.to; ++i) {
      if (!ink_.GetPixel(place_.x + (is_level ? i : across), place_.y + (is_level ? across : i))) return false;
    }
    return true;
  }
  /// From the first pixel of the area in a row or column to its last one.
  Span extent(Course course, int across) const {
    const CImage& lines = course == kLevel ? shape_ : columns_;
    const uint8_t* line = lines.row(across);
    const int from = find_pixel(line, 0, lines.x_size(), true);
    int to = lines.x_size();
    while (from < to && count_ink(line, (to - 1) / 8 * 8, to) == 0) to = (to - 1) / 8 * 8;
    while (from < to && count_ink(line, to - 1, to) == 0) --to;
    return {from, to};
  }

  /// Whether most rows or columns begin and end where those close to them do. Pictures have other outlines.
  bool has_straight_sides(Course course) const {
    constexpr int kTolerance = 2;  // pixels
    const int count = course == kLevel ? shape_.y_size() : shape_.x_size(), step = std::min(kLongEnough, count / 4);
    int straight = 0;
    for (int i = 0; i + step < count; ++i) {
      const Span line = extent(course, i), next = extent(course, i + step);
      straight += std::max(std::abs(line.from - next.from), std::abs(line.to - next.to)) <= kTolerance;
    }
    return 5 * straight >= 4 * (count - step);
  }

  /// Where thin strokes go on beside the area.
  std::vector<Span> rule_ends(Course course) const {
    constexpr int kBeside = 4;  // pixels
    const auto has_stroke = [&](int across) {
      const auto [from, to] = extent(course, across);
      return from < to && (is_ink(course, {to + kBeside, to + kLongEnough}, across) ||
                           is_ink(course, {from - kLongEnough, from - kBeside}, across));
    };
    std::vector<Span> ends;
    const int count = course == kLevel ? shape_.y_size() : shape_.x_size();
    for (int i = 0; i < count; ++i) {
      if (!has_stroke(i)) continue;
      const int from = i;
      while (i < count && has_stroke(i)) ++i;
      if (i - from <= kSolid) ends.push_back({from, i});
    }
    return ends;
  }

  int count_text(int from, int to) const {
    int pixels = 0;
    for (int y = from; y < to; ++y) {
      const Span row = extent(kLevel, y);
      if (row.from < row.to) pixels += count_ink(ink_.row(place_.y + y), place_.x + row.from, place_.x + row.to);
    }
    return pixels;
  }

  /// Between dark cells rules don't show. They lie where those beside end, between lines of text.
  void continue_rules(const std::vector<Span>& rules) {
    int above = 0;  // where the row above begins
    for (std::size_t i = 0; i < rules.size(); ++i) {
      const auto [from, to] = rules[i];
      const int below = i + 1 < rules.size() ? rules[i + 1].from : shape_.y_size();
      const bool is_clear = count_text(from, to) == 0;
      if (is_clear && count_text(above, from) > 0 && count_text(to, below) > 0) {
        const Span row = extent(kLevel, from);
        ink_.SetRect(tagRECT{place_.x + row.from, place_.y + from, place_.x + row.to, place_.y + to});
      }
      above = to;
    }
  }

  CImage& ink_;
  CImage shape_;
  CImage columns_;  // of the shape as it was found, as rows
  I2COORD place_;   // of the shape on the page
};

/// Solid ink, with the light letters in it.
CImage dark_areas(CImage solid, const std::vector<tagRECT>& letters) {
  constexpr int kBetweenLetters = 12;  // pixels
  set_or_clear_rects(solid, letters, true);
  return without_narrow_paper(solid, kBetweenLetters);
}

/// The middles of those that are as high as text.
std::vector<I2COORD> middles_of_text(const std::vector<tagRECT>& letters, int lowest) {
  std::vector<I2COORD> middles;
  for (const tagRECT& box : letters) {
    if (box.height() >= lowest) middles.emplace_back((box.left + box.right) / 2, (box.top + box.bottom) / 2);
  }
  return middles;
}

std::vector<PartPicture> areas_around(const std::vector<I2COORD>& places, const CImage& areas) {
  CImage marks(areas.x_size(), areas.y_size(), 1);
  for (const auto [x, y] : places) marks.SetRect(tagRECT{x, y, x + 1, y + 1});
  return pictures_of_parts(areas, marks);
}

}  // namespace

void turn_dark_cells(CImage& ink) {
  if (!has_solid_ink(ink)) return;
  CImage solid = without_narrow_ink(ink, kSolid);
  const std::vector<tagRECT> letters = light_letters(ink, solid);
  const std::vector<I2COORD> text = middles_of_text(letters, ink.y_resolution() / 25);
  if (text.empty()) return;
  for (PartPicture& shape : areas_around(text, dark_areas(std::move(solid), letters))) {
    DarkArea area(ink, std::move(shape.ink), shape.place);
    if (area.has_text(text) && area.is_in_grid() && area.is_high()) area.turn_over();
  }
}

void turn_dark_cells(CImage& other_ink, const CImage& ink) {
  CImage turned = other_ink;
  for (std::size_t i = 0; i < turned.data().size(); ++i) turned.data()[i] &= ~ink.data()[i];
  if (has_solid_ink(turned)) turn_dark_cells(other_ink);
}

}  // namespace tevk
