#pragma once
// Tunable parameters: objects of the whole process that are read where their value is needed. Those with a name can be
// listed and changed through the registry. Without a name they are plain switches and thresholds of one file.
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tevk {

/// The type of parameters that nothing reads any more: their names are still taken, but nobody is told of them.
inline constexpr char unused_[] = "unused";

class THRESHOLD {
 public:
  THRESHOLD(const THRESHOLD&) = delete;
  THRESHOLD& operator=(const THRESHOLD&) = delete;

  /// Empty texts stand for none.
  std::string_view name() const { return name_; }
  std::string_view type() const { return type_; }
  std::string_view description() const { return description_; }

  virtual std::string value_text() const = 0;
  virtual std::string default_text() const = 0;
  /// Takes a value in its written form; false, and nothing changed, when it isn't one.
  virtual bool set_value(std::string_view text) = 0;

 protected:
  constexpr THRESHOLD() = default;
  THRESHOLD(const char* name, const char* type, const char* description);
  virtual ~THRESHOLD();

 private:
  friend std::vector<THRESHOLD*> all_parameters();

  const char* name_ = "";
  const char* type_ = "";
  const char* description_ = "";
  THRESHOLD* next_ = nullptr;  // in the registry
};

/// The parameters that have a name, in the order of their names.
std::vector<THRESHOLD*> all_parameters();
THRESHOLD* find_parameter(std::string_view name);
/// False when there is no such parameter or it doesn't take the text.
bool set_parameter(std::string_view name, std::string_view text);

/// The number that a text stands for in a type: "enum:A,B" numbers its names from 0, "bits:A,B" makes a mask of one or
/// more names, and the name of a THRESHOLD_TYPE stands for its definition. Every type takes plain numbers.
std::optional<int32_t> parse_typed_value(std::string_view type, std::string_view text);

class INT_THRESHOLD final : public THRESHOLD {
 public:
  using Callback = void (*)(INT_THRESHOLD&);

  constexpr explicit INT_THRESHOLD(int32_t value) : value_(value), default_(value) {}
  INT_THRESHOLD(const char* name, int32_t value, const char* type = "")
      : THRESHOLD(name, type, ""), value_(value), default_(value) {}

  operator int32_t() const { return value_.load(std::memory_order_relaxed); }
  int32_t operator=(int32_t value);
  std::string value_text() const override;
  std::string default_text() const override;
  bool set_value(std::string_view text) override;

  /// Called after each change, until it is removed.
  void add_callback(Callback callback) { callbacks_.push_back(callback); }
  void remove_callback(Callback callback) { std::erase(callbacks_, callback); }

 private:
  std::atomic<int32_t> value_;
  int32_t default_;
  std::vector<Callback> callbacks_;
};

template <class Real>
class REAL_THRESHOLD final : public THRESHOLD {
 public:
  constexpr explicit REAL_THRESHOLD(Real value) : value_(value), default_(value) {}
  REAL_THRESHOLD(const char* name, Real value, const char* type = "")
      : THRESHOLD(name, type, ""), value_(value), default_(value) {}

  operator Real() const { return value_.load(std::memory_order_relaxed); }
  Real operator=(Real value) {
    value_.store(value, std::memory_order_relaxed);
    return value;
  }
  std::string value_text() const override;
  std::string default_text() const override;
  bool set_value(std::string_view text) override;

 private:
  std::atomic<Real> value_;
  Real default_;
};
extern template class REAL_THRESHOLD<double>;
extern template class REAL_THRESHOLD<float>;
using DOUBLE_THRESHOLD = REAL_THRESHOLD<double>;
using FLOAT_THRESHOLD = REAL_THRESHOLD<float>;

/// A text, mostly the path of a dump: empty means off.
class ARRAY_THRESHOLD final : public THRESHOLD {
 public:
  /// What is longer than `capacity` bytes is cut off.
  ARRAY_THRESHOLD(const char* name, const char* text, std::size_t capacity = 260, const char* description = "");

  bool empty() const { return text_.empty(); }
  const char* c_str() const { return text_.c_str(); }
  const std::string& text() const { return text_; }
  ARRAY_THRESHOLD& operator=(std::string_view text);
  std::string value_text() const override { return text_; }
  std::string default_text() const override { return default_; }
  bool set_value(std::string_view text) override;

 private:
  std::size_t capacity_;
  std::string text_;
  std::string default_;
};

/// A type that parameters can name in place of its definition.
class THRESHOLD_TYPE final : public THRESHOLD {
 public:
  THRESHOLD_TYPE(const char* name, const char* definition) : THRESHOLD(name, "", ""), definition_(definition) {}
  std::string value_text() const override { return definition_; }
  std::string default_text() const override { return definition_; }
  bool set_value(std::string_view) override { return false; }

 private:
  const char* definition_;
};

}  // namespace tevk
