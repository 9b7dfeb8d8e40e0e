/*
 * Loads and writes the classifier's two data files. Loading checks the header, then read_sections
 * finds a handler for each letter in the file's table until the required sections are done; only
 * then do the characters go to the models. Networks and templates go to the store behind their
 * section readers, lexicons into a map here that both files fill. Nothing loads or unloads during
 * recognition. The writers follow the same layout, with empty lexicons and fillers for sections
 * that the readers skip.
 */
#include "engine/fwx/files/model_files.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <string>

#include "engine/fwx/files/model_sections.h"
#include "engine/fwx/files/network_section.h"
#include "engine/fwx/files/template_section.h"
#include "engine/fwx/fwx_engine.h"
#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

// Numbers of lexicons
constexpr int kLastLexicon = 12;
constexpr int kSettlesStrokes = 48;

// Both files add to it. A number that comes again replaces its lexicon, and only fwx_unload_shapes
// empties the map.
std::map<int, FwxLexiconPtr> lexicons;

constexpr int kQualityValues = 23;  // 16 digits each; nothing asks for them

/// What a file holds besides the sections that stay as they are.
struct Contents {
  int code_page = 0;
  FWX_CHARACTERS characters{};
};

uint16_t read_word(std::istream& file) { return static_cast<uint16_t>(fwx_read_be32(file)); }

Contents read_header(std::istream& file, int kind, int version) {
  read_word(file);
  fwx_require(read_word(file) == kind, kFwxBadFile);
  fwx_require(read_word(file) == version, kFwxBadFile);
  read_word(file);
  return {.code_page = read_word(file)};
}

// Sections

struct Section {
  char letter;
  bool required;
  void (*read)(std::istream& file, Contents& contents);
};

/// Until all required ones were there.
void read_sections(std::istream& file, Contents& contents, std::span<const Section> sections) {
  // Letters still to come: "mstnc" for a shape file, "msqf" for a language file, whose c is
  // optional.
  std::string missing;
  for (const Section& section : sections) {
    if (section.required) missing += section.letter;
  }
  while (!missing.empty()) {
    const uint16_t letter = read_word(file);
    const auto section = std::ranges::find(sections, letter, &Section::letter);
    // At the end of the file read_word gives 0, which no table has, so a file that lacks a
    // required section ends here and not in an endless loop.
    fwx_require(file.good() && section != sections.end(), kFwxBadFile);
    section->read(file, contents);
    fwx_require(!file.fail(), kFwxBadFile);
    std::erase(missing, section->letter);
  }
}

/// Answers the lexicon's number.
int read_lexicon(std::istream& file) {
  const int number = read_word(file);
  FwxLexiconPtr lexicon = fwx_lexicon_read(file);
  fwx_require(lexicon != nullptr, kFwxBadFile);
  lexicons[number] = std::move(lexicon);
  if (number == kSettlesStrokes) fwx_state().settles_strokes = true;
  return number;
}

void read_one_lexicon(std::istream& file, Contents&) {
  fwx_state().settles_strokes = false;
  read_lexicon(file);
}

// Numbers have nine characters with spaces in front: "       42" gives 42. Without digits
// from_chars leaves the -1, which is refused like negative numbers.
int read_decimal(std::istream& file) {
  std::array<char, 9> text{};
  fwx_read_bytes(file, std::span<char>(text));
  int number = -1;
  const char* begin = std::ranges::find_if(text, [](char letter) { return letter != ' '; });
  std::from_chars(begin, text.end(), number);
  fwx_require(number >= 0, kFwxBadFile);
  return number;
}

// Lexicon 12 ends the row, so it has to come last. Of the two decimals after it, the first tells
// how many bytes to skip; the second only has to be a number.
void read_lexicons(std::istream& file, Contents&) {
  fwx_state().settles_strokes = false;
  while (read_lexicon(file) != kLastLexicon) {
  }
  const int bytes_of_strings = read_decimal(file);
  read_decimal(file);
  fwx_skip_bytes(file, bytes_of_strings);
}

void read_characters(std::istream& file, Contents& contents) { contents.characters = fwx_read_characters(file); }

void read_text(std::istream& file, Contents&) {
  const int length = fwx_read_byte(file);
  fwx_require(length >= 1 && length <= 126, kFwxBadFile);
  fwx_skip_bytes(file, length);
}

template <int (*read)(std::istream&)>
void read_model_section(std::istream& file, Contents&) {
  fwx_require(read(file) == 0, kFwxBadFile);
}

// Sections may come in another order than here, but t has to precede n: networks write their
// numbers into prototypes, and reading a template group replaces those.
constexpr Section kShapeSections[] = {
    {'m', true, read_one_lexicon},
    {'s', true, read_characters},
    {'t', true, read_model_section<fwx_read_template_section>},
    {'n', true, read_model_section<fwx_read_net_section>},
    {'c', true, read_model_section<fwx_read_compare_section>},
};

