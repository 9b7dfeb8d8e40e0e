#include "host/text/word_list.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <span>

#include "host/base/lanes.h"
#include "host/text/characters.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

constexpr std::size_t kLongestWord = 100;

constexpr char16_t ascii_lower(char16_t letter) {
  return letter >= u'A' && letter <= u'Z' ? static_cast<char16_t>(letter + (u'a' - u'A')) : letter;
}

/// Turns a word into small letters and tells how it was written.
WordForm take_form(std::span<char16_t> word) {
  int capitals = 0;
  for (char16_t& letter : word) {
    const char16_t small = letter < 128 ? ascii_lower(letter) : ChrUConv2Lower(letter);
    if (small != letter) capitals += &letter == word.data() ? 1 : 2;
    letter = small;
  }
  return capitals == 0 ? WordForm::small : capitals == 1 ? WordForm::capitalised : WordForm::capitals;
}

/// A word in small letters, and how it was written.
struct Spelling {
  std::u16string_view view() const { return {letters.data(), length}; }

  std::array<char16_t, kLongestWord + kLaneCount> letters;
  std::size_t length = 0;
  WordForm form = WordForm::small;
};

/// How many letters two words have in common at their fronts. Behind each there must be room for three more.
std::size_t shared_letters(std::u16string_view a, std::u16string_view b) {
  constexpr std::size_t kAtOnce = sizeof(uint64_t) / sizeof(char16_t);
  const std::size_t most = std::min(a.size(), b.size());
  for (std::size_t i = 0; i < most; i += kAtOnce) {
    uint64_t from_a, from_b;
    std::memcpy(&from_a, a.data() + i, sizeof from_a);
    std::memcpy(&from_b, b.data() + i, sizeof from_b);
    if (from_a != from_b) return std::min(most, i + std::countr_zero(from_a ^ from_b) / 16);
  }
  return most;
}

/// Reads a list of words, one a line.
class WordReader {
 public:
  explicit WordReader(std::string_view lines) : lines_(lines) {}

  /// The next word that isn't too long; false when there is none.
  bool read(Spelling& word) {
    while (!lines_.empty()) {
      if (!read_ascii(word) && !read_short(word)) read_line(word);
      if (word.length > 0) return true;
    }
    return false;
  }

 private:
  /// Looks at eight characters at a time. False, and nothing read, when some are beyond ASCII, the word is long or the
  /// list ends.
  bool read_ascii(Spelling& word) {
    constexpr uint64_t kEach = 0x0101010101010101, kHighBits = 0x80 * kEach;
    const std::size_t in_reach = std::min(lines_.size(), kLongestWord);
    uint64_t first = 0, others = 0;
    for (std::size_t i = 0; i + kLaneCount <= in_reach; i += kLaneCount) {
      uint64_t letters;
      std::memcpy(&letters, lines_.data() + i, sizeof letters);
      // The lowest high bit that is set marks the line's end.
      const uint64_t from_end = letters ^ '\n' * kEach;
      const uint64_t end = (from_end - kEach) & ~from_end & kHighBits;
      if (end) letters &= (end & -end) / 0x80 - 1;
      if (letters & kHighBits) return false;
      // A letter's high bit is set by what is missing to it.
      const uint64_t capitals = (letters + (0x80 - 'A') * kEach) & ~(letters + (0x7F - 'Z') * kEach) & kHighBits;
      const uint64_t first_letter = i == 0 ? 0xFF : 0;
      first |= capitals & first_letter;
      others |= capitals & ~first_letter;
      const Lanes small = lanes_of_bytes(letters | capitals >> 2);
      std::memcpy(&word.letters[i], &small, sizeof small);
      if (!end) continue;
      word.length = i + std::countr_zero(end) / 8;
      lines_.remove_prefix(word.length + 1);
      if (word.length > 0 && word.letters[word.length - 1] == u'\r') --word.length;
      word.form = others ? WordForm::capitals : first ? WordForm::capitalised : WordForm::small;
      return true;
    }
    return false;
  }

  /// Takes characters of one byte or two. False, and nothing read, when there are others, the word is long or the list
  /// ends.
  bool read_short(Spelling& word) {
    std::size_t length = 0, i = 0;
    for (; i + 1 < lines_.size() && lines_[i] != '\n'; ++i) {
      if (length == kLongestWord) return false;
      const auto byte = static_cast<uint8_t>(lines_[i]), next = static_cast<uint8_t>(lines_[i + 1]);
      if (byte < 0x80) {
        word.letters[length++] = byte;
      } else {
        if (byte < 0xC2 || byte > 0xDF || (next & 0xC0) != 0x80) return false;
        word.letters[length++] = static_cast<char16_t>((byte & 0x1F) << 6 | (next & 0x3F));
        ++i;
      }
    }
    if (i >= lines_.size() || lines_[i] != '\n') return false;
    lines_.remove_prefix(i + 1);
    if (length > 0 && word.letters[length - 1] == u'\r') --length;
    word.length = length;
    word.form = take_form({word.letters.data(), length});
    return true;
  }

