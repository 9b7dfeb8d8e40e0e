/*
 * Sorts copies of the page's letters into texts, lists, tables and pictures by the tag that each
 * points to, and gives up at the first contradiction. Letters come first, as they create the
 * records; the count of these is limited before anything is compared, then the reading order is
 * checked and pictures are grouped by section. Container boxes grow during the last two steps, so
 * their shapes are set at the very end. Records point into state_.letters and state_.containers,
 * whose elements must not move.
 */
#include "engine/pdf/tags/tag_projection.h"

#include <algorithm>
#include <span>

#include "engine/params/pdf.h"
#include "engine/pdf/tags/tag_records.h"
#include "engine/pdf/tags/tag_views.h"
#include "host/image/image.h"
#include "host/page/page.h"

namespace tevk {
namespace {

bool is_text(const LETTER& letter) { return !letter.is_pdf_artifact() && letter.width > 0 && letter.height > 0; }

class TagProjection {
 public:
  explicit TagProjection(TAGZONE_STATE& state)
      : state_(state), pdf_(*state.page.GetPdfInfo()), page_box_(0, 0, state.size.x - 1, state.size.y - 1) {}

  /// False when the tags don't agree with what stands on the page.
  bool run() {
    if (!sort_letters() || has_too_many() || !check_tag_reading_order()) return false;
    group_tag_graphics();
    for (TZ_CONTAINER& container : state_.containers) container.shape = TRGV_Shape(to_rect(container.box));
    return true;
  }

 private:
  bool sort_letters();
  bool has_too_many() const;
  void add_to_text(const LETTER& letter, const PDF_TAG& tag);
  void add_to_items(const LETTER& letter, PDF_TAG& tag);
  bool check_tag_reading_order();
  bool settle_items(TZ_ITEMS& items) const;
  void group_tag_graphics();

  /// The record of a tagged element; a new one when it has none.
  template <class Record>
  Record& record_of(const PDF_TAG& tag, std::deque<Record>& records);
  int section_of(const PDF_TAG& tag);
  TZ_CONTAINER* container_of(const PDF_TAG& tag);
  bool is_off_page(const I2BOX& box) const {
    return box.right < 0 || box.bottom < 0 || box.left >= state_.size.x || box.top >= state_.size.y;
  }
  I2BOX clipped(const I2BOX& box) const {
    return {std::max(box.left, page_box_.left), std::max(box.top, page_box_.top), std::min(box.right, page_box_.right),
            std::min(box.bottom, page_box_.bottom)};
  }
  void add_to_page(TZ_RECORD& record) const {
    record.shape.Insert(to_rect(record.box));
    if (record.container) record.container->box |= record.box;
  }

