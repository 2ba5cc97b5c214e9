/* Recognises joined writing of an ink document, without the rest of the library around it.
 *
 *   HWRRecognizer hwr = HWR_InitRecognizer("main.dict", NULL, NULL, NULL, HWR_ENGLISH, NULL);
 *   const char* text = HWR_RecognizeInkData(hwr, ink, -1, 0, 0, 0, 0);      "the first readings "
 *   for (int i = 0; i < HWR_GetResultWordCount(hwr); ++i) ... HWR_GetResultWord(hwr, i, 0) ...
 *   HWR_FreeRecognizer(hwr, NULL, NULL, NULL);
 *
 * Texts are Latin-1. Functions answer 1 for success and 0 or null for failure unless they say otherwise; so they do
 * without a recogniser. A recogniser is used by one thread at a time; only HWR_StopAsyncReco may come from another. */
#ifndef SCRB_HWR_H_
#define SCRB_HWR_H_

#include <scrb/ink.h>
#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef void* HWRRecognizer;

enum {
  HWR_ENGLISH = 1,
  HWR_FRENCH = 2,
  HWR_GERMAN = 3,
  HWR_SPANISH = 4,
  HWR_ITALIAN = 5,
  HWR_SWEDISH = 6,
  HWR_NORWEGIAN = 7,
  HWR_DUTCH = 8,
  HWR_DANISH = 9,
  HWR_PORTUGUESE = 10,
  HWR_BRAZILIAN = 11,
  HWR_FINNISH = 13
};

/* Modes. */
enum {
  HWR_TEXT = 0,
  HWR_CAPITALS = 1,
  HWR_NUMBERS = 2, /* digits and signs */
  HWR_INTERNET = 3,
  HWR_DIGITS = 4,
  HWR_CUSTOM = 5, /* only the custom characters */
  HWR_LETTERS = 6
};

/* Flags. Others are kept for later. */
enum {
  HWR_APART = 0x1, /* letters end only where the pen was lifted */
  HWR_USE_USER_DICT = 0x2,
  HWR_USE_MAIN_DICT = 0x4,
  HWR_ONLY_DICT = 0x8,    /* counts in HWR_TEXT */
  HWR_STEADY_GAPS = 0x10, /* words are told apart without regard to how earlier ink was written */
  HWR_ONE_WORD = 0x20,    /* the whole ink is one word */
  HWR_USE_LEARNER = 0x100,
  HWR_USE_WORD_LIST = 0x200,         /* and mend the capitals of unknown words */
  HWR_KNOW_NUMBERS = 0x400,          /* words with a digit count as known */
  HWR_KNOW_CAPITALS = 0x800,         /* so do words of capitals */
  HWR_NO_BLANKS = 0x4000,            /* between the words of the result string */
  HWR_USE_ALTERNATIVE_DICT = 0x8000, /* instead of the main one when words are checked */
  HWR_CUSTOM_CHARSET = 0x10000
};

/* Dictionaries are files or images as docs/formats/cursive-dictionary.md describes them; null for none. The project's
 * program `joined_words` makes them from word lists: joined_words - main.dict WORD_LIST. What isn't there yet is
 * created: a user's dictionary with a few words, a learner, a word list. `status`, which may be null, gets the flags of
 * what was loaded: without HWR_USE_MAIN_DICT there is no main dictionary, and words are read letter by letter. Null for
 * a language that isn't supported. */
INK_API HWRRecognizer HWR_InitRecognizer(const char* main_dict, const char* user_dict, const char* learner,
                                         const char* word_list, int32_t language, uint32_t* status);
INK_API HWRRecognizer HWR_InitRecognizerFromMemory(const void* main_dict, const void* user_dict, const void* learner,
                                                   const void* word_list, int32_t language, uint32_t* status);
/* Saves the user's dictionary when it has a path. */
INK_API void HWR_FreeRecognizer(HWRRecognizer hwr, const char* user_dict, const char* learner, const char* word_list);
/* Forgets strokes and result. */
INK_API int32_t HWR_Reset(HWRRecognizer hwr);

