#pragma once
namespace tevk {

class CPage;

/// Makes one line of two that run close together; answers how many.
int find_and_create_double_lines(CPage& page);

}  // namespace tevk
