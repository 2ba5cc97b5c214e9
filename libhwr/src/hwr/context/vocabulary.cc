#include "hwr/context/vocabulary.h"

#include "lm/locale.h"
#include "lm/resource.h"

namespace kavrin::hwr {

void SecondVocabulary::Attach(const Context& context) {
  words_ = {};
  const lm::LanguageRange::Language primary = lm::PrimaryLanguage(context.languages);
  for (const auto& [language, range] : context.languages) {
    lm::Resource::DataType block;
    // That of Japanese is for kana.
    if (language != primary && language != lm::LanguageRange::kJapanese &&
        context.resource->Get(language, language, lm::Resource::kKavrin, lm::Resource::kRecognitionVocab,
                              lm::Resource::kMinimumPerfectHash, block) == kSuccess &&
        words_.Attach(block.data, block.size)) {
      return;
    }
  }
}

bool SecondVocabulary::Has(std::u16string_view word) const {
  constexpr size_t kLongest = 50;
  if (!attached() || word.empty() || word.size() > kLongest) return false;
  // Pieces of words have values below 0.
  if (words_.Find(word) >= 0) return true;
  // Only a capital at the beginning leads on. Most words have none, and lower-casing takes memory.
  if (word[0] < 0x80 && (word[0] < u'A' || word[0] > u'Z')) return false;
  const WideString small = lm::Locale::StrLwr(WideString(word), lm::LanguageRange::kEnglish);
  if (small.size() != word.size() || small[0] == word[0]) return false;
  const auto is_small = [&](size_t i) { return small[i] == word[i]; };
  const bool second = word.size() > 1 && is_small(1);
  for (size_t i = 2; i < word.size(); ++i) {
    if (is_small(i) != second) return false;
  }
  return words_.Find(small) >= 0;
}

}  // namespace kavrin::hwr
