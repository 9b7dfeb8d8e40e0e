#pragma once
namespace tevk {

struct BlockingPage;

/// Lets graphics take in the rule lines along their edges.
void absorb_rule_lines_into_graphics(BlockingPage& page);

}  // namespace tevk
