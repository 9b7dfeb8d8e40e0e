#include "host/image/ink/ruled_paper.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <vector>

#include "host/image/bit_rows.h"
#include "host/image/rotate.h"
#include "host/image/shapes/ink_parts.h"
#include "host/image/shapes/runs.h"

namespace tevk {
namespace {

constexpr int kFewestRules = 6;

constexpr int kWord = 32;  // pixels
/// Longer than strokes of letters, and long enough to fill a word.
int shortest_run(const CImage& ink) { return std::max(ink.x_resolution() / 5, 2 * kWord - 1); }

/// Rules that reach over half of the page all run through its middle. Most pages have too few there.
bool may_be_ruled(const CImage& ink) {
  const int shortest = shortest_run(ink);
  const auto is_in_run = [&](int x, int y) {
    if (!ink.GetPixel(x, y)) return false;
    int start = x;
    while (x - start < shortest && ink.GetPixel(start - 1, y)) --start;
    return find_pixel(ink.row(y), x, ink.x_size(), false) - start >= shortest;
  };
  int rules = 0;
  bool was_rule = false;
  for (int y = 0; y < ink.y_size(); ++y) {
    const int middle = ink.x_size() / 2;
    const bool is_rule = is_in_run(middle, y) || is_in_run(middle - 1, y);
    rules += is_rule && !was_rule;
    was_rule = is_rule;
  }
  return rules >= kFewestRules;
}

CImage level_runs(const CImage& ink) {
  const int shortest = shortest_run(ink);
  CImage runs(ink.x_size(), ink.y_size(), 1, ink.x_resolution(), ink.y_resolution());
  for (int y = 0; y < ink.y_size(); ++y) {
    const uint8_t* row = ink.row(y);
    for (int i = 0; (i + 1) * kWord <= ink.x_size(); ++i) {
      if (row_word(row, i) != ~uint32_t{0}) continue;
      int start = i * kWord;
      while (start > 0 && ink.GetPixel(start - 1, y)) --start;
      const int end = find_pixel(row, (i + 1) * kWord, ink.x_size(), false);
      if (end - start >= shortest) runs.SetRect(tagRECT{start, y, end, y + 1});
      i = end / kWord;
    }
  }
  return runs;
}

/// Where a rule lies in each of its columns.
using Rule = std::vector<tagRECT>;

/// Adds a piece to the rule that it goes on: pale ones are broken.
void add_piece(const Rule& piece, int thickest, std::vector<Rule>& rules) {
  const auto before = std::ranges::find_if(rules, [&](const Rule& rule) {
    const tagRECT &end = rule.back(), &start = piece.front();
    return start.left >= end.right && std::abs(start.top - end.top) <= thickest;
  });
  if (before == rules.end()) {
    rules.push_back(piece);
  } else {
    before->insert(before->end(), piece.begin(), piece.end());
  }
}

/// Thin rules that fill over half of the page's width, from top to bottom.
std::vector<Rule> find_rules(const CImage& runs) {
  constexpr int kFlattest = 20;  // times as long as high, when the page lies askew
  const int thickest = runs.x_resolution() / 40;
  std::vector<InkPart> parts = find_ink_parts(runs);
  std::ranges::stable_sort(parts, {}, [](const InkPart& part) { return part.box.left; });
  std::vector<Rule> rules;
  for (const auto& [box, pixels] : parts) {
    if (pixels > thickest * box.width() || box.height() > thickest + box.width() / kFlattest) continue;
    Rule piece;
    for (int x = box.left; x < box.right; ++x) {
      int top = box.top, bottom = box.bottom;
      while (top < bottom && !runs.GetPixel(x, top)) ++top;
      while (top < bottom && !runs.GetPixel(x, bottom - 1)) --bottom;
      if (top < bottom) piece.push_back({x, top, x + 1, bottom});
    }
    add_piece(piece, thickest, rules);
  }
  std::erase_if(rules, [&runs](const Rule& rule) { return 2 * std::ssize(rule) < runs.x_size(); });
  std::ranges::sort(rules, {}, [](const Rule& rule) { return rule.front().top; });
  return rules;
}

/// Whether a stroke runs through a rule there, maybe aslant, and so far beyond it.
bool is_crossed(const tagRECT& column, const CImage& strokes, int reach) {
  const auto has_ink = [&](int y) {
    return strokes.GetPixel(column.left - 1, y) || strokes.GetPixel(column.left, y) ||
           strokes.GetPixel(column.right, y);
  };
  for (int i = 0; i < reach; ++i) {
    if (!has_ink(column.top - 1 - i) || !has_ink(column.bottom + i)) return false;
  }
  return true;
}

/// Where strokes run through a rule, from left to right.
std::vector<int> find_crossings(const Rule& rule, const CImage& ink) {
  constexpr int kReach = 4;  // pixels: edges of rules are ragged
  std::vector<int> places;
  bool was_crossed = false;
  for (const tagRECT& column : rule) {
    const bool crossed = is_crossed(column, ink, kReach);
    if (crossed && !was_crossed) places.push_back(column.left);
    was_crossed = crossed;
  }
  return places;
}

/// Whether letters run through most rules. They keep clear of those of tables and forms, and few words are underlined.
bool is_ruling(const std::vector<Rule>& rules, const CImage& ink) {
  constexpr std::size_t kFewestCrossings = 2;  // of each
  constexpr int kNear = 5;                     // pixels
  if (std::ssize(rules) < kFewestRules) return false;
  std::vector<std::vector<int>> crossings;
  for (const Rule& rule : rules) crossings.push_back(find_crossings(rule, ink));
  // What runs through two rules at one place is a rule itself.
  const auto is_at = [&](std::size_t rule, int x) {
    const auto place = std::ranges::lower_bound(crossings[rule], x - kNear);
    return place != crossings[rule].end() && *place <= x + kNear;
  };
  std::size_t letters = 0;
  for (std::size_t i = 0; i < rules.size(); ++i) {
    letters += std::ranges::count_if(crossings[i], [&](int x) {
      return (i == 0 || !is_at(i - 1, x)) && (i + 1 == rules.size() || !is_at(i + 1, x));
    });
  }
  return letters >= kFewestCrossings * rules.size();
}

void clear(const std::vector<Rule>& rules, CImage& ink) {
  for (const Rule& rule : rules) {
    for (const tagRECT& column : rule) ink.ClearRect(column);
  }
}

/// Other strokes that run through the rules stay whole.
void erase(const std::vector<Rule>& rules, const CImage& others, CImage& ink) {
  for (const Rule& rule : rules) {
    for (const tagRECT& column : rule) {
      if (!is_crossed(column, others, 1)) ink.ClearRect(column);
    }
  }
}

}  // namespace

void remove_ruling(CImage& ink) {
  if (!may_be_ruled(ink)) return;
  const std::vector<Rule> rules = find_rules(level_runs(ink));
  if (!is_ruling(rules, ink)) return;
  CImage turned = rotated(ink, 1);
  const std::vector<Rule> squares = find_rules(level_runs(turned));
  const bool is_squared = is_ruling(squares, turned);
  CImage others = ink;
  if (is_squared) {
    clear(squares, turned);
    others = rotated(turned, 3);
  }
  clear(rules, others);
  erase(rules, others, ink);
  if (!is_squared) return;
  turned = rotated(ink, 1);
  erase(squares, rotated(others, 1), turned);
  ink = rotated(turned, 3);
}

}  // namespace tevk
