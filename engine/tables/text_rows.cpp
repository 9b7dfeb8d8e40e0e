/*
 * Gathers the pieces in an area into rows and describes each row: its spans of text, and whether
 * it is wide, a typed rule, a formula or noise. Pieces are taken by baseline from top to bottom,
 * so each is compared with the last row only. Rows point to the caller's pieces, which must
 * outlive them and stay where they are.
 */
#include "engine/tables/text_rows.h"

#include <algorithm>
#include <ranges>

#include "host/base/statistics.h"

namespace tevk {
namespace {

bool belongs_to(const TextRow& row, const TextPiece& piece) {
  constexpr int kSpeck = 4;  // pixels that any baseline may be off
  // Pieces come sorted, so the difference is not negative. The row keeps the baseline of its first
  // piece and can't drift downwards.
  if (piece.baseline - row.baseline <= std::max(kSpeck, piece.height / 3)) return true;
  const int common = std::min<int>(row.bottom, piece.box.bottom) - std::max<int>(row.top, piece.box.top);
  // Lower pieces still join when they share more than half of the smaller height: a row at 100 to
  // 120 and a piece at 106 to 122 share 14 of 16.
  return 2 * common > std::min(piece.box.height(), row.bottom - row.top);
}

// Must run once for each row, when it has all its pieces, as it appends spans.
void describe(TextRow& row) {
  constexpr int kShortestRule = 8, kNoise = 2;  // letters
  std::ranges::sort(row.pieces, {}, [](const TextPiece* piece) { return piece->box.left; });
  int letters = 0, rule_signs = 0, marks = 0;
  for (const TextPiece* piece : row.pieces) {
    letters += piece->letters;
    rule_signs += piece->rule_signs;
    marks += piece->marks;
    row.is_formula |= piece->equals_signs > 0;
    const int gap = row.spans.empty() ? 0 : piece->box.left - row.spans.back().right;
    row.is_wide |= gap > piece->wide_gap;
    // With a word gap of 12, pieces at 10 to 50 and 58 to 90 make one span, and one at 110 begins
    // another.
    if (!row.spans.empty() && gap < piece->word_gap) {
      row.spans.back().right = std::max<int>(row.spans.back().right, piece->box.right);
    } else {
      row.spans.push_back({piece->box.left, piece->box.right});
    }
  }
  // Of ten letters one may be misread, of eight none.
  row.is_typed_rule = letters >= kShortestRule && 10 * rule_signs >= 9 * letters;
  // Rules typed with equals signs are no formulas, so this needs the line above.
  row.is_formula &= !row.is_typed_rule;
  row.is_noise = letters <= kNoise && marks == letters;
}

}  // namespace

bool TextRow::has_number() const {
  return std::ranges::any_of(pieces, [](const TextPiece* piece) { return piece->is_number(); });
}

bool TextRow::is_title_beside(const TextRow& row) const {
  constexpr double kLarger = 1.15;
  const auto rise = [](const TextPiece* piece) { return piece->rise(); };
  // The other row must have pieces. Against a rise of 20, one of 24 is a title and one of 22
  // isn't.
  return pieces.size() == 1 &&
         rise(pieces.front()) > kLarger * std::ranges::max(row.pieces | std::views::transform(rise));
}

bool TextRow::crosses(int x, int reach) const {
  return std::ranges::any_of(spans, [=](const TextSpan& s) { return s.left < x - reach && s.right > x + reach; });
}

std::vector<TextRow> text_rows(const std::vector<TextPiece>& pieces, const I2BOX& area) {
  std::vector<const TextPiece*> inside;
  for (const TextPiece& piece : pieces) {
    if (area.contains(piece.box.centre())) inside.push_back(&piece);
  }
  std::ranges::stable_sort(inside, {}, [](const TextPiece* piece) { return piece->baseline; });
  std::vector<TextRow> rows;
  for (const TextPiece* piece : inside) {
    if (rows.empty() || !belongs_to(rows.back(), *piece)) {
      rows.emplace_back();
      rows.back().top = piece->box.top;
      rows.back().bottom = piece->box.bottom;
      rows.back().baseline = piece->baseline;
    }
    TextRow& row = rows.back();
    row.pieces.push_back(piece);
    row.top = std::min<int>(row.top, piece->box.top);
    row.bottom = std::max<int>(row.bottom, piece->box.bottom);
  }
  std::ranges::for_each(rows, describe);
  return rows;
}

std::vector<TextRow> rows_of_words(const std::vector<TextPiece>& pieces, const I2BOX& area) {
  std::vector<TextRow> rows = text_rows(pieces, area);
  std::erase_if(rows, [](const TextRow& row) { return row.is_typed_rule || row.is_noise; });
  return rows;
}

int usual_row_distance(std::span<const TextRow> rows) {
  std::vector<int> distances;
  for (std::size_t i = 1; i < rows.size(); ++i) distances.push_back(rows[i].baseline - rows[i - 1].baseline);
  return distances.empty() ? 0 : ranked_value(distances);
}

}  // namespace tevk
