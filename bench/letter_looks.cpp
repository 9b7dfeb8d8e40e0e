// Reads page images, and tells how long it takes to find how their letters look: weight, slant, face, pitch and size.
#include <cstdio>

#include "bench/pages.h"
#include "bench/read_page.h"
#include "bench/timing.h"
#include "engine/fcon/font_attributes.h"
#include "engine/params/fcon.h"

namespace {

using namespace tevk;

void measure(const char* path, const CImage& scan) {
  constexpr int kRuns = 20;
  CPage page;
  page.load(scan);
  if (!read_page(page, page.GetLetters())) return;
  std::vector<double> times;
  for (int i = 0; i < kRuns; ++i) {
    CPage copy(page);
    times.push_back(milliseconds([&] { pcon1(copy); }));
  }
  std::printf("%s: %d letters, %.1f ms\n", path, page.GetLetters().size(), least(times));
}

}  // namespace

int main(int count, char** paths) {
  fcon_attrib_flag = 183;  // as tevk asks for them
  return for_each_page(count, paths, measure);
}
