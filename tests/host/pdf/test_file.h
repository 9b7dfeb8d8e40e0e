#pragma once
// Small PDF files for tests.
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace tevk {

inline std::string stream(const std::string& entries, const std::string& data) {
  return "<<" + entries + "/Length " + std::to_string(data.size()) + ">>stream\n" + data + "\nendstream";
}

struct TestPage {
  std::string contents;
  std::string entries = "";
};

/// A file of pages that are 72 by 36 points large, with the font /F and object 3, which is free for what they show, as
/// /X. Page n is object 2 n + 2. `trailer` and `catalog` add entries.
inline std::string pdf_file(const std::vector<TestPage>& pages, const std::string& object_3 = "null",
                            const std::string& trailer = "", const std::string& catalog = "") {
  std::string kids;
  std::vector<std::string> objects(3);
  for (const TestPage& page : pages) {
    const std::string number = std::to_string(objects.size() + 1), contents = std::to_string(objects.size() + 2);
    kids += number + " 0 R ";
    objects.push_back("<</Type/Page/Parent 2 0 R/Contents " + contents + " 0 R" + page.entries + ">>");
    objects.push_back(stream("", page.contents));
  }
  objects[0] = "<</Type/Catalog/Pages 2 0 R" + catalog + ">>";
  objects[1] =
      "<</Type/Pages/MediaBox[0 0 72 36]/Resources<</XObject<</X 3 0 "
      "R>>/Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>/Count " +
      std::to_string(pages.size()) + "/Kids[" + kids + "]>>";
  objects[2] = object_3;
  std::string file = "%PDF-1.7\n", places;
  for (std::size_t i = 0; i < objects.size(); ++i) {
    const std::string place = std::to_string(file.size());
    places += std::string(10 - place.size(), '0') + place + " 00000 n \n";
    file += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
  }
  const std::string start = std::to_string(file.size()), size = std::to_string(objects.size() + 1);
  return file + "xref\n0 " + size + "\n0000000000 65535 f \n" + places + "trailer\n<</Root 1 0 R/Size " + size +
         trailer + ">>\nstartxref\n" + start + "\n%%EOF\n";
}

inline std::span<const uint8_t> as_bytes(const std::string& text) {
  return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

}  // namespace tevk
