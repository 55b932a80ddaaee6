#!/usr/bin/env bash
# Installs packages with apt. In a terminal, sudo may ask for the password. If nothing can be installed, the last line says
# what to do.
set -euo pipefail
end() {
  echo "$*" >&2
  exit 1
}
echo "Some packages of your system are missing: $*" >&2
command -v apt-get >/dev/null || end "These are their names in Debian. Please install them, and start again."

# Newer releases call libasound2 libasound2t64. Where several packages provide the old name, as in Ubuntu, apt refuses it.
names() { apt-cache show libasound2t64 >/dev/null 2>&1 && echo "${@/%libasound2/libasound2t64}" || echo "$@"; }

# Whether somebody can type a password here. In the background, sudo would only be stopped.
can_ask() {
  local group front
  read -r _ _ _ _ group _ _ front _ </proc/$$/stat
  [ -t 0 ] && [ -w /dev/tty ] && [ "$group" = "$front" ]
}
sudo=()
[ "$(id -u)" = 0 ] || sudo=(sudo -n)
if ! "${sudo[@]}" true 2>/dev/null; then
  sudo=(sudo)
  { command -v sudo >/dev/null && can_ask && echo "To install them, sudo asks for your password." >/dev/tty && sudo true; } ||
    end "To install them, start again in a terminal, where sudo can ask for your password." \
      "If you may not use sudo, type this first, and root's password: su - -c 'apt-get install $(names "$@")'"
fi
# sudo gives apt a terminal of its own, so that Ctrl+C reaches only apt, which may call itself successful all the same.
# dpkg first ends what was broken off, as by a power failure: apt would refuse to go on. It keeps the settings that somebody
# has changed, because nobody would see its question about them.
apt() {
  "${sudo[@]}" sh -c 'trap "exit 130" INT; export DEBIAN_FRONTEND=noninteractive DPKG_FORCE=confold
    dpkg --configure -a 2>/dev/null; apt-get "$@"' apt "$@" >/dev/null
}
install() { apt install -y -qq --no-remove --no-install-recommends -o DPkg::Lock::Timeout=300 "$@"; }
echo "Installing them, which takes a minute or two, or longer while your system installs its own updates ..." >&2
apt update -qq || [ $? != 130 ]   # a source that is gone doesn't matter, but Ctrl+C ends all
# A power failure can leave packages without others that they need. Until -f has brought these, apt refuses all else.
install -f || [ $? != 130 ]
packages=($(names "$@"))
# apt fails also for another package that can't be set up, as a driver's. What counts is whether these ones are there.
there() { [ -z "$(dpkg-query -Wf '${db:Status-Abbrev}\n' "${packages[@]}" 2>&1 | grep -v '^ii ')" ]; }
install "${packages[@]}" || { [ $? != 130 ] && there; } ||
  end "The installation has ended early. Start again to go on. If that doesn't help, look at the lines above," \
    "and whether the disk is full."
