// Learns templates of the character engine from many people's letters: Latin ones in a minute, the others in ten
// seconds:
//
//   learn_characters kana|arabic|latin|hangul OUTPUT [--apart FOLD] [--looks FILE] INK_FILE... --drawings INK_FILE...
//
// The drawings are in school order; each of their writers counts as a person. With --apart, the people whose number
// leaves FOLD when it's divided by 5 stay out, and the program prints what share of their letters is nearest to a
// template of its own: among those of its script, and among all. --looks is for kana: FILE gets the net that tells them
// by their looks, as the library includes it.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "common/syllables.h"
#include "umber/learn/kana_looks.h"
#include "umber/learn/template_learning.h"
#include "umber/template_writer.h"

namespace {

using namespace models;

struct Source {
  std::vector<InkSample> written;
  std::vector<InkSample> drawn;
};

void PrintRates(const LearntTemplates& templates, const std::vector<WrittenLetter>& letters) {
  struct Count {
    int all, right, right_among_all;
  };
  std::map<int, Count> counts;
  for (const WrittenLetter& letter : letters) {
    Count& count = counts[KindOf(letter.letter)];
    ++count.all;
    count.right += IsRead(templates, letter, false);
    count.right_among_all += IsRead(templates, letter, true);
  }
  for (const auto& [kind, count] : counts) {
    std::printf("kind %d: %d letters, %.1f %%, among all %.1f %%\n", kind, count.all, 100.0 * count.right / count.all,
                100.0 * count.right_among_all / count.all);
  }
}

// As the engine cleans it before it looks at strokes.
std::vector<InkStroke> WithoutSlips(umber::tagTemplate id, const std::vector<InkStroke>& strokes) {
  static umber::tagKAVINKC character;
  std::vector<InkStroke> clean;
  if (!ToCharacter(id, strokes, character)) return clean;
  for (int i = 0; i < character.nStrokes; ++i) {
    InkStroke& stroke = clean.emplace_back();
    for (int k = character.unStrokeEnd[i]; k < character.unStrokeEnd[i + 1]; ++k) {
      stroke.push_back({character.udPoints[k].x, character.udPoints[k].y});
    }
  }
  return clean;
}

std::vector<WrittenLetter> Prepare(const Source& source, const FirstPlan& plan,
                                   const std::function<std::vector<InkStroke>(const InkSample&)>& clean) {
  std::vector<WrittenLetter> letters;
  for (const std::vector<InkSample>* samples : {&source.written, &source.drawn}) {
    const int first = samples == &source.drawn ? kFirstDrawing : 0;
    for (const InkSample& sample : *samples) {
      WrittenLetter letter{sample.text[0], first + std::abs(std::atoi(sample.writer.c_str())), clean(sample), {}};
      if (plan.prepare(letter.letter, letter.strokes, &letter.shape)) letters.push_back(std::move(letter));
    }
  }
  return letters;
}

// Two strokes side by side, which words have more often as two letters: a w that would take "oo" and "ou".
bool IsTwoLetters(const LearntTemplate& t) {
  constexpr std::u16string_view kLetters = u"wWmMvVnNuUbhr";
  constexpr float kOverlap = 4;
  if (t.shape.strokes != 2 || kLetters.find(t.letter) == kLetters.npos) return false;
  float left[2], right[2];
  for (int stroke = 0; stroke < 2; ++stroke) {
    const float* points = &t.shape.points[static_cast<size_t>(stroke) * StrokeShape::kStroke];
    left[stroke] = right[stroke] = points[0];
    for (int i = 2; i < StrokeShape::kStroke; i += 2) {
      left[stroke] = std::min(left[stroke], points[i]);
      right[stroke] = std::max(right[stroke], points[i]);
    }
  }
  return std::min(right[0], right[1]) - std::max(left[0], left[1]) <= kOverlap;
}

// Of kana it also learns the net that knows them by their looks, if `looks` names its file.
LearntTemplates LearnCharacters(umber::tagTemplate id, Source source, int fold, const char* looks) {
  constexpr int kOfOnePerson = 2;  // samples of a letter
  // Enough people wrote Latin letters, in all manners, and whole lines of these have to be read fast.
  const bool is_latin = id == umber::kLatinTemplate;
  const size_t own_templates = is_latin ? 12 : 30;
  const size_t odd_templates = is_latin ? 0 : 60;
  for (std::vector<InkSample>* samples : {&source.written, &source.drawn}) {
    std::erase_if(*samples, [id](const InkSample& s) { return !IsInBlock(id, s.text[0]); });
  }
  std::map<std::pair<char16_t, std::string>, int> counts;
  std::erase_if(source.written, [&](const InkSample& s) { return ++counts[{s.text[0], s.writer}] > kOfOnePerson; });
  const FirstPlan plan{[id](char16_t, const auto& strokes, StrokeShape* shape) { return ShapeOf(id, strokes, shape); },
                       own_templates, odd_templates, true};
  std::vector<WrittenLetter> letters =
      Prepare(source, plan, [id](const InkSample& sample) { return WithoutSlips(id, sample.strokes); });
  const auto apart = std::stable_partition(letters.begin(), letters.end(), [fold](const WrittenLetter& letter) {
    return letter.writer >= kFirstDrawing || letter.writer % 5 != fold;
  });
  const std::vector<WrittenLetter> unseen(apart, letters.end());
  letters.erase(apart, letters.end());
  LearntTemplates templates = ChooseFirst(plan, letters);
  Learn(id, letters, &templates);
  PrintRates(templates, unseen);
  if (looks != nullptr) {
    const auto weights = LearnKanaLooks(letters);
    PrintKanaLooks(*weights, unseen);
    if (!WriteKanaLooks(*weights, looks)) std::exit(1);
  }
  // The others were there to compete. Of few drawings no more is learnt than these tell.
  std::set<char16_t> written;
  for (const InkSample& sample : source.written) written.insert(sample.text[0]);
  for (std::vector<LearntTemplate>& list : templates) {
    std::erase_if(list, [&](const LearntTemplate& t) { return !written.contains(t.letter) || IsTwoLetters(t); });
  }
  return templates;
}

// Here the engine compares the paths of whole letters, whose place in a syllable the templates' writer adds. So there
// is only a choice of what people do beside the drawings.
LearntTemplates ChooseHangul(const Source& source, int fold) {
  constexpr size_t kTemplates = 15;
  constexpr size_t kOddTemplates = 10;
  // Consonants have templates in several orders; those of vowels follow the drawings, as the engine sorts the ink.
  const auto prepare = [&](char16_t letter, const std::vector<InkStroke>& strokes, StrokeShape* shape) {
    const bool is_vowel = letter >= u'ㅏ';
    return ShapeOf(umber::kLatinTemplate,
                   is_vowel ? InSchoolOrder(strokes, source.drawn, std::u16string(1, letter)) : strokes, shape);
  };
  const FirstPlan plan{prepare, kTemplates, kOddTemplates, false};
  std::vector<WrittenLetter> letters = Prepare(
      source, plan, [&](const InkSample& sample) { return WithoutDots(sample.strokes, source.drawn, sample.text); });
  std::erase_if(letters, [fold](const WrittenLetter& letter) {
    return letter.writer < kFirstDrawing && letter.writer % 5 == fold;
  });
  LearntTemplates templates = ChooseFirst(plan, letters);
  // In one stroke that begins rightward, ㅁ takes each ㄱ.
  for (std::vector<LearntTemplate>& list : templates) {
    std::erase_if(list, [](const LearntTemplate& t) {
      const auto& p = t.shape.points;
      return t.letter == u'ㅁ' && t.shape.strokes == 1 && p[2] - p[0] > p[3] - p[1];
    });
  }
  return templates;
}

}  // namespace

