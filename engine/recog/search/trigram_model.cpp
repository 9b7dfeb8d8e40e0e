/*
 * Loads the scores of character triples from a file and looks them up by classes of characters.
 * TrigramFile fills a new model, which takes the old one's place only if the whole file was read
 * without failure. The file begins with counts of nodes and scores, and each node read later is
 * charged against them, so its lists can't be longer than announced. Lookups add up scores of
 * finer and coarser classes; word ends have tables of their own for each language.
 */
#include "engine/recog/search/trigram_model.h"

#include <algorithm>
#include <cstring>

#include "host/base/mapped_file.h"
#include "host/base/settings.h"

namespace tevk {
namespace {

constexpr int kShapes = 25, kLetters = 67, kCoarse = 35, kKinds = 4;

// A language's scores for the ends of its words
constexpr int kFirstLetter = kShapes * kShapes;
// Four square tables lie one after the other: shapes from 0, letters from 625, coarse classes from
// 5114, kinds from 6339, with 6355 scores in all.
constexpr int kFirstCoarse = kFirstLetter + kLetters * kLetters;
constexpr int kFirstKind = kFirstCoarse + kCoarse * kCoarse;
constexpr int kWordEndScores = kFirstKind + kKinds * kKinds;
constexpr std::size_t kWordEndNodes = kShapes + kLetters + kCoarse + kKinds;

TRIGRAM_MODEL model_of_process;

}  // namespace

/// Reads "vtdata.bin" into an empty model. A node is a character with scores for those that follow it or, in front,
/// with nodes for them: for all classes, or for some that are listed in ascending order. Numbers past the end are 0,
/// and `failed_` is set.
class TrigramFile {
 public:
  TrigramFile(std::span<const uint8_t> bytes, TRIGRAM_MODEL& model) : bytes_(bytes), model_(model) {}

  bool read() {
    // The order of these reads is the layout of the file: three counts and the number of word end
    // sections, then the three fineness levels, then the sections. A listed score takes three
    // bytes, as its class number is stored with it.
    nodes_left_ = read_count(sizeof(int16_t));
    listed_scores_left_ = read_count(sizeof(int16_t) + 1);
    dense_scores_left_ = read_count(sizeof(int16_t));
    const int section_count = read_number<int32_t>();
    read_scores(model_.shapes_, kShapes);
    read_scores(model_.letters_, kLetters);
    read_scores(model_.coarse_, kCoarse);
    for (int i = 0; i < section_count && !failed_; ++i) read_word_ends();
    return !failed_;
  }

 private:
  template <class Number>
  Number read_number() {
    Number number = 0;
    if (bytes_.size() < sizeof number) {
      failed_ = true;
      // With the rest dropped, every later read fails too, so callers may go on reading zeros and
      // test `failed_` at the end.
      bytes_ = {};
      return 0;
    }
    // The bytes are copied because a number may start at any address, aligned or not.
    std::memcpy(&number, bytes_.data(), sizeof number);
    bytes_ = bytes_.subspan(sizeof number);
    return number;
  }

  /// A count of things that take at least `size` bytes each.
  std::size_t read_count(std::size_t size) {
    const int32_t count = read_number<int32_t>();
    // Compared by division, so that a huge count can't overflow: with 300 bytes left and 3 bytes
    // each, 100 is accepted and 101 isn't.
    if (count >= 0 && static_cast<std::size_t>(count) <= bytes_.size() / size) return count;
    failed_ = true;
    return 0;
  }

  /// How many a node lists must fit its alphabet and what the file has announced.
  int accept_size(int size, int class_count, std::size_t& left) {
    const std::size_t count = std::abs(size);
    // A positive size lists that many classes; a negative one stands for all classes and must be
    // exactly their number. With 25 classes, 10 and -25 are accepted, 26 and -10 aren't.
    if (size > class_count || (size < 0 && size != -class_count) || count > left) {
      failed_ = true;
      return 0;
    }
    left -= count;
    return static_cast<int>(count);
  }

  uint8_t read_class(int class_count, int after) {
    const uint8_t class_number = read_number<uint8_t>();
    // Strictly ascending, so no class comes twice. `after` is -1 at first, which lets class 0 in.
    // The 0 returned on failure is still a valid index for the caller.
    if (class_number < class_count && class_number > after) return class_number;
    failed_ = true;
    return 0;
  }

  /// Answers the node's own score, and writes down those that it has for the characters behind it.
  int16_t read_node(std::span<int16_t> scores) {
    const int16_t own_score = read_number<int16_t>();
    // An absent node ends here in the file: neither a size nor scores follow it.
    if (own_score <= kAbsentScore) return own_score;
    const int class_count = static_cast<int>(scores.size());
    const int size = read_number<int8_t>();
    const int count = accept_size(size, class_count, size < 0 ? dense_scores_left_ : listed_scores_left_);
    std::array<uint8_t, kLetters> classes{};
    // All class numbers come before the first score, so they are kept until the scores are read.
    // The array has room for the largest alphabet.
    for (int i = 0, last = -1; i < count; ++i) {
      last = size < 0 ? i : read_class(class_count, last);
      classes[i] = static_cast<uint8_t>(last);
    }
    for (int i = 0; i < count; ++i) scores[classes[i]] = read_number<int16_t>();
    return own_score;
  }

