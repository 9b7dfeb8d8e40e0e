#pragma once
// Work on other threads. What a task throws is thrown again where it is joined.
#include <functional>
#include <future>
#include <mutex>
#include <utility>

namespace tevk {

/// May be entered again by the thread that holds it.
using CriticalSection = std::recursive_mutex;

/// Starts a function on a thread of its own. get() of the result joins it; so does letting the result go.
template <class Function>
[[nodiscard]] auto fork_task(Function&& function) {
  return std::async(std::launch::async, std::forward<Function>(function));
}

/// Calls function(0) to function(count - 1), spread over the processors, and returns when all are done.
void run_parallel(int count, const std::function<void(int)>& function);
/// The same on those processors only that nobody uses now, and on this one: for pages that may be read side by side.
void run_on_free_processors(int count, const std::function<void(int)>& function);

/// Calls function(index, member) for each index below `count` on up to so many threads, of which this one is member 0.
void run_on_members(int members, int count, const std::function<void(int index, int member)>& function);

/// How many processors this process may use on which no thread runs, of any program.
int free_processors();

}  // namespace tevk
