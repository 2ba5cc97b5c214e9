// How many joined words are read, and how many lines of six words are cut at the right places:
//
//   joined_word_rate [--wrong] [--kinds LANGUAGE INK_FOLDER] WORD_LIST MODELS INK_FILE [WRITER...]
//
// WORD_LIST may be two, as COMMON,ALL: then words of the first are written. MODELS is a folder of model files: the
// words then go through the C interface. Or it is LETTERS,LETTER_NET,CUT_NET, the tables that letter_prototypes,
// letter_net and cut_net printed, which the search reads directly; only then the strokes of each word are compared, and
// not their number. Lines are written twice: each word in one go, and with a lift of the pen in its middle.
//
// With --kinds, which needs a table, it prints a line each for small words, words with a capital, with a sign, with
// accents, with apostrophes, words in capitals and numbers: how often they are read when taken for one word, and how
// often they are taken for one. The writers' capitals, digits, signs and marks are those of the folder's files, written
// anew. LANGUAGE is the number that the search has for it.
#include <chrono>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <functional>
#include <memory>
#include <string_view>

#include "common/reader.h"
#include "cursive/prototype_maker.h"
#include "lowlevel/base.h"
#include "recognizer/session.h"

namespace {

constexpr int kWords = 50;  // a writer
constexpr int kWordsOfKind = 100;
constexpr unsigned kOtherDay = 1000000;  // bends that no prototype had
constexpr int kLines = 50;
constexpr int kWordsInLine = 6;
// Heights of a small letter.
constexpr double kLeastGap = 0.8, kWidestGap = 1.6;
constexpr double kLift = 0.2;  // where the pen leaves the paper within a word

using models::InkStroke;
using Readings = std::vector<std::vector<std::string>>;

// The strokes of a word that begins at `left`, and where the next may begin.
std::vector<InkStroke> Write(const models::JoinedPen& pen, const std::string& text, unsigned number, double gap,
                             int* left) {
  // The letters' variation follows `number`, so the same number and text give the same request.
  // Bit 20 of it switches `over`, on for about half of the words.
  const models::JoinedWord word = pen.Write(text, {.left = *left, .number = number, .over = (number >> 20) % 2 == 0});
  std::vector<InkStroke> strokes = models::StrokesOf(word);
  *left = std::max(*left, models::BoxOf(strokes).right) + static_cast<int>(gap * word.x_height);
  return strokes;
}

// Words and numbers of one kind.
struct Kind {
  // An empty answer means that the caller should try another number, so `make` need not search the
  // list itself.
  const char* name;
  std::function<std::string(unsigned)> make;  // from a random number; empty when it doesn't suit
};

// The kinds hold `words` by reference, so the list must outlive them. It must not be empty either,
// since numbers are taken modulo its size.
std::vector<Kind> AllKinds(const std::vector<std::string>& words, int language) {
  // Small letters from a to z only, three to eight of them; the kinds with capitals and signs
  // build on this one and pass its empty answer on.
  const auto word = [&words](unsigned number) -> std::string {
    const std::string& text = words[number % words.size()];
    const bool plain = std::all_of(text.begin(), text.end(), [](char c) { return c >= 'a' && c <= 'z'; });
    return plain && text.size() >= 3 && text.size() <= 8 ? text : "";
  };
  // The cast keeps letters above 127 from reaching ToUpper as negative numbers.
  const auto raise = [](char c) { return static_cast<char>(lowlevel::ToUpper(static_cast<uint8_t>(c))); };
  return {
      {"small", word},
      {"Capital",
       [=](unsigned number) {
         std::string text = word(number);
         if (!text.empty()) text[0] = raise(text[0]);
         return text;
       }},
      {"CAPITALS",
       [=](unsigned number) {
         std::string text = word(number);
         std::transform(text.begin(), text.end(), text.begin(), raise);
         return text;
       }},
      {"numbers",
       [language](unsigned number) {
         // "d" stands for a digit, "n" for one that isn't 0.
         const char* const kForms[] = {"nd",   "nddd", "1ddd",  "20dd", "n.dd", "1d:3d",
                                       "n:2d", "nd%",  "n,ddd", "nd.d", "ndd"};
         // The number picks the form, then is stepped on for each character, so digits differ
         // within a number. "n:2d" may become 7:24. A first digit made from "n" isn't 0.
         std::string text = kForms[number % std::size(kForms)];
         for (char& c : text) {
           number = number * 1103515245 + 12345;
           if (c == 'd') c = static_cast<char>('0' + (number >> 16) % 10);
           if (c == 'n') c = static_cast<char>('1' + (number >> 16) % 9);
           // Other languages swap point and comma: "n,ddd" becomes 4.250 rather than 4,250.
           if (language != lowlevel::kEnglish && (c == '.' || c == ',')) c = c == '.' ? ',' : '.';
         }
         return text;
       }},
      {"alone",
       [](unsigned number) {
         constexpr std::string_view kCharacters = "Ia0123456789+=?";
         return std::string(1, kCharacters[number % kCharacters.size()]);
       }},
      {"signs",
       [=](unsigned number) {
         constexpr std::string_view kSigns = ".,?!;:";
         const std::string text = word(number);
         // One more choice than there are signs: 0 to 5 add that sign behind the word, 6 puts the
         // word in quotes. The division by 7 keeps the sign from following directly from the
         // lowest part of the number, which picks the word.
         const unsigned sign = number / 7 % (kSigns.size() + 1);
         if (text.empty()) return text;
         return sign < kSigns.size() ? text + kSigns[sign] : '"' + text + '"';
       }},
      {"accents",
       [&words](unsigned number) -> std::string {
         const std::string& text = words[number % words.size()];
         // Words have one byte a letter, and accented ones are above 127, which is negative where
         // char is signed. The size is therefore the number of letters.
         const bool accented = std::any_of(text.begin(), text.end(), [](char c) { return c < 0; });
         return accented && text.size() >= 3 && text.size() <= 8 ? text : "";
       }},
      {"it's",
       [=, &words](unsigned number) -> std::string {
         const std::string& text = words[number % words.size()];
         const size_t apostrophe = text.find('\'');
         // English words with an apostrophe are in the list itself; it must stand inside, not at
         // an end. For French and Italian a short form is put before a word instead.
         if (language == lowlevel::kEnglish) {
           const bool inside = apostrophe != text.npos && apostrophe > 0 && apostrophe + 1 < text.size();
           return inside && text.size() <= 9 ? text : "";
         }
         constexpr std::string_view kFrench[] = {"l'", "d'", "j'", "qu'", "n'", "s'", "m'", "t'", "c'"},
                                    kItalian[] = {"l'", "un'", "dell'", "all'", "nell'", "sull'", "d'", "quest'"};
         // These forms stand before a vowel, so "ami" can become "l'ami". For an empty word
         // text[0] is the closing zero, which isn't found among the vowels.
         const bool vowel = std::string_view("aeiou\xE9\xE0\xE8\xEA").find(text[0]) != std::string_view::npos;
         if (!vowel || apostrophe != text.npos || text.size() < 2 || text.size() > 8) return "";
         // The lower part of the number has picked the word; what is left picks the form.
         number /= 64;
         if (language == lowlevel::kFrench) return std::string(kFrench[number % std::size(kFrench)]) + text;
         if (language == lowlevel::kItalian) return std::string(kItalian[number % std::size(kItalian)]) + text;
         return "";
       }},
  };
}

}  // namespace

