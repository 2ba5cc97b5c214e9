#pragma once

#include <memory>

#include "hwr/context/context.h"
#include "porting/string.h"

namespace kavrin::hwr {

class UmberEngineHandler;

// English words within lines of Chinese, read as English lines are: with its own templates, which know many hands, and
// its vocabulary. The line engine finds where they are, but knows little of which letters follow each other.
class LatinWords {
 public:
  LatinWords();
  ~LatinWords();

  using Texts = MutableArray<WideString>;  // of one word, the best first

  // Adds the words that these strokes are, and the spaces between them. None without model files.
  Result Read(const Context& context, const Trace& strokes, MutableArray<Texts>* words);

 private:
  // Takes the languages and the folder of the request.
  Result Update(const Context& context);

  std::unique_ptr<UmberEngineHandler> engine_;  // made for the first word
  bool has_models_ = true;
};

}  // namespace kavrin::hwr
