#pragma once
// Which candidates stay frames, beside the page's tables, pictures, lines and user zones.
#include <span>

#include "engine/zones/frames/frame_candidates.h"
#include "host/page/colour_word.h"

namespace tevk {

/// What the steps from candidates to frames share.
struct FrameStep {
  CPage& page;
  const Palette* palette;
  bool retain_colours;
  Colour page_colour = kUndefinedColour;  // of an area that covers the page

  /// White says nothing.
  void offer_page_colour(Colour colour);
};

/// Whether a rectangle reaches from edge to edge, but for a tenth of an inch.
bool covers_page(const tagRECT& rect, const CImage& image);

/// Drops frames that a table or a picture stands for. These take the frame's colour where they have none.
void CheckFrame(FrameStep& step, std::span<FRAME_CHECK> checks);
/// Drops frames that are thick lines.
void drop_line_frames(std::span<FRAME_CHECK> checks, const CPage& page);
/// On a page with user zones frames stay only inside of these.
void check_frames_against_user_zones(FrameStep& step, std::span<FRAME_CHECK> checks);

}  // namespace tevk
