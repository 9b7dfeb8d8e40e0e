// Traces page images and compares the time with Leptonica's connected components of the same pages.
#include <leptonica/allheaders.h>

#include <cstdio>
#include <vector>

#include "bench/pages.h"
#include "bench/timing.h"
#include "host/image/ink/binarise.h"
#include "host/image/leptonica.h"
#include "host/image/shapes/contour.h"

namespace {

constexpr int kRuns = 51;

}  // namespace

int main(int count, char** paths) {
  return for_each_page(count, paths, [](const char* path, tevk::CImage& image) {
    tevk::CImage page = tevk::binarise(image);
    const tevk::PixPointer pix = tevk::to_pix(page);
    const tevk::PIXELS pixels(&page);
    const tevk::I2BOX whole(0, 0, page.x_size(), page.y_size());

    // In turns, so that whatever else the machine does falls on both.
    std::vector<double> contour_times, component_times;
    std::size_t contours = 0;
    for (int run = 0; run < kRuns; ++run) {
      contour_times.push_back(milliseconds([&] { contours = tevk::trace_contours(pixels, whole).contours.size(); }));
      component_times.push_back(milliseconds([&] {
        BOXA* boxes = pixConnCompBB(pix.get(), 8);
        boxaDestroy(&boxes);
      }));
    }
    const double own = median(contour_times), other = median(component_times);
    std::printf("%s: %zu contours in %.2f ms, connected components in %.2f ms, ratio %.2f\n", path, contours, own,
                other, own / other);
  });
}
