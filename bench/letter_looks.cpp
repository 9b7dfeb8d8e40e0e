// Reads page images, and tells how long it takes to find how their letters look: weight, slant, face, pitch and size.
#include <cstdio>

#include "bench/pages.h"
#include "bench/read_page.h"
#include "bench/timing.h"
#include "engine/fcon/driver.h"
#include "engine/fcon/glyph_store.h"
#include "engine/fcon/letter_stream.h"

namespace {

using namespace tevk;

struct Times {
  std::vector<double> stream;
  std::vector<double> glyphs;
  std::vector<double> fonts;
};

void measure(const char* path, const CImage& scan) {
  constexpr int kRuns = 20;
  constexpr Flags<FontAttribute> kAll{uint8_t{181}};
  CPage page;
  page.load(scan);
  if (!read_page(page, page.GetLetters())) return;
  Times times;
  for (int i = 0; i < kRuns; ++i) {
    CPage copy(page);
    LETTER_STREAM stream;
    times.stream.push_back(milliseconds([&] { stream = Letter2CPS(copy); }));
    times.glyphs.push_back(milliseconds([&] { setTemplIdx2CPS(*copy.GetImage(kOcrImage), stream); }));
    times.fonts.push_back(milliseconds([&] { fconForLETTER(copy, stream, kAll); }));
  }
  std::printf("%s: %d letters, stream %.2f ms, glyphs %.2f, fonts %.2f\n", path, page.GetLetters().size(),
              least(times.stream), least(times.glyphs), least(times.fonts));
}

}  // namespace

int main(int count, char** paths) { return for_each_page(count, paths, measure); }
