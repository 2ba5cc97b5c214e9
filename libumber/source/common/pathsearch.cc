#include "common/pathsearch.h"

#include <bit>

#include "common/baseline.h"
#include "common/calls.h"
#include "common/charclass.h"

// Partial paths wait in a list, the one with the least mean distance per character first. The first one is taken and
// continued by each character that can follow; those that reach the end are the answers. A badly written end makes all
// beginnings look better than any whole path, so the number of steps is limited.
namespace umber {
namespace {

constexpr int kMaxSteps = 20000;
constexpr int kMaxOpenPaths = 100;
constexpr int32_t kCloseScores = 15;

struct OpenPath {
  uint64_t ends = 0;  // a bit for the last block of each character
  int32_t distance = 0;
  int16_t next = 0;  // block
  int16_t characters = 0;
  int32_t mean = 0;

  OpenPath Add(int last, int32_t more) const {
    return {ends | uint64_t{1} << last, distance + more, static_cast<int16_t>(last + 1),
            static_cast<int16_t>(characters + 1), (distance + more) / (characters + 1)};
  }
};

// The worst paths fall out when there are too many.
class OpenPaths {
 public:
  bool empty() const { return size_ == 0; }

  OpenPath TakeFirst() { return paths_[--size_]; }

  // Behind those with the same mean.
  void Insert(const OpenPath& path) {
    OpenPath* place =
        std::partition_point(paths_, paths_ + size_, [&](const OpenPath& p) { return p.mean > path.mean; });
    if (size_ < kMaxOpenPaths) {
      std::move_backward(place, paths_ + size_, paths_ + size_ + 1);
      ++size_;
    } else if (place == paths_) {
      return;
    } else {
      std::move(paths_ + 1, place, paths_);
      --place;
    }
    *place = path;
  }

