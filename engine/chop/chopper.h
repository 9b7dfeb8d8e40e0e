#pragma once
// Choppers: ways to cut a badly recognised character in two. Each result remembers which of them is to be tried next.
#include <array>
#include <optional>

#include "engine/model/cuts/chop.h"
#include "host/base/geometry.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;
class CHAR_RESULT;
class PIXELS;
class POLY_REGN;
struct DEBUG_CHANNEL;

/// What a chopper looks at.
struct ChopperInput {
  CHAR_RESULT& cell;
  const DLIST<CHAR_GROUP>& groups;  // of the region
  int pitch = 0;                    // of the region, in pixels
};

/// A place to cut, from `start` to `start` + `vector`, and what the chopper wants to remember until it cuts there.
struct ChopperCut {
  I2COORD start;
  I2COORD vector;
  I2COORD side;  // the direction in which left and right are told apart

  int divide = 0;    // sepchop: twice the place between the two clusters of outlines
  int slant = 1;     // sepchop: rows to a column in which they lean; 1 for upright
  OwnedChops chain;  // vecchop: the chops to cut at, in order
};

/// Of a chopper's flags: its cuts may lie close to the sides of a group. This one alone counts outside the debug focus
/// box.
constexpr uint32_t kCutsAnywhere = 0x80000000;

struct CHOPPER {
  const char* name = nullptr;
  const DEBUG_CHANNEL* channel = nullptr;  // switches it on and off
  uint32_t flags = 0;                      // `kCutsAnywhere`, and what the chopper itself understands
  bool has_more = false;                   // asked again, it finds another cut

  void (*option_callback)(uint32_t flags) = nullptr;  // is told the flags before each cut

  // One of both finds the next cut: on a bitmap of the cell with a pixel around it, or on the cell's outlines.
  std::optional<ChopperCut> (*image_cut)(const ChopperInput& input, const PIXELS& image) = nullptr;
  std::optional<ChopperCut> (*find_cut)(const ChopperInput& input) = nullptr;
  /// Cuts the group at the iterator and answers its new right neighbour, null when nothing was cut. Without it, groups
  /// are cut along the straight line.
  CHAR_GROUP* (*split)(ChopperCut& cut, DLIST_ITERATOR<CHAR_GROUP>& place, POLY_REGN& region) = nullptr;

  bool can_cut() const { return image_cut || find_cut; }
};

/// Results count on from the first to the last of these; then every chopper was tried.
enum ChopStage { kKnownLetterChop, kStemChop, kSeparatorChop, kVectorChop, kCutPathChop, kChopStageCount };

/// By stage. The one for known letters has no functions until a program that knows letters enters them.
std::array<CHOPPER, kChopStageCount>& chopper_registry();
/// Sets the chopper's flags, and tells them to it.
void chopper_record_set_arg(CHOPPER& chopper, uint32_t flags);
/// Whether some chopper is left for the cell.
bool chopper_may_retry(const CHAR_RESULT& cell);

}  // namespace tevk
