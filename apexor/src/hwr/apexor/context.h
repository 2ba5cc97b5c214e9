#pragma once

#include <memory>

#include "apexor/ink.h"
#include "hwr/apexor/char_set.h"

namespace SCRB {

class TemplateMatchingContext;

// The engine's tuning constants. Every context starts with these values.
struct Settings {
  int32_t point_count = 30;          // points of a whole ink after resampling, shared among its strokes
  int32_t max_candidates = 15;       // results that become candidates
  int32_t dot_size = 10;             // a stroke whose box is smaller than this is a dot
  int32_t dot_penalty = 300;         // distance for each dot without a counterpart
  int32_t headline_slope = 3500;     // head-line removal: steepest slope of a head line, in ten-thousandths
  int32_t static_cutoff = 2500;      // largest distance that static matching lets pass
  int32_t cutoff = 5000;             // largest distance of a candidate; the handler's SetCutoff changes it
  int32_t min_user_distance = 500;   // a new user template must lie this far from every other
  int32_t resize_min_slope = -3000;  // head-line resizing: the slopes of a head line, in ten-thousandths
  int32_t resize_max_slope = 3000;
  int32_t resize_max_error = 80000;  // head-line resizing: largest line-fitting error of a head line
  int32_t max_scale_ratio = 3;       // a more unequal stretching of the two axes isn't done
  int32_t pre_classifier = 1;        // 1 static matching, 0 none
  int32_t classifier = 2;            // 2 dynamic time warping
  int32_t post_classifier = 1;       // 1 support-vector models
};

// What the stages of one engine share. The engine handler owns it.
class Context : public Object {
 public:
  Context(uint16_t classifier, uint16_t postClassifier);
  ~Context() override;
  Context(const Context&) = delete;
  Context& operator=(const Context&) = delete;

  void SetBound(uint16_t left, uint16_t top, uint16_t right, uint16_t bottom);

  // Template sets and results; created on first use. Null without memory, or when another classifier is set.
  TemplateMatchingContext* GetClassifierContext();

  Settings m_value;
  vector<uint16_t> m_preprocessors;                 // ids of the preprocessors to run, in order
  tagRect m_bound{kUnset, kUnset, kUnset, kUnset};  // the writing area, in input coordinates
  bool m_bBound = false;                            // the writing area was set
  bool m_anyOrder = false;                          // strokes may come in any order and direction
  tagPoint m_size{100, 100};                        // width and height that inks are scaled to
  CharSet m_charSet;

 private:
  std::unique_ptr<TemplateMatchingContext> m_pClassifier;
};

// Base of the managers that create and run one stage each. The context outlives them.
class ModuleManager : public Object {
 public:
  explicit ModuleManager(Context* context) : m_pContext(context) {}

 protected:
  Context* m_pContext;
};

}  // namespace SCRB
