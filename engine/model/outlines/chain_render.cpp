// Chains drawn into images.
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/outlines/chain_visits.h"
#include "host/base/lanes.h"
#include "host/image/bit_rows.h"
#include "host/image/image.h"

namespace tevk {
namespace {

constexpr int kWordPixels = 32;

/// The rows of an image. Read from the view once, since a byte written could be one of the view's own.
class Rows {
 public:
  explicit Rows(const PIXELS& image) : first_(image.image_data(0, 0)), pitch_(image.bytes_per_line()) {}
  uint8_t* operator[](int y) const { return first_ + static_cast<std::ptrdiff_t>(y) * pitch_; }

 private:
  uint8_t* first_;
  int pitch_;
};

/// Turns over the pixels of a row from word `first` up to column `end`.
void turn_over(uint8_t* row, int first, int end) {
  const int last = end / kWordPixels;
  for (int i = first; i < last; ++i) set_row_word(row, i, ~row_word(row, i));
  if (const int rest = end % kWordPixels) set_row_word(row, last, row_word(row, last) ^ ~(~0u >> rest));
}

/// Fills a chain and those in it; the page's point (0, 0) lands at `origin`, and x and y grow by `kWay` from there.
template <int kWay>
void fill(const POLY_STEP& outline, int origin_x, int origin_y, const PIXELS& image) {
  const Rows rows(image);
  for_nested_chains(outline, kDeepestNesting, [=, &image](const POLY_STEP& chain) {
    const int left = origin_x + kWay * (kWay > 0 ? chain.box.left : chain.box.right);
    const int top = origin_y + kWay * (kWay > 0 ? chain.box.top : chain.box.bottom);
    if (left < 0 || top < 0 || left + chain.box.width() > image.x_size() || top + chain.box.height() > image.y_size())
      return;
    // Each row is crossed an even number of times: what lies left of the chain would be turned over and back.
    const int first = left / kWordPixels;
    for_vertical_steps(chain, [=](const ChainStep& step) {
      const int row = kWay > 0 ? step.row() : step.row() + 1;
      turn_over(rows[origin_y + kWay * row], first, origin_x + kWay * step.x);
    });
  });
}

/// What the four steps of a code byte add to a place. Places are the numbers of a row and a column in one word.
static_assert(kStepsPerByte == kWideLaneCount);
constexpr int kRow = 1 << 16;
struct ByteEdges {
  std::array<int, kStepsPerByte> edges{};  // of the vertical steps among them
  int count = 0;
  int move = 0;
};
constexpr auto kByteEdges = [] {
  std::array<ByteEdges, 256> table{};
  for (int byte = 0; byte < 256; ++byte) {
    ByteEdges& entry = table[byte];
    for (int shift = 0; shift < 2 * kStepsPerByte; shift += 2) {
      const int code = byte >> shift & 3;
      if (code & 1) entry.edges[entry.count++] = entry.move - (code == NORTH ? kRow : 0);
      entry.move += kStepX[code] + kRow * kStepY[code];
    }
  }
  return table;
}();

}  // namespace

void POLY_STEP::render_xor(int dx, int dy, const PIXELS& image) const {
  const int origin_x = dx - box.left;
  const int origin_y = dy - box.top;
  for_vertical_steps(*this, [=, rows = Rows(image), width = image.x_size()](const ChainStep& step) {
    const int x = origin_x + step.x;
    if (x < width) rows[origin_y + step.row()][x / 8] ^= static_cast<uint8_t>(0x80 >> x % 8);
  });
}

void POLY_STEP::turn_edges(int dx, int dy, std::span<uint32_t> words, int row_words) const {
  constexpr std::size_t kMostFound = 64;
  std::array<int, kMostFound> found;
  for_nested_chains(*this, kDeepestNesting, [&](const POLY_STEP& chain) {
    std::size_t count = 0;
    const auto turn_found = [&] {
      for (std::size_t i = 0; i < count; ++i) {
        const auto place = static_cast<uint32_t>(found[i]);
        words[place / kRow * row_words + place % kRow / kWordPixels] ^= 0x80000000 >> place % kWordPixels;
      }
      count = 0;
    };
    int place = kRow * (dy + chain.start.y - box.top) + dx + chain.start.x - box.left;
    for (const uint8_t byte : std::span(chain.codes(), (chain.step_count + kStepsPerByte - 1) / kStepsPerByte)) {
      const ByteEdges& entry = kByteEdges[byte];
      store_lanes(&found[count], load_lanes(entry.edges.data()) + place);
      count += entry.count;
      place += entry.move;
      if (count > kMostFound - kStepsPerByte) turn_found();
    }
    turn_found();
  });
}

void POLY_STEP::render_filled(int dx, int dy, const PIXELS& image) const {
  fill<1>(*this, dx - box.left, dy - box.top, image);
}

void POLY_STEP::render_filled_rotated(int dx, int dy, const PIXELS& image) const {
  fill<-1>(*this, dx + box.right, dy + box.bottom, image);
}

}  // namespace tevk
