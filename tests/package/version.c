/*
 * Prints the library's name and version, and fails unless the major version is 2021.
 */
#include <ryxcv.h>
#include <stdio.h>

int main(void) {
  const LibraryVersion* version = ryxcvGetLibVersion();
  printf("%s %s\n", version->nameText, version->versionText);
  return version->versionMajor == 2021 ? 0 : 1;
}
