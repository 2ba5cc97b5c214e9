/* The C interface of the handwriting recogniser.
 *
 * Create the engine and the three objects, name the languages, add points stroke by stroke, recognise, read the texts:
 *
 *   SCRBCreate();
 *   SCRBSetExternalResourcePath("models/");
 *   SCRBSetting setting = SCRBCreateSettingObject();
 *   SCRBAddLanguage(setting, SCRB_ENGLISH, 0);
 *   SCRBSetRecognitionMode(setting, SCRB_MULTI_CHARACTER);
 *   SCRBSetAttribute(setting);
 *   SCRBInk ink = SCRBCreateInkObject();
 *   SCRBAddPoint(ink, x, y); ... SCRBEndStroke(ink); ...
 *   SCRBResult result = SCRBCreateResultObject();
 *   if (SCRBRecognize(ink, result) == SCRB_OK) ...
 *
 * There is one engine in a process. Who creates an object destroys it, once. Wide texts are UTF-16.
 *
 * Threads: any thread may call, and settings and inks may be changed by one thread while another recognises with them;
 * a recognition works on copies. It is refused while another one runs. Only one thread at a time may read an ink
 * (SCRBGetInkCount, SCRBGetInkPoint, SCRBCopyInk) or a result, and none while another thread changes that ink, or
 * recognises with that ink or result. */
#ifndef SCRB_SCRB_H_
#define SCRB_SCRB_H_

#include <stddef.h> /* NULL, for callers */
#include <stdint.h>
#ifndef __cplusplus
#include <uchar.h>
#endif

