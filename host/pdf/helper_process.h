#pragma once
#include <sys/types.h>

#include <chrono>
#include <cstddef>
#include <functional>

namespace tevk {

/// Work on files that may be made to exhaust or crash whoever reads them: it runs in a process of its own, which gets
/// at most 1 GB more memory than this one has, and is ended when its results keep the reader waiting.
class HelperProcess {
 public:
  /// Hands bytes to the process that started this one; waits until they are wanted.
  using Send = std::function<void(const void* data, std::size_t size)>;

  /// `work` sees everything as it is now, and changes nothing here. It doesn't run when there is no process to be had.
  explicit HelperProcess(const std::function<void(const Send& send)>& work);
  HelperProcess(const HelperProcess&) = delete;
  ~HelperProcess();

  /// Takes what was sent; false when the process has ended, or takes longer than `patience`.
  bool receive(void* data, std::size_t size, std::chrono::milliseconds patience);
  bool is_late() const { return is_late_; }

 private:
  pid_t process_ = -1;
  int results_ = -1;
  bool is_late_ = false;
};

}  // namespace tevk
