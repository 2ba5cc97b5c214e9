/*
 * Gives the analyses of a word their scores and fills its ranking with their indexes, best first.
 * ScoreWord runs a Scorer, which chooses by the word's status: confirmed words are scored by
 * origin, repaired ones by how the noun was cut, and guesses by a class of likelihood. Then the
 * common steps may add a second reading or a bare noun, adjust the ranked scores and sort. The
 * steps share the word's analyses and ranking and read what earlier steps left there, so their
 * order matters.
 */
#include "wesra/scoring.h"

#include <algorithm>
#include <initializer_list>
#include <utility>

#include "wesra/lexicon.h"

// Lower scores are better. First each analysis gets a score by where it comes from; an ordinary one of a known word has
// 20, a mere guess 60 or more. Then small amounts for rare forms decide between those that are left.
namespace kavrin::wesra {
namespace {

// The score before a step has judged an analysis. AddNoun turns it into 35 when it takes up a bare
// noun.
constexpr int kNeutral = 100;
// Means no index or no place, since 0 is a valid one.
constexpr int kNone = -1;

constexpr uint8_t kCopula = 1;
constexpr uint8_t kHada = 2;
constexpr uint8_t kBareConsonant = 13;  // KWord::joemtype
constexpr uint8_t kDroppedCopula = 15;
constexpr uint8_t kSsi = 26;  // KWord::nsfx
constexpr uint8_t kMit = 27;

// Packs indexes into one mask, so that IsIn needs just a shift: Set({1, 4}) is 2 + 16 = 18.
// Indexes must lie between 0 and 63.
constexpr uint64_t Set(std::initializer_list<int> indexes) {
  uint64_t set = 0;
  for (const int i : indexes) set |= uint64_t{1} << i;
  return set;
}
constexpr bool IsIn(uint64_t set, int i) { return (set >> i & 1) != 0; }

// Suffixes that hardly ever end a longer noun, and those that a noun keeps when it gets no particle.
constexpr uint64_t kApart = Set({0, 1, 3, 6, 18, 22, 25, 26, 27, 31, 32, 33, 34, 35, 39, 40});
constexpr uint64_t kCut = Set({1, 4, 5, 6, 14, 16, 17, 18, 22, 23, 25, 27, 31, 32, 33, 34, 35, 39, 40});

// Index 0, no suffix, is in kApart, so a noun without a suffix gives false.
bool IsPartOfLongNoun(int suffix) { return !IsIn(kApart, suffix); }
bool StartsWithOneOf(std::string_view text, std::u16string_view set) { return IsOneOf(First(text), set); }
// Johab takes two bytes a syllable. The sizes compared below are bytes too: more than 7 means four
// syllables or more, 6 means three.
bool IsOneSyllable(std::string_view text) { return text.size() == 2; }
// True for a lone consonant such as ㄴ or ㅁ in front, a wide code without a vowel.
bool BeginsWithConsonant(std::string_view ending) { return IsWide(First(ending)) && Vowel(First(ending)) == kNoVowel; }

class Scorer {
 public:
  // The word keeps its text in the input code; the copy becomes Johab, which the comparisons here
  // need.
  Scorer(ZelmWord* word, Work* work) : word_(*word), options_(work->options), text_(word->text) {
    if (options_.input_code == kKscCode) KscToJohab(&text_);
  }

  void Run() {
    word_.rankcount = 0;
    if (word_.count == 0) return;
    if (word_.status == kAnalysed) {
      ScoreKnown();
    } else {
      if (word_.status == kGuessed) ScoreRepaired();
      // A repair may leave fewer than two ranked readings; guesses then fill up behind them.
      if (word_.rankcount < 2) ScoreGuesses();
    }
    // A confirmed word that already has two ranked readings keeps them, and a compound stands
    // without a rival.
    if (word_.count >= 2 && !(word_.status == kAnalysed && word_.rankcount > 1) && word_.rankcount > 0 &&
        word_.best()->subtag != 'C') {
      AddSecondReading();
    }
    // From here on at least one analysis is ranked. AddNounsWithoutCopula relies on that when it
    // dereferences best().
    if (word_.rankcount == 0) word_.Rank(0);
    AddNames();
    AddNounsWithoutCopula();
    AdjustScores();
    // The adjustments can turn the order round, so it is sorted once more.
    SortRanking(&word_);
  }

