/*
 * Tells a plainly coloured area from one whose shades the palette merged, by going back to 24-bit
 * images of the page. has_plain_colour first looks for one exact colour in the original image. If
 * that fails, is_shaded searches the colour image for stripes, once along each axis: every row is
 * cut into stretches, and a StripeCounter follows these downwards in strips of eight columns.
 * Where the images can't tell, the answer is plain.
 */
#include "engine/pdf/parse/box_colours.h"

#include <algorithm>
#include <vector>

#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/outline_node.h"
#include "engine/params/pdf.h"
#include "engine/run/stage.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kColourDepth = 24;

/// A part of the page with its colours before and after they were reduced to a palette. Looked at along the vertical
/// axis it is turned by a quarter.
struct ColourArea {
  const PIXELS& indices;
  const CImage& colours;
  I2BOX box;
  Axis axis = Axis::horizontal;

  int width() const { return extent(box, axis); }
  int height() const { return extent(box, cross_axis(axis)); }
  // Along the vertical axis x runs down the page and y across it: (3, 10) is the pixel at left +
  // 10, top + 3. The search for stripes can thus speak of rows in both directions.
  I2COORD place(int x, int y) const {
    return axis == Axis::horizontal ? I2COORD(box.left + x, box.top + y) : I2COORD(box.left + y, box.top + x);
  }
  int index(int x, int y) const {
    const I2COORD at = place(x, y);
    return *indices.image_data(at.x, at.y);
  }
  uint32_t colour(int x, int y) const {
    const I2COORD at = place(x, y);
    return colours.GetPixel(at.x, at.y);
  }
};

/// What the long runs of pixels of a row say. Eight columns share an answer.
enum class Stretch : uint8_t { mixed, uniform, edge };

/// Runs of one colour, and runs along which the colour changes to the next row.
std::vector<Stretch> stretches_of_row(const ColourArea& area, int y, int index) {
  constexpr int kLeastRun = 31;  // pixels
  std::vector<Stretch> pixels(area.width(), Stretch::mixed);
  int first = 0;
  Stretch run = Stretch::mixed;
  const auto end_run = [&](int x, Stretch next) {
    if (next == run) return;
    // A run of 30 pixels or fewer keeps the answer that all pixels start with, mixed.
    if (x - first >= kLeastRun) std::fill(pixels.begin() + first, pixels.begin() + x, run);
    first = x;
    run = next;
  };
  // A pixel is compared with its right and lower neighbours. The last column therefore stays
  // mixed, and y must not be the last row of the area.
  for (int x = 0; x + 1 < area.width(); ++x) {
    Stretch here = Stretch::mixed;
    if (area.index(x, y) == index) {
      const uint32_t colour = area.colour(x, y), below = area.colour(x, y + 1);
      const bool changes_across = area.colour(x + 1, y) != colour || area.colour(x + 1, y + 1) != below;
      if (!changes_across) here = below != colour ? Stretch::edge : Stretch::uniform;
    }
    end_run(x, here);
  }
  end_run(area.width() - 1, Stretch::mixed);
  return pixels;
}

/// The rows of a shaded area: the colour changes from stripe to stripe, each of them a few rows high.
class StripeCounter {
 public:
  explicit StripeCounter(const ColourArea& area) : shaded_(area.width(), area.height(), 1) {}

  /// `is_edge` and `is_uniform` tell a row of eight columns.
  void scan(int column, int rows, auto is_edge, auto is_uniform) {
    constexpr int kMostRows = 20, kLeastStripes = 4;
    int last_edge = -1, stripes = 0;
    bool is_plain = true;  // since the last edge
    for (int y = 0; y < rows; ++y) {
      if (!is_edge(y)) {
        is_plain = is_plain && is_uniform(y);
        continue;
      }
      // Edges in rows 3, 8, 13, 18 and 23 with uniform rows between them count 0, 1, 2, 3 and 4,
      // so the fifth is the first to mark anything: rows 18 to 23. A gap of 20 rows, or a row
      // between that isn't uniform, starts the count again.
      stripes = last_edge >= 0 && y - last_edge < kMostRows && is_plain ? stripes + 1 : 0;
      if (stripes >= kLeastStripes) shaded_.SetRect(tagRECT{column, last_edge, column + 8, y + 1});
      last_edge = y;
      is_plain = true;
    }
  }
  const CImage& shaded() const { return shaded_; }

 private:
  // Stripes that follow each other share their edge row; marked in an image, it counts once.
  CImage shaded_;
};

bool is_shaded(const ColourArea& area, int index) {
  constexpr int kColumns = 8;
  std::vector<std::vector<Stretch>> rows;
  for (int y = 0; y + 1 < area.height(); ++y) rows.push_back(stretches_of_row(area, y, index));
  StripeCounter counter(area);
  // Columns left over on the right aren't searched: of 100, those from 96 on.
  for (int x = 0; x + kColumns <= area.width(); x += kColumns) {
    const auto is_all = [&rows, x](Stretch stretch) {
      return [&rows, x, stretch](int y) {
        return std::all_of(rows[y].begin() + x, rows[y].begin() + x + kColumns,
                           [=](Stretch s) { return s == stretch; });
      };
    };
    counter.scan(x, static_cast<int>(rows.size()), is_all(Stretch::edge), is_all(Stretch::uniform));
  }
  if (pparse_PDF_displaymaps) {
    const float width = static_cast<float>(area.width()), height = static_cast<float>(area.height());
    if (const auto window = MANWIN::create_window("Color trans", {0, 0, width, height})) {
      CImage shown = counter.shaded();
      window->image(0, 0, PIXELS(&shown));
      window->update();
    }
  }
  int64_t shaded = 0, all = 0;
  for (int y = 0; y < area.height(); ++y) {
    for (int x = 0; x < area.width(); ++x) {
      shaded += counter.shaded().GetPixel(x, y);
      all += area.index(x, y) == index;
    }
  }
  // Marked pixels all have the index, since others make their row mixed. Of 10000 pixels with the
  // index, 5001 must be marked.
  return 2 * shaded > all;
}

}  // namespace

bool has_plain_colour(const PIXELS& image, const POLY_BASE& outline) {
  constexpr int kSmall = 100;  // pixels: too little to be shaded
  const CPage* page = image.get_cpage();
  const CImage* original = page ? page->GetImage(kOriginalImage) : nullptr;
  const auto can_tell = [&image](const CImage* colours) {
    return colours && colours->bits_per_pixel() == kColourDepth && colours->x_size() == image.x_size() &&
           colours->y_size() == image.y_size();
  };
  if (image.bits_per_pixel() != 8 || !image.get_cimage()->palette() || !can_tell(original)) return true;

  const I2BOX& box = outline.box;
  const int index = outline.get_color();
  const uint32_t corner = original->GetPixel(box.left, box.top);
  // Pixels of other indices, such as text in the box, don't count. The rest must match the corner
  // exactly, whatever index the corner has.
  const auto is_uniform = [&] {
    for (int y = box.top; y < box.bottom; ++y) {
      for (int x = box.left; x < box.right; ++x) {
        if (*image.image_data(x, y) == index && original->GetPixel(x, y) != corner) return false;
      }
    }
    return true;
  };
  if (is_uniform()) return true;
  const CImage* colours = page->GetImage(kColourImage);
  // Both sides must be short for this way out: an area of 300 x 40 pixels is still searched.
  if (!can_tell(colours) || (box.width() < kSmall && box.height() < kSmall)) return true;
  return !is_shaded({image, *colours, box, Axis::horizontal}, index) &&
         !is_shaded({image, *colours, box, Axis::vertical}, index);
}

}  // namespace tevk
