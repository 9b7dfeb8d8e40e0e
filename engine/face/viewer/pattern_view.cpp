/*
 * Shows the state of the pattern matching in debug windows. When the page bits ask for it and the
 * pattern file is found, the caller's state leads either to a sheet of the file's patterns or to
 * three views: the enlarged line, the character by itself and a table of candidates. The line and
 * the character share one LinePlace, so both show the same box. Drawing the sheet also records
 * which pattern is picked, in pattern_current.
 */
#include "engine/face/viewer/pattern_view.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>

#include "engine/face/viewer/pattern_file.h"
#include "engine/face/viewer/show_page.h"
#include "engine/face/viewer/view.h"
#include "engine/params/debug.h"
#include "host/base/host_parameters.h"
#include "host/base/settings.h"
#include "host/image/debug_window.h"
#include "host/text/characters.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

// As a blank's code is taken for this, blanks can't be asked for by themselves.
constexpr int kAnyCode = 32;

// A setting that can't be parsed counts as 0, which hides the view.
bool is_shown() { return tevk_show_page & parse_typed_value(tevk_show_pagebits, "mt").value_or(0); }

struct LineBox {
  uint32_t left, top, right, bottom;
};

/// The state's box grown by the objects that belong to it, at most four, and the points to be marked.
struct LinePlace {
  // Follows the chain of objects from the state's own. The first object leads on through
  // next_of_first, the later ones through next; id 0, an unknown id or the limit ends the walk, so
  // a chain that runs in a circle ends too.
  explicit LinePlace(const PAV_STATE& state)
      : box{state.left, state.top, state.right, state.bottom}, points{{state.x, state.y}} {
    constexpr int kMostObjects = 4;
    uint32_t id = state.object;
    for (int i = 0; i < kMostObjects && id != 0 && state.find_object; ++i) {
      const PAV_OBJECT* object = state.find_object(id);
      if (!object) break;
      box = {std::min(box.left, object->left), std::min(box.top, object->top), std::max(box.right, object->right),
             std::max(box.bottom, object->bottom)};
      points.emplace_back(object->x, object->y);
      id = i == 0 ? object->next_of_first : object->next;
    }
  }

  // Right and bottom belong to the box, hence the + 1 where it is drawn.
  LineBox box;
  // The state's own point comes first, then one for each object found.
  std::vector<std::pair<uint32_t, uint32_t>> points;
};

PIXELS line_image(const PAV_STATE& state) {
  PIXELS image;
  // The rows are one bit per pixel, so the width is that of whole bytes: 10 bytes give 80 pixels,
  // padding included.
  image.assign(const_cast<uint8_t*>(state.image), static_cast<int>(8 * state.bytes_per_row),
               static_cast<int>(state.image_height), static_cast<int>(state.bytes_per_row), 1, kDefaultResolution,
               kDefaultResolution);
  return image;
}

/// The line, three times as large, and the box on it.
void draw_line(const PAV_STATE& state, const LineBox& box) {
  constexpr float kScale = 3;
  const float width = kScale * 8 * static_cast<float>(state.bytes_per_row);
  const auto window = MANWIN::create_window("PAV", {0, 0, width, kScale * static_cast<float>(state.image_height)});
  if (!window) return;
  window->image(0, 0, line_image(state), kScale);
  window->brush_color(pen::none);
  window->pen_color(pen::magenta);
  const auto at = [](uint32_t place, uint32_t start) {
    // Both are made float before subtracting, as the unsigned difference would wrap when the place
    // lies before the start: 5 and 7 give -6.
    return kScale * (static_cast<float>(place) - static_cast<float>(start));
  };
  // With image_top 10, a box from 20 to 30 is drawn from 27 to 60, which is eleven rows at three
  // times their size. The shift in the top edge makes both end rows count.
  window->rectangle(at(box.left, 0), at(box.top, state.image_top + 1), at(box.right + 1, 0),
                    at(box.bottom, state.image_top));
  window->update();
}

