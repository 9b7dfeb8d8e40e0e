#pragma once
// How many of the words or letters that were read are right.

struct Rate {
  int right = 0;
  int all = 0;

  void add(bool is_right) {
    right += is_right;
    ++all;
  }
  double percent() const { return all == 0 ? 0 : 100.0 * right / all; }
};
