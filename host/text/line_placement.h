#pragma once
// Where the edges of a character may lie on a text line.
#include <cstdint>

namespace tevk {

/// Each edge may lie anywhere between the highest and the lowest line that is named for it.
enum LineFit : uint16_t {
  kTopAtCapitals = 0x80,
  kTopAboveMean = 0x4000,  // halfway between the top of capitals and the top of x
  kTopAtMean = 0x40,
  kTopBelowMean = 0x1000,  // halfway between the top of x and the base line
  kTopAtBase = 0x20,
  kTopAtSecond = 0x10,
  kTopEdge = 0x50F0,

  kBottomAtCapitals = 0x08,
  kBottomAtMean = 0x04,
  kBottomAboveBase = 0x100,  // halfway between the top of x and the base line
  kBottomAtBase = 0x02,
  kBottomBelowBase = 0x200,  // halfway between the base line and the end of descenders
  kBottomAtSecond = 0x01,
  kBottomEdge = 0x30F,
};

}  // namespace tevk
