/*
 * Reworks the shapes of paragraphs that collide with something, one host region at a time. A first
 * pass marks paragraphs as settled when they meet walls, pictures, foreign containers or one
 * another. Marked ones are rebuilt line by line, split where two lines can't be joined, cut back
 * to what others leave them, and at last have the notches in their sides filled. HostRegion keeps
 * its own unions of walls and pictures, which must shrink together with the shared blockers and
 * graphics.
 */
#include "engine/pdf/tags/paragraph_shapes.h"

#include <algorithm>

#include "engine/params/pdf.h"
#include "engine/pdf/tags/line_connection.h"
#include "engine/pdf/tags/paragraph_boxes.h"
#include "engine/pdf/tags/tag_views.h"
#include "engine/pdf/tags/tagged_graphics.h"

namespace tevk {
namespace {

TRGV_Shape shape_of(const std::vector<I2BOX>& boxes) {
  TRGV_Shape shape;
  for (const I2BOX& box : boxes) shape.Insert(to_rect(box));
  return shape;
}

/// The box whose lines lie in the common area keeps it; both give it up when both have lines there.
void resolve_paragbox_overlap(TZ_PARAGBOX& a, TZ_PARAGBOX& b) {
  TRGV_Shape rest = a.shape, common = a.shape;
  rest.Remove(b.shape);
  common.Remove(rest);
  const TRGV_Shape lines_a = shape_of(a.lines), lines_b = shape_of(b.lines);
  const auto give_up = [&common](TZ_PARAGBOX& box, const TRGV_Shape& lines) {
    box.settled = true;
    box.shape.Remove(common);
    box.shape.Union(lines);
  };
  const bool is_in_b = common.IsIntersect(lines_b);
  if (common.IsIntersect(lines_a)) {
    give_up(b, lines_b);
    if (!is_in_b) return;
  } else if (!is_in_b && (a.settled || b.settled)) {
    // Neither has lines here and one is marked already: shape_paragbox will rebuild that one from
    // its lines, with the other as an obstacle. With no mark on either, a gives way.
    return;
  }
  give_up(a, lines_a);
}

/// Fills the notches of one side of a shape where nothing else lies.
void fill_side(TRGV_Shape& shape, bool is_right, const TRGV_Shape& obstacles) {
  // Right edges are negated so that the smaller value lies further out on both sides: 300 and 280
  // become -300 and -280.
  const auto edge = [is_right](const tagRECT& rect) { return is_right ? -rect.right : rect.left; };
  const auto notch_in = [is_right](const tagRECT& inner, const tagRECT& outer) {
    return is_right ? tagRECT{inner.right, inner.top, outer.right, inner.bottom}
                    : tagRECT{outer.left, inner.top, inner.left, inner.bottom};
  };
  const auto take = [](tagRECT& run, const tagRECT& rect) {
    run = {std::min(run.left, rect.left), run.top, std::max(run.right, rect.right), rect.bottom};
  };
  std::vector<tagRECT> runs;
  for (const tagRECT& rect : shape.GetRectArray()) {
    if (!runs.empty() && edge(runs.back()) == edge(rect)) {
      take(runs.back(), rect);
    } else {
      runs.push_back(rect);
    }
  }
  tagRECT run = runs.front();
  for (std::size_t i = 1; i < runs.size(); ++i) {
    const tagRECT& next = runs[i];
    const tagRECT notch = edge(run) < edge(next) ? notch_in(next, run) : notch_in(run, next);
    // An obstacle keeps the whole notch open, and the comparison starts afresh with the next run.
    // A filled notch joins both runs: for left edges 40 and 20, the strip from 20 to 40 beside the
    // upper run is added, and the joined run goes on with 20.
    if (obstacles.IsIntersect(notch)) {
      run = next;
    } else {
      shape.Insert(notch);
      take(run, next);
    }
  }
}

void FillHoles(TZ_PARAGBOX& box, const TRGV_Shape& obstacles) {
  // A single rectangle has no notch, and an empty shape would leave fill_side without a first run.
  if (box.shape.GetRectCount() < 2) return;
  fill_side(box.shape, false, obstacles);
  fill_side(box.shape, true, obstacles);
}

/// One region of the page, and what stands in it beside paragraphs.
class HostRegion {
 public:
  HostRegion(TAGZONE_STATE& state, TZ_REGION& host) : state_(state), host_(host), walls_(walls_of(state, host)) {
    walls_.Union(state.blockers);
    for (const TZ_GRAPHIC& graphic : state.graphics) {
      if (counts_in(graphic, host)) graphics_.Union(graphic.shape);
    }
  }

