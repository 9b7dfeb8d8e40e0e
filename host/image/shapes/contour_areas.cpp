#include "host/image/shapes/contour_areas.h"

#include <algorithm>

#include "host/image/image.h"
#include "host/image/shapes/contour_ledges.h"

namespace tevk {
namespace {

/// A row of pixel values with a pixel of the outside on both sides.
class ValueRow {
 public:
  explicit ValueRow(int width) : values_(width + 2, kOutside) {}

  int width() const { return static_cast<int>(values_.size()) - 2; }
  int operator[](int x) const { return values_[x + 1]; }
  void load(const uint8_t* pixels) { std::copy_n(pixels, width(), values_.begin() + 1); }
  void clear() { std::ranges::fill(values_, kOutside); }

  static constexpr int kOutside = -1;

 private:
  std::vector<int> values_;
};

/// Adds the ledges that areas in the row `inside` have towards the row next to it.
void find_ledges(const ValueRow& inside, const ValueRow& outside, bool inside_below, std::vector<LedgeShape>& ledges) {
  for (int x = 0; x < inside.width();) {
    const int left = x++;
    const int value = inside[left];
    if (value == outside[left] || value == ValueRow::kOutside) continue;
    while (inside[x] == value && outside[x] != value) ++x;
    // Where the area goes on beside the ledge, it does so in both rows: the border turns to the other one.
    ledges.push_back({static_cast<int16_t>(left), static_cast<int16_t>(x), inside_below,
                      (inside[left - 1] == value) == inside_below, (inside[x] == value) == inside_below});
  }
}

}  // namespace

CONTOUR_TREE trace_areas(const PIXELS& image, const I2BOX& wanted) {
  const I2BOX box = clipped_to(image, wanted);
  if (box.width() <= 0 || box.height() <= 0) return {};
  LedgeNet net(box);
  ValueRow above(box.width()), below(box.width());
  std::vector<LedgeShape> ledges;
  for (int y = box.top; y <= box.bottom; ++y) {
    if (y < box.bottom) {
      below.load(image.image_data(box.left, y));
    } else {
      below.clear();
    }
    ledges.clear();
    // Sides that end here must be taken up before others begin at the same place.
    find_ledges(above, below, false, ledges);
    find_ledges(below, above, true, ledges);
    for (const LedgeNet::Top& top : net.add_row(y, ledges)) {
      int x = top.x;
      // The area around a new hole goes on beside it; its run there begins with its left side.
      while (!top.inside_below && below[x - 1] == below[top.x - 1]) --x;
      net.set_beside(top, x);
    }
    std::swap(above, below);
  }
  return net.finish();
}

}  // namespace tevk
