#pragma once
// Settings of the program that uses the engine: values by key, kept as text. A setting that nobody gave, or that can't
// be read as what is asked for, has its default.
#include <atomic>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace tevk {

void set_setting(std::string_view key, std::string_view text);
/// Makes the default hold again.
void remove_setting(std::string_view key);
std::optional<std::string> setting_text(std::string_view key);

/// A setting that the library reads as a number.
struct NumberSetting {
  std::string key;
  int default_value = 0;
};
std::vector<NumberSetting> number_settings();
/// `set_setting` for one of these; false when there is no such setting or the text isn't a number.
bool set_number_setting(std::string_view key, std::string_view text);

/// A number bound to its key; reading it is as cheap as reading a variable.
class CIntSetting {
 public:
  CIntSetting(const char* key, int default_value);
  operator int() const { return entry_->has_number ? entry_->number.load() : default_; }

  struct Entry {
    std::atomic<bool> has_number = false;
    std::atomic<int> number = 0;
    std::optional<std::string> text;
    std::optional<int> default_value;  // once somebody reads the number
  };

 private:
  const Entry* entry_;
  int default_;
};

/// Takes "true", "false" and numbers.
class CBoolSetting {
 public:
  CBoolSetting(const char* key, bool default_value) : number_(key, default_value) {}
  operator bool() const { return number_ != 0; }

 private:
  CIntSetting number_;
};

/// Gives settings other values for as long as it lives.
class SettingsOverride {
 public:
  SettingsOverride(std::initializer_list<std::pair<std::string_view, std::string_view>> values);
  ~SettingsOverride();
  SettingsOverride(const SettingsOverride&) = delete;
  SettingsOverride& operator=(const SettingsOverride&) = delete;

 private:
  std::vector<std::pair<std::string, std::optional<std::string>>> previous_;
};

/// The session that this thread works for.
int kGetSID();
/// Returns the session it worked for before.
int RmSetSID(int session);

/// The path of a file with classifier models, languages or dictionaries. They lie in the folder that the setting
/// "data_folder" names, else in "data" beside the library.
std::string data_file(std::string_view name);

/// The path of a program, or of a library, that is only sometimes needed: it lies beside the others.
std::string helper_program(std::string_view name);

/// Where a dump or a picture for developers may be written: in the folder that the setting "debug_folder" names.
/// Without one nothing is written.
std::optional<std::string> debug_file(std::string_view name);

}  // namespace tevk
