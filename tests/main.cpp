// Runs the tests of one program. Tests run side by side, each in a process of its own: each process gets a folder
// of its own for the files that it writes (testing::TempDir()), which goes with it.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  std::string folder = testing::TempDir() + "tevk_test_XXXXXX";
  if (!mkdtemp(folder.data())) return EXIT_FAILURE;
  setenv("TEST_TMPDIR", (folder + "/").c_str(), 1);
  const int result = RUN_ALL_TESTS();
  std::filesystem::remove_all(folder);
  return result;
}
