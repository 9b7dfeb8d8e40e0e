// Draws the sample pages: draw_samples FOLDER
#include <cstdio>
#include <exception>
#include <string>

#include "host/image/files.h"
#include "tools/draw_samples/samples.h"

int main(int argc, char** argv) {
  if (argc != 2) {
    std::fputs("usage: draw_samples FOLDER\n", stderr);
    return 2;
  }
  const std::string folder = argv[1];
  std::string error;
  try {
    error = tevk::save_image(tevk::draw_letter(), folder + "/letter.png");
    if (error.empty()) error = tevk::save_image(tevk::draw_newsletter(), folder + "/newsletter.png");
  } catch (const std::exception& failure) {
    error = failure.what();
  }
  if (error.empty()) return 0;
  std::fprintf(stderr, "draw_samples: %s\n", error.c_str());
  return 1;
}
