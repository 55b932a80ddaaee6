#!/usr/bin/env bash
# Installs what the game needs beside the .NET SDK: for `tools/setup.sh test` a virtual screen as well, and for
# `tools/setup.sh world` only what a world without a window needs.
# Takes milliseconds when nothing is missing. Elsewhere than on Debian it names what to install.
set -euo pipefail

libraries="$(PATH="$PATH:/usr/sbin:/sbin" ldconfig -p)"
missing=()
library() { [[ "$libraries" == *"$1"* ]] || missing+=("$2"); }
program() { command -v "$1" >/dev/null || missing+=("${2:-$1}"); }

if ! command -v dotnet >/dev/null; then
  echo "setup: the .NET 10 SDK is needed" >&2
  exit 1
fi
library libicuuc.so icu-devtools   # brings the library, whose own package is named differently in each release
if [ "${1:-}" != world ]; then
  library libGL.so.1 libgl1
  library libEGL.so.1 libegl1
  library libX11.so.6 libx11-6
  library libXext.so.6 libxext6
  library libXcursor.so.1 libxcursor1
  library libXi.so.6 libxi6
  library libXrandr.so.2 libxrandr2
  library libXss.so.1 libxss1
  library libxkbcommon.so.0 libxkbcommon0
  library libdbus-1.so.3 libdbus-1-3   # input methods speak through it
  library libasound.so.2 libasound2
fi
[ -f "$(dirname "$0")/../build/art/installed" ] || program npm   # fetches fonts and icons
if [ "${1:-}" = test ]; then
  program Xvfb xvfb
  program xdotool
  [ -e /usr/share/zoneinfo/Asia/Seoul ] || missing+=(tzdata)
fi
[ ${#missing[@]} -gt 0 ] || exit 0

as_root=()
[ "$(id -u)" = 0 ] || as_root=(sudo -n)
may_install=
if command -v apt-get >/dev/null && "${as_root[@]}" true 2>/dev/null; then
  may_install=yes
  "${as_root[@]}" apt-get update -qq || true   # a source that is gone doesn't keep the others from being used
fi
# Newer releases call libasound2 libasound2t64. Where several packages provide the old name, as in Ubuntu, apt refuses it.
if apt-cache show libasound2t64 >/dev/null 2>&1; then
  missing=("${missing[@]/%libasound2/libasound2t64}")
fi
if [ -z "$may_install" ]; then
  echo "setup: please install these, by their names in Debian: ${missing[*]}" >&2
  exit 1
fi
echo "Installing ${missing[*]} ..." >&2
"${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-remove --no-install-recommends \
  -o DPkg::Lock::Timeout=300 "${missing[@]}" >/dev/null
