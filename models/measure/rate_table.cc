// Measures what is read of each script and prints a table in Markdown, for the project's front page:
//
//   rate_table MODEL_FOLDER TEXTS DRAWINGS CHARACTER_INK [WRITERS]
//
// rate_table.txt has the texts and tells their format. They are written with the letters of each writer of a folder of
// ink files where these have the script; else with the drawings that the models were made of, bent as other hands
// would.

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "common/bend.h"
#include "common/hand.h"
#include "common/reader.h"

namespace {

using models::InkSample;
using models::InkStroke;

// Used only for a script that none of the writers can write.
constexpr unsigned kDrawnHands = 3;
// The texts are dealt out in turn across the hands, so with 50 texts the third hand starts at text
// 40 and goes on from text 0 after ten.
constexpr unsigned kTextsPerHand = 20;
// Keys of Script::tasks and, in this order, the columns of the table; the heading printed in main
// has to match.
constexpr const char* kKinds[] = {"characters", "words", "lines", "joined"};

struct Task {
  int options = 0;
  std::vector<std::u16string> texts;
};
// The first language opens the reader and the others are added to it, so there has to be at least
// one.
struct Script {
  std::string name;
  std::vector<int> languages;
  std::map<std::string, Task> tasks;  // by kind
};

struct Person {
  std::vector<InkSample> letters;
  models::Hand hand;
};

// A line "script 1 2 Name" starts a script with languages 1 and 2; each later line gives a kind,
// its options in hexadecimal and its texts. A kind line needs a script line before it.
std::vector<Script> ReadScripts(const char* path) {
  std::vector<Script> scripts;
  std::ifstream file(path);
  for (std::string line, kind; std::getline(file, line);) {
    std::istringstream words(line);
    // An empty line gets past the first test, as line[0] is then the terminating null, and is
    // dropped by the second.
    if (line[0] == '#' || !(words >> kind)) continue;
    if (kind == "script") {
      Script& script = scripts.emplace_back();
      for (int id; words >> id;) script.languages.push_back(id);
      // The loop over the ids ends by failing at the name, and nothing more could be read from the
      // stream without this.
      words.clear();
      std::getline(words >> std::ws, script.name);
      continue;
    }
    Task& task = scripts.back().tasks[kind];
    words >> std::hex >> task.options >> std::ws;
    std::string rest;
    std::getline(words, rest);
    const std::u16string texts = models::ToUtf16(rest);
    // Lines and joined texts may have blanks of their own, so a slash parts them.
    const char16_t end = kind == "words" ? u' ' : u'/';
    for (size_t from = 0; from < texts.size();) {
      // After the last text find gives npos, which is cut to the end: "ab cd" gives 0 to 2, then 3
      // to 5, and from becomes 6, which ends the loop.
      const size_t to = kind == "characters" ? from + 1 : std::min(texts.size(), texts.find(end, from));
      task.texts.push_back(texts.substr(from, to - from));
      from = to + (kind == "characters" ? 0 : 1);
    }
  }
  return scripts;
}

// Marks and signs are told by their place in the line.
std::vector<InkStroke> BendInPlace(const std::vector<InkStroke>& strokes, unsigned number) {
  std::vector<InkStroke> bent = models::Bend(strokes, number);
  const models::Box before = models::BoxOf(strokes);
  const models::Box after = models::BoxOf(bent);
  for (InkStroke& stroke : bent) {
    for (auto& [x, y] : stroke) {
      // Moves the middle of the box back to where it was: if left and right were 0 and 10 and are
      // now 4 and 18, x changes by (10 - 22) / 2 = -6, which gives -2 and 12, again around 5.
      x += (before.left + before.right - after.left - after.right) / 2;
      y += (before.top + before.bottom - after.top - after.bottom) / 2;
    }
  }
  return bent;
}

// Brings the characters to the grid of the drawings.
std::vector<InkSample> ReadCharacters(const char* path) {
  std::vector<InkSample> samples;
  // Without this ink the table is still made; main goes on with the drawings alone.
  if (!models::ReadInk(path, &samples)) return {};
  for (InkSample& sample : samples) {
    for (InkStroke& stroke : sample.strokes) {
      for (auto& [x, y] : stroke) {
        // A point at 90, 90 comes to 40, 140.
        x = x * 4 / 9;
        y = 100 + y * 4 / 9;
      }
    }
  }
  return samples;
}

// The writers of ink files, and drawn ones for the scripts that these haven't.
class People {
 public:
  People(std::vector<InkSample> drawings, const char* folder) : drawings_(std::move(drawings)) {
    if (folder == nullptr) return;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
      std::vector<InkSample> samples;
      if (entry.path().extension() != ".ink" || !models::ReadInk(entry.path(), &samples)) continue;
      // Made anew for each file, so a name found in two files counts as two writers.
      std::map<std::string, std::vector<InkSample>> writers;
      for (InkSample& sample : samples) writers[sample.writer].push_back(std::move(sample));
      for (auto& [name, letters] : writers) writers_.push_back(std::move(letters));
    }
  }

