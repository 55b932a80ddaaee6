#!/usr/bin/env bash
# Builds the game into build/game and its content into build/content. Takes milliseconds when nothing changed.
# With --or-old, an update that can't be built is no error if the game from before it can start.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
built=build/game/built   # names the kind of processor; written last, so a build that was broken off is made again
newer() { find src Directory.*.props \( -name bin -o -name obj \) -prune -o -newer "$1" "${@:2}"; }
# Whoever has changed the program himself wants to see its errors, not the old game.
has_old_game() {
  [ -f "$built" ] && [ -f build/content/built ] && [ -z "$(find build/game -type f -newer "$built" -print -quit)" ] &&
    [ -z "$(git status --porcelain src 2>/dev/null)" ]
}
# The folder may have been copied from a computer with another kind of processor, which can't run what is compiled here.
if [ -s "$built" ] && [ "$(<"$built")" != "$(uname -m)" ]; then
  rm -rf build/game src/*/{bin,obj}
fi
if [ ! -f "$built" ] || [ -n "$(newer "$built" -print -quit)" ]; then
  echo "Building the program ..." >&2
  mkdir -p build
  started="$(mktemp -p build)"
  trap 'rm -f "$started"' EXIT
  trap 'exit 130' INT   # the player has ended it
  if ! dotnet publish src/Desktop -m:1 -v q --nologo -clp:NoSummary; then
    if [ "${1:-}" != --or-old ] || ! has_old_game; then
      exit 1
    fi
    echo "The update can't be built: see above. The game starts as it was before." >&2
    exit 0
  fi
  uname -m >"$built"
  newer "$started" -type f -exec touch {} +   # what was saved during the build came too late: the next start builds it
fi
CONFIGURATION=Release tools/build-content.sh --no-build
