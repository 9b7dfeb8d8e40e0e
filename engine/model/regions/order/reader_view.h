#pragma once
#include <vector>

#include "engine/model/outlines/clump.h"
#include "engine/model/regions/order/place.h"

namespace tevk {

/// What somebody sees of sibling regions who reads them.
struct ReaderView {
  ReaderView(const std::vector<POLY_REGN*>& regions, const DLIST<CLUMP>& lines, double skew);
  ReaderView(const ReaderView&) = delete;
  ReaderView& operator=(const ReaderView&) = delete;

  Places places;
  std::vector<POLY_REGN*> rest;  // parts no text, and is read last
  std::vector<I2BOX> rules;      // level ones
  int line_height;               // the usual one, in pixels
  bool is_table;                 // to be read row by row

 private:
  std::vector<Place> all_;
};

}  // namespace tevk
