#pragma once
// What the reader of marked text reports to its author.
#include <string>
#include <string_view>

namespace tevk {

/// Blanks before and after a text in work, so that a context can always be shown.
constexpr int kGtxtPadding = 10;

enum class GtxtSeverity { remark, doubtful, error };

class GTXT_LOG {
 public:
  /// The text in work, with its padding. It must stay.
  void set_text(std::string_view padded_text) { text_ = padded_text; }

  /// Shows what stands at the spot.
  void message(GtxtSeverity severity, std::string_view message, int spot);
  /// Also tells the offset, from the start of the mark that is at fault.
  void message_at(GtxtSeverity severity, std::string_view message, int start, int offset);
  void message_at(GtxtSeverity severity, std::string_view message, int spot) { message_at(severity, message, 0, spot); }

  // Before there is a text in work: a line, and one about a character of the file.
  void line(std::string_view text);
  void line_about(std::string_view text, std::string_view file, std::size_t spot);
  void line_about(std::string_view text, std::u16string_view file, std::size_t spot);
  /// About a character of the text in work that nobody expects there.
  void strange_character(std::string_view what, int spot);

  const std::string& text() const { return log_; }

 private:
  void begin(GtxtSeverity severity, std::string_view message);
  void add_context(std::string_view characters);
  void add_context_of(int spot) { add_context(text_.substr(spot - kGtxtPadding, 2 * kGtxtPadding + 1)); }

  std::string_view text_;
  std::string log_;
};

std::string gtxt_hex(unsigned number);

}  // namespace tevk
