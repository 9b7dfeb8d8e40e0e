#pragma once
#include <span>

#include "host/base/geometry.h"
#include "host/page/letter.h"
#include "host/page/zone.h"

namespace tevk {

/// How the print lies on a page that isn't quite level. Levelling moves rows and columns against each other.
struct Slant {
  double slope = 0;  // pixels down for one to the right
  I2COORD middle;    // stays in its place

  int fall(int x) const { return static_cast<int>(slope * (x - middle.x)); }
  int shift(int y) const { return static_cast<int>(slope * (y - middle.y)); }

  I2COORD levelled(I2COORD p) const { return {clamp_coordinate(p.x + shift(p.y)), clamp_coordinate(p.y - fall(p.x))}; }
  I2BOX levelled(const I2BOX& box) const { return moved(box, shift(box.centre().y), -fall(box.centre().x)); }
  I2BOX put_back(const I2BOX& box) const { return moved(box, -shift(box.centre().y), fall(box.centre().x)); }

 private:
  static I2BOX moved(const I2BOX& box, int right, int down) {
    return to_box({box.left + right, box.top + down, box.right + right, box.bottom + down});
  }
};

/// Where a part of a table zone lies on the page that was told as cells are.
tagRECT cell_on_page(const CZone& table_zone, const tagRECT& cell);

/// By the baselines of long lines, and then by the rows that words share.
Slant slant_of(std::span<const LETTER> letters);

}  // namespace tevk
