#include "engine/recog/search/trigram_model.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <iterator>

#include "host/base/settings.h"

namespace tevk {
namespace {

constexpr int kShapes = 25, kLetters = 67, kCoarse = 35, kKinds = 4;

// A language's nodes for the ends of its words
constexpr int kFirstLetter = kShapes;
constexpr int kFirstCoarse = kFirstLetter + kLetters;
constexpr int kFirstKind = kFirstCoarse + kCoarse;
constexpr int kWordEndNodes = kFirstKind + kKinds;

constexpr int kCostOfScore = 10;

TRIGRAM_MODEL model_of_process;

}  // namespace

/// Reads "vtdata.bin" into an empty model. Numbers past the end are 0, and `failed_` is set.
class TrigramFile {
 public:
  TrigramFile(std::span<const uint8_t> bytes, TRIGRAM_MODEL& model) : bytes_(bytes), model_(model) {}

  bool read() {
    node_count_ = read_count(sizeof(int16_t));
    listed_count_ = read_count(sizeof(int16_t) + 1);
    dense_count_ = read_count(sizeof(int16_t));
    const int section_count = read_number<int32_t>();
    model_.nodes_.reserve(node_count_);
    model_.listed_classes_.reserve(listed_count_);
    model_.listed_scores_.reserve(listed_count_);
    model_.dense_scores_.reserve(dense_count_);
    model_.word_ends_.fill(-1);
    read_top(model_.top_shapes_, kShapes);
    read_top(model_.top_letters_, kLetters);
    read_top(model_.top_coarse_, kCoarse);
    for (int i = 0; i < section_count && !failed_; ++i) read_word_ends();
    return !failed_;
  }

 private:
  template <class Number>
  Number read_number() {
    Number number = 0;
    if (bytes_.size() < sizeof number) {
      failed_ = true;
      bytes_ = {};
      return 0;
    }
    std::memcpy(&number, bytes_.data(), sizeof number);
    bytes_ = bytes_.subspan(sizeof number);
    return number;
  }

  /// A count of things that take at least `size` bytes each.
  std::size_t read_count(std::size_t size) {
    const int32_t count = read_number<int32_t>();
    if (count >= 0 && static_cast<std::size_t>(count) <= bytes_.size() / size) return count;
    failed_ = true;
    return 0;
  }

  /// What a node lists must fit its alphabet and what the file has announced.
  bool accept_size(int size, int class_count, std::size_t used, std::size_t announced) {
    const bool is_sound = size <= class_count && (size >= 0 || size == -class_count) &&
                          used + static_cast<std::size_t>(std::abs(size)) <= announced;
    if (!is_sound) failed_ = true;
    return is_sound;
  }

  uint8_t read_class(int class_count, int after) {
    const uint8_t class_number = read_number<uint8_t>();
    if (class_number >= class_count || class_number <= after) failed_ = true;
    return class_number;
  }

  /// A node with scores for those that follow.
  TRIGRAM_NODE read_node(int index, int class_count) {
    TRIGRAM_NODE node{.score = read_number<int16_t>(), .index = static_cast<uint8_t>(index)};
    if (node.score <= kAbsentScore) return node;
    const int size = read_number<int8_t>();
    std::vector<int16_t>& scores = size < 0 ? model_.dense_scores_ : model_.listed_scores_;
    if (!accept_size(size, class_count, scores.size(), size < 0 ? dense_count_ : listed_count_)) return node;
    node.size = static_cast<int8_t>(size);
    node.start = static_cast<uint32_t>(scores.size());
    for (int i = 0, last = -1; i < size; ++i) {
      last = read_class(class_count, last);
      model_.listed_classes_.push_back(static_cast<uint8_t>(last));
    }
    for (int i = 0; i < std::abs(size); ++i) scores.push_back(read_number<int16_t>());
    return node;
  }

  void read_top(std::vector<TRIGRAM_NODE>& top, int class_count) {
    for (int index = 0; index < class_count && !failed_; ++index) {
      TRIGRAM_NODE& node = top.emplace_back();
      node.index = static_cast<uint8_t>(index);
      node.score = read_number<int16_t>();
      if (node.score <= kAbsentScore) continue;
      const int size = read_number<int8_t>();
      if (!accept_size(size, class_count, model_.nodes_.size(), node_count_)) return;
      node.size = static_cast<int8_t>(size);
      node.start = static_cast<uint32_t>(model_.nodes_.size());
      for (int i = 0, last = -1; i < std::abs(size); ++i) {
        last = size < 0 ? i : read_class(class_count, last);
        model_.nodes_.push_back(read_node(last, class_count));
      }
    }
  }