 private:
  KWord& Ranked(int place) { return word_.analyses[word_.rank[place]]; }
  bool IsRanked(int i) const {
    return std::find(word_.rank, word_.rank + word_.rankcount, i) != word_.rank + word_.rankcount;
  }
  // Ranks an analysis at a place and moves the others back.
  void InsertAt(int place, int analysis) {
    if (!word_.Rank(analysis)) return;
    // Rank has put the new index last, and the rotation brings it to its place: 7 inserted at 0
    // into 3, 5 gives 7, 3, 5. When the ranking is full nothing changes.
    std::rotate(word_.rank + place, word_.rank + word_.rankcount - 1, word_.rank + word_.rankcount);
  }

  // ---- Words with an analysis that the lexicon confirms

  void ScoreKnown() {
    bool verb_seen = false;
    bool short_tail = false;
    // Once a short tail, a bare noun or a verb with a tense mark has been met, later analyses
    // don't change short_tail. The mask 7 covers the future and past bits and leaves out the
    // honorific.
    bool tail_known = false;
    int spare = kNone;  // ranked if nothing else is
    int guess = kNone;  // place of an unknown word without particle
    int bare = kNone;
    for (int i = 0; i < word_.count; ++i) {
      KWord& a = word_.analyses[i];
      a.score = kNeutral;
      // Noted before the lexicon check, so that an unknown bare noun can be added at the end too.
      if (a.pattern == kNoun) bare = i;
      if (a.dicinfo == 0) continue;
      // Abbreviations, compounds and the later origins are held back. The last one found is ranked
      // if the loop ranks nothing.
      if (a.origin >= kAbbreviation) {
        a.score = a.origin == kCompound && a.pattern != kNoun ? 25 : 35;
        spare = i;
        continue;
      }
      if (a.pattern == kSymbol) {
        a.score = 90;
      } else if (a.dicinfo == kKnownWithoutCode) {
        // Behind a ranked verb, a word that needs no lexicon adds nothing.
        if (verb_seen) continue;
        a.score = 40;
      } else {
        a.score = a.tag == 'V' && HasLetter(a.dicinfo, 's') ? 15 : 20;
        if (!tail_known) {
          short_tail = HasShortTail(a);
          tail_known = short_tail || a.pattern == kNoun || (a.tag == 'V' && (a.pomi & 7) != 0);
        }
      }
      verb_seen = verb_seen || a.tag == 'V';
      word_.Rank(i);
      if (a.tag == 'Z' && a.pattern != kModifier) guess = word_.rankcount - 1;
      // This can't upset the place kept in guess: it swaps two readings with tag N, and a guess
      // has tag Z.
      if (word_.rankcount == 2) PreferLongerNoun();
    }
    if (word_.rankcount == 0 && spare != kNone) word_.Rank(spare);
    if (guess != kNone && word_.rankcount >= 2) {
      const int last = word_.rankcount - 1;
      // Drops the unknown word by moving the last index into its place: guess, b, c becomes c, b.
      // If the last one is a symbol, there is no swap and the symbol itself is dropped.
      if (Ranked(last).pattern != kSymbol) std::swap(word_.rank[guess], word_.rank[last]);
      --word_.rankcount;
    }
    if (bare != kNone) AddBareNoun(bare, short_tail);
  }

  // A particle or an ending of one syllable, which may as well belong to the stem.
  static bool HasShortTail(const KWord& a) {
    if (a.pattern == kNoun) return false;
    if (a.tag == 'N') return IsOneSyllable(a.josa) && !StartsWithOneOf(a.josa, u"를는께");
    return a.tag == 'V' && (a.pomi & 7) == 0 && IsOneSyllable(a.eomi) && !StartsWithOneOf(a.eomi, u"는");
  }

  void PreferLongerNoun() {
    KWord& first = Ranked(0);
    KWord& second = Ranked(1);
    if (first.tag != 'N' || second.tag != 'N' || first.stem.size() == second.stem.size()) return;
    const bool second_longer = second.stem.size() > first.stem.size();
    // Two nouns at 20 become 15 for the longer stem and 25 for the shorter. This happens once,
    // when the second analysis is ranked.
    first.score += second_longer ? 5 : -5;
    second.score += second_longer ? -5 : 5;
    if (second_longer) std::swap(word_.rank[0], word_.rank[1]);
  }

