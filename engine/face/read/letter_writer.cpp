/*
 * Walks the chosen words of each region and appends their characters to the host's letters,
 * together with spaces, line ends, alternatives and noise marks. A space or line end isn't written
 * where it is found: it is kept as one pending gap, and the next character that is written puts it
 * in front of itself. The pending gap outlives a word and even a region, so one writer has to take
 * the regions in reading order, and the page is ended after the last. Whatever looks back at the
 * text written so far sees it without the gap that is still pending.
 */
#include "engine/face/read/letter_writer.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "engine/face/read/letter_record.h"
#include "engine/model/fonts/font_statistics.h"
#include "engine/model/regions/region.h"
#include "engine/params/pipeline.h"
#include "engine/slots/position_fixes.h"
#include "host/base/host_settings.h"
#include "host/image/shapes/check_boxes.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

bool is_text(const CHOICE& choice) {
  // The length is given because the list starts with a zero character: a view made from the
  // pointer alone would end there and hold nothing.
  constexpr std::u16string_view kNoText{u"\0\x0F\x0D\x02", 4};
  return kNoText.find(choice_code_at(choice, 0)) == kNoText.npos;
}

/// On a page with so few specks, single characters are text as well.
bool has_clean_paper(const ISLIST<POLY_REGN>& regions) {
  float sum = 0;
  for (const POLY_REGN* region : regions) sum += region->speck_share;
  // Every region weighs the same, whatever its size. The test for an empty list stands first, so
  // that the sum is never divided by zero, and a page without regions doesn't count as clean.
  return !regions.empty() && sum / static_cast<float>(regions.size()) < noise_limit_for_isolated_chars;
}

bool is_digit(const WORD_ENTRY& character) { return ChrUIsDigit(choice_code_at(*character.choice, 0)); }
bool is_raised(const WORD_ENTRY& character) {
  return is_raised(character.result->box, character.result->first_group->rows);
}

/// Whether a fraction begins at a character: one that was read whole, or a raised numerator.
bool is_fraction(std::span<const WORD_ENTRY> characters) {
  const CHOICE& first = *characters.front().choice;
  // A choice of several codes is judged by its first two alone: "1/2" passes for its figure and
  // slash.
  if (first.code_count > 1) return ChrUIsDigit(first.codes[0]) && first.codes[1] == u'/';
  const auto slash = std::ranges::find_if_not(characters, is_digit);
  // The first character that isn't a figure has to be the slash, with at least one figure before
  // it. What follows the slash isn't looked at.
  return is_raised(characters.front()) && slash != characters.begin() && slash != characters.end() &&
         choice_code_at(*slash->choice, 0) == u'/';
}

/// Whether a whole number ends and its fraction begins: "1½" would become eleven halves.
bool is_mixed_number(std::span<const WORD_ENTRY> word, std::size_t fraction) {
  if (fraction == 0) return false;
  const WORD_ENTRY& before = word[fraction - 1];
  // The figure before must stand on the line. In "1" with a raised "12/25" behind it, the place
  // after "1" passes, but the one between the raised "1" and "2" doesn't, so a numerator of two
  // figures stays whole.
  return is_digit(before) && before.choice->code_count == 1 && !is_raised(before) &&
         is_fraction(word.subspan(fraction));
}

/// A line of one tall group, as an initial is, speaks for the region.
bool has_tall_group(const POLY_REGN& region) {
  for (const TEXT_LINE* line : region.text_lines) {
    if (line->flags.has(TextLineFlag::single_group)) return true;
  }
  return false;
}

bool is_in_dictionary(const WORD_CHOICE& reading) {
  const bool has_kind = reading.kind == WordKind::user_dictionary || reading.kind == WordKind::system_dictionary ||
                        reading.kind == WordKind::compound;
  // The kind alone isn't enough: without the head flag the reading counts as one that no
  // dictionary knows.
  return has_kind && reading.flags.has(WordFlag::head);
}

uint16_t language_tag(const WORD_CHOICE& reading) {
  constexpr uint16_t kNoTag = 0xFFFF;
  return reading.language == kLanguageUnset ? kNoTag : static_cast<uint16_t>(reading.language);
}

/// Whether a row of dots leads to what comes next in the line, as to the page numbers of a list of contents.
bool is_led_to(std::span<const LETTER> line) {
  constexpr int kFewestDots = 4;
  int dots = 0;
  for (auto letter = line.rbegin(); letter != line.rend() && !letter->is_line_end(); ++letter) {
    // Spaces between the dots don't matter. A "1" is passed over only until the first dot is met,
    // so that in ".... 1" a second stroke behind the first still finds its leader.
    if (letter->is_space() || (dots == 0 && letter->code == u'1')) continue;
    if (letter->code != u'.') return false;
    if (++dots == kFewestDots) return true;
  }
  return false;
}

