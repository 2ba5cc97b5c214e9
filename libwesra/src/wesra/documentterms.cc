/*
 * Turns running text into weighted terms and scores sentences by the terms they hold. Text is cut
 * into sentences, each is analysed for keywords, and each keyword gets a weight from its kind,
 * length, place and particle. The lists of all sentences are then merged, cut to the wanted size
 * and scaled so that the heaviest term has 1000. A query is one sentence whose weights become
 * percentages instead. The analysis in `work_` belongs to the latest sentence, so whatever needs
 * it must run before the next sentence is analysed.
 */
#include "wesra/documentterms.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "porting/files.h"

namespace kavrin::wesra {
namespace {

constexpr uint32_t kMaxTerms = 4999;
constexpr int kMaxWeight = 1000;
constexpr size_t kLongestSentence = 2038;
constexpr int kMostBlanks = 95;
constexpr int kMostLineBreaks = 9;
// Spaced positions of sentence n start at n * 100, counting from 1, so a division by 100 gives the
// sentence back.
constexpr int kSentenceStep = 100;

bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }
bool IsLineBreak(char c) { return c == '\r' || c == '\n'; }
bool IsOneOf(char c, std::string_view set) { return set.find(c) != std::string_view::npos; }

bool IsListed(std::string_view johab, std::initializer_list<std::u16string_view> words) {
  return std::any_of(words.begin(), words.end(), [johab](auto word) { return Equals(johab, word); });
}
// For text in KS C 5601; the word lists are compared in Johab, so it is converted first.
bool IsOneOfKsc(std::string_view ksc, std::initializer_list<std::u16string_view> words) {
  FixedString<kMaxWord> johab(ksc);
  KscToJohab(&johab);
  return IsListed(johab, words);
}

// Length is in bytes, two for a Hangul syllable: two syllables get 0.8, three to five get 1.2,
// more than seven 0.7.
double LengthWeight(int length) {
  if (length > 15) return 0.7;
  if (length >= 12) return 1.0;
  if (length >= 5) return 1.2;
  return length >= 3 ? 0.8 : 0.4;
}

double ParticleWeight(std::string_view josa) {
  // Two bytes are one syllable, so each longer particle gets 0.4 before the lists are looked at.
  if (josa.size() > 2) return 0.4;
  if (IsListed(josa, {u"은", u"는"})) return 1.0;
  if (IsListed(josa, {u"이", u"가", u"을", u"를", u"의"})) return 0.8;
  return Equals(josa, u"에") ? 0.7 : 0.5;
}
// By what stands behind the stem.
double TailWeight(const KWord& best) {
  // An ending decides before any particle does. Stems with endings keep a tenth or a fifth of
  // their weight, bare ones 0.8.
  if (!best.eomi.empty()) return best.vsfx < 2 ? 0.1 : 0.2;
  return best.josa.empty() ? 0.8 : ParticleWeight(best.josa);
}

// Rounds to the nearest whole number and stops at 1000: 50 with a factor of 2.8 becomes 140.
int Scale(int weight, double factor) {
  return static_cast<int>(std::min<long>(std::lround(weight * factor), kMaxWeight));
}

// Puts equal terms together.
void Merge(DocumentTerms* terms) {
  // The stable sort keeps equal terms in the order they were found, so the first one lends its
  // type to the merged term.
  std::stable_sort(terms->begin(), terms->end(),
                   [](const DocumentTerm& a, const DocumentTerm& b) { return a.text.view() < b.text.view(); });
  // The last term kept. The list is compacted in place, and `last` never runs ahead of the term
  // being read.
  DocumentTerm* last = nullptr;
  for (DocumentTerm& term : *terms) {
    if (last != nullptr && last->text.view() == term.text.view()) {
      last->weight += term.weight;
      last->frequency += term.frequency;
      // Positions that find no room are dropped, though frequency and weight still count them.
      for (int i = 0; i < term.position_count; ++i) last->AddPosition(term.positions[i]);
      continue;
    }
    last = last == nullptr ? terms->begin() : last + 1;
    if (last != &term) *last = term;
  }
  if (last != nullptr) terms->Erase(last + 1, terms->end());
}

void Sort(TermExtractor::Order order, DocumentTerms* terms) {
  std::stable_sort(terms->begin(), terms->end(), [order](const DocumentTerm& a, const DocumentTerm& b) {
    switch (order) {
      case TermExtractor::kByText:
        return a.text.view() < b.text.view();
      case TermExtractor::kByFrequency:
        return a.frequency > b.frequency;
      case TermExtractor::kByWeight:
        return a.weight > b.weight;
      case TermExtractor::kByPosition:
        // Terms at the same place: the longer text comes first.
        return a.positions[0] != b.positions[0] ? a.positions[0] < b.positions[0] : a.text.size() > b.text.size();
      default:
        // For kAsFound all terms are equal, and the stable sort leaves them where they are.
        return false;
    }
  });
}

// A positive `count` keeps that many terms and 0 keeps all. From -1 to -9 it is the least
// frequency, and below that a percentage: -25 of 10 terms keeps (250 + 50) / 100 = 3.
void Select(int count, TermExtractor::Order order, DocumentTerms* terms) {
  if (order != TermExtractor::kAsFound) Merge(terms);
  size_t kept = terms->size();
  if (count < 0 && count >= -9) {
    Sort(TermExtractor::kByFrequency, terms);
    // Sorted by falling frequency, the terms that qualify stand in front, so their number is where
    // to cut.
    kept = std::count_if(terms->begin(), terms->end(), [count](const auto& term) { return term.frequency >= -count; });
  } else {
    // Without this sort, as for kAsFound, the first terms found are kept and not the heaviest.
    if (order != TermExtractor::kAsFound) Sort(TermExtractor::kByWeight, terms);
    if (count < 0)
      kept = (size_t{terms->size()} * static_cast<size_t>(std::min(-int64_t{count}, int64_t{100})) + 50) / 100;
    if (count > 0) kept = std::min<size_t>(kept, static_cast<size_t>(count));
  }
  terms->Erase(terms->begin() + kept, terms->end());
  // The cut needed an order of its own; this brings back the one asked for.
  Sort(order, terms);
  int most = 0;
  for (const DocumentTerm& term : *terms) most = std::max(most, term.weight);
  // Scaled after the cut, over the terms that stay: 210 and 420 become 500 and 1000. The product
  // is taken in 64 bits because merged weights can be large.
  for (DocumentTerm& term : *terms) {
    if (most > 0) term.weight = static_cast<int>(int64_t{term.weight} * kMaxWeight / most);
  }
}

// Where the words of a query stand in phrases such as "A of B and C".
enum Chunk : char { kOutside, kOpens, kGoesOn, kJoins, kCloses, kAlone };

// Marks each word in one pass, guided by the mark of the word before. A noun with 의 and then a
// bare noun first get kOpens and kGoesOn; when the phrase stops there, the second is turned into
// kCloses.
void FindChunks(const ZelmOut& sentence, Chunk* chunks) {
  Chunk last = kOutside;
  for (int i = 0; i < sentence.count; ++i) {
    const KWord* best = sentence.words[i].best();
    const bool inside = last == kOpens || last == kGoesOn || last == kJoins;
    // What a word becomes if the phrase may continue behind it, and what if it ends with it.
    const Chunk goes_on = inside ? kGoesOn : kOpens;
    const Chunk ends = inside ? kCloses : kAlone;
    Chunk chunk = kOutside;
    if (best == nullptr) {
    } else if (best->pattern == kNoun) {
      chunk = best->nsfx == 0 || best->nsfx == 27 ? goes_on : ends;
    } else if (best->pattern == kNounParticle) {
      // These particles tie a noun to the next one; any other ends the phrase.
      chunk = IsListed(best->josa, {u"의", u"과", u"와", u"이나", u"나"}) ? goes_on : ends;
    } else if (best->pattern == kNounEnding && best->vsfx == 1) {
      const bool lists = IsListed(best->eomi, {u"나", u"라든지", u"이라든지"});
      chunk = !inside ? kAlone : lists ? kGoesOn : kOutside;
    } else if (IsListed(best->stem, {u"또는", u"혹은", u"및", u"그리고"}) || best->stem.view() == ",") {
      chunk = kJoins;
    }
    // That a phrase is over shows one word late, so the mark before is corrected here: a phrase of
    // one word is kAlone, a longer one ends with kCloses.
    if (chunk == kOutside && i > 0) {
      if (last == kOpens) chunks[i - 1] = kAlone;
      if (last == kGoesOn) chunks[i - 1] = kCloses;
    }
    chunks[i] = last = chunk;
  }
  // The same correction for a phrase that runs to the end of the sentence. With no words `last` is
  // kOutside and nothing is touched.
  if (last == kOpens) chunks[sentence.count - 1] = kAlone;
  if (last == kGoesOn) chunks[sentence.count - 1] = kCloses;
}

}  // namespace

