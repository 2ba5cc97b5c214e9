#include "hwr/optimalpath/latinsigns.h"

#include <algorithm>

namespace kavrin::hwr {

namespace {

// Tuned on words and texts that many people printed.
constexpr int32_t kUsual = 650;     // in its usual places
constexpr int32_t kInNumber = 600;  // there, behind a digit
constexpr int32_t kSlash = 50;
constexpr int32_t kSlashInWords = 950;  // "and/or"
constexpr int32_t kInAddress = 350;     // a full stop, which is likelier there than a hyphen
constexpr int32_t kSeldom = 1300;
constexpr int32_t kOdd = 2440;   // anywhere else
constexpr int32_t kRare = 120;   // more, for a sign that few texts have
constexpr int32_t kBeside = 30;  // more, for two signs together

constexpr int32_t kWithin = 1350;     // more, for an apostrophe among letters that seldom have one
constexpr int32_t kStopWithin = 700;  // and for a full stop: "home.org"
constexpr int32_t kName = 1090;       // instead, in "O'Brien"
constexpr int32_t kInitials = 600;    // less, for a full stop in "U.S.A."

constexpr int32_t kBracket = 100;
constexpr int32_t kBrackets = 780;     // less: a pair around a word seldom comes by chance
constexpr int32_t kListBracket = 250;  // less: "(a)", "1)"
constexpr int32_t kOddBracket = 340;   // a misread letter

// Places are pairs of neighbours: "a" is any letter, "0" any digit, a blank the word's end.
struct Places {
  std::u16string_view signs;
  std::u16string_view usual;
  std::u16string_view seldom;
  bool is_rare = false;
};
constexpr Places kPlaces[] = {
    {u".", u"a 0 00", u"aaa00a 0"},
    {u",", u"a 0 00", u""},
    {u"?!", u"a 0 ", u"  "},
    {u":", u"a 0 00", u"  "},
    {u";", u"a 0 ", u"  "},
    {u"'", u"aa0a", u" aa  00 "},
    {u"-", u"aa00 0", u"a00a  a 0 "},
    {u"\"", u" aa  00 ", u""},
    {u"([{", u" a 0", u"a00 "},
    {u")]}", u"a 0 00", u"0a  "},
    {u"/", u"00aa", u"  "},
    {u"+", u"00   0", u"0 a00aaa", true},
    {u"=*", u"00  ", u" 00 a00aaa", true},
    {u"<>", u"00  ", u" 00  aa ", true},
    {u"%", u"0 ", u"  "},
    {u"$#", u" 0", u"  "},
    {u"&", u"  aa", u"00", true},
    {u"@", u"aa  ", u" 0", true},
    {u"_", u"", u"aa00  ", true},
    {u"~^`|\\", u"", u"   a 000", true},
};
static_assert(std::all_of(std::begin(kPlaces), std::end(kPlaces), [](const Places& places) {
  return places.usual.size() % 2 == 0 && places.seldom.size() % 2 == 0;
}));

constexpr WideChar kAny = u'*';  // not known yet, or another sign

WideChar NeighbourOf(WideChar c) { return LatinSigns::IsLetter(c) ? u'a' : LatinSigns::IsDigit(c) ? u'0' : kAny; }

bool Has(std::u16string_view places, WideChar before, WideChar after) {
  for (size_t i = 0; i < places.size(); i += 2) {
    if ((before == kAny || before == places[i]) && (after == kAny || after == places[i + 1])) return true;
  }
  return false;
}

constexpr std::u16string_view kOpening = u"([{<";
constexpr std::u16string_view kClosing = u")]}>";
bool IsBracket(WideChar c) { return kOpening.find(c) != kOpening.npos || kClosing.find(c) != kClosing.npos; }

int32_t CostOf(WideChar sign, WideChar before, WideChar after) {
  for (const Places& places : kPlaces) {
    if (places.signs.find(sign) == places.signs.npos) continue;
    const int32_t rare = places.is_rare ? kRare : 0;
    if (Has(places.usual, before, after)) {
      if (IsBracket(sign)) return kBracket;
      // As dear as a comma until a digit stands behind it, or lines without one would be given up.
      if (sign == u'/') return before == u'a' ? kSlashInWords : after == u'0' ? kSlash : kInNumber;
      if (sign == u'+' && before == u' ' && after != u' ') return 0;  // "+44" is likelier than "t44"
      return rare + (before == u'0' ? kInNumber : kUsual);
    }
    return rare + (Has(places.seldom, before, after) ? kSeldom : kOdd);
  }
  return kOdd;
}

// What its last sign costs more now that it's known what stands behind.
int32_t CostOfNext(std::u16string_view word, WideChar after) {
  const WideChar before = word.size() > 1 ? NeighbourOf(word[word.size() - 2]) : u' ';
  return CostOf(word.back(), before, after) - CostOf(word.back(), before, kAny);
}

// Full stops join letters in "e.g.", "www.example.com" and "me@example.com", seldom elsewhere. Tells what one costs
// more now that another letter stands behind `word`.
int32_t CostOfJoint(std::u16string_view word) {
  const size_t stop = word.rfind(u'.');
  if (stop == word.npos || stop == 0 || stop + 2 < word.size() || !LatinSigns::IsLetter(word[stop - 1])) return 0;
  const bool is_initial = stop == 1 || LatinSigns::IsSign(word[stop - 2]);
  const bool is_address = word.substr(0, 4) == u"www." || word.find(u'@') != word.npos;
  const bool is_next = stop + 1 == word.size();
  if (is_address) return is_next ? kInAddress - kSeldom : 0;
  if (!is_next) return is_initial ? kInitials : 0;  // "J.Smith" lacks a space
  return is_initial ? -kInitials : kStopWithin;
}

// Whether a word, or the beginning of one, is among those of a text with blanks around them.
bool IsAmong(std::u16string_view words, std::u16string_view word, bool is_whole) {
  for (size_t at = words.find(word); at != words.npos; at = words.find(word, at + 1)) {
    if (words[at - 1] == u' ' && (!is_whole || words[at + word.size()] == u' ')) return true;
  }
  return false;
}

// What an apostrophe costs more by the letters around it: nothing in "Max's", and in "l'eau" or "Ankara'da" where that
// is usual.
int32_t CostOfApostrophe(std::u16string_view word, LatinSigns::Apostrophes use) {
  const size_t at = word.rfind(u'\'');
  if (at == word.npos || at == 0 || at + 1 == word.size() || use.before_endings) return 0;
  if (IsAmong(u" s t d m ll re ve ", word.substr(at + 1), false)) return 0;
  const std::u16string_view before = word.substr(0, at);
  if (use.elides && IsAmong(u" l d c j m n s t qu un all dall dell nell sull quest ", before, true)) return 0;
  return IsAmong(u" o d l ", before, true) ? kName : kWithin;
}

int32_t CostOfBrackets(std::u16string_view word) {
  const size_t opening = word.find_first_of(kOpening);
  const size_t closing = word.find_last_of(kClosing);
  if (opening == word.npos && closing == word.npos) return 0;
  const bool is_pair = opening < closing && closing != word.npos && closing - opening > 1 &&
                       kOpening.find(word[opening]) == kClosing.find(word[closing]);
  const auto size = word.size();
  if (is_pair) return opening > 0 ? 0 : -kBrackets - (size == 3 ? kListBracket : 0);
  if (opening == word.npos && size == 2) return -kListBracket;
  // Others stand around several words.
  const bool is_edge = closing == word.npos ? opening == 0 : opening == word.npos;
  return is_edge ? 0 : kOddBracket;
}

}  // namespace

int32_t LatinSigns::CostOfLast(std::u16string_view word, Apostrophes use) {
  const WideChar last = word.back();
  const int32_t apostrophe = IsLetter(last) ? CostOfApostrophe(word, use) : 0;
  word.remove_suffix(1);
  const WideChar before = word.empty() ? u' ' : NeighbourOf(word.back());
  int32_t cost = !word.empty() && IsSign(word.back()) ? CostOfNext(word, NeighbourOf(last)) : 0;
  if (IsLetter(last)) cost += CostOfJoint(word) + apostrophe - CostOfApostrophe(word, use);
  if (IsSign(last)) cost += CostOf(last, before, kAny) + (before == kAny ? kBeside : 0);
  return cost;
}

int32_t LatinSigns::CostOfEnd(std::u16string_view word) {
  return CostOfBrackets(word) + (IsSign(word.back()) ? CostOfNext(word, u' ') : 0);
}

}  // namespace kavrin::hwr