  void AddBareNoun(int bare, bool short_tail) {
    if (IsRanked(bare)) return;
    KWord& noun = word_.analyses[bare];
    if (word_.rankcount == 1 && Ranked(0).pattern == kNounEnding && Ranked(0).joemtype == kDroppedCopula) {
      KWord& first = Ranked(0);
      // Unless the output level is 4, endings that begin like this leave the copula reading alone.
      if (options_.output_level != 4 && StartsWithOneOf(first.eomi, u"지인란")) return;
      noun.score = kNeutral;
      if (StartsWithOneOf(first.eomi, u"군")) {
        // With 군 the bare noun is meant to win: 50 against 70.
        noun.score = 50;
        first.score = 70;
      }
      // Here the sole answer has lost its copula, so the bare noun is a real rival. The other
      // branch adds it at level 4 to words of up to three syllables.
      word_.Rank(bare);
    } else if (short_tail && options_.output_level == 4 && text_.size() <= 6) {
      noun.score = 200;
      word_.Rank(bare);
    }
  }

  // ---- Words that a repair holds together

  void ScoreRepaired() {
    bool verb_ranked = false;
    for (int i = 0; i < word_.count; ++i) {
      KWord& a = word_.analyses[i];
      a.score = kNeutral;
      int bonus = StartsWithOneOf(a.josa, u"도가로은만") ? 10 : 0;
      if (a.dicinfo == 0) {
        // 에, 로 and 와 are particles themselves, so a stem that ends in one may be cut too late.
        // Such a reading is left out if another is already ranked.
        const bool ambiguous = word_.rankcount > 0 && IsOneOf(Last(a.stem), u"에로와");
        if (a.pattern == kNounParticle && a.josatype != 3 && !ambiguous) {
          a.score = 55;
          word_.Rank(i);
        }
      } else if (a.origin == kNounVerbRepair) {
        // One repaired verb is enough; later ones stay at kNeutral and unranked.
        if (!verb_ranked && a.subtag != '*') {
          a.score = a.joemtype == kBareConsonant ? 75 : 55;
          verb_ranked = word_.Rank(i);
        }
      } else {
        a.score = ScoreOfRepairedNoun(a);
        const bool before_verb = word_.rankcount > 0 && Ranked(word_.rankcount - 1).origin == kNounVerbRepair;
        // A noun goes in front of a repaired verb that was ranked just before it: with the ranking
        // 2, verb it gets place 1.
        const int place = before_verb ? word_.rankcount - 1 : word_.rankcount;
        InsertAt(place, i);
        if (a.nsfx == kMit) {
          bonus = 0;
          // The same index stands twice from here on, and AdjustScores has to allow for that. The
          // bonus is dropped in exchange.
          InsertAt(place + 1, i);
        }
      }
      a.score -= bonus;
    }
    if (word_.count < 2) return;
    SortRanking(&word_);
    if (word_.rankcount < 2) return;
    // Kept as int, because DropUnlikely answers with kNone, which a rank entry can't hold.
    // Afterwards the second may be what was the third.
    int second = word_.rank[1];
    int third = word_.rankcount > 2 ? word_.rank[2] : kNone;
    DropUnlikely(word_.rank[0], &second, &third);
    if (second == kNone) {
      word_.rankcount = 1;
    } else if (third == kNone) {
      word_.rank[1] = static_cast<uint8_t>(second);
      word_.rankcount = 2;
    }
  }

  // The tests go from the strongest sign to the weakest: a verb suffix above kHada gives 35, or 40
  // with a noun suffix, and kHada gives 45. A bare noun starts at 53; with a stem of four
  // syllables and a suffix outside kApart it ends at 58.
  static int ScoreOfRepairedNoun(const KWord& a) {
    if (a.vsfx > kHada) return a.nsfx != 0 ? 40 : 35;
    int score = 50;
    if (a.vsfx == kHada) {
      score = 45;
    } else if (a.pattern == kNoun) {
      score = 53;
    } else if (a.vsfx == kCopula && a.joemtype == kDroppedCopula && IsOneSyllable(a.eomi)) {
      score = 70;
    }
    return score + (a.stem.size() > 7 && IsPartOfLongNoun(a.nsfx) ? 5 : 0);
  }

