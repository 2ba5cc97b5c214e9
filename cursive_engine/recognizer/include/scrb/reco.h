/* The engine behind scrb/hwr.h, for programs that keep strokes, threads and dictionaries themselves.
 *
 *   RecoContext reco = RecoCreateContext(HWR_ENGLISH);
 *   reco_session_type session = {RECO_AHEAD, 14, main_dict, user_dict, NULL, NULL, NULL, NULL};
 *   RecoOpenSession(&session, reco);
 *   while (pen writes) RecoRecognize(count, points, reco);
 *   RecoCloseSession(reco);
 *   for (int i = 0; i < RecoGetAnswers(RECO_WORDS, 0, 0, reco); ++i)
 *     ... (const char*)RecoGetAnswers(RECO_TEXT, i, 0, reco) ...
 *   RecoCloseContext(reco);
 *
 * Everything happens on the caller's thread; a context is used by one thread at a time. Texts are Latin-1. Unlike those
 * of scrb/hwr.h, functions answer 0 for success and 1 for failure unless they say otherwise. */
#ifndef SCRB_RECO_H_
#define SCRB_RECO_H_

#include <scrb/hwr.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef void* RecoContext;
typedef void* RecoDict;

/* y grows downward. A point with a negative y lifts the pen. */
typedef struct {
  int16_t x, y;
} RECO_point_type;

/* Flags of a session. Others are kept for later. */
enum {
  RECO_ONE_WORD = 0x1,
  RECO_AT_END = 0x2,      /* nothing is read before the end, whatever RECO_AHEAD says */
  RECO_AHEAD = 0x4,       /* words are read while others are written */
  RECO_LETTERS = 0x20,    /* hardly any signs; with RECO_STRICT none, and no digits */
  RECO_CUSTOM = 0x40,     /* only the session's digits and symbols */
  RECO_APART = 0x100,     /* letters end only where the pen was lifted */
  RECO_ONLY_DICT = 0x200, /* only words of the dictionaries */
  RECO_NUMBERS = 0x400,   /* digits and signs; with RECO_STRICT only digits */
  RECO_CAPITALS = 0x800,
  RECO_STRICT = 0x1000,      /* besides the above: words that can't be read get no text, "1" and "I" no look-alikes */
  RECO_STEADY_GAPS = 0x4000, /* words are told apart without regard to earlier sessions */
  RECO_ONLY_CUSTOM = 0x8000  /* no letters either */
};

typedef struct {
  uint32_t flags;
  uint8_t speed;                   /* 1 to 14; higher ones take more time and find more */
  RecoDict main_dict, user_dict;   /* null for none; they are used until the next session is opened */
  int32_t (*stop)(void* argument); /* asked again and again while words are read, answers 1 to stop; may be null */
  const char* symbols;             /* null for no limit */
  const char* digits;
  void* argument;
} reco_session_type;

/* Null for a language that isn't supported. */
INK_API RecoContext RecoCreateContext(int32_t language);
INK_API int32_t RecoCloseContext(RecoContext reco);
/* The same, with the context behind a pointer; a closed one becomes null. */
INK_API int32_t HWR_RecInit(RecoContext* reco, int32_t language);
INK_API int32_t HWR_RecClose(RecoContext* reco);
/* Forgets strokes and answers. */
INK_API int32_t HWR_CleanUpContext(RecoContext reco);
INK_API int32_t RecoGetRecLangID(RecoContext reco);
/* Writes a number of 32 bits and a text behind it, 25 bytes in all. Answers the engine's number, 0 for null. */
INK_API uint32_t RecoGetRecID(void* out);

/* Forgets the answers of the last session. */
INK_API int32_t RecoOpenSession(const reco_session_type* session, RecoContext reco);
/* Adds strokes; without points it reads all that was written. The end of the points ends the last stroke. */
INK_API int32_t RecoRecognize(int32_t count, const RECO_point_type* points, RecoContext reco);
INK_API int32_t RecoCloseSession(RecoContext reco);
/* Reads what the open session has as one word, and leaves it open. 2 when `stop` answered 1. */
INK_API int32_t HWR_RecWord(RecoContext reco);
/* Reads the strokes as one character, with the settings of the last session. `box` may be null; or it has the height of
 * small letters in the box that the user writes in, and the y of its base line. */
INK_API int32_t RecoRecognizeSymbol(int32_t count, const RECO_point_type* points, const uint32_t* box,
                                    RecoContext reco);

/* What RecoGetAnswers can be asked. While a session is open, answers are those to what has been read. */
enum {
  RECO_WORDS = 1,         /* how many */
  RECO_ALTERNATIVES = 2,  /* of a word, the best first */
  RECO_TEXT = 3,          /* a const char* */
  RECO_WEIGHT = 4,        /* 0 to 100 */
  RECO_STROKES = 5,       /* of a word */
  RECO_STROKE_NUMBERS = 6 /* a const int32_t*, ascending; every lift of the pen counts */
};
/* 0 for what isn't there. Pointers are good until the context's next call. */
INK_API intptr_t RecoGetAnswers(int32_t what, int32_t word, int32_t alternative, RecoContext reco);
/* What words that can't be read are answered with, here and in scrb/hwr.h: up to 49 characters, "<--->" for null. Not
 * while anything is being recognised. */
INK_API void RecoSetErrorText(const char* text);

/* How often the user writes each letter in each of its groups of shapes. Two bits for each group of each character from
 * 32 on, 8 groups to a character, the first in the highest bits: 0 for a group without shapes, 1 often, 2 seldom, 3
 * never. */
enum { RECO_SHAPES_SIZE = 448, RECO_DEFAULT_SHAPES = 0, RECO_READ_SHAPES = 1, RECO_WRITE_SHAPES = 2 };
/* -1 for any other `what`. */
INK_API int32_t RecoGetSetPicturesWeights(int32_t what, uint8_t* shapes, RecoContext reco);

/* Dictionaries, with images like those of scrb/hwr.h. Null makes an empty one. */
INK_API int32_t RecoLoadDict(const void* image, RecoDict* dict);
INK_API int32_t RecoFreeDict(RecoDict* dict);
/* `buffer` has the room that RecoGetDictStatus tells. */
INK_API int32_t RecoSaveDict(void* buffer, RecoDict dict);
/* Answers whether words were added. */
INK_API int32_t RecoGetDictStatus(int32_t* length, RecoDict dict);
INK_API int32_t RecoAddWordToDict(const char* word, RecoDict dict);
/* 0 when one has the word, perhaps without its capital or the punctuation around it. */
INK_API int32_t RecoCheckWordInDicts(const char* word, RecoDict first, RecoDict second);
/* Suggestions as HWR_SpellCheckWord writes them; HWR_SPELL_COMPLETE is the only flag. */
INK_API int32_t RecoSpellCheckWord(const char* word, char* buffer, int32_t size, RecoDict main_dict, RecoDict user_dict,
                                   int32_t flags);

#ifdef __cplusplus
}
#endif

#endif /* SCRB_RECO_H_ */