  // Makes the same test as WhoWrite, so main can tell whether the hands it got are people or
  // drawn.
  bool HaveWritten(const std::vector<std::u16string>& characters) const {
    return std::any_of(writers_.begin(), writers_.end(),
                       [&](const auto& letters) { return CanWrite(letters, characters); });
  }

  std::vector<Person> WhoWrite(const std::vector<std::u16string>& characters) const {
    std::vector<Person> people;
    for (const auto& letters : writers_) {
      if (CanWrite(letters, characters)) people.push_back({letters, models::Hand(letters, drawings_)});
    }
    unsigned number = 0;
    // The size equals i at the start only if no writer was found, and then each round adds one
    // hand, which keeps them equal. A single real writer stops the loop at once.
    for (unsigned i = 0; i < kDrawnHands && people.size() == i; ++i) {
      std::vector<InkSample> letters = drawings_;
      // The number runs on through the letters and the hands, so no two drawings are bent with the
      // same one.
      for (InkSample& sample : letters) sample.strokes = BendInPlace(sample.strokes, number++);
      people.push_back({letters, models::Hand(letters)});
    }
    return people;
  }

 private:
  // One character is enough. A hand chosen here may still lack letters of a text, which is why
  // Measure asks again before writing.
  static bool CanWrite(const std::vector<InkSample>& letters, const std::vector<std::u16string>& characters) {
    const models::Hand hand(letters);
    return std::any_of(characters.begin(), characters.end(), [&](const auto& c) { return hand.CanWrite(c); });
  }

  std::vector<InkSample> drawings_;
  std::vector<std::vector<InkSample>> writers_;
};

// How many words of a text are among the first readings, in their order.
size_t CountRead(size_t among, const std::u16string& text, const models::Lines& lines) {
  // These point into lines, which has to outlive them.
  std::vector<const models::Word*> read;
  for (const auto& line : lines) {
    for (const models::Word& word : line) read.push_back(&word);
  }
  // row[i] is the best count for the words of the text so far against the first i words read. For
  // "a b c" read as "a x c" the row ends as 0 1 1 2, so two words count.
  std::vector<size_t> row(read.size() + 1);  // of the longest common subsequence
  for (size_t from = 0; from < text.size();) {
    const size_t to = std::min(text.size(), text.find(u' ', from));
    const std::u16string word = text.substr(from, to - from);
    size_t diagonal = 0;
    for (size_t i = 1; i <= read.size(); ++i) {
      const models::Word& readings = *read[i - 1];
      const auto end = readings.begin() + static_cast<std::ptrdiff_t>(std::min(among, readings.size()));
      const size_t found = std::find(readings.begin(), end, word) != end ? diagonal + 1 : 0;
      // Keeps the value of the previous text word for the next column before it is overwritten.
      diagonal = row[i];
      row[i] = std::max({found, row[i], row[i - 1]});
    }
    from = to + 1;
  }
  return row.back();
}

