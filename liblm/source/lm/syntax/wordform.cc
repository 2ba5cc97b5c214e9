/*
 * Checks a word against the grammar of its language and writes its dictionary form. The rules in
 * kRules are spread at compile time into kSteps, a table by grammar, state and class of unit.
 * WordForm::Parse starts at kStart, gets the classes of the units from ClassOf and follows the
 * table until the end or a refusal; the actions of a step say what to write and, through Describe,
 * which flags change. States and classes are single bits so that a rule can name sets of them; the
 * table uses their numbers.
 */
#include "lm/syntax/wordform.h"

#include <array>
#include <bit>

#include "lm/locale.h"
#include "lm/syntax/latinsyntaxparser.h"

// A finite automaton over the units of a word and a closing zero, one table of steps for each grammar. Letters are
// copied, a mark between words becomes a space, other marks vanish, and a number is written where it ends.

namespace kavrin::lm {
namespace {

// Classes of units, disjoint; a rule takes a set of them.
enum UnitClass : uint32_t {
  // Stands for the end of the word alone; a zero inside a word has no class and is refused.
  kEnd = 1 << 0,
  kUpper = 1 << 1,
  kSmallS = 1 << 2,  // ends the plural of a word in capitals
  kOtherLower = 1 << 3,
  kTonedUpper = 1 << 4,
  kTonedLower = 1 << 5,
  kDigit = 1 << 6,
  kExclamation = 1 << 7,
  kQuestion = 1 << 8,
  kAmpersand = 1 << 9,  // & @
  kStar = 1 << 10,      // * =
  kQuotation = 1 << 11,
  kApostrophe = 1 << 12,
  kHash = 1 << 13,
  kMoney = 1 << 14,  // $ %
  kPlus = 1 << 15,
  kMinus = 1 << 16,
  kTilde = 1 << 17,
  kComma = 1 << 18,
  kDot = 1 << 19,
  kSlash = 1 << 20,
  kColon = 1 << 21,
  kSemicolon = 1 << 22,
  kSymbol = 1 << 23,

  kLower = kSmallS | kOtherLower,
  kLetter = kUpper | kLower | kTonedUpper | kTonedLower,
  kNumberSuffix = kMoney | kQuestion,
  kNumberSeparator = kStar | kPlus | kMinus | kTilde | kComma | kDot | kSlash | kColon,
};
// One more than the highest bit number above; a new class must raise it, or kSteps leaves the
// class out.
constexpr int kClasses = 24;

enum State : uint32_t {
  // Must stay bit 0: a Step filled with zeros leads here, so whatever no rule names is refused.
  kRefused = 1u << 0,  // no way on
  kStart = 1u << 1,
  kLeadingMark = 1u << 2,
  kLeadingQuote = 1u << 3,
  kLeadingSign = 1u << 4,
  kLeadingTilde = 1u << 5,
  kOneSymbol = 1u << 6,
  kNumber = 1u << 7,  // in front of everything
  kAfterNumber = 1u << 8,
  // Has no step for the end, so "3." is refused.
  kInNumber = 1u << 9,  // after a separator
  kCapital = 1u << 10,  // a word's one letter
  kSmall = 1u << 11,
  kCapitals = 1u << 12,
  kPlural = 1u << 13,
  kTonedCapital = 1u << 14,  // as the three without tone, after the one toned letter
  kTonedSmall = 1u << 15,
  kTonedCapitals = 1u << 16,
  kJoint = 1u << 17,
  kApostropheJoint = 1u << 18,
  kHyphenJoint = 1u << 19,
  kDotJoint = 1u << 20,
  kClosingMark = 1u << 21,
  kClosingQuote = 1u << 22,
  kClosingSign = 1u << 23,
  kExclamations = 1u << 24,
  kQuestions = 1u << 25,
  kDots = 1u << 26,
  kLastNumber = 1u << 27,  // digits after a word end it
  kAfterLastNumber = 1u << 28,
  kInLastNumber = 1u << 29,
  kAccepted = 1u << 30,

  // As bit 31 it lies outside kStates and gets no row; kSteps replaces it through
  // AfterFirstLetter.
  kNewWord = 1u << 31,  // only as a target: the state after a word's first letter

