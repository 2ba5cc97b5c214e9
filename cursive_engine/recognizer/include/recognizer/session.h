// Ink of one line into words with ranked readings. The way in for those who have all the ink at once.
//
//   Session session(lowlevel::kEnglish);
//   session.SetMainDict(PzDict::Load(image));          // without one any string of letters is as good as a word
//   for (const Word& word : session.Recognize(strokes)) ... word.readings[0].text
//
// The same ink gives the same words, whatever was recognised before, wherever it lies and how large it is.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "recognizer/search.h"
#include "recognizer/strokes.h"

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

  // Words that were read before, by their strokes.
  using Known = std::map<std::vector<int>, Word>;
  using Stop = std::function<bool()>;
  // With `one_word` nothing is cut. It ends early, with the words that it has, once `stop` answers true. Words that are
  // `known` aren't read again.
  std::vector<Word> Recognize(const Strokes& strokes, bool one_word = false, const Stop& stop = {},
                              Known* known = nullptr) const;
  // The same while more is being written. It leaves nothing behind but what is `known` then.
  std::vector<Word> ReadAhead(const Strokes& strokes, const Stop& stop, Known* known) const {
    return Recognize(strokes, false, stop, known);
  }

 private:
  std::unique_ptr<dictionary::PzDict> main_;
  std::unique_ptr<Triads> triads_;
  SearchSettings settings_;
};

}  // namespace recognizer
