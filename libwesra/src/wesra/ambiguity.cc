/*
 * Decides which ranked analysis of a Korean word fits best, mostly by the words next to it. One
 * pass runs from left to right, so a word finds the one before it already treated and may reorder
 * or cut the ranking of the one behind it. The rules go from special to general, and the first
 * that settles a word ends its turn. The last word that isn't a mark then gets another look, and
 * after that the tags are rewritten from the lexicon codes. Throughout, a lower score is the
 * better one.
 */
#include "wesra/ambiguity.h"

#include <algorithm>
#include <utility>

#include "wesra/lexicon.h"

// Places are those of the ranking, from 0; only ranked analyses change places.
namespace kavrin::wesra {
namespace {

using WordList = std::u16string_view;  // separated by blanks

constexpr int kNone = -1;
constexpr uint8_t kCopula = 1;  // KWord::vsfx
constexpr uint8_t kHada = 2;
constexpr uint8_t kSikida = 5;
constexpr uint8_t kDroppedCopula = 15;  // KWord::joemtype

// Dependent nouns behind an ending that describes a noun.
constexpr WordList kBehindEul = u"수 때 것 데 지 적 줄 턱 터";
constexpr WordList kBehindEun = u"지 데 채 체 듯 것 이래 후 척 적 편 줄 점 중";
constexpr WordList kBehindNeun = u"듯 데 것 척 편 중";
// Auxiliary verbs behind an ending.
constexpr WordList kBehindEo =
    u"보 있 가 가지 나가 나오 내 내려가 놓 달 대 두 드리 들 들어가 먹 바치 버릇하 버리 보이 부치 붙이 빠지 쌓 오 "
    u"자빠지 "
    u"젖히 제끼 제치 주 치우 터지";
constexpr WordList kBehindGo = u"계시 들 싶 싶어하 있 지";
constexpr WordList kBehindGe = u"되 하";
constexpr WordList kNegations = u"않 못하 아니하 말";
constexpr WordList kNumerals =
    u"한 두 세 네 다섯 여섯 일곱 여덟 아홉 서너 너덧 대여섯 예닐곱 열 스무 서른 마흔 쉰 예순 일흔 여든 아흔";
constexpr WordList kRareFinals = u"대 래 소 세 요 마 련 매 어라";
constexpr WordList kNoModifiers =
    u"일이 적이 도시 자연 원 듯이 콩 고리 매매 무장 연방 오랜만에 모로 이에서 이에 아이 이후 후 향후";

constexpr WordList kForEul = u"을 ㄹ";
constexpr WordList kForEun = u"은 ㄴ";
constexpr WordList kForEo = u"어 아 어도 아도 어야 아야 어서 아서";
constexpr WordList kFinals =
    u"다 는다 은다 습니다 라 어라 으라 자 니 느냐 으냐 냐 습니까 을까 나 네 군 는군 구나 는구나 오 으오 소 세 으세 "
    u"십시오 "
    u"으십시오 을게 을걸 는걸 은걸 어요 아요 지요 네요 군요 는군요 나요 을까요 을게요 은가 는가 은가요 는가요 래 대 마 "
    u"련 매 요";

bool IsListed(std::string_view text, WordList list) {
  if (text.empty()) return false;
  while (!list.empty()) {
    const WordList word = list.substr(0, list.find(u' '));
    if (Equals(text, word)) return true;
    // The last entry has no blank behind it. With "을 ㄹ" the first round removes two characters,
    // and in the second min holds the step to the single one that is left.
    list.remove_prefix(std::min(list.size(), word.size() + 1));
  }
  return false;
}

bool IsAdverb(uint8_t code) { return HasLetter(code, 'B'); }
bool IsDeterminer(uint8_t code) { return HasLetter(code, 'D'); }
bool IsInterjection(uint8_t code) { return CodeLetters(code) == "L"; }
bool IsFinal(const KWord& a) { return IsListed(a.eomi, kFinals); }
bool IsBareNoun(const KWord& a) { return a.pattern == kNoun; }
bool IsNoun(const KWord& a) { return a.tag == 'N' && a.origin == kOrdinary; }
bool IsVerb(const KWord& a) { return a.pattern == kVerb || a.pattern == kVerbParticle; }
bool IsTransitive(const KWord& a) {
  return a.vsfx == kHada || a.vsfx == kSikida || Equals(a.xverb, u"하") ||
         (a.tag == 'V' && (HasLetter(a.dicinfo, 'T') || HasLetter(a.dicinfo, 'C')));
}
bool IsMark(const KWord& a) { return a.tag == 'q' || a.tag == 'Q'; }

// The code of a verb that isn't an auxiliary one here.
uint8_t WithoutAuxiliary(uint8_t code) {
  // Several codes share a target, as 57, 58 and 87 do with 14, so the result doesn't tell which
  // one it was. Codes outside the table come back as they are.
  constexpr std::pair<uint8_t, uint8_t> kCodes[] = {{40, 15}, {61, 15}, {57, 14}, {58, 14}, {87, 14},
                                                    {59, 16}, {64, 28}, {67, 30}, {72, 13}, {79, 13},
                                                    {81, 32}, {84, 75}, {86, 60}, {93, 24}};
  for (const auto& [with, without] : kCodes) {
    if (code == with) return without;
  }
  return code;
}

// A word and its ranking.
class Reading {
 public:
  Reading(ZelmWord* word, const Options& options) : word_(*word), text_(word->text) {
    if (options.input_code == kKscCode) KscToJohab(&text_);
  }

