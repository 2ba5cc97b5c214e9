/*
 * Finds the keywords of a sentence. FindKeywords tells UTF-8 from the other codes; UTF-8 is
 * converted to KS C 5601 first, and its results are converted back afterwards. In between, a
 * Finder takes the index terms of the sentence one by one: Accept checks a term against the
 * options and stop words, Put stores it with its place in the word unless it is there already, and
 * AddParts adds the pieces of compounds and mixed words. The keywords of one word lie next to each
 * other in the output, which Put counts on.
 */
#include "wesra/keywords.h"

#include <algorithm>
#include <cstring>

#include "cconv/korean.h"
#include "wesra/decomposition.h"
#include "wesra/indexterms.h"
#include "wesra/lexicon.h"
#include "wesra/numerals.h"
#include "wesra/tokenizer.h"

namespace kavrin::wesra {
namespace {

constexpr size_t kLongestUtf8 = 1023;

bool IsOneOf(char c, std::string_view set) { return set.find(c) != std::string_view::npos; }

// Whether the text has characters beyond ASCII and all of them are UTF-8.
bool IsUtf8(std::string_view text) {
  // Stays false for plain ASCII, which needs no conversion.
  bool found = false;
  for (size_t at = 0; at < text.size(); ++at) {
    const auto lead = static_cast<uint8_t>(text[at]);
    if (lead < 0x80) continue;
    // Bytes that can't begin a character, such as 0xC0, 0xF5 or a lone continuation byte, give 0
    // and end the test.
    const int more = lead >= 0xC2 && lead < 0xE0   ? 1
                     : lead >= 0xE0 && lead < 0xF0 ? 2
                     : lead >= 0xF0 && lead < 0xF5 ? 3
                                                   : 0;
    if (more == 0) return false;
    for (int i = 0; i < more; ++i) {
      if (++at == text.size() || (text[at] & 0xC0) != 0x80) return false;
    }
    found = true;
  }
  return found;
}

// The first character beyond ASCII is a Hangul syllable (U+AC00 to U+D7A3), or there is none.
bool IsKoreanUtf8(std::string_view text) {
  const auto* found = std::find_if(text.begin(), text.end(), [](char c) { return c < 0; });
  if (found == text.end()) return true;
  if (text.end() - found < 3) return false;
  const std::string_view character(found, 3);
  // UTF-8 sorts by bytes just as by code points, so two comparisons cover the whole range.
  return character >= "\xEA\xB0\x80" && character <= "\xED\x9E\xA3";
}

// Where a text has another one, between characters of two bytes.
size_t FindWhole(std::string_view text, std::string_view part) {
  // The second byte of one character and the first of the next can look like a character of their
  // own; such hits are skipped.
  size_t at = text.find(part);
  while (at != std::string_view::npos && WholeCharacters(text, at).size() != at) at = text.find(part, at + 1);
  return at;
}

// The text lies in the object itself, so a temporary one must be read within the same expression.
struct Utf8 {
  explicit Utf8(std::string_view ksc) { utility::korean::KSC2UTF(FixedString<81>(ksc).c_str(), text); }
  char text[3 * 81 + 3] = {};
};

class Finder {
 public:
  Finder(std::span<Keyword> out, Work* work) : out_(out.first(std::min(out.size(), kMaxKeywords))), work_(*work) {}

  size_t Run(std::string_view ksc) {
    IndexTerm terms[kMaxIndexTerms];
    // Equal texts of different types come through separately unless remove_repeated_kinds is set.
    const size_t count = CollectIndexTerms(ksc, options_.remove_repeated_kinds == 0, terms, &work_);
    for (size_t i = 0; i < count && count_ < out_.size(); ++i) Add(&terms[i]);
    return count_;
  }

