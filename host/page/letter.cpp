/*
 * Holds the letters of a page together with the alternatives and colours they refer to. A letter
 * keeps only numbers into these tables, counted from 1, with 0 for none, so a letter copied into
 * another container needs them set anew there. Spaces and line ends are letters too, and take
 * their place from a letter that is already there.
 */
#include "host/page/letter.h"

#include <algorithm>
#include <fstream>
#include <limits>

#include "host/base/file_bytes.h"
#include "host/base/log.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

/// A space letter that stands behind `last` on its line.
LETTER space_behind(const LETTER& last) {
  // Width, space count, colours and ends stay at their defaults for the caller to fill. The result
  // is a copy, so it outlives the growth of the vector that `last` lies in.
  LETTER space;
  space.left = static_cast<uint16_t>(last.right());
  space.top = last.top;
  space.height = last.height;
  space.font_size = last.font_size;
  space.baseline = last.baseline;
  space.zone = last.zone;
  space.cell = last.cell;
  space.marks = last.marks;
  space.marks.clear(LetterMark::Bullet);
  space.marks.clear(LetterMark::Noisy);
  space.code = kSpaceCode;
  return space;
}

// Squared distance over the three colour bytes. The top byte is left out, so kUndefinedColour
// measures like black.
int colour_distance(Colour a, Colour b) {
  int sum = 0;
  for (int shift : {0, 8, 16}) {
    int difference = static_cast<int>(a >> shift & 0xFF) - static_cast<int>(b >> shift & 0xFF);
    sum += difference * difference;
  }
  return sum;
}

/// The number under which a table keeps the colour, from 1 on.
uint8_t number_of_colour(std::vector<Colour>& table, Colour colour) {
  // With 255 entries the highest number still fits the letter's byte, and 0 stays free for none.
  constexpr std::size_t max_colours = std::numeric_limits<uint8_t>::max();
  auto place = std::ranges::find(table, colour);
  if (place == table.end() && table.size() < max_colours) place = table.insert(table.end(), colour);
  if (place == table.end()) {
    // Only a full table gets here. The colour is then replaced by the nearest one, and the table
    // stays as it is.
    place = std::ranges::min_element(table, {}, [&](Colour known) { return colour_distance(known, colour); });
  }
  return static_cast<uint8_t>(place - table.begin() + 1);
}

Colour numbered_colour(const std::vector<Colour>& table, uint8_t number) {
  // Numbers beyond the table count as no colour.
  return number == 0 || number > table.size() ? kUndefinedColour : table[number - 1];
}

}  // namespace

void CLetterCont::clear() { *this = CLetterCont(); }

void CLetterCont::AddSpace(int x, int count, bool underlined) { InsertSpace(size(), x, count, underlined); }

void CLetterCont::AddLineEnd() {
  if (letters_.empty()) return;
  LETTER line_end = space_behind(letters_.back());
  // Its space count is 0, so ToUtf8 writes a line feed for it and no space.
  line_end.ends = LetterEnd::Line;
  letters_.push_back(line_end);
}

void CLetterCont::InsertLetter(int index, const LETTER& letter) { letters_.insert(letters_.begin() + index, letter); }

void CLetterCont::InsertSpace(int index, int x, int count, bool underlined) {
  if (index == 0) return;
  LETTER space = space_behind(letters_[index - 1]);
  // At least one pixel wide, even if the next word begins before the last letter ends: right side
  // 120 and x 118 give 1.
  space.width = static_cast<uint16_t>(std::max(1, x - space.left));
  space.space_count = static_cast<uint16_t>(count);
  space.style.set(LetterStyle::Underlined, underlined);
  InsertLetter(index, space);
}

void CLetterCont::InsertLeader(int index, int reference, const tagRECT& rect, int count, LeaderKind kind) {
  LETTER letter = space_behind(letters_[reference]);
  letter.set_box(rect);
  letter.space_count = static_cast<uint16_t>(count);
  letter.leader = kind;
  InsertLetter(index, letter);
}

void CLetterCont::DeleteLetters(int first, int count) {
  letters_.erase(letters_.begin() + first, letters_.begin() + first + count);
}

void CLetterCont::insertAltern(int index, std::u16string_view text) {
  LETTER& letter = letters_[index];
  // The first text opens a new list, whose number is its place counted from 1. Lists are only
  // appended, so numbers already given stay valid until the container is cleared.
  if (letter.alternatives == 0) {
    alternatives_.emplace_back();
    letter.alternatives = static_cast<uint32_t>(alternatives_.size());
  }
  std::vector<std::u16string>& texts = alternatives_[letter.alternatives - 1];
  // The count has one byte, so texts after the 255th are dropped.
  if (texts.size() == std::numeric_limits<uint8_t>::max()) return;
  texts.emplace_back(text);
  letter.alternative_count = static_cast<uint8_t>(texts.size());
}

std::span<const std::u16string> CLetterCont::Alternatives(const LETTER& letter) const {
  if (letter.alternatives == 0 || letter.alternatives > alternatives_.size()) return {};
  return alternatives_[letter.alternatives - 1];
}

void CLetterCont::AddFGColour(int index, Colour colour) {
  letters_[index].foreground = number_of_colour(foregrounds_, colour);
}
void CLetterCont::AddBGColour(int index, Colour colour) {
  letters_[index].background = number_of_colour(backgrounds_, colour);
}
Colour CLetterCont::FGColour(const LETTER& letter) const { return numbered_colour(foregrounds_, letter.foreground); }
Colour CLetterCont::BGColour(const LETTER& letter) const { return numbered_colour(backgrounds_, letter.background); }

std::string CLetterCont::ToUtf8() const {
  std::u16string text;
  for (const LETTER& letter : letters_) {
    if (letter.is_space()) {
      // Leaders are space letters as well and come out as plain spaces.
      text.append(letter.space_count, kSpaceCode);
    } else {
      text.push_back(letter.code);
    }
    if (letter.is_line_end()) text.push_back(u'\n');
  }
  return utf8_from_utf16(text);
}

bool CLetterCont::WriteText(const std::string& path) const {
  return write_text(path, ToUtf8());
}

// After a tag of four bytes and a count of four come the records as they lie in memory: three
// letters make 8 + 3 * 56 = 176 bytes. The tables of colours and alternatives are not written, so
// the numbers in the records have nothing to refer to in the file.
bool CLetterCont::WriteLcs(const std::string& path) const {
  std::ofstream file(path, std::ios::binary);
  int32_t count = size();
  file.write("LCS3", 4);
  file.write(reinterpret_cast<const char*>(&count), sizeof count);
  file.write(reinterpret_cast<const char*>(letters_.data()), static_cast<std::streamsize>(count * sizeof(LETTER)));
  // Flushed before the test, so that a failure to write out the buffer is noticed too.
  return log_unless_written(file.flush().good(), path);
}

}  // namespace tevk
