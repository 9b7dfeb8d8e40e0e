#include "engine/recog/fonts/page_boldness.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/model/fonts/font_statistics.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// As `font_stroke_ratio` tells it.
DOUBLE_THRESHOLD font_bold_stroke_ratio{19.0};
DOUBLE_THRESHOLD font_normal_stroke_ratio{13.0};

constexpr int kSureVote = 12;
constexpr double kOverlap = 1.1;
constexpr int kLastRound = 5;

bool takes_part(const FONT_RECORD& font) { return font.parent == &font && font_stroke_ratio(font) > 0; }

/// The bold font with the thinnest strokes and the normal one with the widest.
struct Frontier {
  FONT_RECORD* bold = nullptr;
  FONT_RECORD* normal = nullptr;

  double bold_ratio() const { return font_stroke_ratio(*bold); }
  double normal_ratio() const { return font_stroke_ratio(*normal); }
  bool overlaps() const { return bold && normal && normal_ratio() * kOverlap > bold_ratio(); }
};
Frontier find_frontier(const DLIST<FONT_RECORD>& fonts) {
  Frontier frontier;
  for (FONT_RECORD* font : fonts) {
    if (!takes_part(*font)) continue;
    const float ratio = font_stroke_ratio(*font);
    if (font->rel_boldness > 0 && (!frontier.bold || ratio < frontier.bold_ratio())) frontier.bold = font;
    if (font->rel_boldness < 0 && (!frontier.normal || ratio > frontier.normal_ratio())) frontier.normal = font;
  }
  return frontier;
}

/// The font that is on the wrong side, and the vote for the other one; none when both are sure. The one with fewer
/// votes gives way: fixed limits say little of heavy and light faces.
struct Change {
  FONT_RECORD* font = nullptr;
  int vote = 0;
};
Change change_for(const Frontier& frontier) {
  const int votes = frontier.bold->rel_boldness + frontier.normal->rel_boldness;
  if (votes < 0) return {frontier.bold, -1};
  if (votes > 0) return {frontier.normal, 1};
  if (frontier.bold->rel_boldness >= kSureVote) return {};
  const auto [least, most] = std::minmax({frontier.bold_ratio(), frontier.normal_ratio()});
  const bool are_bold =
      most > font_bold_stroke_ratio ||
      (least >= font_normal_stroke_ratio && least + most > font_normal_stroke_ratio + font_bold_stroke_ratio);
  return are_bold ? Change{frontier.normal, 1} : Change{frontier.bold, -1};
}

/// By the nearer side. The page's own fonts tell the sides where they can: the text of a heavy face isn't bold.
void decide_undecided(const DLIST<FONT_RECORD>& fonts, const Frontier& frontier) {
  const double bold = frontier.bold ? frontier.bold_ratio() : font_bold_stroke_ratio;
  const double normal = frontier.normal ? frontier.normal_ratio() : font_normal_stroke_ratio;
  for (FONT_RECORD* font : fonts) {
    if (font->rel_boldness != 0 || !takes_part(*font)) continue;
    const double ratio = font_stroke_ratio(*font);
    font->rel_boldness = std::abs(ratio - bold) > std::abs(ratio - normal) ? -1 : 1;
  }
}

/// By number: fonts that share lines with others. The main one doesn't count as such.
std::vector<bool> fonts_within_lines(const ISLIST<POLY_REGN>& regions, const std::vector<int>& roots, int main_font) {
  std::vector<bool> within(roots.size());
  for (const POLY_REGN* region : regions) {
    const WORD_GRAPH_NODE* previous = nullptr;
    for (const WORD_GRAPH_NODE* word : region->graph_nodes) {
      if (previous && previous->text_line == word->text_line) {
        const int fonts[] = {roots[previous->font], roots[word->font]};
        if (fonts[0] != fonts[1] && fonts[0] != 0 && fonts[1] != 0) {
          for (const int font : fonts) within[font] = font != main_font;
        }
      }
      previous = word;
    }
  }
  return within;
}

}  // namespace

void unify_font_boldness(DLIST<FONT_RECORD>& fonts) {
  Frontier frontier;
  for (int round = 1; round <= kLastRound; ++round) {
    frontier = find_frontier(fonts);
    if (!frontier.overlaps()) break;
    const Change change = change_for(frontier);
    if (!change.font) break;
    change.font->rel_boldness = round < kLastRound ? change.vote : 0;
  }
  decide_undecided(fonts, frontier);
}

void mark_book_fonts(DLIST<FONT_RECORD>& fonts, const ISLIST<POLY_REGN>& regions) {
  FONT_RECORD* most_used = nullptr;
  std::vector<int> roots{0};  // by number; words without a font have 0
  for (FONT_RECORD* font : fonts) {
    if (!most_used || font->filledness.count > most_used->filledness.count) most_used = font;
    roots.push_back(font_root(*font));
  }
  if (!most_used) return;
  const int main_font = font_root(*most_used);
  const double size = most_used->heights[kCapHeight].mean;
  const std::vector<bool> within_lines = fonts_within_lines(regions, roots, main_font);
  for (FONT_RECORD* font : fonts) {
    const int root = font_root(*font);
    const double own_size = font->heights[kCapHeight].mean;
    const bool is_like_main =
        (font->rel_boldness > 0 && size - own_size <= 0.25 * size) || own_size - size <= 0.15 * size;
    if (root == main_font) {
      font->rel_boldness = -1000;
    } else if (is_like_main && within_lines[root]) {
      font->rel_boldness = -900;
    }
  }
}

}  // namespace tevk