 private:
  OpenPath paths_[kMaxOpenPaths];  // the best one last
  int size_ = 0;
};

void Extend(const tagMATRIXLST& segment, const SegmentPart& part, const OpenPath& path, OpenPaths& open) {
  for (int e = path.next; e <= part.last; ++e) {
    const int32_t distance = segment.Distance(path.next, e);
    if (distance < kUnread) open.Insert(path.Add(e, distance));
  }
}

void MakePath(tagMATRIXLST& segment, const SegmentPart& part, uint64_t ends, tagPATHCANDIDATE* path) {
  path->nChar = 0;
  path->nPenalty = 0;
  for (int start = part.first; ends != 0; ends &= ends - 1) {
    const int end = std::countr_zero(ends);
    path->udSeg[path->nChar++] = {start, end, 0, segment.Result(start, end)};
    start = end + 1;
  }
}

// How far a request mixes syllables, single letters and emoticons.
int GetEmoticonLevel(const tagKAVRC& rc) {
  return ((rc.nRecogOption & kEmoticonOptions) != 0) + ((rc.nRecogMode & kSyllableModes) != 0) +
         ((rc.nRecogMode & kJasoModes) != 0);
}

int32_t ScoreWithEmoticons(const tagPATHCANDIDATE& path, int32_t score, int32_t* floor) {
  if (path.nChar > 1) {
    char16_t codes[kMaxSegmentBlocks];
    for (int i = 0; i < path.nChar; ++i) codes[i] = path.udSeg[i].pudResult->udCandList[0].unCode;
    score = CalcJasoEmoPath({codes, static_cast<size_t>(path.nChar)}, score, floor);
  }
  return std::min(score + 8 * path.nChar, kWorstScore);
}

int Search(const tagKAVRC& rc, tagMATRIXLST& segment, const SegmentPart& part, tagPATHCANDIDATE* paths) {
  const bool has_emoticons = GetEmoticonLevel(rc) >= 2;
  int32_t floor = kWorstScore;
  OpenPaths open;
  Extend(segment, part, {.next = static_cast<int16_t>(part.first)}, open);
  int found = 0;
  for (int step = 0; step < kMaxSteps && found < kMaxPaths && !open.empty(); ++step) {
    const OpenPath path = open.TakeFirst();
    if (path.next <= part.last) {
      Extend(segment, part, path, open);
      continue;
    }
    tagPATHCANDIDATE& candidate = paths[found];
    MakePath(segment, part, path.ends, &candidate);
    candidate.nScore = path.distance * 10 / path.characters;
    if (has_emoticons) candidate.nScore = ScoreWithEmoticons(candidate, candidate.nScore, &floor);
    // Equal scores stay in the order of the search.
    tagPATHCANDIDATE* place = std::upper_bound(paths, paths + found, candidate.nScore,
                                               [](int32_t score, const auto& p) { return score < p.nScore; });
    std::rotate(place, paths + found, paths + found + 1);
    ++found;
  }
  return found;
}

}  // namespace

int WORD_FindNthPath(const tagKAVRC& rc, tagMATRIXLST& segment, const SegmentPart& part, tagPATHCANDIDATE* paths) {
  int found = Search(rc, segment, part, paths);
  if (found == 0) {
    WORD_MakeBSEGMENTlist(segment, part, paths);
    found = 1;
  }
  // Of two that are nearly equal, the one with fewer characters: a whole letter looks much like its halves.
  if (found > 1 && GetEmoticonLevel(rc) <= 1 && paths[1].nScore - paths[0].nScore <= kCloseScores &&
      paths[1].nChar < paths[0].nChar) {
    std::swap(paths[0], paths[1]);
  }
  if ((rc.nRecogMode & kLetterModes) != 0) ARPOST_BaseLinePostProcess(rc, paths[0], segment.udForm);
  WORD_CheckWordRevision(rc, paths, found);
  RestoreCapitalI(rc, paths[0]);
  return found;
}

int WORD_MATRIX2RCRESULT(const tagKAVRC& rc, tagMATRIXLST* segments, int count, tagKAVRESULT* results, int max) {
  int written = 0;
  for (int i = 0; i < std::min(count, kMaxSegments); ++i) {
    bool needs_space = written > 0;
    SegmentPart part{0, -1};
    while (GetNextPart(segments[i], part.last + 1, &part)) {
      tagPATHCANDIDATE paths[kMaxPaths];
      WORD_FindNthPath(rc, segments[i], part, paths);
      for (int k = 0; k < paths[0].nChar; ++k) {
        if (written + needs_space >= max) return written;
        if (needs_space) {
          const tagKAVRESULT& last = results[written - 1];
          const tagKAVRECT& box = last.udCandList[0].udRect;
          tagKAVRESULT& space = results[written++];
          space.Clear();
          space.nInkStrokes = last.nInkStrokes;
          space.nCand = 1;
          space.udCandList[0] = {
              ' ',
              0,
              0,
              {box.nTop, static_cast<int16_t>(box.nRight + 1), static_cast<int16_t>(box.nRight + 2), box.nBottom}};
          needs_space = false;
        }
        results[written++] = *paths[0].udSeg[k].pudResult;
      }
    }
  }
  return written;
}

int32_t CalcJasoEmoPath(std::u16string_view codes, int32_t score, int32_t* floor) {
  const int last = static_cast<int>(codes.size()) - 1;
  const auto is_consonant = [](char16_t code) { return code >= 0x3131 && code <= 0x314e; };
  const auto is_vowel = [](char16_t code) { return code >= 0x314f && code <= 0x3163; };
  int lone = 0;        // letters that stand alone
  int interrupts = 0;  // rows of letters that end within the path
  int consonants = 0;  // in the current row
  int vowels = 0;
  int last_consonant = 0;
  int last_vowel = 0;
  for (int i = 0; i <= last; ++i) {
    const char16_t code = codes[i];
    if (is_consonant(code)) {
      ++consonants;
      last_consonant = i;
    } else {
      if (last_consonant > 0 && i != last) ++interrupts;
      last_consonant = 0;
      if (consonants == 1) ++lone;
      consonants = 0;
      if (IsAmong(u"ㅗㅜㅠㅡ", code)) {  // closed eyes, a mouth
        ++vowels;
        last_vowel = i;
        continue;
      }
      if (is_vowel(code)) {
        ++lone;
        last_vowel = i;
      }
    }
    if (last_vowel > 0 && i != last) ++interrupts;
    last_vowel = 0;
    if (vowels == 1) ++lone;
    vowels = 0;
  }
  // These stand alone in chats.
  if (consonants == 1 && !IsAmong(u"ㄳㅄ", codes[last])) ++lone;
  if (vowels == 1 && codes[last] != u'ㅗ') ++lone;
  if (lone == 0 && interrupts == 0) return score;
  for (; lone > 0; --lone) score = static_cast<int32_t>(int64_t{score} * 279 / 200);
  for (; interrupts > 0; --interrupts) score = static_cast<int32_t>(int64_t{score} * 51 / 50);
  if (score > *floor) return kWorstScore;
  return *floor = score;
}

int CheckEmoticonSet(std::u16string_view codes) {
  constexpr std::u16string_view kEmoticons[] = {u"^^",     u"(^^)",     u"^^;;",  u"(^^;;)",  u"*^^*",  u"(*^^*)",
                                                u"ㅡㅡ;;", u"(ㅡㅡ;;)", u"~.^",   u"(~.^)",   u">.<",   u"(>.<)",
                                                u"^.^",    u"(^.^)",    u"ㅜ.ㅜ", u"(ㅜ.ㅜ)", u"ㅠ.ㅠ", u"(ㅠ.ㅠ)"};
  const auto* found = std::find(std::begin(kEmoticons), std::end(kEmoticons), codes);
  return found == std::end(kEmoticons) ? -1 : static_cast<int>(found - std::begin(kEmoticons));
}

}  // namespace umber