// Keeps the positions in rising order, so that positions[0] is the earliest held. When full it
// refuses the new one, whatever its value.
bool DocumentTerm::AddPosition(uint16_t position) {
  if (position_count == kMaxPositions) return false;
  uint16_t* const end = positions + position_count;
  uint16_t* const place = std::upper_bound(positions, end, position);
  std::copy_backward(place, end, end + 1);
  *place = position;
  ++position_count;
  return true;
}

// Cuts the next sentence off the front of `text` and answers a view of it. The view is empty only
// when nothing but blanks was left, which is what the callers' loops stop on.
std::string_view TakeSentence(std::string_view* text) {
  const auto is_wide_blank = [](std::string_view at) { return at.starts_with("\xA1\xA1"); };
  while (!text->empty() && (IsBlank(text->front()) || is_wide_blank(*text))) {
    text->remove_prefix(is_wide_blank(*text) ? 2 : 1);
  }
  const std::string_view all = *text;
  int blanks = 0;
  int breaks = 0;
  bool after_da = false;
  size_t end = 0;
  while (end < all.size()) {
    const std::string_view rest = all.substr(end);
    const char c = rest[0];
    if (c < 0) {
      const std::string_view pair = rest.substr(0, 2);
      // Checked before the pair is taken, so that the limit can't cut a wide character in two.
      if (end + pair.size() > kLongestSentence) break;
      end += pair.size();
      after_da = pair == "\xB4\xD9";
      bool mark = false;
      for (const std::string_view full : {"\xA3\xBF", "\xA3\xAE", "\xA3\xA1", "\xA1\xA3", "\xA1\xA6", "\xA1\xBB"}) {
        mark = mark || pair == full;
      }
      if (mark) break;
      continue;
    }
    if (end >= kLongestSentence) break;
    ++end;
    const std::string_view next = rest.substr(1);
    const bool before_blank = next.empty() || IsBlank(next[0]) || is_wide_blank(next);
    // A stop inside a token doesn't end the sentence: 3.5 has neither a blank behind its stop nor
    // the wide pair in front that `after_da` remembers.
    if (IsOneOf(c, "?.!") && (before_blank || (c == '.' && after_da))) break;
    // A line break ends the sentence when a blank or another line break follows, or when it is the
    // tenth. Otherwise the sentence runs on over the line.
    if (IsLineBreak(c) && (++breaks > kMostLineBreaks || (!next.empty() && IsBlank(next[0])))) break;
    // A run of blanks counts once, at its last blank. The limit leaves at most 96 stretches
    // between them, below the 100 positions of a spaced sentence.
    if (IsBlank(c) && !next.empty() && !IsBlank(next[0]) && ++blanks > kMostBlanks) break;
    after_da = false;
  }
  text->remove_prefix(end);
  return all.substr(0, end);
}

