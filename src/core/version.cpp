// The version query.
#include "ryxcv/version.h"

static constexpr LibraryVersion kVersion = {
    2021, 11, 0, 0xCD107B02, {'q', '5'}, "ryxCV SSE4.2 (q5)", "2021.11.0 (r0xcd107b02)", "Jan 30 2024"};

// The caller gets a pointer to static storage and must not free it.
const LibraryVersion* RYXCV_CALL ryxcvGetLibVersion(void) { return &kVersion; }
