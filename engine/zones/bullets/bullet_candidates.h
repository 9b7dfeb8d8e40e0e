#pragma once
// Marks at the starts of lines that may be bullets, and which of them are.
#include <span>
#include <vector>

#include "engine/zones/bullets/bullet_shapes.h"
#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/page/letter.h"

namespace tevk {

class CHAR_GROUP;
class CImage;
class CPage;
class POLY_REGN;

/// Why a mark is no bullet; the view of bullets tells the number.
enum class BulletFault {
  none = 0,
  not_one_letter = 2,
  other_than_triangle = 3,
  too_small = 7,
  far_from_text = 8,
  no_text_after = 9,
  first_letter_ends_line = 10,
  inside_line = 11,
  first_word_ends_line = 12,
  letters_inside_line = 13,
  shares_letter_with_next = 14,
  shares_letter_with_previous = 15,
  thin_or_close = 16,
  in_table = 17,
  below_line = 18,
  before_sign = 19,
  before_full_stop = 20,
  is_letter = 21,
  is_number = 22,
  alone = 23,
  first_of_distant_pair = 24,
  second_of_distant_pair = 25,
  no_shape = 26,
  outside_zone = 27,
};

struct BULLET_CANDIDATE {
  const CHAR_GROUP* group = nullptr;
  I2BOX box;
  BulletFault fault = BulletFault::none;
  int shape_class = -1;
  float fill = 0;         // share of the box that is ink
  int first_letter = -1;  // that lies on it; without any the one to its right
  int last_letter = -1;   // of several
  int next_letter = -1;   // of the text that follows
  int letter_count = 0;
  int gap = 0;    // to the text that follows
  int alike = 0;  // index of the first candidate that looks like it

  bool may_be_bullet() const { return fault == BulletFault::none; }
  /// A filled square. Whatever it was read as, no letter looks like that.
  bool is_solid() const { return shape_class == kRoundShape && fill >= 0.95F; }
};

/// Lengths by the page's resolution.
struct BulletMeasures {
  explicit BulletMeasures(const CImage& image);
  int x_resolution, y_resolution;
  int x_tolerance, y_tolerance;
  int min_width, min_height;
  int wide_gap;
};

/// All marks that lines begin with, judged. Where marks that look alike were read as two letters, the rarer one
/// changes.
std::vector<BULLET_CANDIDATE> find_bullet_candidates(CPage& page, const ISLIST<POLY_REGN>& text_regions,
                                                     const BulletMeasures& measures);

/// Those that become bullets, in the order of their letters. Few that don't belong together are none.
std::vector<BULLET_CANDIDATE> accepted_bullets(const std::vector<BULLET_CANDIDATE>& candidates,
                                               const BulletMeasures& measures);

/// The next letter on the same line that isn't a space and stands behind this one; -1 for none.
int next_on_line(std::span<const LETTER> text, int letter);
bool is_line_start(std::span<const LETTER> text, int letter);

}  // namespace tevk
