#!/usr/bin/env bash
# Installs what the game needs: for `tools/setup.sh test` a virtual screen as well, and for `tools/setup.sh world` only
# what a world without a window needs. Takes milliseconds when nothing is missing.
# Libraries come with apt; the .NET SDK and Node.js, where the system has none, from their makers into build/tools.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
. tools/sdk.sh

libraries="$(PATH="$PATH:/usr/sbin:/sbin" ldconfig -p)"
missing=()
library() { [[ "$libraries" == *"$1"* ]] || missing+=("$2"); }
program() { command -v "$1" >/dev/null || missing+=("${2:-$1}"); }

library libicuuc.so icu-devtools   # brings the library, whose own package is named differently in each release
library libssl.so openssl   # likewise
if [ "${1:-}" != world ]; then
  library libGL.so.1 libgl1
  library libEGL.so.1 libegl1
  library libX11.so.6 libx11-6
  library libXext.so.6 libxext6
  library libXcursor.so.1 libxcursor1
  library libXi.so.6 libxi6
  library libXrandr.so.2 libxrandr2
  library libxkbcommon.so.0 libxkbcommon0
  library libdbus-1.so.3 libdbus-1-3   # input methods speak through it
  library libasound.so.2 libasound2
fi
if [ "${1:-}" = test ]; then
  program Xvfb xvfb
  program xdotool
  [ -e /usr/share/zoneinfo/Asia/Seoul ] || missing+=(tzdata)
fi
# An older .NET or a preview won't do, nor an SDK without ASP.NET Core, which some systems package apart.
can_run() { [[ "$(dotnet --list-runtimes 2>/dev/null)" == *"Microsoft.AspNetCore.App 10."+([0-9.])" "* ]]; }
has_sdk() { [[ $'\n'"$(dotnet --list-sdks 2>/dev/null)" == *$'\n'10.+([0-9.])" "* ]] && can_run; }
# npm fetches fonts and icons. Without the subshell, bash would remember the place of one that fails.
has_npm() { [ -f build/art/installed ] || (npm --version) >/dev/null 2>&1; }
has_all() { has_sdk && has_npm; }
# A built game needs no SDK until something has changed. Tests always do.
can_play() { [ "${1:-}" != test ] && [ -f build/game/built ] && can_run; }
command -v curl wget >/dev/null || has_all || can_play "$@" || missing+=(curl ca-certificates)   # one of the two is enough
[ ${#missing[@]} = 0 ] || tools/apt.sh "${missing[@]}"
! has_all || exit 0

end() {
  echo "That has failed. Start again when the network works and the disk has 3 GB of room, or install $*" >&2
  exit 1
}
mkdir -p build/tools
exec 8>build/tools/lock   # a network disk locks only what is opened for writing
flock 8   # ./play and ./test may start at the same time: what one fetches, the other finds below
has_sdk || { tools/fetch.sh dotnet 0 && has_sdk; } || can_play "$@" ||
  end "the .NET 10 SDK with ASP.NET Core: https://learn.microsoft.com/dotnet/core/install/linux"
# Where root is at work, as in a container, apt asks nobody for a password, and may be all that the network lets through.
has_npm || { tools/fetch.sh node 1 && has_npm; } || { [ "$(id -u)" = 0 ] && tools/apt.sh npm; } || end "npm."
