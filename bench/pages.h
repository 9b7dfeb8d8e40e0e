#pragma once
// The pages that a bench is given.
#include <cstdio>
#include <utility>

#include "host/image/files.h"
#include "host/page/page.h"

/// Calls `measure(path, image)` for each file, with the image as it was loaded. Answers the exit code of the bench,
/// which ends at the first file that can't be read.
template <class Measure>
int for_each_page(int count, char** paths, Measure measure) {
  for (int i = 1; i < count; ++i) {
    tevk::LoadedImage loaded = tevk::load_image(paths[i]);
    if (!loaded) {
      std::fprintf(stderr, "%s\n", loaded.error.c_str());
      return 1;
    }
    measure(paths[i], loaded.image);
  }
  return 0;
}

/// Calls `measure(path, image)` for each file, with the page in black and white.
template <class Measure>
int for_each_bilevel_page(int count, char** paths, Measure measure) {
  return for_each_page(count, paths, [&measure](const char* path, tevk::CImage& scan) {
    tevk::CPage page;
    page.load(std::move(scan));
    measure(path, *page.GetImage(tevk::kBilevelImage));
  });
}
