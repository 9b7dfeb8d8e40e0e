#pragma once
// Boxes that may become frames, and how they get along with the zones and with each other.
#include <span>

#include "engine/model/outlines/node_colour.h"
#include "host/base/flags.h"
#include "host/base/geometry.h"
#include "host/image/image.h"

namespace tevk {

class CPage;
class POLY_REGN;

enum class FrameState : uint32_t {
  frame = 0x1,
  dropped = 0x4,
  grown = 0x8,     // over the text zones that crossed its border
  crossed = 0x10,  // by text zones
};

struct FRAME_CHECK {
  Flags<FrameState> state = FrameState::dropped;
  int colour = kNoColour;  // of the region
  tagRECT rect;
  int inner_count = 0;    // parts of text zones inside
  tagRECT inner;          // around these
  tagRECT min;            // the frame with all text zones that cross its border
  bool is_drawn = false;  // by lines, not by its colour alone

  bool is_dropped() const { return state.has(FrameState::dropped); }
  /// Whether it keeps its sides, whatever crosses them: a connector, a picture.
  bool is_fixed() const { return is_drawn && inner_count > 0; }
  void drop() { state = FrameState::dropped; }
};

/// The parts of which zones count: those of text, or those of tables and pictures.
enum class ZoneKind { text, table_or_graphic };

/// A box, or an area with a colour when colours are kept. All else is dropped from the start.
FRAME_CHECK init_frame_check(POLY_REGN& region, const Palette* palette, const CPage& page, bool retain_colours);

/// A box that only lines draw.
FRAME_CHECK init_frame_check(const tagRECT& box, const CPage& page);

/// Whether a region stands for the box around it, which has nothing else inside. That one is then protected like it.
bool stands_for_parent(POLY_REGN& region);

int count_crossing_zone_rects(const tagRECT& rect, const CPage& page, ZoneKind kind);
/// Moves the frame's sides in until no zone crosses them.
void shrink_frame_to_zones(FRAME_CHECK& check, const CPage& page, ZoneKind kind);

/// Of the first two frames whose texts overlap partly the one with less text goes. Tells whether there were any.
bool drop_overlapping_frame(std::span<FRAME_CHECK> checks);
/// Shrinks or drops frames until none cross each other. Tells whether one was dropped for another.
bool resolve_overlapping_frames(std::span<FRAME_CHECK> checks, const CPage& page);

/// Which of two rectangles lies in the other and fills nearly all of it: 1 or 2, 0 for neither.
int rects_nearly_equal(const tagRECT& a, const tagRECT& b);
/// Drops frames that lie closely in another one of their colour.
void drop_duplicate_frames(std::span<FRAME_CHECK> checks);
/// White or black for the text zones that a rectangle meets, as far as they have no colour.
void colour_zones_in_rect(CPage& page, const tagRECT& rect, bool white);

/// Whether a table reaches to all sides of a frame, or beyond, but for a part of an inch.
bool reaches_sides(const tagRECT& table, const tagRECT& frame, const CImage& image, int part);

}  // namespace tevk
