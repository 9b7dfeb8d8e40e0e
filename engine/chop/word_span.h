#pragma once
namespace tevk {

class CHAR_GROUP;
class POLY_REGN;

/// The groups of a region from one up to, not including, another, which are to be read as a word.
struct WordSpan {
  POLY_REGN& region;
  CHAR_GROUP* first = nullptr;
  CHAR_GROUP* end = nullptr;
};

}  // namespace tevk
