// Draws words in which two letters touch, and words so thin that letters break, and tells how many of them are read.
// With a folder as argument, the pages are kept there.
#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdio>
#include <map>
#include <string>
#include <vector>

#include "bench/read_page.h"
#include "host/image/files.h"
#include "tools/typeset/face.h"

namespace {

using namespace tevk;

// Sets the words of all pairs on one sheet per font and condition, has the sheet read at the boxes
// where the words were put, and tallies right and wrong readings by letter pair. set_sheet places
// the words and set_word draws them, with the pair pushed together if an overlap is asked for;
// thin then wears down finished sheets. The order of Sheet::words ties it together: read_words
// answers in that order, and add compares each text with the word of the same index.
constexpr const char* kFonts[] = {"liberation/LiberationSerif-Regular.ttf", "liberation/LiberationSans-Regular.ttf",
                                  "liberation/LiberationSans-Bold.ttf",     "dejavu/DejaVuSerif.ttf",
                                  "crosextra/Caladea-Regular.ttf",          "crosextra/Carlito-Regular.ttf"};

/// Two letters that often touch, and words with them.
struct Pair {
  std::u32string_view letters;
  std::u32string_view words[3];
};
constexpr Pair kPairs[] = {
    {U"rn", {U"turn", U"learn", U"return"}},   {U"tt", {U"better", U"little", U"matter"}},
    {U"ff", {U"office", U"effort", U"staff"}}, {U"ry", {U"every", U"story", U"carry"}},
    {U"ct", {U"fact", U"direct", U"section"}}, {U"oo", {U"good", U"school", U"moon"}},
    {U"ea", {U"year", U"great", U"meant"}},    {U"th", {U"other", U"with", U"mother"}},
    {U"an", {U"want", U"change", U"plan"}},    {U"in", {U"find", U"line", U"point"}},
    {U"er", {U"paper", U"number", U"later"}},  {U"re", {U"are", U"there", U"care"}},
    {U"on", {U"month", U"long", U"person"}},   {U"at", {U"water", U"state", U"late"}},
    {U"en", {U"open", U"seven", U"then"}},     {U"nd", {U"hand", U"under", U"land"}},
    {U"ti", {U"time", U"station", U"title"}},  {U"es", {U"best", U"yes", U"western"}},
    {U"or", {U"work", U"morning", U"form"}},   {U"te", {U"letter", U"after", U"write"}},
    {U"ed", {U"used", U"needed", U"moved"}},   {U"is", {U"this", U"wish", U"list"}},
    {U"al", {U"also", U"small", U"talk"}},     {U"ar", {U"part", U"large", U"start"}},
    {U"st", {U"first", U"last", U"street"}},   {U"to", {U"town", U"story", U"stone"}},
    {U"nt", {U"want", U"into", U"plenty"}},    {U"ng", {U"long", U"thing", U"among"}},
    {U"ll", {U"will", U"small", U"follow"}},   {U"rt", {U"north", U"start", U"short"}},
    {U"ty", {U"party", U"city", U"style"}},
};

constexpr int kEm = 42;  // ten points at 300 dots per inch
constexpr int kMargin = 200, kLineHeight = 60, kWordsInLine = 9;
constexpr int kWordWidth = 230;
constexpr int kLetterRows = 2 * kEm;  // around a base line in their middle

/// The columns that two images share in the row where they are closest, each with its left side at 0.
int closest(const CImage& left, const CImage& right) {
  // Stays at INT_MAX if no row has ink in both images.
  int least = INT_MAX;
  // The leftmost pixel of a byte is its highest bit: x = 10 is in byte 1, shifted down by 5.
  const auto is_ink = [](const CImage& image, int x, int y) { return image.row(y)[x / 8] >> (7 - x % 8) & 1; };
  for (int y = 0; y < left.y_size(); ++y) {
    // After the two loops end is one past the last ink on the left side and start is the first ink
    // on the right side. A row without ink leaves end at 0 or start at the full width, and is
    // passed over.
    int end = left.x_size(), start = 0;
    while (end > 0 && !is_ink(left, end - 1, y)) --end;
    while (start < right.x_size() && !is_ink(right, start, y)) ++start;
    // Negative when the ink would overlap. If the left ink ends at 70 and the right begins at 45,
    // the row gives -25, and set_word moves the tail 25 columns to the right, less the overlap.
    // The ink would then just meet, and an overlap of 1 makes the two share one column.
    if (end > 0 && start < right.x_size()) least = std::min(least, start - end);
  }
  return least;
}

struct PlacedWord {
  std::u32string_view text;
  std::u32string_view pair;
  I2BOX box;
};

struct Sheet {
  CImage image;
  std::vector<PlacedWord> words;
};

/// Moves the second letter of the pair, and all behind it, until it overlaps the first one. Without an overlap the word
/// is set as designed.
void set_word(Sheet& sheet, const Face& face, const PlacedWord& word, int overlap) {
  // Cuts behind the first letter of the pair where it first occurs: "return" with "rn" becomes
  // "retur" and "n", "needed" with "ed" becomes "nee" and "ded".
  const std::size_t cut = word.text.find(word.pair) + 1;
  const std::u32string_view head = word.text.substr(0, cut), tail = word.text.substr(cut);
  const int x = word.box.left, baseline = word.box.top + kEm;
  if (overlap == 0) {
    face.draw(sheet.image, x, baseline, word.text);
    return;
  }
  // Head and tail need images of their own, or closest could not tell whose ink it meets. Both are
  // drawn at the same place, so that the common margin drops out of the difference.
  CImage letters[] = {CImage(3 * kWordWidth, kLetterRows, 1), CImage(3 * kWordWidth, kLetterRows, 1)};
  face.draw(letters[0], kEm, kEm, head);
  face.draw(letters[1], kEm, kEm, tail);
  face.draw(sheet.image, x, baseline, head);
  face.draw(sheet.image, x - closest(letters[0], letters[1]) - overlap, baseline, tail);
}

Sheet set_sheet(const Face& face, int overlap) {
  Sheet sheet{.image = CImage(2480, 3508, 1), .words = {}};
  int place = 0;
  for (int i = 0; i < 3; ++i) {
    for (const Pair& pair : kPairs) {
      const int left = kMargin + place % kWordsInLine * kWordWidth, top = kMargin + place / kWordsInLine * kLineHeight;
      ++place;
      // The box ends 10 pixels before the next word begins.
      sheet.words.push_back({pair.words[i], pair.letters, {left, top, left + kWordWidth - kEm / 4, top + kLineHeight}});
      set_word(sheet, face, sheet.words.back(), overlap);
    }
  }
  return sheet;
}

/// Takes a pixel off the left of all ink, and where it is `thinner` one off its top.
void thin(CImage& image, bool thinner) {
  // The neighbours must be looked up in a copy: in the image itself they may have been thinned
  // already, and the loss would run on through the letter.
  const CImage old = image;
  for (int y = 1; y < image.y_size(); ++y) {
    const uint8_t *row = old.row(y), *above = old.row(y - 1);
    uint8_t* const to = image.row(y);
    for (int x = image.x_size() / 8 - 1; x > 0; --x) {
      // A pixel stays only if its left neighbour is ink too. The lowest bit of the byte before is
      // carried in at the top: 00111000 behind an empty byte is masked with 00011100 and leaves
      // 00011000. Row 0 and the first byte of a row are left alone, which the margins keep free of
      // ink.
      to[x] &= static_cast<uint8_t>(row[x] >> 1 | row[x - 1] << 7);
      if (thinner) to[x] &= above[x];
    }
  }
}

struct Count {
  int right = 0, all = 0;
  std::string wrong;
  double share() const { return 100.0 * right / std::max(all, 1); }
};

// One character too many, too few or different makes the word wrong. Wrong ones are noted as
// truth:reading, with '~' for what is not ASCII.
void add(Count& count, std::u32string_view truth, std::u16string_view text) {
  const bool is_right = std::ranges::equal(truth, text);
  ++count.all;
  count.right += is_right;
  if (is_right) return;
  const auto append = [&count](const auto& part) {
    for (const char32_t code : part) count.wrong += code < 128 ? static_cast<char>(code) : '~';
  };
  count.wrong += ' ';
  append(truth);
  count.wrong += ':';
  append(text);
}

void print(const char* name, const std::map<std::u32string_view, Count>& pairs) {
  Count all;
  std::string lines;
  for (const auto& [letters, count] : pairs) {
    all.right += count.right;
    all.all += count.all;
    lines += "  " + std::string(letters.begin(), letters.end()) + " " + std::to_string(std::lround(count.share())) +
             count.wrong + "\n";
  }
  std::printf("%s: %.1f %% of %d words\n%s", name, all.share(), all.all, lines.c_str());
}

}  // namespace