  void complete() {
    settle_overlaps();
    // The call has to stand first: it does the shaping, and behind the debug switch it would be
    // skipped.
    if (shape_settled() && pparse_PDF_tagged_debugdetailwin) {
      show_tagged_records(state_, "Paragboxes before FillHoles");
    }
    for_settled([this](TZ_PARAGBOX& box) { FillHoles(box, obstacles_of(box)); });
  }

 private:
  template <class Visit>
  void for_settled(Visit visit) {
    // Visits may add paragraphs.
    for (std::size_t i = 0; i < state_.paragraphs.size(); ++i) {
      TZ_PARAGBOX& box = state_.paragraphs[i];
      if (counts_in(box, host_) && box.settled) visit(box);
    }
  }
  /// Those behind a paragraph in the list that meet it.
  template <class Visit>
  void for_later(const TZ_PARAGBOX& box, Visit visit) {
    bool is_later = false;
    for (TZ_PARAGBOX& other : state_.paragraphs) {
      // Tested anew for each candidate, since a visit may discard the paragraph or shrink its
      // shape.
      if (is_later && !box.discarded && counts_in(other, host_) && other.shape.IsIntersect(box.shape)) visit(other);
      is_later = is_later || &other == &box;
    }
  }

  TRGV_Shape obstacles_of(const TZ_PARAGBOX& box) const;
  void settle_overlaps();
  bool shape_settled();
  void shape_paragbox(TZ_PARAGBOX& box);
  void split_at(TZ_PARAGBOX& box, std::size_t line);
  void trim_item_margins();
  void trim_side(TZ_ITEMS& items, const TRGV_Shape& paragraphs, bool is_bottom);
  void take_area(TZ_PARAGBOX& box);

