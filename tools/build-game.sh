#!/usr/bin/env bash
# Builds the game into build/game and its content into build/content. Takes milliseconds when nothing changed.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
built=build/game/built   # written last, so a build that was broken off is made again
if [ ! -f "$built" ] || [ -n "$(find src Directory.*.props \( -name bin -o -name obj \) -prune -o -newer "$built" -print -quit)" ]; then
  echo "Building the program ..." >&2
  dotnet publish src/Desktop -m:1 -v q --nologo -clp:NoSummary
  touch "$built"
fi
CONFIGURATION=Release tools/build-content.sh --no-build