  kWord = kCapital | kSmall | kCapitals | kPlural | kTonedCapital | kTonedSmall | kTonedCapitals,
};
constexpr int kStates = 31;

enum Action : uint8_t {  // the output in this order
  // A step may do several at once: the D of "3D" writes the number, then itself, giving "0D"
  // without tags.
  kPutNumber = 1 << 0,
  kPutSpace = 1 << 1,
  kPutUnit = 1 << 2,
  kPunctuated = 1 << 3,
  kOpenQuote = 1 << 4,
  kCloseQuote = 1 << 5,
  kOnlyNumber = 1 << 6,
  kOnlyMark = 1 << 7,
};

// Sets of grammars.
constexpr uint32_t kLikeEnglish = 1 << WordForm::kEnglish;
constexpr uint32_t kLikeIndonesian = 1 << WordForm::kIndonesian;
constexpr uint32_t kLikeVietnamese = 1 << WordForm::kVietnamese;
// In these grammars & and a full stop can join two words; in the others they can only end a word
// that they follow.
constexpr uint32_t kManyJoints = 1 << WordForm::kEnglish | 1 << WordForm::kGerman;
constexpr uint32_t kAll = (1 << WordForm::kGrammars) - 1;

// Stands for a step from each state in from, on each class in units, in each grammar in grammars.
// A later rule for the same place would overwrite an earlier one.
struct Rule {
  uint32_t from;
  uint32_t units;
  State to;
  int actions = 0;
  uint32_t grammars = kAll;
};

// "R&D" in English: R leads to kCapital, & to kJoint, and D writes a space and itself and marks
// the word as punctuated, which gives "R D". "CDs" goes through kCapital and kCapitals to kPlural,
// whose s isn't written, and gives "CD". Behind a small letter no rule takes a capital, so "pC" is
// refused.
constexpr Rule kRules[] = {
    {kStart, kExclamation | kQuestion | kAmpersand | kStar, kLeadingMark},
    {kStart, kQuotation | kApostrophe, kLeadingQuote},
    {kStart, kHash | kMoney | kPlus | kMinus, kLeadingSign},
    {kStart, kTilde, kLeadingTilde},
    {kStart, kComma | kDot | kSlash | kColon | kSemicolon | kSymbol, kOneSymbol},
    {kStart, kDigit, kNumber},
    {kStart, kLetter, kNewWord, kPutUnit},

    {kLeadingMark | kLeadingQuote | kLeadingSign | kLeadingTilde | kOneSymbol, kEnd, kAccepted, kOnlyMark},
    {kLeadingMark | kLeadingSign, kLetter, kNewWord, kPunctuated | kPutUnit},
    {kLeadingQuote, kLetter, kNewWord, kOpenQuote | kPunctuated | kPutUnit},
    {kLeadingSign | kLeadingTilde, kDigit, kNumber},

    {kNumber | kInNumber, kDigit, kNumber},
    {kNumber, kNumberSeparator, kInNumber},
    {kNumber | kAfterNumber, kNumberSuffix, kAfterNumber, 0, kLikeEnglish},
    {kNumber | kAfterNumber, kEnd, kAccepted, kPutNumber | kOnlyNumber},
    {kNumber | kAfterNumber, kLetter, kNewWord, kPutNumber | kPutUnit},

    {kSmall | kCapital, kLower, kSmall, kPutUnit},
    {kSmall | kCapital, kTonedLower, kTonedSmall, kPutUnit},
    {kCapital | kCapitals, kUpper, kCapitals, kPutUnit},
    {kCapital | kCapitals, kTonedUpper, kTonedCapitals, kPutUnit},
    {kCapitals, kSmallS, kPlural, 0, kAll & ~kLikeVietnamese},
    {kTonedSmall | kTonedCapital, kLower, kTonedSmall, kPutUnit},
    {kTonedCapital | kTonedCapitals, kUpper, kTonedCapitals, kPutUnit},

    {kWord, kEnd, kAccepted},
    {kWord, kAmpersand, kJoint, 0, kManyJoints},
    {kWord, kAmpersand, kClosingMark, 0, kAll & ~kManyJoints},
    {kWord, kApostrophe, kApostropheJoint, 0, kAll & ~kLikeIndonesian},
    {kWord, kApostrophe, kClosingQuote, 0, kLikeIndonesian},
    {kWord, kMinus, kHyphenJoint},
    {kWord, kDot, kDotJoint, 0, kManyJoints},
    {kWord, kDot, kDots, 0, kAll & ~kManyJoints},
    {kWord, kStar | kComma | kColon | kSemicolon, kClosingMark},
    {kWord, kQuotation, kClosingQuote},
    {kWord, kHash | kMoney | kPlus, kClosingSign},
    {kWord, kExclamation, kExclamations},
    {kWord, kQuestion, kQuestions},
    {kWord, kTilde, kInLastNumber},
    {kWord, kDigit, kLastNumber},

    {kJoint | kApostropheJoint | kHyphenJoint | kDotJoint, kLetter, kNewWord, kPutSpace | kPunctuated | kPutUnit},
    {kDotJoint | kDots, kDot, kDots},
    {kExclamations, kExclamation, kExclamations},
    {kQuestions, kQuestion, kQuestions},
    {kJoint | kDotJoint | kClosingMark | kClosingSign | kExclamations | kQuestions | kDots, kEnd, kAccepted,
     kPunctuated},
    {kApostropheJoint | kClosingQuote, kEnd, kAccepted, kCloseQuote | kPunctuated},

    {kHyphenJoint | kClosingSign | kLastNumber | kInLastNumber, kDigit, kLastNumber},
    {kLastNumber, kNumberSeparator, kInLastNumber},
    {kLastNumber | kAfterLastNumber, kNumberSuffix, kAfterLastNumber, 0, kLikeEnglish},
    {kLastNumber | kAfterLastNumber, kEnd, kAccepted, kPutNumber},
};

// A small s at the beginning falls under the default, like other small letters; it ends a plural
// only behind capitals.
constexpr State AfterFirstLetter(uint32_t unit_class) {
  switch (unit_class) {
    case kUpper:
      return kCapital;
    case kTonedUpper:
      return kTonedCapital;
    case kTonedLower:
      return kTonedSmall;
    default:
      return kSmall;
  }
}

struct Step {
  uint8_t to = 0;  // number of the state
  uint8_t actions = 0;