  TAGZONE_STATE& state_;
  TZ_REGION& host_;
  TRGV_Shape walls_;
  TRGV_Shape graphics_;
};

/// All that lies within the bounds of a paragraph and isn't of it.
TRGV_Shape HostRegion::obstacles_of(const TZ_PARAGBOX& box) const {
  I2BOX area = with_margin(box.box);
  if (!box.shape.IsEmpty()) area |= bounds_of(box.shape);
  TRGV_Shape obstacles;
  const auto add = [&](const TRGV_Shape& shape) {
    if (meets(shape, area)) obstacles.Union(shape);
  };
  add(walls_);
  add(graphics_);
  add(containers_around(state_, box));
  for (const TZ_PARAGBOX& other : state_.paragraphs) {
    if (&other != &box && counts_in(other, host_)) add(other.shape);
  }
  return obstacles;
}

void HostRegion::settle_overlaps() {
  for (TZ_PARAGBOX& box : state_.paragraphs) {
    if (!counts_in(box, host_)) continue;
    box.settled = box.settled || box.shape.IsIntersect(walls_) || box.shape.IsIntersect(graphics_) ||
                  box.shape.IsIntersect(containers_around(state_, box));
    for_later(box, [&box](TZ_PARAGBOX& later) { resolve_paragbox_overlap(box, later); });
  }
}

/// False when no paragraph needed a shape.
bool HostRegion::shape_settled() {
  bool has_shaped = false;
  for_settled([&](TZ_PARAGBOX& box) {
    shape_paragbox(box);
    has_shaped = true;
  });
  // This belongs between the two passes: take_area cuts the walls out of the paragraphs, and would
  // also cut off what reaches into a margin that hasn't been given up yet.
  if (!state_.items.empty()) trim_item_margins();
  for_settled([this](TZ_PARAGBOX& box) { take_area(box); });
  return has_shaped;
}

void HostRegion::shape_paragbox(TZ_PARAGBOX& box) {
  const TRGV_Shape obstacles = obstacles_of(box);
  box.shape.SetEmpty();
  I2BOX line = box.lines.front();
  for (std::size_t i = 1; i < box.lines.size(); ++i) {
    box.shape.Insert(to_rect(line));
    const auto joined = connect_lines(line, box.lines[i], box.box, obstacles);
    if (!joined) return split_at(box, i);
    box.shape.Insert(to_rect(joined->first));
    // Tried on a copy: when the room spoils the shape, split_at still finds one that ends with the
    // line before i.
    TRGV_Shape whole = box.shape;
    whole.Insert(joined->room);
    if (!whole.IsPizzaBox()) return split_at(box, i);
    box.shape = std::move(whole);
    line = joined->second;
  }
  box.shape.Insert(to_rect(line));
}

/// The lines from this one on become a paragraph of their own.
void HostRegion::split_at(TZ_PARAGBOX& box, std::size_t line) {
  // Expects box.shape to cover just what precedes the line. The new part is marked as settled so
  // that for_settled has it shaped from its own lines; until then its bounding rectangle stands
  // in.
  TZ_PARAGBOX& rest = add_part_of(state_, box);
  rest.settled = true;
  rest.lines.assign(box.lines.begin() + line, box.lines.end());
  for (const I2BOX& one : rest.lines) rest.box |= one;
  rest.shape = TRGV_Shape(to_rect(rest.box));
  const auto first =
      std::ranges::find_if_not(box.letters, [&box](const LETTER* letter) { return holds(box.shape, letter->box()); });
  rest.letters.assign(first, box.letters.end());
  box.letters.erase(first, box.letters.end());
  box.lines.resize(line);
  box.box = bounds_of(box.shape);
  box.intact = false;
}

/// Lists and tables give up the margins that paragraphs reach into.
void HostRegion::trim_item_margins() {
  TRGV_Shape paragraphs;
  for (const TZ_PARAGBOX& box : state_.paragraphs) {
    if (counts_in(box, host_)) paragraphs.Union(box.shape);
  }
  if (paragraphs.IsEmpty()) return;
  for (TZ_ITEMS& items : state_.items) {
    if (!counts_in(items, host_)) continue;
    trim_side(items, paragraphs, false);
    trim_side(items, paragraphs, true);
  }
}

void HostRegion::trim_side(TZ_ITEMS& items, const TRGV_Shape& paragraphs, bool is_bottom) {
  I2BOX inner;
  for (const I2BOX& item : items.items) inner |= item;
  I2BOX& box = items.box;
  // The strip is the outer margin, at most kMargin deep. With box.bottom 200 and inner.bottom 190
  // it starts at 195: a paragraph that enters it from 197 on moves the bottom to 197, while one
  // that is there from 195 on reaches right through and changes nothing.
  tagRECT strip = to_rect(box);
  if (is_bottom) {
    if (box.bottom <= inner.bottom) return;
    strip.top = std::max(inner.bottom - 1, box.bottom - kMargin);
  } else {
    if (box.top >= inner.top) return;
    strip.bottom = std::min(inner.top + 1, box.top + kMargin);
  }
  if (!paragraphs.IsIntersect(strip)) return;
  TRGV_Shape reached = paragraphs;
  reached.InterSection(strip);
  const tagRECT area = reached.GetBoundRectangle();
  tagRECT band = to_rect(box);
  if (is_bottom) {
    if (area.top <= strip.top) return;
    band.top = area.top;
    box.bottom = clamp_coordinate(area.top);
  } else {
    if (area.bottom >= strip.bottom) return;
    band.bottom = area.bottom;
    box.top = clamp_coordinate(area.bottom);
  }
  items.shape = TRGV_Shape(to_rect(box));
  // Both must let go of the band: later hosts build their walls from the blockers, and take_area
  // cuts this host's paragraphs by walls_.
  state_.blockers.Remove(band);
  walls_.Remove(band);
}

/// Leaves to a paragraph what others don't need, and takes that from the pictures.
void HostRegion::take_area(TZ_PARAGBOX& box) {
  box.shape.Remove(walls_);
  for_later(box, [&box](TZ_PARAGBOX& later) {
    // Of two equal shapes the later one goes, while in a partial overlap the earlier paragraph
    // yields the common ground.
    if (box.shape.IsContain(later.shape)) {
      later.discarded = true;
    } else if (later.shape.IsContain(box.shape)) {
      box.discarded = true;
    } else {
      box.shape.Remove(later.shape);
    }
  });
  if (box.discarded) return;
  for (TZ_GRAPHIC& graphic : state_.graphics) {
    if (counts_in(graphic, host_) && graphic.shape.IsIntersect(box.shape)) subtract_from_graphic(graphic, box.shape);
  }
  // This union was made once, in the constructor. If it kept the area, obstacles_of would hold the
  // paragraph's own ground against it in FillHoles.
  graphics_.Remove(box.shape);
  if (box.live_container()) return;
  // Without a live container of its own, the paragraph ends those that it meets. Their boxes must
  // leave container_shape too, because containers_around hands that out as an obstacle.
  for (TZ_CONTAINER& container : state_.containers) {
    if (container.discarded || !meets(box.shape, container.box)) continue;
    container.discarded = true;
    state_.container_shape.Remove(to_rect(container.box));
  }
}

}  // namespace

void complete_paragboxes(TAGZONE_STATE& state) {
  for (TZ_REGION* host : host_regions(state)) HostRegion(state, *host).complete();
}

}  // namespace tevk
