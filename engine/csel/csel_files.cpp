#include "engine/csel/csel_files.h"

namespace tevk {

bool csel_file_open(CselFile, int) { return false; }
std::span<const std::byte> csel_file_block(CselFile, int) { return {}; }
void csel_file_close_all() {}

}  // namespace tevk
