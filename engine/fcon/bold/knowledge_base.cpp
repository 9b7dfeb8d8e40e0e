/*
 * Decides whether a letter is bold by comparing it with stored samples of regular and bold fonts.
 * Loading reads the file into lists by face and character, each with kKnbSizes entries in a row
 * for every font. A test scales the letter's measures to 300 dots per inch, finds samples of
 * similar size in both weights, and weighs stroke widths and ink against them. Loading must come
 * first: without samples the test changes nothing.
 */
#include "engine/fcon/bold/knowledge_base.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <optional>

#include "engine/fcon/bold/bold.h"
#include "engine/model/codes/engine_codes.h"
#include "host/base/log.h"
#include "host/base/mapped_file.h"
#include "host/base/settings.h"

namespace tevk {
namespace {

// Also marks a search that found no closest entry.
constexpr int kNoPlace = -1;

/// For each font of one weight, in the order of the file, its place among those of the other weight.
constexpr int kBoldOfSerif[] = {0, 1, 2, 3, 4, 5, 6, 7, kNoPlace, 8, 9, 10};
// This is the inverse of the table above, so both must change together: regular font 9 has its
// bold form at 8, and place 8 here holds 9.
constexpr int kRegularOfSerif[] = {0, 1, 2, 3, 4, 5, 6, 7, 9, 10, 11};
constexpr int kBoldOfSans[] = {0, 1, 3, 4, kNoPlace, 5, 6, kNoPlace, kNoPlace, 7, 8};
constexpr int kRegularOfSans[] = {0, 1, kNoPlace, 2, 3, 5, 6, 9, 10};

// Takes the weight that a font has and returns the table leading to the opposite one. The italic
// bit plays no part.
std::span<const int> other_weights(int face_kind) {
  if (face_kind & kSerifFace) return face_kind & kBoldFace ? std::span<const int>(kRegularOfSerif) : kBoldOfSerif;
  return face_kind & kBoldFace ? std::span<const int>(kRegularOfSans) : kBoldOfSans;
}

/// What a letter has at 300 dots per inch.
struct LetterAt300 {
  // Black pixels are an area and so are scaled twice: at 200 dots per inch, a length of 10 becomes
  // 15 and 100 pixels become 225. The resolution must not be 0.
  LetterAt300(const FCON_LETTER& letter, int capitals, int resolution)
      : width(scaled(letter.width, resolution)),
        height(scaled(letter.height, resolution)),
        stroke_width(scaled(letter.stroke_width, resolution)),
        black_pixels(scaled(scaled(letter.black_pixels, resolution), resolution)),
        cap_height(scaled(capitals, resolution)) {}

  static int scaled(int length, int resolution) { return (length * 300 + resolution / 2) / resolution; }

  int width;
  int height;
  int stroke_width;
  int black_pixels;
  int cap_height;
};

/// The entries of one weight that are as large as the letter.
struct SampleMatches {
  int count = 0;
  int stroke_differences = 0;
  int closest = kNoPlace;
  int ink_difference = std::numeric_limits<int>::max();  // of the closest

