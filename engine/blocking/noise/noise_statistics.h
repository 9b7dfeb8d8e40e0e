#pragma once
#include <array>

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;

/// How much text and noise look like text by their neighbours, on test pages whose letters are known.
class TextnessCounts {
 public:
  void add(const POLY_REGN& region);
  /// Shows the figures in the parameters that are there for them.
  void publish() const;

 private:
  struct Kind {
    int sum = 0;
    std::array<int, 4> by_score{};  // below 0, 0, 1, higher

    void add(int score, int summand);
    float mean() const;
  };
  void add(const CHAR_GROUP& group);

  Kind text_;
  Kind noise_;
};

}  // namespace tevk
