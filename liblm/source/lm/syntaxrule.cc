/*
 * Turns English words into the form that a language model counts, driven by tables built at
 * compile time. The rules name sets of unit classes; kSteps spreads them into one entry for each
 * state and class, and kClassOf gives the class of an ASCII unit. ParseEnglishSyntax walks a word
 * through both tables and writes the output as it goes, and Run applies it to the words of each
 * node and splits the results at spaces. A new kind of unit needs a class, a place in kClassOf and
 * rules, or words that hold it are refused.
 */
#include "lm/syntaxrule.h"

#include <array>
#include <string_view>
#include <utility>

// A finite automaton over the units of a word and a closing zero. Letters are copied, marks between letters become a
// space and others vanish, a number is written where it ends.

namespace kavrin::lm {
namespace {

// Classes of units, disjoint; a rule takes a set of them.
enum UnitClass : uint32_t {
  // The position of a single bit is the class number, and thus the column in kSteps: kDigit is 1
  // << 5 and has column 5.
  kEnd = 1 << 0,
  kSpace = 1 << 1,
  kUpper = 1 << 2,
  kSmallS = 1 << 3,  // may follow a word in capitals
  kOtherLower = 1 << 4,
  kDigit = 1 << 5,
  kDot = 1 << 6,
  kBreakOperator = 1 << 7,  // * , / =
  kOtherBreak = 1 << 8,     // & ' : < > @ ^ _
  kJoining = 1 << 9,        // + - ~
  kHash = 1 << 10,
  kMoney = 1 << 11,  // $ %
  kQuestion = 1 << 12,
  kOtherClosing = 1 << 13,  // ! " ( ) ; [ ] ` { }

