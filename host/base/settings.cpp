/*
 * Keeps the settings in one map for the whole process, guarded by one mutex. Writing a setting
 * stores its text and the number parsed from it, so a CIntSetting reads atomics through its
 * pointer without locking or searching. That pointer is why entries are never erased: removal
 * merely empties them. A change to "log_file" redirects the log at once, after the mutex is
 * released.
 */
#include "host/base/settings.h"

#include <dlfcn.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <map>
#include <mutex>
#include <ranges>

#include "host/base/log.h"

namespace tevk {
namespace {

struct Store {
  std::mutex mutex;
  std::map<std::string, CIntSetting::Entry, std::less<>> entries;

  // The caller holds the mutex. An unknown key gets an empty entry, even when it is only being
  // read; map nodes keep their address as others are added.
  CIntSetting::Entry& entry(std::string_view key) {
    const auto found = entries.find(key);
    return found != entries.end() ? found->second : entries.try_emplace(std::string(key)).first->second;
  }
};

Store& store() {
  // Never destroyed: settings are read while the process ends.
  static Store* const instance = new Store;
  return *instance;
}

// The whole text has to be a number that fits an int: "-3" gives -3, while "12px", "+5" and an
// empty text give nothing.
std::optional<int> parse_setting(std::string_view text) {
  if (text == "true") return 1;
  if (text == "false") return 0;
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (error != std::errc{} || end != text.data() + text.size()) return {};
  return number;
}

// Locks the mutex again through setting_text(), so it must run after the caller's lock has ended.
void apply_log_file(std::string_view key) {
  if (key != "log_file") return;
  const std::optional<std::string> path = setting_text(key);
  if (path && !path->empty()) {
    log_to_file(*path);
  } else {
    set_log_sink({});
  }
}

thread_local int session_of_thread = 0;

std::filesystem::path library_folder() {
  Dl_info library{};
  if (!dladdr(reinterpret_cast<const void*>(&library_folder), &library) || !library.dli_fname) return ".";
  return std::filesystem::absolute(library.dli_fname).parent_path();
}

}  // namespace

void set_setting(std::string_view key, std::string_view text) {
  {
    const std::lock_guard lock(store().mutex);
    CIntSetting::Entry& entry = store().entry(key);
    const std::optional<int> number = parse_setting(text);
    entry.text = text;
    // Stored before the flag, so that a reader without the lock who sees the flag newly raised
    // finds the number too.
    entry.number = number.value_or(0);
    entry.has_number = number.has_value();
  }
  apply_log_file(key);
}

void remove_setting(std::string_view key) {
  {
    const std::lock_guard lock(store().mutex);
    CIntSetting::Entry& entry = store().entry(key);
    entry.has_number = false;
    entry.text.reset();
  }
  apply_log_file(key);
}

std::optional<std::string> setting_text(std::string_view key) {
  const std::lock_guard lock(store().mutex);
  return store().entry(key).text;
}

std::vector<NumberSetting> number_settings() {
  const std::lock_guard lock(store().mutex);
  std::vector<NumberSetting> settings;
  for (const auto& [key, entry] : store().entries) {
    // Only the constructor of CIntSetting sets a default, so keys known merely as text are left
    // out.
    if (entry.default_value) settings.push_back({key, *entry.default_value});
  }
  return settings;
}

bool set_number_setting(std::string_view key, std::string_view text) {
  const std::vector<NumberSetting> known = number_settings();
  if (std::ranges::find(known, key, &NumberSetting::key) == known.end() || !parse_setting(text)) return false;
  set_setting(key, text);
  return true;
}

// A text given earlier under this key takes effect at once, as its number was parsed when it was
// set.
CIntSetting::CIntSetting(const char* key, int default_value) : default_(default_value) {
  const std::lock_guard lock(store().mutex);
  CIntSetting::Entry& entry = store().entry(key);
  entry.default_value = default_value;
  entry_ = &entry;
}

SettingsOverride::SettingsOverride(std::initializer_list<std::pair<std::string_view, std::string_view>> values) {
  for (const auto& [key, text] : values) {
    previous_.emplace_back(key, setting_text(key));
    set_setting(key, text);
  }
}

SettingsOverride::~SettingsOverride() {
  // Backwards, so that a key listed twice ends as it began: with "1" then "2" for an unset key,
  // "1" comes back first, then the key is removed.
  for (const auto& [key, text] : std::views::reverse(previous_)) {
    if (text) {
      set_setting(key, *text);
    } else {
      remove_setting(key);
    }
  }
}

int kGetSID() { return session_of_thread; }

int RmSetSID(int session) { return std::exchange(session_of_thread, session); }

std::string data_file(std::string_view name) {
  static const std::filesystem::path beside_library = library_folder() / "data";
  const std::optional<std::string> folder = setting_text("data_folder");
  return (folder ? std::filesystem::path(*folder) : beside_library) / name;
}

std::string helper_program(std::string_view name) { return library_folder() / name; }

std::optional<std::string> debug_file(std::string_view name) {
  const std::optional<std::string> folder = setting_text("debug_folder");
  if (!folder || folder->empty()) return {};
  return std::filesystem::path(*folder) / name;
}

}  // namespace tevk
