#include "core/cache.h"

#include <unistd.h>

#include <algorithm>
#include <climits>
#include <initializer_list>

namespace ryxcv {

Status ryxGetMaxCacheSizeB(int* pSizeByte) {
  if (pSizeByte == nullptr) return ErrNullPtr;
  for (int level : {_SC_LEVEL4_CACHE_SIZE, _SC_LEVEL3_CACHE_SIZE, _SC_LEVEL2_CACHE_SIZE, _SC_LEVEL1_DCACHE_SIZE}) {
    const long bytes = sysconf(level);
    if (bytes < 1) continue;
    *pSizeByte = bytes < INT_MAX ? static_cast<int>(bytes) : INT_MAX;
    return StatusOk;
  }
  return ErrGeneric;
}

bool ExceedsCache(std::int64_t bytes) {
  // Where a processor has several caches of the last level, the system answers their sum. One core reaches about this:
  constexpr int kReached = 32 << 20;
  int cache = 0;
  return bytes >= 512 * 1024 && ryxGetMaxCacheSizeB(&cache) == StatusOk && std::min(cache, kReached) <= bytes;
}

}  // namespace ryxcv
