/*
 * Gathers the legend while a redraw goes on, and turns characters, cuts, outline steps and spaces
 * into coloured marks. Drawings call `explain` whenever they use a colour, and repeated calls fold
 * into one entry, so they needn't keep track themselves. `draw_legend` has to come after them,
 * because it lays out what has been gathered so far and then changes the zoom. The searches at the
 * end answer which node, group, region, line or word holds an outline; they compare addresses, so
 * the outline must be the very object that the groups refer to.
 */
#include "engine/face/viewer/view.h"

#include <algorithm>
#include <array>
#include <optional>
#include <tuple>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/debug/dump_text.h"
#include "engine/model/cuts/chop.h"
#include "engine/model/groups/choice.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// About how wide a character is, in the units of its size.
int estimate_char_width(char16_t code, int size) {
  // Three widths are told apart by integer division: at size 14 the base is 10, a narrow character
  // gets 3, a small letter or digit 6, and anything else, with m and w, the full 10.
  constexpr std::u16string_view narrow = u"',.1Iijlt", wide = u"mw";
  const int base = 5 * size / 7;
  if (is_one_of(code, narrow)) return base / 3;
  const bool is_small = code >= u'a' && code <= u'z' && !is_one_of(code, wide);
  return is_small || is_one_of(code, u" -J") || (code >= u'0' && code <= u'9') ? 2 * base / 3 : base;
}

// Sureness and digits go before everything else. A rare character changes the given colour to a
// related one, red to pink and cyan to wine, and any other to blue. The gap from 0x1E00 to 0x1EFF
// in the ranges leaves those letters in the normal colour.
int letter_colour(char16_t code, bool sure, int colour) {
  if (sure || (code >= u'0' && code <= u'9')) return pen::sky;
  const bool is_rare = (code >= 0x80 && code <= 0xBF) || (code >= 0x250 && code <= 0x1DFF) || code >= 0x1F00;
  return !is_rare ? colour : colour == pen::red ? pen::pink : colour == pen::cyan ? pen::wine : pen::blue;
}

/// None for a kind that isn't to be seen.
std::optional<int> chop_colour(const CHOP& chop, const DISPLAY_OPTIONS& options) {
  // Rejection is asked first, so with `other_cuts` on a rejected cut is cyan even if it also has a
  // good flag. With the option off it goes on and is judged by its flags and type.
  if (is_rejected(chop) && options.other_cuts) return pen::cyan;
  const bool is_chain = chop.flags.has(ChopFlag::good_chain);
  if (!is_chain && !chop.flags.has(ChopFlag::good_cut)) {
    return options.other_cuts && !is_rejected(chop) ? std::optional(pen::red) : std::nullopt;
  }
  // A good cut is seen only if its own type is switched on; a type beyond the list of switches
  // counts as off.
  if (chop.type >= options.cuts.size() || !options.cuts[chop.type]) return {};
  constexpr std::array<int, 4> kTypeColours = {0, pen::green, pen::wine, pen::magenta};
  if (chop.type != 0) return kTypeColours[chop.type];
  // Only type 0 is divided further, and a cut that was made outranks the chain flag.
  return chop.flags.has(ChopFlag::split) ? pen::red : is_chain ? pen::blue : pen::gold;
}

template <class Groups>
bool any_holds(const Groups& groups, const POLY_BASE* outline) {
  for (const CHAR_GROUP* group : groups) {
    if (group_has_outline(*group, outline)) return true;
  }
  return false;
}

/// Of the region's groups from one up to another.
bool run_holds(const POLY_REGN& region, const CHAR_GROUP* first, const CHAR_GROUP* end, const POLY_BASE* outline) {
  bool inside = false;
  for (const CHAR_GROUP* group : region.groups) {
    // The end is tested before anything else, so the run leaves it out, and equal `first` and
    // `end` give an empty run. If `end` is null the run goes on to the last group of the region.
    if (group == end) return false;
    inside |= group == first;
    if (inside && group_has_outline(*group, outline)) return true;
  }
  return false;
}

}  // namespace