  // Takes readings away whose nouns are cut in a place that the best one speaks against.
  void DropUnlikely(int best, int* second, int* third) const {
    const KWord& first = word_.analyses[best];
    const size_t size = first.stem.size();
    if (*second != kNone) {
      // If the best reading has a long stem and a suffix from kCut, both rivals go. Otherwise a
      // second one whose suffix isn't in kCut gives way to the third, provided that the lexicon
      // knows the third.
      const int suffix = word_.analyses[*second].nsfx;
      if (size > 7 && IsIn(kCut, first.nsfx)) {
        *second = *third = kNone;
      } else if (suffix != 0 && !IsIn(kCut, suffix)) {
        *second = *third != kNone && word_.analyses[*third].dicinfo != 0 ? *third : kNone;
        *third = kNone;
      }
    }
    if (*second == kNone || size < 6) return;
    const KWord& other = word_.analyses[*second];
    // Four bytes are two syllables: against a best stem of three syllables, a rival of five with a
    // particle or an ending is dropped, and the third goes with it.
    if (other.stem.size() >= size + 4 && other.pattern != kNoun) *second = *third = kNone;
  }

  // ---- Unknown words

  // How likely an unknown word is to be so; 0 is the likeliest.
  static int ClassOfGuess(const KWord& a) {
    const bool rare = a.vsfx == kCopula ? StartsWithOneOf(a.eomi, u"디오길단") : IsRareEnding(a.eomi);
    // The order of the tests matters: a noun that the lexicon has keeps class 0 with its particle,
    // even if its subtag is * and would give 9 below.
    if (a.pattern == kNounParticle && a.dicinfo != 0) return 0;
    if (a.subtag == '*' && (a.tag == 'V' || a.pattern == kNounVerb)) return 9;
    if (a.tag == 'V') {
      if (a.irrtype != 0 && a.irrtype != 2) return 8;
      return a.eomi.size() > 2 && !rare ? 4 : 7;
    }
    if (a.pattern == kNounEnding || a.pattern == kNounEndingParticle) {
      if (rare) return 8;
      // Class 1 needs a stem of three syllables, an ending of two and a copula that wasn't
      // dropped.
      return a.joemtype != kDroppedCopula && a.stem.size() > 5 && a.eomi.size() > 3 ? 1 : 5;
    }
    if (a.pattern == kNounParticle) {
      if (EndsWith(a.stem, u"이")) return 5;
      return a.josa.size() > 2 ? 2 : 3;
    }
    return a.pattern == kNoun ? 6 : 7;
  }

  void ScoreGuesses() {
    // Keeps the three lowest classes, sorted. Equal classes stay in the order of the analyses:
    // classes 3, 6, 3, 1 for analyses 0 to 3 leave 3, 0, 2.
    int likeliest[3] = {kNone, kNone, kNone};
    int classes[3] = {};
    for (int i = 0; i < word_.count; ++i) {
      // What ScoreRepaired has ranked keeps its score.
      if (!IsRanked(i)) word_.analyses[i].score = kNeutral;
      const int c = ClassOfGuess(word_.analyses[i]);
      int place = 0;
      while (place < 3 && likeliest[place] != kNone && classes[place] <= c) ++place;
      for (int k = 2; k > place; --k) {
        likeliest[k] = likeliest[k - 1];
        classes[k] = classes[k - 1];
      }
      if (place < 3) {
        likeliest[place] = i;
        classes[place] = c;
      }
    }
    auto& [best, second, third] = likeliest;
    // Run has returned for a word without analyses, so best is a valid index here.
    const KWord& found = word_.analyses[best];
    // A stem that doesn't begin with a two-byte character hands over to the second guess when it
    // has this suffix.
    if (!found.stem.empty() && !IsWide(First(found.stem)) && found.nsfx == kSsi && second != kNone) {
      best = second;
      second = kNone;
    }
    // Such a suffix probably belongs to the noun itself, so a second reading that is a noun goes
    // first.
    if (second != kNone && word_.analyses[best].nsfx > 1 && IsPartOfLongNoun(word_.analyses[best].nsfx) &&
        word_.analyses[second].tag == 'N') {
      std::swap(best, second);
    }
    DropUnlikely(best, &second, &third);
    RankGuesses(best, second, third);
  }

