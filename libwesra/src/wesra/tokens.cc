/*
 * Turns the ranked analyses of each word into lists of tagged tokens. One Reader serves the whole
 * sentence: Begin opens a list, Put fills the list opened last, and Expand can then duplicate
 * lists for other kinds of stem. The texts lie one behind the other in a buffer that all words of
 * the sentence share. What doesn't fit into a list or the buffer is left out without a report. The
 * result points to the words in Work, which must outlive it.
 */
#include "wesra/tokens.h"

#include <algorithm>
#include <cstring>

#include "wesra/lexicon.h"

namespace kavrin::wesra {
namespace {

constexpr int kMostRuns = 10;

class Reader {
 public:
  Reader(const Options& options, SentenceTokens* sentence) : options_(options), sentence_(*sentence) {}

  void ReadWord(const ZelmWord& word, WordTokens* out) {
    out_ = out;
    out->word = &word;
    out->count = 0;
    // Follows rank and not the order in which the analyses were added. When the lists run out,
    // those at the end of rank are lost.
    for (int i = 0; i < word.rankcount; ++i) ReadAnalysis(word.analyses[word.rank[i]]);
    // Comes last, because it inserts copies between the finished lists.
    if (options_.expand_parts != 0) Expand();
  }

 private:
  void Put(char tag, std::string_view text) {
    // The subtraction can't wrap around, since used grows only by texts that passed this test.
    if (list_->count == TokenList::kMost || sizeof(sentence_.texts) - sentence_.used < text.size()) return;
    char* place = sentence_.texts + sentence_.used;
    std::memcpy(place, text.data(), text.size());
    sentence_.used += text.size();
    list_->tokens[list_->count++] = {tag, {place, text.size()}};
  }
  void Put(char tag, std::u16string_view hangul) {
    // Lets the callers pass on the result of a suffix or ending lookup unasked: an empty one adds
    // no token.
    if (hangul.empty()) return;
    FixedString<30> text;
    Append(&text, hangul);
    // Append writes Johab, so the text is converted unless Johab is wanted. The other Put copies
    // its bytes as they are.
    if (options_.output_code != kJohabCode) JohabToKsc(&text);
    Put(tag, text.view());
  }
  void PutIfAny(char tag, std::string_view text) {
    if (!text.empty()) Put(tag, text);
  }

  bool Begin(const KWord& a) {
    if (out_->count == WordTokens::kMost) return false;
    list_ = &out_->lists[out_->count++];
    list_->count = 0;
    list_->code = a.dicinfo;
    list_->pattern = a.pattern;
    list_->score = a.score;
    return true;
  }

  void PutStem(const KWord& a) {
    // Relies on the order of the pattern constants, as does the comparison with kVerb in
    // ReadAnalysis.
    const bool verb = a.pattern >= kVerb && a.pattern <= kVerbAuxiliaryParticle;
    const bool mixed = a.subtag == '*' || (a.subtag == '$' && !verb);
    if (options_.divide_mixed == 0 || !mixed) {
      const bool adverb = a.subtag == 'B' && a.pattern >= kNounParticle && a.pattern <= kNounParticleCopula;
      Put(verb ? 'V' : adverb ? 'B' : 'N', a.stem.view());
      return;
    }
    // Runs of Hangul and of other characters.
    std::string_view rest = a.stem;
    // KBS방송 gives KBS with tag A and 방송 with tag N. The tenth run takes all that is left, whatever
    // its characters.
    for (int run = 1; !rest.empty(); ++run) {
      const bool wide = rest[0] < 0;
      size_t end = 0;
      while (end < rest.size() && ((rest[end] < 0) == wide || run == kMostRuns)) end += rest[end] < 0 ? 2 : 1;
      Put(wide ? 'N' : 'A', rest.substr(0, end));
      rest.remove_prefix(std::min(end, rest.size()));
    }
    // In a divided verb the last run gets t in place of N or A.
    if (verb && list_->count > 0) list_->tokens[list_->count - 1].tag = 't';
  }

