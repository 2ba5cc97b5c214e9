/*
 * Turns ink samples into the stored image of one model's templates. Each sample that the plan
 * takes becomes engine ink, goes through the preprocessors chosen by the plan's bits, and is
 * labelled with its character. All templates then go into one image under a single index entry.
 */
#include "template_maker.h"

#include <algorithm>
#include <cstdio>
#include <map>

#include "hwr/apexor/dynamic_time_warping.h"
#include "hwr/apexor/preprocessor.h"
#include "hwr/apexor/static_storage.h"

namespace models {

namespace {

// Coordinates are unsigned in the engine.
SCRB::Ink ToEngineInk(const InkSample& sample) {
  // Starting from 0 means that ink moves only if it has negative coordinates: x from -5 to 20
  // becomes 0 to 25, while 30 to 40 stays.
  int left = 0;
  int top = 0;
  for (const auto& stroke : sample.strokes) {
    for (const auto& [x, y] : stroke) {
      left = std::min(left, x);
      top = std::min(top, y);
    }
  }
  SCRB::Ink ink;
  for (const auto& points : sample.strokes) {
    SCRB::Ink::Stroke stroke;
    for (const auto& [x, y] : points) {
      stroke.m_points.push_back({static_cast<uint16_t>(x - left), static_cast<uint16_t>(y - top)});
    }
    ink.m_strokes.push_back(std::move(stroke));
  }
  return ink;
}

}  // namespace

std::vector<std::byte> MakeTemplates(const std::vector<InkSample>& samples, const ModelPlan& plan) {
  SCRB::Context context(2, 1);
  SCRB::ChoosePreprocessors(plan.bits, 0, &context.m_preprocessors);
  SCRB::PreprocessorManager preprocessors(&context);

  SCRB::vector<SCRB::Ink> templates;
  for (const InkSample& sample : samples) {
    if (sample.text.size() != 1 || !plan.takes(sample.text[0]) || (plan.unistroke && sample.strokes.size() != 1)) {
      continue;
    }
    SCRB::Ink ink = ToEngineInk(sample);
    // Ink that the preprocessors refuse is dropped, and the rest still make a model.
    if (SCRB::Failed(preprocessors.Run(&ink))) continue;
    ink.m_rawStrokes.Clear();
    ink.m_candidates.push_back(SCRB::string(sample.text));
    templates.push_back(std::move(ink));
  }
  // An empty result stands for no usable sample as well as for failed storing.
  if (templates.empty()) return {};

  SCRB::vector<SCRB::InkIndex> index;
  index.push_back({{plan.bits, 0, 0}, 0, static_cast<uint16_t>(templates.size())});
  kavrin::MutableArray<std::byte> image;
  if (SCRB::Failed(SCRB::StaticStorage::Store(templates, index, &image))) return {};
  return {image.begin(), image.end()};
}

}  // namespace models
