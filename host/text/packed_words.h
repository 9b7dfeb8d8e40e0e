#pragma once
#include <string>
#include <string_view>

namespace tevk {

/// A word list, one word a line, in a tenth of its size when it is sorted.
std::string pack_words(std::string_view lines);

/// The list that was packed. Others are taken as they are; one that is damaged ends where the damage begins.
std::string unpack_words(std::string bytes);

}  // namespace tevk
