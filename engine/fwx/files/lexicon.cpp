/*
 * Loads a packed word automaton and walks it one code page byte at a time. A cursor stands on the
 * arc taken last, and a step goes to the state behind it, follows references to that state's first
 * arc and looks among its siblings for the next label. ByteSpelling turns a byte into one or more
 * labels, and Traversal knows the layout of the bytes. Cursors point into the lexicon, which
 * therefore has to outlive them.
 */
#include "engine/fwx/files/lexicon.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/fwx/files/section_stream.h"

namespace tevk {
namespace {

constexpr int kPageBits = 16;
constexpr int kMostJumps = 64;  // in a row; more run in a ring

/// Where the header has its fields.
enum HeaderField {
  // Offsets in bytes. Table positions and kTablesEnd take two bytes each, high byte first, and
  // kDataSize takes four.
  kReferenceForm = 5,  // 2: references stay within the first page
  kShortReferenceBase = 6,
  kLongReferenceBase = 7,
  kJumpBase = 8,
  kLabelBase = 9,
  kShortTable = 12,
  kLongTable = 14,
  kTablesEnd = 18,
  kCodeTable = 20,
  kFirstLabel = 23,
  kHeaderSize = 32,
  kOptions = 34,
  kSkipLabel = 35,
  kEntryTable = 42,
  kEntryCount = 47,
  kDataSize = 68,
  kPlainHeader = 72,
  kCodeTableCount = 82,
  kLongHeader = 92,
};
constexpr int kWideLabels = 2;  // of the options

}  // namespace

struct FWX_LEXICON {
  // Past the end this reads as 0, as data_at does too, and a 0 in the data ends a walk.
  int byte(int offset) const { return offset < static_cast<int>(record.size()) ? record[offset] : 0; }
  int be16(int offset) const { return byte(offset) << 8 | byte(offset + 1); }
  int be24(int offset) const { return be16(offset) << 8 | byte(offset + 2); }
  uint8_t data_at(uint32_t position) const { return position < data.size() ? data[position] : 0; }

  std::vector<uint8_t> record;  // the header and its tables
  std::vector<uint8_t> data;    // the automaton
};

namespace {

/// A way out of a state.
struct Arc {
  // Above the base, bit 0 says final, bit 1 says that a sibling follows, and the rest is the
  // label, a multiple of 4. With a base of 100, byte 107 is label 4, with a sibling and final.
  Arc(uint8_t byte, int label_base)
      : label((byte - label_base) & 0xFC),
        has_sibling(((byte - label_base) & 2) != 0),
        final((byte - label_base) & 1) {}

  int label;
  bool has_sibling;
  bool final;
};

/// Walks over the automaton's bytes: arcs, each followed by the state that it leads to, and references to states that
/// stand elsewhere.
class Traversal {
 public:
  Traversal(const FWX_LEXICON& lexicon, uint32_t position) : lexicon_(lexicon), position_(position) {}

  uint32_t position() const { return position_; }
  Arc arc() const { return {byte(), lexicon_.byte(kLabelBase)}; }
  void advance() { ++position_; }
  bool at_end() const { return byte() == 0; }

  /// Follows references to a state's first arc.
  bool resolve() {
    // Bytes from the label base up are arcs, and lower ones refer to another state. A 0 has
    // nothing behind it, and the limit ends a ring of references.
    for (int jumps = 0; jumps < kMostJumps && !at_end(); ++jumps) {
      if (byte() >= lexicon_.byte(kLabelBase)) return true;
      position_ = referred();
    }
    return false;
  }

  /// Goes to the arc with the label, out of this one and those after it. Behind a skip label each arc stands as many
  /// bytes away as its label says.
  bool find(int label) {
    const int skip_label = lexicon_.byte(kSkipLabel);
    for (;;) {
      const Arc here = arc();
      if (here.label == label) return true;
      if (skip_label != 0 && here.label == skip_label) {
        // With the skip arc at 200, label 12 is looked up at 213. The slot may belong to another
        // label, so it is checked. A failed search may leave the position moved.
        position_ += 1 + label;
        return arc().label == label;
      }
      if (!here.has_sibling || !next_sibling()) return false;
    }
  }