/// The box by itself, with the points on it.
void draw_character(const PAV_STATE& state, const LinePlace& place) {
  const LineBox& box = place.box;
  // The left edge goes down to a whole byte: 21 becomes 16. The window covers just the part around
  // the box, while image and marks keep the coordinates of the whole line.
  const float left = static_cast<float>(box.left / 8 * 8),
              top = static_cast<float>(box.top) - static_cast<float>(state.image_top);
  const auto window = MANWIN::create_window(
      "PAVCh", {left, top - 1, static_cast<float>(box.right + 1), top + static_cast<float>(box.bottom - box.top + 1)});
  if (!window) return;
  window->image(0, 0, line_image(state));
  for (const auto& [x, y] : place.points) {
    // A point without a place ends the marking, and those behind it are left out too.
    if (x == UINT32_MAX) break;
    window->mark(static_cast<float>(x), static_cast<float>(y) - static_cast<float>(state.image_top), pen::gold, 17);
  }
  // The state's own marks are larger and green, so they can be told from the gold points.
  for (int i = 0; i < state.mark_count && state.marks; ++i) {
    window->mark(static_cast<float>(state.marks[i].x),
                 static_cast<float>(state.marks[i].y) - static_cast<float>(state.image_top), pen::green, 21);
  }
  window->update();
}

char16_t character_of(uint8_t code) {
  const char16_t character = qI2U({code, ' '});
  // A code without a character still shows as something, so that it isn't taken for a blank.
  return character == 0 ? u'Þ' : character;
}

// The two ligatures are recognised by their codes before any flag is looked at, as they have three
// letters. Of the flags, 0x40 goes before 0x80. A zero second or third code becomes a blank, which
// keeps the columns in line; `third` matters for 0x80 alone.
std::u16string pav_candidate_text(const PAV_CANDIDATE& candidate, uint8_t third) {
  const auto or_blank = [](uint8_t code) { return code == 0 ? u' ' : character_of(code); };
  if (candidate.second == 137 && (candidate.code == 128 || candidate.code == 129)) {
    return candidate.code == 128 ? u"ffl" : u"ffi";
  }
  if (candidate.flags & 0x40) return {u' ', character_of(candidate.code), or_blank(candidate.second), u' '};
  if (candidate.flags & 0x80) {
    return {u'[', or_blank(candidate.code), or_blank(candidate.second), u']', or_blank(third)};
  }
  return {u'ˣ', character_of(candidate.code), or_blank(candidate.second), u' '};
}

/// In the words of the host whose lines are shown, which are Hungarian: dropped, not joined, broken, ugly.
const char* class_label(const PAV_CANDIDATE& candidate) {
  // All labels are equally wide, so the columns behind them line up.
  constexpr const char* kLabels[] = {"   - none -    ", "    Normal     ", "    OCR-A      ", "    Italic     ",
                                     "-mesters/kidob-", "Normal nevonja ", "OCR-A  nevonja ", "Italic nevonja ",
                                     "-- szakadt --- ", "Normal CSUNYA! ", "OCR-A  CSUNYA! ", "Italic CSUNYA! ",
                                     "-- ??? CSUNYA! ", "     -Bug-     "};
  if (candidate.code == 0 || candidate.flags == 0) return kLabels[0];
  // Label 0 is taken by the empty candidate, so kinds move up by one: kind 0 is label 1, kind 11
  // is label 12, and anything from 12 on is the last.
  return kLabels[candidate.kind < 12 ? candidate.kind + 1 : 13];
}

void pav_draw_status(const PAV_STATE& state) {
  const auto window = MANWIN::create_text_window("reszered");
  if (!window) return;
  // Each snprintf is bounded by this size, so a longer line is cut.
  char text[160];
  std::snprintf(text, sizeof text, "%d%%\t%d\tly=%d\tabl=%u\n\n", state.percentage, state.mark_count, state.ly,
                state.abl);
  window->wtext(text);
  for (std::size_t i = 0; i < state.candidates.size(); ++i) {
    const PAV_CANDIDATE& candidate = state.candidates[i];
    // These stand for candidates in modes other than 0 and 1.
    std::u16string shown = u"[@@]";
    int value = 200;
    if (state.candidate_mode == 0) {
      // In mode 0 the texts come from plain_codes, so the table ends with the shorter of the two
      // lists.
      if (i == state.plain_codes.size()) break;
      shown = {u'[', u' ', static_cast<char16_t>(state.plain_codes[i]), u']'};
      value = state.plain_value;
    } else if (state.candidate_mode == 1) {
      // The third code belongs to the first candidate; the others get a blank in its place.
      shown = pav_candidate_text(candidate, i == 0 ? state.third_code : 0);
      value = candidate.value;
    }
    std::snprintf(text, sizeof text, "%c %s %s %d\n", i == 0 ? state.first_character : ' ', class_label(candidate),
                  utf8_from_utf16(shown).c_str(), value);
    window->wtext(text);
  }
  std::snprintf(text, sizeof text, "\nara=%d mag=%d,%d\nn=%u tr=%u\ncpi=%u koz=%d\n", state.ara, state.mag[0],
                state.mag[1], state.n, state.tr, state.cpi, state.koz);
  window->wtext(text);
  window->update();
}

