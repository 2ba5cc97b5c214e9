/*
 * Scores word sequences with an n-gram model held in two loaded blocks. SetData notes the blocks,
 * Initialize attaches the vocabulary and the tables to them, and Lookup then turns words into
 * numbers and averages the logarithms of their probabilities.
 */
#include "lm/ngrammodel.h"

#include <algorithm>
#include <array>

#include "porting/math.h"

namespace kavrin::lm {

// Changes only the descriptors; the attached tables and vocabulary stay in use until the next
// Initialize.
void MSNgramModel::SetData(const Resource::DataType& vocabulary, const Resource::DataType& model) {
  if (vocabulary.model != Resource::kModelNone) vocabulary_block_ = vocabulary;
  if (model.model != Resource::kModelNone) model_block_ = model;
}

Result MSNgramModel::Initialize() {
  if (model_block_.data == nullptr) {
    KAVRIN_LOG(kError, "Language Model Database is NULL...\n");
    return kOutOfMemory;
  }
  if (vocabulary_block_.data == nullptr) {
    KAVRIN_LOG(kError, "Language Model Vocabulary Database is NULL...\n");
    return kOutOfMemory;
  }
  // Both are attached before either result counts, so damaged tables don't keep the vocabulary
  // from being attached.
  const bool has_tables = tables_.Attach(model_block_.data, model_block_.size);
  const bool has_words = vocabulary_.Attach(vocabulary_block_.data, vocabulary_block_.size);
  return has_tables && has_words ? kSuccess : kFailed;
}

MSNgramModel* MSNgramModel::Clone() const {
  auto* clone = new MSNgramModel(*this);
  if (clone != nullptr) clone->tables_ = BackLM();
  return clone;
}

uint32_t MSNgramModel::Find(std::u16string_view word) const {
  // Values count from 0, words from 1.
  static_assert(BasicVocabMph::kAbsent == -1 && kUnknownWord == 0);
  // For an absent word, -1 becomes 0xFFFFFFFF and the addition wraps to 0, which is kUnknownWord.
  return static_cast<uint32_t>(vocabulary_.Find(word)) + 1;
}

Result MSNgramModel::Lookup(Words words, double& score) const {
  if (words.empty()) return kSuccess;
  if (!tables_.attached()) {
    score = 0;
    return kSuccess;
  }
  double sum = 0;
  std::array<uint32_t, BackLM::kMaxOrder> ids;  // of the last words
  size_t count = 0;
  for (const auto word : words) {
    // The window is full, so its oldest word makes room. With order 3, the numbers 1, 2, 3 become
    // 2, 3 before the next one is added.
    if (count == tables_.order()) {
      std::copy(ids.begin() + 1, ids.end(), ids.begin());
      --count;
    }
    ids[count++] = Find(word);
    const auto known = std::span(ids).first(count);
    double prob = GetProb(known);
    // Returning here leaves score untouched, as the sum is still local.
    if (const Result result = Scoring(known, word, prob); result != kSuccess) return result;
    sum += Math::Log(prob);
  }
  score = sum / static_cast<double>(words.size());
  return kSuccess;
}

}  // namespace kavrin::lm
