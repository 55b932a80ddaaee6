#!/usr/bin/env bash
# Builds content/ into build/content/: layouts, pictures and all else that the game loads. Takes milliseconds when nothing changed.
# The program for it is built first when its code has changed; with --no-build the caller has seen to that.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
tools/fetch-art.sh
configuration="${CONFIGURATION:-Debug}"
program="src/ContentBuilder/bin/$configuration/net10.0"
target=build/content
builder="$program/Larkfield.ContentBuilder.dll"
started="$(mktemp -p build)"   # what changes during a build must count as newer
trap 'rm -f "$started"' EXIT
newer() { find src/{Engine,Client,LocalWorld,ContentBuilder} Directory.*.props \( -name bin -o -name obj \) -prune -o -newer "$1" "${@:2}"; }
if [ ! -f "$builder" ] || { [ "${1:-}" != --no-build ] && [ -n "$(newer "$builder" -print -quit)" ]; }; then
  echo "Building the program that makes the content ..." >&2
  dotnet build src/ContentBuilder -m:1 -v q --nologo -clp:NoSummary -c "$configuration" >&2
  touch "$builder"
  newer "$started" -type f -exec touch {} +
fi
exec 9>build/content.lock
flock 9   # the game and the tests may start at the same time
if [ -f "$target/built" ] && [ -f "$target/built-in" ] && [ -z "$(find content build/art/installed "$program"/Larkfield.*.dll -newer "$target/built" -print -quit)" ]; then
  exit 0
fi
mkdir -p "$target"
touch "$started"
dotnet "$builder" content "$target" build/art
touch -r "$started" "$target/built"
