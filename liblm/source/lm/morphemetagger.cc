/*
 * Replaces words by their morphological analysis, either in place throughout a lattice or into a
 * separate list. Run lets the analyser split the placeholders and has ReverseTag mend the result,
 * while GetMorpheme keeps them away from the analyser.
 */
#include "lm/morphemetagger.h"

namespace kavrin::lm {
namespace {

// The analyses of the placeholders. Only the first one that occurs is replaced.
constexpr struct {
  // The form with the tab behind it has to come first: the shorter one occurs in the same text and
  // would leave that tab over.
  std::u16string_view pattern;
  std::u16string_view replacement;
} kPlaceholders[] = {
    {u"</q\tnum/N\t>/q\t", u"<num>"},
    {u"</q\tnum/N\t>/q", u"<num>"},
    {u"</q\tjaso/N\t>/q\t", u"<jaso>"},
    {u"</q\tjaso/N\t>/q", u"<jaso>"},
};

}  // namespace

Result MorphemeTagger::Run(Context& context) {
  if (analyzer() == nullptr) return kSuccess;
  Result result = kSuccess;
  for (List<Node>& position : context.GetNodeData()) {
    for (Node& node : position) {
      for (WideString& word : node.task.words) {
        WideString analysis;
        result = analyzer()->Analysis(word, &analysis);
        if (result != kSuccess) continue;
        for (const auto& [pattern, replacement] : kPlaceholders) {
          // ReverseTag clears its output before it reads the source, so the two must be different
          // strings.
          WideString restored;
          if (!ReverseTag(pattern, replacement, analysis, restored)) continue;
          analysis = std::move(restored);
          break;
        }
        word = std::move(analysis);
      }
    }
  }
  return result;
}

Result MorphemeTagger::GetMorpheme(const MutableArray<WideString>& words, MutableArray<WideString>& out) const {
  if (analyzer() == nullptr) {
    out = words;
    return kSuccess;
  }
  Result result = kSuccess;
  for (const WideString& word : words) {
    WideString analysis;
    // A placeholder leaves result at what the word before it gave.
    const bool is_placeholder = word == u"<num>" || word == u"<jaso>";
    if (!is_placeholder) result = analyzer()->Analysis(word, &analysis);
    out.PushBack(is_placeholder || result != kSuccess ? word : analysis);
  }
  return result;
}

bool MorphemeTagger::ReverseTag(std::u16string_view pattern, std::u16string_view replacement,
                                std::u16string_view source, WideString& out) {
  out.Clear();
  bool replaced = false;
  // An empty pattern would be found at 0 again and again without shortening source.
  for (size_t at; !pattern.empty() && (at = source.find(pattern)) != source.npos;) {
    // Drops the unit before the match: in "x/N\t</q" the match is at 4 and "x/N" is kept.
    if (at != 0) out += source.substr(0, at - 1);
    out += replacement;
    source.remove_prefix(at + pattern.size());
    replaced = true;
  }
  out += source;
  return replaced;
}

}  // namespace kavrin::lm