int main(int argc, char** argv) {
  const bool wrong = models::TakeWrongFlag(&argc, &argv);
  int language = lowlevel::kEnglish;
  const char* folder = nullptr;
  // --wrong has been taken out by now, so --kinds is looked for in the first place. Moving argv on
  // by three puts the word list, the models and the ink at 1 to 3 with and without it.
  if (argc > 3 && std::strcmp(argv[1], "--kinds") == 0) {
    language = std::atoi(argv[2]);
    folder = argv[3];
    argc -= 3;
    argv += 3;
  }
  if (argc < 4) {
    std::fprintf(
        stderr,
        "usage: joined_word_rate [--wrong] [--kinds LANGUAGE INK_FOLDER] WORD_LIST MODELS INK_FILE [WRITER...]\n");
    return 2;
  }
  const std::string lists = argv[1];
  // Where the first list ends: at the comma, or at the end of the text when there is none. Below,
  // `behind < lists.size()` thus asks whether a second list was given.
  const size_t behind = std::min(lists.find(','), lists.size());
  const std::vector<std::string> words = models::ReadWords(lists.substr(0, behind), language != lowlevel::kEnglish);
  // Both ways to the recognizer go behind this one function, so the measuring below is the same
  // for them.
  std::function<Readings(const std::vector<InkStroke>&)> read;
  std::vector<std::vector<int>> cuts;  // the strokes of each word; the C interface doesn't tell
  // The table reader holds this by reference: a change applies from the next call of `read` on.
  bool one_word = false;
  models::Tables tables;
  recognizer::Session session(language);
  std::unique_ptr<models::Reader> reader;
  if (std::filesystem::is_directory(argv[2])) {
    constexpr int kEnglish = 0, kCursive = 0x80, kManyCharacters = 1;
    reader = std::make_unique<models::Reader>(argv[2], kEnglish, kCursive, kManyCharacters);
    read = [&](const std::vector<InkStroke>& ink) {
      Readings result;
      for (const auto& line : reader->Read(ink)) {
        for (const auto& word : line) {
          result.emplace_back();
          for (const auto& text : word) result.back().push_back(models::ToUtf8(text));
        }
      }
      return result;
    };
  } else {
    if (!tables.Read(argv[2])) {
      std::fprintf(stderr, "%s: no tables of this version\n", argv[2]);
      return 1;
    }
    std::vector<dictionary::DictWord> entries;
    // With two lists the common words enter with 3 and those of the full list with 2. A single
    // list enters with 2 throughout.
    for (const std::string& word : words) entries.push_back({word, behind < lists.size() ? 3 : 2});
    if (behind < lists.size()) {
      for (const std::string& word : models::ReadWords(lists.substr(behind + 1), language != lowlevel::kEnglish)) {
        entries.push_back({word, 2});
      }
    }
    session.SetMainDict(dictionary::PzDict::Load(dictionary::MakeDictImage(entries)));
    tables.Use(&session.settings());
    const std::string none;
    if (folder == nullptr) session.settings().Restrict(&none, &none);
    read = [&](const std::vector<InkStroke>& ink) {
      recognizer::Strokes strokes;
      for (const InkStroke& stroke : ink) {
        strokes.emplace_back();
        for (const auto& [x, y] : stroke) strokes.back().push_back({x, y});
      }
      Readings result;
      // Holds the last call's cuts alone, so they must be compared before the next call of `read`.
      cuts.clear();
      for (const recognizer::Word& word : session.Recognize(strokes, one_word)) {
        cuts.push_back(word.strokes);
        result.emplace_back();
        for (const auto& reading : word.readings) result.back().push_back(reading.text);
      }
      return result;
    };
  }

  unsigned number = 12345;
  // Steps `number` on until it finds a word of three to eight letters that the pen can write. The
  // lowest 8 bits are dropped because they repeat soon in a generator of this sort. Callers use
  // `number` afterwards as the seed for the same word.
  const auto next_word = [&](const models::JoinedPen& pen) -> const std::string& {
    for (;;) {
      number = number * 1103515245 + 12345;
      const std::string& text = words[(number >> 8) % words.size()];
      if (text.size() >= 3 && text.size() <= 8 && pen.CanWrite(text)) return text;
    }
  };
  const auto print_wrong = [&](const std::string& text, const Readings& found) {
    std::printf("%s:", text.c_str());
    for (const auto& word : found) {
      for (const std::string& reading : word) std::printf(" %s", reading.c_str());
      std::printf(" /");
    }
    std::puts("");
  };
  // Ink that was cut into several words counts as not read, even if one of them has the right
  // text.
  const auto among = [](const Readings& found, const std::string& text, size_t count) {
    if (found.size() != 1) return false;
    const auto end = found[0].begin() + static_cast<long>(std::min(count, found[0].size()));
    return std::find(found[0].begin(), end, text) != end;
  };
  int writers = 0, first = 0, five = 0, cut[2] = {};
  std::chrono::duration<double, std::milli> time{};
  std::vector<std::string> names(argv + 4, argv + argc);
  if (names.empty()) names = {"1", "2", "3", "4", "5", "6", "7", "8", "9", "10"};
  if (folder != nullptr) {
    std::vector<models::JoinedPen> pens;
    for (const std::string& name : names) {
      for (models::JoinedPen& pen : models::MakePens({argv[3]}, {name})) {
        std::vector<models::InkSample> others;
        for (const char* file : {"latin", "digits", "punctuation", "latin-accents"}) {
          const std::string path = std::string(folder) + "/" + file + ".ink";
          // A folder need not have all four files, but one that is there and can't be read ends
          // the program.
          if (std::filesystem::exists(path) && !models::ReadInk(path, &others)) return 1;
        }
        // The number of pens so far makes each writer's other characters vary differently: 1000000
        // for the first, 1000001 for the next.
        models::AddOthers(others, kOtherDay + static_cast<unsigned>(pens.size()), &pen);
        pens.push_back(std::move(pen));
      }
    }
    for (const Kind& kind : AllKinds(words, language)) {
      int first_of_kind = 0, five_of_kind = 0, cut_of_kind = 0, count = 0;
      for (const models::JoinedPen& pen : pens) {
        int tries = 0;
        // `i` counts the words that were written, `tries` the numbers drawn. The limit ends the
        // search for a kind that the list or the pen doesn't have, such as accents in an English
        // list.
        for (int i = 0; i < kWordsOfKind && tries < 100000; ++tries) {
          number = number * 1103515245 + 12345;
          const std::string text = kind.make(number >> 8);
          if (text.empty() || !pen.CanWrite(text)) continue;
          ++i;
          int left = 0;
          const std::vector<InkStroke> ink = Write(pen, text, number, 0, &left);
          // The same ink is read twice: first free to be cut, to see if it stays in one piece,
          // then as one word, to see if it is read right. So a wrong cut doesn't count as a wrong
          // reading.
          one_word = false;
          cut_of_kind += read(ink).size() == 1;
          one_word = true;
          const Readings found = read(ink);
          ++count;
          first_of_kind += among(found, text, 1);
          five_of_kind += among(found, text, 5);
          if (wrong && !among(found, text, 1)) print_wrong(text, found);
        }
      }
      // A kind without a word gets no line, which also avoids a division by 0.
      if (count == 0) continue;
      std::printf("%-9s %5.1f%% first, %5.1f%% among five, %5.1f%% left in one piece\n", kind.name,
                  100.0 * first_of_kind / count, 100.0 * five_of_kind / count, 100.0 * cut_of_kind / count);
    }
    return pens.empty();
  }
  for (const std::string& name : names) {
    std::vector<models::JoinedPen> pens = models::MakePens({argv[3]}, {name});
    if (pens.empty()) continue;
    ++writers;
    int own_first = 0, own_five = 0, own_cut[2] = {};
    for (int i = 0; i < kWords; ++i) {
      const std::string& text = next_word(pens[0]);
      int left = 0;
      const std::vector<InkStroke> ink = Write(pens[0], text, number, 0, &left);
      // Only the reading of single words is timed; the lines below don't add to it.
      const auto start = std::chrono::steady_clock::now();
      const Readings found = read(ink);
      time += std::chrono::steady_clock::now() - start;
      own_first += among(found, text, 1);
      own_five += among(found, text, 5);
      if (wrong && !among(found, text, 1)) print_wrong(text, found);
    }
    // Both rounds start from this number, so they have the same words and gaps and differ just by
    // the lifts.
    const unsigned before = number;
    for (const bool lifts : {false, true}) {
      number = before;
      for (int i = 0; i < kLines; ++i) {
        std::vector<InkStroke> ink;
        // For each word, the indices of its strokes in the whole line, in the form that `cuts`
        // has.
        std::vector<std::vector<int>> expected(kWordsInLine);
        std::string texts;
        int left = 0;
        for (std::vector<int>& strokes : expected) {
          const std::string& text = next_word(pens[0]);
          texts += (texts.empty() ? "" : " ") + text;
          // The top 12 bits, 0 to 4095, spread over 0.8 to 1.6 heights: 2048 gives about 1.2.
          const double gap = kLeastGap + (kWidestGap - kLeastGap) * (number >> 20) / 0xFFF;
          std::vector<std::pair<std::string, double>> parts = {{text, gap}};
          // "seven" is written as "se" and "ven", 0.2 heights apart. Both parts go to the same
          // word's strokes, so a cut at the lift is wrong.
          if (lifts) parts = {{text.substr(0, text.size() / 2), kLift}, {text.substr(text.size() / 2), gap}};
          for (const auto& [part, space] : parts) {
            for (InkStroke& stroke : Write(pens[0], part, number, space, &left)) {
              // The index must be taken before the stroke is added to the line.
              strokes.push_back(static_cast<int>(ink.size()));
              ink.push_back(std::move(stroke));
            }
          }
        }
        const Readings found = read(ink);
        // The tables must give exactly the strokes of each word. With model files six words are
        // enough, wherever they were cut.
        const bool right = reader ? found.size() == kWordsInLine : cuts == expected;
        own_cut[lifts] += right;
        if (wrong && !right) print_wrong(texts, found);
      }
    }
    // Whole per cent suffice here: one of 50 words is 2 %.
    std::printf("writer %s: %d%% first, %d%% among five, %d%% of lines cut, %d%% with lifts\n", name.c_str(),
                own_first * 100 / kWords, own_five * 100 / kWords, own_cut[0] * 100 / kLines,
                own_cut[1] * 100 / kLines);
    first += own_first;
    five += own_five;
    for (int i = 0; i < 2; ++i) cut[i] += own_cut[i];
  }
  // No pen was made for any of the names, so there is nothing to divide by.
  if (writers == 0) return 1;
  std::printf("all: %.1f%% first, %.1f%% among five, %.1f%% of lines cut, %.1f%% with lifts, %.1f ms a word\n",
              100.0 * first / (writers * kWords), 100.0 * five / (writers * kWords),
              100.0 * cut[0] / (writers * kLines), 100.0 * cut[1] / (writers * kLines),
              time.count() / (writers * kWords));
}
