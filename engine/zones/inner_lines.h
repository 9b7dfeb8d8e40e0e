#pragma once
namespace tevk {

class CPage;

/// Pixels by which a line may enter a zone and still be moved out of it.
constexpr int kGraze = 5;

/// Cuts the page's lines where they run through zones and frames.
void remove_inner_lines(CPage& page);

}  // namespace tevk
