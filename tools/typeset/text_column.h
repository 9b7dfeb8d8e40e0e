#pragma once
// A column of running text on a drawn page.
#include <string_view>

#include "tools/typeset/face.h"

namespace tevk {

enum class Justification { kLeft, kBoth, kCentred };

class Column {
 public:
  Column(CImage& page, int left, int top, int width) : page_(page), left_(left), width_(width), y_(top) {}

  /// Breaks a paragraph into lines and sets them below what stands; `leading` is the distance of baselines.
  void paragraph(const Face& face, int leading, std::u32string_view text,
                 Justification justification = Justification::kBoth);
  void skip(int pixels) { y_ += pixels; }

  int left() const { return left_; }
  int width() const { return width_; }
  /// The upper edge of what comes next.
  int y() const { return y_; }

 private:
  void line(const Face& face, int leading, std::u32string_view text, Justification justification);

  CImage& page_;
  int left_;
  int width_;
  int y_;
};

}  // namespace tevk
