#pragma once
#include <vector>

#include "host/image/image.h"

namespace tevk {

enum class CheckMark { none, tick, cross };

/// A square to be ticked or crossed.
struct CheckBox {
  tagRECT box;
  CheckMark mark = CheckMark::none;
};

/// Those whose shape is sure: squares that hold anything else, and rows of them to be written in, are left out.
std::vector<CheckBox> find_check_boxes(const CImage& ink);

}  // namespace tevk