  void ReadAnalysis(const KWord& a) {
    if (a.pattern == kModifier) {
      ReadModifier(a);
      return;
    }
    const bool known = a.pattern == kNoun || a.pattern == kNounParticle || a.pattern == kNounEnding ||
                       a.pattern == kNounEndingParticle || a.pattern == kNounParticleCopula || a.pattern == kVerb ||
                       a.pattern == kVerbParticle || a.pattern == kVerbAuxiliary ||
                       a.pattern == kVerbAuxiliaryParticle || a.pattern == kNounVerb || a.pattern == kSymbol;
    if (!known || !Begin(a)) return;
    if (a.pattern == kSymbol) {
      Put(a.tag, a.stem.view());
      return;
    }
    PutStem(a);
    Put('s', NounSuffix(a.nsfx));
    if (a.pattern == kNounParticle && a.subtag == 'O') Put('s', u"이");
    // With this pattern the particle comes before the suffix and endings; with the others it is
    // put last.
    if (a.pattern == kNounParticleCopula) PutIfAny('j', a.josa);
    if (a.pattern == kVerbAuxiliary || a.pattern == kVerbAuxiliaryParticle) Put('e', AuxiliaryEnding(a.xomi));
    PutIfAny(a.pattern == kNounVerb ? 'V' : 'W', a.xverb);
    if (a.pattern < kVerb) Put(a.vsfx == 1 ? 'c' : 't', VerbSuffix(a.vsfx));
    Put('f', PrefinalEnding(a.pomi));
    PutIfAny('e', a.eomi);
    if (a.pattern != kNounParticleCopula) PutIfAny('j', a.josa);
  }

  void ReadModifier(const KWord& a) {
    const char subtag[] = {a.subtag, '\0'};
    // strchr also finds the closing zero of its list, so an empty subtag has to be ruled out
    // separately.
    const bool known = std::strchr("BDL", a.subtag) != nullptr && a.subtag != '\0';
    // A subtag of B, D or L gives one list. Otherwise each letter of the dictionary code opens its
    // own, until Begin finds no more room.
    for (const char letter : known ? std::string_view(subtag) : CodeLetters(a.dicinfo)) {
      if (!Begin(a)) return;
      Put(letter == 'B' || letter == 'D' || letter == 'L' ? letter : 'N', a.stem.view());
      if (!known && letter == 'L') list_->score += 20;
    }
    if (out_->count > 0 && a.nsfx != 0) Put('s', NounSuffix(a.nsfx));
  }

  // ---- A list for every kind that the stem can be

  void Expand() {
    for (int i = 0; i < out_->count; ++i) {
      TokenList& list = out_->lists[i];
      const std::string_view letters = CodeLetters(list.code);
      // A list can be empty when its first token found no room in the buffer; tokens[0] would then
      // be left over from elsewhere.
      if (letters.empty() || list.count == 0) continue;
      const std::string_view rest = letters.substr(1);
      char& tag = list.tokens[0].tag;
      if (tag == 'N') {
        tag = std::strchr("MPU", letters[0]) != nullptr ? letters[0] : 'N';
        // i moves on with each copy, so the next copy goes behind it and the outer loop doesn't
        // expand copies again. The letters N, M and P give lists tagged N, P and M.
        for (const char kind : {'P', 'U', 'M'}) {
          if (rest.find(kind) != std::string_view::npos) i += InsertCopy(i, kind);
        }
      } else if (tag == 'V') {
        const auto kind_of = [](char c) { return c == 'J' ? 'J' : c == 'K' || c == 'W' ? 'W' : 'V'; };
        tag = kind_of(letters[0]);
        FixedString<3> seen;
        for (const char letter : rest) {
          const char kind = kind_of(letter);
          // Lower-case letters give no copy, and a kind found before among these letters gives no
          // second one: K and W both mean W and add one list.
          if (letter >= 'a' || seen.view().find(kind) != std::string_view::npos) continue;
          seen.Append({&kind, 1});
          i += InsertCopy(i, kind);
        }
      }
    }
  }

  // 1 when there was room for it.
  int InsertCopy(int at, char tag) {
    if (out_->count == WordTokens::kMost) return 0;
    // The range begins with the entry itself, which stays in place while its copy lands at at + 1.
    // Moving from the back keeps lists from being overwritten before they are moved.
    std::copy_backward(out_->lists + at, out_->lists + out_->count, out_->lists + out_->count + 1);
    ++out_->count;
    out_->lists[at + 1].tokens[0].tag = tag;
    return 1;
  }

  const Options& options_;
  SentenceTokens& sentence_;
  WordTokens* out_ = nullptr;
  TokenList* list_ = nullptr;
};

}  // namespace

void ReadTokens(const Work& work, SentenceTokens* tokens) {
  tokens->type = work.out.type;
  tokens->count = work.out.count;
  // Reset once for the sentence and not for each word, because the texts of earlier words stay in
  // the same buffer.
  tokens->used = 0;
  Reader reader(work.options, tokens);
  for (int i = 0; i < work.out.count; ++i) reader.ReadWord(work.out.words[i], &tokens->words[i]);
}

}  // namespace kavrin::wesra