  // Skips everything that hangs on this arc. An arc with a sibling opens one more state, an arc
  // without one passes its place on to the state behind it, and a reference or a 0 closes one. For
  // arc with sibling, reference, arc without sibling, 0, the count runs 2, 1, 1, 0, and the next
  // sibling follows.
  bool next_sibling() {
    advance();
    for (int open_states = 1; open_states > 0;) {
      if (position_ >= lexicon_.data.size()) return false;
      if (byte() >= lexicon_.byte(kLabelBase)) {
        open_states += arc().has_sibling;
        advance();
      } else {
        --open_states;
        position_ += reference_size();
      }
    }
    return byte() >= lexicon_.byte(kLabelBase);
  }

 private:
  uint8_t byte() const { return lexicon_.data_at(position_); }
  bool is_jump() const { return byte() >= lexicon_.byte(kJumpBase); }
  bool is_long() const { return byte() >= lexicon_.byte(kLongReferenceBase); }

  // For bytes below the label base only. The tests go from the highest base down, because a jump
  // also lies above the long reference base.
  int reference_size() const { return at_end() ? 1 : is_jump() ? 3 : is_long() ? 2 : 1; }

  uint32_t referred() const {
    const int next = lexicon_.data_at(position_ + 1);
    if (is_jump()) {
      // A jump holds the position itself: the second byte of the jump range followed by 2 and 3
      // leads to 65536 + 515 = 66051. The shorter forms hold an index into a table of positions.
      return static_cast<uint32_t>((byte() - lexicon_.byte(kJumpBase)) << kPageBits | next << 8 |
                                   lexicon_.data_at(position_ + 2));
    }
    if (is_long()) return table_entry(kLongTable, (byte() - lexicon_.byte(kLongReferenceBase)) << 8 | next);
    return table_entry(kShortTable, std::max(byte() - lexicon_.byte(kShortReferenceBase), 0));
  }
  uint32_t table_entry(int table, int index) const {
    const int start = lexicon_.be16(table);
    return lexicon_.byte(kReferenceForm) == 2 ? lexicon_.be16(start + 2 * index) : lexicon_.be24(start + 3 * index);
  }

  const FWX_LEXICON& lexicon_;
  uint32_t position_;
};

/// The labels that a code page byte is spelled with.
class ByteSpelling {
 public:
  ByteSpelling(const FWX_LEXICON& lexicon, uint8_t code) {
    const std::optional<int> table = first_code_table(lexicon);
    if (!table) return;
    const int first = lexicon.byte(*table + 5);
    // Without a last code, the table gives the number of codes instead.
    const int last = lexicon.byte(*table + 1) != 0 ? lexicon.byte(*table + 1) : lexicon.be16(*table + 6) + first - 1;
    if (code < first || code > last) return;
    const int map = lexicon.be16(*table + 8);
    if ((lexicon.byte(kOptions) & kWideLabels) != 0) {
      label_ = lexicon.byte(map + 2 * (code - first));
      leading_ = lexicon.byte(map + 2 * (code - first) + 1);
    } else {
      const int packed = lexicon.byte(map + code - first);
      // The low two bits count the leading labels, so 0x41 is label 0x40 with one other before it.
      label_ = packed & 0xFC;
      leading_ = packed & 3;
    }
    known_ = label_ != 255;
  }

  bool known() const { return known_; }
  int label() const { return label_; }
  int leading() const { return leading_; }  // how many other labels come before

 private:
  /// Of several the one with the index 0.
  static std::optional<int> first_code_table(const FWX_LEXICON& lexicon) {
    const int start = lexicon.be16(kCodeTable);
    // Only a long header has a count of tables; otherwise there is one. The first byte of the
    // first table is the distance between tables.
    const int count = lexicon.byte(kHeaderSize) > kPlainHeader ? std::max(lexicon.byte(kCodeTableCount), 1) : 1;
    for (int i = 0; i < count; ++i) {
      const int table = start + i * lexicon.byte(start);
      if (lexicon.byte(table + 3) == 0) return table;
    }
    return {};
  }

  bool known_ = false;
  int label_ = 0;
  int leading_ = 0;
};

/// Tries each letter at each place. An automaton may run in a ring, so there is an end to it.
struct WordSearch {
  // Depth first, so a word comes before its longer forms. The steps are shared by the whole
  // search, and once they run out the words found so far remain. A letter given twice yields its
  // words twice.
  void go_on_from(const FWX_LEXICON_CURSOR& place) {
    constexpr std::size_t kLongestWord = 40;
    if (fwx_lexicon_final(place)) words.push_back(word);
    if (word.size() == kLongestWord) return;
    for (const char letter : letters) {
      if (--steps_left < 0) return;
      FWX_LEXICON_CURSOR next = place;
      if (!fwx_lexicon_step(next, static_cast<uint8_t>(letter))) continue;
      word.push_back(letter);
      go_on_from(next);
      word.pop_back();
    }
  }

