#pragma once
#include <optional>
#include <vector>

#include "host/image/image.h"

namespace tevk {

enum class CheckMark { none, tick, cross };

/// A square to be ticked or crossed.
struct CheckBox {
  tagRECT box;
  CheckMark mark = CheckMark::none;
};

/// The mark in a square frame that fills a box; nothing where there is no such frame, or anything else in it.
std::optional<CheckMark> check_mark_in(const CImage& ink, const tagRECT& box);

/// Those whose shape is sure: squares that hold anything else, and rows of them to be written in, are left out.
std::vector<CheckBox> find_check_boxes(const CImage& ink);

}  // namespace tevk