 private:
  void Add(IndexTerm* term) {
    // Put copies this into each keyword made from the term, its parts included.
    analysis_ = term->analysis;
    const bool whole_words = options_.query == kWholeWords;
    if (!whole_words && !Accept(term)) return;
    const bool written_verbs = options_.all_stems == kWrittenVerbs;
    // The written form of a verb may be the whole word; another term of this word with the same
    // length would repeat it.
    if (written_verbs && written_word_ == term->word && written_size_ == term->text.size()) return;
    // With the value 2 a noun of one syllable is taken only if the word has given no keyword yet
    // or its last one was a predicate.
    if (term->type == '1' && options_.one_syllable_nouns == 2 && count_ > 0 && out_[count_ - 1].word == term->word &&
        !IsOneOf(out_[count_ - 1].type, "Vv")) {
      return;
    }
    // The plural goes in front of the noun itself, which follows below: 학생들, then 학생.
    if (term->type == 'N' && options_.output_mode == 3 && work_.out.words[term->word].best()->nsfx == 1) {
      FixedString<kMaxWord> plural(term->text);
      plural.Append("\xB5\xE9");  // 들
      Put({term->word, 'N', plural.view()});
    }
    const bool is_verb = term->type == 'V' || term->type == 'v';
    if (is_verb && written_verbs) {
      const FixedString<kMaxWord> written = WrittenVerb(*term);
      if (Put({term->word, term->type, written.view()})) {
        written_word_ = term->word;
        written_size_ = written.size();
      }
      return;
    }
    Keyword keyword{term->word, term->type, term->text.view()};
    FixedString<kMaxSentence> number;
    // Only the text of the keyword becomes a figure; term->text keeps the written numeral, by
    // which Put finds the place.
    if (options_.convert_numerals != 0 && term->text.size() > 2 && FindNumeral(term->text) == Numeral::kWhole &&
        ConvertNumeral(term->text, &number)) {
      keyword.text.Assign(number);
    }
    if (is_verb) keyword.text.Append(options_.verb_ending);
    // The place of the type in this string chooses the mark. For other types find gives npos,
    // which is beyond the size of modifier_marks, so nothing is added.
    if (const size_t mark = std::string_view("adiW").find(term->type); mark < options_.modifier_marks.size()) {
      keyword.text.Append(options_.modifier_marks.view().substr(mark, 1));
    }
    // The term is passed along as written, since the ending and marks added above don't stand in
    // the word. A keyword that is refused gets no parts.
    if (!Put(keyword, term->text) || options_.compound_parts == 0) return;
    if (IsOneOf(term->type, "C2K3L") || (IsOneOf(term->type, "@*%#$") && !written_verbs) ||
        (term->type == 'N' && options_.compound_parts == 3 && term->text.size() > 6)) {
      AddParts(*term);
    }
  }

  // Whether the options ask for such terms; a stop word may get another type.
  bool Accept(IndexTerm* term) const {
    if (options_.use_stop_words != 0) {
      // Marks 0 and _ drop the term; 1 and * let it through as S whatever the options below say.
      // Other marks change nothing.
      if (const auto mark = work_.stop_words.Find(term->text)) {
        if (*mark == "0" || *mark == "_") return false;
        if (*mark == "1" || *mark == "*") {
          term->type = 'S';
          return true;
        }
      }
    }
    const std::string_view text = term->text;
    switch (term->type) {
      case '#':
        // Without that option only long codes pass: at least ten bytes, with something else than
        // digits, dots and commas.
        return options_.add_alphanumerics == 2 ||
               (text.size() > 9 && text.find_first_not_of("0123456789.,") != std::string_view::npos);
      case '%':
      case '@':
        return options_.add_alphanumerics != 0;
      case '*':
      case 'A':
      case 'C':
      case 'K':
      case 'N':
        return true;
      case '1':
        return options_.one_syllable_nouns != 0 && !IsPunctuation(text[0]);
      case '2':
        return options_.guess_nouns != 0 || options_.guess_more_nouns != 0;
      case '3':
        return options_.guess_more_nouns != 0;
      case 'I':
        return options_.add_word_itself != 0;
      case 'L':
        return options_.long_nouns != 0;
      case 'V':
      case 'v':
        // all_stems works as a level: predicates from 1, adverbs and unknown words from 2,
        // determiners from 3, interjections from 4.
        return options_.all_stems != 0;
      case 'W':
      case 'a':
        return options_.all_stems > 1;
      case 'd':
        return options_.all_stems > 2;
      case 'i':
        return options_.all_stems > 3;
      case '`': {
        const auto lead = static_cast<uint8_t>(text[0]);
        // In KS C 5601 the rows 0xAA and 0xAB are kana, and 0xCA to 0xFD are Hanja. Unless
        // `symbols` is 1, only these pass, and as K they may be taken apart, too.
        const bool kana_or_hanja = lead == 0xAA || lead == 0xAB || (lead >= 0xCA && lead <= 0xFD);
        if (options_.symbols == 1) return lead >= 0x80;
        if (options_.symbols == 0 || !kana_or_hanja) return false;
        term->type = 'K';
        return true;
      }
      default:
        return false;
    }
  }

  FixedString<kMaxWord> Written(int word) const {
    FixedString<kMaxWord> text = work_.out.words[word].text;
    // The words keep the code of the input, while the terms are KS C 5601.
    if (options_.input_code == kJohabCode) JohabToKsc(&text);
    return text;
  }