  int count() const { return word_.rankcount; }
  KWord& operator[](int place) const { return word_.analyses[word_.rank[place]]; }
  KWord& best() const { return (*this)[0]; }
  bool Is(std::u16string_view text) const { return Equals(text_, text); }
  std::string_view text() const { return text_; }

  template <typename Test>
  int Find(Test test) const {
    for (int place = 0; place < count(); ++place) {
      if (test((*this)[place])) return place;
    }
    return kNone;
  }
  int FindVerb(WordList stems) const {
    return Find([stems](const KWord& a) { return a.tag == 'V' && IsListed(a.stem, stems); });
  }

  // The one that comes forward takes the better score along.
  void Swap(int first, int second) const {
    // Places out of range, kNone among them, change nothing. Callers can therefore pass on a
    // search that failed or ask for a third reading that isn't there.
    if (first == second || first < 0 || second < 0 || first >= count() || second >= count()) return;
    std::swap(word_.rank[first], word_.rank[second]);
    // With scores 10 and 14, the analysis that comes forward ends up with 10 and the other with
    // 14, so these two places stay in order of score.
    if ((*this)[first].score > (*this)[second].score) std::swap((*this)[first].score, (*this)[second].score);
  }
  void Promote(int place) const { Swap(0, place); }
  void Keep() const { word_.rankcount = std::min(word_.rankcount, 1); }
  void PromoteAlone(int place) const {
    Promote(place);
    Keep();
  }
  // Takes an analysis out of the ranking.
  void Drop(int place) const {
    // The dropped index moves behind the others: 0 1 2 without place 1 becomes 0 2 1 with a count
    // of two. What followed is now one place further up, so a loop that goes on after a Drop has
    // to step back.
    std::rotate(word_.rank + place, word_.rank + place + 1, word_.rank + count());
    --word_.rankcount;
  }
  // Reads a word behind a mark as the particle that it may be.
  bool KeepParticle() const {
    for (int i = 1; i < word_.count; ++i) {
      if (word_.analyses[i].tag != 'j') continue;
      word_.rank[0] = static_cast<uint8_t>(i);
      word_.rankcount = 1;
      return true;
    }
    return false;
  }

 private:
  ZelmWord& word_;
  FixedString<kMaxWord> text_;
};

class Resolver {
 public:
  explicit Resolver(Work* work) : out_(work->out), options_(work->options) {}

  void Run() {
    // Marks at the end are passed over, but never the first word. An empty sentence gives -1,
    // which the loop below and the check before ResolveLast both let through without touching a
    // word.
    last_ = out_.count - 1;
    while (last_ > 0 && out_.words[last_].count > 0 && out_.words[last_].analyses[0].tag == 'q') --last_;
    for (int i = 0; i < out_.count; ++i) {
      if (out_.words[i].rankcount > 0) Resolve(i);
    }
    if (last_ > 0 && out_.words[last_].rankcount > 0) ResolveLast();
    // This has to wait until all words are resolved, because the rules ask for tags such as N and
    // Z, which SetTag may replace.
    for (int i = 0; i < out_.count; ++i) {
      for (int k = 0; k < out_.words[i].rankcount; ++k) SetTag(&out_.words[i].analyses[out_.words[i].rank[k]]);
    }
  }

