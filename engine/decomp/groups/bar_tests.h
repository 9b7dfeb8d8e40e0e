#pragma once
// Long flat outlines that are a line with characters grown to it.
namespace tevk {

struct JudgedOutline;

/// Characters stand on the line.
bool is_underline_with_text(const JudgedOutline& judged);
/// The line runs through the middle of the characters.
bool is_strikethrough_bar(const JudgedOutline& judged);

}  // namespace tevk
