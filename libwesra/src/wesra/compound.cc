/*
 * Rescues analyses by splitting their stems into known nouns, prefixes and verbs, and reorders
 * rankings by how well the nouns in them decompose. RepairWord changes the analyses of one word in
 * place and reports kGuessed once a repair holds. AdjustCompounds goes through the words of a
 * sentence and moves rank entries and scores, where lower is better. Both measure text in bytes,
 * two to a syllable, so a size of 6 means three syllables.
 */
#include "wesra/compound.h"

#include <algorithm>

#include "wesra/decomposition.h"
#include "wesra/lexicon.h"
#include "wesra/scoring.h"

namespace kavrin::wesra {
namespace {

constexpr uint8_t kHada = 2;  // KWord::vsfx
constexpr uint8_t kNounInfo = 1;

bool IsNoun(std::string_view text) { return NounCode(text) != 0; }
std::string_view Part(std::string_view text, size_t at, size_t syllables) { return text.substr(2 * at, 2 * syllables); }

// Two or three nouns in a row.
bool IsCompound(std::string_view stem) {
  // Both arguments count syllables: is(2, 3) tests bytes 4 to 9, the last three syllables of a
  // stem of ten bytes.
  const auto is = [stem](size_t at, size_t syllables) { return IsNoun(Part(stem, at, syllables)); };
  switch (stem.size()) {
    case 6:
      return is(0, 2) && IsOneOf(Last(stem), u"회부과원계급력비률점껏율단씩사국류실직");
    case 8:
      return is(0, 2) && is(2, 2);
    case 10:
      return (is(0, 2) && is(2, 3)) || (is(0, 3) && is(3, 2));
    case 12:
      return (is(0, 4) && is(4, 2)) || (is(0, 2) && is(2, 2) && is(4, 2)) || (is(0, 3) && is(3, 3)) ||
             (is(0, 2) && is(2, 4));
    default:
      return false;
  }
}

// 첫만남, 그날
bool HasPrefix(std::string_view stem) {
  const Syllable first = First(stem);
  const size_t size = stem.size();
  if (size < 4) return false;
  const bool counts = IsOneOf(first, u"두한네세몇열");
  // In a stem of three syllables a number word is treated like the other prefixes. The lookup of
  // the rest is final, whatever it gives.
  if (IsOneOf(first, u"소대저고새과신구미비첫불앞끝순뒷") || (size == 6 && counts)) return IsNoun(stem.substr(2));
  if (size == 4 && (counts || IsOneOf(first, u"그이저"))) return IsNoun(stem.substr(2)) || Equals(stem, u"이와");
  return (size == 6 || size == 8) && (StartsWith(stem, u"어떤") || StartsWith(stem, u"무슨")) && IsNoun(stem.substr(4));
}

// 생각지 is 생각하지, 간단케 간단하게.
bool RestoreHada(KWord* a, ZelmWord* word) {
  struct Ending {
    std::u16string_view written;
    std::u16string_view full;
  };
  constexpr Ending kEndings[] = {{u"치도", u"치도"}, {u"컨대", u"건대"}, {u"키로", u"기로"}, {u"코자", u"고자"},
                                 {u"케", u"게"},     {u"키", u"기"},     {u"치", u"지"}};
  if (a->stem.size() < 6) return false;
  for (const Ending& ending : kEndings) {
    if (!EndsWith(a->stem, ending.written)) continue;
    // 간단케 has six bytes, and cutting 케 leaves 간단. If that is a noun, it gets the ending 게;
    // otherwise 간단하 has to be a known predicate, or the analysis stays unchanged.
    FixedString<kMaxWord> stem(a->stem.view().substr(0, a->stem.size() - 2 * ending.written.size()));
    const bool noun = IsNoun(stem);
    if (!noun) {
      Append(&stem, u"하");
      if (PredicateCode(stem) == 0) return false;
    }
    // The copy keeps the reading as it was written, so it has to be made before the fields change.
    word->AddCopy(*a);
    a->stem = stem.view();
    Append(&a->eomi, ending.full);
    a->pattern = noun ? kNounEnding : kVerb;
    a->tag = noun ? 'N' : 'V';
    a->vsfx = noun ? kHada : 0;
    a->dicinfo = noun ? kNounInfo : PredicateCode(stem);
    return true;
  }
  return false;
}

// The word holds together by these.
bool RepairNoun(KWord* a, ZelmWord* word) {
  const std::string_view stem = a->stem;
  if (!(stem.size() == 6 && a->nsfx != 0) && IsCompound(stem)) {
    a->dicinfo = kKnownWithoutCode;
    a->subtag = 'C';
    a->origin = kCompound;
    return true;
  }
  if (HasPrefix(stem)) {
    a->dicinfo = kKnownWithoutCode;
    a->origin = kPrefix;
    return false;  // a guess like others
  }
  if (a->pattern != kNoun || !RestoreHada(a, word)) return false;
  a->origin = kAbbreviation;
  return true;
}

// 눈감 is 눈 and 감.
bool RepairVerb(KWord* a) {
  const std::string_view stem = a->stem;
  // Six to eight bytes leave one or two syllables for the verb once the noun's two are taken off.
  if ((a->pattern != kVerb && a->pattern != kVerbParticle) || stem.size() < 6 || stem.size() > 8) return false;
  if ((a->joemtype >= 4 && a->joemtype <= 13) || IsRareEnding(a->eomi)) return false;
  const Syllable last = Last(stem);
  if (IsOneOf(last, u"감대싣졸잘녹약안") || Equals(a->eomi, u"대") || Equals(a->eomi, u"요") ||
      Equals(a->eomi, u"기") || Equals(a->eomi, u"군") || Equals(a->eomi, u"소")) {
    return false;
  }
  if ((last == Johab(u'사') && Equals(a->eomi, u"고")) || (last == Johab(u'적') && Equals(a->eomi, u"자")) ||
      (last == Johab(u'가') && Equals(a->eomi, u"든"))) {
    return false;
  }
  if (!IsNoun(Part(stem, 0, 2)) || PredicateCode(stem.substr(4)) == 0) return false;
  // The verb is read from the stem, so it is copied out before the stem is cut to two syllables.
  // The code is looked up last, for the noun that remains.
  a->xverb.Assign(stem.substr(4));
  a->stem.Truncate(4);
  a->tag = 'N';
  a->pattern = kNounVerb;
  a->origin = kNounVerbRepair;
  a->dicinfo = NounCode(a->stem);
  return true;
}

// ---- The order of the readings, by how their nouns decompose

class Adjuster {
 public:
  Adjuster(ZelmWord* word, const Options& options) : word_(*word), text_(word->text) {
    if (options.input_code == kKscCode) KscToJohab(&text_);
  }

