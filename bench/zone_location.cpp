// Locates the zones of page images, and tells how long that goes on after it was cancelled at any moment.
#include <cstdio>
#include <vector>

#include "bench/cancelling.h"
#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/face/exports.h"

namespace {

using namespace tevk;

constexpr int kRuns = 7;

void locate(CPage& page) {
  page.FreeOCRZoneBuffer();
  LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr);
}

}  // namespace

int main(int count, char** paths) {
  return for_each_page(count, paths, [](const char* path, CImage& image) {
    CPage page;
    page.load(std::move(image));
    std::vector<double> times;
    for (int run = 0; run < kRuns; ++run) times.push_back(milliseconds([&page] { locate(page); }));
    const int zones = page.OCRZoneCount();
    const double whole = least(times);
    const double longest = most_time_to_end(
        whole, 100, [&page] { locate(page); }, CancelProcess);
    std::printf("%s: %d zones in %.1f ms; ends at most %.1f ms after it was cancelled\n", path, zones, whole, longest);
  });
}
