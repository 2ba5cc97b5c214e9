#include "wesra/spacing.h"

#include <algorithm>
#include <array>
#include <iterator>

#include "wesra/lexicon.h"
#include "wesra/spacing_table.h"
#include "wesra/tokenizer.h"

// Words that the analyser knows stay whole. In others a blank goes where counts of neighbouring syllables ask for one,
// and stays there if the analyser then finds a word with its particle or ending.
namespace kavrin::wesra {
namespace {

constexpr size_t kLongestWhole = 30;  // bytes; longer runs are never one word
constexpr size_t kLongestCompound = 25;
constexpr int kCorrected = -100;

constexpr double kLeastScore = 0.375;
// So often apart that two words stay two, even if the analyser knows them as one: 수 있다. A few counts say nothing.
constexpr double kSureGap = 0.9;
constexpr int kOften = 20;

// These override the counts.
constexpr std::u16string_view kCorrections[] = {u"계단재방송",   u"날 보러 와요", u"노벨상의 유래",
                                                u"는 방법",      u"는 법",        u"상두야 학교",
                                                u"저 푸른 초원", u"학교 가자",    u"할 수 있다"};

// The first syllable of each, as most places are told from all of them by it.
constexpr auto kCorrectionStarts = [] {
  std::array<Syllable, std::size(kCorrections)> starts;
  for (size_t i = 0; i < starts.size(); ++i) starts[i] = Johab(kCorrections[i][0]);
  return starts;
}();

bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }

// A run of characters and the places where a blank goes.
class Run {
 public:
  explicit Run(std::string_view ksc) : text_(ksc), johab_(ksc) {
    KscToJohab(&johab_);
    std::fill_n(blank_, ksc.size() + 2, false);
    std::fill_n(sure_, ksc.size() + 2, false);
  }

  void ScoreBlanks() {
    bool single = false;
    bool quoted = false;
    size_t last = 0;
    int second = IndexAt(0);
    Pair before{.after = 0.5};  // the beginning of the text ends a word half of the time
    Pair here;
    for (size_t at = 0; at < text_.size();) {
      const size_t next = Next(at);
      const int first = second;
      second = IndexAt(next);
      const Pair after = FindPair(first, second);
      if (at > 0) {
        const double gap = text_[last] < 0 && text_[at] < 0 ? here.split : GapAtMark(last, at, &single, &quoted);
        blank_[at] = (2 * gap + before.after + after.before) * 0.25 >= kLeastScore;
        sure_[at] = here.often && here.split >= kSureGap;
        before = here;
      }
      here = after;
      last = at;
      at = next;
    }
  }

  // Takes the blank between two pieces away if they are one word.
  void JoinWords(Work* work) {
    size_t first = 0;
    for (size_t second = End(0); second < text_.size();) {
      const size_t end = End(second);
      if (!sure_[second] && work->memory.IsAnalysed(text_.substr(first, end - first), work)) blank_[second] = false;
      first = second;
      second = end;
    }
  }

  bool Correct() {
    bool corrected = false;
    for (size_t at = 0; Next(at) < text_.size(); at = Next(at)) {
      const Syllable first = SyllableAt(johab_, at);
      for (size_t i = 0; i < std::size(kCorrections); ++i) {
        const std::u16string_view correction = kCorrections[i];
        if (kCorrectionStarts[i] != first || !Matches(at, correction)) continue;
        size_t to = at;
        bool blank = blank_[at];
        for (const char16_t unit : correction) {
          if (unit == u' ') {
            blank = true;
            continue;
          }
          blank_[to] = blank;
          blank = false;
          to += 2;
        }
        corrected = true;
      }
    }
    return corrected;
  }

  // Sets the blank behind the first part of "A and B" or "A's B".
  void SplitNounPhrase(Work* work) {
    const size_t end = text_.size() < 23 ? text_.size() - std::min<size_t>(text_.size(), 2) : 22;
    for (size_t at = Next(0); at < end; at = Next(at)) {
      const Syllable s = SyllableAt(johab_, at);
      if (s == Johab(u'및')) {
        blank_[at] = blank_[Next(at)] = true;
        return;
      }
      if (IsOneOf(s, u"의와과한") && work->memory.IsCompound(text_.substr(0, at))) {
        blank_[Next(at)] = true;
        return;
      }
    }
  }

  int Write(FixedString<kMaxSentence>* out) const {
    int blanks = 0;
    out->Clear();
    for (size_t at = 0; at < text_.size();) {
      const size_t end = End(at);
      if (at > 0) {
        out->Append(" ");
        ++blanks;
      }
      out->Append(text_.substr(at, end - at));
      at = end;
    }
    return blanks;
  }

 private:
  size_t Next(size_t at) const { return at + (text_[at] < 0 ? 2 : 1); }
  // Where the piece that begins here ends.
  size_t End(size_t at) const {
    do {
      at = Next(at);
    } while (at < text_.size() && !blank_[at]);
    return at;
  }

