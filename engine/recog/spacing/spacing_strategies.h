#pragma once
// How the gaps of a text line are told apart: by its cells, by the height of its letters, or by its usual gaps.
#include <cstdint>
#include <memory>

namespace tevk {

class CHAR_GROUP;
enum class BreakKind : uint8_t;
struct LINE_SPACING_INFO;

/// A group with its place in the line.
struct LineMember {
  const CHAR_GROUP* group = nullptr;
  int index = -1;
};

class LINE_STRATEGY {
 public:
  virtual ~LINE_STRATEGY() = default;
  /// To be asked for the gaps of the line in their order, and only where there is one.
  virtual BreakKind classify_gap(const LineMember& left, const LineMember& right) = 0;
};

/// The one that suits the line. It goes on reading the line's cells.
std::unique_ptr<LINE_STRATEGY> make_line_strategy(const LINE_SPACING_INFO& info);

}  // namespace tevk
