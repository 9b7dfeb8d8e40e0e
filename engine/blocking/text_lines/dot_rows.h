#pragma once
namespace tevk {

class LINE_FINDER;

/// Finds rows of dots and dashes, as in dotted lines, and drops their groups.
void drop_dot_rows(LINE_FINDER& finder);

}  // namespace tevk
