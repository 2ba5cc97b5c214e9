/*
 * Changes the fields of Options, either one by name and value or several by a string of letters.
 * Tables of member pointers link names and letters to fields, so that one loop serves them all;
 * texts and single characters are handled by name in SetOption. Nothing is reset first: each call
 * changes only the fields it names, and a later setting replaces an earlier one. Whether a value
 * makes sense for its field is not checked.
 */
#include "wesra/options.h"

#include <algorithm>

namespace kavrin::wesra {
namespace {

// Links a name to a field that holds one digit. A new option of this kind needs only a row in the
// table below, as SetOption finds it there.
struct Number {
  std::string_view name;
  uint8_t Options::*field;
};
// Names are compared exactly, with upper and lower case. code_variant has no row here and no
// letter below, so it can't be set through these functions.
constexpr Number kNumbers[] = {
    {"HangulCodeInput", &Options::input_code},
    {"HangulCodeOutput", &Options::output_code},
    {"InputMode", &Options::input_mode},
    {"MorphAmbigResolution", &Options::resolve_ambiguity},
    {"OutputMode", &Options::output_mode},
    {"OutputLevel", &Options::output_level},
    {"MorphOutputStyleForm", &Options::style_form},
    {"MorphOutputStylePlus", &Options::style_plus},
    {"MorphOutputStyleInfo", &Options::style_info},
    {"JosaEomiVariant", &Options::variant_form},
    {"ExpandNPXMandVJX", &Options::expand_parts},
    {"DivideHangulAscii", &Options::divide_mixed},
    {"SuffixAnalysisLevel", &Options::suffix_level},
    {"EchoInputString", &Options::echo_input},
    {"EchoWord", &Options::echo_word},
    {"NumeralConversion", &Options::convert_numerals},
    {"AutoSpacing", &Options::auto_spacing},
    {"ApplyHighFreqDic", &Options::use_frequent_words},
    {"AddAlphanumsWithHangul", &Options::add_alphanumerics},
    {"ExtractOneSylNouns", &Options::one_syllable_nouns},
    {"ExtractAllStems", &Options::all_stems},
    {"ExtractLongNouns", &Options::long_nouns},
    {"ExpandNounGuessing", &Options::guess_nouns},
    {"ExpandNounGuessingMore", &Options::guess_more_nouns},
    {"RemoveCnounItself", &Options::remove_compound},
    {"AddCnounComponents", &Options::compound_parts},
    {"AddCnounComponentsMore", &Options::more_compound_parts},
    {"UseStopwordDic", &Options::use_stop_words},
    {"ExcludeSomeNouns", &Options::exclude_some_nouns},
    {"ExcludeMostNouns", &Options::exclude_most_nouns},
    {"RemoveDupStems", &Options::remove_repeated},
    {"RemoveDupStemsForDiffPOS", &Options::remove_repeated_kinds},
    {"AddWordItself", &Options::add_word_itself},
    {"RemoveKSC5601Symbols", &Options::symbols},
    {"Query", &Options::query},
};

// A letter has no argument; it stands for one fixed value. A letter that sets two fields needs two
// rows.
struct Flag {
  char letter;
  uint8_t Options::*field;
  uint8_t value;
};
// Letters don't mean the same in both tables: k sets output_mode to 3 here, but exclude_some_nouns
// to 1 among the keyword flags.
constexpr Flag kAnalysisFlags[] = {
    {'+', &Options::style_plus, 0},   {'/', &Options::style_form, 2},        {'1', &Options::output_level, 1},
    {'2', &Options::output_level, 2}, {'3', &Options::output_level, 3},      {'4', &Options::output_level, 4},
    {'5', &Options::output_mode, 0},  {'A', &Options::auto_spacing, 9},      {'F', &Options::use_frequent_words, 1},
    {'T', &Options::output_mode, 4},  {'b', &Options::variant_form, 1},      {'f', &Options::output_mode, 7},
    {'g', &Options::output_mode, 1},  {'i', &Options::style_info, 0},        {'k', &Options::output_mode, 3},
    {'l', &Options::input_mode, 0},   {'m', &Options::resolve_ambiguity, 0}, {'o', &Options::variant_form, 2},
    {'p', &Options::style_form, 1},   {'s', &Options::echo_input, 0},        {'t', &Options::output_mode, 2},
    {'w', &Options::echo_word, 0},    {'x', &Options::expand_parts, 1},      {'y', &Options::divide_mixed, 1},
};
// The letters u and v have two rows each: u sets output_level to 3 and also turns guess_nouns on.
constexpr Flag kKeywordFlags[] = {
    {'1', &Options::one_syllable_nouns, 1},
    {'2', &Options::output_mode, 2},
    {'9', &Options::long_nouns, 0},
    {'A', &Options::auto_spacing, 9},
    {'C', &Options::more_compound_parts, 1},
    {'F', &Options::use_frequent_words, 1},
    {'I', &Options::add_word_itself, 2},
    {'K', &Options::exclude_some_nouns, 3},
    {'V', &Options::all_stems, 1},
    {'a', &Options::add_alphanumerics, 1},
    {'c', &Options::compound_parts, 0},
    {'d', &Options::compound_parts, 2},
    {'g', &Options::output_mode, 1},
    {'i', &Options::add_word_itself, 1},
    {'j', &Options::convert_numerals, 1},
    {'k', &Options::exclude_some_nouns, 1},
    {'l', &Options::input_mode, 0},
    {'m', &Options::resolve_ambiguity, 0},
    {'p', &Options::use_stop_words, 0},
    {'q', &Options::query, 1},
    {'s', &Options::echo_input, 0},
    {'u', &Options::output_level, 3},
    {'u', &Options::guess_nouns, 1},
    {'v', &Options::output_level, 4},
    {'v', &Options::guess_more_nouns, 1},
    {'w', &Options::echo_word, 0},
    {'z', &Options::symbols, 1},
};

template <size_t kSize>
void Read(const Flag (&flags)[kSize], std::string_view letters, Options* options) {
  // Letters act from left to right, so the last one for a field wins: with the keyword flags, kK
  // leaves exclude_some_nouns at 3 and Kk leaves it at 1.
  for (const char letter : letters) {
    // The search must go on behind a match, or the second row of u and v would never be reached.
    for (const Flag& flag : flags) {
      if (flag.letter == letter) options->*flag.field = flag.value;
    }
  }
}

}  // namespace

bool SetOption(std::string_view name, std::string_view value, Options* options) {
  // An empty value has no first character to read; it gives 0 for numbers and for the two
  // character options.
  const char first = value.empty() ? '\0' : value[0];
  for (const Number& number : kNumbers) {
    if (number.name != name) continue;
    // Only the first character counts, so 12 is stored as 1. Others are forced into the range: a
    // letter such as A gives 17 and is stored as 9, a blank gives -16 and is stored as 0.
    options->*number.field = static_cast<uint8_t>(std::clamp(first - '0', 0, 9));
    return true;
  }
  if (name == "MorphOutputStyleZZZ") {
    // Takes the character itself and not a digit's value: 1 is stored as 49.
    options->style_character = static_cast<uint8_t>(first);
  } else if (name == "CnounDelimiter") {
    options->compound_delimiter = static_cast<uint8_t>(first);
  } else if (name == "Delimiters") {
    options->delimiters.Assign(value);
  } else if (name == "DicDirPath") {
    // One character less than room() is taken, which leaves a place for the slash. A backslash at
    // the end is accepted as well.
    options->directory.Assign(value.substr(0, options->directory.room() - 1));
    if (!value.ends_with('/') && !value.ends_with('\\')) options->directory.Append("/");
  } else if (name == "UserDicName") {
    options->user_words.Assign(value);
  } else if (name == "CnnDicName" || name == "CnnnDicName") {
    // Both names write the same field, so the one set last holds.
    options->compound_words.Assign(value);
  } else if (name == "StopDicName") {
    options->stop_words.Assign(value);
  } else if (name == "VerbEnding") {
    options->verb_ending.Assign(value);
  } else if (name == "AIDending") {
    options->modifier_marks.Assign(value);
  } else {
    // The options are unchanged in this case.
    return false;
  }
  return true;
}

void ReadAnalysisFlags(std::string_view letters, Options* options) { Read(kAnalysisFlags, letters, options); }
void ReadKeywordFlags(std::string_view letters, Options* options) { Read(kKeywordFlags, letters, options); }

}  // namespace kavrin::wesra
