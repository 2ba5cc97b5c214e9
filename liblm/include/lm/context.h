#pragma once

#include "lm/languagerange.h"
#include "lm/resource.h"
#include "porting/list.h"
#include "porting/string.h"
#include "porting/utility/prototype.h"

namespace kavrin::lm {

enum ScoreMapId : int32_t {
  kRecognitionScore = 0,  // as the candidate came in
  kLanguageScore = 1,     // a natural logarithm; summed up along a path
};

// A candidate's scores by their id.
class Scores {
 public:
  double& operator[](ScoreMapId id) { return values_[id]; }

 private:
  double values_[2] = {};
};

// One candidate of one word position.
class Node : public BuiltinBase {
 public:
  // The correctors' work on a candidate.
  struct Task {
    MutableArray<WideString> words;  // the text cut at spaces, later rewritten
  };

  WideString text;
  Task task;
  Scores score;
  const void* data = nullptr;  // of the caller that inserted the candidate, handed back untouched
};

// One candidate per word position, with a score.
class Path : public List<Node> {
 public:
  static constexpr double kNoScore = 2147483647.0;
  double score = kNoScore;
};

// The state of one run of the language model: the lattice of candidates, the model data that the search may need, and
// the ranked paths that came out.
class Context : public BuiltinBase {
 public:
  using NodeData = MutableArray<List<Node>>;
  using DBMap = AssocArray<Resource::ModelType, Resource::DataType>;

  // Drops lattice and paths; languages, model data and weights stay.
  void Clear();

  // Candidates by word position, in the order of insertion.
  NodeData& GetNodeData() { return node_data_; }
  List<Path>& GetPathList() { return path_list_; }
  // Blocks by model type. They point into the model-file loader's images.
  const DBMap& GetDBMap() const { return db_map_; }
  DBMap& GetDBMap() { return db_map_; }
  const LanguageRangeMap& GetLanguageMap() const { return language_map_; }
  MutableArray<double>& GetAlpha() { return alpha_; }
  const MutableArray<double>& GetAlpha() const { return alpha_; }

  // Answers the previous map.
  LanguageRangeMap SetLanguageMap(const LanguageRangeMap& map);

 private:
  LanguageRangeMap language_map_;
  List<Path> path_list_;
  NodeData node_data_;
  DBMap db_map_;
  MutableArray<double> alpha_;
};

}  // namespace kavrin::lm
