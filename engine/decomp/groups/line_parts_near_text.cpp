// Characters that touch or cross a line are cut into pieces that look like the line's own. The pieces beside a
// character go to it or to the line, by how they lie around it.
#include "engine/decomp/groups/line_parts_near_text.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <functional>

#include "engine/decomp/groups/line_part_chains.h"

namespace tevk {
namespace {

constexpr double kMinTextHeight = 0.88;  // mm

// Heights of the character
constexpr double kBelow = 0.3;   // what lies further below it has nothing to do with it
constexpr double kAbove = 0.82;  // nor what ends further above it
constexpr double kNear = 0.1;    // what ends so near to its top or bottom ends there
constexpr double kAtTop = 0.15;
constexpr double kMaxPiece = 0.4;

constexpr int kMaxPieces = 4;  // that a character is cut into by a line beside it

/// Where a line has gaps between its pieces, seen from the character beside it.
enum class GapPlace { above, at_top, at_bottom, below, inside };

struct PieceGap {
  GapPlace place;
  int size = 0;  // 0: there is none
  int count = 0;
  int first = 0;  // the piece below it
  int last = 0;   // the piece above it
};

/// One character beside one line.
class TextBesideLine {
 public:
  TextBesideLine(const LinePart& text, PieceLine& line, int page_height)
      : text_(text.box), height_(text.box.height()), parts_(line.parts), line_(line), page_height_(page_height) {}

  void settle() {
    if (line_.axis == Axis::horizontal) {
      settle_pieces_above();
    } else {
      settle_pieces_beside();
    }
  }

 private:
  const I2BOX& box_at(int i) const { return parts_[i]->box; }
  int last_part() const { return static_cast<int>(parts_.size()) - 1; }

  /// Larger for nearer pieces, and negative for those above or below the character.
  double closeness_of(const LinePart& part) const {
    const int distance = -text_.h_overlap(part.box);
    if (distance < 0) return -height_;
    return distance > 0 ? height_ / distance : height_;
  }

  void give_to_line(LinePart& part) const {
    if (part.state == PartState::line_part) return;
    const double closeness = closeness_of(part);
    if (closeness < 0 || (part.closeness < 0 && closeness > 0)) return;
    part.closeness = closeness;
    part.state = PartState::line_part;
  }

  void give_to_text(LinePart& part) const {
    if (part.state == PartState::none) return;
    const double closeness = closeness_of(part);
    if (part.closeness < 0 && closeness > 0) return;
    if (std::abs(part.closeness) > std::abs(closeness)) return;
    part.closeness = closeness;
    part.state = PartState::none;
  }

  /// Gives all pieces from one upwards to the line, as far as they reach down to the row.
  void give_run_to_line(int from, int row) const {
    for (int i = from; i >= 0; --i) {
      if (box_at(i).top > text_.bottom + kBelow * height_) continue;
      if (box_at(i).bottom < row) return;
      give_to_line(*parts_[i]);
    }
  }

  /// Along a horizontal line: what has the size of a dot or an accent belongs to the character below it.
  void settle_pieces_above() {
    const int from = static_cast<int>(part_from(line_, text_.right + 2, INT_MIN)) - 1;
    int count = 0;
    for (int i = from; i >= 0; --i) {
      const I2BOX& piece = box_at(i);
      if (piece.top > text_.bottom) return;
      if (piece.right < text_.left) continue;
      if (++count == kMaxPieces) {
        for (int k = from; k >= 0 && box_at(k).right >= text_.left - 1; --k) give_to_line(*parts_[k]);
        return;
      }
      const int height = piece.height();
      if (text_.top - piece.bottom <= kBelow * height_ && height > line_.width && height < kMaxPiece * height_ &&
          height > kNear * height_) {
        parts_[i]->state = PartState::none;
      }
    }
  }