int main(int count, char** arguments) {
  std::map<std::u32string_view, Count> clean, touching, thin_print;
  for (const char* font : kFonts) {
    const Face face(kFontFolder + font, kEm);
    // Without a folder the sheet is only read. With one, the slashes in the font's path are
    // replaced, so that it makes a single file name.
    const auto measure = [&](const Sheet& sheet, const char* kind, std::map<std::u32string_view, Count>& pairs) {
      const std::vector<std::u16string> texts = read_words(sheet.image, sheet.words);
      for (std::size_t i = 0; i < texts.size(); ++i) add(pairs[sheet.words[i].pair], sheet.words[i].text, texts[i]);
      if (count < 2) return;
      std::string name = font;
      std::ranges::replace(name, '/', '-');
      save_image(sheet.image, std::string(arguments[1]) + "/" + name + kind + ".png");
    };
    measure(set_sheet(face, 0), "clean", clean);
    for (const int overlap : {1, 2, 3}) {
      measure(set_sheet(face, overlap), ("touching" + std::to_string(overlap)).c_str(), touching);
    }
    for (const bool thinner : {false, true}) {
      Sheet sheet = set_sheet(face, 0);
      // Both kinds lose a column on the left and a row at the top; "broken" loses a second column
      // but no second row. A stem four pixels wide is left with three or two.
      thin(sheet.image, true);
      if (thinner) thin(sheet.image, false);
      measure(sheet, thinner ? "broken" : "thin", thin_print);
    }
  }
  print("as designed", clean);
  print("touching", touching);
  print("thin", thin_print);
}