// "88 / 95, 0.2 ms"
std::string Measure(const char* models, const Script& script, const std::string& kind,
                    const std::vector<Person>& people) {
  // Gives one cell of the table: the percentage of words right at first, that among the first five
  // readings, and the mean time for an ink. A dash stands where the script lacks this kind or
  // nothing could be written.
  const auto task = script.tasks.find(kind);
  if (task == script.tasks.end()) return "–";
  const auto& [options, texts] = task->second;
  models::Reader reader(models, script.languages[0], options,
                        kind == "characters" ? SCRB_SINGLE_CHARACTER : SCRB_MULTI_CHARACTER);
  std::for_each(script.languages.begin() + 1, script.languages.end(), [&](int id) { reader.AddLanguage(id); });

  size_t inks = 0, words = 0, first = 0, five = 0;
  const auto read = [&](const std::u16string& text, const std::vector<InkStroke>& strokes) {
    if (inks++ == 0) reader.Read(strokes);  // loads the models
    const models::Lines lines = models::IgnoreCase(reader.Read(strokes));
    const std::u16string expected = models::IgnoreCase(text);
    // Counts the words expected, not those read, so a word split in two doesn't change the total.
    words += 1 + static_cast<size_t>(std::count(text.begin(), text.end(), u' '));
    first += CountRead(1, expected, lines);
    five += CountRead(5, expected, lines);
  };
  unsigned number = 0;
  for (const Person& person : people) {
    if (kind == "characters") {
      // Characters are read from the person's own samples where some match the texts; only if none
      // does are they written by the hand below.
      const size_t before = inks;
      for (const InkSample& sample : person.letters) {
        const bool is_odd = sample.writer.starts_with('-');
        if (!is_odd && std::find(texts.begin(), texts.end(), sample.text) != texts.end()) {
          read(sample.text, sample.strokes);
        }
      }
      if (inks != before) continue;
    }
    for (unsigned i = 0; i < kTextsPerHand; ++i, ++number) {
      const std::u16string& text = texts[number % texts.size()];
      if (kind == "joined") {
        // Texts that can't be joined are passed over silently and stay out of the percentages,
        // while other texts that can't be written are reported.
        if (person.hand.CanJoin(text)) read(text, person.hand.WriteJoined(text, number));
      } else if (person.hand.CanWrite(text)) {
        read(text, person.hand.Write(text, number));
      } else {
        std::fprintf(stderr, "%s can't be written\n", models::ToUtf8(text).c_str());
      }
    }
  }
  if (words == 0) return "–";
  char cell[64];
  // From microseconds for all inks to milliseconds for one.
  const double time = reader.time().count() / 1000 / static_cast<double>(inks);
  // The limits leave one significant digit after rounding: 0.094 is printed as 0.09, 0.096 as 0.1
  // and 0.96 as 1.
  std::snprintf(cell, sizeof(cell), "%.0f / %.0f, %.*f ms", 100.0 * first / words, 100.0 * five / words,
                time < 0.095  ? 2
                : time < 0.95 ? 1
                              : 0,
                time);
  return cell;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 5 && argc != 6) {
    std::fprintf(stderr, "usage: rate_table MODEL_FOLDER TEXTS DRAWINGS CHARACTER_INK [WRITERS]\n");
    return 2;
  }
  std::vector<InkSample> drawings = ReadCharacters(argv[4]);
  const std::vector<Script> scripts = ReadScripts(argv[2]);
  if (!models::ReadInk(argv[3], &drawings) || scripts.empty()) return 1;
  const People people(std::move(drawings), argc > 5 ? argv[5] : nullptr);

  std::printf("| | characters | words | lines | joined words | ink |\n|---|---|---|---|---|---|\n");
  for (const Script& script : scripts) {
    // Throws if a script has no characters; the other kinds may be missing. These characters also
    // decide whose hands write all the kinds.
    const auto& characters = script.tasks.at("characters").texts;
    const std::vector<Person> hands = people.WhoWrite(characters);
    std::printf("| %s |", script.name.c_str());
    for (const char* kind : kKinds) std::printf(" %s |", Measure(argv[1], script, kind, hands).c_str());
    if (people.HaveWritten(characters)) {
      std::printf(" %zu people |\n", hands.size());
    } else {
      std::printf(" drawings |\n");
    }
    // Shows each row as soon as it is measured, even when the output goes to a file.
    std::fflush(stdout);
  }
  return 0;
}