/// What comes between two letters. It is written with the second one.
struct Gap {
  // Wins over `spaces` when both are set, since a line end needs no spaces before the next letter.
  bool line_end = false;
  int spaces = 0;
  bool underlined = false;
};

// Writes one page. `write_region` sets the zone that its letters get, and the pending gap passes
// from the methods that read the layout to `write_gap`, which alone empties it.
class LetterWriter {
 public:
  LetterWriter(const ISLIST<POLY_REGN>& regions, const CPage& page, CLetterCont& letters)
      : page_(page), letters_(letters), clean_paper_(has_clean_paper(regions)) {}

  void write_region(const POLY_REGN& region);
  void end_page() {
    // The line end goes in first, so that the page mark falls on whatever stands last after it.
    letters_.AddLineEnd();
    mark_last_letter(LetterEnd::Page);
  }

 private:
  void mark_last_letter(LetterEnd end) {
    if (!letters_.empty()) letters_.GetText().back().ends.set(end);
  }

  bool words_may_be_noise(const POLY_REGN& region) const;
  bool is_sure_character(const WORD_CHOICE& reading) const;
  bool is_empty_frame(const WORD_POS_ARRAY& words, std::size_t index) const;
  void note_line_ends(const GroupRun& groups);
  void write_word(const WORD_ARC& word, const WORD_CHOICE& reading, const POLY_REGN& region);
  void write_character(const WORD_ENTRY& character, const LetteredWord& word, const WORD_CHOICE& reading);
  void mark_noise(int first);
  void read_stroke_as_one(int first);
  void write_gap(int right);
  void add_alternatives(const WORD_ENTRY& character);
  void add_further_codes(const CHOICE& choice);
  void read_gap_behind(const WORD_ARC& word, const POLY_REGN& region);

  const CPage& page_;
  CLetterCont& letters_;
  bool clean_paper_;
  int zone_ = 0;  // of the region
  // Starts as a line end, so the first letter of the page asks for one in front of itself.
  Gap gap_{.line_end = true};
};

bool LetterWriter::words_may_be_noise(const POLY_REGN& region) const {
  // Clean paper frees the whole page from noise marks, a tall group only its own region.
  return !clean_paper_ && !has_tall_group(region);
}

bool LetterWriter::is_sure_character(const WORD_CHOICE& reading) const {
  if (reading.entries.size() != 1) return false;
  // The zone index is 0 also for a region without a zone, and the page may have no zones at all,
  // hence the check of the range.
  return sts_bSureText || (zone_ < page_.OCRZoneCount() && page_.OCRZone(zone_).Zflags.has(ZoneFlag::SureText));
}

/// An empty check box, or half of one: its two sides may have become two words.
bool LetterWriter::is_empty_frame(const WORD_POS_ARRAY& words, std::size_t index) const {
  const CImage* ink = page_.GetImage(kOcrImage);
  if (!ink) return false;
  const WORD_ARC& word = *words[index].word;
  const auto is_half = [&](std::size_t neighbour) {
    // For the first word `index - 1` wraps round to the largest value, so this one test covers
    // both ends of the list.
    if (neighbour >= words.size()) return false;
    const WORD_ARC& other = *words[neighbour].word;
    if (other.start->text_line != word.start->text_line) return false;
    I2BOX both = word.box;
    both |= other.box;
    return check_mark_in(*ink, to_rect(both)) == CheckMark::none;
  };
  // The joined box is the same seen from either half, so both words of a parted frame are left
  // out.
  return check_mark_in(*ink, to_rect(word.box)) == CheckMark::none || is_half(index - 1) || is_half(index + 1);
}

void LetterWriter::note_line_ends(const GroupRun& groups) {
  for (const CHAR_GROUP* group : groups) {
    // Only ever sets the flag: a plain space that follows must not undo a line end found earlier.
    if (is_space(*group) && group->flags.has(GroupFlag::line_end)) gap_.line_end = true;
  }
}

