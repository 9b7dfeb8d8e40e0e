#pragma once
// Inside of binarise.h: how light the paper is and how dark the ink, all over a page.
#include "host/image/cell_values.h"
#include "host/image/image.h"

namespace tevk {

/// Side of the squares that the light is measured in, in pixels; about half the height of small print at 300 dpi.
constexpr int kCell = 8;

/// Marks that differ less from the paper count for nothing, in percent of it.
constexpr int kFaintestMark = 7;

struct PageLight {
  CellValues paper;
  CellValues ink;      // the darkest pixel near the cell, ink or not
  CellValues grain;    // how far the light and dark halves of even paper near the cell lie apart
  CellValues darkest;  // the darkest pixel of the cell itself
  int contrast;        // that one in five of the cells with marks has, in percent of the paper
};

/// Takes a grey image that is at least one cell wide and high.
PageLight measure_light(const CImage& grey);

/// How far the specks of rough paper reach below it, in percent of it; 0 on smooth paper.
int depth_of_specks(const PageLight& light);

}  // namespace tevk
