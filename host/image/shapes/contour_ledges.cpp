#include "host/image/shapes/contour_ledges.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "host/image/image.h"

namespace tevk {
namespace {

// A step's code in every place of a word.
constexpr uint64_t kRight = 0;
constexpr uint64_t kUp = 0x5555555555555555;
constexpr uint64_t kLeft = 0xAAAAAAAAAAAAAAAA;
constexpr uint64_t kDown = 0xFFFFFFFFFFFFFFFF;

/// Equal steps in a row.
struct Stretch {
  uint64_t code;
  uint32_t length;
};

constexpr Stretch horizontal(int by) { return {by < 0 ? kLeft : kRight, static_cast<uint32_t>(std::abs(by))}; }
constexpr Stretch vertical(int by) { return {by < 0 ? kUp : kDown, static_cast<uint32_t>(std::abs(by))}; }

/// Packs the steps of one contour, from a byte of the buffer on.
class StepWriter {
 public:
  static constexpr std::size_t kGrowth = 1 << 12;

  StepWriter(std::vector<uint8_t>& buffer, std::size_t begin) : buffer_(buffer) { move_to(begin); }

  void put(Stretch a, Stretch b) {
    if (a.length + b.length <= kMostAtOnce) {
      put_bits(bits_of(a) | bits_of(b) << 2 * a.length, 2 * (a.length + b.length));
    } else {
      put_long(a);
      put_long(b);
    }
  }
  /// The first byte behind them.
  std::size_t end() const { return out_ - buffer_.data() + (bit_count_ + 7) / 8; }

 private:
  static constexpr uint32_t kMostAtOnce = 28;

  static uint64_t bits_of(Stretch s) { return s.code & ((uint64_t{1} << 2 * s.length) - 1); }
  void put_long(Stretch s) {
    for (; s.length > kMostAtOnce; s.length -= kMostAtOnce) put_bits(bits_of({s.code, kMostAtOnce}), 2 * kMostAtOnce);
    put_bits(bits_of(s), 2 * s.length);
  }
  void put_bits(uint64_t bits, uint32_t count) {
    if (out_ > last_) move_to(out_ - buffer_.data());
    bits_ |= bits << bit_count_;
    std::memcpy(out_, &bits_, sizeof bits_);
    bit_count_ += count;
    out_ += bit_count_ / 8;
    bits_ >>= bit_count_ / 8 * 8;
    bit_count_ %= 8;
  }
  void move_to(std::size_t place) {
    if (place + sizeof bits_ > buffer_.size()) buffer_.resize(buffer_.size() + kGrowth);
    out_ = buffer_.data() + place;
    last_ = buffer_.data() + buffer_.size() - sizeof bits_;
  }

