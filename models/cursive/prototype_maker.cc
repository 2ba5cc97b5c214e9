// Letters are learnt from whole words, since joins change how a letter begins and ends.
#include "cursive/prototype_maker.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <map>
#include <span>
#include <sstream>

#include "common/bend.h"
#include "common/parallel.h"
#include "cursive/composer.h"
#include "cursive/letter_maker.h"
#include "cursive/people.h"
#include "lowlevel/base.h"
#include "lowlevel/lowlevel.h"
#include "recognizer/search.h"

namespace models {

namespace {

void Append(Samples&& from, Samples* to) {
  to->insert(to->end(), std::make_move_iterator(from.begin()), std::make_move_iterator(from.end()));
}

// Composed texts of each pen, and languages. Few texts have every sign, capital and accent in real ink.
constexpr int kTexts = 400;
constexpr int kAccentedTexts = 200;

// Samples of accented letters by their code, each with a character that has it.
struct Accented {
  char character;
  Samples samples;
};

// What one pen wrote, or all pens after merging. Accented samples go by the recognizer's code, so
// those of several languages meet where the codes agree.
struct Composed {
  Letters letters;
  std::map<int, Accented> accented;
};

// Languages tell more or fewer accented letters apart, so each has its own words: any of the list, with one letter
// exchanged.
void WriteAccented(const JoinedPen& pen, const std::vector<std::string>& words, Composer* composer, Composed* out) {
  for (int language = lowlevel::kFrench; language <= lowlevel::kFinnish; ++language) {
    std::string accented = recognizer::SearchSettings::ForLanguage(language).alphabet;
    // A char may be signed, which makes accented letters negative; the cast puts them above the
    // plain ones.
    std::erase_if(accented, [](char c) { return static_cast<uint8_t>(c) < kFirstOther; });
    if (accented.empty()) continue;
    for (int i = 0; i < kAccentedTexts; ++i) {
      const std::string text = composer->MakeAccentedText(words, accented);
      const char c =
          *std::find_if(text.begin(), text.end(), [](char l) { return static_cast<uint8_t>(l) >= kFirstOther; });
      const int code = lowlevel::OSToRec(c, language);
      if (code < kFirstOther || !composer->Write(pen, text, language)) continue;
      Letters letters;
      // Cuts the whole word, though only the accented letter's samples are kept. When there are
      // none, the entry stays empty until MakePrototypes erases it.
      AddLetters(composer->word(), &letters);
      Accented& own = out->accented[code];
      own.character = c;
      Append(std::move(letters[c]), &own.samples);
    }
  }
}

// Composer and results are local, since several pens may run at once. A pen tries 400 English
// texts and, at each fourth turn, a French one: 100.
Composed Compose(const JoinedPen& pen, const std::vector<std::string>& words, unsigned number) {
  Composer composer(number);
  Composed composed;
  for (int i = 0; i < kTexts; ++i) {
    if (composer.Write(pen, composer.MakeText(words), lowlevel::kEnglish)) {
      AddLetters(composer.word(), &composed.letters);
    }
    // The analysis tells the bars of capitals otherwise in Romance languages.
    if (i % 4 != 0 || !composer.Write(pen, composer.MakeText(words), lowlevel::kFrench)) continue;
    Letters letters;
    AddLetters(composer.word(), &letters);
    for (auto& [c, samples] : letters) {
      // Only capitals are taken from here; small letters would otherwise count from 500 texts
      // instead of 400.
      if (lowlevel::IsUpper(static_cast<uint8_t>(c))) Append(std::move(samples), &composed.letters[c]);
    }
  }
  WriteAccented(pen, words, &composer, &composed);
  return composed;
}

recognizer::Prototypes Learn(const Letters& letters, const std::map<int, Accented>& accented) {
  struct Task {
    char character;
    int code;
    const Samples* samples;
  };
  std::vector<Task> tasks;
  // Elements of the plain letters together, which each task reads, so it must be complete before
  // Parallel starts. Accented samples aren't counted in it.
  Counts all;
  for (const auto& [c, samples] : letters) {
    tasks.push_back({c, static_cast<uint8_t>(c), &samples});
    for (const Sample& sample : samples) {
      for (const lowlevel::xrd_el_type& xr : sample.elements) all.Add(xr);
    }
  }
  for (const auto& [code, own] : accented) tasks.push_back({own.character, code, &own.samples});
  // Sized beforehand, so each task fills a slot of its own without a lock. The prototypes are
  // added afterwards, in the order of tasks.
  std::vector<recognizer::Letter> made(tasks.size());
  Parallel(tasks.size(),
           [&](size_t i) { MakeLetter(tasks[i].character, tasks[i].code, *tasks[i].samples, all, &made[i]); });
  recognizer::Prototypes prototypes;
  for (size_t i = 0; i < tasks.size(); ++i) prototypes.Add(tasks[i].code) = std::move(made[i]);
  for (char c = 'a'; c <= 'z'; ++c) AddCapitalShapes(c, &prototypes);
  return prototypes;
}

// Null when it isn't a net for English.
std::unique_ptr<recognizer::LetterNet> ReadLetterNet(const std::string& path) {
  using recognizer::LetterNet;
  std::ifstream file(path);
  std::vector<std::byte> cells;
  for (std::string line; std::getline(file, line);) {
    if (line.empty() || line[0] != '{') continue;
    // A cell such as {3, -2, {5, 7}} becomes the bare numbers 3 -2 5 7: first, bias, weights.
    // Weights that a line lacks stay 0.
    std::replace_if(
        line.begin(), line.end(), [](char c) { return c == '{' || c == '}' || c == ','; }, ' ');
    std::istringstream numbers(line);
    LetterNet::Cell cell = {};
    numbers >> cell.first >> cell.bias;
    for (int16_t& weight : cell.weights) numbers >> weight;
    const auto* bytes = reinterpret_cast<const std::byte*>(&cell);
    cells.insert(cells.end(), bytes, bytes + sizeof cell);
  }
  // They end an image.
  std::vector<std::byte> image = LetterNet(lowlevel::kEnglish).Save();
  // More cells than this would start before the image. With 960 bytes of cells in an image of
  // 1000, copying starts at byte 40.
  if (cells.size() > image.size()) return nullptr;
  std::copy(cells.begin(), cells.end(), image.end() - static_cast<long>(cells.size()));
  return LetterNet::Load(lowlevel::kEnglish, image);
}

// Null when it has another number of weights.
std::unique_ptr<recognizer::CutNet> ReadCutNet(const std::string& path) {
  using recognizer::CutNet;
  std::ifstream file(path);
  std::vector<int8_t> weights;
  for (std::string line; std::getline(file, line);) {
    if (line.starts_with("//")) continue;
    std::istringstream numbers(line);
    // Read as int, since >> into an int8_t takes a character. ignore() drops the comma after a
    // number: 12,-7 gives 12 and -7.
    for (int weight; numbers >> weight; numbers.ignore()) weights.push_back(static_cast<int8_t>(weight));
  }
  // The span has a fixed extent, so making it from another count is undefined.
  if (weights.size() != CutNet::kWeights) return nullptr;
  return std::make_unique<CutNet>(std::span<const int8_t, CutNet::kWeights>(weights));
}

}  // namespace

// Learns first from composed ink alone, then finds the letters in people's words with these
// prototypes and learns again from both. Learn runs four times in all.
recognizer::Prototypes MakePrototypes(const std::vector<JoinedPen>& pens, const std::vector<std::string>& words,
                                      const std::string& people) {
  constexpr int kRounds = 3;  // the first does nearly all
  std::vector<Composed> by_pen(pens.size());
  Parallel(pens.size(), [&](size_t i) { by_pen[i] = Compose(pens[i], words, static_cast<unsigned>(i)); });
  Composed composed;
  for (Composed& own : by_pen) {
    for (auto& [c, samples] : own.letters) Append(std::move(samples), &composed.letters[c]);
    for (auto& [code, accented] : own.accented) {
      composed.accented[code].character = accented.character;
      Append(std::move(accented.samples), &composed.accented[code].samples);
    }
  }
  // Accented letters without a sample would otherwise become tasks with nothing to learn from.
  std::erase_if(composed.accented, [](const auto& entry) { return entry.second.samples.empty(); });
  recognizer::Prototypes prototypes = Learn(composed.letters, composed.accented);
  PeoplesWords written = ReadPeople(people);
  for (int round = 0; round < kRounds; ++round) {
    FindLetters(prototypes, &written);
    // A new copy each round, so that people's letters as cut in the round before don't pile up
    // beside the new ones.
    Letters letters = composed.letters;
    for (const auto& word : written) AddLetters(*word, &letters);
    prototypes = Learn(letters, composed.accented);
  }
  return prototypes;
}

bool ReadTable(const std::string& path, recognizer::Prototypes* prototypes) {
  std::ifstream file(path);
  std::string text;
  for (std::string line; std::getline(file, line);) {
    // Takes off the opening quote and the last three characters, a backslash, an n and a quote: of
    // the 7 characters in "a 1\n", 3 stay.
    if (line.size() > 4 && line[0] == '"') text += line.substr(1, line.size() - 4) + '\n';
  }
  return prototypes->Parse(text);
}

bool Tables::Read(const std::string& paths) {
  std::istringstream list(paths);
  std::string letters, letter_net, cuts;
  std::getline(std::getline(std::getline(list, letters, ','), letter_net, ','), cuts);
  // Both nets are replaced before anything is tested, so after false the tables may be partly new.
  net = ReadLetterNet(letter_net);
  cut_net = ReadCutNet(cuts);
  return ReadTable(letters, &prototypes) && net != nullptr && cut_net != nullptr;
}

// Hands out bare pointers into this object: it must outlive their use and stay in place, and
// another Read frees the nets they point to.
void Tables::Use(recognizer::SearchSettings* settings) const {
  settings->prototypes = &prototypes;
  settings->net = net.get();
  settings->cut_net = cut_net.get();
}

std::vector<std::string> ReadWords(const std::string& path, bool accented) {
  std::vector<std::string> words;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    std::string word;
    for (const char16_t c : ToUtf16(line)) {
      // One unknown character drops the whole word, since the test below finds its space: Paris
      // goes for its capital. 0xF7 is the division sign, amid the accented letters.
      const bool known = (c >= 'a' && c <= 'z') || c == '\'' || (accented && c >= 0xDF && c <= 0xFF && c != 0xF7);
      word += known ? static_cast<char>(c) : ' ';
    }
    if (!word.empty() && word.find(' ') == word.npos) words.push_back(std::move(word));
  }
  return words;
}

