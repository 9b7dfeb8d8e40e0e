#pragma once
// Two passes over the words of a page before their characters are repaired. Words that read well enough are done
// afterwards, and words without any reading are gone. A cancelled run throws `RunCancelled`.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Ranks the words by what was read before there were words.
void postblk_pass(const ISLIST<POLY_REGN>& regions);
/// Asks all classifiers for the characters of the words that aren't done, and ranks these anew.
void precore_classify_pass(const ISLIST<POLY_REGN>& regions);
/// A pass more, for words that no dictionary knows: looks what their guessed characters are often misread for. Isn't
/// part of reading, where the word loop does so.
void precore_ambig_pass(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