  // The word of a verb without the particle behind it.
  FixedString<kMaxWord> WrittenVerb(const IndexTerm& term) const {
    FixedString<kMaxWord> word = Written(term.word);
    const KWord& a = *term.analysis;
    size_t particle = a.josa.size();
    // The normal form may have a syllable more: 로 is 으로.
    const bool longer = a.josatype == 2 || a.josatype == 3 || a.josatype == 4 || a.josatype == 7;
    // These are the types to which NormaliseParticle adds a syllable in front, so two bytes of the
    // particle aren't in the word.
    if (longer && options_.variant_form == kNormalForms && particle > 2) particle -= 2;
    if (term.type == 'v' && particle < word.size()) word.Truncate(word.size() - particle);
    return word;
  }

  bool Put(const Keyword& keyword) { return Put(keyword, keyword.text); }
  // False for a keyword that the word has already; parts may be there twice if the options allow it. `written` is what
  // the word may have of it.
  bool Put(const Keyword& keyword, std::string_view written) {
    if (count_ == out_.size() || keyword.text.empty()) return false;
    const bool may_repeat = options_.remove_repeated == 0 && IsOneOf(keyword.type, "PQ");
    // Walks back from the newest keyword and stops at the first one of another word.
    for (size_t i = count_; !may_repeat && i-- > 0 && out_[i].word == keyword.word;) {
      if (out_[i].text.view() == keyword.text.view()) return false;
    }
    Keyword& added = out_[count_++] = keyword;
    added.analysis = analysis_;
    // When the text isn't found in the word, begin and size stay as they came with the keyword.
    const size_t begin = FindWhole(Written(keyword.word), written);
    if (begin != std::string_view::npos) {
      added.begin = static_cast<int>(begin);
      added.size = static_cast<int>(written.size());
    }
    return true;
  }

  void AddParts(const IndexTerm& term) {
    const std::string_view text = term.text;
    const bool mixed = IsOneOf(term.type, "@*%#$");
    Decomposition parts;
    DecomposeTerm(text, options_.use_stop_words != 0 ? &work_.stop_words : nullptr, &parts);
    // A first part as long as the term means that nothing was taken apart.
    if (parts.lengths[0] == text.size()) return;
    if (options_.remove_compound != 0 || (mixed && (IsPunctuation(text.front()) || IsPunctuation(text.back())))) {
      // Takes back the compound itself, which is the last keyword because Add comes here only
      // after a successful Put.
      --count_;
    }
    size_t at = 0;
    // One keyword with all the parts takes the place of the single ones: with a hyphen, 정보 and 검색
    // give 정보-검색.
    if (options_.compound_delimiter != 0) {
      const char delimiter = static_cast<char>(options_.compound_delimiter);
      Keyword joined{term.word, mixed ? 'D' : 'P', {}};
      for (int i = 0; i < parts.count; at += parts.lengths[i++]) {
        if (i > 0) joined.text.Append({&delimiter, 1});
        joined.text.Append(text.substr(at, parts.lengths[i]));
      }
      Put(joined, text);
      return;
    }
    std::string_view before;
    for (int i = 0; i < parts.count; ++i) {
      const std::string_view part = text.substr(at, parts.lengths[i]);
      at += part.size();
      if (parts.types[i] == 'S' || (part.size() == 1 && IsPunctuation(part[0]))) {
        // A stop word or a mark breaks the chain, so that no pair is made across it.
        before = {};
        continue;
      }
      Put({term.word, 'P', part});
      // Two parts of one syllable each are too short for a pair; together they need three
      // syllables. In mixed words only a single wide character in front prevents it.
      const bool joins = mixed ? before.size() != 2 || before[0] >= 0 : before.size() + part.size() >= 6;
      if (options_.more_compound_parts != 0 && !before.empty() && joins) {
        // `before` is the part directly in front, so the pair is one piece of the text.
        Put({term.word, 'Q', text.substr(before.data() - text.data(), before.size() + part.size())});
      }
      before = part;
    }
    if (options_.compound_parts == 2 && !mixed) AddNounsOfParts(term, parts);
    // 대학교 is a 대학, too.
    if (before == "\xB4\xEB\xC7\xD0\xB1\xB3") Put({term.word, 'p', before.substr(0, 4)});
  }

