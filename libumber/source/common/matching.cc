#include "common/matching.h"

#include <bit>
#include <limits>
#include <string_view>

#include "common/candidates.h"
#include "common/charclass.h"
#include "common/efeature.h"
#include "common/state.h"
#include "common/templateblock.h"

#ifdef __x86_64__
#include <immintrin.h>
#endif

// Every template of the right number of strokes is compared, kModels of them at once. Only those nearer than the last
// of the best-model list are looked at further: whether the request admits them costs more than the comparison.
namespace umber {
namespace {

constexpr int kModels = ModelGroup::kModels;
constexpr uint16_t kFarSum = 12 * kNoMatch - 6;  // squares that add up to kNoMatch

// Adds a stroke's distances from the templates of a group, given the sums of the points' squared distances, which stop
// at kFarSum or beyond. The least result is the answer.
__attribute__((always_inline)) inline uint16_t AddMeans(const uint16_t* sums, uint16_t* __restrict distances) {
  for (int i = 0; i < kModels; ++i) distances[i] += static_cast<uint16_t>(std::min(sums[i], kFarSum) + 6) / 12;
  uint16_t least = distances[0];
  for (int i = 1; i < kModels; ++i) least = std::min(least, distances[i]);
  return least;
}

// The loops are such that compilers make vector code of them.
uint16_t AddDistances(const ModelGroup& group, const tagKAVPOINTB* ink, uint16_t* distances) {
  uint16_t sums[kModels];
  for (int i = 0; i < kModels; ++i) {
    uint16_t left = kFarSum;
#pragma GCC unroll 24
    for (int k = 0; k < 2 * kFeaturePoints; ++k) {
      const uint16_t difference = group.rows[k][i] - (k % 2 == 0 ? ink[k / 2].x : ink[k / 2].y);
      const uint16_t square = difference * difference;
      left -= std::min(left, square);
    }
    sums[i] = kFarSum - left;
  }
  return AddMeans(sums, distances);
}

#ifdef __x86_64__
// The same for coordinates up to 127, whose differences fit into a signed byte.
__attribute__((target("avx2"))) uint16_t AddSmallDistances(const ModelGroup& group, const tagKAVPOINTB* ink,
                                                           uint16_t* distances) {
  const auto compare = [&group](int row, uint8_t coordinate) __attribute__((target("avx2"), always_inline)) {
    const __m256i models = _mm256_loadu_si256(reinterpret_cast<const __m256i*>(group.rows[row]));
    return _mm256_abs_epi8(_mm256_sub_epi8(models, _mm256_set1_epi8(static_cast<char>(coordinate))));
  };
  __m256i a = _mm256_setzero_si256();  // models 0 to 7 and 16 to 23
  __m256i b = _mm256_setzero_si256();  // the others
#pragma GCC unroll 12
  for (int k = 0; k < kFeaturePoints; ++k) {
    const __m256i dx = compare(2 * k, ink[k].x);
    const __m256i dy = compare(2 * k + 1, ink[k].y);
    const __m256i first = _mm256_unpacklo_epi8(dx, dy);
    const __m256i second = _mm256_unpackhi_epi8(dx, dy);
    a = _mm256_adds_epu16(a, _mm256_maddubs_epi16(first, first));
    b = _mm256_adds_epu16(b, _mm256_maddubs_epi16(second, second));
  }
  alignas(32) uint16_t sums[kModels];
  _mm256_store_si256(reinterpret_cast<__m256i*>(sums), _mm256_permute2x128_si256(a, b, 0x20));
  _mm256_store_si256(reinterpret_cast<__m256i*>(sums + 16), _mm256_permute2x128_si256(a, b, 0x31));
  return AddMeans(sums, distances);
}
const auto kAddSmallDistances = __builtin_cpu_supports("avx2") ? AddSmallDistances : AddDistances;
#else
constexpr auto kAddSmallDistances = AddDistances;
#endif

// A bit for each of a group's templates that is nearer than the limit.
uint32_t FindNear(const uint16_t* distances, int32_t limit) {
  static_assert(kModels == 32);
  uint32_t near = 0;
#ifdef __SSE2__
  const __m128i limits = _mm_set1_epi16(static_cast<int16_t>(limit));  // distances fit into 15 bits
  for (int i = 0; i < kModels; i += 16) {
    const __m128i* from = reinterpret_cast<const __m128i*>(distances + i);
    const __m128i first = _mm_cmplt_epi16(_mm_loadu_si128(from), limits);
    const __m128i second = _mm_cmplt_epi16(_mm_loadu_si128(from + 1), limits);
    near |= static_cast<uint32_t>(_mm_movemask_epi8(_mm_packs_epi16(first, second))) << i;
  }
#else
  for (int i = 0; i < kModels; ++i) near |= static_cast<uint32_t>(distances[i] < limit) << i;
#endif
  return near;
}

bool IsSmall(const ModelSet& set, const tagENGFEATURE* fet, int strokes) {
  uint8_t largest = set.largest;
  for (int i = 0; i < strokes; ++i) {
    for (const tagKAVPOINTB& p : fet[i].ucPoints) largest = std::max({largest, p.x, p.y});
  }
  return largest < 128;
}

// A template may stand for a look-alike that the request admits instead: small and capital letters of one shape, 0 and
// o, 1 and l. 0 for none.
char16_t GetSharedModel(const tagKAVRC& rc, char16_t code, uint16_t info) {
  if (_nUserCharSet != 0 || (info & kSharedModel) == 0) return 0;
  switch (rc.nRecogMode & kLetterDigitModes) {
    case kUpperMode:
      if (code == '0') return 'O';
      if (code == '1') return 'I';
      return IsAmong(u"ckopsvwxzçòóôõöùúûü", code) ? code - 32 : 0;
    case kLowerMode:
      if (code == '0') return 'o';
      if (code == '1') return 'l';
      return IsAmong(u"CKOPSVWXZÇÒÓÔÕÖÙÚÛÜ", code) ? code + 32 : 0;
    case kDigitMode:
      if (IsAmong(u"oO", code)) return '0';
      return IsAmong(u"lI", code) ? '1' : 0;
    case kLetterModes:
      return code == '0' ? 'o' : 0;
    default:
      return 0;
  }
}

// These look like a stroke that goes straight on unless it turns.
bool NeedsTurn(char16_t code) { return code == 'm' || code == 'n' || code == 'r' || code == 'v' || code == u'ß'; }

// What a request makes of a kind of templates; 0 when it doesn't admit any such character.
char16_t GetCode(const tagKAVRC& rc, const ModelSet::Kind& kind) {
  return IsSameMode(rc, kind.code) ? kind.code : GetSharedModel(rc, kind.code, kind.info);
}

// The same for the requests that come again and again while a line is read.
class KnownCodes {
 public:
  // Null for a set of templates with too many kinds.
  const char16_t* Find(const tagKAVRC& rc, const ModelSet& set, int strokes) {
    const size_t count = set.kinds.size();
    if (count > kMaxKinds || _nUserCharSet != 0) return nullptr;
    Entry& entry = entries_[strokes - 1][rc.nRecogMode / kDigitMode % 4];
    const Key key = {&set, CountTemplateSources(), rc.nRecogMode, rc.nRecogOption, rc.nEuroLang1, rc.nEuroLang2};
    if (!(entry.key == key)) {
      entry.key = key;
      std::transform(set.kinds.begin(), set.kinds.end(), entry.codes, [&rc](const auto& k) { return GetCode(rc, k); });
    }
    return entry.codes;
  }

