#pragma once
#include <string>

namespace tevk {

/// Prints the characters of all rules in many fonts, and notes at which levels of each feature their rules know them.
/// Throws std::runtime_error when the file can't be written.
void make_rule_levels(const std::string& header);

}  // namespace tevk