  bool operator==(const Step&) const = default;
};
// One class more, without rules, for units that no word has.
constexpr uint8_t kNoClass = kClasses;
using Steps = std::array<std::array<Step, kClasses + 1>, kStates>;

// The argument must have just one bit: kDigit, 1 << 6, gives 6.
constexpr uint8_t NumberOf(uint32_t state_or_class) { return static_cast<uint8_t>(std::countr_zero(state_or_class)); }

// The rules by grammar and by the numbers of state and class.
constexpr auto kSteps = [] {
  std::array<Steps, WordForm::kGrammars> steps{};
  for (const Rule& rule : kRules) {
    for (int grammar = 0; grammar < WordForm::kGrammars; ++grammar) {
      if (!(rule.grammars & 1u << grammar)) continue;
      for (int state = 0; state < kStates; ++state) {
        if (!(rule.from & 1u << state)) continue;
        for (int i = 0; i < kClasses; ++i) {
          if (!(rule.units & 1u << i)) continue;
          // One rule for kLetter thus leads to different states: a capital to kCapital, a toned
          // small letter to kTonedSmall.
          const State to = rule.to == kNewWord ? AfterFirstLetter(1u << i) : rule.to;
          steps[grammar][state][i] = {NumberOf(to), static_cast<uint8_t>(rule.actions)};
        }
      }
    }
  }
  return steps;
}();

// The number of the class of every ASCII unit.
constexpr auto kAsciiClass = [] {
  std::array<uint8_t, 128> classes{};
  // Without this, unlisted units such as the space would be 0, the number of kEnd, and would pass
  // for the end of the word.
  classes.fill(kNoClass);
  const auto set = [&classes](std::string_view units, uint32_t unit_class) {
    for (const char unit : units) classes[static_cast<uint8_t>(unit)] = NumberOf(unit_class);
  };
  set("ABCDEFGHIJKLMNOPQRSTUVWXYZ", kUpper);
  set("abcdefghijklmnopqrtuvwxyz", kOtherLower);
  set("s", kSmallS);
  set("0123456789", kDigit);
  set("!", kExclamation);
  set("?", kQuestion);
  set("&@", kAmpersand);
  set("*=", kStar);
  set("\"", kQuotation);
  set("'", kApostrophe);
  set("#", kHash);
  set("$%", kMoney);
  set("+", kPlus);
  set("-", kMinus);
  set("~", kTilde);
  set(",", kComma);
  set(".", kDot);
  set("/", kSlash);
  set(":", kColon);
  set(";", kSemicolon);
  set("()<>[]^_{}`", kSymbol);
  return classes;
}();

// The lists searched with binary_search must be sorted; letters need not be. What stands in
// letters is settled first and gets no tone class.
uint8_t ClassBeyondAscii(WideChar unit, const WordForm& form) {
  using std::ranges::binary_search;
  if (form.letters.find(unit) != std::u16string_view::npos) {
    return NumberOf(Locale::IsUpper(unit, LanguageRange::kLatin) ? kUpper : kOtherLower);
  }
  if (binary_search(form.small_letters, unit)) return NumberOf(kOtherLower);
  if (binary_search(form.capitals, unit)) return NumberOf(kUpper);
  if (binary_search(form.toned_small_letters, unit)) return NumberOf(kTonedLower);
  if (binary_search(form.toned_capitals, unit)) return NumberOf(kTonedUpper);
  return binary_search(form.symbols, unit) ? NumberOf(kSymbol) : kNoClass;
}

inline uint8_t ClassOf(WideChar unit, const WordForm& form) {
  if (unit >= kAsciiClass.size()) return ClassBeyondAscii(unit, form);
  const uint8_t unit_class = kAsciiClass[unit];
  // A form without ASCII letters refuses A to Z and a to z but keeps the classes of digits and
  // marks.
  return 1u << unit_class & kLetter && !form.ascii_letters ? kNoClass : unit_class;
}

// kOnlyNumber and kOnlyMark put their flag in place of the plain one, so they come after it.
// kCloseQuote flips the bit: it clears what kOpenQuote set, but sets a bit that was clear, as for
// a word with a closing mark alone.
int32_t Describe(int32_t flags, int actions) {
  if (actions & kPutNumber) flags |= WordFlags::kNumber;
  if (actions & kPunctuated) flags |= WordFlags::kPunctuation;
  if (actions & kOpenQuote) flags |= WordFlags::kOpenQuotation;
  if (actions & kCloseQuote) flags ^= WordFlags::kOpenQuotation;
  if (actions & kOnlyNumber) flags = (flags & ~WordFlags::kNumber) | WordFlags::kOnlyNumber;
  if (actions & kOnlyMark) flags = (flags & ~WordFlags::kPunctuation) | WordFlags::kOnlyPunctuation;
  return flags;
}

}  // namespace

// The empty word is refused, as kStart has no step for the end. After a refusal, out and flags
// hold what the steps so far have written. flags may be null.
bool WordForm::Parse(std::u16string_view word, bool number_tag, WideString* out, int32_t* flags) const {
  out->Clear();
  out->Reserve(word.size());
  const Steps& steps = kSteps[grammar];
  uint8_t state = NumberOf(kStart);
  for (size_t i = 0; i <= word.size(); ++i) {
    // Most units are letters that only go on with a word: they are passed at once and copied together.
    const size_t begin = i;
    while (i < word.size() && steps[state][ClassOf(word[i], *this)] == Step{state, kPutUnit}) ++i;
    // Of "Word" the W and the o change the state and take the way below; "rd" is copied here. Such
    // steps have no flags to set.
    if (i > begin) out->Append(word.substr(begin, i - begin));

    const Step step = steps[state][i < word.size() ? ClassOf(word[i], *this) : NumberOf(kEnd)];
    if (step.to == NumberOf(kRefused)) return false;
    state = step.to;
    if (step.actions & kPutNumber) out->Append(number_tag ? u"<num>" : u"0");
    if (step.actions & kPutSpace) out->PushBack(u' ');
    // No rule for kEnd has kPutUnit, so word[i] isn't read past the end.
    if (step.actions & kPutUnit) out->PushBack(word[i]);
    if (flags != nullptr) *flags = Describe(*flags, step.actions);
  }
  // The rules for kEnd lead to kAccepted alone, so no test of the state is needed.
  return true;
}

}  // namespace kavrin::lm