  // From here on the names are unions for use in rules. They have no column of their own and can't
  // serve as the class of a unit.
  kLower = kSmallS | kOtherLower,
  kBreak = kDot | kBreakOperator | kOtherBreak,
  kClosing = kQuestion | kOtherClosing,
  kCurrency = kHash | kMoney,
  kSign = kCurrency | kJoining,
  kStart = kBreak | kClosing,
  kMark = kStart | kSign,
  kOperator = kBreakOperator | kJoining,
  kSuffix = kMoney | kQuestion,
};
// One more than the highest single bit, 13. It must grow with a new class, as the loops that build
// the tables stop here; it also marks units without a class.
constexpr int kClasses = 14;

// The order of the states is free except that kStates must come last, as it gives the number of
// rows. A word can end only in a state that has a rule for kEnd; kLastOperator has none, so "a1+"
// is refused.
enum State : uint8_t {
  kRefused,  // no way on
  kBegin,
  kLeadingSpace,
  kCapital,       // a word's one capital
  kWord,          // a small letter last
  kCapitals,      // two or more
  kCapitalsS,     // and a small s
  kBetweenWords,  // marks and spaces after a word
  // Letters can't follow directly: "abc!def" is refused, while in "abc! def" the space leads on to
  // kBetweenWords, from where a new word may start.
  kAfterClosing,  // a closing mark after a word
  kAfterCurrency,
  kAfterJoining,
  // Has no rule for letters, unlike kNumber. That is why "3rd" passes and "ab12cd" doesn't.
  kLastNumber,  // digits after a word end it
  kLastSuffix,
  kLastOperator,
  kLastDot,
  // One mark may stand before a word, as in "(abc". A second leads to kMarks, which takes only
  // further marks or the end, so "((a" is refused.
  kOneMark,  // in front of everything
  kMarks,
  // Differs from kOneMark in that digits may follow: "$5" is a number, "(5" is refused.
  kOneSign,
  kNumber,  // in front of a word
  kNumberSuffix,
  kNumberOperator,
  kNumberDot,
  kAccepted,
  kStates,
};

// Values are bits, so that one step can write several things: kNum | kUnit on the r of "3rd" gives
// "<num>r".
enum Output : uint8_t { kNothing = 0, kUnit = 1, kGap = 2, kNum = 4, kSym = 8 };  // written in the order num, gap, unit

struct Rule {
  State from;
  uint32_t units;
  State to;
  // An int because joining two Output values with | yields one, which wouldn't convert back to the
  // enum by itself.
  int output = kNothing;
};

// "a-1" runs from kBegin to kWord and writes a, then to kAfterJoining and kLastNumber without
// output, and the end writes "<num>". A gap is written with the letter after it, not with the
// mark, so "U.S.A." becomes "U S A" with no space at the end. If two rules covered the same state
// and class, the later one would win silently.
constexpr Rule kRules[] = {
    {kBegin, kSpace, kLeadingSpace},
    {kBegin, kUpper, kCapital, kUnit},
    {kBegin, kLower, kWord, kUnit},
    {kBegin, kStart, kOneMark},
    {kBegin, kSign, kOneSign},
    {kBegin, kDigit, kNumber},

    {kLeadingSpace, kUpper, kCapital, kUnit},
    {kLeadingSpace, kLower, kWord, kUnit},

    {kCapital, kEnd, kAccepted},
    {kCapital, kSpace | kBreak, kBetweenWords},
    {kCapital, kClosing, kAfterClosing},
    {kCapital, kCurrency, kAfterCurrency},
    {kCapital, kDigit, kLastNumber},
    {kCapital, kJoining, kAfterJoining},
    {kCapital, kUpper, kCapitals, kUnit},
    {kCapital, kLower, kWord, kUnit},

    {kWord, kEnd, kAccepted},
    {kWord, kSpace | kBreak, kBetweenWords},
    {kWord, kClosing, kAfterClosing},
    {kWord, kCurrency, kAfterCurrency},
    {kWord, kDigit, kLastNumber},
    {kWord, kJoining, kAfterJoining},
    {kWord, kLower, kWord, kUnit},

    {kCapitals, kEnd, kAccepted},
    {kCapitals, kSpace | kBreak, kBetweenWords},
    {kCapitals, kClosing, kAfterClosing},
    {kCapitals, kCurrency, kAfterCurrency},
    {kCapitals, kDigit, kLastNumber},
    {kCapitals, kJoining, kAfterJoining},
    {kCapitals, kUpper, kCapitals, kUnit},
    {kCapitals, kSmallS, kCapitalsS, kUnit},

    {kCapitalsS, kEnd, kAccepted},
    {kCapitalsS, kSpace | kBreak, kBetweenWords},
    {kCapitalsS, kClosing, kAfterClosing},
    {kCapitalsS, kCurrency, kAfterCurrency},
    {kCapitalsS, kDigit, kLastNumber},
    {kCapitalsS, kJoining, kAfterJoining},

    {kBetweenWords, kEnd, kAccepted},
    {kBetweenWords, kSpace | kMark, kBetweenWords},
    {kBetweenWords, kUpper, kCapital, kGap | kUnit},
    {kBetweenWords, kLower, kWord, kGap | kUnit},

    {kAfterClosing, kEnd, kAccepted},
    {kAfterClosing, kSpace | kMark, kBetweenWords},

    {kAfterCurrency, kEnd, kAccepted},
    {kAfterCurrency, kSpace | kMark, kBetweenWords},
    {kAfterCurrency, kDigit, kLastNumber},

    {kAfterJoining, kEnd, kAccepted},
    {kAfterJoining, kSpace | kMark, kBetweenWords},
    {kAfterJoining, kDigit, kLastNumber},
    {kAfterJoining, kUpper, kCapital, kGap | kUnit},
    {kAfterJoining, kLower, kWord, kGap | kUnit},

    {kLastNumber, kEnd, kAccepted, kNum},
    {kLastNumber, kDigit, kLastNumber},
    {kLastNumber, kSuffix, kLastSuffix},
    {kLastNumber, kOperator, kLastOperator},
    {kLastNumber, kDot, kLastDot},

    {kLastSuffix, kEnd, kAccepted, kNum},
    {kLastSuffix, kDot | kSuffix, kLastSuffix},

    {kLastOperator, kDigit, kLastNumber},

    {kLastDot, kEnd, kAccepted, kNum},
    {kLastDot, kDigit, kLastNumber},
    {kLastDot, kDot | kSuffix, kLastSuffix},

    {kOneMark, kEnd, kAccepted, kSym},
    {kOneMark, kMark, kMarks},
    {kOneMark, kUpper, kCapital, kUnit},
    {kOneMark, kLower, kWord, kUnit},

    {kMarks, kEnd, kAccepted, kSym},
    {kMarks, kMark, kMarks},

    {kOneSign, kEnd, kAccepted, kSym},
    {kOneSign, kMark, kMarks},
    {kOneSign, kDigit, kNumber},
    {kOneSign, kUpper, kCapital, kUnit},
    {kOneSign, kLower, kWord, kUnit},

    {kNumber, kEnd, kAccepted, kNum},
    {kNumber, kDigit, kNumber},
    {kNumber, kSuffix, kNumberSuffix},
    {kNumber, kOperator, kNumberOperator},
    {kNumber, kDot, kNumberDot},
    {kNumber, kUpper, kCapital, kNum | kUnit},
    {kNumber, kLower, kWord, kNum | kUnit},

    {kNumberSuffix, kEnd, kAccepted, kNum},
    {kNumberSuffix, kDot | kSuffix, kNumberSuffix},
    {kNumberSuffix, kUpper, kCapital, kNum | kUnit},
    {kNumberSuffix, kLower, kWord, kNum | kUnit},

    {kNumberOperator, kDigit, kNumber},

    {kNumberDot, kEnd, kAccepted, kNum},
    {kNumberDot, kDigit, kNumber},
    {kNumberDot, kDot | kSuffix, kNumberSuffix},
    {kNumberDot, kUpper, kCapital, kNum | kUnit},
    {kNumberDot, kLower, kWord, kNum | kUnit},
};

struct Step {
  // Pairs that no rule mentions keep this default, so whatever the rules don't allow is refused.
  State to = kRefused;
  uint8_t output = kNothing;
};

// The rules by state and number of the class.
constexpr auto kSteps = [] {
  std::array<std::array<Step, kClasses>, kStates> steps{};
  for (const Rule& rule : kRules) {
    for (int i = 0; i < kClasses; ++i) {
      // The shift binds tighter than &, so this tests bit i of the set. A rule for kLower fills
      // two columns, 3 and 4.
      if (rule.units & 1u << i) steps[rule.from][i] = {rule.to, static_cast<uint8_t>(rule.output)};
    }
  }
  return steps;
}();

// The class number of every ASCII unit, kClasses for those without.
constexpr auto kClassOf = [] {
  std::array<uint8_t, 128> classes{};
  classes.fill(kClasses);
  const auto set = [&classes](std::string_view units, uint32_t unit_class) {
    for (const char unit : units) {
      for (uint8_t i = 0; i < kClasses; ++i) {
        // Looks for an exact match, so unit_class must be a single class; a union such as kLower
        // would match no number and leave the units without a class.
        if (unit_class == 1u << i) classes[static_cast<uint8_t>(unit)] = i;
      }
    }
  };
  set({"\0", 1}, kEnd);
  set(" ", kSpace);
  set("ABCDEFGHIJKLMNOPQRSTUVWXYZ", kUpper);
  set("s", kSmallS);
  set("abcdefghijklmnopqrtuvwxyz", kOtherLower);
  set("0123456789", kDigit);
  set(".", kDot);
  set("*,/=", kBreakOperator);
  set("&':<>@^_", kOtherBreak);
  set("+-~", kJoining);
  set("#", kHash);
  set("$%", kMoney);
  set("?", kQuestion);
  set("!\"();[]`{}", kOtherClosing);
  return classes;
}();

}  // namespace

bool SyntaxRule::ParseEnglishSyntax(const WideString& word, WideString& out) {
  out.Clear();
  State state = kBegin;
  // Runs one step past the last unit to feed the closing zero, which writes a number or symbol
  // still pending. An empty word gets only that step and is refused, as kBegin has no rule for
  // kEnd.
  for (size_t i = 0; i <= word.size(); ++i) {
    // A zero inside the word looks the same as the closing one and leads to kAccepted, but that
    // state has no rules, so the next step refuses the word.
    const WideChar unit = i < word.size() ? word[i] : u'\0';
    // The size check keeps units from 128 up, such as é, from reading past the table.
    const int unit_class = unit < kClassOf.size() ? kClassOf[unit] : kClasses;
    if (unit_class == kClasses) return false;
    const Step step = kSteps[state][unit_class];
    if (step.to == kRefused) return false;
    state = step.to;
    if (step.output & kNum) out += u"<num>";
    if (step.output & kSym) out += u"<sym>";
    if (step.output & kGap) out += u' ';
    if (step.output & kUnit) out += unit;
  }
  // The last unit was the closing zero, whose rules all lead to kAccepted, so the state needs no
  // check here.
  return true;
}

Result SyntaxRule::Run(Context& context) {
  if (language_ != LanguageRange::kEnglish) return kSuccess;
  WideString parsed;
  MutableArray<WideString> pieces;
  MutableArray<WideString> words;
  for (List<Node>& position : context.GetNodeData()) {
    for (Node& node : position) {
      words.Clear();
      words.Reserve(node.task.words.size());
      for (WideString& word : node.task.words) {
        // Must be emptied for each word: pieces left from the previous one would replace a word
        // that is to stay.
        pieces.Clear();
        // Plain words stay as they are.
        const bool plain = word.view().find(u' ') == std::u16string_view::npos;
        // "abcd ef" comes out of the parser unchanged but holds a space, so it isn't plain and is
        // still split in two.
        if (Parse(word, parsed) && !(plain && parsed == word)) Tokenize(parsed, u' ', &pieces);
        // No pieces means that the word was refused or is already in normal form, and the original
        // is kept. Its place in the order stays the same either way, since words are added one
        // after another.
        if (pieces.empty()) words.PushBack(std::move(word));
        for (WideString& piece : pieces) words.PushBack(std::move(piece));
      }
      // The list is replaced only after the loop over it has ended, as its words are read and
      // moved from until then.
      node.task.words.Swap(words);
    }
  }
  return kSuccess;
}

}  // namespace kavrin::lm
