#include "core/cache.h"

#include <unistd.h>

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

}  // namespace ryxcv
