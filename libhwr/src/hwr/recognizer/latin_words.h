#pragma once

#include <memory>

#include "hwr/context/context.h"
#include "hwr/recognizer/recognizer.h"

namespace kavrin::hwr {

class UmberEngineHandler;

// Words of Latin letters beside another script, read as lines of these words alone are: with their own templates, which
// know many hands, and their vocabulary. The engines of other scripts know little of which letters follow each other.
// Joined writing has words read here in which its engine finds no letters.
class LatinWords {
 public:
  LatinWords();
  ~LatinWords();

  using Texts = MutableArray<WideString>;  // of one word, the best first

  // Of a request's languages those with Latin letters, and with them digits and signs. Letters come without digits
  // where nobody asks for these. Empty if there are none. kOutOfMemory at the worst.
  static Result FindLanguages(const lm::LanguageRangeMap& wanted, lm::LanguageRangeMap* found);

  // Adds the words that these strokes are, and the spaces between them. None without model files. The context is that
  // of the request, the languages are those of the words.
  // With `ends`, also the number of strokes up to the end of each word.
  Result Read(const Context& context, const lm::LanguageRangeMap& languages, const Trace& strokes,
              MutableArray<Texts>* words, MutableArray<int32_t>* ends = nullptr);

  // Adds texts of these parts until there are `most`. The first has the best text of each part, further ones have
  // another one of a single part. False without memory.
  static bool AddTexts(const MutableArray<Texts>& parts, int32_t stroke_count, uint32_t most,
                       Recognizer::Candidates* texts);

 private:
  Result Update(const Context& context, const lm::LanguageRangeMap& languages);

  std::unique_ptr<UmberEngineHandler> engine_;  // made for the first word
  bool has_models_ = true;
};

}  // namespace kavrin::hwr
