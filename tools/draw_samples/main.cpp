// Draws the sample pages: draw_samples FOLDER
#include <stdexcept>
#include <string>

#include "host/image/files.h"
#include "tools/draw_samples/samples.h"
#include "tools/run_tool.h"

int main(int count, char** arguments) {
  return tevk::run_tool("draw_samples FOLDER", count == 2, [=] {
    // An empty string from save_image means success; other text becomes an exception, so a letter
    // that can't be saved keeps the newsletter from being drawn.
    const auto save = [&](const tevk::CImage& page, const char* name) {
      const std::string error = tevk::save_image(page, std::string(arguments[1]) + "/" + name);
      if (!error.empty()) throw std::runtime_error(error);
    };
    save(tevk::draw_letter(), "letter.png");
    save(tevk::draw_newsletter(), "newsletter.png");
  });
}
