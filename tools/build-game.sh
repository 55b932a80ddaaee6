#!/usr/bin/env bash
# Builds the game into build/game and its content into build/content. Takes milliseconds when nothing changed.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
program=build/game/Larkfield.Desktop.dll
if [ ! -f "$program" ] || [ -n "$(find src Directory.*.props \( -name bin -o -name obj \) -prune -o -newer "$program" -print -quit)" ]; then
  echo "Building the program ..." >&2
  dotnet publish src/Desktop -m:1 -v q --nologo -clp:NoSummary
  touch "$program"
fi
CONFIGURATION=Release tools/build-content.sh --no-build
