#pragma once
namespace tevk {

struct BlockingPage;

/// Drops lines of noise, and regions that have no other.
void remove_noise(BlockingPage& page);

}  // namespace tevk