  TAGZONE_STATE& state_;
  PdfPageInfo& pdf_;
  I2BOX page_box_;
  std::vector<uint64_t> sections_;  // their keys, in the order of their numbers
};

// Numbers are given in the order in which keys first turn up: keys 70, 30, 70 yield 1, 2, 1.
int TagProjection::section_of(const PDF_TAG& tag) {
  if (tag.section == 0) return 0;
  auto known = std::ranges::find(sections_, tag.section);
  if (known == sections_.end()) known = sections_.insert(known, tag.section);
  return static_cast<int>(known - sections_.begin()) + 1;
}

// A new container starts with an empty box, which add_to_page and group_tag_graphics widen.
// Records keep the pointer, which holds because adding at the end of a deque moves no element.
TZ_CONTAINER* TagProjection::container_of(const PDF_TAG& tag) {
  if (tag.parent == 0) return nullptr;
  const auto known = std::ranges::find(state_.containers, tag.parent, &TZ_CONTAINER::key);
  if (known != state_.containers.end()) return &*known;
  state_.containers.emplace_back().key = tag.parent;
  return &state_.containers.back();
}

template <class Record>
Record& TagProjection::record_of(const PDF_TAG& tag, std::deque<Record>& records) {
  // Most letters belong to the same element as those before them.
  const auto known = std::find_if(records.rbegin(), records.rend(), [&](const Record& r) { return r.id == tag.id; });
  if (known != records.rend()) return *known;
  Record& record = records.emplace_back();
  record.id = tag.id;
  // Texts, lists and tables share one countdown: from 0 on, the first gets -1 and the next -2.
  // Pictures have no order, and group_tag_graphics reads their section and container off the tags.
  if constexpr (std::is_base_of_v<TZ_LETTERS, Record>) {
    record.section = section_of(tag);
    record.container = container_of(tag);
    record.order = --state_.last_order;
  }
  return record;
}

void TagProjection::add_to_text(const LETTER& letter, const PDF_TAG& tag) {
  TZ_TEXT& text = record_of(tag, state_.texts);
  text.box |= letter.box();
  text.letters.push_back(&letter);
}

void TagProjection::add_to_items(const LETTER& letter, PDF_TAG& tag) {
  TZ_ITEMS& items = record_of(tag, state_.items);
  const I2BOX box = letter.box();
  if (!items.letters.empty()) {
    if (!tag.has_box) items.box |= box;
  } else {
    // The first letter decides where the box comes from. A tag box wholly off the page is switched
    // off in the tag itself, so that the letters that follow widen the box instead and
    // group_tag_graphics ignores the tag's box as well.
    if (tag.has_box && is_off_page(to_box(tag.box))) tag.has_box = false;
    items.box = tag.has_box ? to_box(tag.box) : box;
  }
  items.letters.push_back(&letter);
  const auto key = std::ranges::find(items.keys, tag.item);
  if (key != items.keys.end()) {
    items.items[key - items.keys.begin()] |= box;
  } else {
    items.keys.push_back(tag.item);
    items.items.push_back(box);
  }
}

bool TagProjection::sort_letters() {
  std::vector<LETTER*> told;  // of the copies
  for (LETTER& letter : pdf_.letters.GetText()) {
    if (is_text(letter)) told.push_back(&letter);
  }
  // All copies are made before any pointer to one is kept, as a growing vector would move them.
  // told[i] remains the original of copy i.
  for (const LETTER* letter : told) state_.letters.push_back(*letter);
  for (std::size_t i = 0; i < told.size(); ++i) {
    const LETTER& letter = state_.letters[i];
    // Letters that reach past the right or bottom edge join no record, and are skipped before the
    // zone check so that they can't fail the page.
    if (letter.right() >= state_.size.x || letter.bottom() >= state_.size.y) continue;
    if (letter.zone == 0 || letter.zone > pdf_.tags.size()) return false;
    PDF_TAG& tag = pdf_.tags[letter.zone - 1];
    // Set on the page's own letter, so it stays there even if a later check fails.
    if (tag.marks_letters) told[i]->style.set(LetterStyle::Underlined);
    switch (tag.kind) {
      case PdfTagKind::text:
        add_to_text(letter, tag);
        break;
      case PdfTagKind::list:
      case PdfTagKind::table:
        add_to_items(letter, tag);
        break;
      case PdfTagKind::figure:
        record_of(tag, state_.graphics).box |= letter.box();
        break;
      default:
        return false;
    }
  }
  return !state_.letters.empty();
}

/// All of these are held against each other. No page that people read has as many.
bool TagProjection::has_too_many() const {
  constexpr std::size_t kMostTags = 10'000, kMostLists = 200, kMostParts = 2500;
  // List tags count here even when no letter points to them. The limits themselves still pass:
  // 1500 texts with 1000 list tags are accepted, one more of either is not.
  const std::size_t list_items = std::ranges::count(pdf_.tags, PdfTagKind::list, &PDF_TAG::kind);
  return pdf_.tags.size() > kMostTags || state_.items.size() > kMostLists ||
         state_.texts.size() + list_items > kMostParts;
}

/// Letters that run back show that the tags were put on something else.
bool TagProjection::check_tag_reading_order() {
  // Compares neighbours in document order. After a letter at left 300, one at 120 in the same rows
  // fails, while one on a line below shares no rows and passes.
  const auto runs_back = [](const LETTER* before, const LETTER* letter) {
    return beside(before->box(), letter->box()) && before->left > letter->left;
  };
  for (TZ_TEXT& text : state_.texts) {
    if (std::ranges::adjacent_find(text.letters, runs_back) != text.letters.end()) return false;
    add_to_page(text);
  }
  return std::ranges::all_of(state_.items, [this](TZ_ITEMS& items) { return settle_items(items); });
}

// Follows the letters through the items in one direction: a letter may stay in its item or move on
// to a later one, but a return to an earlier one fails. On the way, items that are passed are
// tested against the box; if one sticks out, the box is rebuilt from the items.
bool TagProjection::settle_items(TZ_ITEMS& items) const {
  const auto is_inside = [&items](const I2BOX& item) { return items.box.contains(item); };
  auto item = items.items.begin();
  bool are_inside = is_inside(*item);
  const LETTER* before = items.letters.front();
  for (const LETTER* letter : items.letters) {
    const I2BOX box = letter->box(), last = before->box();
    if (!item->contains(box)) {
      const auto next = std::find_if(item, items.items.end(), [&box](const I2BOX& i) { return i.contains(box); });
      if (next == items.items.end()) return false;
      are_inside = are_inside && std::all_of(item, next, is_inside);
      item = next;
    } else if (last.left > box.left && (beside(last, box) || box.bottom - last.top < box.height() / 3)) {
      // Within an item, a letter further left must be on a lower line. For a height of 30 and a
      // last.top of 100, a bottom of 90 gives -10, which is below 10 and fails; a bottom of 160
      // gives 60 and passes if no rows are shared.
      return false;
    }
    before = letter;
  }
  if (!are_inside || !std::all_of(item, items.items.end(), is_inside)) {
    items.box = {};
    for (const I2BOX& one : items.items) items.box |= one;
  }
  items.box = clipped(items.box);
  add_to_page(items);
  return true;
}

/// One record for the graphics of each section.
void TagProjection::group_tag_graphics() {
  std::deque<TZ_GRAPHIC> groups;
  for (const PDF_TAG& tag : pdf_.tags) {
    if (tag.kind == PdfTagKind::text || tag.kind == PdfTagKind::list) continue;
    if (tag.kind == PdfTagKind::table) {
      // A table without letters has no record to flag. Either way its area goes on into the
      // pictures of its section.
      const auto table = std::ranges::find(state_.items, tag.id, &TZ_ITEMS::id);
      if (table != state_.items.end()) table->is_table = true;
    }
    I2BOX box;
    if (tag.has_box && !is_off_page(to_box(tag.box))) box = to_box(tag.box);
    const auto graphic = std::ranges::find(state_.graphics, tag.id, &TZ_GRAPHIC::id);
    if (graphic != state_.graphics.end() && !is_off_page(graphic->box)) box |= graphic->box;
    if (box.is_empty()) continue;
    box = clipped(box);
    const int section = section_of(tag);
    auto group = std::ranges::find(groups, section, &TZ_GRAPHIC::section);
    if (group == groups.end()) {
      groups.emplace_back().section = section;
      group = groups.end() - 1;
    }
    group->shape.Insert(to_rect(box));
    if (TZ_CONTAINER* container = container_of(tag)) container->box |= box;
  }
  for (TZ_GRAPHIC& group : groups) group.box = bounds_of(group.shape);
  // The records made per tag from letters were needed just for the lookup above; from here on
  // there is one per section.
  state_.graphics = std::move(groups);
}

}  // namespace

std::shared_ptr<TAGZONE_STATE> project_tags_to_zones(const PIXELS& image) {
  CPage* const page = image.get_cpage();
  if (!page || !page->isTextualPdf() || !page->GetPdfInfo()->tagged || page->GetPdfInfo()->tags.empty()) return nullptr;
  auto state = std::make_shared<TAGZONE_STATE>(*page);
  // Must precede TagProjection, whose constructor derives the last valid pixel from it: a width of
  // 1000 ends at 999.
  state->size = {image.x_size(), image.y_size()};
  if (!TagProjection(*state).run()) return nullptr;
  if (pparse_PDF_tagged_debugdetailwin) show_tagged_records(*state, "Tag info projected to zones");
  return state;
}

}  // namespace tevk