/// What `pattern_current` tells of a pattern.
std::string identity_of(const PATTERN& pattern) {
  std::string bytes;
  for (const uint8_t byte : {pattern.kind, pattern.low, pattern.high, pattern.flags})
    bytes.push_back(static_cast<char>(byte));
  return bytes;
}

/// All patterns of the code that `pattern_show_code` tells, in rows, each code in rows of its own.
void draw_all_patterns(const CHPATTERN& file) {
  constexpr int kWidth = 512, kGap = 20;
  struct Place {
    const PATTERN* pattern;
    int x, y;
  };
  // The layout is worked out before anything is drawn, because the window's height is known only
  // at its end. The places point into the file's map, which must outlive them.
  std::vector<Place> places;
  int x = 0, y = 0, row_height = 0;
  const PATTERN* previous = nullptr;
  std::vector<int> borders;
  for (const auto& [code, pattern] : file.patterns()) {
    // The low byte alone is compared, so a letter is shown together with its accented forms.
    if (pattern_show_code != kAnyCode && pattern.low != pattern_show_code) continue;
    // Neighbours are compared by text, so different codes that read the same share their rows.
    const bool is_other = previous && previous->text() != pattern.text();
    // At x 500 a bitmap 11 wide stays in the row, while one 12 wide starts the next.
    if (is_other || x + pattern.bitmap.x_size() >= kWidth) {
      y += row_height + 1;
      if (is_other) {
        // The border lies in the middle of the gap: if the last row ends at y 50, the border is at
        // 60 and the next row at 70.
        borders.push_back(y + kGap / 2);
        y += kGap;
      }
      x = row_height = 0;
    }
    places.push_back({&pattern, x, y});
    x += pattern.bitmap.x_size() + 1;
    row_height = std::max(row_height, pattern.bitmap.y_size());
    previous = &pattern;
  }
  const auto window = MANWIN::create_window("Patterns", {0, 0, kWidth, static_cast<float>(y + row_height + 1)});
  if (!window) return;
  window->brush_color(pen::none);
  window->pen_color(pen::brown);
  for (const int border : borders) {
    window->rectangle(0, static_cast<float>(border), kWidth, static_cast<float>(border + 1));
  }
  for (const Place& place : places) {
    const CImage& bitmap = place.pattern->bitmap;
    const float left = static_cast<float>(place.x), top = static_cast<float>(place.y);
    window->image(left, top, PIXELS(const_cast<CImage*>(&bitmap)));
    // Patterns without a number have id -1, so a negative choice must pick none instead of all of
    // these.
    const bool is_picked = pattern_show_id >= 0 && place.pattern->id == pattern_show_id;
    if (is_picked) pattern_current = identity_of(*place.pattern);
    if (!is_picked && !(place.pattern->flags & PATTERN::kMarked)) continue;
    // Red for the picked pattern goes before cyan for a marked one.
    window->pen_color(is_picked ? pen::red : pen::cyan);
    window->rectangle(left, top, left + static_cast<float>(bitmap.x_size()), top + static_cast<float>(bitmap.y_size()));
  }
  window->update();
}

}  // namespace

// None while the view is hidden, so the caller can tell that from controls that are switched off.
std::optional<PatternViewControls> pattern_view_controls() {
  if (!is_shown()) return {};
  return PatternViewControls{display_options().pattern_values, display_options().pattern_options};
}

void draw_pattern_view(const PAV_STATE& state) {
  // The file has to be there even when only the state is drawn.
  const std::optional<std::string> file = debug_file("MINTAS.PAT");
  if (!is_shown() || !file) return;
  if (display_options().browse_patterns) {
    CHPATTERN patterns;
    // The file is read anew at each drawing. If it breaks off, the patterns before that point are
    // still shown.
    patterns.load(*file);
    return draw_all_patterns(patterns);
  }
  const LinePlace place(state);
  // Without a usable line image the two picture windows are left out, but the table of candidates
  // still appears.
  if (state.image && state.image_height > 0 && state.bytes_per_row > 0) {
    draw_line(state, place.box);
    draw_character(state, place);
  }
  pav_draw_status(state);
}

}  // namespace tevk
