#pragma once
namespace tevk {

class HISTOGRAM;

constexpr int kPitchNeighbours = 5;  // gaps that a gap is held against

/// How regularly distances repeat with a pitch.
struct Periodicity {
  int count = 0;     // of the distances at its multiples
  double score = 0;  // lower is more periodic
};
Periodicity periodicity_of(int pitch, const HISTOGRAM& distances);

}  // namespace tevk
