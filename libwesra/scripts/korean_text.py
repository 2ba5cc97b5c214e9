"""The Korean text of pages, for the scripts that count in it."""

import html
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
