#!/bin/sh
# Builds and runs the tests for x86-64, for 32-bit x86, and for x86-64 under the sanitizers.
#
#   scripts/test.sh                  all three
#   scripts/test.sh release          one of them: release, release-32, sanitize (or debug, debug-32, clang)
set -eu
cd "$(dirname "$0")/.."
. scripts/need.sh
need cmake ninja-build g++ g++-multilib googletest binutils pkg-config
/lib/ld-linux.so.2 --version >/dev/null 2>&1 || need qemu-user  # this kernel runs no 32-bit programs

for preset in ${*:-release release-32 sanitize}; do
  echo "== $preset"
  cmake --preset "$preset" -DRYXCV_TESTS=ON ${CI:+-DCMAKE_COMPILE_WARNING_AS_ERROR=ON} >/dev/null
  cmake --build --preset "$preset"
  ctest --preset "$preset" --parallel "$(nproc)"
done