// Turns the box into coordinates of the scan before it is written. Both `page` and `description`
// are used without a test, so callers ask `describes` first and need a page set.
void View::describe_place(const std::string& what, const I2BOX& box) const {
  const tagRECT place = page->box_on_scan(to_rect(box));
  description->wtext(
      formatted("%s at (%d,%d)->(%d,%d)\n", what.c_str(), place.left, place.top, place.right, place.bottom));
}

void View::explain(MW_COLOR colour, std::string_view meaning) {
  // The meaning alone is the key: the first colour given for a text stays, and later calls with
  // the same text change nothing.
  if (std::ranges::find(legend, meaning, &LegendEntry::meaning) != legend.end()) return;
  legend.push_back({.colour = colour, .meaning = std::string(meaning)});
}

void View::explain(int colour, std::string_view mode, int value) {
  for (LegendEntry& entry : legend) {
    // Here pen and mode together are the key, so values that share a pen widen one range. Values
    // 9, 12 and 10 on the same pen end as least 9 and most 12, which `text` writes as "9 to 12".
    if (entry.number != colour || entry.meaning != mode) continue;
    entry.least = std::min(entry.least, value);
    entry.most = std::max(entry.most, value);
    return;
  }
  legend.push_back({colour, std::string(mode), colour, value, value});
}

std::string LegendEntry::text() const {
  if (number == 0) return meaning;
  const std::string first = meaning + " " + std::to_string(least);
  return least == most ? first : first + " to " + std::to_string(most);
}

std::string shown_text(std::u16string_view text) {
  constexpr std::u16string_view kMarks = u"\u2018\u2019\u201C\u201D\u2013\u2014\u2026\u25E6";
  // Matches `kMarks` place by place, so both must keep the same length and order. The ellipsis
  // becomes ~ and the small circle _, two marks that draw_letter_text puts in itself.
  constexpr std::string_view kAlike = "''\"\"--~_";
  std::string shown;
  for (const char16_t code : text) {
    const std::size_t mark = kMarks.find(code);
    if (mark != kMarks.npos) {
      shown += kAlike[mark];
    } else if (code >= 0x20 && code < 0x7F) {
      shown += static_cast<char>(code);
    } else {
      // Whatever has no likeness is written as its hex code in braces: U+00E9 becomes {e9}.
      append_text(shown, "{%x}", code);
    }
  }
  return shown;
}

void draw_legend(View& view) {
  if (view.legend.empty()) return;
  constexpr int kTextSize = 8;
  constexpr float kRow = 30, kSign = 16, kGap = 24;  // pixels of the picture
  // Size of one picture pixel in page units. The layout is reckoned in pixels and multiplied by
  // this when drawn, so the legend looks equally large at any zoom.
  const float pixel = 1 / view.window.scale();
  const MANWIN::World seen = view.window.world();
  const float width = (seen.right - seen.left) / pixel;
  // Entries without values come first and, as the sort is stable, stay in the order they were
  // explained. Those with values follow by mode and least value.
  std::ranges::stable_sort(view.legend, [](const LegendEntry& a, const LegendEntry& b) {
    if (a.number == 0 || b.number == 0) return a.number == 0 && b.number != 0;
    return std::tie(a.meaning, a.least) < std::tie(b.meaning, b.least);
  });
  // Places are worked out before anything is drawn, because the height of the white ground depends
  // on the number of rows. They go by index, so the legend mustn't change order between the two
  // loops.
  std::vector<F4COORD> places;
  float x = kGap, y = kRow;
  for (const LegendEntry& entry : view.legend) {
    const float length = kSign + kGap / 2 + static_cast<float>(MANWIN::text_width(kTextSize, entry.text()));
    // The second test keeps an entry that is wider than the picture at the start of its row
    // instead of leaving an empty row before it.
    if (x + length > width && x > kGap) {
      x = kGap;
      y += kRow;
    }
    places.emplace_back(x, y);
    x += length + kGap;
  }
  // The strip lies above the seen part, where y is smaller. One row makes it 30 + 15 = 45 pixels
  // high, two rows 75.
  const float top = seen.top - (y + kRow / 2) * pixel;
  const MW_COLOR white(255, 255, 255);
  view.window.pen_color(white);
  view.window.brush_color(white);
  view.window.rectangle(seen.left, top, seen.right, seen.top);
  for (std::size_t i = 0; i < places.size(); ++i) {
    const float left = seen.left + places[i].x * pixel, bottom = top + places[i].y * pixel;
    view.window.pen_color(view.legend[i].colour);
    view.window.brush_color(view.legend[i].colour);
    view.window.rectangle(left, bottom - kSign * pixel, left + kSign * pixel, bottom);
    view.label(left + (kSign + kGap / 4) * pixel, bottom, pen::black, kTextSize, view.legend[i].text());
  }
  view.window.brush_color(pen::none);
  // Zooms out to take in the strip as well as what was seen before. It comes last since `pixel`
  // holds for the old scale.
  view.window.zoom_rectangle({seen.left, top, seen.right, seen.bottom});
}

