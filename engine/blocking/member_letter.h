#pragma once
// What the members of text lines were read as, if they were read at all.
namespace tevk {

class CHAR_GROUP;
class CHOICE;

/// The best reading of the group alone; null when it has none.
const CHOICE* first_choice(const CHAR_GROUP& group);
/// The first code of that reading; 0 for none.
char16_t first_code(const CHAR_GROUP& group);
/// Whether it is a letter or a digit.
bool reads_as_alnum(const CHAR_GROUP& group);

}  // namespace tevk
