#pragma once
// The pages that a bench is given.
#include <cstdio>

#include "host/image/files.h"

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
