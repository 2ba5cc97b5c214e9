#pragma once

#include <array>

#include "common/records.h"
#include "porting/array.h"

// What the Hangul recogniser knows of the syllable or letter at hand, and the letter models.
//
// A syllable goes through these steps: preprocess.h reduces its ink to few points, vowelsearch.h proposes where its
// vowel lies, ligature.h gives joining strokes to one side, match.h compares each letter with the models, listing.h
// puts letters together. syllable.h runs them.
namespace umber {

inline constexpr int kHangulFrame = 72;  // a character's side while it is read: coordinates 0 to 71
inline constexpr int kMaxHangulPoints = 100;
// The strokes of a character. A vowel that is joined to consonants parts its strokes in two or three.
inline constexpr int kMaxHangulSegments = kMaxCompactStrokes + 2;
inline constexpr int kMaxJasoPoints = 40;
inline constexpr int kMaxConsonantStrokes = 8;
inline constexpr int kMaxVowelStrokes = 5;
inline constexpr int kMaxVowelCands = 50;
inline constexpr int kMaxJohapCands = 20;
inline constexpr int kNoJaso = 300;  // distance of a letter that wasn't found

// What the piece from a point to the next is.
enum SegType : uint8_t { kNoSeg, kLevelSeg, kUprightSeg, kEitherSeg };

// The points of a character, segment after segment. A segment is a stroke or a part of one.
struct tagPREP_CDATA {
  int cSegCount;
  int ucPointCount;
  int unAspect;  // of the ink before it was stretched to the frame: 100 height / width; 0 when it wasn't stretched
  std::array<uint8_t, kMaxHangulSegments + 1> cSegStart;  // one more than there are segments
  std::array<tagKAVPOINTB, kMaxHangulPoints> udPoints;
  std::array<uint16_t, kMaxHangulPoints> unOrgIndex;  // the points in the prepared ink
  std::array<uint8_t, kMaxHangulPoints> ucSegType;
};

enum JasoKind : uint8_t {
  kUprightVowel,
  kLevelVowel,
  kCompositeVowel,
  kInitial,
  kAnyVowel,  // asks CLAS_PreClassification to find out which of the three
  kFinal,
};
inline bool IsConsonant(int kind) { return kind == kInitial || kind == kFinal; }

// The same for one letter (jaso), in the frame of its kind.
struct tagPREPJASO {
  JasoKind ucKind;
  int cSegCount;
  int cPointCount;
  std::array<uint8_t, kMaxConsonantStrokes + 1> cSegStart;
  std::array<tagKAVPOINTB, kMaxJasoPoints> udPoints;
  std::array<uint16_t, kMaxJasoPoints> unOrgIndex;
  std::array<uint8_t, kMaxJasoPoints> ucSegType;
};

// A letter that was found. A consonant's code has only the initial field, also that of a final consonant.
struct tagJASOCAND {
  uint16_t unCode;
  uint16_t unAttr;   // of the model, see match.h
  int nDist;         // below 0 for the best matches; kNoJaso for none
  int nStrokes = 0;  // of the model
};

// One idea of where the vowel lies, and the letters found for it. Samples are points of _udSampling.
struct tagJUNG_CAND {
  int cFirstStroke, cLastStroke;  // where the vowel begins and ends
  int ucVowelStart, ucVowelEnd;   // its first and last sample
  int ucChoEnd;                   // the last sample of the initial consonant; a joining stroke may follow
  int ucJongStart;                // the first sample of the final consonant
  // The vowel's segments in the record that the letters are cut from: the first, and one past the last.
  int cJungSeg, cJungSegEnd;
  int ucChoWidth, ucChoHeight;  // sizes before normalisation; 0: not recognised yet
  int ucJungWidth, ucJungHeight;
  int ucJongWidth, ucJongHeight;  // 0: there is no final consonant
  // Boxes in the proportions of the ink.
  tagKAVRECT udChoRect, udJongRect;
  tagKAVRECT udJungRect1, udJungRect2;  // the level and the upright part of a composite vowel, if known
  tagJASOCAND udJung;                   // code: the vowel field, and kSplitVowel until the letters are recognised
  // The pieces that the vowel was found by: first and last samples.
  struct {
    int nCount;
    std::array<uint8_t, 5> ucStart, ucEnd;
  } udPieces;
  std::array<tagJASOCAND, 3> udChoCand, udJongCand;  // kNoJaso ends the list; all 0: no final consonant
};

// In a vowel's code: it starts within the level stroke that it shares with the consonant, which is one of ㅂ, ㅃ, ㅋ.
inline constexpr uint16_t kSplitVowel = 0xF;

// For callers that ask how the last syllable was divided. The samples change with the next syllable.
struct tagHANSEGRES {
  const tagPREP_CDATA* pudSampling;
  tagJUNG_CAND udBestJung;
};

// Letters put together.
struct tagJOHAPCAND {
  uint16_t unCode;
  int nDist;
};

// A point of a letter as the matcher compares it. Points near to each other are merged before directions are taken.
struct PathPoint {
  int16_t x, y;
  int16_t direction;  // to the next merged point, 0 to 359
  int16_t turn;       // there, -179 to 180
  int16_t is_end;     // of the merged path; flags are 0 or -1, to mask with
  int16_t is_start;   // of a stroke
};

// A letter model. match.h tells what its attributes say.
struct tagJASOMODEL {
  uint16_t unClass;
  uint16_t unCode;
  uint16_t unAttr;
  uint8_t ucStrokes;
  uint16_t unPoints;
  uint32_t udStarts;  // index of its strokes' first points, one more than there are strokes
  uint32_t udPoints;  // index of its points: as strokes of their own, then as one path
};

struct tagMATCHENTRY {
  int nDist;  // kNoJaso: already taken
  const tagJASOMODEL* pudModel;
  int nStrokes;  // as the class has it
};

// The models by class, code and place in the file. Equal letters of several classes share their points.
struct JasoModels {
  kavrin::MutableArray<tagJASOMODEL> models;
  kavrin::MutableArray<uint16_t> starts;
  kavrin::MutableArray<PathPoint> points;
  std::array<uint32_t, 400> classes;  // each class's first model

  // For the comparison at hand: room for the largest class.
  struct Work {
    uint32_t model;
    int16_t distance;
    bool stopped;
  };
  mutable kavrin::MutableArray<Work> work;
  mutable kavrin::MutableArray<uint32_t> order;
};

inline constexpr int kMaxMatches = 40;

struct HangulState {
  // The character at hand.
  const tagKAVINKC* _pudNormal;    // its ink, stretched to the frame
  tagPREP_CDATA _udPrepData;       // its dominant points
  tagPREP_CDATA _udSampling;       // points at nearly equal distances
  tagPREP_CDATA _udRetouched;      // dominant points with a joined vowel cut free
  const tagPREP_CDATA* _pudPdata;  // the record that the pair rules look at
  // The shortest extents that count.
  int _cMinWLength, _cMinHLength;

  // The letter last normalised: its size and box before.
  int _cJasoWidth, _cJasoHeight;
  tagKAVRECT _udJasoRect;

  std::array<tagJUNG_CAND, kMaxVowelCands> _udJungCand;
  int _cJungCand;
  std::array<tagJOHAPCAND, kMaxJohapCands> _udHangulCand;
  int _cHangulCount;

  std::array<tagMATCHENTRY, kMaxMatches> _udMatchList;
  int _nMatchNum;

  // These outlive the request.
  bool isModelLoaded;
  JasoModels _udModels;
  bool _nFastRecognition;
};

extern HangulState hangul;

}  // namespace umber
