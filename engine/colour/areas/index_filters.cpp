#include "engine/colour/areas/index_filters.h"

#include <algorithm>
#include <array>

namespace tevk {
namespace {

/// Rows or columns of an image: `lines` of them, each so many pixels long.
struct Lines {
  uint8_t* pixels;
  int lines;
  int length;
  std::ptrdiff_t to_next_line;
  std::ptrdiff_t to_next_pixel;
};

/// Where two lines have the same colour for long enough, the `gap` lines between them get it too.
void bridge_gaps(const Lines& image, int gap, int shortest) {
  for (int line = 0; line + gap + 1 < image.lines; ++line) {
    uint8_t* near = image.pixels + line * image.to_next_line;
    const uint8_t* far = near + (gap + 1) * image.to_next_line;
    for (int start = 0, end = 0; start < image.length; start = end) {
      const uint8_t colour = near[start * image.to_next_pixel];
      const auto is_common = [&](int i) {
        return near[i * image.to_next_pixel] == colour && far[i * image.to_next_pixel] == colour;
      };
      end = start;
      while (end < image.length && is_common(end)) ++end;
      if (end - start >= shortest) {
        for (int between = 1; between <= gap; ++between) {
          uint8_t* pixel = near + between * image.to_next_line + start * image.to_next_pixel;
          for (int i = start; i < end; ++i, pixel += image.to_next_pixel) *pixel = colour;
        }
      }
      end = std::max(end, start + 1);
    }
  }
}

/// The colour of most pixels in a window of 3 x 3, which slides along a row.
class Window {
 public:
  void add_column(const CImage& image, int top, int x) {
    for (int y = top; y < top + 3; ++y) {
      const uint8_t colour = image.row(y)[x];
      if (++counts_[colour] >= kMost) main_ = colour;
    }
  }
  void drop_column(const CImage& image, int top, int x) {
    for (int y = top; y < top + 3; ++y) --counts_[image.row(y)[x]];
  }
  uint8_t main_colour(uint8_t otherwise) const { return counts_[main_] >= kMost ? main_ : otherwise; }

 private:
  static constexpr int kMost = 5;
  std::array<int, 256> counts_{};
  uint8_t main_ = 0;
};

/// Writes what is found for each window `shift` pixels right and down of its top left corner.
void filter_windows(const CImage& from, CImage& to, int shift) {
  for (int y = 0; y + 2 < from.y_size(); ++y) {
    Window window;
    window.add_column(from, y, 0);
    window.add_column(from, y, 1);
    for (int x = 0; x + 2 < from.x_size(); ++x) {
      window.add_column(from, y, x + 2);
      to.row(y + shift)[x + shift] = window.main_colour(from.row(y + 1)[x + 1]);
      window.drop_column(from, y, x);
    }
  }
}

/// What each pixel but the outermost ones becomes, told by where it lies in memory.
template <class Value>
CImage filter_inside(const CImage& image, const Value& value) {
  constexpr int kSmallest = 4;
  CImage result(image.x_size(), image.y_size(), 8, image.x_resolution(), image.y_resolution());
  if (std::min(image.x_size(), image.y_size()) < kSmallest) return result;
  for (int y = 1; y + 1 < image.y_size(); ++y) {
    for (int x = 1; x + 1 < image.x_size(); ++x) result.row(y)[x] = value(image.row(y) + x);
  }
  return result;
}

}  // namespace

void bridge_thin_gaps(CImage& indexed) {
  constexpr int kSmallest = 6;
  const int width = indexed.x_size(), height = indexed.y_size();
  if (width < kSmallest || height < kSmallest) return;
  uint8_t* pixels = indexed.data().data();
  const Lines rows{pixels, height, width, indexed.bytes_per_line(), 1};
  const Lines columns{pixels, width, height, 1, indexed.bytes_per_line()};
  for (const Lines& lines : {rows, columns}) {
    bridge_gaps(lines, 2, 6);
    bridge_gaps(lines, 3, 9);
  }
}

void mode_filter3x3(CImage& indexed) {
  const int width = indexed.x_size(), height = indexed.y_size();
  if (width < 4 || height < 4) return;
  // The first pass moves the image up and left, the second one back.
  CImage moved = indexed;
  filter_windows(indexed, moved, 0);
  indexed = moved;
  filter_windows(moved, indexed, 2);

  for (const auto& [to, from] : {std::pair(0, 2), {1, 2}, {height - 1, height - 3}, {height - 2, height - 3}}) {
    std::copy_n(indexed.row(from) + 1, width - 2, indexed.row(to) + 1);
  }
  for (int y = 0; y < height; ++y) {
    uint8_t* row = indexed.row(y);
    row[0] = row[1] = row[3];
    row[width - 2] = row[width - 1] = row[width - 3];
  }
}

CImage min_filter3x3(const CImage& image) {
  return filter_inside(image, [down = image.bytes_per_line()](const uint8_t* pixel) {
    uint8_t least = *pixel;
    for (const uint8_t* near : {pixel - down, pixel, pixel + down})
      least = std::min({least, near[-1], near[0], near[1]});
    return least;
  });
}

CImage laplace_filter4(const CImage& image) {
  return filter_inside(image, [down = image.bytes_per_line()](const uint8_t* pixel) {
    return static_cast<uint8_t>(std::max(pixel[-down] + pixel[down] + pixel[-1] + pixel[1] - 4 * *pixel, 0));
  });
}

}  // namespace tevk