// The first rule that fits decides, so the two noun lists override the type of the keyword. Needs
// `work_` to hold the analysis of the sentence that `term` comes from.
int TermExtractor::BaseWeight(const Keyword& term, const Keyword* next, int length) const {
  if (domain_nouns.Find(term.text)) return 100;
  if (modifier_nouns.Find(term.text)) return 10;
  const KWord* a = term.analysis;
  // A short bare noun with a word tagged N right behind it is likely part of a longer name and
  // gets 80.
  if (length <= 7 && a != nullptr && a->nsfx == 0 && a->josa.empty() && next != nullptr &&
      next->word == term.word + 1) {
    const KWord* best = work_.out.words[next->word].best();
    if (best != nullptr && best->tag == 'N') return 80;
  }
  if (IsOneOf(term.type, "*CDQS")) return 90;
  if (IsOneOf(term.type, "2@K")) return 70;
  if (IsOneOf(term.type, "ANP")) return a == nullptr || a->vsfx < 2 ? 50 : 20;
  return 10;
}

bool TermExtractor::AddSentence(std::string_view sentence, int base, bool query, DocumentTerms* terms) {
  Keyword stems[kMaxKeywords];
  FixedString<kMaxSentence> line(sentence);
  // Line breaks inside a sentence become blanks, so that it is analysed as one line.
  std::replace_if(line.data(), line.data() + line.size(), IsLineBreak, ' ');
  const size_t found = FindKeywords(line, stems, &work_);
  size_t count = 0;
  for (size_t i = 0; i < found; ++i) {
    // 회의중 has 회의 already.
    if (count > 0 && stems[count - 1].word == stems[i].word && stems[i].text.view().ends_with("\xC1\xDF")) continue;
    stems[count++] = stems[i];
  }
  // Fills the list up to kMaxTerms and no further; the inner min keeps the subtraction from going
  // below zero.
  count = std::min<size_t>(count, kMaxTerms - std::min(terms->size(), kMaxTerms));
  // Room is made in one go, which is why the result of PushBack below isn't looked at.
  if (!terms->Reserve(terms->size() + count)) return false;
  // Each keyword adds one term, so keyword k of this sentence is term `first + k`.
  const uint32_t first = terms->size();
  for (size_t i = 0; i < count; ++i) {
    const Keyword& stem = stems[i];
    // Short keywords of types A and * count three bytes more: one of 3 bytes is weighted as 6,
    // with 1.2 in place of 0.8.
    const int length = static_cast<int>(stem.text.size()) + (IsOneOf(stem.type, "A*") && stem.text.size() < 7 ? 3 : 0);
    const KWord* best = work_.out.words[stem.word].best();
    constexpr double kPlaces[] = {3.5, 2.0, 1.5};
    // The first three words of a sentence weigh more.
    const double place = stem.word < 3 ? kPlaces[stem.word] : 1.0;
    const double tail = query || best == nullptr ? 1.0 : TailWeight(*best);
    DocumentTerm term;
    term.text = stem.text.view();
    term.type = stem.type;
    // Positions are 16 bits wide; in a long text the words beyond share the last one.
    term.positions[0] = static_cast<uint16_t>(std::min(base + stem.word, int{UINT16_MAX}));
    const int base_weight = BaseWeight(stem, i + 1 < count ? &stems[i + 1] : nullptr, length);
    // A base of 50, 4 bytes, first word, with 는: 50 * 0.8 * 3.5 * 1.0 = 140.
    term.weight = Scale(base_weight, LengthWeight(length) * place * tail);
    const bool asks = query && IsOneOfKsc(stem.text, {u"분야",   u"방법", u"방식", u"기법", u"대한", u"검색", u"관련",
                                                      u"대상",   u"사용", u"이용", u"활용", u"응용", u"적용", u"주세",
                                                      u"주",     u"한",   u"중",   u"혹",   u"결",   u"문서", u"기사",
                                                      u"보고서", u"연구", u"논문", u"책",   u"것",   u"이론", u"실험"});
    // In a query, words such as 문서 or 검색 tell little about the subject; they get a flat 20
    // whatever their place and length.
    if (asks) term.weight = 20;
    terms->PushBack(term);

    // The nouns in front of a noun with a particle belong to it.
    if (stem.analysis == nullptr || stem.analysis->josa.empty()) continue;
    int word = stem.word;
    // Walks back one word at a time. Further keywords of a word already passed are skipped, so the
    // last keyword of each word is the one reweighted; a gap or a word that isn't a bare noun ends
    // the walk.
    for (size_t k = i; k-- > 0 && stems[k].word >= word - 1;) {
      const KWord* before = work_.out.words[stems[k].word].best();
      if (stems[k].word != word - 1) continue;
      if (before == nullptr || before->pattern != kNoun) break;
      DocumentTerm& part = (*terms)[first + k];
      part.weight = Scale(part.weight, query ? 1.0 : ParticleWeight(stem.analysis->josa));
      --word;
    }
  }
  // Terms and keywords share their indexes here, as ExtractQuery cleared the list before.
  if (query) WeighQuery({stems, count}, terms);
  return true;
}

