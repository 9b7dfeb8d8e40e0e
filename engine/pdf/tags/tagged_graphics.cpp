/*
 * Fits pictures into the page: place_graphics finds their regions and takes out what others cover,
 * clip_graphics cuts them at containers and lists, and clean_graphics tidies the outlines. All
 * three work on state.graphics, where a split appends the new part at the end. Their loops go by
 * index and read the size anew, so that appended parts pass through the same step. A picture with
 * nothing left is marked as discarded but stays in its place.
 */
#include "engine/pdf/tags/tagged_graphics.h"

#include <algorithm>

namespace tevk {
namespace {

// A rectangle 10 wide is dropped and one 11 wide stays; a step of 10 can still be cut; a band is
// thin up to a height of 5.
constexpr int kNarrowest = 11, kLargestStep = 10, kThinBand = 5;  // pixels

/// What is left after something was taken away; a picture without area is discarded.
void keep_rest(TZ_GRAPHIC& graphic) {
  if (graphic.shape.IsEmpty()) {
    graphic.discarded = true;
  } else {
    graphic.box = bounds_of(graphic.shape);
  }
}

/// The part of a picture that becomes one of its own.
TZ_GRAPHIC& split_off(TAGZONE_STATE& state, const TZ_GRAPHIC& from, TRGV_Shape part) {
  // `from` and the references held by callers are used after this append, so the container must
  // keep references valid while it grows at the end, as std::deque does.
  TZ_GRAPHIC& graphic = state.graphics.emplace_back();
  graphic.container = from.container;
  graphic.host = from.host;
  graphic.section = from.section;
  graphic.shape = std::move(part);
  graphic.box = bounds_of(graphic.shape);
  return graphic;
}

void split_graphic_by_region(TAGZONE_STATE& state, TZ_GRAPHIC& graphic, TZ_REGION& region) {
  TRGV_Shape inside = graphic.shape;
  graphic.shape.Remove(region.shape);
  // Nothing is left outside, so the region covers the whole picture: it gets its shape back and
  // needs no split.
  if (graphic.shape.IsEmpty()) {
    graphic.shape = std::move(inside);
    graphic.box = bounds_of(graphic.shape);
    graphic.host = &region;
    return;
  }
  graphic.box = bounds_of(graphic.shape);
  // Taking the outer rest from the copy leaves just the overlap, which becomes a picture hosted by
  // the region.
  inside.Remove(graphic.shape);
  split_off(state, graphic, std::move(inside)).host = &region;
}

void split_graphic_by_container(TAGZONE_STATE& state, TZ_GRAPHIC& graphic, TZ_CONTAINER& container) {
  TRGV_Shape outside = graphic.shape;
  // The outer part is cut with the margin and the inner one without, so the strip between them
  // goes to neither.
  outside.Remove(to_rect(with_margin(container.box)));
  TRGV_Shape inside = graphic.shape;
  inside.InterSection(to_rect(container.box));
  if (inside.IsEmpty()) {
    graphic.shape = std::move(outside);
    graphic.container = nullptr;
    return keep_rest(graphic);
  }
  graphic.shape = std::move(inside);
  graphic.box = bounds_of(graphic.shape);
  // split_off copies the old container, which the outer part must not keep.
  if (!outside.IsEmpty()) split_off(state, graphic, std::move(outside)).container = nullptr;
  graphic.container = &container;
}

/// A side of shapes, as the left one: right sides are looked at in a mirror.
struct Side {
  // On the right side, a rectangle from 10 to 50 has edge -50 and far edge -10; rect() turns these
  // back into 10 to 50.
  bool is_right;