std::vector<JoinedPen> MakePens(const std::vector<std::string>& paths, const std::vector<std::string>& writers,
                                unsigned bent) {
  std::vector<JoinedPen> pens;
  // Runs on through all writers and files, so each bent sample gets another number.
  unsigned bends = 0;
  for (const std::string& path : paths) {
    std::vector<InkSample> samples;
    if (!ReadInk(path, &samples)) continue;
    std::map<std::string, std::vector<InkSample>> by_writer;
    for (InkSample& sample : samples) by_writer[sample.writer].push_back(std::move(sample));
    for (const auto& [writer, own] : by_writer) {
      if (!writers.empty() && std::find(writers.begin(), writers.end(), writer) == writers.end()) continue;
      JoinedPen pen;
      pen.AddLetters(own);
      for (unsigned number = 0; number < bent; ++number) {
        // Starts from the original ink each time, so bends don't add up. With bent = 6 the pen
        // gets 7 versions of each letter.
        std::vector<InkSample> anew = own;
        for (InkSample& sample : anew) sample.strokes = Bend(sample.strokes, bends++);
        pen.AddLetters(anew);
      }
      if (pen.CanWrite("abcdefghijklmnopqrstuvwxyz")) pens.push_back(std::move(pen));
    }
  }
  return pens;
}

