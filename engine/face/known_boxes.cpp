/*
 * Loads character boxes from a file and shifts them to follow the slope of the page's print.
 */
#include "engine/face/known_boxes.h"

#include <cmath>

#include "host/base/host_parameters.h"
#include "host/base/log.h"
#include "host/page/page.h"

namespace tevk {
// The slope is a tangent: 0.75 gives cosine 0.8 and sine 0.6, so a corner 100 right of the centre
// lands 80 right and 60 below it. Opposite sides move by the same rounded amount, which keeps the
// size.
void turn_record(XY_RECORD& record, F4COORD centre, double slope) {
  const double cosine = 1 / std::sqrt(slope * slope + 1);
  const double sine = slope * cosine;
  const double x = record.left - centre.x, y = record.top - centre.y;
  const auto move_right = static_cast<int16_t>(std::lround(centre.x + cosine * x - sine * y) - record.left);
  const auto move_down = static_cast<int16_t>(std::lround(centre.y + sine * x + cosine * y) - record.top);
  for (int16_t* side : {&record.left, &record.right}) *side = static_cast<int16_t>(*side + move_right);
  for (int16_t* side : {&record.top, &record.bottom}) *side = static_cast<int16_t>(*side + move_down);
}

std::vector<XY_RECORD> load_known_boxes(const CPage& page) {
  if (arg_p.empty()) return {};
  std::optional<std::vector<XY_RECORD>> records = read_xy_file(arg_p.text());
  if (!records) {
    log_text(LogModule::engine, 1, "Vorna", __LINE__, "Failed to read box file %s\n", arg_p.c_str());
    return {};
  }
  // The page must have its bilevel image by now, as its middle is the turning point.
  const CImage& image = *page.GetImage(kBilevelImage);
  const F4COORD centre(image.x_size() / 2.0f, image.y_size() / 2.0f);
  // The page's slope is in thousandths: 20 becomes 0.02.
  for (XY_RECORD& record : *records) turn_record(record, centre, page.GetActSlope() / 1000.0);
  return std::move(*records);
}

}  // namespace tevk
