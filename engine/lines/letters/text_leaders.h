#pragma once
namespace tevk {

class CPage;

/// Makes leaders of dots and dashes that were read as characters, where they end in a column of leaders.
void find_text_leaders(CPage& page);

}  // namespace tevk
