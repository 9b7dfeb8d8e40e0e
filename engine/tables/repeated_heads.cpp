/*
 * Cuts an area without a grid into one area per table, where its first row of two or more pieces
 * comes again further down. Rows are read from the box with outer entries, so heads beyond the
 * rules are seen too. If nothing repeats, or that first row has a number, the area comes back
 * unchanged.
 */
#include "engine/tables/repeated_heads.h"

#include <algorithm>

#include "engine/tables/outer_entries.h"
#include "engine/tables/text_rows.h"

namespace tevk {
namespace {

bool has_entries(const TextRow& row) { return row.pieces.size() >= 2; }

/// But for letters that were misread.
bool say_same(const TextPiece* a, const TextPiece* b) {
  constexpr std::size_t kLettersPerMistake = 4;
  if (a->text.size() != b->text.size()) return false;
  std::size_t mistakes = 0;
  for (std::size_t i = 0; i < a->text.size(); ++i) mistakes += a->text[i] != b->text[i];
  // 8 letters may have 2 mistakes, 3 letters none.
  return mistakes * kLettersPerMistake <= a->text.size();
}

bool repeats(const TextRow& head, const TextRow& row) { return std::ranges::equal(head.pieces, row.pieces, say_same); }

}  // namespace

std::vector<RuledArea> part_at_heads(const RuledArea& area, const std::vector<TextPiece>& pieces, int letter_height) {
  if (area.is_grid()) return {area};
  const I2BOX whole = with_outer_entries(area, pieces, letter_height).box;
  const std::vector<TextRow> rows = rows_of_words(pieces, whole);
  const auto head = std::ranges::find_if(rows, has_entries);
  if (head == rows.end() || head->has_number()) return {area};

  std::vector<RuledArea> parts;
  for (auto first = head; first != rows.end();) {
    const auto next = std::find_if(first + 1, rows.end(), [&](const TextRow& row) { return repeats(*head, row); });
    if (next == rows.end() && parts.empty()) return {area};
    auto last = next - 1;  // what stands between it and the next heads is their title
    while (!has_entries(*last)) --last;
    RuledArea& part = parts.emplace_back();
    // Keeps with_outer_entries from growing the part into its neighbours.
    part.has_all_rows = true;
    part.box = to_box({whole.left, first->top - letter_height / 4, whole.right, last->bottom + letter_height / 4});
    // Rules count from the row before the heads, so that one drawn above them comes along.
    const int top = first == head ? whole.top : (first - 1)->bottom, bottom = last->bottom + letter_height;
    std::ranges::copy_if(area.rules.levels, std::back_inserter(part.rules.levels),
                         [=](const RuleLine& rule) { return rule.place >= top && rule.place <= bottom; });
    first = next;
  }
  return parts;
}

}  // namespace tevk