  void RankGuesses(int best, int second, int third) {
    const auto rank = [this](int i, int score) {
      word_.analyses[i].score = score;
      word_.Rank(i);
    };
    if (!IsRanked(best)) rank(best, 60);
    const KWord& first = word_.analyses[best];
    // A second guess is considered only while the best guess leads the ranking. If a repaired
    // reading stands there, it gets no such rival.
    if (second != kNone && !IsRanked(second) && word_.rank[0] == best) {
      KWord& other = word_.analyses[second];
      bool likely = other.pattern != kNoun;
      likely = likely || other.dicinfo != 0 || other.nsfx == kSsi || first.joemtype == kDroppedCopula ||
               (first.pattern == kNoun && !IsPartOfLongNoun(first.nsfx)) ||
               (first.pattern == kNounParticle && Equals(first.josa, u"만"));
      const std::string_view tail = first.pattern == kNounParticle ? first.josa.view() : first.eomi.view();
      if (other.pattern == kNoun && StartsWithOneOf(tail, u"군")) {
        rank(second, 50);
        // The bare noun was ranked last a moment ago; the swap puts it first, in line with its 50
        // against 60.
        std::swap(word_.rank[0], word_.rank[word_.rankcount - 1]);
      } else if (likely || StartsWithOneOf(tail, u"도")) {
        rank(second, 70);
      }
    }
    // The third is judged apart from the second and may be ranked even if that one was refused.
    if (third != kNone && !IsRanked(third) && word_.analyses[third].pattern != kNoun) rank(third, 70);
  }

  // ---- What all words go through

  // A single answer gets a second one: the noun with its particle, or without.
  void AddSecondReading() {
    int noun = kNone;
    int with_particle = kNone;
    for (int i = 0; i < word_.count; ++i) {
      const KWord& a = word_.analyses[i];
      if (IsRanked(i)) continue;
      // Takes the first bare noun, but lets one without a suffix replace one that has a suffix.
      if (a.pattern == kNoun && (noun == kNone || (word_.analyses[noun].nsfx != 0 && a.nsfx == 0))) noun = i;
      if (a.pattern == kNounParticle && with_particle == kNone) with_particle = i;
    }
    KWord& best = *word_.best();
    int added = noun;
    if (IsShortCopulaForm(best)) {
      if (with_particle != kNone) added = with_particle;
    } else if (word_.status != kAnalysed) {
      const size_t ending = NounAtEnd(best.stem);
      // Without a known noun at the end of the stem, the ranking of an unknown word stays as it
      // is.
      if (ending == 0) return;
      // The end of a word with a particle says nothing of the word as a whole.
      if (noun != kNone && ending >= 5 && best.josa.empty() && best.eomi.empty()) {
        // A known noun of three syllables or more at the end speaks for the whole word as a noun,
        // so the bare reading gets ten less than the best and goes in front.
        word_.analyses[noun].score = best.score - 10;
        InsertAt(0, noun);
        return;
      }
    }
    if (added == kNone) return;
    word_.analyses[added].score = 70;
    // Cuts the ranking back to the best, so further guesses are lost when the new second goes in.
    word_.rankcount = 1;
    word_.Rank(added);
  }

  // 때인, 적임: short forms that may be something else.
  static bool IsShortCopulaForm(const KWord& a) {
    constexpr uint64_t kClear = Set({1, 2, 6, 14, 16, 17, 18, 23, 26});
    if ((a.pattern != kNounEnding && a.pattern != kNounEndingParticle) || a.joemtype != kBareConsonant) return false;
    // The ending has to be a single lone consonant. The suffixes in kClear leave no doubt about
    // the form.
    if (!IsOneSyllable(a.eomi) || !BeginsWithConsonant(a.eomi) || IsIn(kClear, a.nsfx)) return false;
    if (a.stem.size() > 4 && IsOneOf(Last(a.stem), u"때적")) return false;
    if (a.vsfx == kCopula) return a.stem.size() == 4 && a.subtag != '*' && StartsWithOneOf(a.eomi, u"ㄹㄴㅁ");
    return a.vsfx == kHada && StartsWithOneOf(a.eomi, u"ㅁ") && !(a.josa.size() == 6 && EndsWith(a.josa, u"써"));
  }

  // The bytes of the longest known noun of two or more syllables that ends a stem.
  static size_t NounAtEnd(std::string_view stem) {
    // The loop steps by two bytes and would split characters if the stem had narrow ones.
    if (!IsAllWide(stem)) return 0;
    // Starts behind the first syllable, so the whole stem isn't tried. For eight bytes it looks at
    // the last six, then the last four.
    for (size_t at = 2; at + 4 <= stem.size(); at += 2) {
      if (NounCode(stem.substr(at)) != 0) return stem.size() - at;
    }
    return 0;
  }