  void read_line(Spelling& word) {
    std::string_view line = lines_.substr(0, lines_.find('\n'));
    lines_.remove_prefix(std::min(line.size() + 1, lines_.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    const std::u16string text = utf16_from_utf8(line);
    word.length = text.size() > kLongestWord ? 0 : text.size();
    std::copy_n(text.begin(), word.length, word.letters.begin());
    word.form = take_form({word.letters.data(), word.length});
  }

  std::string_view lines_;
};

}  // namespace

/// Adds words to the tree, each behind those that come before it.
class WordList::Growth {
 public:
  explicit Growth(std::vector<TreeNode>& nodes) : nodes_(nodes) { nodes_.assign(1, TreeNode{}); }

  /// False, and nothing added, when the word belongs before the last one.
  bool add(std::u16string_view word, WordForm form, int language) {
    const std::size_t shared = shared_letters(last_, word);
    if (shared < last_.size()) {
      if (shared == word.size() || word[shared] < last_[shared]) return false;
      nodes_[path_[shared + 1]].next_sibling = static_cast<Node>(nodes_.size());
    }
    if (shared < word.size()) nodes_[path_[shared]].has_children = true;
    for (std::size_t depth = shared; depth < word.size(); ++depth) {
      path_[depth + 1] = static_cast<Node>(nodes_.size());
      nodes_.push_back(
          {.letter = word[depth], .language = static_cast<uint8_t>(language), .has_children = depth + 1 < word.size()});
    }
    if (TreeNode& end = nodes_[path_[word.size()]]; form < end.form) {
      end.form = form;
      end.language = static_cast<uint8_t>(language);
    }
    last_ = word;
    return true;
  }

 private:
  std::vector<TreeNode>& nodes_;
  std::array<Node, kLongestWord + 1> path_{kRoot};  // the nodes of the last word
  std::u16string_view last_;
};

void WordList::finish(bool (*is_cancelled)()) {
  std::size_t size = 0;
  for (const List& list : lists_) size += list.lines.size();
  nodes_.reserve(size / 2);
  if (!grow_from_sorted(is_cancelled)) grow_from_all();
  lists_ = {};
}

/// False when a list isn't sorted.
bool WordList::grow_from_sorted(bool (*is_cancelled)()) {
  constexpr unsigned kWordsBetweenLooks = 4096;
  struct Source {
    WordReader reader;
    int language;
    std::array<Spelling, 2> words;  // the last one and the next
    int next = 0;

    std::u16string_view word() const { return words[next].view(); }
  };
  std::vector<Source> sources;
  for (const List& list : lists_) sources.push_back({WordReader(list.lines), list.language, {}});
  std::vector<Source*> open;
  for (Source& source : sources) {
    if (source.reader.read(source.words[0])) open.push_back(&source);
  }
  // Of lists that share a word, the first one goes first.
  const auto goes_behind = [](const Source* a, const Source* b) {
    const int order = a->word().compare(b->word());
    return order == 0 ? a > b : order > 0;
  };
  std::ranges::make_heap(open, goes_behind);
  Growth growth(nodes_);
  for (unsigned count = 1; !open.empty(); ++count) {
    if (is_cancelled && count % kWordsBetweenLooks == 0 && is_cancelled()) return true;
    std::ranges::pop_heap(open, goes_behind);
    Source& source = *open.back();
    if (!growth.add(source.word(), source.words[source.next].form, source.language)) return false;
    source.next = 1 - source.next;
    if (source.reader.read(source.words[source.next])) {
      std::ranges::push_heap(open, goes_behind);
    } else {
      open.pop_back();
    }
  }
  return true;
}

void WordList::grow_from_all() {
  struct Word {
    uint32_t start;
    uint8_t length;
    WordForm form;
    uint8_t language;
  };
  std::vector<Word> words;
  std::u16string text;
  Spelling word;
  for (const List& list : lists_) {
    for (WordReader reader(list.lines); reader.read(word); text += word.view()) {
      words.push_back({static_cast<uint32_t>(text.size()), static_cast<uint8_t>(word.length), word.form,
                       static_cast<uint8_t>(list.language)});
    }
  }
  text.resize(text.size() + kLaneCount);
  const auto letters = [&](const Word& word) { return std::u16string_view(text).substr(word.start, word.length); };
  std::ranges::stable_sort(words, {}, letters);
  Growth growth(nodes_);
  for (const Word& word : words) growth.add(letters(word), word.form, word.language);
}

void WordList::set_language(std::u16string_view word, int language) {
  Node node = kRoot;
  for (const char16_t letter : word) {
    node = child(node, letter);
    if (node == kRoot) return;
  }
  if (form(node) != WordForm::no_word) nodes_[node].language = static_cast<uint8_t>(language);
}

WordList::Node WordList::child(Node node, char16_t letter) const {
  for (Node child = first_child(node); child != kRoot; child = nodes_[child].next_sibling)
    if (nodes_[child].letter == letter) return child;
  return kRoot;
}

uint32_t WordList::next_kinds(Node node) const {
  uint32_t kinds = 0;
  for (Node child = first_child(node); child != kRoot; child = nodes_[child].next_sibling)
    kinds |= code_kind(nodes_[child].letter);
  return kinds;
}

void WordList::add_next_letters(Node node, std::u16string& letters) const {
  for (Node child = first_child(node); child != kRoot; child = nodes_[child].next_sibling)
    letters += nodes_[child].letter;
}

}  // namespace tevk