int main(int argc, char** argv) {
  const std::string_view block = argc > 3 ? argv[1] : "";
  if (block != "kana" && block != "arabic" && block != "latin" && block != "hangul") {
    std::fprintf(stderr,
                 "usage: %s kana|arabic|latin|hangul OUTPUT [--apart FOLD] [--looks FILE] INK_FILE... "
                 "--drawings INK_FILE...\n",
                 argv[0]);
    return 2;
  }
  int fold = -1;
  int next = 3;
  if (argc > 5 && std::strcmp(argv[next], "--apart") == 0) {
    fold = std::atoi(argv[next + 1]);
    next += 2;
  }
  const char* looks = nullptr;
  if (block == "kana" && argc > next + 2 && std::strcmp(argv[next], "--looks") == 0) {
    looks = argv[next + 1];
    next += 2;
  }
  Source source;
  std::vector<InkSample>* samples = &source.written;
  for (; next < argc; ++next) {
    if (std::strcmp(argv[next], "--drawings") == 0) {
      samples = &source.drawn;
    } else if (!ReadInk(argv[next], samples)) {
      return 1;
    }
  }
  for (std::vector<InkSample>* list : {&source.written, &source.drawn}) {
    std::erase_if(*list, [](const InkSample& sample) { return sample.text.size() != 1; });
  }
  const LearntTemplates templates = block == "hangul" ? ChooseHangul(source, fold)
                                                      : LearnCharacters(block == "kana"    ? umber::kKanaTemplate
                                                                        : block == "latin" ? umber::kLatinTemplate
                                                                                           : umber::kArabicTemplate,
                                                                        source, fold, looks);
  std::vector<InkSample> learnt;
  for (const std::vector<LearntTemplate>& list : templates) {
    for (const LearntTemplate& t : list) learnt.push_back({std::u16string(1, t.letter), "=", ToStrokes(t.shape)});
  }
  return WriteInk(argv[2], learnt) ? 0 : 1;
}