  std::vector<uint8_t>& buffer_;
  uint8_t* out_;
  uint8_t* last_;      // where a whole word can still be written
  uint64_t bits_ = 0;  // of the byte begun
  uint32_t bit_count_ = 0;
};

}  // namespace

I2BOX clipped_to(const PIXELS& image, const I2BOX& box) {
  return {std::max<int>(box.left, 0), std::max<int>(box.top, 0), std::min<int>(box.right, image.x_size()),
          std::min<int>(box.bottom, image.y_size())};
}

LedgeNet::LedgeNet(const I2BOX& box)
    : box_(box), ledges_(1), sides_(2 * (box.width() + 1)), tops_(box.width() + 1), bottoms_(box.width() + 1) {}

void LedgeNet::provide_ledges(std::size_t count) {
  if (free_ledges_.size() >= count) return;
  const std::size_t first = ledges_.size();
  ledges_.resize(2 * first + count);
  for (std::size_t i = ledges_.size(); i-- > first;) free_ledges_.push_back(static_cast<uint32_t>(i));
}

// Nothing foretells which way a border turns, so there is no branch in the loop: links that don't apply are written to
// ledge 0, and a ledge that is no top or bottom is written over by the next.
std::span<const LedgeNet::Top> LedgeNet::add_row(int y, std::span<const LedgeShape> row) {
  provide_ledges(row.size());
  const uint32_t* free = free_ledges_.data() + free_ledges_.size();
  Ledge* ledges = ledges_.data();
  Side* sides = sides_.data();
  Top* top = tops_.data();
  Bottom* bottom = bottoms_.data();
  auto new_strand = static_cast<uint32_t>(joined_to_.size());

  for (const LedgeShape& shape : row) {
    const uint32_t index = *--free;
    const uint32_t leftwards = shape.inside_below, left_up = shape.left_up, right_up = shape.right_up;
    const int16_t ends[2] = {shape.left, shape.right};
    ledges[index].to = ends[!leftwards];
    ledges[index].y = static_cast<int16_t>(y);

    // An end upwards meets the ledge at the other end of its side; the walk leads from one of the two to the other.
    const auto link = [&](uint32_t other, uint32_t up, uint32_t is_to) {
      const uint32_t exchange = (index ^ other) & -is_to;
      ledges[(other ^ exchange) & -up].next = index ^ exchange;
    };
    Side& left_side = sides[2 * shape.left + (left_up ^ leftwards)];
    Side& right_side = sides[2 * shape.right + (right_up ^ !leftwards)];
    link(left_side.ledge, left_up, leftwards);
    link(right_side.ledge, right_up, !leftwards);

    const uint32_t is_top = !(left_up | right_up);
    *bottom = {index, {left_side.strand, right_side.strand}, ends[leftwards], shape.inside_below};
    bottom += left_up & right_up;
    *top = {new_strand, shape.left, shape.inside_below};
    top += is_top;
    const uint32_t strand = (left_side.strand & -left_up) | (right_side.strand & -right_up) | (new_strand & -is_top);
    new_strand += is_top;
    left_side = right_side = {index, strand};
  }

  free_ledges_.resize(free - free_ledges_.data());
  contours_.resize(new_strand);
  for (auto i = static_cast<uint32_t>(joined_to_.size()); i < new_strand; ++i) joined_to_.push_back(i);
  for (const Bottom& joint : std::span(bottoms_.data(), bottom)) {
    const uint32_t a = first_strand_of_border(joint.strands[0]), b = first_strand_of_border(joint.strands[1]);
    if (a != b) {
      joined_to_[std::max(a, b)] = std::min(a, b);
    } else if (joint.is_hole) {
      walk<true>(joint, contours_[a]);
    } else {
      walk<false>(joint, contours_[a]);
    }
  }
  return {tops_.data(), top};
}

uint32_t LedgeNet::first_strand_of_border(uint32_t strand) {
  while (joined_to_[strand] != strand) strand = joined_to_[strand] = joined_to_[joined_to_[strand]];
  return strand;
}

/// Starts at the left end of the last ledge: that is where an outer border's walk comes to it and a hole's leaves it.
template <bool kHole>
void LedgeNet::walk(const Bottom& last, CONTOUR& contour) {
  StepWriter steps(steps_, step_bytes_);
  const int bottom = ledges_[last.ledge].y;
  int x = last.from;
  int left = x, right = x, top = bottom;
  int64_t area = 0;
  uint32_t step_count = 0;
  uint32_t at = last.ledge;
  do {
    const Ledge ledge = ledges_[at];
    free_ledges_.push_back(at);
    at = ledge.next;
    const Ledge& next = ledges_[at];
    const int across = ledge.to - x;
    const int down = next.y - ledge.y;
    x = ledge.to;
    if (kHole) {
      steps.put(vertical(down), horizontal(next.to - x));
    } else {
      steps.put(horizontal(across), vertical(down));
    }
    step_count += std::abs(across) + std::abs(down);
    area += static_cast<int64_t>(across) * ledge.y;
    left = std::min(left, x);
    right = std::max(right, x);
    top = std::min<int>(top, ledge.y);
  } while (at != last.ledge);

  contour.start = I2COORD(box_.left + (kHole ? ledges_[last.ledge].to : last.from), bottom);
  contour.box = I2BOX(box_.left + left, top, box_.left + right, bottom);
  contour.is_hole = kHole;
  contour.area = static_cast<int32_t>(std::abs(area));
  contour.step_count = step_count;
  contour.first_byte = static_cast<uint32_t>(step_bytes_);
  step_bytes_ = steps.end();
}

CONTOUR_TREE LedgeNet::finish() {
  std::vector<uint32_t> places(contours_.size());
  uint32_t count = 0;
  for (uint32_t strand = 0; strand < contours_.size(); ++strand) {
    if (joined_to_[strand] != strand) continue;
    CONTOUR contour = contours_[strand];
    if (contour.enclosing != kNoContour) {
      // The border on the left either holds this one or lies beside it in a third.
      const uint32_t beside = places[first_strand_of_border(contour.enclosing)];
      contour.enclosing = contours_[beside].is_hole != contour.is_hole ? beside : contours_[beside].enclosing;
    }
    places[strand] = count;
    contours_[count++] = contour;
  }
  contours_.resize(count);
  steps_.resize(step_bytes_);
  return {std::move(contours_), std::move(steps_)};
}

}  // namespace tevk
