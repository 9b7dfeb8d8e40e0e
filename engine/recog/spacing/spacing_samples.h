#pragma once
// What is measured of a text line before its gaps are judged.
#include <span>
#include <vector>

namespace tevk {

class POLY_REGN;
class TEXT_LINE;
struct BK_LINE;

/// All of it is measured while blocking's line still has its members.
struct LINE_SPACING_INFO {
  /// Values of one line at a time; kept from line to line for their storage.
  using Samples = std::vector<double>;

  LINE_SPACING_INFO(const POLY_REGN& region, const TEXT_LINE& line, Samples& sample_buffer);

  const BK_LINE& bline;
  Samples& samples;
  double x_height = 0;    // pixels
  double kern_ratio = 0;  // gap between the characters of a word, in x-heights
  double prechop_fraction = 0;
  int pitch = 0;
  bool fixed_pitch = false;
  bool use_median = false;  // fixed pitch, but too few cells are known
};

/// The middle value, or the mean of the middle two; puts the values into another order. There must be one.
double median_of(std::span<double> values);

/// Of the letters and digits in pixels; the x-height when there are none.
double line_median_letter_height(const LINE_SPACING_INFO& info);

/// Gaps of the line that are surely those between words, in x-heights.
struct WordGapSamples {
  int count = 0;
  double median = 0;
};
WordGapSamples line_sample_word_gaps(const LINE_SPACING_INFO& info);

}  // namespace tevk