bool TermExtractor::Extract(std::string_view text, int count, Order order, bool spaced, DocumentTerms* terms) {
  terms->Clear();
  // Unspaced positions count words through the whole text, spaced ones start each sentence at a
  // multiple of 100.
  int base = spaced ? kSentenceStep : 0;
  for (std::string_view sentence = TakeSentence(&text); !sentence.empty(); sentence = TakeSentence(&text)) {
    // Fails when the list can't grow; the terms gathered so far stay in it, neither merged nor
    // scaled.
    if (!AddSentence(sentence, base, false, terms)) return false;
    base += spaced ? kSentenceStep : work_.out.count;
  }
  Select(count, order, terms);
  return true;
}

bool TermExtractor::ExtractFile(const char* path, int count, Order order, bool spaced, DocumentTerms* terms) {
  MutableArray<std::byte> text;
  // If the file can't be read, `terms` is left as it was, since clearing it is up to Extract.
  return ReadFile(path, &text, kLargestFile) && Extract(TextOf(text), count, order, spaced, terms);
}

bool TermExtractor::ExtractQuery(std::string_view query, DocumentTerms* terms) {
  terms->Clear();
  // Just the first sentence of the query counts; what follows it is ignored.
  return AddSentence(TakeSentence(&query), 0, true, terms);
}

