/* Which build of the library this is. */
#ifndef RYXCV_VERSION_H
#define RYXCV_VERSION_H

#include "types.h"

#ifdef __cplusplus
extern "C" {
#endif

typedef struct LibraryVersion {
  int32_t versionMajor, versionMinor, buildMajor;
  uint32_t buildNumber;
  char cpuCode[4];           /* the processor variant, "q5" */
  const char* nameText;      /* "ryxCV SSE4.2 (q5)" */
  const char* versionText;   /* "2021.11.0 (r0xcd107b02)" */
  const char* buildDateText; /* "Jan 30 2024" */
} LibraryVersion;

/* Returns the same constant record on every call. */
RYXCV_API const LibraryVersion* RYXCV_CALL ryxcvGetLibVersion(void);

#ifdef __cplusplus
}
#endif

#endif
