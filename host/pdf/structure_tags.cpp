#include "host/pdf/structure_tags.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace tevk {
namespace {

uint64_t number_of_element(int element) { return static_cast<uint64_t>(element) + 1; }

class Tagger {
 public:
  Tagger(const PageContents& contents, std::span<const StructureElement> structure)
      : contents_(contents), structure_(structure) {}

  PdfTag tag_of(int element) const {
    PdfTag tag = own_tag(element);
    const StructureElement& owner = structure_[tag.element - 1];
    tag.is_underlined = owner.is_underlined || structure_[element].is_underlined;
    if (!owner.box.is_empty()) tag.box = contents_.placed(owner.box);
    return tag;
  }

 private:
  bool is_group(int element) const {
    return structure_[element].kind == ElementKind::group || structure_[element].kind == ElementKind::section;
  }

  /// The paragraph around a part of a line. In a group a row of such parts stands for itself: browsers write pages so.
  PdfTag paragraph_of(int element) const {
    const auto is_part = [this](int at) {
      return structure_[at].kind == ElementKind::part_of_line || structure_[at].kind == ElementKind::formula;
    };
    while (is_part(element)) {
      const int around = structure_[element].parent;
      if (around == kNoElement || is_group(around)) break;
      element = around;
    }
    if (structure_[element].kind == ElementKind::formula)
      return {.element = number_of_element(element), .kind = PdfTagKind::figure};
    return {.element = number_of_element(structure_[element].first_of_row)};
  }

  PdfTag own_tag(int element) const {
    PdfTag tag = paragraph_of(element);
    int item = kNoElement;
    for (int at = element; at != kNoElement; at = structure_[at].parent) {
      const StructureElement& around = structure_[at];
      switch (around.kind) {
        case ElementKind::caption:  // stays text, wherever it stands
          return {.element = number_of_element(at)};
        case ElementKind::figure:
          return {.element = number_of_element(at), .kind = PdfTagKind::figure};
        case ElementKind::list_item:
        case ElementKind::table_cell:
          item = at;
          break;
        case ElementKind::list:  // the outermost list or table counts
        case ElementKind::table:
          if (item == kNoElement) break;
          tag = {.element = number_of_element(at),
                 .item = number_of_element(item),
                 .kind = around.kind == ElementKind::list ? PdfTagKind::list : PdfTagKind::table};
          break;
        case ElementKind::section:
          if (tag.section == 0) tag.section = number_of_element(at);
          break;
        default:
          break;
      }
    }
    return tag;
  }

  const PageContents& contents_;
  std::span<const StructureElement> structure_;
};

/// A few letters that the writer forgot don't spoil the tags of a page.
void set_forgotten_letters_aside(std::vector<DrawnLetter>& letters) {
  constexpr std::ptrdiff_t kFew = 20;  // one of so many
  const auto is_forgotten = [](const DrawnLetter& letter) {
    return letter.mark.element == kNoElement && !letter.mark.is_artifact;
  };
  if (kFew * std::ranges::count_if(letters, is_forgotten) > std::ssize(letters)) return;
  for (DrawnLetter& letter : letters) letter.mark.is_artifact = letter.mark.is_artifact || is_forgotten(letter);
}

/// Puts letters into the order of the document. Two that weren't drawn one after the other are no word where there is
/// room between them, as between a title and its page number on both sides of a leader.
void sort_by_structure(std::vector<DrawnLetter>& letters) {
  constexpr float kRoom = 0.6F;  // of the font's size
  std::ranges::stable_sort(letters, {}, [](const DrawnLetter& letter) { return letter.mark.place; });
  for (std::size_t i = 1; i < letters.size(); ++i) {
    const DrawnLetter& before = letters[i - 1];
    DrawnLetter& letter = letters[i];
    if (before.mark.place == letter.mark.place && !letter.mark.is_artifact) continue;
    const F4COORD way = letter.origin - before.end;
    const float room = kRoom * std::min(before.font_size, letter.font_size);
    letter.follows_space = letter.follows_space || std::abs(way.x) + std::abs(way.y) > room;
  }
}

}  // namespace

StructureTags tag_letters(PageContents& contents, std::span<const StructureElement> structure) {
  std::vector<DrawnLetter>& letters = contents.letters;
  StructureTags told;
  told.numbers.resize(letters.size());
  const auto is_tagged = [](const DrawnLetter& letter) { return letter.mark.element != kNoElement; };
  if (std::ranges::none_of(letters, is_tagged)) return told;

  set_forgotten_letters_aside(letters);
  sort_by_structure(letters);
  const Tagger tagger(contents, structure);
  const auto same_as = [](const PdfTag& tag) {
    return [&tag](const PdfTag& other) {
      return other.element == tag.element && other.section == tag.section && other.item == tag.item &&
             other.kind == tag.kind;
    };
  };
  std::unordered_map<int, int32_t> number_of;  // by element
  for (std::size_t i = 0; i < letters.size(); ++i) {
    if (!is_tagged(letters[i])) continue;
    const auto [number, is_new] = number_of.try_emplace(letters[i].mark.element, 0);
    if (is_new) {
      const PdfTag tag = tagger.tag_of(letters[i].mark.element);
      auto same = std::ranges::find_if(told.tags, same_as(tag));
      if (same == told.tags.end()) same = told.tags.insert(told.tags.end(), tag);
      number->second = static_cast<int32_t>(same - told.tags.begin()) + 1;
    }
    told.numbers[i] = number->second;
  }
  return told;
}

}  // namespace tevk
