#!/usr/bin/env bash
# Compares all that two builds of recognition_test read, with scores:
#
#   same_answers.sh MODELS INK TEXTS PROGRAM OTHER_PROGRAM...     the other with its emulator in front
set -euo pipefail
inputs=("${@:1:3}" --answers)
diff <("$4" "${inputs[@]}") <("${@:5}" "${inputs[@]}") | head -n 50
