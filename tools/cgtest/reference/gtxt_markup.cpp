/*
 * Recognises the mark at a given place of the text in work and changes the state that the
 * characters after it take over. parse_tag() tries the paired marks, then the single ones, then a
 * size given as a number, and its answer tells the caller how much text to pass over. What lasts
 * is kept in record_ and size_, from which next_character() makes its copy, while ends of lines
 * and paragraphs wait in line_marks_ until they are fetched. For optional bold and italic to be
 * told from plain ones, start_with_plain_font() has to come first.
 */
#include "tools/cgtest/reference/gtxt_markup.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <optional>

namespace tevk {
namespace {

enum class TagKind { no_effect, attribute, fraction, font, group, group_end, alignment, paragraph, line, size };

struct Tag {
  std::string_view text;
  TagKind kind = TagKind::no_effect;
  int value = 0;  // an attribute's bit, a font's or an alignment's number
  // Of the size
  double factor = 1;
  // A step down divides by the number that the step up multiplies by, so that one undoes the
  // other.
  double divisor = 1;
};

constexpr Tag attribute_tag(std::string_view text, LetterStyle attribute) {
  return {text, TagKind::attribute, static_cast<int>(attribute)};
}
constexpr Tag alignment_tag(std::string_view text, GtxtAlignment alignment) {
  return {text, TagKind::alignment, static_cast<int>(alignment)};
}

/// In pairs; the second one closes the first.
constexpr Tag kPairedTags[] = {
    {"<c>"},
    {"</c>"},
    {"<g>"},
    {"</g>"},
    attribute_tag("<i>", LetterStyle::Italic),
    attribute_tag("</i>", LetterStyle::Italic),
    attribute_tag("<b>", LetterStyle::Bold),
    attribute_tag("</b>", LetterStyle::Bold),
    attribute_tag("<s>", LetterStyle::SmallCapital),
    attribute_tag("</s>", LetterStyle::SmallCapital),
    attribute_tag("<u>", LetterStyle::Underlined),
    attribute_tag("</u>", LetterStyle::Underlined),
    attribute_tag("<d>", LetterStyle::DropCapital),
    attribute_tag("</d>", LetterStyle::DropCapital),
    {"<h>"},
    {"</h>"},
    {"<f>"},
    {"</f>"},
    attribute_tag("<^>", LetterStyle::Superscript),
    attribute_tag("</^>", LetterStyle::Superscript),
    attribute_tag("<v>", LetterStyle::Subscript),
    attribute_tag("</v>", LetterStyle::Subscript),
    {"<w>"},
    {"</w>"},
    {"</>", TagKind::fraction},
    {"<//>"},
};

constexpr Tag kSingleTags[] = {
    {"<T>", TagKind::font, 1},
    {"<z>", TagKind::group},
    {"</z>", TagKind::group_end},
    {"<C>", TagKind::font, 2},
    {"<H>", TagKind::font, 3},
    {"<L>", TagKind::font, 4},
    {"<M>", TagKind::font, 5},
    {"<G>", TagKind::font, 6},
    {"<F>", TagKind::font, 7},
    {"<K>", TagKind::font, 8},
    {"<Y>", TagKind::font, 9},
    {"<X>", TagKind::font, 10},
    {"<N>", TagKind::font, 11},
    alignment_tag("<j>", GtxtAlignment::both),
    alignment_tag("<l>", GtxtAlignment::left),
    alignment_tag("<r>", GtxtAlignment::right),
    alignment_tag("<ctr>", GtxtAlignment::centred),
    alignment_tag("<n>", GtxtAlignment::none),
    {"<p>", TagKind::paragraph},
    {"<fnl>", TagKind::line},
    {"<b_b>"},
    {"<S +>", TagKind::size, 0, 1.25},
    {"<S ->", TagKind::size, 0, 1, 1.25},
    {"<S ++>", TagKind::size, 0, 1.8},
    {"<S -->", TagKind::size, 0, 1, 1.8},
};

template <std::size_t N>
const Tag* find_tag(const Tag (&tags)[N], std::string_view text) {
  // Each mark in the tables has its only ">" at the end, so none is the beginning of another and
  // the first match is the only one.
  const auto tag = std::ranges::find_if(tags, [text](const Tag& tag) { return text.starts_with(tag.text); });
  return tag == std::end(tags) ? nullptr : &*tag;
}

constexpr std::string_view kFractionTag = "</>";
// "</>" has the slash too, but opens a fraction; "<//>" counts as closing.
constexpr bool is_closing(std::string_view tag) { return tag[1] == '/' && tag != kFractionTag; }

std::string_view opening_of(std::string_view closing) {
  const auto tag = std::ranges::find(kPairedTags, closing, &Tag::text);
  // Right only for the second mark of a pair in kPairedTags, whose opening stands just before it.
  // A new pair must keep that order.
  return std::prev(tag)->text;
}

constexpr bool is_digit(char c) { return c >= '0' && c <= '9'; }

/// The length of digits, a slash and digits; 0 for anything else.
int fraction_length(std::string_view text) {
  const auto digits_end = [text](std::size_t at) {
    while (at < text.size() && is_digit(text[at])) ++at;
    return at;
  };
  const std::size_t slash = digits_end(0);
  // "1/2" gives 3, and so does "1/2x", as the caller looks at what follows; "1/" and "/2" give 0.
  if (slash == 0 || slash == text.size() || text[slash] != '/') return 0;
  const std::size_t end = digits_end(slash + 1);
  return end == slash + 1 ? 0 : static_cast<int>(end);
}

}  // namespace

int GTXT_MARKUP::parse_tag(int at, bool in_braces) {
  const std::string_view text = text_at(at);
  const Tag* tag = find_tag(kPairedTags, text);
  if (tag && options_.check_nesting) check_nesting(tag->text, in_braces, at);
  if (!tag) tag = find_tag(kSingleTags, text);
  // The steps such as "<S +>" have been found by now. This order matters, since parse_size() would
  // report them as illegal numbers.
  if (!tag) return parse_size(at);

  const int length = static_cast<int>(tag->text.size());
  switch (tag->kind) {
    case TagKind::no_effect:
      break;
    case TagKind::attribute:
      set_attribute(tag->text, static_cast<LetterStyle>(tag->value), in_braces, at);
      break;
    case TagKind::fraction:
      return take_fraction(at, length);
    case TagKind::font:
      record_.font_kind = static_cast<uint8_t>(tag->value);
      break;
    case TagKind::group:
      // The count goes on after a group has ended, so the second group gets 2 and no number comes
      // twice.
      record_.group = ++groups_;
      break;
    case TagKind::group_end:
      record_.group = 0;
      break;
    case TagKind::alignment:
      record_.alignment = static_cast<GtxtAlignment>(tag->value);
      break;
    case TagKind::paragraph:
      line_marks_.ends_paragraph = true;
      break;
    case TagKind::line:
      line_marks_.ends_line = true;
      break;
    case TagKind::size:
      // From 30, "<S +>" leads to 37.5 and "<S ->" back to 30.
      size_ = size_ * tag->factor / tag->divisor;
      break;
  }
  return length;
}

GtxtChar GTXT_MARKUP::next_character() const {
  constexpr double kLargestSize = 0xFFFF;
  GtxtChar character = record_;
  // Only the copy is rounded: 37.5 is told as 38. If size_ itself were rounded, "<S ->" would make
  // 30.4 of it, told as 31. The upper limit keeps the cast in range.
  character.size = static_cast<uint16_t>(std::min(std::ceil(size_), kLargestSize));
  return character;
}

// Compares each paired mark with the innermost open one. The views kept in open_tags_ point into
// the constant tables, not into the text in work.
void GTXT_MARKUP::check_nesting(std::string_view tag, bool in_braces, int at) {
  const auto complain = [this, at](std::string_view what) { log_.message(GtxtSeverity::error, what, at); };
  if (open_tags_.empty()) {
    if (is_closing(tag)) return complain("Unmatched end markup");
    open_tags_.push_back({tag, in_braces});
    return;
  }
  const OpenTag open = open_tags_.back();
  if (is_closing(tag)) {
    if (opening_of(tag) != open.text || in_braces != open.in_braces) complain("Unmatched end markup");
  } else if (tag != open.text) {
    // Only a different opening mark goes one level deeper; the same one again is taken as the end
    // of the pair.
    open_tags_.push_back({tag, in_braces});
    return;
  } else if (in_braces != open.in_braces) {
    complain("Unmatched optionality");
  }
  // Also reached after a complaint. With bold and italic opened and then closed in the wrong
  // order, both closings are reported and the stack is empty again.
  open_tags_.pop_back();
}

/// Tags switch their attribute over. Of italic and bold there is also the opposite: both together mean that the text
/// may be either.
void GTXT_MARKUP::set_attribute(std::string_view tag, LetterStyle attribute, bool in_braces, int at) {
  Flags<LetterStyle>& style = record_.attributes;
  const int length = static_cast<int>(tag.size());
  // The character behind the mark exists even at the end of the text, thanks to the padding.
  if (tag == "<v>" && std::string_view("\"',").find(work_.text[at + length]) != std::string_view::npos)
    log_.message_at(GtxtSeverity::doubtful, "Possible quote(s) in subscript", at, length);
  const bool was_on = style.has(attribute);
  if (is_closing(tag) && !was_on) log_.message_at(GtxtSeverity::error, "Unmatched end markup", at, length);
  style.set(attribute, !was_on);

  if (attribute != LetterStyle::Bold && attribute != LetterStyle::Italic) return;
  const bool is_bold = attribute == LetterStyle::Bold;
  const LetterStyle opposite = is_bold ? LetterStyle::Regular : LetterStyle::Upright;
  // In braces the opposite stays on beside the attribute, which marks the text as either; without
  // braces it goes off.
  if (!was_on) {
    // Plain "<b>" leaves Bold without Regular, and the plain closing mark then finds Regular off,
    // as it should be, and sets it again.
    if (!in_braces) style.clear(opposite);
  } else if (style.has(opposite) != in_braces) {
    log_.message_at(GtxtSeverity::error, is_bold ? "Optional bold error" : "Optional italic error", at, length);
  } else {
    style.set(opposite);
  }
}

/// Fractions are no text to compare.
int GTXT_MARKUP::take_fraction(int at, int tag_length) {
  constexpr int kUsualLength = 3;
  constexpr int kLongest = 8;
  const std::string_view text = text_at(at + tag_length);
  int length = fraction_length(text);
  const Tag* closing = find_tag(kPairedTags, text.substr(length));
  // The closing mark must follow the digits at once, or the fraction doesn't count. A length above
  // 0 thus also means that closing isn't null, which the last line relies on.
  if (!closing || (closing->text != kFractionTag && closing->text != "<//>")) length = 0;
  if (length != kUsualLength) log_.message_at(GtxtSeverity::doubtful, "Wrong fraction after </>", at, tag_length);
  // "11/16" is reported but still taken as a fraction. With no fraction, or one of more than 8
  // characters, only the mark is passed over and the rest is read as ordinary text.
  if (length == 0 || length > kLongest) return tag_length;
  if (options_.plain_text) {
    const char before = work_.text[at - 1];
    // With tildes, "1/2" gives three behind a blank or a line feed, and four behind anything else.
    const bool follows_text = before != ' ' && before != '\n';
    *options_.plain_text << (options_.fractions_as_tildes ? std::string(length + follows_text, '~')
                                                          : std::string(text.substr(0, length)));
  }
  // For "</>1/2<//>" this is 3 + 3 + 4 = 10, so the caller meets neither the digits nor the
  // closing mark.
  return tag_length + length + static_cast<int>(closing->text.size());
}

/// "<S 24>"
int GTXT_MARKUP::parse_size(int at) {
  constexpr int kNumber = 3;
  const std::string_view text = text_at(at);
  if (text.size() <= kNumber || text[0] != '<' || (text[1] != 'S' && text[1] != 's') || text[2] != ' ') return 0;
  const char* number = text.data() + kNumber;
  char* number_end = nullptr;
  // Base 0 also takes hexadecimal and octal numbers: "0x18" is 24 and "010" is 8. The view runs to
  // the end of a std::string, so there is a terminator to stop at.
  const long size = std::strtol(number, &number_end, 0);
  if (number_end == number) {
    log_.message_at(GtxtSeverity::error, "Illegal number in <S x> markup.", at, kNumber);
  } else {
    if (*number_end != '>') log_.message_at(GtxtSeverity::error, "Unterminated <S x> markup.", at, kNumber);
    size_ = static_cast<uint16_t>(size);
  }
  // The 1 is for the ">": "<S 24>" gives 3 + 2 + 1 = 6. When there was no number, number_end still
  // points to its place and size_ stays as it was.
  return static_cast<int>(number_end + 1 - text.data());
}

}  // namespace tevk
