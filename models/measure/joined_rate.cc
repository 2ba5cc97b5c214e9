// How steady the analysis of joined writing is: whether a letter gives the same string everywhere, at every size, and
// how well the writing line and the slant are found.
//
//   joined_rate [ink file or folder]     real letters; without them only the script font is used
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <map>
#include <random>

#include "common/joined.h"
#include "lowlevel/lowlevel.h"

namespace {

using models::JoinedPen;
using models::JoinedWord;

// Runs the low level on one word at a time and keeps what it found until the next Run. It owns the
// buffer in xrdata, which the destructor frees; a copy would free it twice, so copies are ruled
// out.
class Analysis {
 public:
  Analysis() { lowlevel::AllocXrdata(&xrdata, lowlevel::kMaxXr); }
  ~Analysis() { lowlevel::FreeXrdata(&xrdata); }
  Analysis(const Analysis&) = delete;
  Analysis& operator=(const Analysis&) = delete;

  // With `given` the word's true line is taken. False when there is no string.
  bool Run(const JoinedWord& word, bool given, bool upright = false) {
    trace.clear();
    for (const auto& [x, y] : word.points) trace.push_back({static_cast<int16_t>(x), static_cast<int16_t>(y)});
    rc = {};
    rc.mark_classes = 1;
    rc.rec_flags = lowlevel::kTextFlags;
    rc.language = lowlevel::kEnglish;
    // rc points into `trace`, so the trace must be filled before and not grow afterwards.
    rc.point_count = static_cast<int16_t>(trace.size());
    rc.trace = trace.data();
    // Without this the expected height and baseline stay 0 with no confidence, and the analysis
    // has to find the line by itself, which is what Lines measures.
    if (given) {
      rc.exp_upper_conf = rc.exp_base_conf = 100;
      rc.exp_line_height = static_cast<int16_t>(word.x_height);
      rc.exp_baseline = static_cast<int16_t>(word.baseline);
    }
    // Works through rc.trace on the points in `trace`, where Slants then looks for what has become
    // of them.
    if (upright) lowlevel::PreprocessTrajectory(&rc);
    return lowlevel::low_level(trace.data(), &xrdata, &rc) == 0;
  }

  std::vector<lowlevel::PS_point_type> trace;
  lowlevel::rc_type rc = {};
  lowlevel::xrdata_type xrdata = {};
};

// Words of letters without sense; the same ones in every run.
class Words {
 public:
  explicit Words(std::string letters) : letters_(std::move(letters)) {}
  std::string Next(int length) {
    std::string word;
    while (static_cast<int>(word.size()) < length) word += letters_[(random_() >> 8) % letters_.size()];
    return word;
  }

