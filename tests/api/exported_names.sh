#!/usr/bin/env bash
# Compares the names that the library shows with those declared for others:
#
#   exported_names.sh LIBRARY HEADER_OR_JAVA_CLASS...
set -euo pipefail
library=$1
shift

declared() {
  echo __android_log_vprint
  for file; do
    case $file in
      *.java) sed -nE 's/.* native \w+ (\w+)\(.*/Java_com_kavrin_scrb_SCRB_\1/p' "$file" ;;
      *) grep -oE '\b((SCRB|INK_|HWR_|Reco)[A-Za-z]+|CorvistaCalc|GestureCheck)\(' "$file" | tr -d '(' ;;
    esac
  done
}

diff <(declared "$@" | sort -u) <(nm --dynamic --defined-only --format=just-symbols "$library" | sort -u)