  // The bare noun among the analyses, in the ranking. Null when there is none.
  KWord* AddNoun() {
    for (int i = 0; i < word_.count; ++i) {
      KWord& a = word_.analyses[i];
      if (a.pattern != kNoun || a.nsfx != 0) continue;
      // A noun that was unscored or rated poorly moves ahead of a plain guess at 60. A better
      // score is kept.
      if (a.score >= 65) a.score = 35;
      return IsRanked(i) || word_.Rank(i) ? &a : nullptr;
    }
    return nullptr;
  }

  void AddNames() {
    const int frequency = NameFrequency(text_);
    // A confirmed word needs a family name with a frequency above 1000 to be taken for a name; for
    // other words any frequency found will do.
    if (frequency == 0 || (frequency <= 1000 && word_.status == kAnalysed)) return;
    if (KWord* noun = AddNoun(); noun != nullptr && noun->dicinfo == 0) noun->dicinfo = kKnownWithoutCode;
  }

  // 사과지 is rarely 사과이지; the noun itself comes first then.
  void AddNounsWithoutCopula() {
    KWord& best = *word_.best();
    if (best.vsfx != kCopula || best.stem.size() < 2) return;
    const Syllable last = Last(best.stem);
    // A stem of one syllable has none before it, and size() - 4 would wrap around.
    const Syllable before = best.stem.size() < 4 ? Syllable{0} : SyllableAt(best.stem, best.stem.size() - 4);
    const bool open = IsHangul(last) && !HasFinal(last);
    // Two cases are odd: the copula was dropped although the stem ends in 이 behind an open
    // syllable, or it was kept behind an open syllable with a full syllable following, as in 사과이지.
    const bool odd = best.joemtype == kDroppedCopula ? last == Johab(u'이') && IsHangul(before) && !HasFinal(before)
                                                     : open && !best.eomi.empty() && !BeginsWithConsonant(best.eomi);
    if (!odd) return;
    if (const KWord* noun = AddNoun(); noun != nullptr && noun != &best) best.score = noun->score + 10;
  }

  void AdjustScores() {
    for (int place = 0; place < word_.rankcount; ++place) {
      // One that stands twice is adjusted once.
      if (std::find(word_.rank, word_.rank + place, word_.rank[place]) != word_.rank + place) continue;
      KWord& a = Ranked(place);
      if (a.joemtype == kBareConsonant && Equals(text_, u"중이란")) {
        // This reading becomes the sole answer with a fixed 10, and the return keeps Adjust away
        // from it.
        word_.rank[0] = word_.rank[place];
        word_.rankcount = 1;
        a.score = 10;
        return;
      }
      if (Equals(text_, u"호랑이란") || Equals(text_, u"고양이란")) {
        // The animal, not what is left of it in front of 이란.
        if (a.stem.size() != 6) continue;
        word_.rank[0] = word_.rank[place];
        // With one entry left, the loop ends after this reading is adjusted.
        word_.rankcount = 1;
      }
      Adjust(&a);
    }
  }