 private:
  Reading At(int i) const { return Reading(&out_.words[i], options_); }
  // The best analysis of a word; an empty one beyond the sentence.
  const KWord& BestAt(int i) const {
    static const KWord kNothing;
    // A word without a ranking gives the empty analysis too. Its stem, ending and particle match
    // no list, so rules can ask about neighbours without checking first.
    const KWord* best = i >= 0 && i < out_.count ? out_.words[i].best() : nullptr;
    return best == nullptr ? kNothing : *best;
  }

  void Resolve(int i) {
    const Reading word = At(i);
    if (i > 0 && ResolveCounter(word, BestAt(i - 1))) return;
    if (ResolveExpression(i, word)) return;
    if (i < last_ && word.count() > 0 && ResolveEnding(word, At(i + 1), BestAt(i - 1), i + 1 == out_.count - 1)) return;
    const KWord& before = BestAt(i - 1);
    if (i > 0 && IsMark(before) && !(before.stem.view() == ",") && word.KeepParticle()) return;
    if (word.count() < 2) return;
    DropRareForms(i, word);
    if (word.best().pattern == kModifier && ResolveModifier(i, word)) return;
    // A closing ending is unlikely in the middle of a sentence, so the first analysis without one
    // comes forward. The others stay in the ranking.
    if (i < last_ && IsFinal(word.best())) {
      if (const int open = word.Find([](const KWord& a) { return !IsFinal(a); }); open != kNone) {
        return word.Promote(open);
      }
    }
    // The count is asked again since DropRareForms may have left one analysis, and the rules that
    // follow read place 1 unchecked.
    if (word.count() < 2 || ResolveAlone(word)) return;
    ResolveAmongOthers(i, word);
  }

  // 세 마리: a dependent noun behind a number.
  static bool ResolveCounter(const Reading& word, const KWord& before) {
    const int place = word.Find([](const KWord& a) { return IsBareNoun(a) && HasLetter(a.dicinfo, 'U'); });
    // ResolveModifier can have given the word before its D, which is one reason to go from left to
    // right: 세 gets the tag first, then 마리 finds it.
    const bool number = (before.tag == 'D' && IsListed(before.stem, kNumerals)) ||
                        (IsBareNoun(before) && (before.subtag == '@' || HasLetter(before.dicinfo, 'M')));
    if (place == kNone || !number) return false;
    word[place].tag = 'U';
    word.PromoteAlone(place);
    return true;
  }

  bool ResolveExpression(int i, const Reading& word) const {
    const KWord& before = BestAt(i - 1);
    if (i > 0 && (Equals(before.josa, u"에") || At(i - 1).Is(u"데"))) {
      const bool second = word.Is(u"대한") || word.Is(u"따라서");
      if (second || word.Is(u"따라")) {
        // Behind 에, 대한 and 따라서 take their second analysis and 따라 its third. If there aren't that
        // many, Swap does nothing and Keep leaves the best one.
        word.Swap(0, second ? 1 : 2);
        word.Keep();
        return true;
      }
      if (Equals(word.best().stem, u"비하")) {
        word.PromoteAlone(word.Find(IsVerb));
        return true;
      }
    }
    // A verb in 기 gives way to a noun reading, unless the next word is one that goes with the verb
    // form, as in 먹기 위하여.
    if (i + 1 < out_.count && word.best().pattern == kVerb && Equals(word.best().eomi, u"기") &&
        !IsListed(BestAt(i + 1).stem, u"위하 바라 전 때문")) {
      if (const int noun = word.Find(IsNoun); noun > 0) {
        word.PromoteAlone(noun);
        return true;
      }
    }
    if (i == 0 || word.best().tag != 'N') return false;
    const bool by = Equals(word.best().stem, u"인해") && IsListed(before.josa, u"으로 로");
    const bool through = Equals(word.best().stem, u"통한") && IsListed(before.josa, u"을 를");
    if (!by && !through) return false;
    word.Swap(0, 1);
    word.Keep();
    return true;
  }

