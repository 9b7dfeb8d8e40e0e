#pragma once
namespace tevk {

struct BlockingPage;

/// How much regions that stand side by side must have in common to be joined.
enum class JoinMode {
  no_text,       // the host says that the page holds none
  one_column,    // most is joined
  second_round,  // after the first joins
  side_by_side,  // there are columns side by side
};
/// Joins regions whose lines go on in one another; answers how many joins were made.
int join_regions_horizontally(BlockingPage& page, JoinMode mode);

}  // namespace tevk
