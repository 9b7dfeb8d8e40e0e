/*
 * Turns lines of text into one-bit images and back, so that tests can show pictures in their
 * source and compare them as text.
 */
#pragma once
// Small images as drawings: '#' is ink, anything else paper.
#include <string>
#include <vector>

#include "host/image/image.h"

namespace tevk {

// The first line sets the width. No lines at all, or a later line shorter than the first, throws
// std::out_of_range; characters beyond the width are ignored.
inline CImage drawn_image(const std::vector<std::string>& lines) {
  CImage image(static_cast<int>(lines.at(0).size()), static_cast<int>(lines.size()), 1);
  for (int y = 0; y < image.y_size(); ++y) {
    for (int x = 0; x < image.x_size(); ++x) {
      if (lines[y].at(x) == '#') image.SetRect(tagRECT{x, y, x + 1, y + 1});
    }
  }
  return image;
}

// Any pixel other than 0 becomes ink.
inline std::vector<std::string> drawing_of(const CImage& image) {
  std::vector<std::string> lines(image.y_size(), std::string(image.x_size(), '.'));
  for (int y = 0; y < image.y_size(); ++y) {
    for (int x = 0; x < image.x_size(); ++x) {
      if (image.GetPixel(x, y)) lines[y][x] = '#';
    }
  }
  return lines;
}

}  // namespace tevk
