#pragma once
namespace tevk {

class CPage;

/// Cuts the page's lines where they run through zones and frames.
void remove_inner_lines(CPage& page);

}  // namespace tevk
