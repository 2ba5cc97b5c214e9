"""The Korean text of pages, for the scripts that count in it."""

import html
import pathlib
import re


def paragraphs(paths):
    """Each paragraph of the HTML pages once, with single blanks and without tags."""
    seen = set()
    for path in paths:
        page = re.sub(r"(?s)<(script|style|head|pre)\b.*?</\1>", "", path.read_text())
        page = re.sub(r"</?(p|h\d|li|td|th|div|dt|dd|br|ul|ol|table|tr)\b[^>]*>", "\n\n", page)
        for block in re.split(r"\n\s*\n", re.sub(r"<[^>]*>", "", page)):
            text = " ".join(html.unescape(block).split())
            if re.search("[가-힣]", text) and text not in seen:
                seen.add(text)
                yield text


def sentences():
    """The project's own everyday sentences."""
    lines = (pathlib.Path(__file__).parent.parent / "data/sentences.txt").read_text().splitlines()
    return [line for line in lines if line and not line.startswith("#")]