void LetterWriter::write_region(const POLY_REGN& region) {
  zone_ = zone_index_of_region(region, page_);
  const bool may_be_noise = words_may_be_noise(region);
  // The first group that hasn't been searched for line ends. It moves to the end of each word, so
  // that the stretches between words are searched as well.
  CHAR_GROUP* reached = region.groups.front();
  const WORD_POS_ARRAY& words = region.word_positions;
  for (std::size_t i = 0; i < words.size(); ++i) {
    const auto& [word, reading] = words[i];
    // Lines also end behind characters that nothing was made of.
    note_line_ends({reached, word->start->first_group, region.groups});
    // Moved on before the word is judged, as words that write nothing are passed too.
    reached = word->last->end_group;
    if (reading->entries.empty()) {
      mark_last_letter(LetterEnd::Word);
      continue;
    }
    if (is_empty_frame(words, i)) {
      // The word isn't written, but a line may end inside it, and that has to reach the next
      // letter.
      note_line_ends(word_groups(*word, region));
    } else {
      // Taken before the pending gap is written, so the letters from here on may begin with a
      // space or line end. Both users of the index allow for that.
      const int first = letters_.size();
      // Has to be asked before the word is written, while the leader is still the end of the text.
      // A pending line end isn't in the text yet, so it is tested apart: dots on the line above
      // lead to nothing here.
      const bool is_entry = !gap_.line_end && is_led_to(letters_.GetText());
      write_word(*word, *reading, region);
      if (is_entry) read_stroke_as_one(first);
      const bool is_noise = may_be_noise && word->flags.has(ArcFlag::junk) && !is_sure_character(*reading);
      // A number behind a leader is spared, since a thin lone stroke there is expected.
      if (is_noise && !is_entry) mark_noise(first);
    }
    read_gap_behind(*word, region);
  }
  // Line ends behind the last word are kept for the first letter of the next region. In a region
  // without words this covers its groups from the first one on.
  if (reached) note_line_ends({reached, nullptr, region.groups});
}

void LetterWriter::write_word(const WORD_ARC& word, const WORD_CHOICE& reading, const POLY_REGN& region) {
  const LetteredWord lettered{word, word_italic_vote(word, region, false)};
  for (std::size_t i = 0; i < reading.entries.size(); ++i) {
    const WORD_ENTRY& character = reading.entries[i];
    const CHAR_GROUP& group = *character.result->first_group;
    if (is_space(group)) {
      if (group.flags.has(GroupFlag::line_end)) gap_.line_end = true;
      // Spaces inside a word are dropped; only the end of a line among them leaves a trace.
      continue;
    }
    const bool is_flat = word.start->font == 0 && group.rows.base <= group.rows.top;
    // Below zero every character is dropped, above zero only the flat ones, and zero keeps all.
    const bool is_ignored = ignoreFlatChars < 0 || (ignoreFlatChars > 0 && is_flat);
    if (!is_text(*character.choice) || is_ignored) continue;
    if (is_mixed_number(reading.entries, i)) {
      mark_last_letter(LetterEnd::Word);
      // The gap is written with the fraction's first character, which follows at once: "1½"
      // becomes "1 ½".
      gap_.spaces = 1;
    }
    write_character(character, lettered, reading);
  }
  mark_last_letter(LetterEnd::Word);
}

void LetterWriter::mark_noise(int first) {
  for (LETTER& letter : letters_.GetText().subspan(first)) {
    // Spaces stay unmarked, so that whoever drops the noise can still tell the gaps beside it.
    if (!letter.is_space()) letter.marks.set(LetterMark::Noisy);
  }
}

/// A word of one stroke behind a leader is a number, or the second digit of one that was parted.
void LetterWriter::read_stroke_as_one(int first) {
  constexpr std::u16string_view kStrokes = u"Il|1";
  const std::span<LETTER> text = letters_.GetText();
  const auto word = std::ranges::find_if_not(text.subspan(first), &LETTER::is_space) - text.begin();
  // The word must be one letter at the very end of the text. If the word wrote nothing, the index
  // equals the size, and the first test returns before the text is read there.
  if (word + 1 != std::ssize(text) || kStrokes.find(text[word].code) == kStrokes.npos) return;
  text[word].code = u'1';
  // The room between the strokes must be less than their height: from a right edge at 100 to a
  // left one at 110 with height 20 they are one number, and the space between them goes, which
  // leaves "11".
  const bool is_second = word >= 2 && text[word - 2].code == u'1' && text[word - 1].is_space() &&
                         text[word].left - text[word - 2].right() < text[word].height;
  if (is_second) letters_.DeleteLetter(static_cast<int>(word) - 1);
}

void LetterWriter::write_character(const WORD_ENTRY& character, const LetteredWord& word, const WORD_CHOICE& reading) {
  LETTER letter = make_letter_record(character, word);
  letter.zone = static_cast<uint16_t>(zone_);
  letter.set_in_dictionary(is_in_dictionary(reading));
  if (letter.in_dictionary()) letter.word_tag = language_tag(reading);

  // The gap has to precede its letter in the list. A space reaches up to the letter's left edge.
  write_gap(letter.left);
  letters_.AddLetter(letter);
  if (character.choice->code_count == 1) {
    add_alternatives(character);
  } else {
    add_further_codes(*character.choice);
  }
}

void LetterWriter::write_gap(int right) {
  if (gap_.line_end) {
    letters_.AddLineEnd();
  } else if (gap_.spaces > 0) {
    letters_.AddSpace(right, gap_.spaces, gap_.underlined);
  }
  // Emptied after each letter, so that the next character of the same word follows without a gap.
  gap_ = {};
}

