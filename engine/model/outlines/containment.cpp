// Which nodes lie inside another one.
#include <algorithm>
#include <numeric>
#include <unordered_set>

#include "host/base/list_moves.h"

#include "engine/model/outlines/outline_node.h"

namespace tevk {
namespace {

/// Moves the probe's point along its node's own outline.
void step_on(ENCLOSURE_PROBE& probe) { probe.point += probe.node->step_at(probe.step++); }

/// Judges a single node by all points that its walk has still ahead.
bool most_points_inside(const POLY_BASE& container, ENCLOSURE_PROBE at, PROBE_ROWS& rows) {
  std::vector<ENCLOSURE_PROBE> ahead(static_cast<std::size_t>(at.node->step_count - at.step));
  for (ENCLOSURE_PROBE& probe : ahead) {
    probe = at;
    step_on(at);
  }
  container.classify_probes(ahead, rows);
  auto inside = std::ranges::count_if(ahead, [](const ENCLOSURE_PROBE& probe) { return probe.result != 0; });
  return inside > static_cast<std::ptrdiff_t>(ahead.size() / 2);
}

/// Calls `take` for every node of the list that lies inside the container.
template <class List, class Take>
void find_enclosed(const POLY_BASE& container, const List& source, Take take) {
  std::vector<ENCLOSURE_PROBE> probes;
  for (POLY_BASE* node : source) {
    if (node != &container && container.box.contains(node->box.centre())) probes.push_back({node, 0, node->start});
  }
  PROBE_ROWS rows;
  // A start point that touches the container tells nothing: such nodes are followed until a point does.
  while (probes.size() > 1) {
    container.classify_probes(probes, rows);
    std::size_t kept = 0;
    for (ENCLOSURE_PROBE& probe : probes) {
      if (probe.result == 0) continue;
      bool undecided = probe.result == kOnOutline && probe.step < probe.node->step_count;
      if (undecided) step_on(probe);
      if (undecided && probe.step < probe.node->step_count) {
        probes[kept++] = probe;
      } else {
        take(probe.node);
      }
    }
    probes.resize(kept);
  }
  if (probes.size() == 1 && most_points_inside(container, probes[0], rows)) take(probes[0].node);
}

}  // namespace

void PROBE_ROWS::file(std::span<ENCLOSURE_PROBE> probes, const I2BOX& container) {
  probes_ = probes;
  top_ = container.top;
  // The first place counts what lies above the container, the last one what lies below.
  const int rows = container.height() + 1;
  auto place = [this, rows](const ENCLOSURE_PROBE& probe) { return std::clamp(probe.point.y - top_ + 1, 0, rows + 1); };
  first_.assign(static_cast<std::size_t>(rows) + 3, 0);
  for (const ENCLOSURE_PROBE& probe : probes) ++first_[place(probe) + 1];
  std::partial_sum(first_.begin(), first_.end(), first_.begin());
  unsorted_.assign(probes.begin(), probes.end());
  for (ENCLOSURE_PROBE& probe : unsorted_) {
    probe.result = 0;
    probes[first_[place(probe)]++] = probe;
  }
  // Each place has moved on to the start of the next one: row 0 of the container now starts at first_[0].
  first_.resize(static_cast<std::size_t>(rows) + 1);
  for (int y = container.top; y <= container.bottom; ++y) {
    std::ranges::sort(row(y), {}, [](const ENCLOSURE_PROBE& probe) { return probe.point.x; });
  }
}

void POLY_BASE::take_enclosed(DLIST<POLY_BASE>& source, DLIST<POLY_BASE>& out) {
  find_enclosed(*this, source, [&](POLY_BASE* node) {
    source.remove(node);
    out.append_at_end(node);
  });
}

void POLY_BASE::take_enclosed_slist(ISLIST<POLY_BASE>& source, ISLIST<POLY_BASE>& out) {
  std::unordered_set<const POLY_BASE*> taken;
  find_enclosed(*this, source, [&](POLY_BASE* node) {
    taken.insert(node);
    out.append_at_end(node);
  });
  if (taken.empty()) return;
  take_matching(
      source, [&taken](const POLY_BASE& node) { return taken.contains(&node); }, [](POLY_BASE*) {});
}

void POLY_BASE::nest_list(DLIST<POLY_BASE>& source, DLIST<POLY_BASE>& out, const POLY_BASE* skip) {
  std::vector<POLY_BASE*> near;
  for (POLY_BASE* node : source) {
    if (node != this && node != skip && box.contains(node->box.centre())) near.push_back(node);
  }
  nest_nodes(near, source, out);
}

void POLY_BASE::nest_nodes(std::span<POLY_BASE* const> nodes, DLIST<POLY_BASE>& source, DLIST<POLY_BASE>& out) {
  std::vector<ENCLOSURE_PROBE> probes;
  for (POLY_BASE* node : nodes) {
    if (!box.contains(node->box.centre())) continue;
    if (!box.contains(node->box.top_left()) && !box.contains(node->box.bottom_right())) continue;
    probes.push_back({node, 0, node->interior_point()});
  }
  if (probes.empty()) return;
  PROBE_ROWS rows;
  classify_probes(probes, rows);
  ISLIST<POLY_BASE> undecided;
  for (const ENCLOSURE_PROBE& probe : probes) {
    if (probe.result == kOnOutline) {
      undecided.append_at_end(probe.node);
    } else if (probe.result != 0) {
      source.remove(probe.node);
      out.append_at_end(probe.node);
    }
  }
  ISLIST<POLY_BASE> confirmed;
  take_enclosed_slist(undecided, confirmed);
  DLIST_ITERATOR<POLY_BASE> front(out);
  front.begin();
  for (POLY_BASE* node : confirmed) {
    source.remove(node);
    front.insert(node);
  }
}

}  // namespace tevk
