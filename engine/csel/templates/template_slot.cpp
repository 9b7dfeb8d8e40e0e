#include "engine/csel/templates/template_slot.h"

#include <algorithm>
#include <list>

#include "engine/csel/templates/page_template.h"

namespace tevk {
namespace {

struct LearntLetter {
  STPM_TEMPLATE shape;
  char16_t code;
  int use_count = 0;
};

/// What was learnt of the page. The letters that were met last come first.
class PageTemplates {
 public:
  /// Null when there is none like it.
  const LearntLetter* find(const STPM_TEMPLATE& shape) {
    const auto found =
        std::ranges::find_if(letters_, [&](const LearntLetter& letter) { return shape.matches(letter.shape); });
    if (found == letters_.end()) return nullptr;
    ++found->use_count;
    letters_.splice(letters_.begin(), letters_, found);
    return &letters_.front();
  }

  /// Those that weren't met for longest make room.
  void add(STPM_TEMPLATE shape, char16_t code) {
    constexpr std::size_t kMostBytes = 307200;
    byte_count_ += shape.byte_count();
    letters_.push_front({std::move(shape), code});
    for (; byte_count_ > kMostBytes; letters_.pop_back()) byte_count_ -= letters_.back().shape.byte_count();
  }

  void clear() {
    letters_.clear();
    byte_count_ = 0;
  }

 private:
  std::list<LearntLetter> letters_;
  std::size_t byte_count_ = 0;
};

PageTemplates page_templates;

bool is_readable(const PIXELS* image) {
  constexpr int kMostColumns = 191, kMostRows = 127;
  return image && !image->is_empty() && image->x_size() <= kMostColumns && image->y_size() <= kMostRows;
}

CHOICE_SOURCE open(const ClassifierSetup& setup) {
  if (setup.new_page) page_templates.clear();
  return CHOICE_SOURCE::STPM;
}

void learn(const ClassifierInput& input, const CHOICE& choice) {
  if (!is_readable(input.image)) return;
  STPM_TEMPLATE shape(*input.image);
  if (!page_templates.find(shape)) page_templates.add(std::move(shape), choice_code_at(choice, 0));
}

void classify(const ClassifierInput& input, SLIST<CHOICE>& choices) {
  constexpr int kLeastSide = 3, kFarthest = 63;
  if (!is_readable(input.image) || std::min(input.image->x_size(), input.image->y_size()) < kLeastSide) return;
  const LearntLetter* letter = page_templates.find(STPM_TEMPLATE(*input.image));
  if (!letter) return;
  const int distance = std::min(letter->use_count, kFarthest);
  choice_list_insert(choice_new(choice_init_single(CHOICE_SOURCE::STPM, distance, letter->code)), choices);
}

}  // namespace

ClassifierPlugin stpm_plugin() {
  return {.open = open, .learn = learn, .classify = classify, .close = [] { page_templates.clear(); }};
}

}  // namespace tevk
