#!/usr/bin/env bash
# Builds the game into build/game and its content into build/content. Takes milliseconds when nothing changed.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
built=build/game/built   # written last, so a build that was broken off is made again
newer() { find src Directory.*.props \( -name bin -o -name obj \) -prune -o -newer "$1" "${@:2}"; }
if [ ! -f "$built" ] || [ -n "$(newer "$built" -print -quit)" ]; then
  echo "Building the program ..." >&2
  mkdir -p build
  started="$(mktemp -p build)"
  trap 'rm -f "$started"' EXIT
  dotnet publish src/Desktop -m:1 -v q --nologo -clp:NoSummary
  touch "$built"
  newer "$started" -type f -exec touch {} +   # what was saved during the build came too late: the next start builds it
fi
CONFIGURATION=Release tools/build-content.sh --no-build
