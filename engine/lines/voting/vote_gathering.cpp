/*
 * Turns the lines of the page and of the tree, and the edges of the page's zones, into records
 * kept apart by axis. Edges that rectangles of one zone share are cancelled first, so that they
 * don't count as borders. If the tree has no lines the gathering stops early, with neither zone
 * edges nor sorting. The crossings stay empty here; add_crossings fills them in later.
 */
#include "engine/lines/voting/vote_gathering.h"

#include <tuple>

#include "engine/lines/page/tree_lines.h"
#include "host/page/page.h"

namespace tevk {
namespace {

struct ZoneEdge {
  int side;
  int from;
  int to;
};

/// Keeps of two edges on one line what isn't common to both: there the zone goes on behind them.
void add_edge(std::vector<ZoneEdge>& edges, const ZoneEdge& edge) {
  // Touching is enough to meet, so pieces end to end become one: 0 to 50 and 50 to 100 give 0 to
  // 100.
  const auto known = std::ranges::find_if(
      edges, [&edge](const ZoneEdge& e) { return e.side == edge.side && e.from <= edge.to && edge.from <= e.to; });
  if (known == edges.end()) {
    edges.push_back(edge);
    return;
  }
  // Edges 0 to 100 and 40 to 60 leave 0 to 40 and 60 to 100. Two equal edges leave an empty one,
  // which edges_of erases at the end.
  const ZoneEdge before = {edge.side, std::min(known->from, edge.from), std::max(known->from, edge.from)};
  const ZoneEdge behind = {edge.side, std::min(known->to, edge.to), std::max(known->to, edge.to)};
  if (before.from == before.to) {
    *known = behind;
  } else if (behind.from == behind.to) {
    *known = before;
  } else if (before.to == behind.from) {
    *known = {edge.side, before.from, behind.to};
  } else {
    *known = before;
    edges.push_back(behind);
  }
}

std::vector<ZoneEdge> edges_of(const CZone& zone, Axis axis) {
  std::vector<ZoneEdge> edges;
  for (const tagRECT& rect : zone.rects()) {
    // The two sides of the first rectangle go in as they are, without being compared even with
    // each other.
    const bool is_first = edges.empty();
    const bool across = axis == Axis::horizontal;
    const int from = across ? rect.left : rect.top, to = across ? rect.right : rect.bottom;
    for (int side : {across ? rect.top : rect.left, across ? rect.bottom : rect.right}) {
      if (is_first) {
        edges.push_back({side, from, to});
      } else {
        add_edge(edges, {side, from, to});
      }
    }
  }
  std::erase_if(edges, [](const ZoneEdge& edge) { return edge.from == edge.to; });
  return edges;
}

VoteRecord make_record(const RLINE& line, LineSource source) { return {line, source, equation_of(line), {}}; }

void add_zone_edges(const CPage& page, Axis axis, std::vector<VoteRecord>& records) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    for (const ZoneEdge& edge : edges_of(page.OCRZone(i), axis)) {
      RLINE line;
      set_course(line, axis, {edge.from, edge.side, edge.to, edge.side});
      records.push_back(make_record(line, LineSource::zone));
    }
  }
}

}  // namespace

GatheredLines gather_lines(const CPage& page, const DLIST<POLY_BASE>& tree, const Palette* palette) {
  GatheredLines gathered;
  const auto add = [&gathered](const RLINE& line, LineSource source) {
    // A line that is both vertical and horizontal, or neither, counts as horizontal.
    const Axis axis = line.is_vertical() && !line.is_horizontal() ? Axis::vertical : Axis::horizontal;
    gathered.by_axis[static_cast<int>(axis)].push_back(make_record(line, source));
  };
  for (const RLINE& line : page.Lines()) add(line, LineSource::page);
  const std::vector<RLINE> engine_lines = lines_of_tree(tree, page, palette);
  gathered.has_engine_lines = !engine_lines.empty();
  if (engine_lines.empty()) return gathered;
  for (const RLINE& line : engine_lines) add(line, LineSource::engine);

  for (Axis axis : {Axis::horizontal, Axis::vertical}) {
    std::vector<VoteRecord>& records = gathered.by_axis[static_cast<int>(axis)];
    add_zone_edges(page, axis, records);
    // The sort is stable, so at the same place page lines come before engine lines and those
    // before zone edges, as they were added.
    std::ranges::stable_sort(records, {}, [axis](const VoteRecord& record) {
      const LineCourse course = record.course(axis);
      return std::tuple(course.side_from, course.to);
    });
  }
  return gathered;
}

}  // namespace tevk
