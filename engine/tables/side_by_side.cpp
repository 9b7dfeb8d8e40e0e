#include "engine/tables/side_by_side.h"

#include <algorithm>
#include <cstdlib>

#include "engine/tables/text_rows.h"

namespace tevk {
namespace {

using Pieces = std::vector<TextPiece>;

/// Several long lines, most of them full.
bool is_paragraph(const Pieces& zone) {
  constexpr int kFewestLines = 4, kFewestLetters = 24;  // in a line, without digits
  const I2BOX box = box_of(zone);
  const std::vector<TextRow> rows = text_rows(zone, box);
  int letters = 0;
  for (const TextPiece& piece : zone) letters += piece.letters - piece.digits;
  const auto full = std::ranges::count_if(
      rows, [&](const TextRow& row) { return !row.is_wide && row.spans.back().right > box.right - box.width() / 8; });
  const int lines = static_cast<int>(rows.size());
  return lines >= kFewestLines && letters >= kFewestLetters * lines && 3 * full >= 2 * lines;
}

/// The rows of some text where there is other text beside it.
struct SharedRows {
  int count = 0;
  int common = 0;  // with a row of the other text at the same height
  int letters = 0;
  int digits = 0;

  SharedRows(const Pieces& text, const Pieces& other) {
    const auto [top, bottom] = std::ranges::minmax(other, {}, &TextPiece::baseline);
    const TextPiece* last = nullptr;
    for (const TextPiece& piece : text) {
      const int near = std::max(3, piece.height / 8);
      const auto is_beside = [&](const TextPiece& p) { return std::abs(p.baseline - piece.baseline) <= near; };
      if (piece.baseline < top.baseline - piece.height || piece.baseline > bottom.baseline + piece.height) continue;
      letters += piece.letters;
      digits += piece.digits;
      if (last && piece.baseline - last->baseline <= near) continue;
      last = &piece;
      ++count;
      common += std::ranges::any_of(other, is_beside);
    }
  }
  bool has_at_most(int letters_in_row) const { return letters <= letters_in_row * count; }
  bool has_numbers() const { return 3 * digits >= letters; }
};

/// Whether rows of numbers or short names go on in each other. Columns of a text share few rows, and lists long ones.
bool are_columns(const Pieces& left, const Pieces& right) {
  constexpr int kLongest = 30, kShort = 16;  // letters in a row
  const SharedRows in_left(left, right), in_right(right, left);
  const SharedRows& fewer = in_left.count <= in_right.count ? in_left : in_right;
  if (fewer.count == 0 || 5 * fewer.common < 3 * fewer.count) return false;
  return in_left.has_at_most(kLongest) && in_right.has_at_most(kLongest) &&
         (in_left.has_at_most(kShort) || in_left.has_numbers() || in_right.has_numbers());
}

/// Whether most rows begin with a name and have entries behind it.
bool has_rows_of_its_own(const Pieces& zone) {
  const std::vector<TextRow> rows = text_rows(zone, box_of(zone));
  const auto named =
      std::ranges::count_if(rows, [](const TextRow& row) { return row.is_wide && !row.pieces.front()->is_number(); });
  return 2 * named > std::ssize(rows);
}

/// Whether a zone lies between two others, beside both, or beside one that it has more in common with than the other.
bool is_between(const I2BOX& zone, const I2BOX& a, const I2BOX& b) {
  if (zone.left < std::min(a.right, b.right) || zone.right > std::max(a.left, b.left)) return false;
  const int beside_a = zone.v_overlap(a), beside_b = zone.v_overlap(b);
  return (beside_a > 0 && beside_b > 0) || std::max(beside_a, beside_b) > a.v_overlap(b);
}

Pieces joined(std::span<const Pieces> zones) {
  Pieces all;
  for (const Pieces& zone : zones) all.insert(all.end(), zone.begin(), zone.end());
  std::ranges::stable_sort(all, {}, &TextPiece::baseline);
  return all;
}

}  // namespace

I2BOX box_of(const std::vector<TextPiece>& pieces) {
  I2BOX box;
  for (const TextPiece& piece : pieces) box |= piece.box;
  return box;
}

std::vector<Pieces> side_by_side(const std::vector<Pieces>& zones) {
  std::vector<I2BOX> boxes;
  std::vector<Pieces> rest;
  for (const Pieces& zone : zones) {
    if (zone.empty()) continue;
    boxes.push_back(box_of(zone));
    if (!is_paragraph(zone)) rest.push_back(joined({&zone, 1}));
  }
  const auto are_neighbours = [&](const Pieces& a, const Pieces& b) {
    const I2BOX box_a = box_of(a), box_b = box_of(b);
    if (box_a.h_overlap(box_b) > 0 || box_a.v_overlap(box_b) <= 0) return false;
    if (has_rows_of_its_own(a) && has_rows_of_its_own(b)) return false;  // lists in two columns of a text
    if (std::ranges::any_of(boxes, [&](const I2BOX& zone) { return is_between(zone, box_a, box_b); })) return false;
    return box_a.left < box_b.left ? are_columns(a, b) : are_columns(b, a);
  };
  std::vector<Pieces> groups;
  while (!rest.empty()) {
    std::vector<Pieces> group{std::move(rest.front())};
    rest.erase(rest.begin());
    for (std::size_t i = 0; i < group.size(); ++i) {
      std::erase_if(rest, [&](Pieces& zone) {
        if (!are_neighbours(group[i], zone)) return false;
        group.push_back(std::move(zone));
        return true;
      });
    }
    groups.push_back(joined(group));
  }
  return groups;
}

}  // namespace tevk
