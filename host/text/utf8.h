#pragma once
#include <string>
#include <string_view>

namespace tevk {

/// A lone half of a surrogate pair becomes U+FFFD.
std::string utf8_from_utf16(std::u16string_view text);
/// Bytes that aren't UTF-8 become U+FFFD, one each.
std::u16string utf16_from_utf8(std::string_view text);

}  // namespace tevk
