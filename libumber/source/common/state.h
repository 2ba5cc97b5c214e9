#pragma once

#include "common/records.h"

namespace umber {

// What the engine knows of the character at hand. One request runs at a time, so there is one; each request begins with
// Reset, and nothing of the last one is left.
struct EngineState {
  engData _cvtData;                           // the resampled character
  tagENGFEATURE _pFet[kMaxCharacterStrokes];  // its features
  tagKAVINKC _udInkC;                         // its ink, or that of the whole input
  tagKAVRESULT _udHanResult;

  // The nearest templates while matching and while pair rules run; a rule leaves its winner in entry 0.
  char16_t _ucMinModels[kMaxCandidates];
  int32_t _unMinDist[kMaxCandidates];
  uint16_t _cModelInfo[kMaxCandidates];

  uint32_t _nOrgRecMode;    // the request's mode, before an entry point widened it
  uint32_t _nCurRecogMode;  // the mode that the request began with
  bool _bAlnumWordRec;      // while a Latin word is read: its letters may touch

  // The request's settings. Who begins a request fills them after Reset.
  tagKAVRECT _udSettingArea;  // where it was written, moved and halved like the ink
  int32_t _nSizeRate;         // percent of the area's height that a letter is expected to take

  void Reset() {
    *this = EngineState{};
    _udHanResult.Clear();
    std::fill_n(_ucMinModels, kMaxCandidates, kNoCode);
    std::fill_n(_unMinDist, kMaxCandidates, kNoMatch);
  }
};

extern EngineState engine;

inline tagKAVRECT GetSettingArea() { return engine._udSettingArea; }
inline int GetSizeRate() { return engine._nSizeRate; }

}  // namespace umber
