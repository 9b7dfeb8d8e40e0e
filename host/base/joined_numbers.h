#pragma once
// Numbered things some of which turn out to be one.
#include <algorithm>
#include <vector>

namespace tevk {

class JoinedNumbers {
 public:
  /// The next number, from 0 on.
  int add() {
    joined_to_.push_back(static_cast<int>(joined_to_.size()));
    return joined_to_.back();
  }
  void join(int a, int b) {
    a = first_of(a), b = first_of(b);
    joined_to_[std::max(a, b)] = std::min(a, b);
  }
  /// The least of those that a number was joined with.
  int first_of(int number) {
    while (joined_to_[number] != number) number = joined_to_[number] = joined_to_[joined_to_[number]];
    return number;
  }

 private:
  std::vector<int> joined_to_;  // for each an earlier one, or itself
};

}  // namespace tevk