void AddOthers(const std::vector<InkSample>& samples, unsigned number, JoinedPen* pen) {
  std::vector<InkSample> capitals, others;
  for (InkSample sample : samples) {
    if (sample.text.size() != 1) continue;
    const char16_t c = sample.text[0];
    if (c >= 'a' && c <= 'z') continue;
    // Signs keep their place on the line.
    const Box before = BoxOf(sample.strokes);
    sample.strokes = Bend(sample.strokes, number + static_cast<unsigned>(capitals.size() + others.size()));
    const Box after = BoxOf(sample.strokes);
    // Moves the bent ink back by its left and bottom edges: if the left went from 10 to 12, each x
    // loses 2.
    for (InkStroke& stroke : sample.strokes) {
      for (InkPoint& p : stroke) p = {p.x + before.left - after.left, p.y + before.bottom - after.bottom};
    }
    (c >= 'A' && c <= 'Z' ? capitals : others).push_back(std::move(sample));
  }
  pen->AddLetters(capitals);
  pen->AddSigns(others);
  pen->AddAccented(others);
}

std::vector<JoinedPen> MakeAllPens(const std::vector<std::string>& arguments) {
  constexpr unsigned kBent = 6;  // times that each letter is also written anew, as it might have come out another day
  std::vector<JoinedPen> pens;
  std::vector<InkSample> others;
  for (const std::string& argument : arguments) {
    // The last colon parts file from writers: x.ink:w1,w2 names two. Without a colon this is npos,
    // and substr below takes the whole argument.
    const size_t colon = argument.rfind(':');
    std::vector<std::string> writers;
    if (colon != argument.npos) {
      std::istringstream list(argument.substr(colon + 1));
      for (std::string writer; std::getline(list, writer, ',');) writers.push_back(writer);
    }
    const std::string file = argument.substr(0, colon);
    for (JoinedPen& pen : MakePens({file}, writers, kBent)) pens.push_back(std::move(pen));
    // Reads the file once more, for the capitals and signs of writers that the list leaves out
    // too.
    ReadInk(file, &others);
  }
  // Waits until all files are read, so each pen gets the same samples. Bend numbers don't overlap:
  // with 100 samples, pen 0 starts at 0 and pen 1 at 100.
  for (size_t i = 0; i < pens.size(); ++i) AddOthers(others, static_cast<unsigned>(i * others.size()), &pens[i]);
  return pens;
}

}  // namespace models