  // The steps build on each other. A known noun of two syllables with a kept copula and a full
  // syllable behind it goes from 20 to 9. With a dropped copula it gets 20 - 5 + 4 = 19, and the
  // ending 기 makes that 26.
  static void Adjust(KWord* a) {
    int score = a->score;
    // A tense mark halves the score, 20 to 10; the honorific alone takes 2 off.
    if (a->pomi != 0) score = (a->pomi & 7) != 0 ? score / 2 : score - 2;
    if (a->pattern == kVerbParticle) score += 3;
    if (a->tag == 'Z') score = a->pattern == kModifier ? score / 2 : score + 10;
    if (a->tag == 'N' && a->stem.size() == 2) {
      const bool pronoun = a->pattern == kNounParticle && HasLetter(a->dicinfo, 'P');
      // A kept copula doesn't count as a suffix here, so a noun of one syllable gets 7 with it and
      // 10 with a dropped one.
      const bool suffixed = (a->nsfx != 0 || a->vsfx != 0) && (a->vsfx != kCopula || a->joemtype == kDroppedCopula);
      score += pronoun ? -3 : suffixed ? 10 : 7;
    }
    if (a->vsfx != 0 && !(StartsWithOneOf(a->eomi, u"지") && IsOneOf(Last(a->stem), u"페"))) {
      if (StartsWithOneOf(a->eomi, u"나어") || a->vsfx != kCopula) {
        score += 5;
      } else {
        const bool plain = a->stem.size() >= 3 && a->joemtype != kDroppedCopula && !BeginsWithConsonant(a->eomi);
        score -= plain ? 11 : 5;
      }
    }
    if (a->josatype == 2 || a->josatype == 3) score += 4;
    // For an unknown stem, 110 replaces what was added up so far; later steps still add to it.
    if (a->josatype == 4 || a->josatype == 7) score = a->dicinfo != 0 ? score + 20 : 110;
    if ((a->joemtype >= 4 && a->joemtype <= 9) || a->joemtype == kDroppedCopula) {
      score += a->xverb.empty() ? 4 : 10;
      if (a->joemtype == kDroppedCopula && Equals(a->eomi, u"기")) score += 7;
    }
    if (a->joemtype == kBareConsonant) score += 4;
    if (a->xomi != 0) score += 4;
    // Keeps scores positive after the deductions.
    a->score = std::max(score, 1);
  }

  // How common the family name is if the word is written like the name of a person; else 0.
  static int NameFrequency(std::string_view text) {
    // A name is one syllable of family name and two of given name, six bytes in Johab.
    if (text.size() != 6 || !IsAllWide(text)) return 0;
    const int frequency = SurnameFrequency(First(text));
    return frequency >= 2 && IsGivenName(text.substr(2)) ? frequency : 0;
  }

  static bool IsGivenName(std::string_view name) {
    // Whole names are tried first. After that the last syllable selects a row, and the first one
    // must be in it: 소라 finds 소 in the row of 라.
    for (const std::u16string_view known :
         {u"예지", u"예다", u"재곤", u"수지", u"수만", u"순만", u"병만", u"성만", u"영만", u"상해", u"서여"}) {
      if (Equals(name, known)) return true;
    }
    struct Ending {
      char16_t last;
      std::u16string_view first;
    };
    constexpr Ending kEndings[] = {{u'아', u"경은윤민정선진금문성연영현상인원향병승동설"},
                                   {u'이', u"솔덕순송금숙경은윤민정선진문연영현상인원준명남"},
                                   {u'라', u"나미보사세소수주희아예유"},
                                   {u'은', u"궁경정성상승영종형동"},
                                   {u'나', u"두미세유예지하희수"},
                                   {u'한', u"종승영성태요경재진순명강"},
                                   {u'의', u"성상선경정"},
                                   {u'랑', u"미예혜"},
                                   {u'도', u"남병상형희"},
                                   {u'란', u"미애아주해혜희"},
                                   {u'련', u"수해혜"},
                                   {u'리', u"우유주"}};
    for (const Ending& ending : kEndings) {
      // No last syllable has two rows, so the first match decides.
      if (Last(name) == Johab(ending.last)) return IsOneOf(First(name), ending.first);
    }
    return false;
  }

  ZelmWord& word_;
  const Options& options_;
  FixedString<kMaxWord> text_;
};

}  // namespace

void ScoreWord(ZelmWord* word, Work* work) { Scorer(word, work).Run(); }

// Looks at the first syllable, so longer endings that begin with one of these count as well.
bool IsRareEnding(std::string_view ending) { return StartsWithOneOf(ending, u"길기군건단곤"); }

// Swaps neighbours until a pass moves nothing. Apart from a verb in front of a noun, equal scores
// keep their order, so the places given by earlier steps decide ties.
void SortRanking(ZelmWord* word) {
  for (bool moved = true; moved;) {
    moved = false;
    for (int i = 1; i < word->rankcount; ++i) {
      KWord& first = word->analyses[word->rank[i - 1]];
      const KWord& second = word->analyses[word->rank[i]];
      // A verb at 20 in front of a noun at 20 is raised to 21 and goes behind it, so the scores
      // show the order too.
      const bool verb_first = first.score == second.score && first.tag == 'V' && second.tag == 'N';
      if (first.score <= second.score && !verb_first) continue;
      // At the same score a noun is likelier.
      if (verb_first) ++first.score;
      std::swap(word->rank[i - 1], word->rank[i]);
      moved = true;
    }
  }
}

}  // namespace kavrin::wesra