 private:
  std::string letters_;
  std::minstd_rand random_{7};
};

// Angles, side turns and arcs come and go with the ink's details; the letter is in the other codes.
bool IsDetail(int type) {
  switch (type) {
    case lowlevel::X_AN1:
    case lowlevel::X_AN2:
    case lowlevel::X_AN3:
    case lowlevel::X_AN4:
    case lowlevel::X_S_ARC:
    case lowlevel::X_Z_ARC:
    case lowlevel::X_D_ARC:
    case lowlevel::X_C_ARC:
      return true;
    default:
      return false;
  }
}

const char* const kAll = "abcdefghijklmnopqrstuvwxyz";

void Letters(const JoinedPen& pen, const char* name) {
  // For each letter, how often each string of codes was found for it. A letter is steady when few
  // strings make up most of its count.
  std::map<char, std::map<std::string, int>> strings;
  std::map<char, int> counts;
  Analysis analysis;
  Words words(kAll);
  int joins = 0, ended = 0, failed = 0;
  for (int k = 0; k < 1000; ++k) {
    // Four to eight letters.
    const std::string text = words.Next(4 + k % 5);
    const JoinedWord word = pen.Write(text, {.number = static_cast<unsigned>(k)});
    if (!analysis.Run(word, true)) {
      ++failed;
      continue;
    }
    const lowlevel::xrdata_type& xr = analysis.xrdata;
    for (size_t i = 0; i < text.size(); ++i) {
      // The indices of the letter's first and last point, both included. An element belongs to the
      // letter whose points hold its own.
      const auto [first, last] = word.letters[i];
      std::string string;
      int end = -1;
      for (int e = 1; e < xr.count; ++e) {
        const int point = xr.elements[e].point;
        if (lowlevel::X_IsBreak(&xr.elements[e]) || point < first || point > last) continue;
        if (!IsDetail(xr.elements[e].type)) string += std::to_string(xr.elements[e].type) + " ";
        // Set for details as well: the join is looked for behind the letter's last element of
        // whatever type, though the string leaves the details out.
        end = e;
      }
      ++counts[text[i]];
      ++strings[text[i]][string];
      // The last letter of a word has no join behind it, and a letter without elements gives no
      // place to look.
      if (i + 1 == text.size() || end < 0) continue;
      ++joins;
      // The mark may be one element off: with the last element at 12, elements 11 to 13 are
      // searched. The break counts a join once even if two of them have the mark.
      for (int e = std::max(end - 1, 0); e <= end + 1 && e < xr.count; ++e) {
        if (!(xr.elements[e].flags & lowlevel::kLetterEnd)) continue;
        ++ended;
        break;
      }
    }
  }
  // Looks for the least steady letter. Its share is that of its three commonest strings: counts of
  // 50, 20, 10, 10 and 10 give 80. If no letter is below 100, the name stays a space.
  int worst = 100;
  char letter = ' ';
  for (const auto& [c, found] : strings) {
    std::vector<int> sizes;
    for (const auto& [string, count] : found) sizes.push_back(count);
    std::sort(sizes.rbegin(), sizes.rend());
    int common = 0;
    for (size_t i = 0; i < sizes.size() && i < 3; ++i) common += sizes[i];
    const int share = common * 100 / counts[c];
    if (share < worst) {
      worst = share;
      letter = c;
    }
  }
  std::printf(
      "%s: three commonest strings without angles and arcs at least %d%% (%c), letter ends at %.1f%% of joins, %d "
      "words failed\n",
      name, worst, letter, 100.0 * ended / joins, failed);
}

int Kind(int type) {
  // The order decides when a type has several of these bits: a break comes before movable, movable
  // before upper, and upper before the lowest bit.
  const int bits = lowlevel::xr_type_merits[type];
  return bits & lowlevel::kXrBreak     ? 4
         : bits & lowlevel::kXrMovable ? 3
         : bits & lowlevel::kXrUpper   ? 1
         : bits & 1                    ? 2
                                       : 0;
}

// Elements of both strings in the longest common row.
int Common(const lowlevel::xrdata_type& a, const lowlevel::xrdata_type& b, const std::function<int(int)>& key) {
  // The longest common subsequence, with one row kept instead of a table. Before it is
  // overwritten, row[j] holds the value for one element of `a` less, and `diagonal` the same for
  // one element of `b` less as well. Codes 1 2 3 and 1 3 give 2. What counts as equal is up to
  // `key`.
  std::vector<int> row(b.count + 1);
  for (int i = 0; i < a.count; ++i) {
    int diagonal = 0;
    for (int j = 1; j <= b.count; ++j) {
      const int above = row[j];
      row[j] = key(a.elements[i].type) == key(b.elements[j - 1].type) ? diagonal + 1 : std::max(row[j], row[j - 1]);
      diagonal = above;
    }
  }
  return row[b.count];
}

void Sizes(const JoinedPen& pen, const char* name) {
  // Factors for a height of 90 and a step of 5. "Four times" writes with a height of 360 and steps
  // of 20, so the number of points stays about the same; "half the points" keeps the height and
  // takes steps of 10.
  const struct {
    const char* what;
    double size;
    double step;
  } kStyles[] = {
      {"twice as large", 2, 2}, {"four times", 4, 4}, {"half the points", 1, 2}, {"twice the points", 1, 0.5}};
  for (const auto& [what, size, step] : kStyles) {
    Analysis analysis, other;
    Words words(kAll);
    int elements = 0, kinds = 0, codes = 0;
    for (int k = 0; k < 300; ++k) {
      const std::string text = words.Next(5);
      const unsigned number = static_cast<unsigned>(k);
      // A pair counts only when both its words give a string; otherwise it is left out of all
      // three sums.
      if (!analysis.Run(pen.Write(text, {.number = number}), true)) continue;
      if (!other.Run(pen.Write(text, {.x_height = 90 * size, .step = 5 * step, .baseline = 1500, .number = number}),
                     true)) {
        continue;
      }
      // Dividing by the longer string makes added elements count as lost ones: 20 and 18 elements
      // with 17 in common give 85 %. Since equal codes have equal kinds, the share of codes can't
      // be above that of kinds.
      elements += std::max(analysis.xrdata.count, other.xrdata.count);
      kinds += Common(analysis.xrdata, other.xrdata, Kind);
      codes += Common(analysis.xrdata, other.xrdata, [](int type) { return type; });
    }
    std::printf("%s, %s: %.1f%% keep their kind, %.1f%% their code\n", name, what, 100.0 * kinds / elements,
                100.0 * codes / elements);
  }
}

void Lines(const JoinedPen& pen, const char* name) {
  for (int length : {5, 8}) {
    Analysis analysis;
    Words words(kAll);
    int good = 0;
    for (int k = 0; k < 1000; ++k) {
      const std::string text = words.Next(length);
      const JoinedWord word = pen.Write(text, {.number = static_cast<unsigned>(k)});
      if (!analysis.Run(word, false)) continue;
      // Both the baseline and the height may be off by a fifth of the height: 18 units at a height
      // of 90. Words without a string count as not found, as the sum is divided by all 1000.
      const int limit = word.x_height / 5;
      good += std::abs(analysis.rc.baseline - word.baseline) <= limit &&
              std::abs(analysis.rc.line_height - word.x_height) <= limit;
    }
    std::printf("%s, %d letters: line found in %.1f%%\n", name, length, good / 10.0);
  }
}

// The strings of letters that were written in one stroke, and how many have them.
void OneStroke(const std::vector<models::InkSample>& samples) {
  for (const char c : {'l', 'n', 'h'}) {
    std::map<std::string, int> strings;
    for (const models::InkSample& sample : samples) {
      if (sample.text != std::u16string(1, c) || sample.strokes.size() != 1) continue;
      // A pen of its own for each sample, so that the letter is written from just this ink.
      JoinedPen pen;
      pen.AddLetters({sample});
      Analysis analysis;
      if (!analysis.Run(pen.Write(std::string(1, c), {}), true)) continue;
      lowlevel::xrdata_type& xr = analysis.xrdata;
      // Moves the elements to keep to the front, in the analysis's own buffer. The count must
      // shrink with them, or the text would have leftovers at its end.
      const auto end =
          std::remove_if(xr.elements, xr.elements + xr.count, [](const auto& e) { return IsDetail(e.type); });
      xr.count = static_cast<int>(end - xr.elements);
      ++strings[lowlevel::XrText(xr)];
    }
    for (const auto& [string, count] : strings) std::printf("%c in one stroke: %d x %s\n", c, count, string.c_str());
  }
}

void Slants(const JoinedPen& pen, const char* name) {
  for (double lean : {-0.4, -0.2, 0.2, 0.4}) {
    Analysis analysis;
    Words words(kAll);
    std::vector<double> left;
    for (int k = 0; k < 100; ++k) {
      const std::string text = words.Next(8);
      JoinedWord word = pen.Write(text, {.lean = lean, .left = 500, .number = static_cast<unsigned>(k)});
      // Written with the same number and place, without the lean. It bounds the points that are
      // compared.
      const JoinedWord upright = pen.Write(text, {.left = 500, .number = static_cast<unsigned>(k)});
      analysis.Run(word, true, true);
      // The lean that remains, from where points stand against those of the upright word at their heights.
      double sum = 0, squares = 0, mean_x = 0, mean_y = 0;
      const size_t n = std::min(word.points.size(), upright.points.size());
      std::vector<std::pair<double, double>> p;
      for (size_t i = 0; i < n; ++i) {
        if (word.points[i].y < 0) continue;
        // The height above the baseline, as y grows downwards. Points with a negative y are left
        // out.
        const double y = word.baseline - word.points[i].y;
        // How far the point now stands from its place without the lean. If nothing was set
        // upright, a lean of 0.2 leaves 0.2 * y here, and the slope below gives 20; if all was, it
        // gives 0.
        p.push_back({analysis.trace[i].x - (word.points[i].x - lean * y), y});
        mean_x += p.back().first;
        mean_y += y;
      }
      mean_x /= p.size();
      mean_y /= p.size();
      for (const auto& [x, y] : p) {
        // The slope of a least squares line. Taking off the means makes a shift of the whole word
        // drop out.
        sum += (x - mean_x) * (y - mean_y);
        squares += (y - mean_y) * (y - mean_y);
      }
      left.push_back(std::abs(100 * sum / squares));
    }
    std::sort(left.begin(), left.end());
    // The middle one of the sorted values, so that a few bad words don't move the result.
    std::printf("%s, lean %+.0f: %.0f left\n", name, lean * 100, left[left.size() / 2]);
  }
}

void Measure(const JoinedPen& pen, const char* name) {
  Letters(pen, name);
  Sizes(pen, name);
  Lines(pen, name);
}

}  // namespace

int main(int argc, char** argv) {
  JoinedPen font;
  // The font is optional: when it is missing, a given ink file is still measured.
  if (font.ReadFont(models::kScriptFont)) {
    Measure(font, "script font");
  } else {
    std::fprintf(stderr, "%s is missing: install hershey-fonts-data\n", models::kScriptFont);
  }
  if (argc < 2) return 0;
  std::vector<models::InkSample> samples;
  if (!models::ReadInk(argv[1], &samples)) return 1;
  JoinedPen real;
  real.AddLetters(samples);
  Measure(real, "real letters");
  OneStroke(samples);
  // The script font leans by itself.
  Slants(real, "real letters");
}
