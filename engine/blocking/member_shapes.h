#pragma once
namespace tevk {

class TEXT_LINE;

/// The members of a text line by what they look like.
struct MemberShapes {
  int blots = 0;    // nearly as full as a square
  int letters = 0;  // thin, with straight stretches
  int others = 0;   // thin and ragged

  MemberShapes& operator+=(const MemberShapes& b) {
    blots += b.blots;
    letters += b.letters;
    others += b.others;
    return *this;
  }
};
MemberShapes member_shapes(const TEXT_LINE& line);

}  // namespace tevk
