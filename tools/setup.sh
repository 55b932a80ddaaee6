#!/usr/bin/env bash
# Installs what the game needs: for `tools/setup.sh test` a virtual screen as well, and for `tools/setup.sh world` only
# what a world without a window needs. Takes milliseconds when nothing is missing.
# In a terminal, sudo may ask for the password. If nothing can be installed, the last line says what to do.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

libraries="$(PATH="$PATH:/usr/sbin:/sbin" ldconfig -p)"
missing=()
library() { [[ "$libraries" == *"$1"* ]] || missing+=("$2"); }
program() { command -v "$1" >/dev/null || missing+=("${2:-$1}"); }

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
[ -f build/art/installed ] || program npm   # fetches fonts and icons
if [ "${1:-}" = test ]; then
  program Xvfb xvfb
  program xdotool
  [ -e /usr/share/zoneinfo/Asia/Seoul ] || missing+=(tzdata)
fi
# Whoever has built the game has the right SDK. An older one can't build it.
has_sdk() { command -v dotnet >/dev/null && { [ -f build/game/built ] || dotnet --list-sdks | grep '^10\.' >/dev/null; }; }
if has_sdk; then
  [ ${#missing[@]} -gt 0 ] || exit 0
fi

end() {
  echo "$*" >&2
  exit 1
}
sudo=()
[ "$(id -u)" = 0 ] || sudo=(sudo -n)
# sudo gives apt a terminal of its own, so that Ctrl+C reaches only apt, which may call itself successful all the same.
# dpkg first ends what was broken off, as by a power failure: apt would refuse to go on. It keeps the settings that somebody
# has changed, because nobody would see its question about them.
apt() {
  "${sudo[@]}" sh -c 'trap "exit 130" INT; export DEBIAN_FRONTEND=noninteractive DPKG_FORCE=confold
    dpkg --configure -a 2>/dev/null; apt-get "$@"' apt "$@" >/dev/null
}
may_install=
update() {
  may_install=yes
  apt update -qq || [ $? != 130 ]   # a source that is gone doesn't matter, but Ctrl+C ends all
}
has() { apt-cache show "$1" >/dev/null 2>&1; }
if command -v apt-get >/dev/null && "${sudo[@]}" true 2>/dev/null; then
  update
fi
if ! has_sdk; then
  has dotnet-sdk-10.0 || end "The .NET 10 SDK is missing. Install it as this page says, and start again:" \
    "https://learn.microsoft.com/dotnet/core/install/linux"
  missing+=(dotnet-sdk-10.0)
fi

# Whether somebody can type a password here. In the background, sudo would only be stopped.
can_ask() {
  local group front
  read -r _ _ _ _ group _ _ front _ </proc/$$/stat
  [ -t 0 ] && [ -w /dev/tty ] && [ "$group" = "$front" ]
}
echo "Some packages of your system are missing: ${missing[*]}" >&2
if [ -z "$may_install" ] && command -v apt-get >/dev/null && command -v sudo >/dev/null && can_ask; then
  echo "To install them, sudo asks for your password." >/dev/tty
  sudo=(sudo)
  if sudo true; then
    update
  fi
fi
# Newer releases call libasound2 libasound2t64. Where several packages provide the old name, as in Ubuntu, apt refuses it.
if has libasound2t64; then
  missing=("${missing[@]/%libasound2/libasound2t64}")
fi
if ! command -v apt-get >/dev/null; then
  end "These are their names in Debian. Please install them, and start again."
elif [ -z "$may_install" ]; then
  end "To install them, start again in a terminal, where sudo can ask for your password." \
    "If you may not use sudo, type this first, and root's password: su - -c 'apt-get install ${missing[*]}'"
fi
echo "Installing them, which takes a minute or two, or longer while your system installs its own updates ..." >&2
install() { apt install -y -qq --no-remove --no-install-recommends -o DPkg::Lock::Timeout=300 "$@"; }
# A power failure can leave packages without others that they need. Until -f has brought these, apt refuses all else.
{ install -f && install "${missing[@]}"; } ||
  end "The installation has ended early. Start again to go on. If that doesn't help, look at the lines above," \
    "and whether the disk is full."
has_sdk || end "The .NET 10 SDK is installed, but $(command -v dotnet) is another one. Put the folder of the new one first in PATH."
