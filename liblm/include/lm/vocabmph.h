#pragma once

#include "mphl/mph.h"

namespace kavrin::lm {

// A vocabulary: words with a value each, on a block of type Resource::kMinimumPerfectHash. The block must stay loaded.
//
//   BasicVocabMph vocabulary;
//   Resource::DataType block;
//   if (resource.Get(language, Resource::kRecognitionVocab, block) == kSuccess) {
//     vocabulary.Attach(block.data, block.size);
//   }
//   if (vocabulary.Find(u"word") == BasicVocabMph::kAbsent) …
class BasicVocabMph {
 public:
  static constexpr int32_t kAbsent = -1;

  // False for a damaged block; the vocabulary is then empty.
  bool Attach(const void* data, size_t size) { return words_.Attach(data, size); }
  bool attached() const { return words_.attached(); }

  // The word's value; kAbsent for others and as long as no block is attached. Words differ by case.
  int32_t Find(std::u16string_view word) const {
    return attached() ? static_cast<int32_t>(words_.Find(word)) : kAbsent;
  }

 private:
  mphl::Mphl words_;
};

}  // namespace kavrin::lm
