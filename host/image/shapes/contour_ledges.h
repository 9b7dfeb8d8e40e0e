#pragma once
// What the tracers share. A border is a ring of ledges (its horizontal stretches) joined by vertical sides.
// The tracers find the ledges row by row; they are linked while the rows go by, and a border is walked as soon as it
// is closed. So the work grows with the corners of the borders, not with the pixels, and the memory for ledges with
// what is open at a time.
#include <cstdint>
#include <span>
#include <vector>

#include "host/image/shapes/contour.h"

namespace tevk {

/// The part of a box that lies in the image.
I2BOX clipped_to(const PIXELS& image, const I2BOX& box);

/// A ledge between two rows of pixels, from one column edge to another, both counted from the box's left side.
struct LedgeShape {
  int16_t left;
  int16_t right;
  bool inside_below;  // what the border belongs to lies below the ledge, else above
  bool left_up;       // at its left end the border goes on upwards, else downwards
  bool right_up;
};

class LedgeNet {
 public:
  /// A ledge with both ends downwards. A strand of a border begins here; strands are joined further down.
  struct Top {
    uint32_t strand;
    int16_t x;
    bool inside_below;
  };

  explicit LedgeNet(const I2BOX& box);

  /// Links the ledges above pixel row y and returns the tops among them. Rows come from top to bottom, tops from left
  /// to right. Where one ledge ends a side and another begins one like it, the first comes first.
  std::span<const Top> add_row(int y, std::span<const LedgeShape> row);

  /// Tells where the nearest side on the left of a top runs through the current row: at the column edge x. That is a
  /// left side for a new hole and a right side for new ink. Ink at the left edge of the box has none.
  void set_beside(const Top& top, int x) {
    if (!top.inside_below) {
      contours_[top.strand].enclosing = sides_[2 * x + kWalkedDown].strand;
    } else if (x > 0) {
      contours_[top.strand].enclosing = sides_[2 * x].strand;
    }
  }

  /// All borders, once the row behind the last is added.
  CONTOUR_TREE finish();

 private:
  struct Ledge {
    int16_t to;  // where the walk leaves it; it comes to the next at the same column edge
    int16_t y;
    uint32_t next;
  };
  struct Side {
    uint32_t ledge;  // at its upper end
    uint32_t strand;
  };
  /// A ledge with both ends upwards, where two strands are joined, or a strand's two ends.
  struct Bottom {
    uint32_t ledge;
    uint32_t strands[2];
    int16_t from;  // where the walk comes to it
    bool is_hole;
  };
  static constexpr uint32_t kWalkedDown = 1;

  void provide_ledges(std::size_t count);
  uint32_t first_strand_of_border(uint32_t strand);
  template <bool kHole>
  void walk(const Bottom& last, CONTOUR& contour);

  I2BOX box_;
  std::vector<Ledge> ledges_;  // place 0 is for links that don't apply
  std::vector<uint32_t> free_ledges_;
  // The sides that run through the current row: two for each column edge, the second for sides walked downwards.
  std::vector<Side> sides_;
  std::vector<Top> tops_;
  std::vector<Bottom> bottoms_;
  std::vector<uint32_t> joined_to_;  // for each strand an earlier one of its border, or itself
  std::vector<CONTOUR> contours_;    // of each border at its first strand
  std::vector<uint8_t> steps_;
  std::size_t step_bytes_ = 0;  // used of them
};

}  // namespace tevk
