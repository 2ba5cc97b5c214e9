#!/usr/bin/env python3
"""Prints the runs of Hangul in HTML pages that have eight syllables or more and a blank, one a line: runs.py FOLDER"""

import pathlib
import re
import sys

from korean_text import paragraphs

for text in paragraphs(sorted(pathlib.Path(sys.argv[1]).rglob("*.html"))):
    for run in re.findall("[가-힣][가-힣 ]*[가-힣]", text):
        if " " in run and len(run.replace(" ", "")) >= 8:
            print(run)
