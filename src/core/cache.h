// The size of the processor's largest cache. Functions that write large images may ask for it to choose their kind of
// stores; no result depends on the answer.
#pragma once

#include <cstdint>

#include "ryxcv/types.h"

namespace ryxcv {

// Writes the size in bytes. Where it is unknown, returns ErrGeneric and writes nothing.
Status ryxGetMaxCacheSizeB(int* pSizeByte);

// Whether a call that touches so many bytes had better write its results past the cache. Not where its size is unknown.
bool ExceedsCache(std::int64_t bytes);

}  // namespace ryxcv
