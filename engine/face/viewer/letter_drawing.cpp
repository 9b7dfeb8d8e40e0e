/*
 * Draws a page's letters into the viewer's window, each layer switched on by its own display
 * option. Word boxes come first, so that the letters lie over them. One pass over the letters then
 * draws boxes and rows letter by letter, while texts and alternatives wait until the last of
 * neighbouring letters with equal boxes. Boxes, words and texts start from the same widened box,
 * and upright and sideways writing part ways where the baseline is used.
 */
#include "engine/face/viewer/letter_drawing.h"

#include <algorithm>
#include <array>

#include "host/page/page.h"

namespace tevk {
namespace {

/// From sure to doubtful.
constexpr std::array<int, 10> kDoubtColours = {pen::black, pen::tan,  pen::grey, pen::wine, pen::cyan,
                                               pen::gold,  pen::blue, pen::sky,  pen::red,  pen::magenta};

// Modes below 9 are indexes into kStyles, and the line, paragraph, word and zone ends count from
// line_end. Red says that the letter has the asked property, gold that it doesn't; explain_letter
// reads the colour back in this sense, so the two must change together.
int letter_colour(const LETTER& letter, uint32_t mode) {
  using enum LetterStyle;
  constexpr std::array<LetterStyle, 9> kStyles = {Upright,      Italic,     Bold,        SansSerif, Serif,
                                                  Proportional, Underlined, Superscript, Subscript};
  constexpr std::array<LetterEnd, 4> kEnds = {LetterEnd::Line, LetterEnd::Paragraph, LetterEnd::Word, LetterEnd::Zone};
  const auto marked = [](bool on) { return on ? pen::red : pen::gold; };
  if (mode == LetterColour::unknown) return marked(!letter.in_dictionary());
  if (mode < kStyles.size()) return marked(letter.style.has(kStyles[mode]));
  // A value of 37 gives entry 3, wine; 100 would give entry 10 and is held at 9, magenta.
  if (mode == LetterColour::doubt) return kDoubtColours[std::min(letter.confidence() / 10, 9)];
  if (mode == LetterColour::origin) return kDoubtColours[letter.origin() % 10];
  // A mode below line_end wraps to a huge number here, which the size test then turns into gold.
  const uint32_t end = mode - LetterColour::line_end;
  return marked(end < kEnds.size() && letter.ends.has(kEnds[end]));
}

void explain_letter(View& view, int colour, const LETTER& letter) {
  const uint32_t mode = view.options.letter_colour;
  const std::string_view name = mode_name(kLetterColourModes, mode);
  if (mode == LetterColour::doubt) return view.explain(colour, name, letter.confidence());
  if (mode == LetterColour::origin) return view.explain(colour, name, letter.origin());
  if (mode == LetterColour::unknown)
    return view.explain(colour, colour == pen::red ? "in no dictionary" : "letters of known words");
  view.explain(colour, colour == pen::red ? name : "other letters");
}

bool is_vertical(const LETTER& letter) {
  constexpr uint16_t kRunsUpOrDown = 0x300;
  // Either of the two bits is enough.
  return (letter.ends.word() & kRunsUpOrDown) != 0;
}

/// A letter without a width or height is a pixel wide or high.
I2BOX shown_box(const LETTER& letter) {
  I2BOX box = letter.box();
  // An edge that lies at or before its opposite is moved: left 10 and right 10 become 10 and 11.
  // The letter's own box stays as it is.
  box.right = std::max<int16_t>(box.right, static_cast<int16_t>(box.left + 1));
  box.bottom = std::max<int16_t>(box.bottom, static_cast<int16_t>(box.top + 1));
  return box;
}

// The baseline is a y for level writing and an x for vertical writing. The size is written at each
// letter, but larger, and with a line for its extent, where it differs from the letter before.
void draw_rows(View& view, const LETTER& letter, bool size_changed) {
  const I2BOX box = shown_box(letter);
  const float baseline = letter.baseline, height = letter.font_size;
  const auto label = [&](float x, float y) {
    view.label(x, y, pen::blue, size_changed ? 6 : 4, std::to_string(letter.font_size));
  };
  if (is_vertical(letter)) {
    view.window.pen_color(pen::cyan);
    view.line(baseline, box.top, baseline, box.bottom);
    view.window.pen_color(pen::blue);
    // Vertical writing has its size centred on the baseline: baseline 100 and size 40 give a line
    // from 80 to 120. Level writing has it wholly above.
    if (size_changed) view.line(baseline - height / 2, box.top, baseline + height / 2, box.top);
    return label(baseline + 1, box.top);
  }
  view.window.pen_color(pen::cyan);
  view.line(box.left, baseline, box.right, baseline);
  view.window.pen_color(pen::green);
  view.line(box.left, baseline - height, box.right, baseline - height);
  view.window.pen_color(pen::blue);
  if (size_changed) view.line(box.left, baseline - height, box.left, baseline);
  label(box.left, baseline - height);
}

F4COORD text_place(const LETTER& letter) {
  const I2BOX box = shown_box(letter);
  if (is_vertical(letter)) {
    return {static_cast<float>(letter.baseline + letter.font_size), static_cast<float>((box.top + box.bottom) / 2)};
  }
  return {static_cast<float>((box.left + box.right) / 2), static_cast<float>(letter.baseline)};
}

void draw_alternative(View& view, const CLetterCont& page, const LETTER& letter, std::size_t number, int colour) {
  const auto alternatives = page.Alternatives(letter);
  if (number >= alternatives.size()) return;
  // The first alternative is moved 7 right and down, the second 14, so that neither covers the
  // text or the other.
  const float shift = 7.0F * static_cast<float>(number + 1);
  const F4COORD at = text_place(letter);
  draw_letter_text(view, {at.x + shift, at.y + shift}, {alternatives[number]}, colour, 6);
}

/// Words as the language has them: those that no dictionary knows stand out.
void draw_words(View& view, std::span<const LETTER> letters) {
  I2BOX word;
  view.window.brush_color(pen::none);
  for (std::size_t i = 0; i < letters.size(); ++i) {
    const LETTER& letter = letters[i];
    if (!letter.is_space()) word |= shown_box(letter);
    const bool ends = letter.ends.has_any(Flags(LetterEnd::Word) | LetterEnd::Line) || i + 1 == letters.size();
    // A box that has taken in no letter yet has its left beyond its right, so a run of spaces
    // draws nothing.
    if (!ends || word.left > word.right) continue;
    // The letter that ends the word decides for the whole word.
    const int colour = letter.in_dictionary() ? pen::gold : pen::red;
    view.explain(colour, letter.in_dictionary() ? "known word" : "in no dictionary");
    view.window.pen_color(colour);
    view.box(word);
    word = {};
  }
}

}  // namespace

void draw_page_letters(View& view, const CPage& page) {
  const DISPLAY_OPTIONS& options = view.options;
  const std::span<const LETTER> letters = page.GetLetters().GetText();
  if (options.letter_source != 0) return;
  if (options.letter_words) draw_words(view, letters);
  view.window.brush_color(pen::none);
  std::u16string run;  // of letters that share a box
  bool is_sure = false;
  int last_size = 0;
  for (std::size_t i = 0; i < letters.size(); ++i) {
    const LETTER& letter = letters[i];
    if (options.letter_boxes) {
      const int colour = letter_colour(letter, options.letter_colour);
      explain_letter(view, colour, letter);
      view.window.pen_color(colour);
      view.box(shown_box(letter));
      if (view.is_close()) view.label(letter.left, letter.top, pen::blue, 4, std::to_string(i));
    }
    // The size before the first letter counts as 0, so the first letter shows its size as a
    // change.
    if (options.letter_rows) draw_rows(view, letter, letter.font_size != last_size);
    last_size = letter.font_size;
    run += letter.code;
    is_sure |= letter.marks.has(LetterMark::Sure);
    // Letters with one box, such as two characters read from one shape, gather in the run and are
    // written once. The stored boxes are compared, not the widened ones.
    if (i + 1 < letters.size() && letters[i + 1].box() == letter.box()) continue;
    if (options.letter_texts) draw_letter_text(view, text_place(letter), {run, is_sure}, pen::red, 6);
    // Alternatives are those of the run's last letter.
    if (options.first_alternatives) draw_alternative(view, page.GetLetters(), letter, 0, pen::cyan);
    if (options.second_alternatives) draw_alternative(view, page.GetLetters(), letter, 1, pen::tan);
    run.clear();
    is_sure = false;
  }
}

}  // namespace tevk
