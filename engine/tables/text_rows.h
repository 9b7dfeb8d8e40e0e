#pragma once
#include <span>
#include <vector>

#include "engine/tables/text_pieces.h"

namespace tevk {

/// Text without a gap between columns. Zones may part it at a word space.
struct TextSpan {
  int left;
  int right;
  int width() const { return right - left; }
};

/// Pieces on one baseline, whatever zones they come from.
struct TextRow {
  std::vector<const TextPiece*> pieces;  // from left to right
  std::vector<TextSpan> spans;
  int top = 0;
  int bottom = 0;
  int baseline = 0;
  bool is_wide = false;  // it has a gap that no words have
  bool is_typed_rule = false;
  bool is_noise = false;
  bool is_formula = false;

  bool has_number() const;
  /// Whether it is a line by itself in larger letters than a row beside it.
  bool is_title_beside(const TextRow& row) const;
  /// Whether a piece of text lies across a place, and `reach` pixels beyond.
  bool crosses(int x, int reach) const;
};

/// The rows of what has its middle in an area, from top to bottom. They point to the pieces.
std::vector<TextRow> text_rows(const std::vector<TextPiece>& pieces, const I2BOX& area);
/// The same without rules that were typed, and without specks.
std::vector<TextRow> rows_of_words(const std::vector<TextPiece>& pieces, const I2BOX& area);

/// Between the baselines of neighbours; 0 for fewer than two rows.
int usual_row_distance(std::span<const TextRow> rows);

}  // namespace tevk
