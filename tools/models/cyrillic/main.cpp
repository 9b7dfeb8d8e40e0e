// Learns the network for three Cyrillic letters: make_cyrillic HEADER

#include "tools/models/cyrillic/weights_file.h"
#include "tools/run_tool.h"

int main(int count, char** arguments) {
  return tevk::run_tool("make_cyrillic HEADER", count == 2, [=] { tevk::make_cyrillic_weights(arguments[1]); });
}