#ifdef __cplusplus
extern "C" {
#endif

#define SCRB_API __attribute__((visibility("default")))

/* Result codes. A recognition that answers any but the first two leaves the result object as it was. */
enum {
  SCRB_OK = 0,
  SCRB_FAILED = 1,            /* nothing recognised, also for want of the language's model file; or a step failed */
  SCRB_INVALID_PARAMETER = 2, /* also: no setting installed, no language named */
  SCRB_NO_ENGINE = 3,
  SCRB_OUT_OF_RANGE = 4,
  SCRB_EMPTY_INK = 5,
  SCRB_NO_INK = 6,        /* the ink object is missing */
  SCRB_NOT_SUPPORTED = 9, /* an unknown recognition mode; a path is set without an engine */
  SCRB_LOCKED = 12        /* a recognition is running */
};

typedef void* SCRBSetting;
typedef void* SCRBInk;
typedef void* SCRBResult;
typedef void* SCRBLine;
typedef void* SCRBBlock;

/* The engine. */

SCRB_API uint32_t SCRBCreate(void);
/* Objects stay, and their owners still destroy them. A new engine needs its paths and its setting again. */
SCRB_API uint32_t SCRBClose(void);
SCRB_API uint32_t SCRBGetRevision(const char** revision);

/* The log goes to Android's log, elsewhere to the standard error output; a program that defines __android_log_vprint
 * gets the lines itself.
 *
 * Parameter types: SCRB_LOG_LEVEL takes the address of an int32_t from 0 (nothing) to 4 (everything); SCRB_LOG_CALLBACK
 * has no effect; SCRB_INK_DIRECTORY takes a directory path that ends with "/", where each recognised ink is
 * then written to a file, or null to stop that. Others are ignored. */
enum { SCRB_LOG_LEVEL = 8, SCRB_LOG_CALLBACK = 9, SCRB_INK_DIRECTORY = 24 };
SCRB_API uint32_t SCRBSetParam(int32_t type, const void* param);
SCRB_API uint32_t SCRBGetParam(int32_t type, int32_t* value);

/* The directory with the model files. Whether they are there shows in the list of languages. */
SCRB_API uint32_t SCRBSetExternalResourcePath(const char* path);
SCRB_API uint32_t SCRBSetExternalLibraryPath(const char* path); /* has no effect */

/* The codes of the languages that have a model file of their own name in the directory, separated by commas; valid
 * until the next call. Many languages share the file "la" or "cyrl" and aren't named. */
SCRB_API uint32_t SCRBAvailableLanguageList(const char16_t** list, int32_t* length);
/* The status of a language id (below): 1 or 3 for languages with an add-on package, 0 or 2 for those without. It is the
 * same whatever is installed. For the former the name is the package's; it is the thread's until its next call. */
SCRB_API uint32_t SCRBGetLanguageStatus(uint32_t language, const char16_t** package, int32_t* length);

/* Settings. */

/* A character, which is the default, or words in a line. For more lines there is SCRB_MULTI_LINE. */
enum { SCRB_SINGLE_CHARACTER = 0, SCRB_MULTI_CHARACTER = 1 };

SCRB_API SCRBSetting SCRBCreateSettingObject(void);
SCRB_API void SCRBDestroySettingObject(SCRBSetting setting);
/* Makes this the setting of the following recognitions, with what is changed in it later. Destroying it leaves the
 * engine without a setting. */
SCRB_API uint32_t SCRBSetAttribute(SCRBSetting setting);
SCRB_API uint32_t SCRBSetRecognitionMode(SCRBSetting setting, int32_t mode);
/* How many texts a block of the result has at most: 10 unless set; 0 counts as 1. */
SCRB_API uint32_t SCRBSetCandidateSize(SCRBSetting setting, uint32_t size);
/* Only changes what SCRBGetBlockInfo tells. */
SCRB_API uint32_t SCRBSetContinuity(SCRBSetting setting, uint8_t continuity);
/* The box that a single character is written in: it tells dots from letters, "," from "/", "c" from "C" and small kana
 * from others. The size rate, 1 to 99, is how much of its height in percent a Vietnamese capital or a full kana takes
 * at least. A box of more than eight times the character's height is taken for a page. */
SCRB_API uint32_t SCRBSetWritingArea(SCRBSetting setting, int32_t left, int32_t top, int32_t right, int32_t bottom,
                                     int32_t size_rate);
SCRB_API uint32_t SCRBClearLanguage(SCRBSetting setting);

/* Languages. Those that share a script may be named together, and English beside Korean, Japanese and Chinese. Of other
 * scripts only one is read, that of the language whose name comes first in the alphabet: English with Russian reads
 * Latin letters alone, English with Bulgarian Cyrillic ones.
 *
 * Latin, Cyrillic, Greek and Hebrew letters come with digits; name SCRB_NUMBERS for those beside Korean, Japanese,
 * Chinese, Thai and joined writing, and with Vietnamese letters that are read one by one. */
enum {
  SCRB_ENGLISH = 0,
  SCRB_BRITISH_ENGLISH = 1,
  SCRB_ALBANIAN = 2,
  SCRB_GERMAN = 3,
  SCRB_BASQUE = 4,
  SCRB_CATALAN = 5,
  SCRB_CROATIAN = 6,
  SCRB_CZECH = 7,
  SCRB_DANISH = 8,
  SCRB_DUTCH = 9,
  SCRB_ESTONIAN = 10,
  SCRB_FINNISH = 11,
  SCRB_FRENCH = 12,
  SCRB_IRISH = 13,
  SCRB_SPANISH = 14,
  SCRB_HUNGARIAN = 15,
  SCRB_ICELANDIC = 16,
  SCRB_ITALIAN = 17,
  SCRB_LATVIAN = 18,
  SCRB_LITHUANIAN = 19,
  SCRB_NORWEGIAN = 20,
  SCRB_POLISH = 21,
  SCRB_PORTUGUESE = 22,
  SCRB_BRAZILIAN_PORTUGUESE = 23,
  SCRB_ROMANIAN = 24,
  SCRB_SERBIAN_LATIN = 25,
  SCRB_SLOVAK = 26,
  SCRB_SLOVENIAN = 27,
  SCRB_SWEDISH = 28,
  SCRB_TURKISH = 29,
  SCRB_VIETNAMESE = 30,
  SCRB_TATAR_LATIN = 31,
  SCRB_BELARUSIAN = 33,
  SCRB_BULGARIAN = 34,
  SCRB_GREEK = 35,
  SCRB_KAZAKH = 36,
  SCRB_MACEDONIAN = 37,
  SCRB_MONGOLIAN = 38,
  SCRB_RUSSIAN = 39,
  SCRB_SERBIAN_CYRILLIC = 40,
  SCRB_UKRAINIAN = 41,
  SCRB_TATAR_CYRILLIC = 42,
  SCRB_FIJIAN = 43,
  SCRB_MAORI = 44,
  SCRB_SAMOAN = 45,
  SCRB_TAHITIAN = 46,
  SCRB_TONGAN = 47,
  SCRB_OROMO = 48,
  SCRB_SOUTHERN_SOTHO = 49,
  SCRB_SWAHILI = 51,
  SCRB_SWATI = 52,
  SCRB_XHOSA = 53,
  SCRB_ZULU = 54,
  SCRB_INDONESIAN = 56,
  SCRB_MALAY = 57,
  SCRB_GALICIAN = 58,
  SCRB_KOREAN = 101, /* syllables; single letters only with SCRB_CONSONANTS and SCRB_VOWELS */
  /* 104, 106 to 109, 111 and 151 mean SCRB_CHINESE, too; alone, 106 and 151 also read Latin letters and digits. */
  SCRB_CHINESE = 103, /* simplified and traditional characters */
  SCRB_TRADITIONAL_CHINESE = 105,
  SCRB_HIRAGANA = 112,
  SCRB_KATAKANA = 113,
  /* Alone it reads both kana, else words of the languages named beside it: English, numbers, symbols. */
  SCRB_JAPANESE = 114,
  SCRB_BOPOMOFO = 115,
  SCRB_ARABIC = 116, /* and the next four: a character at a time */
  SCRB_PERSIAN = 117,
  SCRB_URDU = 118,
  SCRB_ARABIC_SIGNS = 119,
  SCRB_ARABIC_DIGITS = 120, /* only beside Arabic, Persian or Urdu */
  SCRB_HINDI = 121,
  SCRB_BENGALI = 122,
  SCRB_HEBREW = 123,
  /* Its kinds are SCRB_CONSONANTS, SCRB_VOWELS, SCRB_TONES, SCRB_SIGNS, SCRB_DIGITS and SCRB_CURRENCY. */
  SCRB_THAI = 124,
  SCRB_DIGIT_GESTURES = 127, /* digits drawn large and fast */
  /* Editing gestures of one stroke. The text is a control character: 8 to the left, 32 to the right, 13 down and to the
     left, 12 scribbled to and fro over itself, 5 down, 31 to the right and up, 2 a "v". */
  SCRB_GESTURES = 128,
  SCRB_NUMBERS = 131,     /* digits alone: dates and prices need the signs of one of the next two */
  SCRB_PUNCTUATION = 132, /* ? . , ! @ - and what SCRBSetUserCharSet names */
  SCRB_SYMBOLS = 133      /* all signs of ASCII */
};

/* Options of a language, to be added up. The kinds of characters choose what is recognised: with SCRB_CAPITALS nothing
 * but capitals. Without any of them all kinds are. A kind that a script doesn't tell apart means all its letters. The
 * kinds of several languages count for each of them. SCRB_NUMBERS, SCRB_PUNCTUATION and SCRB_SYMBOLS need none. */
enum {
  SCRB_CAPITALS = 0x4,
  SCRB_SMALL_LETTERS = 0x8,
  SCRB_DIGITS = 0x100000,
  SCRB_SIGNS = 0x200000,
  SCRB_CONSONANTS = 0x400, /* of Korean, Hindi and Bengali, as the next one */
  SCRB_VOWELS = 0x1000,
  SCRB_DEPENDENT_VOWELS = 0x2000, /* Hindi and Bengali signs that stand with a consonant */
  SCRB_COMMON_SYLLABLES = 0x100,  /* Korean: those of KS C 5601, the default */
  SCRB_ALL_SYLLABLES = 0x200,     /* Korean: all 11,172 */

  SCRB_MULTI_LINE = 0x20, /* the ink may hold several lines; it counts for all languages */
  SCRB_UNISTROKES = 0x40, /* English letters written without lifting the pen; either case means both */
  /* Words in any style, joined, printed or mixed, in Danish, Dutch, English, Finnish, French, German, Italian,
     Norwegian, Portuguese, Spanish and Swedish. With other Latin languages recognition fails, unless they stand beside
     one of these that comes before them in the alphabet. Capitals are answered as such only with SCRB_CAPITALS +
     SCRB_SMALL_LETTERS; without SCRB_CAPITALS all letters are small. The last few inks help to tell where words end, so
     the same ink may be parted differently next time. Without a model file letters are read, but no words are known. */
  SCRB_CURSIVE = 0x80,
  /* Spaces put right, which has no effect on the languages above; kinds of Thai. */
  SCRB_AUTO_SPACE = 0x1,
  SCRB_TONES = 0x4000,
  SCRB_CURRENCY = 0x8000
};
/* An id that isn't listed above is taken, too; recognition passes over it, and fails if there is no other. */
SCRB_API uint32_t SCRBAddLanguage(SCRBSetting setting, int32_t language, int32_t options);
SCRB_API uint32_t SCRBGetLanguageSize(SCRBSetting setting, int32_t* size);
/* Of the kinds of characters that are among these (small letters, signs ...), only these are recognised. Other kinds
   stay. Null means ? . , ! @ - again, or with SCRB_SYMBOLS all signs. In words and lines these six
   signs let 12:30 keep its colon, Greek questions their semicolon and, in Latin text, others stay where they are
   beyond doubt: don't, 12/25, 50%, $5, +44, 2+2=4. */
SCRB_API uint32_t SCRBSetUserCharSet(SCRBSetting setting, const char16_t* characters);
/* These two have no effect. */
SCRB_API uint32_t SCRBSetUserVowelCharSet(const char16_t* characters, int32_t count);
SCRB_API uint32_t SCRBFreeUserVowelCharSet(void);

/* Ink. y grows downward. Units and origin are the program's own; small letters are at least five units high. An ink
 * holds 30,000 points and ends of strokes and passes over what follows. */

/* What the next strokes do. Erasing ones take away each earlier stroke of which they cover more than half. They do so
 * when the ink is recognised, and stay in it. */
enum { SCRB_WRITING = 0, SCRB_ERASE = 1 };

SCRB_API SCRBInk SCRBCreateInkObject(void);
SCRB_API uint32_t SCRBDestroyInkObject(SCRBInk ink);
SCRB_API uint32_t SCRBAddPoint(SCRBInk ink, int32_t x, int32_t y);
SCRB_API uint32_t SCRBEndStroke(SCRBInk ink);
SCRB_API uint32_t SCRBInkClear(SCRBInk ink);
SCRB_API uint32_t SCRBSetInkType(SCRBInk ink, int32_t type);
/* How far the eraser reaches to each side of the pen, 1 unless set. */
SCRB_API uint32_t SCRBSetEraseThick(SCRBInk ink, int32_t thickness);
/* Points and ends of strokes count alike; the end of a stroke reads as (-1, 0). */
SCRB_API uint32_t SCRBGetInkCount(SCRBInk ink, int32_t* count);
SCRB_API uint32_t SCRBGetInkPoint(SCRBInk ink, int32_t index, int32_t* x, int32_t* y);
/* The strokes start to end, both included, of a line of the last recognition, as a new ink; line -1 is the whole ink.
 * Null before the first recognition. */
SCRB_API SCRBInk SCRBCopyInk(SCRBInk ink, int32_t start, int32_t end, int32_t line);

/* Recognition and its result: lines of blocks, each with its texts, the best first. What the getters hand out stays
 * valid until the result is used again or destroyed. */

SCRB_API uint32_t SCRBRecognize(SCRBInk ink, SCRBResult result);

SCRB_API SCRBResult SCRBCreateResultObject(void);
SCRB_API uint32_t SCRBDestroyResultObject(SCRBResult result);
SCRB_API uint32_t SCRBGetLineSize(SCRBResult result); /* 6 without a result object */
SCRB_API SCRBLine SCRBGetLine(SCRBResult result, uint32_t index);
SCRB_API uint32_t SCRBGetBlockSize(SCRBLine line);
SCRB_API SCRBBlock SCRBGetBlock(SCRBLine line, uint32_t index);
/* Writes three numbers: 2 for a text that more ink can't change, else 0 or 1; how many strokes of its line belong to
 * the block and those before it, dots that came later included; the score of its best text, or 0. Higher scores are
 * better, those of different languages don't compare. Answers 1, or 0 without a block. */
SCRB_API uint32_t SCRBGetBlockInfo(SCRBBlock block, int32_t* info);
SCRB_API uint32_t SCRBGetCandidateSize(SCRBBlock block);
SCRB_API const char16_t* SCRBGetCandidate(SCRBBlock block, uint32_t index, int32_t* length);

#ifdef __cplusplus
}
#endif

#endif