// Raises or lowers whole phrases by what follows them, then turns the weights into percentages.
void TermExtractor::WeighQuery(std::span<const Keyword> stems, DocumentTerms* terms) const {
  Chunk chunks[kMaxWords] = {};
  FindChunks(work_.out, chunks);
  for (size_t i = 0; i < stems.size(); ++i) {
    const KWord* best = work_.out.words[stems[i].word].best();
    const Chunk chunk = chunks[stems[i].word];
    // The particle at the end of a phrase speaks for all of it, so the factor is found there.
    if (best == nullptr || (chunk != kCloses && chunk != kAlone)) continue;
    const KWord* next = i + 1 < stems.size() ? work_.out.words[stems[i + 1].word].best() : nullptr;
    const std::string_view verb = next == nullptr ? std::string_view() : next->stem.view();
    double factor = 1.0;
    // A phrase that names where to look matters less than what to look for.
    if (best->nsfx == 3 || IsListed(best->josa, {u"에서", u"에서의"})) {
      factor = 0.8;
    } else if ((Equals(best->josa, u"에") &&
                IsListed(verb, {u"대하", u"대한", u"관하", u"관련", u"사용", u"이용", u"활용"})) ||
               (IsListed(best->josa, {u"을", u"를"}) &&
                IsListed(verb, {u"검색", u"찾", u"찾아주", u"보", u"보여주", u"알", u"알려주", u"제시"}))) {
      // What the query is about, or what it asks to find or be shown.
      factor = 1.3;
    }
    // Takes the word itself and then goes back through its phrase; one that stands alone stops
    // after itself.
    for (size_t k = i + 1; k-- > 0;) {
      const Chunk part = chunks[stems[k].word];
      if (k < i && (chunk == kAlone || part == kOutside || part == kAlone)) break;
      (*terms)[k].weight = Scale((*terms)[k].weight, factor);
    }
  }
  int64_t sum = 0;
  for (uint32_t i = 0; i < terms->size(); ++i) {
    // Terms of one word share a position, and the first of them counts for the word. Weights of
    // 140 and 60 at two positions give 70 and 30.
    if (i == 0 || (*terms)[i].positions[0] != (*terms)[i - 1].positions[0]) sum += (*terms)[i].weight;
  }
  for (DocumentTerm& term : *terms) {
    // A later term of a word isn't in the sum and might pass 100, hence the limit.
    if (sum > 0) term.weight = static_cast<int>(std::min<int64_t>(int64_t{term.weight} * 100 / sum, 100));
  }
}

