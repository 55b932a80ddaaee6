#!/usr/bin/env bash
# Installs the art that the content is built from (fonts, icons) into build/art/. Quick when all of it is there.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
packages=(
  @expo-google-fonts/noto-sans-kr@0.4.3
  @expo-google-fonts/song-myung@0.4.2
  @iconify-json/game-icons@1.2.4
)
wanted="${packages[*]}"
there() { [ "$(cat build/art/installed 2>/dev/null)" = "$wanted" ]; }
! there || exit 0

command -v npm >/dev/null || { echo "fetch-art: Node.js with npm is needed to install fonts and icons" >&2; exit 1; }
mkdir -p build
fresh="$(mktemp -d build/art.XXXXXX)"   # aside, so that a broken installation never counts as a whole one
trap 'rm -rf "$fresh"' EXIT
echo "Installing fonts and icons ..." >&2
npm install --prefix "$fresh" --no-audit --no-fund --no-update-notifier --ignore-scripts --no-package-lock --loglevel=error \
  "${packages[@]}" >/dev/null
echo "$wanted" >"$fresh/installed"
chmod 755 "$fresh"
! there || exit 0   # another start was first, and may be building the content from it
rm -rf build/art
mv -T "$fresh" build/art || [ -f build/art/installed ]   # or both are here at once