/* The setters answer what was set before, all of them -1 without a recogniser. */
INK_API uint32_t HWR_GetRecognitionFlags(HWRRecognizer hwr);
INK_API uint32_t HWR_SetRecognitionFlags(HWRRecognizer hwr, uint32_t flags);
INK_API int32_t HWR_GetRecognitionMode(HWRRecognizer hwr);
INK_API int32_t HWR_SetRecognitionMode(HWRRecognizer hwr, int32_t mode);
/* With HWR_CUSTOM_CHARSET only these digits and signs are answered. An empty text allows none, null all. */
INK_API void HWR_SetCustomCharset(HWRRecognizer hwr, const char* digits, const char* symbols);
/* How often the user writes each letter in each of its shapes: a table of 448 bytes, described at
 * RecoGetSetPicturesWeights in scrb/reco.h. The one that is handed out is the recogniser's. */
INK_API uint8_t* HWR_GetLetterShapes(HWRRecognizer hwr);
INK_API int32_t HWR_SetLetterShapes(HWRRecognizer hwr, const uint8_t* shapes);
INK_API int32_t HWR_SetDefaultShapes(HWRRecognizer hwr);
/* Always 0: there are no resources of other makers. */
INK_API int32_t HWR_SetExternalResource(int32_t kind, const char* path);
/* Type 0 is the main dictionary, 1 the alternative one, 2 the user's. Null for an empty one; a broken image changes
 * nothing. */
INK_API int32_t HWR_SetDictionaryData(HWRRecognizer hwr, const void* image, int32_t type);

INK_API int32_t HWR_GetSupportedLanguages(const int32_t** languages); /* how many */
INK_API int32_t HWR_IsLanguageSupported(int32_t language);
INK_API const char* HWR_GetLanguageName(HWRRecognizer hwr);
INK_API int32_t HWR_GetLanguageID(HWRRecognizer hwr);

/* The first readings of the document's words, which belong to the recogniser until its next call; null when there are
 * none or it was stopped. max_strokes below 1 takes all. */
INK_API const char* HWR_RecognizeInkData(HWRRecognizer hwr, INKDocument ink, int32_t max_strokes, int8_t stoppable,
                                         int8_t flip_y, int8_t sort, int8_t selected_only);
/* The same in steps: strokes first, then HWR_Recognize. A thread of the recogniser reads the words while others are
 * written, so that little is left to do at the end; settings that change in between count for all strokes. Strokes of
 * more than 4096 points, and those with a point outside -1024 to 30719, are left out. HWR_RecognizerAddStroke without
 * points does what HWR_Recognize does; with a negative count it forgets the strokes. */
INK_API int32_t HWR_PreRecognizeInkData(HWRRecognizer hwr, INKDocument ink, int32_t max_strokes, int8_t flip_y);
INK_API int8_t HWR_RecognizerAddStroke(HWRRecognizer hwr, const CGPoint* points, int32_t count);
INK_API int32_t HWR_Recognize(HWRRecognizer hwr);
/* Ends the recognition that another thread waits for. It has no result then. */
INK_API void HWR_StopAsyncReco(HWRRecognizer hwr);

/* The result. A word that couldn't be read has the text "<--->" and the weight 0; with HWR_DIGITS and HWR_LETTERS it is
 * left out. */
INK_API const char* HWR_GetResult(HWRRecognizer hwr);
INK_API int32_t HWR_GetResultWordCount(HWRRecognizer hwr);
INK_API int32_t HWR_GetResultAlternativeCount(HWRRecognizer hwr, int32_t word);
INK_API char* HWR_GetResultWord(HWRRecognizer hwr, int32_t word, int32_t alternative); /* the caller's to free */
INK_API uint16_t HWR_GetResultWeight(HWRRecognizer hwr, int32_t word, int32_t alternative);
INK_API int32_t HWR_GetResultStrokesNumber(HWRRecognizer hwr, int32_t word, int32_t alternative);

/* Dictionaries. Words that are added count from the next recognition on. Files are written beside the old ones and take
 * their places when complete; a file that can't be read leaves the dictionary as it was. Words have up to 49
 * characters, longer ones are cut. */
INK_API int32_t HWR_LoadAlternativeDict(HWRRecognizer hwr, const char* path); /* no path: none, and 0 */
INK_API int32_t HWR_NewUserDict(HWRRecognizer hwr);
/* Without the file the user's dictionary starts with a few words; HWR_ResetUserDict writes such a one. */
INK_API int32_t HWR_ReloadUserDict(HWRRecognizer hwr, const char* path);
INK_API int32_t HWR_ResetUserDict(HWRRecognizer hwr, const char* path);
INK_API int32_t HWR_SaveUserDict(HWRRecognizer hwr, const char* path);
/* Texts with a word in each line. An import replaces all words and passes over what can't be one. An export has a
 * carriage return behind each word; when there are none, the file is removed and the answer is 0. */
