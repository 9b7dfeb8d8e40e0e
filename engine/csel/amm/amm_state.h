#pragma once
// What the adaptive matcher has learnt of a page. There is one such state; it serves one page at a time.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <memory>
#include <ranges>
#include <vector>

#include "engine/csel/amm/amm_parameters.h"
#include "engine/csel/amm/bit_image.h"
#include "engine/model/codes/class_index.h"
#include "host/base/flags.h"
#include "host/base/geometry.h"

namespace tevk {

struct AMM_GROUP;
struct AMM_PROTO;

/// A character as it was measured.
struct AMM_IMAGE {
  int font_id = 0;  // the font; 0 for none
  I2BOX box;        // on the page
  // Width of the image and height of x, or the spreads of the ink
  float width = 0;
  float height = 0;
  // Where the true anchor lies behind the anchor pixel
  float horizontal_fraction = 0;
  float vertical_fraction = 0;
  float centroid_row = 0;  // of the ink, from the anchor pixel
  BIT_IMAGE A;             // around the anchor pixel
  BIT_IMAGE B;             // around the pixel to its right

  int ink_count() const { return A.ink_count(); }
};

/// An image of a known character, with what only its result can tell.
struct AMM_SAMPLE {
  std::unique_ptr<AMM_IMAGE> image;
  int size_weight = 0;
  bool is_tall_outline = false;
  float score = 0;
};

/// The nearest prototype of some kind.
struct AMM_LINK {
  AMM_PROTO* proto = nullptr;
  int distance = 0;
};

enum class ProtoMark : uint8_t {
  linked = 0x1,    // to another of its class
  confused = 0x2,  // another class looks much like it
};

/// The pixels that some samples of a character have in common.
struct alignas(64) AMM_PROTO {
  // What a search looks at first, in one line of the cache
  bool usable = false;
  Flags<ProtoMark> marks;
  uint16_t serial = 0;  // from 1 on
  // Of the first sample
  int font_id = 0;
  float width = 0;
  float height = 0;
  float width_slack = 0;   // how much wider or narrower others may be
  float height_slack = 0;  // the same for taller and lower ones
  // Of the masks
  int ink_count = 0;
  int uncertain_count = 0;  // pixels that are neither ink nor paper in every sample
  double normaliser = 1;    // costs count less for large characters, more where samples vary

  int sample_count = 0;
  int tall_outline_count = 0;  // samples of one outline that reaches up as ascenders do
  AMM_GROUP* group = nullptr;

  int size_weight = 0;  // pixels of ink of the first sample
  I2BOX box;            // its place

  // Means of all samples
  float horizontal_fraction = 0;
  float vertical_fraction = 0;
  float centroid_row = 0;
  float score = 0;

  BIT_MASKS masks;

  /// A quick look at whether a character can be nearer than the limit: each pixel of ink that one has too many counts.
  /// No processor can predict which of these fails, so all are looked at.
  bool may_be_near(const AMM_IMAGE& image, float limit) const {
    const bool fits =
        (std::abs(width - image.width) <= width_slack) & (std::abs(height - image.height) <= height_slack);
    const int ink = image.ink_count();
    const int surplus = std::max({0, ink_count - ink, ink - ink_count - uncertain_count});
    return usable & fits & (surplus * normaliser < limit);
  }

  std::vector<std::unique_ptr<AMM_IMAGE>> kept;  // samples that differ from each other

  AMM_LINK other;  // of another class, or just another
  AMM_LINK same;   // of the same class
};

/// Fonts that may match have a bit in common: one that isn't known goes with all.
inline uint64_t amm_font_bits(int font_id) {
  return font_id == 0 || !amm_key_check ? ~uint64_t{0} : uint64_t{1} << font_id % 64;
}

/// The prototypes that one class has in one font, or in a few that share a bit.
struct AMM_FONT {
  uint64_t bits = 0;
  // Of images that they can match
  float least_width = std::numeric_limits<float>::max();
  float most_width = 0;
  std::vector<std::unique_ptr<AMM_PROTO>> protos{};

  bool may_match(uint64_t font_bits, float width) const {
    return (bits & font_bits) != 0 && width >= least_width && width <= most_width;
  }
};

/// What was learnt of one class in one of the two ways.
struct AMM_GROUP {
  auto protos() const { return fonts | std::views::transform(&AMM_FONT::protos) | std::views::join; }
  /// Null when there is none.
  const AMM_PROTO* find_proto(int serial) const;

  int class_id = 0;
  int learned_count = 0;
  std::vector<AMM_FONT> fonts;
  uint64_t font_bits = 0;
  std::vector<AMM_SAMPLE> pending;  // too near to a prototype for one of their own, and too far to join it
};

using AMM_GROUPS = std::vector<std::unique_ptr<AMM_GROUP>>;

/// What prototypes that are alike have in common.
struct AMM_NODE {
  AMM_PROTO common;  // with the least width and height
  float most_width = 0;
  float most_height = 0;
  double least_normaliser = 0;
  std::vector<AMM_PROTO*> members;
  std::vector<std::unique_ptr<AMM_NODE>> children;
};

struct AMM_STATE {
  static constexpr int kMaxClasses = 512;

  CLASSIND classes;
  AMM_GROUPS cog;                  // laid on each other by the centres of their ink
  AMM_GROUPS bl;                   // by their text line; what was learnt most comes first
  std::unique_ptr<AMM_NODE> tree;  // over `bl`; null until it is built
  uint16_t last_serial = 0;
};

AMM_STATE& amm_state();
/// Null when nothing was learnt of the class.
AMM_GROUP* amm_find_group(const AMM_GROUPS& groups, int class_id);
/// To be called when the masks have changed.
void amm_measure_masks(AMM_PROTO& proto);
/// Forgets the page. Nothing can be learnt until `amm_reset`.
void amm_clear();
void amm_reset();

}  // namespace tevk