  int edge(const tagRECT& rect) const { return is_right ? -rect.right : rect.left; }
  int far_edge(const tagRECT& rect) const { return is_right ? -rect.left : rect.right; }
  tagRECT rect(int from, int top, int to, int bottom) const {
    return is_right ? tagRECT{-to, top, -from, bottom} : tagRECT{from, top, to, bottom};
  }
};

/// The small steps of one side, cut straight.
std::vector<tagRECT> small_steps(std::span<const tagRECT> rects, Side side) {
  std::vector<tagRECT> cuts;
  struct Run {
    int edge, far_edge, top, bottom;
  };
  const auto run_of = [&side](const tagRECT& rect) {
    return Run{side.edge(rect), side.far_edge(rect), rect.top, rect.bottom};
  };
  // A run is the stretch of rectangles whose edge is straight so far. The first rectangle must
  // exist, which cut_steps sees to.
  Run run = run_of(rects[0]);
  for (std::size_t i = 1; i < rects.size(); ++i) {
    const tagRECT& rect = rects[i];
    const int edge = side.edge(rect), step = edge - run.edge;
    // The neighbour beyond a step must reach inward past the new edge. If it ended at 98 with
    // run.edge at 100, the strip would be all that joins it to the rest, and the cut would part
    // the shape.
    const bool ends_outside = i + 1 == rects.size() || side.far_edge(rects[i + 1]) > run.edge;
    const bool began_outside = i == 1 || side.far_edge(rects[i - 2]) > edge;
    if (step < 0 && step >= -kLargestStep && ends_outside) {
      // The rectangle sticks out: with run.edge 100 and edge 94, it loses the strip from 94 to
      // 100.
      cuts.push_back(side.rect(edge, rect.top, run.edge, rect.bottom));
    } else if (step > 0 && step <= kLargestStep && began_outside) {
      // The run sticks out: with run.edge 100 and edge 106, it loses the strip from 100 to 106 and
      // goes on at 106.
      cuts.push_back(side.rect(run.edge, run.top, edge, run.bottom));
      run.edge = edge;
    } else if (step != 0) {
      // A step that isn't cut stays in the outline and starts a new run.
      run = run_of(rect);
      continue;
    }
    run.top = std::min(run.top, rect.top);
    run.bottom = rect.bottom;
    run.far_edge = std::max(run.far_edge, side.far_edge(rect));
  }
  return cuts;
}

void cut_steps(TRGV_Shape& shape, Side side) {
  if (shape.GetRectCount() < 2) return;
  // The cuts are all gathered before the first Remove, which changes the rectangles they are
  // worked out from.
  for (const tagRECT& cut : small_steps(shape.GetRectArray(), side)) shape.Remove(cut);
}

void drop_thin_bands(TRGV_Shape& shape) {
  const std::span<const tagRECT> rects = shape.GetRectArray();
  const auto is_high = [](const tagRECT& rect) { return rect.height() > kThinBand; };
  const auto first = std::ranges::find_if(rects, is_high);
  // Heights of 3, 40, 4, 30 and 5 leave 40, 4 and 30: thin bands go only at the top and bottom.
  // Without a high band, `first` is the end and `last` the beginning, so the loop below needs its
  // `<` to leave the rest empty.
  const auto last = std::find_if(rects.rbegin(), rects.rend(), is_high).base();
  TRGV_Shape rest;
  for (auto rect = first; rect < last; ++rect) rest.Insert(*rect);
  shape = std::move(rest);
}

void clean_graphic(TAGZONE_STATE& state, TZ_GRAPHIC& graphic) {
  std::vector<tagRECT> rects(graphic.shape.GetRectArray().begin(), graphic.shape.GetRectArray().end());
  if (std::erase_if(rects, [](const tagRECT& rect) { return rect.width() < kNarrowest; }) > 0) {
    graphic.shape.SetEmpty();
    for (const tagRECT& rect : rects) graphic.shape.Insert(rect);
    keep_rest(graphic);
    if (graphic.discarded) return;
  }
  if (!graphic.shape.IsPizzaBox()) {
    std::vector<TRGV_Shape> pieces = merged_pieces(std::move(rects));
    // The picture keeps the first piece; the others are cleaned when the loop of clean_graphics
    // gets to them.
    for (std::size_t i = 1; i < pieces.size(); ++i) split_off(state, graphic, std::move(pieces[i]));
    graphic.shape = std::move(pieces.front());
    graphic.box = bounds_of(graphic.shape);
  }
  drop_thin_bands(graphic.shape);
  cut_steps(graphic.shape, {.is_right = false});
  cut_steps(graphic.shape, {.is_right = true});
  graphic.discarded = graphic.shape.IsEmpty();
}

}  // namespace

std::vector<TRGV_Shape> merged_pieces(std::vector<tagRECT> rects) {
  std::vector<TRGV_Shape> pieces;
  while (!rects.empty()) {
    TRGV_Shape piece(rects.front());
    rects.erase(rects.begin());
    // Goes over the rectangles once and takes each whose union with the piece still passes
    // IsPizzaBox. One that doesn't fit waits for a later piece, so A, B, C can give A with C, then
    // B.
    std::erase_if(rects, [&piece](const tagRECT& rect) {
      TRGV_Shape joined = piece;
      joined.Insert(rect);
      if (!joined.IsPizzaBox()) return false;
      piece = std::move(joined);
      return true;
    });
    pieces.push_back(std::move(piece));
  }
  return pieces;
}

void subtract_from_graphic(TZ_GRAPHIC& graphic, const TRGV_Shape& shape) {
  // The margin goes round each rectangle, not round the bounds, so a picture may remain in the
  // notches of the shape.
  for (const tagRECT& rect : shape.GetRectArray()) graphic.shape.Remove(to_rect(with_margin(to_box(rect))));
  keep_rest(graphic);
}

void place_graphics(TAGZONE_STATE& state) {
  for (std::size_t i = 0; i < state.graphics.size(); ++i) {
    TZ_GRAPHIC& graphic = state.graphics[i];
    if (graphic.discarded) continue;
    graphic.shape.Remove(state.leaf_shape);
    keep_rest(graphic);
    if (!graphic.discarded && meets(state.holder_shape, graphic.box)) {
      for (TZ_REGION& holder : state.holders) {
        // When several holders hold the box, the last one becomes the host. After a split, the
        // next holders are tested against the box of what is left.
        if (holds(holder.shape, graphic.box)) {
          graphic.host = &holder;
        } else if (meets(holder.shape, graphic.box)) {
          split_graphic_by_region(state, graphic, holder);
        }
      }
    }
    if (!graphic.host && state.root_usable) graphic.host = &state.root.front();
    graphic.discarded = graphic.discarded || !graphic.host;
    for (std::size_t k = i + 1; k < state.graphics.size() && !graphic.discarded; ++k) {
      const TZ_GRAPHIC& later = state.graphics[k];
      if (later.discarded || !graphic.shape.IsIntersect(later.shape)) continue;
      // Where two pictures overlap, the later one keeps the area.
      graphic.shape.Remove(later.shape);
      keep_rest(graphic);
    }
  }
}

void clip_graphics(TAGZONE_STATE& state) {
  for (std::size_t i = 0; i < state.graphics.size(); ++i) {
    TZ_GRAPHIC& graphic = state.graphics[i];
    for (TZ_CONTAINER& container : state.containers) {
      // The picture's own container is left out, or the inner part of a split would be cut at it
      // again.
      const bool crosses = !graphic.discarded && !container.discarded && &container != graphic.container &&
                           meets(graphic.shape, container.box);
      if (crosses) split_graphic_by_container(state, graphic, container);
    }
    for (const TZ_ITEMS& items : state.items) {
      const bool crosses = !graphic.discarded && !items.discarded && meets(graphic.shape, items.box);
      if (crosses) subtract_from_graphic(graphic, items.shape);
    }
  }
}

void clean_graphics(TAGZONE_STATE& state) {
  for (std::size_t i = 0; i < state.graphics.size(); ++i) {
    if (!state.graphics[i].discarded) clean_graphic(state, state.graphics[i]);
  }
}

}  // namespace tevk