  // The ending of a word and what the next one can be. True when that decides the word.
  static bool ResolveEnding(const Reading& word, const Reading& next, const KWord& before, bool next_is_last) {
    if (next.count() == 0) return false;
    const bool noun_follows = next.Find(IsNoun) != kNone;
    // Settles both words at once: 먹을 수 keeps the ending 을 and the noun 수. The tag is set before
    // the promotion, after which the place may belong to another analysis.
    const auto dependent_noun = [&](int place, WordList nouns) {
      const int noun = next.Find([nouns](const KWord& a) { return IsNoun(a) && IsListed(a.stem, nouns); });
      if (noun == kNone) return false;
      if (next[noun].dicinfo != 1) next[noun].tag = 'U';
      word.PromoteAlone(place);
      next.PromoteAlone(noun);
      return true;
    };
    const auto auxiliary = [&](int place, WordList verbs, char tag) {
      const int verb = next.FindVerb(verbs);
      if (verb == kNone) return false;
      word[place].dicinfo = WithoutAuxiliary(word[place].dicinfo);
      next[verb].tag = tag;
      word.PromoteAlone(place);
      // 보다 is also the particle for "than", so it keeps its other readings unless it is the very
      // last word, marks included.
      if (!next.Is(u"보다") || next_is_last) next.PromoteAlone(verb);
      return true;
    };

    // The ranked endings are tried in turn, and the first that fits the next word decides. Some
    // branches also return true after a mere Drop, which ends the word's turn as well.
    for (int place = 0; place < word.count(); ++place) {
      KWord& a = word[place];
      const std::string_view ending = a.eomi;
      const bool adjective = HasLetter(a.dicinfo, 'J');
      if (ending.empty()) continue;
      if (IsListed(ending, kForEul)) {
        if (dependent_noun(place, kBehindEul)) return true;
        // With no noun behind it this ending has nothing to describe, so the reading goes,
        // provided another one is left.
        if (word.count() >= 2 && !noun_follows) {
          word.Drop(place);
          return true;
        }
      } else if (IsListed(ending, kForEun)) {
        if (dependent_noun(place, kBehindEun)) return true;
        if (word.count() < 2) continue;
        if (!noun_follows) {
          word.Drop(place);
          return true;
        }
        if (adjective && (IsBareNoun(before) || IsListed(before.josa, u"이 가"))) {
          word.PromoteAlone(place);
          return true;
        }
        if ((adjective && IsBareNoun(word.best())) ||
            (!adjective && place > 0 && a.vsfx == kCopula && a.dicinfo == 0)) {
          word.Promote(place);
        }
      } else if (Equals(ending, u"는")) {
        if (dependent_noun(place, kBehindNeun)) return true;
        // Unlike the branches above, this one goes on with the remaining analyses, and place--
        // makes up for the shift in Drop. Stems of one syllable, two bytes, are kept.
        if (word.count() >= 2 && a.stem.size() >= 4 && !noun_follows) word.Drop(place--);
      } else if (IsListed(ending, kForEo)) {
        if (auxiliary(place, kBehindEo, 'W')) return true;
      } else if (Equals(ending, u"고")) {
        if (auxiliary(place, kBehindGo, 'W')) return true;
      } else if (Equals(ending, u"게")) {
        if (const int verb = next.FindVerb(kBehindGe); verb != kNone) {
          word.PromoteAlone(place);
          next.PromoteAlone(verb);
          return true;
        }
      } else if (IsListed(ending, u"러 으러 려 으려")) {
        const bool purpose = IsListed(ending, u"러 으러");
        // Behind 러 the next verb keeps its full meaning, as in 사러 간다, and gets V. Behind 려 it only
        // helps the first verb and gets W.
        if (auxiliary(place, purpose ? u"가 오" : u"하 들", purpose ? 'V' : 'W')) return true;
        if (word.count() >= 2) word.Drop(place--);
      }
    }
    return false;
  }

  // Forms that are likelier something else lose the ranking, some only in the middle of a sentence.
  void DropRareForms(int i, const Reading& word) const {
    const std::string_view next = BestAt(i + 1).stem;
    const bool called = i == 0 && (next == "," || next == "!");
    for (int place = 0; place < word.count(); ++place) {
      KWord& a = word[place];
      const bool particle = Equals(a.josa, u"요") || (IsListed(a.josa, u"아 야") && !called);
      const bool ending = IsListed(a.eomi, kRareFinals);
      if (!particle && !ending) continue;
      // The penalty stays even where the analysis isn't dropped: a rare ending may still close the
      // sentence, and a lone reading is never taken away.
      a.score += 30;
      if ((particle || i != last_) && word.count() > 1) word.Drop(place--);
    }
    if (word.count() > 2 && word[1].score > word[2].score) word.Swap(1, 2);
  }