  void read_word_ends() {
    const int language = read_number<int32_t>();
    if (language < 0 || language >= kLanguageCount || model_.nodes_.size() + kWordEndNodes > node_count_) {
      failed_ = true;
      return;
    }
    model_.word_ends_[language] = static_cast<int32_t>(model_.nodes_.size());
    for (const int class_count : {kShapes, kLetters, kCoarse, kKinds})
      for (int index = 0; index < class_count; ++index) model_.nodes_.push_back(read_node(index, class_count));
  }

  std::span<const uint8_t> bytes_;
  TRIGRAM_MODEL& model_;
  std::size_t node_count_ = 0, listed_count_ = 0, dense_count_ = 0;
  bool failed_ = false;
};

bool TRIGRAM_MODEL::read_vtdata(std::span<const uint8_t> file) {
  TRIGRAM_MODEL model;
  if (!TrigramFile(file, model).read()) return false;
  *this = std::move(model);
  return true;
}

const TRIGRAM_NODE* TRIGRAM_MODEL::child(const TRIGRAM_NODE& top, int class_number) const {
  if (top.size < 0) return &nodes_[top.start + class_number];
  const std::span<const TRIGRAM_NODE> children(nodes_.data() + top.start, top.size);
  const auto found = std::ranges::lower_bound(children, class_number, {}, &TRIGRAM_NODE::index);
  return found != children.end() && found->index == class_number ? &*found : nullptr;
}

int TRIGRAM_MODEL::leaf_score(const TRIGRAM_NODE* node, int class_number) const {
  if (!node) return kAbsentScore;
  if (node->size < 0) return dense_scores_[node->start + class_number];
  const std::span<const uint8_t> classes(listed_classes_.data() + node->start, node->size);
  const auto found = std::ranges::lower_bound(classes, class_number);
  if (found == classes.end() || *found != class_number) return kAbsentScore;
  return listed_scores_[node->start + (found - classes.begin())];
}

int TRIGRAM_MODEL::step_score(const TRIGRAM_NODE& top, int second_class, int third_class, bool starts_word) const {
  const TRIGRAM_NODE* const second = child(top, second_class);
  const int score = leaf_score(second, third_class);
  return starts_word ? score + (second ? second->score : kAbsentScore) : score;
}

int TRIGRAM_MODEL::word_end_score(const CharClasses& before, const CharClasses& last, int language,
                                  TrigramMode mode) const {
  const TRIGRAM_NODE* const nodes = nodes_.data() + word_ends_[language];
  if (mode == TrigramMode::shape) return leaf_score(&nodes[before.shape], last.shape);
  return leaf_score(&nodes[kFirstCoarse + before.coarse], last.coarse) +
         leaf_score(&nodes[kFirstLetter + before.letter], last.letter) -
         leaf_score(&nodes[kFirstKind + before.kind], last.kind);
}

int TRIGRAM_MODEL::score(const TrigramCharacter& first, const TrigramCharacter& second, const TrigramCharacter& third,
                         int language, TrigramMode mode) const {
  if (!is_loaded()) return 0;
  const CharClasses &x = first.classes, &y = second.classes, &z = third.classes;
  if (third.code == u' ' && language >= 0 && language < kLanguageCount && word_ends_[language] >= 0)
    return word_end_score(x, y, language, mode);
  const bool starts_word = first.code == u' ';
  if (mode == TrigramMode::shape) return step_score(top_shapes_[x.shape], y.shape, z.shape, starts_word);
  return step_score(top_coarse_[x.coarse], y.coarse, z.coarse, starts_word) +
         step_score(top_letters_[x.letter], y.letter, z.letter, starts_word);
}

int trigram_score(const TrigramCharacter& first, const TrigramCharacter& second, const TrigramCharacter& third,
                  int language, TrigramMode mode) {
  return kCostOfScore * model_of_process.score(first, second, third, language, mode);
}

bool load_vtdata() {
  if (model_of_process.is_loaded()) return true;
  std::ifstream file(data_file("vtdata.bin"), std::ios::binary);
  const std::vector<uint8_t> bytes(std::istreambuf_iterator<char>(file), {});
  return model_of_process.read_vtdata(bytes);
}

}  // namespace tevk
