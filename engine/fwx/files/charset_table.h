#pragma once
// The text file that tells which letters a language has, for languages without a file of their own.
//
// CHARSETS=S, TABLE={"
// name" kind, number, 0,
// 41, A     hexadecimal codes of the family's code page, one a line, with anything behind
// ","
// C4, ...   letters that are rare, in the same way
// "next name" ...
#include <istream>
#include <string>
#include <vector>

namespace tevk {

struct FWX_CHARSET {
  std::string name;
  int kind = 0;
  int number = 0;  // the language's, in the cell classifier
  std::vector<uint8_t> letters;
  std::vector<uint8_t> rare_letters;
};

/// 0, or below 0 when the table is there already or isn't one.
int fwx_load_charset_table(std::istream& file);
void fwx_unload_charset_table();
const std::vector<FWX_CHARSET>& fwx_charsets();

}  // namespace tevk
