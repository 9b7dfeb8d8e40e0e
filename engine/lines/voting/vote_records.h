#pragma once
// What the vote on a page's lines works on.
#include <vector>

#include "engine/lines/voting/line_equation.h"
#include "engine/lines/voting/page_words.h"
#include "host/image/image.h"

namespace tevk {

enum class LineSource { page, engine, zone };  // zone: the edge of one, which only keeps lines apart

struct VoteCrossing {
  I2COORD point;
  int width;  // of the other line
  LineSource source;
};

struct VoteRecord {
  RLINE line;
  LineSource source = LineSource::page;
  LineEquation equation;
  std::vector<VoteCrossing> crossings;  // along the line

  LineCourse course(Axis axis) const { return course_of(line, axis); }
};

/// Records that lie on one line, by where they start. The first of them tells whether it is a zone's edge.
using LineGroup = std::vector<VoteRecord>;

struct VotePage {
  const CImage& image;
  PageWords words;
  bool letters_tell_underlines;  // those of a PDF page do; on a scan underlines are lines as others

  int resolution_along(Axis axis) const {
    return axis == Axis::horizontal ? image.x_resolution() : image.y_resolution();
  }
  /// Lines with a smaller gap go on in each other.
  double largest_gap() const { return image.x_resolution() / 25.4; }
};

/// The order of groups: by their place across the axis.
bool lies_before(const LineGroup& a, const LineGroup& b, Axis axis);

/// Adds where the record crosses the others, which run the other way.
void add_crossings(VoteRecord& record, Axis axis, const std::vector<VoteRecord>& others, const CImage& image);

}  // namespace tevk
