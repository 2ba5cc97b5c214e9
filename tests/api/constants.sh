#!/usr/bin/env bash
# Compares the constants of Java with those of the C header: constants.sh HEADER JAVA_CLASS
set -euo pipefail
diff <(grep -oE '\bSCRB_\w+ = \w+' "$1" | sed 's/SCRB_//') <(grep -oE 'static final int \w+ = \w+' "$2" | sed 's/.* int //')