bool TermExtractor::ScoreSentences(std::string_view text, MutableArray<KeySentence>* sentences) {
  constexpr int kMostSentences = 512;
  constexpr int kKeyTerms = 30;
  constexpr int kUsualTerms = 10;  // shorter and longer sentences tell less
  sentences->Clear();
  DocumentTerms terms;
  MutableArray<int> counts;
  // One stem a word will do.
  const uint8_t query = std::exchange(work_.options.query, uint8_t{1});
  bool complete = true;
  int base = kSentenceStep;
  // With 512 sentences positions stay below 51,300 and fit 16 bits, so the division by 100 further
  // down finds the right sentence.
  for (std::string_view sentence = TakeSentence(&text);
       complete && !sentence.empty() && base <= kMostSentences * kSentenceStep;
       sentence = TakeSentence(&text), base += kSentenceStep) {
    const uint32_t before = terms.size();
    // Sentences and counts grow together, as the loops below use one index for both. The sentences
    // are views into `text`, which must outlive them.
    complete = AddSentence(sentence, base, false, &terms) && sentences->PushBack({sentence, 0}) &&
               counts.PushBack(static_cast<int>(terms.size() - before));
  }
  // Restored before the check for failure, so that later calls find the option as it was.
  work_.options.query = query;
  if (!complete) return false;
  Select(kKeyTerms, kByWeight, &terms);
  for (const DocumentTerm& term : terms) {
    // Each position held pays the term's weight to its sentence: position 203 goes to 203 / 100 -
    // 1 = 1, the second one.
    for (int i = 0; i < term.position_count; ++i) {
      (*sentences)[term.positions[i] / kSentenceStep - 1].score += term.weight;
    }
  }
  for (uint32_t i = 0; i < sentences->size(); ++i) {
    KeySentence& sentence = (*sentences)[i];
    // The average per term, less 3 for each term away from ten: 1000 points over 4 terms give 250
    // - 18 = 232. A sentence without terms is divided by 1 and gets -30.
    sentence.score = sentence.score / std::max(counts[i], 1) - 3 * std::abs(counts[i] - kUsualTerms);
    // Nothing in it is said for the first time.
    const bool adds = std::any_of(terms.begin(), terms.end(), [i](const DocumentTerm& term) {
      return term.positions[0] / kSentenceStep == static_cast<int>(i) + 1;
    });
    if (!adds) sentence.score -= 50;
  }
  return true;
}

}  // namespace kavrin::wesra