  // Means something only with a count above 0, which has_bold_strokes makes sure of first.
  double stroke_difference() const { return static_cast<double>(stroke_differences) / count; }
};

SampleMatches find_matches(std::span<const KnbEntry> entries, const LetterAt300& letter) {
  constexpr int kTolerance = 3;
  constexpr int kSizesInSight = 7;
  // Only seven sizes around the expected one are searched in each font. Capitals 42 high give 42 /
  // 3 - 9 = 5, so sizes 5 to 11; small ones start at 0.
  const int first_size = std::max(letter.cap_height / 3 - 9, 0);
  const int last_size = std::min(first_size + kSizesInSight, kKnbSizes);
  SampleMatches matches;
  for (int font = 0; font < static_cast<int>(entries.size()); font += kKnbSizes) {
    // The last font may have fewer entries than a full block, so the end is also held to the list.
    const int end = std::min(font + last_size, static_cast<int>(entries.size()));
    for (int i = font + first_size; i < end; ++i) {
      const KnbEntry& entry = entries[i];
      if (std::abs(letter.width - entry.width) > kTolerance || std::abs(letter.height - entry.height) > kTolerance)
        continue;
      ++matches.count;
      matches.stroke_differences += std::abs(letter.stroke_width - entry.stroke_width);
      // Of equally close entries the first one stays. Its index tells both font and size, which
      // difference_from_other_weight relies on.
      if (const int difference = std::abs(letter.black_pixels - entry.black_pixels);
          difference < matches.ink_difference) {
        matches.ink_difference = difference;
        matches.closest = i;
      }
    }
  }
  return matches;
}

/// How much the letter's ink differs from that of the same font in the other weight.
std::optional<int> difference_from_other_weight(const KNOWLEDGE_BASE& samples, int face_kind, uint16_t code, int entry,
                                                const LetterAt300& letter) {
  const std::span<const int> places = other_weights(face_kind);
  const int font = entry / kKnbSizes;
  if (font >= static_cast<int>(places.size()) || places[font] == kNoPlace) return {};
  // Upright letters stand for italic ones, too.
  const auto others = samples.entries((face_kind ^ kBoldFace) & ~kItalicFace, code);
  // Moves by whole blocks to the other font and keeps the size: from regular serif font 9 to bold
  // font 8 is one block of kKnbSizes back.
  const std::size_t place = entry + kKnbSizes * (places[font] - font);
  if (place >= others.size()) return {};
  return std::abs(letter.black_pixels - others[place].black_pixels);
}

/// Whether strokes are as wide as those of bold letters of the same size.
bool has_bold_strokes(const SampleMatches& regular, const SampleMatches& bold, const LetterAt300& letter,
                      bool is_italic, bool is_capital) {
  if (regular.count == 0 || bold.count == 0) return false;
  // Positive when the strokes are closer to the bold samples. Mean differences of 2.0 to regular
  // and 1.0 to bold give 1.0, enough for capitals over 37 high; a capital letter at height 30
  // would need more than 1.4.
  const double nearer = regular.stroke_difference() - bold.stroke_difference();
  return (nearer > 0.8 && letter.cap_height > 37) || (is_italic && nearer > 0.65 && letter.cap_height >= 37) ||
         (nearer > 1.4 && letter.cap_height >= 27 && is_capital);
}

/// The width from which on a stroke may be bold.
int bold_stroke_width(const LetterAt300& letter) { return std::max(letter.width / (letter.height <= 40 ? 4 : 5), 4); }

}  // namespace

// The file is a row of heads, each followed by its entries. Blocks for the same face and character
// are appended, so their order in the file sets the font numbers that the tables above use. On
// failure, what was read before stays. A remainder shorter than a tag is ignored.
bool KNOWLEDGE_BASE::add(std::span<const uint8_t> file) {
  while (file.size() >= sizeof(KnbHead::tag)) {
    KnbHead head;
    if (file.size() < sizeof head) return false;
    std::memcpy(&head, file.data(), sizeof head);
    file = file.subspan(sizeof head);
    const auto* tag = std::ranges::find(kFaceTags, std::string_view(head.tag, sizeof head.tag));
    const std::size_t bytes = head.entries * sizeof(KnbEntry);
    // A negative count would turn into a huge size above, so it is refused here before anything is
    // copied.
    if (tag == std::end(kFaceTags) || head.entries < 0 || file.size() < bytes) return false;
    if (head.code >= 0 && head.code < kEngineCodeCount) {
      if (const auto slot = fcon_char_slot(head.code)) {
        std::vector<KnbEntry>& entries = slots_[tag - kFaceTags][*slot];
        entries.resize(entries.size() + head.entries);
        std::memcpy(entries.data() + entries.size() - head.entries, file.data(), bytes);
      }
    }
    // Blocks of characters without a slot are passed over too, or the next head would be read from
    // the wrong place.
    file = file.subspan(bytes);
  }
  return true;
}

// A character without a slot gives an empty list. The span points into the stored vectors, so it
// must not be kept across another call of add.
std::span<const KnbEntry> KNOWLEDGE_BASE::entries(int face_kind, uint16_t code) const {
  const auto slot = fcon_char_slot(code);
  return slot ? slots_[face_kind][*slot] : std::span<const KnbEntry>();
}

void CBold::loadKnowledgeBase() {
  const MappedFile file(data_file("bold300.knb"));
  if (file.is_open()) samples_.emplace();
  // If the file breaks off or has a bad head, the samples read up to there remain in use.
  if (!samples_ || !samples_->add(file.bytes())) {
    log_text(LogModule::engine, 2, "fcon_new", __LINE__, "can't use %s of bold300.knb", samples_ ? "the rest" : "any");
  }
}

// Only ever adds the bold mark. Letters that have it already, whose weight is unknown, or that are
// too light are left alone.
void CBold::testLetterByKnowledgeBase(int index) {
  FCON_LETTER& letter = letters()[index];
  if (!samples_ || !fcon_char_slot(letter.code) || shares_box(index)) return;
  const FONT_GROUP& its_font = font(letter.group);
  const LetterAt300 measures(letter, its_font.cap_height, px_.r);
  const int least_ink = measures.cap_height > 37 ? 30 : 40;  // percent
  if (letter.ink_percent < least_ink || letter.status.has_any(Flags(LetterStatus::weight_unknown) | LetterStatus::bold))
    return;
  // Large letters can be settled by their stroke alone: one 55 high needs a stroke of 10. Those
  // that fail still go on to the samples.
  if (measures.cap_height > 60 && measures.stroke_width >= measures.height / 5.5 && measures.stroke_width > 9) {
    letter.status.set(LetterStatus::bold);
    return;
  }

  const bool has_face = letter.style.has_any(Flags(LetterStyle::Serif) | LetterStyle::SansSerif | LetterStyle::Italic);
  // The font's face counts only where the letter has no style of its own, and italic is enough to
  // keep it out.
  const bool is_serif = letter.style.has(LetterStyle::Serif) || (!has_face && its_font.is_surely_serif());
  const bool is_italic = letter.style.has(LetterStyle::Italic);
  const int regular_kind = (is_serif ? kSerifFace : 0) + (is_italic ? kItalicFace : 0);
  const int bold_kind = regular_kind + kBoldFace;
  const auto bold_entries = samples_->entries(bold_kind, letter.code);
  const SampleMatches regular = find_matches(samples_->entries(regular_kind, letter.code), measures);
  const SampleMatches bold = find_matches(bold_entries, measures);
  const bool is_capital = engine_code_kind(letter.code) & kUpperCode;
  bool is_bold = has_bold_strokes(regular, bold, measures, is_italic, is_capital);

  if (regular.closest != kNoPlace && bold.closest != kNoPlace) {
    // Each closest sample is checked against its own font in the other weight, so that differences
    // between fonts aren't taken for differences in weight.
    const auto bolder = difference_from_other_weight(*samples_, regular_kind, letter.code, regular.closest, measures);
    const auto lighter = difference_from_other_weight(*samples_, bold_kind, letter.code, bold.closest, measures);
    if (bolder && lighter) {
      // The stroke must exceed bold_stroke_width: for a width of 24 that is 6 up to a height of 40
      // and 4 above it. Italic letters and unmeasured strokes are let through.
      const bool may_be_bold =
          is_italic || measures.stroke_width == 0 || measures.stroke_width > bold_stroke_width(measures);
      // Both pairs must favour bold. If the closest regular sample is off by 40 and its bold form
      // by 12, and the closest bold one by 5 and its regular form by 38, the letter is bold.
      is_bold |= *bolder < regular.ink_difference && bold.ink_difference < *lighter && may_be_bold;
    } else {
      // Without both counterparts a clear lead is needed: 30 against 10 is enough, 25 against 10
      // is not.
      is_bold |= regular.ink_difference - bold.ink_difference > 15;
    }
    const KnbEntry& sample = bold_entries[bold.closest];
    // A nearly exact copy of a bold sample decides by itself, even if the comparison above spoke
    // against it.
    is_bold |= bold.ink_difference <= 2 && regular.ink_difference > 20 &&
               std::abs(measures.width - sample.width) <= 1 && std::abs(measures.height - sample.height) <= 1;
  }
  if (is_bold) letter.status.set(LetterStatus::bold);
}

}  // namespace tevk
