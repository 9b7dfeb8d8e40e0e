// Locates the zones of page images, and tells how long that goes on after it was cancelled at any moment.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <thread>
#include <vector>

#include "bench/timing.h"
#include "engine/face/exports.h"
#include "host/image/files.h"

namespace {

using namespace tevk;
using Clock = std::chrono::steady_clock;

constexpr int kRuns = 7;
constexpr int kCancels = 100;  // spread evenly over the time that a page takes

void locate(CPage& page) {
  page.FreeOCRZoneBuffer();
  LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr);
}

/// Milliseconds from the cancellation to the end.
double time_to_end(CPage& page, double cancel_after) {
  Clock::time_point cancelled;
  std::jthread other([&] {
    std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(cancel_after));
    cancelled = Clock::now();
    CancelProcess();
  });
  locate(page);
  const Clock::time_point end = Clock::now();
  other.join();
  return std::chrono::duration<double, std::milli>(end - cancelled).count();
}

}  // namespace

int main(int count, char** paths) {
  for (int i = 1; i < count; ++i) {
    LoadedImage loaded = load_image(paths[i]);
    if (!loaded) {
      std::fprintf(stderr, "%s\n", loaded.error.c_str());
      return 1;
    }
    CPage page;
    page.load(std::move(loaded.image));
    std::vector<double> times;
    for (int run = 0; run < kRuns; ++run) times.push_back(milliseconds([&page] { locate(page); }));
    const int zones = page.OCRZoneCount();
    const double whole = median(times);
    double longest = 0;
    for (int k = 0; k < kCancels; ++k) longest = std::max(longest, time_to_end(page, whole * k / kCancels));
    std::printf("%s: %d zones in %.1f ms; ends at most %.1f ms after it was cancelled\n", paths[i], zones, whole,
                longest);
  }
  return 0;
}