void draw_letter_text(View& view, F4COORD at, LetterText text, int colour, int size) {
  constexpr std::size_t kMostCodes = 29;
  std::u16string shown;
  for (const char16_t code : text.codes) {
    if (code == 0) continue;
    if (shown.size() < kMostCodes) {
      shown += code;
    } else {
      // A run of more than 29 codes ends as its first 28 and an ellipsis. Zero codes are passed
      // over and don't count.
      shown.back() = u'…';
    }
  }
  if (shown.empty()) return;
  int width = 0;
  for (const char16_t code : shown) width += estimate_char_width(code, size);
  // Must come before the space is replaced, and the width before it too, since both go by the real
  // characters.
  colour = letter_colour(shown[0], text.sure, colour);
  int drop = size;
  if (shown[0] == u' ') {
    shown[0] = u'◦';
    colour = pen::green;
    width /= 2;
    // Taken from the full size, so it stands before the halving. At size 16 the drop is 12 and the
    // text moves down by 9, against 12 for other characters.
    drop = 3 * size / 4;
    size /= 2;
  }
  view.label(at.x - static_cast<float>(width / 2), at.y + static_cast<float>(3 * drop / 4), colour, size,
             shown_text(shown));
}

void draw_chop_point(View& view, const CHOP& chop) {
  const std::optional<int> colour = chop_colour(chop, view.options);
  if (!colour) return;
  constexpr std::array<std::string_view, 9> kMeanings = {"",
                                                         "",
                                                         "",
                                                         "cut that was made",
                                                         "cut of kind M",
                                                         "good chain of cuts",
                                                         "good cut",
                                                         "rejected cut",
                                                         "cut of kind P"};
  // The table is indexed by pen number; wine has no place in it and is told apart beforehand.
  view.explain(*colour, *colour == pen::wine ? "cut of kind V" : kMeanings[static_cast<std::size_t>(*colour)]);
  const auto [x, y] = chop.point;
  view.window.pen_color(*colour);
  view.window.brush_color(pen::none);
  view.window.ellipse(x - 1.0F, y - 1.0F, x + 1.0F, y + 1.0F);
  // A point without a partner is only a circle; line and value need the second end.
  if (!chop.partner) return;
  view.line(x, y, chop.partner->point.x, chop.partner->point.y);
  if (!view.is_close()) return;
  const int drop = x % 2;  // so that the labels of neighbours can be told apart
  view.label(x + 1.0F, static_cast<float>(y + drop), *colour, 4, std::to_string(chop.value));
}

void draw_chain_by_turns(View& view, const ISLIST<POLY_STEP>& outlines) {
  std::vector<ChainStep> steps;
  for (const POLY_STEP* outline : outlines) {
    steps.clear();
    for (const ChainStep step : outline->steps()) steps.push_back(step);
    const std::size_t count = steps.size();
    // Steps of each direction from two before to two behind the one that is drawn
    std::array<int, 4> near{};
    // Wraps around the closed outline. Four steps are counted here; the loop adds the fifth ahead
    // before it judges a step and takes the hindmost away after, so `near` always sums to five at
    // the test.
    for (const std::size_t i : {count - 2, count - 1, std::size_t{0}, std::size_t{1}}) ++near[steps[i % count].code];
    for (std::size_t i = 0; i < count; ++i) {
      ++near[steps[(i + 2) % count].code];
      int colour = pen::red;
      for (int d = 0; d < 4; ++d) {
        // Among five steps at most one direction can have three, so the colour is set once at most
        // and stays red where none prevails. Codes 0 0 0 1 1 give a bend, 0 0 0 2 2 a doubling
        // back, 0 0 0 0 1 a straight run in blue, and 0 0 1 1 2 red.
        if (near[d] < 3) continue;
        const bool doubles_back = near[d ^ 2] >= 2;
        const bool bends = near[(d + 1) & 3] >= 2 || near[(d + 3) & 3] >= 2;
        colour = doubles_back ? pen::magenta : bends ? pen::cyan : d % 2 == 0 ? pen::blue : pen::gold;
      }
      --near[steps[(i + count - 2) % count].code];
      view.window.pen_color(colour);
      const ChainStep step = steps[i];
      view.line(static_cast<float>(step.x), static_cast<float>(step.y), static_cast<float>(step.x + step.dx()),
                static_cast<float>(step.y + step.dy()));
    }
  }
}

