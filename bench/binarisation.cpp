// Makes page images grey and measures how long they take on the way back to ink and paper.
#include "host/image/ink/binarise.h"

#include <cstdio>
#include <vector>

#include "bench/pages.h"
#include "bench/timing.h"
#include "host/image/depth.h"
#include "host/image/scale.h"

namespace {

// Turns a page into a colour and a grey image, then times binarising both and enlarging a
// half-size copy of the grey one. The three jobs take turns within a run, so a slow spell of the
// machine does not fall on one alone, and the medians are printed.
constexpr int kRuns = 21;

}  // namespace

int main(int count, char** paths) {
  return for_each_page(count, paths, [](const char* path, tevk::CImage& image) {
    const tevk::CImage colour = tevk::to_colour(image);
    const tevk::CImage grey = tevk::to_grey(image);
    std::vector<double> grey_times, colour_times, enlarging_times;
    // Made once and outside the clock, so that only the way back up is timed.
    const tevk::CImage coarse =
        tevk::GetImageArea(grey, {}, tevk::I2COORD(grey.x_size() / 2, grey.y_size() / 2), tevk::StretchMode::area_mean);
    for (int run = 0; run < kRuns; ++run) {
      grey_times.push_back(milliseconds([&] { tevk::binarise(grey); }));
      colour_times.push_back(milliseconds([&] { tevk::binarise(colour); }));
      enlarging_times.push_back(milliseconds([&] { tevk::enlarged(coarse, 2); }));
    }
    std::printf("%s: %.1f million pixels, grey %.1f ms, colour %.1f ms, enlarging from half the size %.1f ms\n", path,
                grey.x_size() * grey.y_size() / 1e6, median(grey_times), median(colour_times), median(enlarging_times));
  });
}
