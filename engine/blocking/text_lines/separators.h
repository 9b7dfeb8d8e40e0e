#pragma once
namespace tevk {

class SKEW_LINE_SET;

/// Lets `has_separator_between` heed the text edges of a page until the end of the scope.
class SeparatorsInUse {
 public:
  explicit SeparatorsInUse(SKEW_LINE_SET* page_lines);
  ~SeparatorsInUse();
  SeparatorsInUse(const SeparatorsInUse&) = delete;
  SeparatorsInUse& operator=(const SeparatorsInUse&) = delete;

 private:
  SKEW_LINE_SET* before_;
};

}  // namespace tevk
