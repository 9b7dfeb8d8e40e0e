/*
 * Condenses the drawn contents of a page into flat records, carries them from one process to
 * another and checks them on arrival. make_page_text() drops items with impossible coordinates,
 * has the letters cleaned and tagged, then derives graphic areas, whole rules and the picture
 * cover from what is left. send_text() and receive_text() must go through the same lists in the
 * same order, since the stream holds nothing but counts and raw bytes. Both ends use the
 * is_sound() tests: the sender drops single items, the receiver refuses the whole page.
 */
#include "host/pdf/told_text.h"

#include <cmath>
#include <functional>
#include <iterator>
#include <tuple>
#include <type_traits>

#include "host/image/image.h"
#include "host/pdf/clean_letters.h"
#include "host/pdf/structure_tags.h"

namespace tevk {
namespace {

constexpr float kNear = kDefaultResolution / 10.F;  // pixels: drawings so close belong together

// Keeps the list free of neighbours: the new box swallows each area near it, growing as it does,
// and joins the list once none is near.
void add_area(std::vector<PdfBox>& areas, PdfBox box) {
  const auto is_near = [&box](const PdfBox& other) {
    return PdfBox{other.left - kNear, other.top - kNear, other.right + kNear, other.bottom + kNear}.overlaps(box);
  };
  // The larger one may reach those that were passed.
  for (auto near = std::ranges::find_if(areas, is_near); near != areas.end();
       near = std::ranges::find_if(areas, is_near)) {
    // This has to come before the erasure, after which `near` points to nothing of use.
    box |= *near;
    areas.erase(near);
  }
  areas.push_back(box);
}

std::vector<PdfBox> graphic_areas(const PageContents& contents) {
  constexpr std::size_t kMostAreas = 500;
  std::vector<PdfBox> areas;
  const auto add = [&areas](const PdfBox& box) {
    add_area(areas, box);
    // The 501st area melts the whole list into one box. That bounds the work of add_area(), which
    // searches the list again after each merger.
    if (areas.size() <= kMostAreas) return;
    for (const PdfBox& other : areas) areas.front() |= other;
    areas.resize(1);
  };
  for (const DrawnPicture& picture : contents.pictures) add(picture.box());
  for (const DrawnShape& shape : contents.shapes) {
    if (shape.kind == ShapeKind::drawing) add(shape.box);
  }
  // Thin pieces are dropped last, because until here they may still grow together into an area of
  // full size.
  std::erase_if(areas, [](const PdfBox& area) { return std::min(area.width(), area.height()) < kNear; });
  return areas;
}

/// Whether pictures cover half of the page. Scans come in one piece, in strips, or in layers.
bool is_under_pictures(const PageContents& contents, I2COORD page_size) {
  constexpr int kCells = 50;  // in each direction
  // A grid of marks instead of a sum of areas, so that pictures in layers count once.
  std::array<std::array<bool, kCells>, kCells> covered{};
  // Gives the nearest cell border, from 0 to 50: 240 of 1000 pixels is 240 * 50 / 1000 = 12.
  // Clamping cuts off what hangs over the edge of the page.
  const auto cell = [](float at, int size) {
    return static_cast<int>(std::clamp(std::round(at * kCells / static_cast<float>(size)), 0.F, float{kCells}));
  };
  for (const DrawnPicture& picture : contents.pictures) {
    const PdfBox box = picture.box();
    const int left = cell(box.left, page_size.x), right = cell(box.right, page_size.x);
    // The bottom and right borders are exclusive, so the indices end at 49. A box with its sides
    // swapped marks nothing: the loop doesn't run, or std::max() leaves an empty range.
    for (int row = cell(box.top, page_size.y); row < cell(box.bottom, page_size.y); ++row) {
      std::fill(covered[row].begin() + left, covered[row].begin() + std::max(left, right), true);
    }
  }
  std::ptrdiff_t cells = 0;
  for (const auto& row : covered) cells += std::ranges::count(row, true);
  return 2 * cells >= kCells * kCells;
}

/// Files draw a rule in pieces, or twice. Those of table cells leave out the corners, which are as wide as the rules.
std::vector<DrawnShape> whole_rules(const std::vector<DrawnShape>& shapes) {
  constexpr float kJoint = 1;  // pixels
  // A rule seen along its direction. `side` is its place across, rounded so that pieces a fraction
  // of a pixel apart can share a line. is_level must stay the first member, since the others are
  // initialised from it.
  struct Course {
    bool is_level;
    float side, from, to;

    explicit Course(const PdfBox& box)
        : is_level(box.width() >= box.height()),
          side(std::round(is_level ? box.centre().y : box.centre().x)),
          from(is_level ? box.left : box.top),
          to(is_level ? box.right : box.bottom) {}
  };
  const auto line_of = [](const DrawnShape& rule) {
    const Course course(rule.box);
    return std::tuple(course.is_level, course.side, rule.colour);
  };

  std::vector<DrawnShape> pieces, rules;
  std::ranges::copy_if(shapes, std::back_inserter(pieces),
                       [](const DrawnShape& shape) { return shape.kind == ShapeKind::rule; });
  // Brings the pieces of one line together, ordered by where they begin, so that each has to be
  // compared with the last rule only.
  std::ranges::sort(pieces, {}, [&](const DrawnShape& r) { return std::pair(line_of(r), Course(r.box).from); });
  for (const DrawnShape& piece : pieces) {
    // The thickness of the piece stands for the width of a corner. A piece 2 pixels thick that
    // begins at 103 continues a rule that ends at 100, as 103 <= 100 + 2 + 1.
    const float corner = std::min(piece.box.width(), piece.box.height());
    const bool goes_on = !rules.empty() && line_of(rules.back()) == line_of(piece) &&
                         Course(piece.box).from <= Course(rules.back().box).to + corner + kJoint;
    if (goes_on) {
      // A rule drawn twice ends up here too, because its copy begins before the first one ends.
      rules.back().box |= piece.box;
    } else {
      rules.push_back(piece);
    }
  }
  return rules;
}

PdfLetter to_record(const DrawnLetter& letter, int32_t tag) {
  Flags<PdfLetterTrait> traits;
  traits.set(PdfLetterTrait::follows_space, letter.follows_space);
  traits.set(PdfLetterTrait::is_artifact, letter.mark.is_artifact);
  return {.ink = letter.ink,
          .origin = letter.origin,
          .font_size = letter.font_size,
          .colour = letter.colour,
          .tag = tag,
          .code = static_cast<char16_t>(letter.code),
          .style = letter.style,
          .quarter_turns = static_cast<uint8_t>(letter.quarter_turns),
          .traits = traits};
}

// The two processes are one program: records go over as they lie in memory.

template <class Record>
void send_all(const std::vector<Record>& records, const HelperProcess::Send& send) {
  // The bytes are sent as they are, so a record with a member such as std::string must not
  // compile.
  static_assert(std::is_trivially_copyable_v<Record>);
  const uint32_t count = static_cast<uint32_t>(records.size());
  send(&count, sizeof count);
  if (count > 0) send(records.data(), count * sizeof(Record));
}

template <class Record>
bool receive_all(std::vector<Record>& records, HelperProcess& process, std::chrono::milliseconds patience) {
  // Checked before the resize, so that a senseless count can't ask for a huge amount of memory.
  constexpr uint32_t kMost = 1'000'000;
  uint32_t count = 0;
  if (!process.receive(&count, sizeof count, patience) || count > kMost) return false;
  records.resize(count);
  return count == 0 || process.receive(records.data(), count * sizeof(Record), patience);
}

bool is_place(F4COORD at) {
  constexpr float kFarthest = 1e6F;
  return std::abs(at.x) < kFarthest && std::abs(at.y) < kFarthest;  // false for what is no number
}
// Looks at the size of the coordinates only: a box with its sides swapped passes.
bool is_sound(const PdfBox& box) { return is_place({box.left, box.top}) && is_place({box.right, box.bottom}); }
bool is_sound(const DrawnPicture& picture) { return std::ranges::all_of(picture.corners, is_place); }
bool is_sound(const DrawnShape& shape) { return is_sound(shape.box); }
bool is_sound(const PdfTag& tag) { return tag.element != 0 && is_sound(tag.box); }
bool is_sound(const DrawnLetter& letter) {
  return is_sound(letter.ink) && is_place(letter.origin) && is_place(letter.end) && is_place({letter.font_size, 0});
}

// An overloaded name can't be handed to an algorithm, but a lambda that picks the overload can.
constexpr auto kIsSound = [](const auto& one) { return is_sound(one); };

// A tag number may equal the count of tags, because it is the index plus 1; beyond that it would
// lead outside `tags`. Control characters are refused as letters.
bool are_sound(const PageText& text) {
  const auto is_sound_letter = [&text](const PdfLetter& letter) {
    return is_sound(letter.ink) && is_place(letter.origin) && is_place({letter.font_size, 0}) && letter.tag >= 0 &&
           letter.tag <= std::ssize(text.tags) && letter.quarter_turns < 4 && letter.code >= ' ';
  };
  const auto all_sound = [](const auto& all) { return std::ranges::all_of(all, kIsSound); };
  return std::ranges::all_of(text.letters, is_sound_letter) && all_sound(text.tags) && all_sound(text.pictures) &&
         all_sound(text.graphics) && all_sound(text.rules);
}

}  // namespace

PageText make_page_text(PageContents contents, std::span<const StructureElement> structure, I2COORD page_size) {
  PageText text;
  const auto keep_sound = [](auto& all) { std::erase_if(all, std::not_fn(kIsSound)); };
  // One unsound item would make receive_text() refuse the whole page, so such items go first,
  // before other steps calculate with them.
  keep_sound(contents.letters);
  keep_sound(contents.pictures);
  keep_sound(contents.shapes);
  clean_letters(contents.letters);
  // Without letters the page stays wholly empty, even if it has pictures and rules.
  if (contents.letters.empty()) return text;
  StructureTags told = tag_letters(contents, structure);
  for (std::size_t i = 0; i < contents.letters.size(); ++i) {
    text.letters.push_back(to_record(contents.letters[i], told.numbers[i]));
  }
  for (PdfTag& tag : told.tags) {
    // The tag is emptied but not erased: erasing it would shift the numbers that the letters hold.
    if (!is_sound(tag.box)) tag.box = {};
  }
  text.tags = std::move(told.tags);
  // The areas and the cover are worked out from contents.pictures, so both must come before the
  // move below.
  text.graphics = graphic_areas(contents);
  text.is_under_pictures = is_under_pictures(contents, page_size);
  text.pictures = std::move(contents.pictures);
  text.rules = whole_rules(contents.shapes);
  return text;
}

void send_text(const PageText& text, const HelperProcess::Send& send) {
  send_all(text.letters, send);
  send_all(text.tags, send);
  send_all(text.pictures, send);
  send_all(text.graphics, send);
  send_all(text.rules, send);
  // Goes over as a byte that the receiver compares with 0, so that no odd value is ever read into
  // a bool.
  const uint8_t is_under_pictures = text.is_under_pictures;
  send(&is_under_pictures, sizeof is_under_pictures);
}

bool receive_text(PageText& text, HelperProcess& process, std::chrono::milliseconds patience) {
  uint8_t is_under_pictures = 0;
  // The first failure ends the chain. `patience` applies to each receive, not to the whole page,
  // and are_sound() runs last because it needs the complete list of tags.
  const bool is_received = receive_all(text.letters, process, patience) && receive_all(text.tags, process, patience) &&
                           receive_all(text.pictures, process, patience) &&
                           receive_all(text.graphics, process, patience) &&
                           receive_all(text.rules, process, patience) &&
                           process.receive(&is_under_pictures, sizeof is_under_pictures, patience) && are_sound(text);
  if (!is_received) text = {};
  text.is_under_pictures = is_under_pictures != 0;
  return is_received;
}

}  // namespace tevk
