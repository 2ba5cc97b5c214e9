/*
 * Fetches five blocks of the Korean model through the context's resource and hands each to its own
 * set, then attaches the second vocabulary; a failure along the way doesn't keep the later sets
 * from being tried.
 */
#include "hwr/optimalpath/koreandictmanager.h"

namespace kavrin::hwr {

bool KoreanDictManager::Load(const Context& context) {
  using lm::Resource;
  bool has_memory = true;
  // `set` is generic because the sets have two types: `db` must name the format that the given one
  // reads.
  const auto attach = [&](Resource::ModelType model, Resource::DBType db, auto* set) {
    constexpr auto kKorean = lm::LanguageRange::kKorean;
    Resource::DataType block;
    const Result result = context.resource->Get(kKorean, kKorean, Resource::kKavrin, model, db, block);
    // Once false it stays so, whatever later calls bring. A block that Attach turns down doesn't
    // count here, so Load still returns true.
    has_memory = has_memory && result != kOutOfMemory;
    return result == kSuccess && set->Attach(block.data, block.size);
  };
  if (!attach(Resource::kRecognitionVocab, Resource::kMinimumPerfectHash, &vocabulary)) {
    KAVRIN_LOG(kError, "Vocabulary Data load error.\n");
  }
  if (!attach(Resource::kRecognitionSubVocab4, Resource::kMinimumPerfectHash, &number_korean)) {
    KAVRIN_LOG(kError, "Vocabulary NumKor Data load error.\n");
  }
  if (!attach(Resource::kRecognitionSubVocab1, Resource::kTernarySearchTree, &proper_nouns)) {
    KAVRIN_LOG(kError, "Proper Noun Data load error.\n");
  }
  if (!attach(Resource::kRecognitionSubVocab2, Resource::kTernarySearchTree, &measures)) {
    KAVRIN_LOG(kError, "Measure Vocabulary Data load error.\n");
  }
  if (!attach(Resource::kRecognitionSubVocab3, Resource::kTernarySearchTree, &korean_measures)) {
    KAVRIN_LOG(kError, "Measure_Ko Vocabulary Data load error.\n");
  }
  latin.Attach(context);
  return has_memory;
}

}  // namespace kavrin::hwr