  // 민주주의 of 민주, 주의, 국가: nouns that several parts make.
  void AddNounsOfParts(const IndexTerm& term, const Decomposition& parts) {
    size_t begin = 0;
    for (int first = 0; first < parts.count; begin += parts.lengths[first++]) {
      size_t size = parts.lengths[first];
      // Tries each run of two or more neighbouring parts. For 민주, 주의, 국가 these are 민주주의 and 주의국가;
      // the run of all three is the term itself, which the size test leaves out.
      for (int last = first + 1; last < parts.count; ++last) {
        size += parts.lengths[last];
        const std::string_view noun = term.text.view().substr(begin, size);
        FixedString<kMaxWord> johab(noun);
        KscToJohab(&johab);
        if (size < term.text.size() && NounCode(johab) != 0) Put({term.word, 'P', noun});
      }
    }
  }

  std::span<Keyword> out_;
  Work& work_;
  // Initialised from work_, which must therefore be declared before it.
  const Options& options_ = work_.options;
  size_t count_ = 0;
  const KWord* analysis_ = nullptr;  // of the term that is added
  // The last verb that was given as written.
  int written_word_ = -1;
  size_t written_size_ = 0;
};

size_t FindUtf8Keywords(std::string_view text, std::span<Keyword> out, Work* work) {
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  std::string_view first = text.substr(0, text.find_first_of(" \t\r\n"));
  // A first word whose first character beyond ASCII isn't a Hangul syllable is given as it is, as
  // the only keyword. No analysis takes place then, and work->out isn't filled.
  if (!IsKoreanUtf8(first)) {
    while (!first.empty() && IsPunctuation(first.back())) first.remove_suffix(1);
    if (first.empty()) return 0;
    out[0] = {0, 'S', {}};
    out[0].text.AssignBytes(first.substr(0, kMaxWord));
    out[0].size = static_cast<int>(out[0].text.size());
    return 1;
  }
  // The cut may go through a character; the loop below takes bytes off the end until the text is
  // whole again.
  text = text.substr(0, kLongestUtf8);
  while (!text.empty() && !IsUtf8(text) && text.back() < 0) text.remove_suffix(1);
  char utf8[kLongestUtf8 + 1] = {};
  std::copy(text.begin(), text.end(), utf8);
  char ksc[2 * kLongestUtf8 + 4] = {};
  utility::korean::UTF2KSC(utf8, ksc);
  const size_t count = Finder(out, work).Run(ksc);
  for (size_t i = 0; i < count; ++i) {
    Keyword& keyword = out[i];
    const std::string_view word = work->out.words[keyword.word].text;
    const std::string_view before = word.substr(0, keyword.begin);
    // The size is converted before `begin`, because this line still needs `begin` in KS C bytes.
    // Two syllables are 4 bytes there and 6 in UTF-8.
    keyword.size = static_cast<int>(std::strlen(Utf8(word.substr(keyword.begin, keyword.size)).text));
    keyword.begin = static_cast<int>(std::strlen(Utf8(before).text));
    keyword.text.AssignBytes(Utf8(keyword.text).text);
  }
  return count;
}

}  // namespace

size_t FindKeywords(std::string_view sentence, std::span<Keyword> out, Work* work) {
  if (out.empty()) return 0;
  if (work->options.input_code != kUtf8Code && !IsUtf8(sentence)) return Finder(out, work).Run(sentence);
  // For this sentence alone.
  const uint8_t input_code = work->options.input_code;
  // The converted text is KS C 5601, and both the analysis and the Finder go by this option. It is
  // put back below.
  work->options.input_code = kKscCode;
  const size_t count = FindUtf8Keywords(sentence, out, work);
  work->options.input_code = input_code;
  return count;
}

size_t FindKeywordPlaces(std::string_view text, std::span<std::string_view> out, Work* work) {
  Keyword keywords[kMaxKeywords];
  const size_t count = FindKeywords(text, std::span(keywords).first(std::min(out.size(), kMaxKeywords)), work);
  // The same test as in FindKeywords, whose keywords come back in the code of the text; the option
  // has its own value again by now.
  const bool utf8 = work->options.input_code == kUtf8Code || IsUtf8(text);
  for (size_t i = 0; i < count; ++i) {
    const std::string_view keyword = keywords[i].text;
    // UTF-8 needs no check for whole characters, as a lead byte can't be taken for a continuation
    // byte.
    const size_t at = utf8 ? text.find(keyword) : FindWhole(text, keyword);
    // Gives the first occurrence in the whole text. A keyword that doesn't stand there literally,
    // such as one with an added ending, gives the beginning of the text in its length.
    out[i] = text.substr(at == std::string_view::npos ? 0 : at, keyword.size());
  }
  return count;
}

}  // namespace kavrin::wesra