 private:
  static constexpr size_t kMaxKinds = 512;
  struct Key {
    const ModelSet* set;
    uint32_t source, mode, option, lang1, lang2;
    friend bool operator==(const Key&, const Key&) = default;
  };
  struct Entry {
    Key key;
    char16_t codes[kMaxKinds];
  };
  Entry entries_[kMaxCharacterStrokes][4];  // by digits and signs in the mode
} known_codes;

// The distance under which a template of a kind is worth a look: that of the nearest so far, 0 when the request doesn't
// admit the kind.
uint16_t limits[std::numeric_limits<uint16_t>::max()];

// The last character's distances from the templates of a block, as far as they were computed.
struct KnownDistances {
  struct Group {
    uint16_t models[kModels];
    uint16_t least;
    uint16_t strokes;  // that were compared
  };

  const ModelSet* set = nullptr;
  uint32_t source;
  tagKAVPOINTB points[kMaxCharacterStrokes][kFeaturePoints];
  Group groups[std::numeric_limits<uint16_t>::max() / kModels + 1];

  // Whether they are those of this character; if not, the groups must be begun anew.
  bool Begin(const ModelSet& wanted, const tagENGFEATURE* fet, int strokes) {
    bool same = set == &wanted && source == CountTemplateSources();
    for (int i = 0; i < strokes; ++i) {
      same = same && std::equal(points[i], points[i] + kFeaturePoints, fet[i].ucPoints);
      std::copy_n(fet[i].ucPoints, kFeaturePoints, points[i]);
    }
    set = &wanted;
    source = CountTemplateSources();
    return same;
  }
} known;

void MatchModels(const tagKAVRC& rc, const ModelSet& set, const tagENGFEATURE* fet, int strokes) {
  const bool is_known = known.Begin(set, fet, strokes);
  const auto add = IsSmall(set, fet, strokes) ? kAddSmallDistances : AddDistances;
  const char16_t* codes = known_codes.Find(rc, set, strokes);
  std::fill_n(limits, set.kinds.size(), kNoMatch);
  const bool turns = strokes > 1 || GetYTurnCount(fet[0]) != 0;
  const int32_t& farthest = engine._unMinDist[kMaxCandidates - 1];
  const int count = static_cast<int>(set.models.size());
  const ModelGroup* group = set.groups.data();
  for (int first = 0; first < count; first += kModels, group += strokes) {
    KnownDistances::Group& distances = known.groups[first / kModels];
    if (!is_known) distances = {};
    for (uint16_t& stroke = distances.strokes; stroke < strokes && distances.least < farthest; ++stroke) {
      distances.least = add(group[stroke], fet[stroke].ucPoints, distances.models);
    }
    if (distances.least >= farthest) continue;
    uint32_t near = FindNear(distances.models, farthest);
    if (count - first < kModels) near &= (uint32_t{1} << (count - first)) - 1;
    for (; near != 0; near &= near - 1) {
      const int i = std::countr_zero(near);
      const uint16_t kind = set.models[first + i];
      // One test for both: it fails too rarely for the processor to foresee it.
      const uint16_t distance = distances.models[i];
      if (distance >= std::min<int32_t>(farthest, limits[kind])) continue;
      char16_t code = codes != nullptr ? codes[kind] : GetCode(rc, set.kinds[kind]);
      limits[kind] = code == 0 ? 0 : distance;
      if (code == 0) continue;
      if (code == 26) code = u'√';
      InsertCandidateToBuffer(distance + (!turns && NeedsTurn(code) ? 200 : 0), code, set.kinds[kind].info);
    }
  }
}

// Codes of narrow templates that aren't Unicode.
char16_t GetUnicode(char16_t code) {
  if (code >= 128 && code < 160) return _latin1Symbol[code - 128];
  return code == 10 ? u'₩' : code;
}

}  // namespace

bool newTestLetter(const tagKAVRC& rc, tagTemplate id, const tagENGFEATURE* fet, int strokes, tagKAVRESULT& out) {
  ClearCandidates(out);
  const ModelSet* set = GetCurModelInfo(id, strokes);
  if (set == nullptr) return false;
  ClearBuffer();
  tagENGFEATURE settled[kMaxCharacterStrokes];
  std::copy_n(fet, strokes, settled);
  SettleOrder(id, settled, strokes);
  MatchModels(rc, *set, settled, strokes);
  if ((rc.nRecogMode & kLetterModes) != 0) EuroCharFilteringByLang(rc);

  const bool has_symbols = (rc.nRecogMode & kUnicodeOutput) != 0 && (rc.nRecogMode & kSymbolModes) != 0;
  const int wanted = std::min(rc.nCandidate, kMaxCandidates);
  for (int i = 0; i < wanted && engine._unMinDist[i] < kNoMatch; ++i) {
    if (has_symbols) engine._ucMinModels[i] = GetUnicode(engine._ucMinModels[i]);
    out.udCandList[i] = {engine._ucMinModels[i], engine._cModelInfo[i], engine._unMinDist[i], {}};
    out.nCand = i + 1;
  }
  return true;
}

int32_t newEvalMatching(const tagENGFEATURE* fet, int strokes, const tagKAVPOINTB* model) {
  int32_t distance = 0;
  for (int stroke = 0; stroke < strokes; ++stroke) {
    int32_t sum = 0;
    for (const tagKAVPOINTB& p : fet[stroke].ucPoints) {
      const int32_t dx = p.x - model->x;
      const int32_t dy = p.y - model->y;
      sum += dx * dx + dy * dy;
      ++model;
    }
    distance += std::min((sum + 6) / 12, kNoMatch);
  }
  return std::min(distance, kNoMatch);
}

}  // namespace umber
