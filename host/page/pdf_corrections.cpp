/*
 * Replaces the text that was read on a page with the words its PDF information tells. Read letters
 * are split into lines, and each told word goes to the line that covers it or to that of a
 * neighbour; words left over become lines in new zones. Then lines with told words are written
 * anew, together with read words that the file doesn't tell, and the others are copied. The old
 * letters go last.
 */
#include "host/page/pdf_corrections.h"

#include <algorithm>
#include <span>
#include <vector>

#include "host/page/drawn_lines.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// A line that was read, and the words that the file tells there.
struct ReadLine {
  // Moves up when add_line inserts a zone before it, while the letters keep their old number.
  int zone;
  I2BOX box = {};
  std::span<const LETTER> letters = {};  // with its end
  std::vector<DrawnWord> told = {};
};

std::vector<ReadLine> read_lines(std::span<const LETTER> letters) {
  std::vector<ReadLine> lines;
  for (std::size_t begin = 0, end = 0; begin < letters.size(); begin = end) {
    ReadLine& line = lines.emplace_back(letters[begin].zone);
    bool is_whole = false;
    // The end is tested before the next letter is taken, so the letter that ends a line still
    // belongs to it. A change of zone ends a line as well.
    for (end = begin; end < letters.size() && letters[end].zone == line.zone && !is_whole; ++end) {
      if (!letters[end].is_space()) line.box |= letters[end].box();
      is_whole = letters[end].is_line_end();
    }
    line.letters = letters.subspan(begin, end - begin);
  }
  return lines;
}

/// The line where most of a word was read; null when it was overlooked.
ReadLine* line_at(std::vector<ReadLine>& lines, const I2BOX& word) {
  ReadLine* best = nullptr;
  std::ptrdiff_t most = 0;
  for (ReadLine& line : lines) {
    if (!line.box.overlaps(word)) continue;
    const std::ptrdiff_t count = std::ranges::count_if(line.letters, [&word](const LETTER& letter) {
      return !letter.is_space() && word.contains(letter.box().centre());
    });
    // A line without a single letter centre in the word is never chosen, and on a tie the earlier
    // line stays.
    if (count <= most) continue;
    best = &line;
    most = count;
  }
  return best;
}

bool stand_side_by_side(const DrawnWord& a, const DrawnWord& b) {
  // With capitals of 20 and 30, the words must share more than 10 in height and be less than 60
  // apart. Words that overlap have a negative gap and pass.
  const int common = std::min(a.bottom, b.bottom) - std::max(a.top, b.top);
  const int gap = std::max(a.left, b.left) - std::min(a.right, b.right);
  return a.turns == b.turns && 2 * common > std::min(a.capital, b.capital) && gap < 2 * std::max(a.capital, b.capital);
}

/// Gives each line its words. One that was overlooked goes with those beside it; answers those that have none.
std::vector<DrawnWord> place_words(const std::vector<DrawnWord>& words, std::vector<ReadLine>& lines) {
  std::vector<ReadLine*> places;
  // These point into `lines`, which must not grow until the words are handed out.
  for (const DrawnWord& word : words) places.push_back(line_at(lines, word.ink()));
  const auto take_from = [&](std::size_t i, std::size_t neighbour) {
    if (!places[i] && stand_side_by_side(words[i], words[neighbour])) places[i] = places[neighbour];
  };
  // A word that got a line passes it on, so a whole run of overlooked words can follow one
  // neighbour: first from the word before, then backwards for those at the start.
  for (std::size_t i = 1; i < words.size(); ++i) take_from(i, i - 1);
  for (std::size_t i = words.size(); i-- > 1;) take_from(i - 1, i);
  std::vector<DrawnWord> missed;
  for (std::size_t i = 0; i < words.size(); ++i) (places[i] ? places[i]->told : missed).push_back(words[i]);
  return missed;
}

/// Puts an overlooked line below what stands above it, in a zone of its own.
void add_line(CPage& page, std::vector<ReadLine>& lines, const DrawnLine& missed) {
  I2BOX box;
  for (const DrawnWord& word : missed.words) box |= word.ink();
  int place = 0, lowest = 0;
  for (const ReadLine& line : lines) {
    // Of the lines that end above the middle of the new one and share some of its width, the
    // lowest counts. If there is none, the new zone comes first.
    if (line.box.bottom > box.centre().y || line.box.h_overlap(box) <= 0 || line.box.bottom < lowest) continue;
    lowest = line.box.bottom;
    place = line.zone + 1;
  }
  CZone zone;
  zone.was_located = true;
  zone.SetRect(to_rect(box));
  if (!page.InsertOCRZone(place, zone)) return;
  // With a new zone 3, the old zones 3 and 4 become 4 and 5, as they do on the page.
  for (ReadLine& line : lines) line.zone += line.zone >= place;
  // Keeps the lines in the order of their zones, in which they are written later.
  const auto next = std::ranges::find_if(lines, [place](const ReadLine& line) { return line.zone > place; });
  lines.insert(next, {.zone = place, .box = box, .told = missed.words});
}

/// What the file tells of a line, and the words that were read beside that.
DrawnLine corrected(const ReadLine& line) {
  // There must be at least one told word, which the caller checks.
  DrawnLine whole(line.told.front());
  whole.words = line.told;
  const auto is_told = [&line](const LETTER& letter) {
    return std::ranges::any_of(line.told,
                               [&](const DrawnWord& word) { return word.ink().contains(letter.box().centre()); });
  };
  const auto end = line.letters.end();
  for (auto from = line.letters.begin(), to = from; to != end; from = to) {
    from = std::ranges::find_if_not(from, end, &LETTER::is_space);
    to = std::ranges::find_if(from, end, &LETTER::is_space);
    // A read word is dropped as a whole once the centre of one of its letters lies in a told word,
    // so nothing is written twice.
    if (from != to && std::none_of(from, to, is_told)) whole.words.emplace_back(std::span(from, to), whole.turns);
  }
  // Read words were appended behind the told ones and only now get to their places between them.
  std::ranges::stable_sort(whole.words, {}, &DrawnWord::left);
  return whole;
}

}  // namespace

// The page must have PDF information.
void correct_by_pdf_letters(CPage& page) {
  constexpr std::size_t kMostMissed = 1000;  // lines
  const PdfPageInfo& pdf = *page.GetPdfInfo();
  CLetterCont& letters = page.GetLetters();
  const std::span<const LETTER> text = letters.GetText();
  // A copy, because the lines hold spans of these letters while new ones are added to the page.
  const std::vector<LETTER> read(text.begin(), text.end());
  std::vector<ReadLine> lines = read_lines(read);
  const std::vector<DrawnLine> missed = lines_of(place_words(words_of(pdf), lines));
  for (const DrawnLine& line : std::span(missed).first(std::min(missed.size(), kMostMissed)))
    add_line(page, lines, line);

  LineWriter writer(pdf.letters, letters);
  for (const ReadLine& line : lines) {
    if (!line.told.empty()) {
      page.SetOCRZoneZflags(line.zone, ZoneFlag::KeepZone, true);
      writer.write(corrected(line), line.zone);
      continue;
    }
    for (LETTER letter : line.letters) {
      // The zone may have moved since the letter was read.
      letter.zone = static_cast<uint16_t>(line.zone);
      letters.AddLetter(letter);
    }
  }
  // The new letters were added behind the old ones, so the old ones are still the first
  // read.size().
  letters.DeleteLetters(0, static_cast<int>(read.size()));
}

}  // namespace tevk