  bool ResolveModifier(int i, const Reading& word) const {
    KWord& best = word.best();
    if (IsListed(word.text(), kNoModifiers)) {
      word.Swap(0, 1);
      word.Keep();
      return true;
    }
    // The first kind that fits wins, and other codes leave the tag alone. ResolveCounter looks for
    // the D when the next word has its turn.
    best.tag = IsAdverb(best.dicinfo)         ? 'B'
               : IsDeterminer(best.dicinfo)   ? 'D'
               : IsInterjection(best.dicinfo) ? 'L'
                                              : best.tag;
    const bool has_next = i + 1 < out_.count && out_.words[i + 1].rankcount > 0;
    if (best.tag == 'B') {
      if (word.Is(u"게") || word.Is(u"이어")) {
        word.Swap(0, word.Is(u"게") ? 2 : 1);
        word.Keep();
        return true;
      }
      if (!has_next) return false;
      const Reading next = At(i + 1);
      // An adverb wants something to modify, so the first adverb or adjective among the next
      // word's analyses comes forward. The adverb itself is settled only if that word then reads
      // as a verb.
      next.Promote(next.Find([](const KWord& a) {
        return a.tag == 'B' || (a.pattern != kModifier && IsAdverb(a.dicinfo)) || HasLetter(a.dicinfo, 'J');
      }));
      if (next.best().tag != 'V') return false;
      word.Keep();
      return true;
    }
    if (best.tag == 'L') {
      const std::string_view next = BestAt(i + 1).stem;
      if (out_.count > 1 && next != "," && next != "!") word.Swap(0, 1);
      word.Keep();
      return true;
    }
    if (best.tag != 'D') return false;
    if (has_next) {
      const Reading next = At(i + 1);
      const int noun = next.Find([](const KWord& a) { return IsNoun(a) && CodeLetters(a.dicinfo) != "P"; });
      next.Promote(noun);
      if (noun != kNone && IsBareNoun(next.best())) {
        word.Keep();
        next.Keep();
        return true;
      }
    }
    // Also reached when the next word's noun carries a particle. The false below lets the later
    // rules judge the new order.
    if (word.count() > 1 && !IsBareNoun(word[1])) word.Swap(0, 1);
    return false;
  }

  // By the word itself; it has two analyses at least.
  static bool ResolveAlone(const Reading& word) {
    const KWord& best = word.best();
    const KWord& second = word[1];
    // A search that found nothing still counts as a decision: the order stays as it is and
    // ResolveAmongOthers is skipped.
    const auto promote = [&word](int place, bool alone = false) {
      word.Promote(place);
      if (alone) word.Keep();
      return true;
    };
    if (IsBareNoun(best) && best.nsfx == 0 && second.pattern == kNounParticle && Equals(second.josa, u"의")) {
      return promote(1);
    }
    if (best.pattern == kNounParticle && Equals(best.josa, u"하고")) {
      const int verb = word.Find([](const KWord& a) { return a.pattern == kNounEnding && a.dicinfo != 0; });
      if (verb != kNone) return promote(verb, true);
    }
    if (best.pattern == kVerbAuxiliary) return promote(word.Find(IsVerb));
    if (best.pattern == kNounEnding && Equals(best.eomi, u"기로")) {
      return promote(word.Find([](const KWord& a) { return IsListed(a.josa, u"으로 로"); }));
    }
    if (best.pattern == kNounVerb) return promote(word.Find([](const KWord& a) { return a.pattern == kNounParticle; }));
    if (best.pattern == kVerb) {
      if (IsBareNoun(second) && IsListed(best.eomi, u"ㅁ 음")) return promote(1, true);
      if (word.Is(u"도시는") || word.Is(u"가진")) word.Swap(0, 1);
    }
    // The ranking is read afresh, since the swap above may have changed places while best and
    // second still refer to the analyses from before.
    if (word.best().vsfx == kCopula && word[1].vsfx == kCopula && word.best().joemtype == kDroppedCopula &&
        word.best().stem.size() == 4) {
      word.Swap(0, 1);
    }
    return false;
  }

