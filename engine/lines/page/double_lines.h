#pragma once
namespace tevk {

class CPage;

/// Makes one double line of two plain ones that run close together, and drops junk lines. Answers how many it made.
int find_and_create_double_lines(CPage& page);

}  // namespace tevk
