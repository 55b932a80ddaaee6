#!/usr/bin/env bash
# fetch.sh NAME FOLDERS: unpacks what tools/downloads names into build/tools/NAME, without the outer FOLDERS.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
fresh="build/tools/$1.new"
trap 'rm -rf "$fresh"' EXIT
rm -rf "$fresh"
mkdir -p "$fresh"
read -r url check sum < <(sed -n "s/^$1 $(uname -m) //p" tools/downloads)   # other processors have none
archive="build/tools/${url##*/}"
whole() { "$check" --status -c - <<<"$sum  $archive" 2>/dev/null; }
if ! whole; then   # it is if the last start ended while unpacking it
  echo "Fetching $url ..." >&2
  if command -v curl >/dev/null; then   # both go on with what was broken off
    curl -fL# -y 30 --connect-timeout 20 -C - -o "$archive" "$url"
  else
    wget -q --timeout=20 --tries=3 --show-progress --progress=bar:force:noscroll -c -O "$archive" "$url"
  fi || { [[ $? != @(22|33) ]] || rm -f "$archive"; exit 1; }   # here, curl can only begin anew
  whole || { rm "$archive"; exit 1; }
fi
tar -xzf "$archive" -C "$fresh" --no-same-owner --strip-components="$2" 2>/dev/null
sync -f "$fresh"   # a power failure soon afterwards could empty files, and nothing would fetch them anew
rm -rf "$archive" "build/tools/$1"
mv "$fresh" "build/tools/$1"
