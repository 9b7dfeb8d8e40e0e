#pragma once
#include <functional>
#include <span>

namespace tevk {

class POLY_REGN;
class WORD_ARC;

/// A word whose turn it is.
struct WordTurn {
  WORD_ARC* word;
  POLY_REGN* region;
};

/// Gives words their turns on all processors that nobody uses. What comes of it is the same with any number.
/// The words stand in the order of the text. Neighbours never have their turns at the same time: a turn may look at the
/// word before its own and at the one behind, and change nothing but its own. Words that overlap have theirs one after
/// the other.
void run_word_turns(std::span<const WordTurn> words, const std::function<void(int index)>& turn);

}  // namespace tevk
