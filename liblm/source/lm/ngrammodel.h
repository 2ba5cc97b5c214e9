#pragma once

#include <span>
#include <string_view>

#include "lm/backlm.h"
#include "lm/resource.h"
#include "lm/vocabmph.h"

namespace kavrin::lm {

// Tells how likely a sequence of words is.
class LanguageModel : public BuiltinBase {
 public:
  using Words = std::span<const std::u16string_view>;

  // Sets score to the mean natural logarithm of the words' probabilities; without words it stays as it is.
  virtual Result Lookup(Words, double&) const { return kNotSupported; }
};

// One that knows its words by number.
class NgramModel : public LanguageModel {
 public:
  static constexpr uint32_t kUnknownWord = BackLM::kUnknownWord;

  virtual uint32_t Find(std::u16string_view) const { return kUnknownWord; }
};

// The back-off n-gram model of a model file: a vocabulary and the tables to it.
//
//   MSNgramModel model;
//   model.SetData(vocabulary_block, model_block);
//   if (model.Initialize() == kSuccess) model.Lookup(words, score);
//
// The blocks must stay loaded. After Resource::Release the model needs new ones and another Initialize.
class MSNgramModel : public NgramModel {
 public:
  // A descriptor of type kModelNone leaves the block as it was.
  void SetData(const Resource::DataType& vocabulary, const Resource::DataType& model);
  // 5 when a block is missing, 1 when one is damaged or the order isn't supported. Every score is 0 without tables, and
  // every word unknown without a vocabulary.
  Result Initialize();
  // A model on the same blocks; it needs an Initialize of its own.
  virtual MSNgramModel* Clone() const;

  uint32_t Find(std::u16string_view word) const override;
  // See BackLM.
  double GetProb(std::span<const uint32_t> ids) const { return tables_.GetProb(ids); }
  Result Lookup(Words words, double& score) const override;

 protected:
  // May change the probability of a word, the last one of ids, before it counts. Another result than 0 ends the
  // look-up.
  virtual Result Scoring(std::span<const uint32_t> /*ids*/, std::u16string_view /*word*/, double& /*prob*/) const {
    return kSuccess;
  }

 private:
  Resource::DataType vocabulary_block_;
  Resource::DataType model_block_;
  BasicVocabMph vocabulary_;
  BackLM tables_;
};

}  // namespace kavrin::lm
