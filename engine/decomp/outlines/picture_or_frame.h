#pragma once
// Picture or frame? Large ink that is no letter:
//
//   ink                                                 | is
//   along its box, with paper inside                    | a frame: `is_frame`, `is_big_frame`, `is_sparse_frame`
//   the same, and the content reaches a side            | a frame round content: `is_frame_round_content`
//   round text regions                                  | a frame of the page: `runs_round_text`
//   throughout a box that isn't long                    | a picture: `is_black_block`
//   the same with a few white spots in no lines         | a dark photograph: `is_dark_picture`
//   thick, or round several areas, over an inch and more| a chart or circuit: `is_drawing`
//
// A `thorough` search, as for tables and vertical text, takes fewer for frames.
#include "engine/decomp/outlines/outline_measures.h"
#include "engine/model/outlines/chain_outline.h"

namespace tevk {

class PIXELS;
class POLY_REGN;
struct SubtreeStats;

/// An outline under judgement, with what the tests need again and again.
struct JudgedOutline {
  explicit JudgedOutline(POLY_STEP& node)
      : outline(node), width(node.box.width()), height(node.box.height()), shape(node) {}

  POLY_STEP& outline;
  int width;
  int height;
  InkShape shape;
};

/// Whether the outline runs along its box.
bool is_frame(const JudgedOutline& judged);
/// Whether the box ends at the page's edge, as the black does that a scanner adds round a sheet.
bool reaches_edge(const I2BOX& box, I2BOX page);
/// Ink over more than an inch both ways that is too thick for lines or runs round several areas: the bars of a chart
/// with its axes, a circuit. It is no frame and doesn't reach the page's edge.
bool is_drawing(const POLY_STEP& outline, const PIXELS& page);
/// A frame too large for a letter.
bool is_big_frame(const JudgedOutline& judged, int resolution, bool thorough);
/// In a thorough search, only a frame whose content touches a side nearly, or consists of more than frames.
bool is_frame_round_content(const JudgedOutline& judged, bool thorough);
/// A square with a solid smaller square in it.
bool is_checkbox_mark(const JudgedOutline& judged);
/// Holds hardly anything large but thin things, or thick sides round frames.
bool is_sparse_frame(const JudgedOutline& judged, int resolution);

/// Whether a text region lies in the outline's box, but for the one that the outline stands in. The ink of a graphic
/// must run round it too: a label may stand beside a chart.
bool runs_round_text(const POLY_BASE& outline, const ISLIST<POLY_REGN>& text_regions, const I2BOX& page);

/// A black rectangle, such as a dark photograph: it runs along its box as a frame does, but is ink throughout. Bars and
/// the scanner's black beside the page are longer.
bool is_black_block(const POLY_BASE& node, int resolution);

/// A black box with a few white spots that stand in no lines, not white text. `stats` is the box's content.
bool is_dark_picture(const POLY_REGN& box, const SubtreeStats& stats);

}  // namespace tevk
