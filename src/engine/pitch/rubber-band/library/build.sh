#!/bin/bash
# Builds rubberband.wasm. Needs: apt-get install -y --no-install-recommends emscripten patch xz-utils
set -euo pipefail; cd "$(dirname "$0")"; unset EM_CACHE || true
w=$(mktemp -d); trap 'rm -rf "$w"' EXIT
tar xf rubberband_3.3.0+dfsg.orig.tar.xz -C "$w" --strip-components=1
for change in *.patch; do patch -s -p1 -d "$w" < "$change"; done
emcc -O3 -msimd128 -mbulk-memory -DNDEBUG -fno-rtti -I"$w" "$w/single/RubberBandSingle.cpp" -o "${1:-rubberband.wasm}" \
  --no-entry -s STANDALONE_WASM=1 -s FILESYSTEM=0 -s ASSERTIONS=0 \
  -s INITIAL_MEMORY=100663296 -s ALLOW_MEMORY_GROWTH=1 -s MAXIMUM_MEMORY=536870912 \
  -s EXPORTED_FUNCTIONS=$(paste -sd, exports.txt)
