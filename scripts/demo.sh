#!/bin/sh
# Shows what the library makes of a picture: scripts/demo.sh [picture.png]
# Writes demo-output/index.html, with one PNG beside it for each result.
# The README's picture, demo/results.png, is the results.png that it writes when it is given no picture.
set -eu
picture=${1:+$(realpath "$1")}
cd "$(dirname "$0")/.."
. scripts/need.sh
need cmake ninja-build g++ libpng-dev

cmake --preset release -B build/demo -DRYXCV_TESTS=OFF -DRYXCV_DEMO=ON >/dev/null
cmake --build build/demo
mkdir -p demo-output
build/demo/demo/ryxcv_demo demo-output ${picture:+"$picture"}
echo "Open demo-output/index.html"
