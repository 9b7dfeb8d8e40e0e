/*
 * Tells from the first characters that aren't blank what kind of text stands in work, and where
 * the text behind a known header begins. The log must have been given the padded text before,
 * since a complaint shows the surroundings of its spot.
 */
#include "tools/cgtest/reference/gtxt_header.h"

#include <algorithm>
#include <iterator>

namespace tevk {
namespace {

struct KnownHeader {
  std::string_view text;
  GtxtKind kind;
};
constexpr KnownHeader kKnownHeaders[] = {
    {"#KWTRichGroundTruth", GtxtKind::fonts},
    {"#KWTRichResult", GtxtKind::fonts_of_result},
    {"#KWTGroundTruth", GtxtKind::missing_characters},
};

std::string_view name_of(GtxtKind kind) {
  // In the order of GtxtKind, whose value is the index.
  constexpr std::string_view kNames[] = {"Plain text", "*** unknown ***", "GT", "RichGT", "RR"};
  return kNames[static_cast<int>(kind)];
}

}  // namespace

GtxtHeader read_gtxt_header(const GTXT_WORK& work, GTXT_LOG& log) {
  const auto behind_blanks = [&work](int at) {
    while (at < work.end() && is_gtxt_blank(work.text[at])) ++at;
    return at;
  };
  GtxtHeader header{.text_start = behind_blanks(work.start())};
  const std::string_view text = std::string_view(work.text).substr(header.text_start);
  if (text.starts_with('#')) header.kind = GtxtKind::unknown_header;
  if (text.starts_with("#KWT")) {
    const auto known =
        std::ranges::find_if(kKnownHeaders, [text](const KnownHeader& known) { return text.starts_with(known.text); });
    // The padding makes this index valid even when the file ends with the header.
    // "#KWTGroundTruth2" is garbled, and its text starts at the "#".
    if (known != std::end(kKnownHeaders) && is_gtxt_blank(text[known->text.size()])) {
      header = {known->kind, behind_blanks(header.text_start + static_cast<int>(known->text.size()))};
    } else {
      log.message(GtxtSeverity::error, "Garbled header", header.text_start);
    }
  }
  log.line("\t\t\t\tfiletype is\t" + std::string(name_of(header.kind)));
  return header;
}

}  // namespace tevk
