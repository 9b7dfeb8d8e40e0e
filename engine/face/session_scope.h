#pragma once
#include "host/base/settings.h"

namespace tevk {

/// Makes the thread work for a session until the end of the scope.
class SessionScope {
 public:
  explicit SessionScope(int session) : before_(RmSetSID(session)) {}
  ~SessionScope() { RmSetSID(before_); }
  SessionScope(const SessionScope&) = delete;
  SessionScope& operator=(const SessionScope&) = delete;

 private:
  int before_;
};

}  // namespace tevk