// read_sections stops at the last required letter, so c is read only when it stands before that.
constexpr Section kLanguageSections[] = {
    {'m', true, read_lexicons},
    {'s', true, read_characters},
    {'q', true, [](std::istream& file, Contents&) { fwx_skip_bytes(file, kQualityValues * 16); }},
    {'f', true, read_text},
    {'c', false, read_model_section<fwx_read_compare_section>},
};

// Writing

void write_header(std::ostream& file, int kind, int version, int code_page) {
  for (const int word : {0, kind, version, 0, code_page}) fwx_write_be32(file, word);
}

void write_letter(std::ostream& file, char letter) { fwx_write_be32(file, static_cast<uint32_t>(letter)); }
void write_zeros(std::ostream& file, std::size_t count) {
  fwx_write_bytes(file, std::span<const char>(std::string(count, '\0')));
}

void write_empty_lexicon(std::ostream& file, int number) {
  constexpr std::size_t kHeaderBytes = 72;
  constexpr std::size_t kTableBytes = 16 + 256;
  constexpr std::size_t kDataBytes = 4;
  fwx_write_be32(file, static_cast<uint32_t>(number));
  std::string lexicon(kHeaderBytes + kTableBytes + kDataBytes, '\0');
  const auto put = [&](std::size_t at, int value) { lexicon[at] = static_cast<char>(value); };
  put(1, 1);
  put(8, 254);  // jumps begin
  put(9, 255);  // labels begin
  // The data begin at 72 + 272 = 344, which takes two bytes: 1 and, cut by the cast, 88.
  put(18, (kHeaderBytes + kTableBytes) >> 8);
  put(19, kHeaderBytes + kTableBytes);
  put(21, kHeaderBytes);  // where the table of codes is
  put(32, kHeaderBytes);
  put(71, kDataBytes);
  put(kHeaderBytes, 16);       // of the table's description
  put(kHeaderBytes + 1, 255);  // the last code
  put(kHeaderBytes + 9, kHeaderBytes + 16);
  fwx_write_bytes(file, std::span<const char>(lexicon));
}

}  // namespace

// The model gets characters and code page only after the last section. A bad section frees the
// networks, templates and lexicons that were read before it.
int fwx_load_shapes(std::istream& file) {
  if (fwx_state().recognising) return kFwxRefused;
  if (fwx_code_page() != 0) return kFwxShapesLoaded;
  try {
    Contents contents = read_header(file, 124, 86);
    read_sections(file, contents, kShapeSections);
    fwx_set_base_model(std::move(contents.characters), contents.code_page);
    return 0;
  } catch (const FwxSectionError& error) {
    fwx_unload_shapes();
    return error.result;
  }
}

// The language's number stands between header and sections. A bad file leaves the shape file's
// networks and templates loaded.
int fwx_load_language(std::istream& file) {
  if (fwx_state().recognising) return kFwxRefused;
  try {
    Contents contents = read_header(file, 125, 83);
    const int language = read_word(file);
    read_sections(file, contents, kLanguageSections);
    fwx_set_language_model(std::move(contents.characters), language);
    return language;
  } catch (const FwxSectionError& error) {
    return error.result;
  }
}

int fwx_unload_shapes() {
  if (fwx_state().recognising) return kFwxRefused;
  fwx_free_models();
  fwx_free_sections();
  lexicons.clear();
  return 0;
}

// The map keeps ownership: don't hold the pointer past fwx_unload_shapes or a file that brings the
// same number.
const FWX_LEXICON* fwx_lexicon(int number) {
  const auto known = lexicons.find(number);
  return known == lexicons.end() ? nullptr : known->second.get();
}

void fwx_write_shapes(std::ostream& file, const FWX_SHAPE_FILE& shapes) {
  write_header(file, 124, 86, shapes.code_page);
  write_letter(file, 'm');
  write_empty_lexicon(file, 1);
  write_letter(file, 's');
  fwx_write_characters(file, shapes.characters);
  write_letter(file, 't');
  fwx_write_templates(file, shapes.templates);
  write_letter(file, 'n');
  fwx_write_networks(file, shapes.nets);
  write_letter(file, 'c');
  // The 4 + 4 + 2 bytes that fwx_read_compare_section reads before its entries; a count of zero
  // means that none follow.
  constexpr int kNoEntries = 10;
  write_zeros(file, kNoEntries);
}

void fwx_write_language(std::ostream& file, const FWX_LANGUAGE_FILE& language) {
  write_header(file, 125, 83, language.code_page);
  fwx_write_be32(file, static_cast<uint32_t>(language.number));
  write_letter(file, 'm');
  // 48 goes first because 12 ends the reader's loop. Its presence sets settles_strokes on loading.
  for (const int lexicon : {kSettlesStrokes, kLastLexicon}) write_empty_lexicon(file, lexicon);
  file << "        0        0";
  write_letter(file, 's');
  fwx_write_characters(file, language.characters);
  write_letter(file, 'q');
  for (int i = 0; i < kQualityValues; ++i) file << "               0";
  write_letter(file, 'f');
  // A length of 1 and one space, the shortest text that read_text takes.
  file << "\1 ";
}

}  // namespace tevk
