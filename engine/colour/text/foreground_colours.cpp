/*
 * Gives each letter a foreground and background by measuring whole words on the page's colour
 * image. Control runs from the entry through colour_text, which falls back to black and white when
 * no image tells colours. Otherwise the letters are cut into runs, each run is measured apart from
 * the others, the inks are made alike across the page, and colour_letters writes them to the
 * letters. Table cells get their colours before any of this, because the ground of a word is read
 * from its cell or else from its zone. White zones are cleared at the very end, when their colours
 * have been used.
 */
#include "engine/colour/text/foreground_colours.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/colour/colour_source.h"
#include "engine/colour/palette_views.h"
#include "engine/colour/text/cell_colours.h"
#include "engine/colour/text/run_clusters.h"
#include "engine/colour/text/run_colour.h"
#include "engine/colour/text/zone_grounds.h"
#include "engine/params/colour.h"
#include "host/base/host_settings.h"
#include "host/base/log.h"
#include "host/base/settings.h"
#include "host/base/task.h"
#include "host/image/depth.h"

namespace tevk {
namespace {

constexpr StepLog log_step{LogModule::engine, "foregrnd"};

/// Colours nearer than this can't be told apart in text.
constexpr int kReadable = 5000;

/// What tells colours on the page; null when nothing does. The palette image of a PDF page was painted over where its
/// letters stand.
const CImage* colour_source(const CPage& page, const CImage* palette_image) {
  // An image that tells no colours is dropped without trying the other one, so the page then ends
  // up black and white.
  const CImage* image = palette_image && !page.isTextualPdf() ? palette_image : page.GetColours();
  return image && tells_colours(page, *image) ? image : nullptr;
}

// A letter in a cell takes the cell's colour even if that is undefined; the zone isn't asked then.
// Callers have to test the result with is_defined.
Colour ground_of(const CPage& page, const LETTER& letter) {
  const CELL_INFO* cell = cell_of(page, letter);
  return cell ? cell->colour : page.OCRZone(letter.zone).colour;
}

/// Black on white goes without saying, except where the zone lies on a colour.
void set_default_colours(CPage& page, const CImage& ink) {
  CLetterCont& letters = page.GetLetters();
  bool is_light = false;
  for (int i = 0; i < letters.size(); ++i) {
    LETTER& letter = letters.GetText()[i];
    const LETTER& before = letters.GetText()[std::max(i - 1, 0)];
    // The answer holds for a whole zone or cell, so it is worked out again just where one of them
    // changes. The first letter has nothing before it and is compared with itself, hence the test
    // for 0.
    if (i == 0 || letter.zone != before.zone || letter.cell != before.cell) is_light = reads_inverse(page, ink, letter);
    // Letters that leave the loop early keep these zeros, which stand for plain black on white.
    letter.foreground = letter.background = 0;
    if (!is_light && !page.OCRZone(letter.zone).Zflags.has(ZoneFlag::Coloured)) continue;
    letters.AddFGColour(i, is_light ? kWhite : kBlack);
    letters.AddBGColour(i, is_light ? kBlack : kWhite);
  }
}

/// Words, or single letters.
std::vector<FG_RUN> find_runs(const CPage& page, bool letter_by_letter) {
  constexpr Flags<LetterStyle> kAlone = Flags(LetterStyle::DropCapital) | LetterStyle::StartsAttribute;
  constexpr Flags<LetterEnd> kEnds = Flags(LetterEnd::Line) | LetterEnd::Word | LetterEnd::Zone | LetterEnd::Cell;
  const std::span<const LETTER> letters = page.GetLetters().GetText();
  const auto marks = [&](std::size_t i) { return letters[i].style & kAlone; };
  std::vector<FG_RUN> runs;
  for (std::size_t first = 0, end = 0; first < letters.size(); first = end) {
    end = first + 1;
    if (letters[first].is_space()) continue;
    // A letter with one of the kAlone styles makes a run of its own: it differs in marks from an
    // unmarked neighbour, and a marked second letter clears goes_on. A drop capital followed by
    // two plain letters gives runs of 1 and 2.
    I2BOX box = letters[first].box();
    const bool goes_on = !letter_by_letter && end < letters.size() && !marks(end).any();
    while (goes_on && end < letters.size() && !letters[end].is_space() && !letters[end - 1].ends.has_any(kEnds) &&
           marks(end) == marks(end - 1)) {
      // Letters without width still count in the run but must not stretch its box.
      if (letters[end].width > 0) box |= letters[end].box();
      ++end;
    }
    runs.push_back({.box = to_rect(box), .first = static_cast<int>(first), .count = static_cast<int>(end - first)});
  }
  return runs;
}

/// The file of a page tells the colours of its letters.
void take_told_inks(const CPage& page, std::vector<FG_RUN>& runs) {
  const CLetterCont& letters = page.GetLetters();
  for (FG_RUN& run : runs) {
    // The first letter speaks for the whole run. Marking the ink as plain makes find_clusters join
    // it to a leader of exactly the same colour and to no other.
    const Colour told = letters.FGColour(letters.GetText()[run.first]);
    run.ink = rgb_of(is_defined(told) ? told : kBlack);
    run.has_plain_ink = true;
  }
}

int luma(RGB8 c) { return (kRedWeight * c.red + kGreenWeight * c.green + kBlueWeight * c.blue) >> 8; }

/// Whether a word is what the page's ink leaves out. A zone may hold both kinds.
bool is_left_out(const CForeground& page, const FG_RUN& run) {
  // Any one of the three signs is enough. The margin matters for the last: a solid dash of 20 by 4
  // pixels is all ink in its own box, but in the widened one of 32 by 16 it covers 80 of 512
  // pixels, less than half.
  constexpr int kMargin = 6;  // pixels: a dash fills its own box
  const tagRECT& box = run.box;
  return page.page.GetPreprocFlags().has(PreprocFlag::Inverted) ||
         reads_inverse(page.page, page.ink, page.page.GetLetters().GetText()[run.first]) ||
         is_dark_box(page.ink, {box.left - kMargin, box.top - kMargin, box.right + kMargin, box.bottom + kMargin});
}

void measure(const CForeground& page, FG_RUN& run) {
  constexpr int kClearlyLighter = 30, kMiddle = 128;
  const Colour ground = ground_of(page.page, page.page.GetLetters().GetText()[run.first]);
  // This must be settled before measuring, as it decides which pixels measure_run takes for
  // letters and which for paper.
  run.is_inverse = is_left_out(page, run);
  const RUN_COLOURS found = measure_run(page, run.box, run.is_inverse);
  if (!page.page.isTextualPdf()) {
    run.ink = found.ink;
    run.has_plain_ink = found.has_plain_ink;
  }
  if (found.paper.is_known) {
    run.paper = found.paper.colour;
    // Brightness can still turn a word inverse after measuring, but not back. With paper at luma
    // 160, ink at 200 does so, since 170 is more than 160; ink at 180 doesn't.
    run.is_inverse = run.is_inverse || luma(run.ink) - kClearlyLighter > luma(run.paper);
  } else {
    // With no paper measured, the known ground stands in for it; failing that, ink up to luma 128
    // gets white paper and lighter ink black.
    run.paper = rgb_of(is_defined(ground) ? ground : luma(run.ink) <= kMiddle ? kWhite : kBlack);
  }
}

// Wants a 24-bit image and a point inside it, so callers clip first. The lowest byte of the colour
// goes into the first byte of the pixel.
void set_pixel(CImage& image, int x, int y, Colour colour) {
  uint8_t* rgb = image.row(y) + 3 * x;
  for (int i = 0; i < 3; ++i) rgb[i] = static_cast<uint8_t>(colour >> 8 * i);
}

void fill(CImage& image, const tagRECT& rect, Colour colour) {
  const tagRECT area = image.clip(rect);
  for (int y = area.top; y < area.bottom; ++y) {
    for (int x = area.left; x < area.right; ++x) set_pixel(image, x, y, colour);
  }
}

/// Paints zones and words in the colours that were found.
void show_run_colours(const CForeground& page, const std::vector<FG_RUN>& runs, std::string_view caption) {
  if (!foreground_display_lettercolors || !debug_file("")) return;
  CImage painted(page.ink.x_size(), page.ink.y_size(), 24);
  painted.SetRect();
  for (int i = 0; i < page.page.OCRZoneCount(); ++i) {
    const CZone& zone = page.page.OCRZone(i);
    for (const tagRECT& rect : zone.rects()) {
      if (is_defined(zone.colour)) fill(painted, rect, zone.colour);
    }
  }
  for (const FG_RUN& run : runs) {
    const tagRECT box = page.ink.clip(run.box);
    // Asked afresh because run.is_inverse may have been set by brightness alone, while the set
    // bits of the ink image are still the letters.
    const bool is_inverse = is_left_out(page, run);
    for (int y = box.top; y < box.bottom; ++y) {
      for (int x = box.left; x < box.right; ++x) {
        const bool is_ink = (page.ink.GetPixel(x, y) != 0) != is_inverse;
        set_pixel(painted, x, y, (is_ink ? run.ink : run.paper).word());
      }
    }
  }
  show_image(painted, caption);
}

/// Gives one letter the colours of its word, where they differ from what goes without saying.
void colour_letter(CPage& page, int index, const FG_RUN& run, Colour ground) {
  CLetterCont& letters = page.GetLetters();
  // Zone and cell are those of the word's first letter, so a space ahead of the word is treated as
  // part of it.
  const LETTER& first = letters.GetText()[run.first];
  const Flags<ZoneFlag> zone = page.OCRZone(first.zone).Zflags;
  const CELL_INFO* cell = cell_of(page, first);
  // The colour may be that of the frame around the zone.
  const bool is_ground_unknown = zone.has(ZoneFlag::Coloured) && !cell && ground >= kWhite;
  // What can't be read on its zone's colour stands on something that covers only a part of the zone.
  const auto can_be_read_on = [&run](RGB8 colour) { return redmean_distance(run.ink, colour) > kReadable; };
  // An unknown ground counts as white here. White ink on a white zone, measured on black paper,
  // fails on the zone but passes on the paper, so the letter gets both measured colours.
  if (!can_be_read_on(rgb_of(is_defined(ground) ? ground : kWhite)) && can_be_read_on(run.paper)) {
    letters.AddBGColour(index, run.paper.word());
    letters.AddFGColour(index, run.ink.word());
    return;
  }
  if (is_ground_unknown || (sts_RetainColor_UseLocalBGColor && !is_defined(ground))) ground = run.paper.word();
  if (zone.has(ZoneFlag::Coloured) || (cell && ground < kWhite)) {
    // Ink too close to the ground is not written: the letter keeps what set_default_colours gave
    // it.
    if (!can_be_read_on(rgb_of(ground))) return;
    if (is_defined(ground)) letters.AddBGColour(index, ground);
    letters.AddFGColour(index, run.ink.word());
    return;
  }
  if (is_defined(ground)) letters.AddBGColour(index, ground);
  const bool is_light = redmean_distance(run.ink, rgb_of(kWhite)) <= kReadable;
  // The background is already set by now. Black needs no entry, and ink near white is written just
  // in zones flagged for light text; otherwise the default foreground stays.
  if (run.ink.word() == kBlack || (is_light && !zone.has(ZoneFlag::LightText))) return;
  letters.AddFGColour(index, run.ink.word());
}

/// Spaces take the colours of the word behind them, line ends and what follows the last word those of the letter
/// before.
void colour_letters(CPage& page, const std::vector<FG_RUN>& runs) {
  const std::span<LETTER> letters = page.GetLetters().GetText();
  const auto copy_before = [letters](int i) {
    letters[i].foreground = letters[i - 1].foreground;
    letters[i].background = letters[i - 1].background;
  };
  // Runs come in reading order and `next` moves forward once over all letters. With words at 0 to
  // 1 and 3 to 4, the space at 2 is coloured by the second word, or copies letter 1 if it ends a
  // line. Copying relies on the letter before being finished.
  int next = 0;
  for (const FG_RUN& run : runs) {
    const Colour ground = ground_of(page, letters[run.first]);
    for (; next < run.first + run.count; ++next) {
      if (next > 0 && letters[next].is_space() && letters[next].is_line_end()) {
        copy_before(next);
      } else {
        colour_letter(page, next, run, ground);
      }
    }
  }
  // Without any run `next` is still 0, so nothing is copied and the defaults stay.
  for (; next > 0 && next < static_cast<int>(letters.size()); ++next) copy_before(next);
}

void colour_text(CPage& page, const CImage* palette_image, bool letter_by_letter) {
  const CImage* ink = page.GetImage(kBilevelImage);
  // Without both images nothing is touched, not even the defaults.
  if (!ink || !page.GetImage(kOcrImage)) return;
  const CImage* colours = retain_colour == 1 ? colour_source(page, palette_image) : nullptr;
  if (!colours) {
    table_cells_in_black_and_white(page, *ink);
    set_default_colours(page, *ink);
    return;
  }
  if (palette_image) save_step(foreground_savepaletteimage, *palette_image, "palimage");
  // Has to outlive `foreground`, which refers to it when the source isn't 24 bits deep; otherwise
  // it stays empty.
  const CImage converted = colours->bits_per_pixel() == 24 ? CImage() : to_colour(*colours);
  CForeground foreground{.page = page,
                         .ink = *ink,
                         .colours = colours->bits_per_pixel() == 24 ? *colours : converted,
                         .is_scan = !page.GetImage(kOriginalImage),
                         .image_letters = {}};
  // Comes before the words because ground_of and reads_inverse look at the cells.
  table_cell_colours(foreground);
  std::vector<FG_RUN> runs = find_runs(page, letter_by_letter);
  if (page.isTextualPdf()) take_told_inks(page, runs);  // before the defaults take their place
  set_default_colours(page, *ink);

  log_step("cpparse: fg.Foreground_text_color()\n");
  // Each call writes to its own run alone, so the order of the calls doesn't matter.
  run_parallel(static_cast<int>(runs.size()), [&](int i) { measure(foreground, runs[i]); });
  show_run_colours(foreground, runs, "Before Color_consolidate");
  consolidate_inks(runs, foreground.is_scan);
  show_run_colours(foreground, runs, "After Color_consolidate");
  log_step("cpparse: set colours\n");
  colour_letters(page, runs);
}

}  // namespace

void foreground_colours_entry(CPage& page, const CImage* palette_image, bool letter_by_letter) {
  // Letters keep the colours they had; the zones alone are cleared.
  if (retain_colour == 0) return clear_zone_colours(page);
  mark_coloured_zones(page);
  log_step("cpparse: Foreground_text_color\n");
  colour_text(page, palette_image, letter_by_letter);
  log_step("cpparse: Foreground_text_color-quit\n");
  // Must follow colour_text, which still reads the zones' colours as grounds.
  clear_white_zones(page);
}

}  // namespace tevk
