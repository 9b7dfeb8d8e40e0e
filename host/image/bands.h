#pragma once
#include <algorithm>

#include "host/base/task.h"

namespace tevk {

/// Works on the rows of an image band by band, on all processors that are free: `work(first row, end)`.
template <class Work>
void for_bands(int rows, Work work) {
  constexpr int kRows = 512;
  run_on_free_processors((rows + kRows - 1) / kRows,
                         [&](int band) { work(band * kRows, std::min((band + 1) * kRows, rows)); });
}

/// The same with rows of cells that are so many pixels high: `work(row of cells)`.
template <class Work>
void for_bands_of_cells(int rows, int height, Work work) {
  for_bands(rows * height, [&](int first, int end) {
    for (int row = first / height; row < end / height; ++row) work(row);
  });
}

}  // namespace tevk