  std::string_view letters;
  std::string word{};
  std::vector<std::string> words{};
  int steps_left = 100'000'000;
};

}  // namespace

// Stands here because FWX_LEXICON is complete only in this file.
void FwxLexiconDeleter::operator()(FWX_LEXICON* lexicon) const { delete lexicon; }

FwxLexiconPtr fwx_lexicon_read(std::istream& file) {
  FwxLexiconPtr lexicon(new FWX_LEXICON);
  std::vector<uint8_t>& record = lexicon->record;
  record.resize(kLongHeader);
  fwx_read_bytes(file, std::span(record).first(kPlainHeader));
  const int header_size = record[kHeaderSize];
  if (header_size > kPlainHeader) fwx_read_bytes(file, std::span(record).subspan(kPlainHeader));

  const int tables_end = lexicon->be16(kTablesEnd);
  const uint32_t data_size = static_cast<uint32_t>(lexicon->be16(kDataSize)) << 16 | lexicon->be16(kDataSize + 2);
  // The number of 64 KB pages that a jump can name. Data of 0x12345 bytes reaches into page 1 and
  // so needs two. This also bounds data_size before memory is taken for it.
  const int page_entries = record[kLabelBase] - record[kJumpBase];
  const bool holds_together = header_size >= kPlainHeader && tables_end >= header_size &&
                              static_cast<int>(data_size >> kPageBits) < page_entries;
  if (!file || !holds_together) return nullptr;

  record.resize(tables_end);
  fwx_read_bytes(file, std::span(record).subspan(header_size));
  lexicon->data.resize(data_size);
  fwx_read_bytes(file, std::span(lexicon->data));
  if (!file) return nullptr;
  return lexicon;
}

FWX_LEXICON_CURSOR fwx_lexicon_start(const FWX_LEXICON& lexicon) {
  // A cursor without a lexicon: steps from it fail and it has no tags.
  if (lexicon.byte(kEntryCount) == 0) return {};
  const int entry = lexicon.be16(lexicon.be16(kEntryTable));
  return {&lexicon, static_cast<uint32_t>(lexicon.be24(entry + 9))};
}

bool fwx_lexicon_step(FWX_LEXICON_CURSOR& cursor, uint8_t byte) {
  if (cursor.lexicon == nullptr) return false;
  const FWX_LEXICON& lexicon = *cursor.lexicon;
  const ByteSpelling spelling(lexicon, byte);
  if (!spelling.known()) return false;
  Traversal place(lexicon, cursor.position);
  // With two leading labels the walk takes the first label twice and then the byte's own. It moves
  // a copy, so the cursor changes only when all of them are found.
  for (int i = 0; i <= spelling.leading(); ++i) {
    place.advance();
    const int label = i < spelling.leading() ? lexicon.byte(kFirstLabel) : spelling.label();
    if (!place.resolve() || !place.find(label)) return false;
  }
  cursor.position = place.position();
  return true;
}

uint32_t fwx_lexicon_final_tags(const FWX_LEXICON_CURSOR& cursor) {
  if (cursor.lexicon == nullptr) return 0;
  Traversal place(*cursor.lexicon, cursor.position);
  if (place.at_end() || !place.arc().final) return 0;
  place.advance();
  // Behind a final arc, label 0 leads to a state whose arcs are the tags. Each label divided by 4
  // is a bit number, so label 12 sets bit 3.
  if (!place.resolve() || !place.find(0)) return 0;
  place.advance();
  if (!place.resolve()) return 0;
  uint32_t tags = 0;
  do {
    tags |= 1U << (place.arc().label / 4 & 31);
  } while (place.arc().has_sibling && place.next_sibling());
  return tags;
}

std::vector<std::string> fwx_lexicon_words(const FWX_LEXICON& lexicon, std::string_view letters) {
  WordSearch search{.letters = letters};
  search.go_on_from(fwx_lexicon_start(lexicon));
  return search.words;
}

}  // namespace tevk
