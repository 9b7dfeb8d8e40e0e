#pragma once
#include <cstdint>

namespace tevk {

/// What is known of a measure: mean, spread and number of samples.
struct SampleSummary {
  float mean = 0;
  float spread = 0;
  int32_t count = 0;
};

/// Of a text line that is set wider or narrower than the rest of the page: the gaps of one of its fonts.
struct FONT_LINE_GAP {
  int32_t font = 0;
  SampleSummary word_gap;
  SampleSummary letter_gap;
};

}  // namespace tevk