std::string_view space_meaning(int colour) {
  constexpr std::string_view kMeanings[] = {"line end",
                                            "",
                                            "thin space",
                                            "thin space, was weak",
                                            "thick space, was weak",
                                            "space",
                                            "space, twice",
                                            "thin space, was real",
                                            "no space",
                                            "line end inside of a row"};
  // Pen numbers start at 1, hence the shift. The order of the table follows the pens, so it takes
  // only colours that space_colour returns.
  return colour == pen::wine ? "thick space" : kMeanings[colour - 1];
}

// Compares the kind of the space now with the kind before, so the colour shows what a later
// decision changed. A line end in a row outranks both; a thick space that was thin before comes
// out blue, one that was neither weak before is wine.
int space_colour(const CHAR_GROUP* group) {
  if (!group || !is_space(*group)) return pen::grey;
  const BreakKind before = group->previous_space_kind;
  if (group->flags.has(GroupFlag::line_end_in_row)) return pen::orange;
  if (group->space_kind == BreakKind::real) {
    if (group->flags.has(GroupFlag::line_end)) return pen::black;
    return before == BreakKind::real ? pen::cyan : pen::gold;
  }
  const bool was_weak = before == BreakKind::thin || before == BreakKind::thick;
  if (group->space_kind == BreakKind::thin)
    return was_weak ? pen::green : before == BreakKind::real ? pen::magenta : pen::red;
  return was_weak ? pen::blue : pen::wine;
}

const POLY_BASE* find_node_at_point(I2COORD point, const DLIST<POLY_BASE>& nodes) {
  for (const POLY_BASE* node : nodes) {
    // Any answer but 0 counts as a hit. The first sibling that is hit decides, and its children
    // are searched for a closer one before it is returned itself.
    if (node->test_point(point) == 0) continue;
    const POLY_BASE* inner = find_node_at_point(point, node->children);
    return inner ? inner : node;
  }
  return nullptr;
}

bool group_has_outline(const CHAR_GROUP& group, const POLY_BASE* outline) {
  for (const POLY_STEP* own : group.outlines) {
    if (own == outline) return true;
  }
  return false;
}

bool region_has_outline(const POLY_REGN& region, const POLY_BASE* outline) {
  if (!outline) return false;
  if (any_holds(region.groups, outline)) return true;
  // Blocking may hold groups that aren't in the region's own list, so they are searched too, if
  // there is such a record.
  const BK_REGN* blocking = bk_regn_of(region.blocking_record.get());
  return blocking && (any_holds(blocking->small_groups, outline) || any_holds(blocking->big_groups, outline));
}

bool line_has_outline(const TEXT_LINE& line, const POLY_REGN& region, const POLY_BASE* outline) {
  if (!outline) return false;
  // The line keeps only the ends of its run, so the region must be the one whose list holds these
  // groups.
  if (run_holds(region, line.first_group, line.end_group, outline)) return true;
  const BK_LINE* blocking = bk_line_of(line);
  return blocking && (any_holds(blocking->members, outline) || any_holds(blocking->held_out, outline));
}

bool word_has_outline(const WORD_GRAPH_NODE& node, const POLY_REGN& region, const POLY_BASE* outline) {
  return outline && run_holds(region, node.first_group, node.end_group, outline);
}

}  // namespace tevk
