#pragma once

#include "common/candidates.h"
#include "common/charclass.h"
#include "common/efeature.h"
#include "common/matching.h"
#include "common/testblock.h"

// Matching in the obvious way, one template after the other: what newTestLetter must agree with. The templates must
// have codes that the engine answers as they are.
namespace umber {

class PlainMatching {
 public:
  explicit PlainMatching(const std::vector<TestModel>& models) {
    for (const TestModel& model : models) {
      if (model.strokes.empty()) continue;
      Set& set = sets_[model.strokes.size() - 1];
      set.codes.push_back(model.code);
      for (const tagENGFEATURE& fet : model.strokes) {
        set.points.insert(set.points.end(), std::begin(fet.ucPoints), std::end(fet.ucPoints));
      }
    }
  }

  // Fills the best-model list.
  void Run(const tagKAVRC& rc, const tagENGFEATURE* fet, int strokes) const {
    ClearBuffer();
    const bool turns = strokes > 1 || GetYTurnCount(fet[0]) != 0;
    const tagKAVPOINTB* points = sets_[strokes - 1].points.data();
    for (const char16_t code : sets_[strokes - 1].codes) {
      if (IsSameMode(rc, code)) {
        int32_t distance = newEvalMatching(fet, strokes, points);
        if (distance < kNoMatch && !turns && IsAmong(u"mnrvß", code)) {
          distance += 200;
        }
        InsertCandidateToBuffer(distance, code, 0);
      }
      points += strokes * kFeaturePoints;
    }
  }

 private:
  struct Set {
    std::vector<char16_t> codes;
    std::vector<tagKAVPOINTB> points;
  };
  Set sets_[kMaxCharacterStrokes];
};

}  // namespace umber
