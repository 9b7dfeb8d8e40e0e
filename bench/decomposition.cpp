// Measures how long pages take from their image to regions of text and the rest, against Leptonica's connected
// components of the same page, and how soon that ends when it is cancelled. Besides the pages given, it draws some that
// are full of outlines, or of none.
#include "engine/face/locate/decompose.h"

#include <leptonica/allheaders.h>

#include <cstdio>
#include <vector>

#include "bench/cancelling.h"
#include "bench/drawn_pages.h"
#include "bench/pages.h"
#include "bench/timing.h"
#include "engine/model/page_records.h"
#include "engine/model/regions/region.h"
#include "engine/run/run_state.h"
#include "host/image/leptonica.h"

namespace {

using namespace tevk;

struct Content {
  std::size_t texts = 0;
  std::size_t groups = 0;
  std::size_t others = 0;
};

/// Adds the time that it took to the list.
Content decompose(const PIXELS& image, std::vector<double>& times) {
  PageRecords records;
  const PageInWork in_work(records);
  DLIST<POLY_BASE> tree;
  ISLIST<POLY_REGN> texts, others;
  DecompositionInput input;
  input.image = &image;
  clear_cancel();
  times.push_back(milliseconds([&] { decomp_image_entry(input, {tree, texts, others}); }));
  Content content{texts.size(), 0, others.size()};
  for (const POLY_REGN* region : texts) content.groups += region->groups.size();
  delete_poly_list(tree);
  return content;
}

double component_time(const CImage& image) {
  const PixPointer pix = to_pix(image);
  return milliseconds([&pix] {
    BOXA* boxes = pixConnCompBB(pix.get(), 8);
    boxaDestroy(&boxes);
  });
}

void measure(const char* name, CImage& image, int runs) {
  const PIXELS pixels(&image);
  std::vector<double> times, component_times;
  Content content;
  for (int run = 0; run < runs; ++run) {
    content = decompose(pixels, times);
    component_times.push_back(component_time(image));
  }
  const double own = least(times), components = least(component_times);
  const auto work = [&] { decompose(pixels, times); };
  const double to_end = most_time_to_end(own, 2 * runs, work, cancel_run);
  std::printf("%s: %.1f ms, connected components %.1f ms, ratio %.2f; ends %.1f ms after it was cancelled; ", name, own,
              components, own / components, to_end);
  std::printf("%zu text regions with %zu groups, %zu others\n", content.texts, content.groups, content.others);
}

void measure_drawn(const char* name, CImage image) { measure(name, image, 5); }

}  // namespace

int main(int count, char** paths) {
  const auto measure_page = [](const char* path, CImage& image) { measure(path, image, 51); };
  const int code = for_each_bilevel_page(count, paths, measure_page);
  if (code != 0) return code;
  measure_drawn("200,000 dots", halftone(400, 500));
  measure_drawn("noise, 1 % ink", noise(2000, 0.01));
  measure_drawn("noise, 5 % ink", noise(2000, 0.05));
  measure_drawn("noise, 30 % ink", noise(2000, 0.3));
  measure_drawn("16,000 nested rings", nested_rings(16000));
  measure_drawn("black", black(2480, 3508));
  measure_drawn("one pixel", black(1, 1));
}
