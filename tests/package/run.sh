#!/bin/sh
# Installs a build into a folder of its own and builds the README's example against it, once through CMake and once
# through pkg-config, as a user would.
set -eu
build=$1
here=$(cd "$(dirname "$0")" && pwd)
work=$build/package-test
rm -rf "$work"
cmake --install "$build" --prefix "$work/installed" >/dev/null
sed -n '/^```c$/,/^```$/p' "$here/../../README.md" | sed '/^```/d' >"$work/example.c"

cmake -S "$here" -B "$work/cmake" -DEXAMPLE="$work/example.c" -DCMAKE_PREFIX_PATH="$work/installed" >/dev/null
cmake --build "$work/cmake" >/dev/null
$EMULATOR "$work/cmake/example"

PKG_CONFIG_PATH=$(dirname "$(find "$work/installed" -name ryxcv.pc)")
export PKG_CONFIG_PATH
eval "set -- $(pkg-config --cflags --libs ryxcv)"
# Status may be a macro for int, as in <X11/Xlib.h>.
# shellcheck disable=SC2086
$CC $CFLAGS -DStatus=int -std=c99 -pedantic -Wall -Wextra -Werror "$work/example.c" "$@" -o "$work/example"
LD_LIBRARY_PATH=$(dirname "$(find "$work/installed" -name libryxcv.so)") $EMULATOR "$work/example"
