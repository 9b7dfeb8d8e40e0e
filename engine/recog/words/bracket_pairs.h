#pragma once
// Brackets of a word that belong together.

namespace tevk {

class WORD_CHOICE;

/// Reads an opening bracket and the one that closes it as one kind, by what speaks for both.
void match_brackets(WORD_CHOICE& reading);

}  // namespace tevk