  /// From the lowest piece beside the character upwards.
  void settle_pieces_beside() {
    const int row = text_.bottom + static_cast<int>(kBelow * height_);
    const int from = std::min(static_cast<int>(part_from(line_, row, text_.left + 1)), last_part());
    give_long_pieces_to_line(from);
    if (!settle_by_gaps(from)) return;
    settle_loose_pieces_below(settle_loose_pieces_above(from));
  }

  void give_neighbours_to_line(int from) const {
    give_run_to_line(from, text_.top - static_cast<int>(kAbove * height_));
  }

  /// Pieces that reach beyond the character, one by one or all together.
  void give_long_pieces_to_line(int from) const {
    bool reach_below = false, reach_above = false;
    for (int i = from; i > 0; --i) {
      const I2BOX& piece = box_at(i);
      if (piece.top >= text_.bottom + kBelow * height_ + 1) continue;
      if (piece.bottom <= text_.bottom - (1 + kAbove) * height_ - 1) return;
      const double below = static_cast<double>(piece.bottom - text_.bottom) / height_;
      const double above = static_cast<double>(text_.top - piece.top) / height_;
      if ((below >= kNear && above >= kNear) || (piece.bottom >= text_.top && above > kAbove)) {
        give_to_line(*parts_[i]);
      } else if (below > kBelow && piece.top <= text_.bottom) {
        give_run_to_line(from, piece.top - 1);
      } else {
        reach_below |= below >= kNear && piece.top <= text_.bottom;
        reach_above |= above >= kNear && piece.bottom >= text_.top;
        if (reach_below && reach_above) give_neighbours_to_line(from);
      }
    }
  }

  /// Where the gap between a piece and the one below it lies; a negative `next_top` stands for no piece.
  GapPlace place_of_gap(const I2BOX& piece, int next_top) const {
    const bool is_last = next_top < 0;
    if (piece.bottom > text_.bottom + kNear * height_) {
      if (is_last || next_top >= text_.bottom + kBelow * height_) return GapPlace::below;
    } else if (piece.bottom >= text_.bottom - kNear * height_) {
      if (is_last || next_top > piece.bottom) return GapPlace::at_bottom;
    }
    if (piece.bottom < next_top && std::abs(next_top - text_.top) <= kAtTop * height_) return GapPlace::at_top;
    const double far_above = text_.top - kAbove * height_;
    const bool is_above = piece.bottom <= far_above && far_above < next_top && next_top < text_.top - kNear * height_;
    return is_above ? GapPlace::above : GapPlace::inside;
  }

  /// The pieces between two gaps at the character's ends are its own. False: there are so many pieces that all belong
  /// to the line.
  bool settle_by_gaps(int from) const {
    std::array<PieceGap, 5> gaps = {
        {{GapPlace::above}, {GapPlace::at_top}, {GapPlace::at_bottom}, {GapPlace::below}, {GapPlace::inside}}};
    int count = 0, next_top = -1;
    for (int i = from; i >= 0; --i) {
      const I2BOX& piece = box_at(i);
      if (piece.bottom > text_.bottom + kBelow * height_) {
        next_top = piece.top;
        continue;
      }
      ++count;
      enter_gap(gaps, i, next_top);
      if (piece.bottom < text_.top - kAbove * height_) break;
      next_top = piece.top;
    }
    if (count > kMaxPieces) {
      give_neighbours_to_line(from);
      return false;
    }

    const int top = parts_.front()->box.top;
    if (top >= text_.top - kAbove * height_ && top <= text_.top + kNear * height_) {
      PieceGap& gap = gaps[top < text_.top - kNear * height_ ? 0 : 1];
      gap.size = page_height_;
      gap.first = 0;
    }
    std::ranges::stable_sort(gaps, std::greater(), &PieceGap::count);
    PieceGap upper = gaps[0], lower = gaps[1];
    if (upper.place == GapPlace::inside || lower.place == GapPlace::inside || upper.size == 0 || lower.size == 0) {
      give_neighbours_to_line(from);
      return true;
    }
    if (lower.place < upper.place) std::swap(upper, lower);
    const bool are_lines =
        upper.place == GapPlace::above && (lower.place == GapPlace::at_top || lower.place == GapPlace::below);
    for (int i = upper.first; i <= std::min(lower.last, last_part()); ++i) {
      are_lines ? give_to_line(*parts_[i]) : give_to_text(*parts_[i]);
    }
    return true;
  }