  void Run() {
    const std::string_view text = text_;
    if (word_.rankcount == 0 || !IsAllWide(text)) return;
    const KWord& best = *word_.best();
    const bool noun_at_end = text.size() >= 10 && IsNoun(text.substr(text.size() - 6));
    if (noun_at_end && (best.pattern != kNoun || best.nsfx != 0)) {
      PlaceBareNoun(0);
    } else if (text.size() > 5 && EndsWith(text, u"지도") && IsKnown(text)) {
      // Among known compounds in 지도, a word of three syllables gets its noun reading second, a
      // longer one first.
      PlaceBareNoun(text.size() == 6 ? 1 : 0);
    } else if (word_.status != kAnalysed) {
      DropUnknownCompounds();
    }
  }

 private:
  static bool IsKnown(std::string_view text) {
    FixedString<kMaxWord> ksc(text);
    JohabToKsc(&ksc);
    return IsCompoundNoun(ksc);
  }
  KWord& Ranked(int place) { return word_.analyses[word_.rank[place]]; }

  // Brings the word as a noun to a place in the ranking. Behind a reading of the lexicon it comes one place later.
  void PlaceBareNoun(int place) {
    int noun = 0;
    while (noun < word_.count && (word_.analyses[noun].pattern != kNoun || word_.analyses[noun].nsfx != 0)) ++noun;
    if (noun == word_.count) return;
    place = std::min(place, word_.rankcount);
    const auto* ranked = std::find(word_.rank, word_.rank + word_.rankcount, noun);
    const int from = static_cast<int>(ranked - word_.rank);
    if (from < word_.rankcount) {
      if (from <= place || place == word_.rankcount) return;
      // Scores change owners before the places do, so each place keeps the score it had: with 10
      // and 14, the noun comes first with 10.
      std::swap(Ranked(from).score, Ranked(place).score);
      std::swap(word_.rank[from], word_.rank[place]);
      return;
    }
    if (place < word_.rankcount && Ranked(place).dicinfo != 0 && Ranked(place).dicinfo != kKnownWithoutCode) ++place;
    // Against a best score of 10, a noun meant for place 0 gets 8, or 12 in place 1 if the best
    // reading has a lexicon code.
    const int score = place == 0 ? Ranked(0).score - 2 : Ranked(place - 1).score + 2;
    if (!word_.Rank(noun)) return;
    // Counts on Rank having put the new entry last; the rotation carries it to its place and moves
    // the ones between back by one.
    std::rotate(word_.rank + place, word_.rank + word_.rankcount - 1, word_.rank + word_.rankcount);
    Ranked(place).score = score;
  }

  static bool HasUnknownParts(const KWord& a) { return a.stem.size() > 6 && IsAllWide(a.stem) && !IsKnown(a.stem); }

  void DropUnknownCompounds() {
    if (Ranked(0).tag != 'N') return;
    const int first_score = Ranked(0).score;
    const bool first_unknown = HasUnknownParts(Ranked(0));
    for (int place = 1; place < word_.rankcount; ++place) {
      KWord& other = Ranked(place);
      if (other.tag != 'N') continue;
      if (first_unknown && other.pattern == kNoun && !HasUnknownParts(other)) {
        other.score = first_score - 3;
        std::rotate(word_.rank, word_.rank + place, word_.rank + place + 1);
        return;
      }
      if (first_unknown || !HasUnknownParts(other)) continue;
      // Looks no further than two places on for a noun of the same length without unknown parts,
      // which then changes places with the doubtful one.
      for (int next = place + 1; next < std::min(place + 3, word_.rankcount); ++next) {
        if (Ranked(next).tag != 'N' || Ranked(next).stem.size() != other.stem.size() || HasUnknownParts(Ranked(next))) {
          continue;
        }
        Ranked(next).score = other.score - 3;
        std::swap(word_.rank[place], word_.rank[next]);
        return;
      }
    }
  }

  ZelmWord& word_;
  FixedString<kMaxWord> text_;
};

}  // namespace

WordStatus RepairWord(std::string_view, ZelmWord* word, Work*) {
  bool repaired = false;
  // Taken before the loop, so that copies added by RestoreHada aren't repaired in turn.
  const int count = word->count;
  for (int i = 0; i < count; ++i) {
    KWord* a = &word->analyses[i];
    if (a->tag == 'V' ? RepairVerb(a) : a->tag == 'N' && RepairNoun(a, word)) repaired = true;
  }
  // A stem that only matched a prefix has been marked but doesn't count as repaired, so the word
  // can still fail.
  return repaired ? kGuessed : kFailedWord;
}

void AdjustCompounds(Work* work) {
  for (int i = 0; i < work->out.count; ++i) Adjuster(&work->out.words[i], work->options).Run();
}

}  // namespace kavrin::wesra