INK_API int32_t HWR_ImportUserDictionary(HWRRecognizer hwr, const char* path);
INK_API int32_t HWR_ExportUserDictionary(HWRRecognizer hwr, const char* path);
/* Until the callback answers 0; how often it answered something else. */
INK_API int32_t HWR_EnumUserWords(HWRRecognizer hwr, int32_t (*callback)(const char* word, void* argument),
                                  void* argument);
/* With `filter` the first word of a text, without the punctuation around it. */
INK_API int32_t HWR_AddUserWordToDict(HWRRecognizer hwr, const char* word, int8_t filter);
/* Types as for HWR_SetDictionaryData. The data are the caller's to free; their last bytes mean nothing. */
INK_API int32_t HWR_HasDictionaryChanged(HWRRecognizer hwr, int32_t type);
INK_API int32_t HWR_GetDictionaryLength(HWRRecognizer hwr, int32_t type);
INK_API int32_t HWR_GetDictionaryData(HWRRecognizer hwr, void** data, int32_t type);

INK_API int32_t HWR_IsWordInDict(HWRRecognizer hwr, const char* word);
/* The word with its first letter's case changed when that is known, else null. It is the recogniser's until the next
 * call. */
INK_API const char* HWR_WordFlipCase(HWRRecognizer hwr, const char* word);

/* For HWR_SpellCheckWord, besides the recogniser's own flags. */
enum {
  HWR_SPELL_COMPLETE = 0x1, /* words that begin like this one, instead of corrections */
  HWR_SPELL_USER_DICT = 0x2,
  HWR_SPELL_ALTERNATIVE_DICT = 0x4,
  HWR_SPELL_KNOW_NUMBERS = 0x8,
  HWR_SPELL_KNOW_CAPITALS = 0x10
};
/* Writes the word and up to nine suggestions, a byte 1 behind each and another at the end, and answers 0; without a
 * dictionary 0 and an empty text. 1 for a word that needs no check, and for one that can't have any: an empty one, one
 * of 49 characters or a buffer below 50 bytes. -1 without a word or buffer. */
INK_API int32_t HWR_SpellCheckWord(HWRRecognizer hwr, const char* word, char* buffer, int32_t size, int32_t flags);

/* The autocorrector's word list and the learner: they put a better reading in front of the first. Files and images are
 * those of docs/formats/corrections.md and docs/formats/word-learner.md. What can't be read changes nothing, and a file
 * is only replaced by a complete one. Images come without a length: the caller vouches that they are complete. Those
 * that are handed out are the caller's to free; the functions answer their length. */
enum {
  HWR_ANY_CASE = 1,       /* the word matches however it is written */
  HWR_SURE = 2,           /* the replacement is right even if no other reading says so */
  HWR_NO_CORRECTION = 4,  /* the word stays as it is */
  HWR_KNOWN_WORD = 0x4000 /* in weights: a dictionary has the word */
};
typedef int32_t (*HWRWordListCallback)(const char* word, const char* replacement, uint32_t flags, void* argument);

/* Texts have up to 49 characters. Without `replace` a word that is there stays. */
INK_API int32_t HWR_AddWordToWordList(HWRRecognizer hwr, const char* word, const char* replacement, uint32_t flags,
                                      int32_t replace);
INK_API int32_t HWR_EmptyWordList(HWRRecognizer hwr);
INK_API int32_t HWR_EnumWordList(HWRRecognizer hwr, HWRWordListCallback callback, void* argument); /* how many */
INK_API int32_t HWR_SaveWordList(HWRRecognizer hwr, const char* path); /* 0 for an empty list, which it saves too */
INK_API int32_t HWR_ImportWordList(HWRRecognizer hwr, const char* path);
INK_API int32_t HWR_ExportWordList(HWRRecognizer hwr, const char* path);
/* Without a file, Reload does what Reset does: takes and saves the language's list of common slips. */
INK_API int32_t HWR_ReloadAutoCorrector(HWRRecognizer hwr, const char* path);
INK_API int32_t HWR_ResetAutoCorrector(HWRRecognizer hwr, const char* path);
/* Null for an empty list. When there is no list yet, a broken image gives the common slips. */
INK_API int32_t HWR_SetAutocorrectorData(HWRRecognizer hwr, const void* image);
INK_API int32_t HWR_GetAutocorrectorData(HWRRecognizer hwr, void** image);
INK_API char* HWR_AutocorrectWord(HWRRecognizer hwr, const char* word); /* the caller's to free; null for none */

