#pragma once
// Characters that were read as several: fractions, percent signs, quotation marks.
#include <string_view>

namespace tevk {

class CHAR_GROUP;
class POLY_REGN;

/// The only code that the group was read as; `kEmptyCode` when there are several or none, or no group.
char16_t single_code(const CHAR_GROUP* group);

/// Makes one character, read as `codes`, of the groups from `first` up to `end`; false when a space lies between them.
bool join_pieces_as(std::u16string_view codes, CHAR_GROUP* first, CHAR_GROUP* end, POLY_REGN& region);

}  // namespace tevk
