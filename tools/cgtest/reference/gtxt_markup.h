#pragma once
// The marks in angle brackets of a reference text, and what they have switched on.
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "tools/cgtest/reference/gtxt.h"
#include "tools/cgtest/reference/gtxt_decode.h"
#include "tools/cgtest/reference/gtxt_log.h"

namespace tevk {

class GTXT_MARKUP {
 public:
  GTXT_MARKUP(const GTXT_WORK& work, const GTXT_OPTIONS& options, GTXT_LOG& log)
      : work_(work), options_(options), log_(log) {}

  void start_with_plain_font() { record_.attributes = Flags(LetterStyle::Upright) | LetterStyle::Regular; }

  /// Obeys the mark that begins here and answers its length; 0 when there is none. One in braces may be missing in the
  /// text.
  int parse_tag(int at, bool in_braces);

  /// A character with all that holds at this place.
  GtxtChar next_character() const;

  /// Whether a paragraph or a line was said to end here; afterwards none is.
  struct LineMarks {
    bool ends_paragraph = false;
    bool ends_line = false;
  };
  LineMarks take_line_marks() { return std::exchange(line_marks_, {}); }

 private:
  struct OpenTag {
    std::string_view text;
    bool in_braces;
  };

  std::string_view text_at(int at) const { return std::string_view(work_.text).substr(at); }
  void check_nesting(std::string_view tag, bool in_braces, int at);
  void set_attribute(std::string_view tag, LetterStyle attribute, bool in_braces, int at);
  int take_fraction(int at, int tag_length);
  int parse_size(int at);

  const GTXT_WORK& work_;
  const GTXT_OPTIONS& options_;
  GTXT_LOG& log_;
  GtxtChar record_;
  double size_ = record_.size;
  int groups_ = 0;
  LineMarks line_marks_;
  std::vector<OpenTag> open_tags_;
};

}  // namespace tevk
