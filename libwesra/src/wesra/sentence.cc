/*
 * Takes a text through cutting, analysis, ranking and conversion, keeping the results in the Work
 * that is handed from step to step. Symbols, Latin words and Hanja get their one analysis while
 * the text is cut. Other words are looked up among the frequent ones or analysed in Johab, then
 * ranked by score or, behind a closing mark, as a particle or ending. A word still not analysed
 * may be tried again with its spoken ending written out. Steps over the whole sentence follow, and
 * conversion comes last, as the analyses are in Johab until then.
 */
#include "wesra/sentence.h"

#include "cconv/korean.h"
#include "wesra/ambiguity.h"
#include "wesra/compound.h"
#include "wesra/forms.h"
#include "wesra/frequentwords.h"
#include "wesra/lexicon.h"
#include "wesra/mixedword.h"
#include "wesra/numerals.h"
#include "wesra/scoring.h"
#include "wesra/stems.h"
#include "wesra/tail.h"
#include "wesra/tokenizer.h"

namespace kavrin::wesra {
namespace {

// Both limits are in bytes. The first is also the length to which AnalyseJohabWord cuts a word;
// the second holds for AnalyseWord alone, so a sentence may contain longer words.
constexpr size_t kLongestAsciiWord = 50;
constexpr size_t kLongestTestedWord = 40;

bool IsAsciiOnly(std::string_view text) {
  for (const char c : text) {
    if (c < 0) return false;
  }
  return true;
}

bool IsHanjaOnly(std::string_view text) {
  for (size_t at = 0; at < text.size(); at += 2) {
    if (!IsKscHanja(text.substr(at))) return false;
  }
  return true;
}

// Symbols, Latin words and Hanja need no analysis.
void AnalyseSpecialWord(std::string_view text, ZelmWord* word, Work* work) {
  word->Clear();
  KWord* analysis = word->Add();
  const auto lead = static_cast<uint8_t>(text[0]);
  analysis->pattern = kSymbol;
  if (text.size() == 1 && IsSentenceMark(text[0])) {
    analysis->tag = 'q';
  } else if (IsKscSymbol(text)) {
    // Lead bytes 0xAA and 0xAB are the kana rows of KS C 5601.
    analysis->tag = lead == 0xAA || lead == 0xAB ? 'u' : 'Q';
  } else {
    analysis->pattern = kNoun;
    analysis->tag = 'N';
    if (lead < 0x80) analysis->subtag = '@';
  }
  analysis->dicinfo = kKnownWithoutCode;
  analysis->stem.Assign(text);
  // Stems tagged 'Q' stay in KS C 5601. ConvertOutput leaves out the same tag, and the two tests
  // must agree, or a symbol would be converted one way only.
  if (analysis->tag != 'Q' && work->options.input_code == kKscCode) KscToJohab(&analysis->stem);
  word->status = kAnalysed;
  // Ranked here because AnalyseSentence passes over words that are already kAnalysed and never
  // scores them.
  word->Rank(0);
}

void CutIntoWords(std::string_view text, Work* work) {
  ZelmOut& out = work->out;
  Options& options = work->options;
  out.count = 0;
  out.type = 'T';
  if (!out.sentence.Assign(text) && text.size() > kMaxSentence) options.Fail(kSentenceTooLong, out.sentence);
  Tokenizer tokenizer(out.sentence, &options);
  for (std::string_view token = tokenizer.Next(); !token.empty(); token = tokenizer.Next()) {
    ZelmWord& word = out.words[out.count++];
    word.Clear();
    word.text.Assign(token);
    if (IsAsciiOnly(token) || (options.input_code == kKscCode && (IsKscSymbol(token) || IsHanjaOnly(token)))) {
      AnalyseSpecialWord(word.text, &word, work);
    }
    // Fails as soon as the last record is taken, even if the text ends there. A sentence in bounds
    // therefore leaves that record free for the retry in AnalyseSentence. The type stays 'T' on
    // this way out.
    if (out.count == kMaxWords) {
      options.Fail(kTooManyWords, out.sentence);
      return;
    }
  }
  // Only a mark that is a word by itself sets the type: "ab ?" ends in the one-byte word "?" and
  // gives 'Q'.
  if (out.count == 0 || out.words[out.count - 1].text.size() != 1) return;
  switch (out.words[out.count - 1].text.view()[0]) {
    case '.':
      out.type = 'D';
      break;
    case '?':
      out.type = 'Q';
      break;
    case '!':
      out.type = 'I';
      break;
  }
}

bool IsClosingMark(const ZelmWord& word) {
  if (word.count == 0 || word.analyses[0].tag != 'q' || word.analyses[0].stem.size() != 1) return false;
  return std::string_view("\")'>]").find(word.analyses[0].stem.view()[0]) != std::string_view::npos;
}

// Behind a closing quote a word is a particle or an ending if it can be one.
bool RankParticleAlone(ZelmWord* word) {
  const auto fits = [](const KWord& a) { return a.tag == 'j' || a.tag == 'e'; };
  for (int i = 0; i < word->count; ++i) {
    KWord& analysis = word->analyses[i];
    if (fits(analysis)) {
      // The first fitting analysis becomes the whole ranking. The caller must not score the word
      // afterwards when the answer is true.
      word->rankcount = 0;
      return word->Rank(i);
    }
    // A noun reading met before a fitting one loses its confirmation. If nothing fits, this still
    // counts, as the caller then scores the word.
    if (analysis.tag == 'N' && (Equals(analysis.stem, u"인") || Equals(analysis.stem, u"일"))) analysis.dicinfo = 0;
  }
  return false;
}

// Spoken forms of endings in their written form. False for other words.
bool WriteSpokenEnding(FixedString<kMaxWord>* text) {
  struct Change {
    std::u16string_view spoken;
    std::u16string_view written;
  };
  constexpr Change kChanges[] = {
      {u"구요", u"고요"}, {u"시요", u"시오"}, {u"라구", u"라고"}, {u"다구", u"다고"}, {u"읍니다", u"습니다"}};
  // Six bytes are three syllables of two bytes each, so the endings of two syllables always have
  // something in front of them.
  if (text->size() < 6 || !IsAllWide(*text)) return false;
  for (const Change& change : kChanges) {
    if (!EndsWith(*text, change.spoken)) continue;
    // Johab takes two bytes for each unit of the table: 그랬구요 has 8 bytes, is cut to 4 and gets 고요.
    text->Truncate(text->size() - 2 * change.spoken.size());
    return Append(text, change.written);
  }
  return false;
}

// Puts the ranked analyses of `other` behind at most two of the word's own.
void Merge(const ZelmWord& other, ZelmWord* word) {
  int kept = 0;
  if (word->status == kAnalysed) {
    kept = word->rankcount < 2 ? word->rankcount : 2;
    // Copied before anything is written, as the ranks may point at the slots to be filled. With
    // ranks 3 and 0, writing slot 0 first would destroy the analysis meant for slot 1.
    const KWord own[2] = {word->analyses[word->rank[0]], word->analyses[word->rank[1]]};
    for (int i = 0; i < kept; ++i) word->analyses[i] = own[i];
  }
  word->count = kept;
  word->rankcount = 0;
  for (int i = 0; i < kept; ++i) word->Rank(i);
  for (int i = 0; i < other.rankcount; ++i) {
    KWord* added = word->Add();
    if (added == nullptr) break;
    *added = other.analyses[other.rank[i]];
    word->Rank(word->count - 1);
  }
  word->status = kAnalysed;
}

template <size_t kRoom>
void WriteAsUtf8(FixedString<kRoom>* ksc) {
  // A two-byte character takes up to three bytes in UTF-8. The result goes back into the same
  // string, so its room must allow for growth by half: 44 bytes become 66.
  char text[3 * kRoom + 3] = {};
  utility::korean::KSC2UTF(ksc->c_str(), text);
  ksc->AssignBytes(text);
}

void ConvertOutput(Work* work) {
  const Options& options = work->options;
  if (options.output_code == kJohabCode) return;
  const bool utf8 = options.output_code == kUtf8Code && options.code_variant == 1;
  for (int i = 0; i < work->out.count; ++i) {
    ZelmWord& word = work->out.words[i];
    const auto lead = static_cast<uint8_t>(word.text.empty() ? 0 : word.text.view()[0]);
    // Lead bytes from 0xC9 up lie behind the Hangul rows, and those from 0xA1 to 0xAF in front of
    // them.
    const bool as_written =
        options.symbols == 3 && options.input_code == kKscCode && (lead >= 0xC9 || (lead >= 0xA1 && lead < 0xB0));
    for (int k = 0; k < word.count; ++k) {
      KWord& analysis = word.analyses[k];
      if (analysis.tag != 'Q') JohabToKsc(&analysis.stem);
      // Hanja come out as they were written, not as they are read.
      if (as_written) analysis.stem.Assign(word.text.view().substr(0, analysis.stem.size()));
      JohabToKsc(&analysis.josa);
      JohabToKsc(&analysis.eomi);
      JohabToKsc(&analysis.xverb);
      // The UTF-8 step must stay behind the copy from the word's text, which counts on a stem of
      // two bytes a character to cut the text at the right place.
      if (!utf8) continue;
      WriteAsUtf8(&analysis.stem);
      WriteAsUtf8(&analysis.josa);
      WriteAsUtf8(&analysis.eomi);
      WriteAsUtf8(&analysis.xverb);
    }
  }
}

}  // namespace

WordStatus AnalyseHangul(std::string_view text, ZelmWord* word, Work* work) {
  // The word counts as failed until a step says otherwise; RepairWord is the last resort and runs
  // only if none did.
  word->status = kFailedWord;
  const WholeWord whole = IsolateTail(text, word, work);
  ConfirmStems(word);
  if (whole != WholeWord::kNeither) {
    word->status = kAnalysed;
    // In a full record the last analysis gives way to the reading as a bare particle or ending,
    // but only if the lexicon has not confirmed it. The error is set in both cases.
    if (word->count == kMaxAnalyses) {
      work->options.Fail(kTooManyAnalyses, text);
      if (word->analyses[kMaxAnalyses - 1].dicinfo == 0) --word->count;
    }
    if (KWord* added = word->Add()) {
      added->pattern = kSymbol;
      added->tag = whole == WholeWord::kParticle ? 'j' : 'e';
      added->dicinfo = kKnownWithoutCode;
      added->stem.Assign(text);
    }
  }
  AddPreanalysed(text, word);
  if (word->status != kAnalysed) word->status = RepairWord(text, word, work);
  return word->status;
}

WordStatus AnalyseJohabWord(std::string_view text, ZelmWord* word, Work* work) {
  const Syllable last = Last(text);
  // A word of 60 bytes that ends in a full stop keeps at most its first 50, cut between
  // characters, and gets "..." behind them.
  if (text.size() > kLongestAsciiWord && last == '.') {
    KWord* analysis = word->Add();
    analysis->pattern = kNoun;
    analysis->tag = 'N';
    analysis->subtag = '$';
    analysis->stem.Assign(WholeCharacters(text, kLongestAsciiWord));
    analysis->stem.Append("...");
    work->options.Fail(kWordCut, text);
    return word->status = kFailedWord;
  }
  if (IsAllWide(text)) return AnalyseHangul(text, word, work);
  if (IsWide(last)) {
    AnalyseMixedWord(text, word, work);
  } else {
    AnalyseAsciiWord(text, word, work);
  }
  // The status says failed even if analyses were added; they stay in the record for ScoreWord.
  return word->status = kFailedWord;
}

void AnalyseWord(std::string_view ksc_word, ZelmWord* word, Work* work) {
  word->Clear();
  word->text.Assign(ksc_word);
  // A word of 19 syllables, 38 bytes, is analysed; one of 20 is left with its text alone and sets
  // no error.
  if (ksc_word.size() >= kLongestTestedWord || word->text.empty()) return;
  FixedString<kMaxWord> text(ksc_word);
  if (work->options.input_code == kKscCode) KscToJohab(&text);
  AnalyseJohabWord(text, word, work);
  ScoreWord(word, work);
}

void AnalyseSentence(std::string_view text, Work* work) {
  Options& options = work->options;
  ZelmOut& out = work->out;
  options.error = kNoError;
  FixedString<kMaxSentence> joined;
  // A text that is too long skips this step and reaches CutIntoWords whole, which reports it.
  if (options.convert_numerals != 0 && options.input_code == kKscCode && text.size() <= kMaxSentence) {
    JoinNumerals(text, &joined);
    text = joined;
  }
  CutIntoWords(text, work);
  for (int i = 0; i < out.count; ++i) {
    ZelmWord& word = out.words[i];
    if (word.status == kAnalysed) continue;
    if (options.use_frequent_words != 0 && FindFrequentWord(work->frequent_words, &word, options)) {
      // The answer does not matter here: a frequent word keeps the ranking it has if no particle
      // or ending is found.
      if (i > 0 && IsClosingMark(out.words[i - 1])) RankParticleAlone(&word);
      continue;
    }
    FixedString<kMaxWord> johab = word.text;
    if (options.input_code == kKscCode) KscToJohab(&johab);
    AnalyseJohabWord(johab, &word, work);
    // Scoring is left out only when the particle or ending has already been made the sole ranked
    // analysis.
    if (i == 0 || !IsClosingMark(out.words[i - 1]) || !RankParticleAlone(&word)) ScoreWord(&word, work);

    // The last record is free while the sentence is in bounds.
    ZelmWord& retry = out.words[kMaxWords - 1];
    if (options.code_variant == 2 || out.count == kMaxWords || word.status == kAnalysed) continue;
    if (!WriteSpokenEnding(&johab)) continue;
    retry.Clear();
    retry.text = johab;
    if (options.input_code == kKscCode) JohabToKsc(&retry.text);
    AnalyseJohabWord(johab, &retry, work);
    ScoreWord(&retry, work);
    if (retry.status == kAnalysed) Merge(retry, &word);
  }
  switch (options.variant_form) {
    case kWrittenParticles:
      RebuildParticles(work);
      break;
    case kNormalForms:
      NormaliseForms(work);
      break;
    case kWrittenEndings:
      RebuildEndings(work);
      break;
  }
  if (options.resolve_ambiguity != 0) ResolveAmbiguity(work);
  AdjustCompounds(work);
  ConvertOutput(work);
}

}  // namespace kavrin::wesra
