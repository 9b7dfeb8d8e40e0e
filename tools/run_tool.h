#pragma once
#include <cstdio>
#include <exception>
#include <string_view>

namespace tevk {

/// Does the work of a program and answers its exit status: 2 for a wrong call, 1 when an exception ended it. The usage
/// begins with the program's name.
template <class Work>
int run_tool(std::string_view usage, bool is_called_right, Work work) {
  const auto print = [](std::string_view text) { std::fwrite(text.data(), 1, text.size(), stderr); };
  if (!is_called_right) {
    print("usage: ");
    print(usage);
    print("\n");
    return 2;
  }
  try {
    work();
    return 0;
  } catch (const std::exception& failure) {
    print(usage.substr(0, usage.find(' ')));
    print(": ");
    print(failure.what());
    print("\n");
    return 1;
  }
}

}  // namespace tevk
