/*
 * Puts the letters, words and fonts of a batch into text tables and writes them to debug files.
 * Both entry points return before any text is built unless the dump is switched on. One function
 * builds each table, and write_dump alone touches the files. The word table is appended to from
 * batch to batch, while the others are replaced, so they show the last batch.
 */
#include "engine/fcon/dumps.h"

#include <algorithm>
#include <fstream>

#include "engine/debug/dump_text.h"
#include "engine/fcon/shapes/run_measures.h"
#include "engine/params/fcon.h"
#include "host/base/settings.h"

namespace tevk {
namespace {

// Only printable ASCII passes. Everything else becomes one `?`, so a letter takes exactly one
// column and the tables stay aligned.
char character_of(const FCON_LETTER& letter) {
  return letter.code > ' ' && letter.code < 127 ? static_cast<char>(letter.code) : '?';
}

std::string text_of(std::span<const FCON_LETTER> letters) {
  std::string text;
  for (const FCON_LETTER& letter : letters) text += character_of(letter);
  return text;
}

// Replaces the file unless told to append. Without a path from debug_file nothing is written.
void write_dump(std::string_view name, std::string_view text, std::ios::openmode mode = std::ios::trunc) {
  if (const auto path = debug_file(name)) std::ofstream(*path, std::ios::out | mode) << text;
}

std::string strokes_of(const FCON_STATE& state) {
  std::string text;
  // Counts printed letters only. As line ends are skipped, it falls behind the index in the batch.
  int number = 0;
  for (const FCON_LETTER& letter : state.galley.batch()) {
    if (letter.is_line_end()) continue;
    const auto [ink, edge] = letter_ink_and_edge_count(letter, state.image);
    append_text(text, "%3d %c %3d %3d %4d %4d %2d\n", number++, character_of(letter), letter.width, letter.height, ink,
                edge, letter.group);
  }
  return text;
}

std::string words_of(const GALLEY& galley) {
  constexpr std::size_t kMostLetters = 6;
  std::string text = "\n=============================================\nwnum |  word       len nch bld fnt|   g_dens\n";
  for (std::size_t i = 0; i < galley.words.size(); ++i) {
    const FCON_WORD& word = galley.words[i];
    // Must not be empty, because the word's font is read from its first letter.
    const std::span<const FCON_LETTER> letters = galley.letters_of(word);
    if (word.flags.has(WordMark::line_start)) text += "### new line\n";
    if (word.flags.has(WordMark::sentence_start)) text += "### new sentence\n";
    // The text is padded to 15 characters but not cut, so longer words push their columns to the
    // right.
    append_text(text, "%4zu |%-15s%2d %2d %2d  %2d | ", i, text_of(letters).c_str(), word.letters, word.alphanumeric,
                word.bold, letters.front().group);
    // `first` must not ask for more letters than there are, hence the smaller of both numbers.
    for (const FCON_LETTER& letter : letters.first(std::min(letters.size(), kMostLetters)))
      append_text(text, " %2d", letter.ink_percent);
    text += '\n';
  }
  return text;
}

std::string fonts_of(const FCON_STATE& state) {
  std::string text;
  // Begins at 1, so entry 0 isn't listed; with no fonts the text stays empty.
  for (int number = 1; number < std::ssize(state.fonts); ++number) {
    const FONT_GROUP& font = state.fonts[number];
    append_text(text, "font %d: letters %d, cap height %d, x-height %d, pitch %d, ink %d, slant %d, face %d%s\n",
                number, font.letters, font.cap_height, font.x_height, font.letter_pitch, font.ink_percent, font.slant,
                static_cast<int>(font.face), font.is_face_sure ? "" : "?");
    // The entries run parallel to `kTellingCharacters`: the same index names the character. Those
    // that weren't met are left out.
    for (std::size_t i = 0; i < font.telling.size(); ++i) {
      const auto& [count, size, shape_word] = font.telling[i];
      if (count > 0)
        append_text(text, "  %c: %d, size %d, shape %04x\n", kTellingCharacters[i], count, size, shape_word);
    }
    text += "  ";
    // Goes through the whole batch once for each font, so the font's letters come out in reading
    // order.
    for (const FCON_LETTER& letter : state.galley.batch())
      if (letter.group == number) text += character_of(letter);
    text += '\n';
  }
  return text;
}

}  // namespace

void dump_weights(const GALLEY& galley, std::string_view file) {
  if (!fcon_bold_dump) return;
  std::string text;
  for (const FCON_WORD& word : galley.words) {
    text += text_of(galley.letters_of(word)) + (word.flags.has(WordMark::bold) ? " B" : " R");
    // The empty line sets the lines of the page apart.
    text += word.flags.has(WordMark::line_end) ? "\n\n" : "\n";
  }
  write_dump(file, text);
}

void dump_batch(const FCON_STATE& state) {
  if (!fcon_bold_dump) return;
  write_dump("stroke.dat", strokes_of(state));
  // Appended, so the words of all batches stay; the file also keeps what earlier runs wrote to it.
  write_dump("gwords.txt", words_of(state.galley), std::ios::app);
  write_dump("fonts.txt", fonts_of(state));
}

}  // namespace tevk
