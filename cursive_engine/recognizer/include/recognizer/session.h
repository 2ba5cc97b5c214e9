// Ink into words with ranked readings, line by line. The way in for those who have all the ink at once.
//
//   Session session(lowlevel::kEnglish);
//   session.SetMainDict(PzDict::Load(image));          // without one any string of letters is as good as a word
//   for (const Word& word : session.Recognize(strokes)) ... word.readings[0].text
//
// The same ink gives the same words wherever it lies and how large it is. Where words end the session judges by how the
// last few inks were written.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "recognizer/search.h"
#include "recognizer/strokes.h"
#include "recognizer/word.h"
#include "recognizer/wordcutter.h"

namespace recognizer {

struct Word {
  struct Reading {
    std::string text;  // in the engine's character set
    int weight;        // 0 to 100
  };
  std::vector<Reading> readings;  // the best first; empty when nothing fits
  std::vector<int> strokes;       // their indices, ascending
};

class Session {
 public:
  explicit Session(int language) : settings_(SearchSettings::ForLanguage(language)) {}

  void SetMainDict(std::unique_ptr<dictionary::PzDict> dict) {
    main_ = std::move(dict);
    settings_.main = main_.get();
    triads_ = main_ ? std::make_unique<Triads>(settings_.language, *main_) : nullptr;
    settings_.triads = triads_.get();
  }
  SearchSettings& settings() { return settings_; }
  const SearchSettings& settings() const { return settings_; }
  // As WordCutter::Settings.
  void set_sensitivity(int sensitivity) { sensitivity_ = sensitivity; }

  // What was read before, by all that decides it: strokes, gaps and line.
  using Known = std::map<std::vector<double>, std::vector<Word>>;
  using Stop = SearchSettings::Stop;
  // With `one_word` nothing is cut. It ends early, with the words that it has, once `stop` answers true. What is
  // `known` isn't read again. When memory runs out, it throws std::bad_alloc and remembers nothing of this ink.
  std::vector<Word> Recognize(const Strokes& ink, bool one_word = false, const Stop& stop = {}, Known* known = nullptr);
  // Reads the ink as one character. When a line was drawn for it, it tells small letters from capitals by the height of
  // small ones there.
  std::vector<Word> RecognizeCharacter(const Strokes& ink, int line_height = 0, int baseline = 0);
  // The same while more is being written. It leaves nothing behind but what is `known` then.
  std::vector<Word> ReadAhead(const Strokes& strokes, const Stop& stop, Known* known);

 private:
  // What is searched at once: a word, or some that can't be told apart by their gaps.
  struct Piece {
    std::vector<int> strokes;  // their numbers, and as they are analysed
    Strokes ink;
    std::vector<int> gaps, parts;          // as those of CutWord
    double line_height = 0, baseline = 0;  // 0 when the line isn't measured
    bool sure_line = false;
    int slant = 0;
    int hyphen = -1;  // the stroke that divided the word
  };
  static Piece AllOf(const Strokes& strokes);
  std::vector<Piece> Cut(const Strokes& strokes);
  void ReadPiece(const Piece& piece, std::vector<Word>* words) const;
  void SetCase(double rise, Word* word) const;
  void JoinWords(const Strokes& strokes, std::vector<Word>* words) const;
  bool Read(const Piece& piece, std::vector<Word>* words) const;
  void FindApostrophe(ExpectedLine line, const std::vector<int>& gaps, WordInk* ink,
                      std::vector<Answer>* answers) const;

  std::unique_ptr<dictionary::PzDict> main_;
  std::unique_ptr<Triads> triads_;
  SearchSettings settings_;
  int sensitivity_ = 0;
  bool ahead_ = false;
  WordCutter cutter_;
};

}  // namespace recognizer