/// The other readings that were scored; they stand at the head of the list.
void LetterWriter::add_alternatives(const WORD_ENTRY& character) {
  for (const CHOICE* choice : character.result->choices) {
    if (!choice->flags.has(ChoiceFlag::scored)) break;
    // The alternatives belong to the letter added last, so they have to be inserted before another
    // one follows.
    if (choice != character.choice && is_text(*choice))
      letters_.insertAltern(letters_.size() - 1, choice_codes(*choice));
  }
}

/// A ligature becomes several letters in one place.
void LetterWriter::add_further_codes(const CHOICE& choice) {
  for (const char16_t code : choice_codes(choice).substr(1)) {
    // The copy keeps box, zone and dictionary mark, and only the code changes: "fi" gives an "f"
    // and an "i" in the same box.
    LETTER letter = letters_.GetText().back();
    letter.code = code;
    letters_.AddLetter(letter);
  }
}

/// Columns that stand side by side in one line are parted by as many spaces as would fit.
int spaces_across(const CHAR_GROUP& gap, int font_id) {
  constexpr int kMost = 32;
  const float space = fonttab_hist1_estimate(page_fonts(), font_id).mean;
  // Rounds up: with spaces of 10, a gap of 20 gives 2 and one of 21 gives 3. Without a known width
  // the count is 0, which the clamp raises to 2.
  const int count = space > 0 ? static_cast<int>((gap.box.width() + space - 1.0) / space) : 0;
  return std::clamp(count, 2, kMost);
}

/// In print of fixed pitch the empty cells count, so that columns stay where they are.
int empty_cells(const CHAR_GROUP& gap, const DLIST<CHAR_GROUP>& groups, int pitch) {
  constexpr int kMost = 200;
  const CHAR_GROUP* before = groups.previous_of(&gap);
  const CHAR_GROUP* behind = groups.next_of(&gap);
  if (!before || !behind) return 1;
  const int twice_distance = behind->box.left + behind->box.right - before->box.left - before->box.right;
  // Distances are doubled to spare halves in the centres. With a pitch of 20 and centres 60 apart
  // this is (120 + 20) / 40 - 1 = 2 empty cells, rounded to the nearest cell.
  return std::clamp((twice_distance + pitch) / (2 * pitch) - 1, 1, kMost);
}

void LetterWriter::read_gap_behind(const WORD_ARC& word, const POLY_REGN& region) {
  const CHAR_GROUP* gap = word.last->end_group;
  if (!gap || !is_space(*gap) || letters_.empty()) return;
  gap_.underlined = gap->underline_width != 0;
  // One space is the default that the cases below replace. A line end noted earlier stays set and
  // still wins.
  gap_.spaces = 1;
  if (gap->flags.has(GroupFlag::line_end)) {
    gap_.line_end = true;
    return;
  }
  const TEXT_LINE* line = word.last->text_line;
  if (!is_read_as_space(*gap)) {
    // The words then follow each other without a space, though the first still carries its word
    // end.
    gap_.spaces = 0;
  } else if (line && line->flags.has(TextLineFlag::fixed_pitch) && line->pitch > 0) {
    // The pitch is a divisor there, hence the test above that it is more than zero.
    gap_.spaces = empty_cells(*gap, region.groups, line->pitch);
  } else if (gap->flags.has(GroupFlag::line_end_in_row)) {
    gap_.spaces = spaces_across(*gap, static_cast<int>(word.start->font));
  }
}

}  // namespace

bool is_read_as_space(const CHAR_GROUP& gap) {
  if (gap.starting_results.empty()) return false;
  // Only the first result that starts at the gap is asked, but a space anywhere among its choices
  // is enough.
  for (const CHOICE* choice : gap.starting_results.front()->choices) {
    if (choice_code_at(*choice, 0) == kSpaceChoice) return true;
  }
  return false;
}

int zone_index_of_region(const POLY_REGN& region, const CPage& page) {
  const POLY_REGN* above = as_region(region.parent);
  // Cells have no zone of their own: their letters go to the zone of the table around them.
  const POLY_REGN* source = above && above->region_type == TABLE_REGN ? above : &region;
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    if (page.OCRZone(i).region == source) return i;
  }
  return 0;
}

void write_page_letters(const ISLIST<POLY_REGN>& regions, const CPage& page, CLetterCont& letters) {
  // One writer serves all regions, so a line end at the close of one is written before the first
  // letter of the next.
  LetterWriter writer(regions, page, letters);
  for (const POLY_REGN* region : regions) writer.write_region(*region);
  writer.end_page();
}

bool write_page_lcs(const std::string& path, const ISLIST<POLY_REGN>& regions, const CPage& page) {
  CLetterCont letters;
  write_page_letters(regions, page, letters);
  return letters.WriteLcs(path);
}

}  // namespace tevk
