#pragma once
namespace tevk {

class CPage;

/// Pixels by which a line may enter a zone and still be moved out of it.
constexpr int kGraze = 5;

/// How long a line must be to stay a rule by itself, in pixels.
int least_rule_length(int resolution);

/// Cuts the page's lines where they run through zones and frames.
void remove_inner_lines(CPage& page);

}  // namespace tevk
