/*
 * Builds paragraph boxes from the letters of texts and keeps them apart from other contents.
 * Letters are handed out to the regions that host them and put into lines, and a paragraph is
 * parted where a line can't follow. Later the lines cut their room out of graphics, and paragraphs
 * that obstacles break up are split. All steps share one state: lines must exist before graphics
 * are carved, and blockers must be collected before blocked paragraphs are fixed. Paragraphs are
 * appended while others are in use, so the list must keep its elements in place.
 */
#include "engine/pdf/tags/paragraph_boxes.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/pdf/tags/tagged_graphics.h"

namespace tevk {
namespace {

/// Discards what a region with contents of its own covers, and the letters that it touches.
void take_out_leaves(TAGZONE_STATE& state, TZ_TEXT& text) {
  // The first region met decides whether the whole text goes at once. Otherwise the letters are
  // tested against all such regions together, and a text that has lost one is no longer intact.
  const auto leaf =
      std::ranges::find_if(state.leaves, [&text](const TZ_REGION& region) { return meets(region.shape, text.box); });
  if (leaf == state.leaves.end()) return;
  if (holds(leaf->shape, text.box)) {
    text.discarded = true;
    return;
  }
  const auto is_covered = [&state](const LETTER* letter) { return meets(state.leaf_shape, letter->box()); };
  if (std::erase_if(text.letters, is_covered) > 0) text.intact = false;
  text.discarded = text.letters.empty();
}

/// The letters of a text that lie in the region leave it. Nothing for a text that lies elsewhere.
std::optional<std::vector<const LETTER*>> take_letters_in(const TAGZONE_STATE& state, TZ_TEXT& text,
                                                          const TZ_REGION& host) {
  const bool is_page = &host == &state.root.front();
  const TRGV_Shape& shape = is_page ? state.holder_shape : host.shape;
  if (!is_page && !meets(shape, text.box)) return {};
  // For the page, inside means clear of the holders; for another host it means wholly within its
  // shape.
  const auto is_inside = [&](const I2BOX& box) { return is_page ? !meets(shape, box) : holds(shape, box); };
  if (is_inside(text.box)) return std::exchange(text.letters, {});
  std::vector<const LETTER*> taken, left;
  for (const LETTER* letter : text.letters) (is_inside(letter->box()) ? taken : left).push_back(letter);
  text.letters = std::move(left);
  return taken;
}

/// A container that a line of another paragraph crosses isn't one.
void drop_crossed_containers(TAGZONE_STATE& state, const TZ_PARAGBOX& box) {
  for (TZ_CONTAINER& container : state.containers) {
    if (container.discarded || &container == box.container) continue;
    // Sharing rows as well as columns means overlapping. The paragraph's box is tested first, as a
    // cheap way to skip its lines.
    if (!beside(container.box, box.box) || !stacked(container.box, box.box)) continue;
    container.discarded = std::ranges::any_of(box.lines, [&container](const I2BOX& line) {
      return beside(line, container.box) && stacked(line, container.box);
    });
    // The common shape has to follow, or the dropped container would go on counting as taken room.
    if (container.discarded) state.container_shape.Remove(to_rect(container.box));
  }
}

/// Whether a line can't follow the one above it in one paragraph: it stands higher, or far below.
bool is_parted(const I2BOX& line, const I2BOX& next) {
  constexpr int kMostRoom = 5;  // heights of the line
  // Below a line from 100 to 110, one that starts at 165 is 55 away, more than the 50 allowed. One
  // 12 high that ends at 103 is just 3 past the line's top, less than 4, so it stands higher.
  return next.bottom - line.top < next.height() / 3 || kMostRoom * line.height() < next.top - line.bottom;
}

void finish(TAGZONE_STATE& state, TZ_PARAGBOX& box) {
  box.shape.Insert(to_rect(box.box));
  drop_crossed_containers(state, box);
}

/// Puts the letters of a paragraph into lines; what can't follow becomes a paragraph of its own.
void build_paragbox_lines(TAGZONE_STATE& state, TZ_PARAGBOX& box) {
  // The letters are moved out because they are handed back one by one, to this paragraph or to the
  // parts that split off. There must be at least one, or an empty line would be stored.
  const std::vector<const LETTER*> letters = std::exchange(box.letters, {});
  TZ_PARAGBOX* current = &box;
  I2BOX line;
  const auto end_line = [&] {
    current->lines.push_back(line);
    current->box |= line;
  };
  for (const LETTER* letter : letters) {
    const I2BOX next = letter->box();
    if (line.is_empty() || beside(line, next)) {
      line |= next;
    } else {
      end_line();
      if (is_parted(line, next)) {
        // Both sides of the break stop being intact; add_part_of sees to the new one.
        current->intact = false;
        finish(state, *current);
        current = &add_part_of(state, *current);
      }
      line = next;
    }
    current->letters.push_back(letter);
  }
  end_line();
  finish(state, *current);
}

/// The room between two boxes; none when they overlap. Between those that lie across from each other it is a band as
/// wide as both, if `diagonal` is set.
std::optional<tagRECT> gap_rect(const I2BOX& a, const I2BOX& b, bool diagonal) {
  const bool side_by_side = beside(a, b), one_above = stacked(a, b);
  if (side_by_side && one_above) return {};
  if (side_by_side) {
    return tagRECT{std::min(a.right, b.right), std::min(a.top, b.top), std::max(a.left, b.left),
                   std::max(a.bottom, b.bottom)};
  }
  tagRECT gap{std::max(a.left, b.left), std::min(a.bottom, b.bottom), std::min(a.right, b.right),
              std::max(a.top, b.top)};
  if (one_above) return gap;
  if (!diagonal) return {};
  gap.left = std::min(a.left, b.left);
  gap.right = std::max(a.right, b.right);
  // Boxes that meet at one row would give a band without height.
  if (gap.top == gap.bottom) --gap.top;
  return gap;
}

void insert_with_margin(TRGV_Shape& shape, const tagRECT& rect) { shape.Insert(to_rect(with_margin(to_box(rect)))); }

void insert_lines(TRGV_Shape& shape, const TZ_PARAGBOX& box) {
  for (std::size_t i = 0; i < box.lines.size(); ++i) {
    insert_with_margin(shape, to_rect(box.lines[i]));
    if (i == 0) continue;
    if (const auto gap = gap_rect(box.lines[i - 1], box.lines[i], false)) insert_with_margin(shape, *gap);
  }
}

/// The room between paragraphs that follow each other closely.
std::optional<tagRECT> room_between(const TZ_PARAGBOX& before, const TZ_PARAGBOX& box) {
  const I2BOX &last = before.lines.back(), &first = box.lines.front();
  const int room = last.bottom < first.top ? first.top - last.bottom : last.top - first.bottom;
  if (room <= 0 || room >= last.height() + first.height()) return {};
  return gap_rect(last, first, true);
}

/// What lies between a paragraph and the room that it would take.
TRGV_Shape obstacles_of(const TAGZONE_STATE& state, const TZ_PARAGBOX& box) {
  TRGV_Shape obstacles;
  const auto add = [&](const TRGV_Shape& shape) {
    if (meets(shape, box.box)) obstacles.Union(shape);
  };
  add(state.blockers);
  add(walls_of(state, *box.host));
  add(containers_around(state, box));
  for (const TZ_GRAPHIC& graphic : state.graphics) {
    if (counts_in(graphic, *box.host)) add(graphic.shape);
  }
  for (const TZ_PARAGBOX& other : state.paragraphs) {
    if (&other != &box && counts_in(other, *box.host)) add(other.shape);
  }
  return obstacles;
}

/// Lines that something cuts leave the free part whole.
void take_out_cut_lines(const TZ_PARAGBOX& box, TRGV_Shape& free) {
  TRGV_Shape blocked(to_rect(box.box));
  // What remains is the part of the box that was lost. With lines at 0 to 10 and 15 to 25, a piece
  // from 8 to 18 grows to rows 0 to 25 within its own columns. The lines have to be in order from
  // top to bottom.
  blocked.Remove(free);
  for (const tagRECT& rect : blocked.GetRectArray()) {
    tagRECT widened = rect;
    auto line = std::ranges::find_if(box.lines, [&](const I2BOX& l) { return widened.top < l.bottom; });
    if (line != box.lines.end()) widened.top = std::min<int>(widened.top, line->top);
    line = std::find_if(line, box.lines.end(), [&](const I2BOX& l) { return widened.bottom < l.bottom; });
    if (line != box.lines.end() && line->top < widened.bottom) widened.bottom = line->bottom;
    if (widened != rect) free.Remove(widened);
  }
}

/// The parts that the pieces with text form together, joined by empty ones.
std::vector<TRGV_Shape> parts_of(std::vector<TRGV_Shape> text, std::vector<TRGV_Shape> empty) {
  std::vector<TRGV_Shape> parts;
  while (!text.empty()) {
    TRGV_Shape part = std::move(text.front());
    text.erase(text.begin());
    while (!text.empty()) {
      TRGV_Shape joined;
      const auto link = std::ranges::find_if(empty, [&](const TRGV_Shape& piece) {
        // The search stops at the first piece that fits, so `joined` then holds that union, and
        // the piece is used up.
        joined = part;
        joined.Union(text.front());
        joined.Union(piece);
        return joined.IsPizzaBox();
      });
      // Without a link to the next text this part ends, and a new one starts with that text.
      if (link == empty.end()) break;
      part = std::move(joined);
      empty.erase(link);
      text.erase(text.begin());
    }
    parts.push_back(std::move(part));
  }
  return parts;
}

/// What is free for a paragraph, in parts that hang together; one part when nothing has to be split.
std::vector<TRGV_Shape> free_parts(const TZ_PARAGBOX& box, TRGV_Shape free) {
  if (box.lines.size() < 2) return {};
  // This has to come before the sorting, so that the rest of a cut line doesn't count as a piece
  // with text.
  take_out_cut_lines(box, free);
  TRGV_Shape lines;
  for (const I2BOX& line : box.lines) lines.Insert(to_rect(line));
  std::vector<tagRECT> with_text, empty;
  for (const tagRECT& rect : free.GetRectArray()) (lines.IsIntersect(rect) ? with_text : empty).push_back(rect);
  return parts_of(merged_pieces(std::move(with_text)), merged_pieces(std::move(empty)));
}

void split_paragbox(TAGZONE_STATE& state, TZ_PARAGBOX& box, TRGV_Shape free) {
  const std::vector<TRGV_Shape> parts = free_parts(box, std::move(free));
  if (parts.size() < 2) {
    box.settled = true;
    return;
  }
  for (const TRGV_Shape& part : parts) {
    std::vector<const LETTER*> inside, left;
    // A letter goes to the first part that it touches, so none is given twice. Those that touch no
    // part stay behind in the discarded paragraph.
    for (const LETTER* letter : box.letters) (meets(part, letter->box()) ? inside : left).push_back(letter);
    box.letters = std::move(left);
    if (inside.empty()) continue;
    TZ_PARAGBOX& added = add_part_of(state, box);
    added.letters = std::move(inside);
    build_paragbox_lines(state, added);
  }
  box.discarded = true;
}

}  // namespace

TZ_PARAGBOX& add_part_of(TAGZONE_STATE& state, const TZ_PARAGBOX& box) {
  TZ_PARAGBOX& part = state.paragraphs.emplace_back();
  part.container = box.container;
  part.host = box.host;
  part.section = box.section;
  // The part stands at the end of the list, but it keeps the order of the paragraph that it comes
  // from.
  part.order = box.order;
  part.intact = false;
  return part;
}

void make_paragboxes(TAGZONE_STATE& state) {
  for (TZ_TEXT& text : state.texts) {
    if (!text.discarded) take_out_leaves(state, text);
  }
  for (TZ_REGION* host : host_regions(state)) {
    for (TZ_TEXT& text : state.texts) {
      if (text.discarded) continue;
      std::optional<std::vector<const LETTER*>> letters = take_letters_in(state, text, *host);
      if (!letters) continue;
      // This is set before it is copied below, so that a paragraph made from some of the letters
      // doesn't pass as intact. A text can give a paragraph to more than one host.
      if (!text.letters.empty()) text.intact = false;
      text.discarded = text.letters.empty();
      if (letters->empty()) continue;
      TZ_PARAGBOX& box = state.paragraphs.emplace_back();
      box.letters = std::move(*letters);
      box.container = text.container;
      box.host = host;
      box.section = text.section;
      box.order = text.order;
      box.intact = text.intact;
    }
  }
  // Building lines can append parts, which have their lines already, so the count is taken
  // beforehand.
  const std::size_t made = state.paragraphs.size();
  for (std::size_t i = 0; i < made; ++i) build_paragbox_lines(state, state.paragraphs[i]);
}

void carve_text_from_graphics(TAGZONE_STATE& state) {
  for (const TZ_REGION* host : host_regions(state)) {
    const auto is_hosted = [host](const TZ_GRAPHIC& graphic) { return counts_in(graphic, *host); };
    if (std::ranges::none_of(state.graphics, is_hosted)) continue;
    TRGV_Shape carved;
    const TZ_PARAGBOX* before = nullptr;
    for (const TZ_PARAGBOX& box : state.paragraphs) {
      if (!counts_in(box, *host)) continue;
      if (before) {
        if (const auto room = room_between(*before, box)) insert_with_margin(carved, *room);
      }
      insert_lines(carved, box);
      before = &box;
    }
    for (TZ_GRAPHIC& graphic : state.graphics) {
      if (!before || !is_hosted(graphic)) continue;
      graphic.shape.Remove(carved);
      graphic.box = bounds_of(graphic.shape);
      graphic.discarded = graphic.shape.IsEmpty();
    }
  }
}

void collect_blockers(TAGZONE_STATE& state) {
  // The shapes are copied as they are now; when lists grow afterwards, the blockers have to be
  // collected again.
  state.blockers = state.leaf_shape;
  for (const TZ_ITEMS& items : state.items) {
    if (!items.discarded) state.blockers.Union(items.shape);
  }
}

void fix_blocked_paragboxes(TAGZONE_STATE& state) {
  // Parts that a split appends aren't looked at again here.
  const std::size_t count = state.paragraphs.size();
  for (std::size_t i = 0; i < count; ++i) {
    TZ_PARAGBOX& box = state.paragraphs[i];
    if (box.discarded) continue;
    const TRGV_Shape obstacles = obstacles_of(state, box);
    if (!box.shape.IsIntersect(obstacles)) continue;
    TRGV_Shape free = box.shape;
    free.Remove(obstacles);
    // If the free part still passes IsPizzaBox, the paragraph isn't split, and its shape isn't
    // narrowed here either.
    if (!free.IsPizzaBox()) split_paragbox(state, box, std::move(free));
  }
}

}  // namespace tevk
