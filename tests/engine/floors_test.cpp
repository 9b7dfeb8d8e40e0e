#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <ranges>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

namespace tevk {
namespace {

namespace fs = std::filesystem;

const fs::path kRoot = "../..";

/// The folders of the engine from the ground up, those of a row beside each other. Tell of a change in the README too.
const std::vector<std::vector<std::string_view>> kFloors{{"params"},
                                                         {"run"},
                                                         {"model"},
                                                         {"debug"},
                                                         {"slots"},
                                                         {"decomp"},
                                                         {"lines"},
                                                         {"chop"},
                                                         {"blocking"},
                                                         {"regions"},
                                                         {"recog"},
                                                         {"fwx", "csel", "sisits", "soft"},
                                                         {"zones", "tables", "pdf", "colour", "fcon"},
                                                         {"face"}};

std::ptrdiff_t floor_of(std::string_view folder) {
  const auto holds = [folder](const auto& row) { return std::ranges::find(row, folder) != row.end(); };
  return std::ranges::find_if(kFloors, holds) - kFloors.begin();
}

/// Headers and sources below a folder of the checkout.
std::vector<fs::path> sources_below(std::string_view top) {
  std::vector<fs::path> sources;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(kRoot / top)) {
    const fs::path& path = entry.path();
    if (path.extension() == ".h" || path.extension() == ".cpp") sources.push_back(path.lexically_relative(kRoot));
  }
  return sources;
}

/// The second part of "engine/FOLDER/...".
std::string folder_of(const fs::path& path) { return std::next(path.begin())->string(); }

/// The third part of "engine/face/ROOM/..."; "face" for what lies in `face` itself.
std::string room_of(const fs::path& path) {
  const fs::path room = *std::next(path.begin(), 2);
  return room.has_extension() ? "face" : room.string();
}

TEST(Floors, FoldersIncludeOnlyWhatStandsBelow) {
  for (const fs::path& source : sources_below("engine")) {
    const std::string folder = folder_of(source);
    ASSERT_LT(floor_of(folder), std::ssize(kFloors)) << "a new folder: put it on its floor";
    std::ifstream file(kRoot / source);
    constexpr std::string_view kInclude = "#include \"engine/";
    for (std::string line; std::getline(file, line);) {
      if (!line.starts_with(kInclude)) continue;
      const std::string included = line.substr(kInclude.size(), line.find('/', kInclude.size()) - kInclude.size());
      EXPECT_TRUE(included == folder || floor_of(included) < floor_of(folder)) << source << " has " << line;
    }
  }
  for (const fs::path& source : sources_below("host")) {
    std::ifstream file(kRoot / source);
    for (std::string line; std::getline(file, line);) EXPECT_FALSE(line.starts_with("#include \"engine/")) << source;
  }
}

/// Rooms of `face` use what lies in `face` itself, and these what lies in another room. All show their work in the
/// viewer.
TEST(Floors, RoadsLeadThroughTheirOwnRooms) {
  const std::map<std::string, std::string> leads_to{{"read", "locate"}, {"images", "locate"}, {"layers", "locate"}};
  for (const fs::path& source : sources_below("engine/face")) {
    const std::string room = room_of(source);
    std::ifstream file(kRoot / source);
    for (std::string line; std::getline(file, line);) {
      if (room == "face" || !line.starts_with("#include \"engine/face/")) continue;
      const std::string included = room_of(line.substr(line.find('"') + 1));
      const auto other = leads_to.find(room);
      EXPECT_TRUE(included == "face" || included == room || included == "viewer" ||
                  (other != leads_to.end() && other->second == included))
          << source << " has " << line;
    }
  }
}

/// Whoever looks for a file by its name finds one.
TEST(Floors, FilesHaveNamesOfTheirOwn) {
  std::map<std::string, fs::path> named;
  for (const std::string_view top : {"host", "engine", "bench", "data", "tools"}) {
    for (const fs::path& source : sources_below(top)) {
      if (source.filename() == "main.cpp") continue;
      const auto [other, is_new] = named.emplace(source.filename(), source);
      EXPECT_TRUE(is_new) << source << " and " << other->second;
    }
  }
}

/// The name of the type whose definition a line begins; empty for other lines.
std::string type_defined_by(const std::string& line) {
  std::istringstream words(line);
  std::string kind, name;
  words >> kind >> name;
  if (name == "class" || name.starts_with("alignas(")) words >> name;
  const bool is_type = kind == "struct" || kind == "class" || kind == "enum";
  return is_type && line.front() != ' ' && line.find('{') != std::string::npos ? name : "";
}

/// Two types of one name that are laid out differently share templates of the library, and read past their ends.
TEST(Floors, TypesHaveNamesOfTheirOwn) {
  std::map<std::string, fs::path> defined;
  for (const std::string_view top : {"host", "engine", "tools"}) {
    for (const fs::path& source : sources_below(top)) {
      if (source.extension() != ".h") continue;
      std::ifstream file(kRoot / source);
      for (std::string line; std::getline(file, line);) {
        const std::string type = type_defined_by(line);
        if (type.empty()) continue;
        const auto [other, is_new] = defined.emplace(type, source);
        EXPECT_TRUE(is_new) << type << " in " << source << " and " << other->second;
      }
    }
  }
}

}  // namespace
}  // namespace tevk
