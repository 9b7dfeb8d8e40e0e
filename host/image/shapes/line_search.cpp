/*
 * Finds straight strokes by following long runs of ink from row to row. Runs that overlap enough
 * on neighbouring rows grow into one stroke, which is then checked for size and reduced to its
 * middle line. Upright strokes are found as level ones in a turned copy, and their places are
 * turned back.
 */
#include "host/image/shapes/line_search.h"

#include <algorithm>

#include "host/image/rotate.h"
#include "host/image/shapes/runs.h"

namespace tevk {
namespace {

/// Long runs on neighbouring rows.
struct Stroke {
  PixelRun run;  // what they cover together
  int first_row;
  int last_row;

  bool goes_on_in(const PixelRun& next) const {
    // Zero or negative without overlap. Runs 10 to 30 and 25 to 45 share 5 pixels, and 2 * 5 is
    // not above 20, so they stay apart.
    const int common = std::min(run.end, next.end) - std::max(run.start, next.start);
    return 2 * common > std::min(run.length(), next.length());
  }
};

std::vector<Stroke> find_strokes(const CImage& ink, int least_length) {
  std::vector<Stroke> strokes;
  std::size_t open = 0;  // strokes before this one have ended
  for (int y = 0; y < ink.y_size(); ++y) {
    while (open < strokes.size() && strokes[open].last_row < y - 1) ++open;
    const uint8_t* row = ink.row(y);
    for (int x = find_pixel(row, 0, ink.x_size(), true); x < ink.x_size(); x = find_pixel(row, x, ink.x_size(), true)) {
      const PixelRun run = {x, find_pixel(row, x, ink.x_size(), false)};
      x = run.end;
      if (run.length() < least_length) continue;
      // A stroke already continued in this row ends at y, so a second run below the same stroke
      // begins a new one.
      const auto stroke = std::find_if(strokes.begin() + static_cast<std::ptrdiff_t>(open), strokes.end(),
                                       [&](const Stroke& s) { return s.last_row == y - 1 && s.goes_on_in(run); });
      if (stroke == strokes.end()) {
        strokes.push_back({run, y, y});
      } else {
        *stroke = {{std::min(stroke->run.start, run.start), std::max(stroke->run.end, run.end)}, stroke->first_row, y};
      }
    }
  }
  return strokes;
}

}  // namespace

std::vector<RECLINE> ImgSearchLine(const CImage& ink, const LineSearch& search) {
  // A quarter turn to the left makes the first column the last row.
  const std::vector<Stroke> strokes = find_strokes(search.vertical ? rotated(ink, 3) : ink, search.least_length);
  std::vector<RECLINE> lines;
  for (const Stroke& stroke : strokes) {
    const int width = stroke.last_row - stroke.first_row;
    if (stroke.run.length() > search.most_length || width + 1 > search.most_width) continue;
    const int last = stroke.run.end - 1;
    if (search.vertical) {
      // Row r of the turned copy is column x_size - 1 - r: in ink 100 wide, rows 10 to 13 are
      // columns 89 to 86, and (198 - 23) / 2 gives 87.
      const int x = (2 * (ink.x_size() - 1) - stroke.first_row - stroke.last_row) / 2;
      lines.push_back({x, stroke.run.start, x, last, width});
    } else {
      const int y = (stroke.first_row + stroke.last_row) / 2;
      lines.push_back({stroke.run.start, y, last, y, width});
    }
  }
  return lines;
}

}  // namespace tevk
