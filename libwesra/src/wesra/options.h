#pragma once

#include <cstdint>
#include <string_view>

#include "wesra/fixedstring.h"

namespace kavrin::wesra {

enum TextCode : uint8_t { kJohabCode = 0, kKscCode = 1, kUtf8Code = 2 };

// What the last call met on its way. The analysis goes on behind each of them.
enum AnalyserError : int32_t {
  kNoError = 0,
  kNoStopWords = 51,
  kTooManyAnalyses = 77,
  kInvalidCode = 101,
  kSentenceTooLong = 150,
  kWordCut = 151,
  kWordTooLong = 152,
  kTooManyWords = 162,
};

// Which form particles and endings get at the end of an analysis.
enum VariantForm : uint8_t {
  kWrittenParticles = 0,  // as written, with contracted particles rebuilt
  kNormalForms = 1,       // one form for each: 를 becomes 을, ㄴ다 becomes 는다
  kWrittenEndings = 2,    // endings and pre-final endings as written
};

// Values of Options for keywords.
inline constexpr uint8_t kWrittenVerbs = 5;  // all_stems: all, and verbs as they were written
inline constexpr uint8_t kWholeWords = 3;    // query: the words themselves, not their stems

// How the analyser works, and its last error. A new object holds the values that the library uses. SetOption changes
// one by the name that stands behind it, ReadAnalysisFlags and ReadKeywordFlags several by letters.
struct Options {
  uint8_t input_code = kKscCode;        // HangulCodeInput
  uint8_t output_code = kKscCode;       // HangulCodeOutput
  uint8_t input_mode = 2;               // InputMode
  uint8_t code_variant = 3;             // 1 allows UTF-8 output, 2 turns the retry of spoken endings off
  uint8_t resolve_ambiguity = 0;        // MorphAmbigResolution
  uint8_t output_mode = 1;              // OutputMode
  uint8_t output_level = 0;             // OutputLevel: 0 to 4
  uint8_t style_form = 0;               // MorphOutputStyleForm
  uint8_t style_plus = 1;               // MorphOutputStylePlus
  uint8_t style_info = 1;               // MorphOutputStyleInfo
  uint8_t style_character = 0;          // MorphOutputStyleZZZ
  uint8_t variant_form = kNormalForms;  // JosaEomiVariant
  uint8_t expand_parts = 0;             // ExpandNPXMandVJX
  uint8_t divide_mixed = 0;             // DivideHangulAscii
  uint8_t suffix_level = 1;             // SuffixAnalysisLevel
  uint8_t echo_input = 1;               // EchoInputString
  uint8_t echo_word = 1;                // EchoWord
  uint8_t convert_numerals = 0;         // NumeralConversion
  uint8_t auto_spacing = 8;             // AutoSpacing
  uint8_t use_frequent_words = 0;       // ApplyHighFreqDic

  // Keyword extraction.
  uint8_t add_alphanumerics = 1;           // AddAlphanumsWithHangul
  uint8_t one_syllable_nouns = 2;          // ExtractOneSylNouns
  uint8_t all_stems = 4;                   // ExtractAllStems: 0 to 4, kWrittenVerbs
  uint8_t long_nouns = 1;                  // ExtractLongNouns
  uint8_t guess_nouns = 1;                 // ExpandNounGuessing
  uint8_t guess_more_nouns = 1;            // ExpandNounGuessingMore
  uint8_t remove_compound = 1;             // RemoveCnounItself
  uint8_t compound_parts = 1;              // AddCnounComponents: 0 to 3
  uint8_t more_compound_parts = 0;         // AddCnounComponentsMore
  uint8_t compound_delimiter = 0;          // CnounDelimiter
  uint8_t use_stop_words = 0;              // UseStopwordDic
  uint8_t exclude_some_nouns = 0;          // ExcludeSomeNouns
  uint8_t exclude_most_nouns = 0;          // ExcludeMostNouns
  uint8_t remove_repeated = 1;             // RemoveDupStems
  uint8_t remove_repeated_kinds = 1;       // RemoveDupStemsForDiffPOS
  uint8_t add_word_itself = 0;             // AddWordItself
  uint8_t symbols = 3;                     // RemoveKSC5601Symbols: 3 keeps symbols in words as they were written
  uint8_t query = 0;                       // Query: 1 one stem a word, kWholeWords
  FixedString<4> verb_ending{"\xB4\xD9"};  // VerbEnding: 다
  FixedString<4> modifier_marks;           // AIDending

  FixedString<31> delimiters;                       // Delimiters
  FixedString<511> directory{"./hdic/"};            // DicDirPath: ends with a slash
  FixedString<511> user_words{"zelm-usr.dic"};      // UserDicName
  FixedString<511> compound_words{"zelm-cnn.dic"};  // CnnDicName, CnnnDicName
  FixedString<511> stop_words{"stopword.dic"};      // StopDicName

  AnalyserError error = kNoError;
  FixedString<54> error_word;

  void Fail(AnalyserError code, std::string_view word) {
    error = code;
    error_word.Assign(word);
  }
};

// False for an unknown name. Numbers are one digit.
bool SetOption(std::string_view name, std::string_view value, Options* options);
// Unknown letters are skipped.
void ReadAnalysisFlags(std::string_view letters, Options* options);
void ReadKeywordFlags(std::string_view letters, Options* options);

}  // namespace kavrin::wesra