  void ResolveAmongOthers(int i, const Reading& word) const {
    const KWord& before = BestAt(i - 1);
    const KWord& next = BestAt(i + 1);
    // The place holds only while nothing is reordered. The branches that change the order before
    // its last use all return.
    const int noun = word.Find(IsNoun);
    if (i > 0) {
      // Six bytes are three syllables, as in 사회적, which describes the noun behind it.
      const bool adjectival = before.nsfx == 0 && before.stem.size() == 6 && Last(before.stem) == Johab(u'적');
      if ((before.pattern == kModifier && adjectival) || (IsBareNoun(before) && (adjectival || before.nsfx == 2))) {
        return word.Promote(noun);
      }
    }
    if (i < last_) {
      const bool negated = IsListed(next.stem, kNegations);
      if (Equals(word.best().eomi, u"지") && !negated) return word.Swap(0, 1);
      if (Equals(word[1].eomi, u"지도") && negated) {
        word.Swap(0, 1);
        return word.Keep();
      }
      // One adverb in between is looked past, so the verb may stand two words on. Neither word has
      // had its own turn yet.
      const KWord& verb = next.tag == 'Z' && IsAdverb(next.dicinfo) ? BestAt(i + 2) : next;
      // 을 can be an ending or mark an object. Before a transitive verb the reading as a particle
      // is preferred.
      if (Equals(word.best().eomi, u"을") && IsTransitive(verb)) {
        const auto is_object = [](const KWord& a) { return a.pattern == kNounParticle && Equals(a.josa, u"을"); };
        return word.Promote(word.Find(is_object));
      }
    }
    if (i > 0) {
      const auto is_verb = [](const KWord& a) { return a.tag == 'V' && a.dicinfo != 0; };
      // A noun is expected behind an ending that describes one. The rule applies only if the noun
      // and a rival verb both have a lexicon code.
      if (IsListed(before.eomi, u"은 을 는 던 ㄴ ㄹ") && noun != kNone && word[noun].dicinfo != 0 &&
          word.Find(is_verb) != kNone) {
        return word.Promote(noun);
      }
      if (before.tag == 'N' && Equals(before.josa, u"을")) word.Promote(word.Find(IsTransitive));
    }
    if (i + 1 < out_.count && IsBareNoun(word.best()) && !IsMark(next) && word[1].pattern == kNounParticle &&
        next.tag != 'N') {
      word.Swap(0, 1);
      word.Keep();
    }
    if (word.count() > 1 && ((word.best().pattern == kNounEnding && word[1].pattern == kNounParticle) ||
                             (word.best().pattern == kNounParticle && word[1].pattern == kNounEndingParticle))) {
      return word.Keep();
    }
    if (word.Is(u"누가")) word.Swap(0, 2);
  }

  // A sentence ends with an ending that can end one, or with a noun.
  void ResolveLast() const {
    // A sentence of one word doesn't get here, as last_ is then 0. If neither a closing ending nor
    // a noun turns up, the promotion has no effect.
    const Reading word = At(last_);
    if (IsFinal(word.best()) || IsBareNoun(word.best())) return;
    const int final = word.Find(IsFinal);
    word.Promote(final != kNone ? final : word.Find(IsNoun));
  }

  static void SetTag(KWord* a) {
    const std::string_view letters = CodeLetters(a->dicinfo);
    // W and U come from the words around, which the code alone can't show, so they must survive.
    if (a->tag == 'W' || a->tag == 'U') return;
    if (letters.size() == 1 && a->pattern != kNounVerb) {
      // The letters T, J, I, C and S all become V, while another single letter is itself the tag.
      a->tag = std::string_view("TJICS").find(letters[0]) != std::string_view::npos ? 'V' : letters[0];
      if (a->dicinfo == kCompoundCode) a->tag = 'N';
    } else if (IsAdverb(a->dicinfo)) {
      a->tag = 'B';
    } else if (IsDeterminer(a->dicinfo)) {
      a->tag = 'D';
    }
  }

  ZelmOut& out_;
  const Options& options_;
  int last_ = 0;  // the last word that isn't a mark
};

}  // namespace

void ResolveAmbiguity(Work* work) { Resolver(work).Run(); }

}  // namespace kavrin::wesra
