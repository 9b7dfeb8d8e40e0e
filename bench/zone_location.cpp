// Locates the zones of page images, and of dirty pages that it draws, and tells how long that goes on after it was
// cancelled at any moment.
#include <cstdio>
#include <vector>

#include "bench/cancelling.h"
#include "bench/dirty_pages.h"
#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/face/exports.h"

namespace {

using namespace tevk;

// Frees the zones of the run before, so that each run starts anew although they all share one
// page.
void locate(CPage& page) {
  page.FreeOCRZoneBuffer();
  LocateVornaZones(&page, kAutomaticDescriptor, 0, nullptr, nullptr);
}

// Takes over the image and loads it once, outside the timed calls, so that loading isn't part of
// the times.
void measure(const char* name, CImage image, int runs, int moments) {
  CPage page;
  page.load(std::move(image));
  std::vector<double> times;
  for (int run = 0; run < runs; ++run) times.push_back(milliseconds([&page] { locate(page); }));
  // Read before the cancelled runs: they use the same page and may leave other zones on it.
  const int zones = page.OCRZoneCount();
  const double whole = least(times);
  const double longest = most_time_to_end(
      whole, moments, [&page] { locate(page); }, CancelProcess);
  std::printf("%s: %d zones in %.1f ms; ends at most %.1f ms after it was cancelled\n", name, zones, whole, longest);
}

void measure_drawn(const char* name, CImage image) { measure(name, std::move(image), 3, 40); }

}  // namespace

int main(int count, char** paths) {
  // The given pages come first; a code other than 0 ends the program before a page is drawn.
  const int code =
      for_each_page(count, paths, [](const char* path, CImage& image) { measure(path, std::move(image), 7, 100); });
  if (code != 0) return code;
  const CImage book = printed_sheet(2, 38), newspaper = printed_sheet(6, 23);
  measure_drawn("30,000 letters", newspaper);
  measure_drawn("30,000 letters and 20,000 specks", with_specks(newspaper, 20000, 3));
  measure_drawn("60,000 specks", with_specks(book, 60000, 3));
  measure_drawn("20,000 blots", with_specks(book, 20000, 8));
  measure_drawn("black borders and specks", with_specks(with_borders(book), 5000, 4));
  measure_drawn("coffee stain", with_coffee_stain(book));
  measure_drawn("tint", with_tint(book));
  measure_drawn("5,000 scattered letters", scattered_letters(5000));
}
