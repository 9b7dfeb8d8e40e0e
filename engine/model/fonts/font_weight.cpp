// Whether a font is bold, and how far it leans.
#include "engine/model/fonts/font_statistics.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Strokes below a lower limit speak for a light font, above an upper one for a bold font.
DOUBLE_THRESHOLD least_bold_stroke{11.0};  // stroke width in hundredths of the x-height
DOUBLE_THRESHOLD most_light_stroke{7.0};
DOUBLE_THRESHOLD least_bold_ratio{19.0};  // as `font_stroke_ratio` tells it
DOUBLE_THRESHOLD most_light_ratio{13.0};
DOUBLE_THRESHOLD least_bold_fill{0.65};
DOUBLE_THRESHOLD most_light_fill{0.45};

double stroke_ratio(const FONT_RECORD& font) {
  const double stroke = font.stroke_width.mean;
  const double x_height = font.heights[kXHeight].mean;
  return x_height > 0 ? stroke * stroke * 100 / x_height : 0;
}

/// Fonts that were merged into others have no vote.
bool can_vote(const FONT_RECORD& font) { return font.parent == &font && font.heights[kXHeight].mean > 0; }

int vote(double value, double most_light, double least_bold) {
  return value > least_bold ? 1 : value < most_light ? -1 : 0;
}

}  // namespace

float font_stroke_ratio(const FONT_RECORD& font) { return static_cast<float>(stroke_ratio(font)); }

void font_vote_weight(FONT_RECORD& font) {
  if (!can_vote(font)) return;
  const double stroke = static_cast<double>(font.stroke_width.mean) * 100 / font.heights[kXHeight].mean;
  font.rel_boldness += 3 * vote(stroke, most_light_stroke, least_bold_stroke);
  font.rel_boldness += vote(stroke_ratio(font), most_light_ratio, least_bold_ratio);
  font.rel_boldness += vote(font.filledness.mean, most_light_fill, least_bold_fill);
}

void font_decide_bold(FONT_RECORD& font) {
  if (!can_vote(font) || font.rel_boldness != 0) return;
  const double middle_fill = (most_light_fill + least_bold_fill) / 2;
  const double middle_ratio = (most_light_ratio + least_bold_ratio) / 2;
  const double fill = font.filledness.mean;
  const double ratio = stroke_ratio(font);
  if (fill > middle_fill && ratio > middle_ratio) font.rel_boldness = 1;
  if (fill < middle_fill && ratio < middle_ratio) font.rel_boldness = -1;
}

I2COORD font_bold_correction(const FONT_RECORD& font) {
  const bool leans = font.italic_balance >= 1 && font.slant.count != 0 && font.slant.mean >= 1;
  return leans ? I2COORD(1, -trunc_plus_half(font.slant.mean)) : I2COORD(0, -1);
}

}  // namespace tevk
