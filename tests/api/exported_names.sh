#!/usr/bin/env bash
# Compares the names that the library shows with those declared for others:
#
#   exported_names.sh LIBRARY HEADER [JAVA_CLASS]
set -euo pipefail

declared() {
  grep -oE '\bSCRB[A-Za-z]+\(' "$2" | tr -d '('
  echo __android_log_vprint
  [ $# -lt 3 ] || sed -nE 's/.* native \w+ (\w+)\(.*/Java_com_kavrin_scrb_SCRB_\1/p' "$3"
}

diff <(declared "$@" | sort -u) <(nm --dynamic --defined-only --format=just-symbols "$1" | sort -u)
