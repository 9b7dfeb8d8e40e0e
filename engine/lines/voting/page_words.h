#pragma once
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

class CPage;

/// The words read on a page, for comparing lines with them.
struct PageWords {
  std::vector<I2BOX> boxes;
  int least_side;  // pixels: smaller ones may be no words

  bool is_word(const I2BOX& box) const { return box.width() >= least_side && box.height() >= least_side; }
};

PageWords words_of_page(CPage& page);

}  // namespace tevk