/* Words have up to 48 characters. Both need HWR_USE_LEARNER. */
INK_API int32_t HWR_LearnNewWord(HWRRecognizer hwr, const char* word, uint16_t weight);
INK_API int32_t HWR_ReplaceWord(HWRRecognizer hwr, const char* old_word, uint16_t old_weight, const char* new_word,
                                uint16_t new_weight);
/* Of readings that each end with a byte 1, the last with 2, writes all, the best first, each with a closing zero, and a
 * zero behind the last. `out` has room for a byte more than the readings take. */
INK_API int32_t HWR_AnalyzeWordList(HWRRecognizer hwr, const char* readings, char* out);
INK_API int32_t HWR_SaveLearner(HWRRecognizer hwr, const char* path); /* 0 for an empty learner, which isn't saved */
INK_API int32_t HWR_ReloadLearner(HWRRecognizer hwr, const char* path);
INK_API int32_t HWR_ResetLearner(HWRRecognizer hwr, const char* path);    /* removes the file */
INK_API int32_t HWR_SetLearnerData(HWRRecognizer hwr, const void* image); /* null for an empty learner */
INK_API int32_t HWR_GetLearnerData(HWRRecognizer hwr, void** image);

/* Sums. With HWR_CALCULATE a recognised line such as "12*3=" gets its value behind it. */
enum { HWR_CALCULATE = 0x2000 };
INK_API int32_t HWR_EnableCorvistaCalc(HWRRecognizer hwr, int32_t enable); /* sets that flag or takes it away */
/* Works out a sum of up to 32 numbers that ends with "=". `separators` are those for decimals and for thousands, such
 * as ".,". 0 for a text that is none, whose `result` stays. */
INK_API uint8_t CorvistaCalc(const char* text, const char* separators, double* result);
/* Always 0: it has no way to hand a text back. Use CorvistaCalc. */
INK_API int32_t HWR_CalculateString(HWRRecognizer hwr, const char* text);

/* Editing strokes; y grows downwards. */
enum {
  HWR_GESTURE_RIGHT = 0x1,
  HWR_GESTURE_UP = 0x2,
  HWR_GESTURE_LEFT = 0x4, /* answered as HWR_GESTURE_LONG_LEFT when longer than min_length */
  HWR_GESTURE_DOWN_RIGHT = 0x8,
  HWR_GESTURE_DOWN_LEFT = 0x10,
  HWR_GESTURE_CHECK_MARK = 0x20,
  HWR_GESTURE_DOWN_AND_UP = 0x40,
  HWR_GESTURE_DIAGONAL_AND_BACK = 0x80, /* to the upper right */
  HWR_GESTURE_UP_AND_DOWN = 0x100,
  HWR_GESTURE_MARK = 0x200, /* no larger than 7.5 units */
  HWR_GESTURE_RIGHT_AND_BACK = 0x400,
  HWR_GESTURE_LEFT_AND_BACK = 0x800,
  HWR_GESTURE_CARET = 0x1000,
  HWR_GESTURE_UP_RIGHT = 0x2000,
  HWR_GESTURE_UP_LEFT = 0x4000,
  HWR_GESTURE_LOOP = 0x8000,
  HWR_GESTURE_DOWN = 0x20000,
  HWR_GESTURE_LONG_LEFT = 0x400000,
  HWR_GESTURE_ARC_BELOW = 0x10000000, /* from left to right; from right to left it bulges upwards */
  HWR_GESTURE_ARC_ABOVE = 0x20000000  /* the other way round */
};
/* Which of the gestures in `mask` the stroke is, 0 for none. Strokes below 10 units are marks or nothing; a unit of 0
 * allows every size and no marks. Lines up, down and to the right are at least min_length long. */
INK_API uint32_t GestureCheck(uint32_t mask, const CGPoint* points, int32_t count, int32_t unit, int32_t min_length);

#ifdef __cplusplus
}
#endif

#endif /* SCRB_HWR_H_ */