  // How often a blank stands in front of a pair of syllables, in it and behind it.
  struct Pair {
    double before = 0.0;
    double split = 0.0;
    double after = 0.0;
    bool often = false;
  };
  static Pair FindPair(int first, int second) {
    SpacingPair pair;
    if (!FindSpacingPair(first, second, &pair)) return {};
    const double count = pair.split + pair.together;
    return {pair.before / count, pair.split / count, pair.after / count, count >= kOften};
  }
  int IndexAt(size_t at) const { return SyllableIndex(SyllableAt(johab_, at)); }

  // What a mark on one side of a gap says of a blank, from -1 to 1. The flags tell whether a quotation is open.
  double GapAtMark(size_t first, size_t second, bool* single, bool* quoted) const {
    const char left = text_[first];
    const char right = text_[second];
    if (left == '\'' || left == '"') {
      bool* open = left == '"' ? quoted : single;
      *open = !*open;
      return *open ? -1.0 : 1.0;
    }
    if (left >= 0) return std::string_view(".,?!").find(left) != std::string_view::npos ? 1.0 : 0.0;
    if (right == '\'') return *single ? -1.0 : 1.0;
    if (right == '"') return *quoted ? -1.0 : 1.0;
    return std::string_view("!$%(),.:;>?]}").find(right) != std::string_view::npos ? -1.0 : 1.0;
  }

  bool Matches(size_t at, std::u16string_view correction) const {
    for (const char16_t unit : correction) {
      if (unit == u' ') continue;
      if (SyllableAt(johab_, at) != Johab(unit)) return false;
      at += 2;
    }
    return true;
  }

  std::string_view text_;
  FixedString<kMaxSentence> johab_;
  // In front of the character at a place; no further than the text goes.
  bool blank_[kMaxSentence + 2];
  bool sure_[kMaxSentence + 2];
};

// Whether the analyser finds a word with its particle or ending among those that the blanks made.
bool IsConfirmed(std::string_view spaced, Work* work) {
  Tokenizer tokenizer(spaced, &work->options);
  bool first = true;
  for (std::string_view word = tokenizer.Next(); !word.empty(); word = tokenizer.Next()) {
    uint8_t pattern = kNoPattern;
    if (work->memory.IsAnalysed(word, work, &pattern)) {
      const size_t syllables = word.size() / 2;
      if (pattern == kNounParticle && (syllables >= 3 || (first && syllables == 2))) return true;
      if ((pattern == kNounEnding && syllables >= 3) || (pattern == kVerb && syllables >= 2)) return true;
    }
    first = false;
  }
  return false;
}

// Answers as AdjustSpacing.
int SpaceRun(std::string_view text, FixedString<kMaxSentence>* out, Work* work) {
  out->Assign(text);
  if (text.size() < kLongestWhole && work->memory.IsAnalysed(text, work)) return 0;
  Run run(text);
  if (text.size() < kLongestCompound && work->memory.IsCompound(text)) {
    if (!run.Correct()) return 0;
    run.Write(out);
    return kCorrected;
  }
  run.ScoreBlanks();
  run.JoinWords(work);
  const bool corrected = run.Correct();
  const int blanks = run.Write(out);
  if (corrected) return kCorrected;
  if (blanks > 0 && IsConfirmed(*out, work)) return blanks;
  Run phrase(text);
  phrase.SplitNounPhrase(work);
  phrase.Write(out);
  return 0;
}

}  // namespace

bool FindSpacingPair(int first, int second, SpacingPair* pair) {
  if (first < 0 || second < 0) return false;
  const auto start = [](int syllable) {
    const char* digits = kSpacingHeads + 3 * syllable;
    return (digits[0] - '0') << 12 | (digits[1] - '0') << 6 | (digits[2] - '0');
  };
  int low = start(first);
  int high = start(first + 1);
  while (low < high) {
    const int middle = (low + high) / 2;
    const char* record = kSpacingPairs + 6 * middle;
    const int found = (record[0] - 0x30) * 94 + record[1] - 0x21;
    if (found == second) {
      const auto count = [record](int i) { return static_cast<uint8_t>(record[i] - '!'); };
      *pair = {count(2), count(3), count(4), count(5)};
      return true;
    }
    if (found < second) {
      low = middle + 1;
    } else {
      high = middle;
    }
  }
  return false;
}

int AdjustSpacing(std::string_view text, int mode, FixedString<kMaxSentence>* out, Work* work) {
  const size_t shortest = 2 * static_cast<size_t>(mode < 0 ? -mode : mode);
  int total = 0;
  out->Clear();
  while (!text.empty()) {
    const size_t end = std::find_if(text.begin(), text.end(), IsBlank) - text.begin();
    const std::string_view token = WholeCharacters(text.substr(0, end), kMaxSentence);
    FixedString<kMaxSentence> spaced;
    const bool is_long = !token.empty() && token.size() >= shortest;
    if (is_long) total += SpaceRun(token, &spaced, work);
    if (!out->Append(is_long ? spaced.view() : token)) break;
    text.remove_prefix(end);
    const size_t next = std::find_if_not(text.begin(), text.end(), IsBlank) - text.begin();
    text.remove_prefix(next);
    if (!text.empty() && !out->Append(" ")) break;
  }
  return total;
}

}  // namespace kavrin::wesra