  void enter_gap(std::array<PieceGap, 5>& gaps, int part, int next_top) const {
    const GapPlace place = place_of_gap(box_at(part), next_top);
    if (place == GapPlace::inside && next_top < 0) return;
    PieceGap& gap = gaps[static_cast<int>(place)];
    gap.size = next_top < 0 ? page_height_ : next_top - box_at(part).bottom;
    if (place == GapPlace::at_top || place == GapPlace::at_bottom) ++gap.count;
    if (place != GapPlace::below && place != GapPlace::inside) gap.first = part + 1;
    if (place != GapPlace::above && place != GapPlace::inside) gap.last = part;
  }

  bool lies_beside(const I2BOX& piece) const { return -text_.h_overlap(piece) <= kMaxPiece * height_ + 1; }
  /// Where a character is thicker than the line, it may have more pieces than one at either end.
  bool may_have_piece(int count) const { return count == 1 || text_.width() > line_.width; }

  /// Dots and accents beyond the ends of the line. Answers where it stopped.
  int settle_loose_pieces_above(int from) const {
    int count = 0;
    for (int i = from; i >= 0; --i) {
      const I2BOX& piece = box_at(i);
      const bool reaches_in = piece.bottom > text_.top + kMaxPiece * height_;
      if (reaches_in && piece.bottom <= text_.bottom - 0.2 * height_ && piece.top < text_.top - kNear * height_) {
        give_to_line(*parts_[i]);
        continue;
      }
      if (piece.bottom < text_.top - kAbove * height_) return i;
      if (reaches_in || piece.top > text_.top + kNear * height_) continue;
      ++count;
      const bool is_on_line = piece.top >= line_.start && piece.bottom <= line_.end;
      const bool has_size = piece.height() < 0.6 * height_ && piece.height() > kNear * height_;
      const bool is_near = lies_beside(piece) && text_.top - piece.bottom <= 0.58 * height_;
      if (!is_on_line && has_size && is_near && may_have_piece(count)) give_to_text(*parts_[i]);
    }
    return 0;
  }

  /// The same at the character's bottom, from the given piece downwards.
  void settle_loose_pieces_below(int from) const {
    int count = 0;
    for (int i = from; i <= last_part(); ++i) {
      const I2BOX& piece = box_at(i);
      if (piece.bottom > text_.bottom + kBelow * height_) return;
      if (piece.bottom < text_.bottom) continue;
      ++count;
      const bool is_loose = piece.bottom > line_.end && piece.top >= text_.bottom &&
                            piece.height() >= kNear * height_ && lies_beside(piece) && may_have_piece(count);
      if (piece.top < line_.start || is_loose) give_to_text(*parts_[i]);
    }
  }

  const I2BOX& text_;
  int height_;
  const std::vector<LinePart*>& parts_;
  const PieceLine& line_;
  int page_height_;
};

}  // namespace

void settle_line_parts_near_text(LinePartGrid& grid, int dpi, int page_height) {
  const int min_height = std::max(pixels_of_mm(kMinTextHeight, dpi), 1);
  auto settle = [&](LinePart& text, PieceLine& line) {
    if (text.was_attached || text.box.height() < min_height) return;
    if (std::ranges::find(text.settled_lines, &line) != text.settled_lines.end()) return;
    text.settled_lines.push_back(&line);
    TextBesideLine(text, line, page_height).settle();
  };
  for (int column = 0; column < grid.columns; ++column) {
    for (int row = 0; row < grid.rows; ++row) {
      const LinePartGrid::Cell& cell = grid.cell(column, row);
      for (LinePart* group : cell.groups) {
        for (PieceLine* line : cell.lines) settle(*group, *line);
      }
    }
  }
}

}  // namespace tevk