  void read_scores(TrigramScores& scores, int class_count) {
    const std::size_t pair_count = class_count * class_count;
    scores.class_count = class_count;
    scores.behind_one.assign(pair_count, kAbsentScore);
    scores.behind_two.assign(pair_count * class_count, kAbsentScore);
    for (int first = 0; first < class_count && !failed_; ++first) {
      // The first character's own score isn't kept; it tells only whether nodes follow.
      if (read_number<int16_t>() <= kAbsentScore) continue;
      const int size = read_number<int8_t>();
      const int node_count = accept_size(size, class_count, nodes_left_);
      for (int i = 0, last = -1; i < node_count; ++i) {
        last = size < 0 ? i : read_class(class_count, last);
        // Of 25 classes, first 2 and last 3 give pair 53, whose scores for the third character
        // begin at 1325. TrigramScores::row() finds them by the same rule.
        const std::size_t pair = first * class_count + last;
        scores.behind_one[pair] = read_node(std::span(scores.behind_two).subspan(pair * class_count, class_count));
      }
    }
  }

  void read_word_ends() {
    const int language = read_number<int32_t>();
    if (language < 0 || language >= kLanguageCount || kWordEndNodes > nodes_left_) {
      failed_ = true;
      return;
    }
    // A language's 131 nodes are taken off at once, as their number is fixed and no size is read
    // for them.
    nodes_left_ -= kWordEndNodes;
    std::vector<int16_t>& scores = model_.word_ends_[language];
    scores.assign(kWordEndScores, kAbsentScore);
    std::span<int16_t> rest = scores;
    for (const int class_count : {kShapes, kLetters, kCoarse, kKinds}) {
      for (int i = 0; i < class_count; ++i) {
        // Each node fills one row, and its own score is dropped. The order of the alphabets must
        // match the kFirst offsets, by which word_end_score() reads the table.
        read_node(rest.first(class_count));
        rest = rest.subspan(class_count);
      }
    }
  }

  std::span<const uint8_t> bytes_;
  TRIGRAM_MODEL& model_;
  // Of what the file has announced
  std::size_t nodes_left_ = 0, listed_scores_left_ = 0, dense_scores_left_ = 0;
  bool failed_ = false;
};

bool TRIGRAM_MODEL::read_vtdata(std::span<const uint8_t> file) {
  TRIGRAM_MODEL model;
  if (!TrigramFile(file, model).read()) return false;
  *this = std::move(model);
  return true;
}

TrigramRow TRIGRAM_MODEL::row(const TrigramCharacter& first, const TrigramCharacter& second, TrigramMode mode) const {
  static constexpr std::array<int16_t, kLetters> kNoScores{};
  // Without a model, `letters` stays null, so TrigramRow::score() reads `others` by shape and
  // finds 0 for every character.
  if (!is_loaded()) return {.others = kNoScores.data()};
  const CharClasses &x = first.classes, &y = second.classes;
  const bool starts_word = first.code == u' ';
  if (mode == TrigramMode::shape) {
    return {.others = shapes_.row(x.shape, y.shape), .start = starts_word ? shapes_.start(x.shape, y.shape) : 0};
  }
  return {.letters = letters_.row(x.letter, y.letter),
          .others = coarse_.row(x.coarse, y.coarse),
          .start = starts_word ? letters_.start(x.letter, y.letter) + coarse_.start(x.coarse, y.coarse) : 0};
}

int TRIGRAM_MODEL::word_end_score(const CharClasses& before, const CharClasses& last, int language,
                                  TrigramMode mode) const {
  // The language's table must not be empty, which score() tests before it calls. Letter classes 2
  // and 5 are found at 625 + 2 * 67 + 5 = 764. The score of the kinds is taken off the sum of the
  // other two.
  const int16_t* const scores = word_ends_[language].data();
  if (mode == TrigramMode::shape) return scores[before.shape * kShapes + last.shape];
  return scores[kFirstCoarse + before.coarse * kCoarse + last.coarse] +
         scores[kFirstLetter + before.letter * kLetters + last.letter] -
         scores[kFirstKind + before.kind * kKinds + last.kind];
}

const TRIGRAM_MODEL& trigram_model() { return model_of_process; }

bool load_vtdata() {
  if (model_of_process.is_loaded()) return true;
  // The mapping lasts until this statement ends, which is enough, as the model holds copies of the
  // numbers.
  return model_of_process.read_vtdata(MappedFile(data_file("vtdata.bin")).bytes());
}

}  // namespace tevk
