// Makes what word recognition knows before it sees a page: which letters follow each other, which words there are, and
// how far the classifiers are right.
#include <cstdio>
#include <string>

#include "engine/recog/plain_model.h"
#include "tools/models/language/trigram_counts.h"

int main(int argc, char** argv) {
  if (argc != 2) {
    std::fputs("usage: make_language FOLDER\n", stderr);
    return 2;
  }
  const std::string folder = argv[1];
  const tevk::TrigramCounts trigrams;
  if (trigrams.write(folder + "/vtdata.bin") && save_combination_model(tevk::plain_model(), folder + "/lpdata.bin"))
    return 0;
  std::fprintf(stderr, "make_language: can't write to %s\n", folder.c_str());
  return 1;
}
