/*
 * Builds the parts of a character model from ink samples. MeasureBent writes bent copies of each
 * sample and measures their features, MakeProjection turns a linear discriminant of these into
 * byte weights, and MakeTemplates projects the features, groups them into a few templates for each
 * character and derives the limits good and bad. The projection must be in the model before
 * MakeTemplates runs. A class is the place of a character in the list, so the features and the
 * model's kinds must have the same order.
 */
#include "line/character_model.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "common/parallel.h"
#include "line/bend.h"
#include "line_engine/features.h"

namespace models {

namespace {

using EnginePoint = line_engine::InkPoint;

// A class deviates by so many units in each dimension. A byte then holds what tells classes apart.
constexpr double kDeviation = 6;

// Of each sample, one for each way of HasteOf.
constexpr int kLeastCopies = 3;

// Some people lift the pen for every stroke, others hardly ever. Orders and directions differ more than one would
// think: these shares read real writers best.
Haste HasteOf(int copy) { return {.joined = copy % 3 / 4.0, .swapped = 0.2, .reversed = 0.15}; }

// Each stroke is closed by kStrokeEnd, the whole by kInkEnd. Bender's coordinates run from 0 up to
// 510, so they fit the unsigned type.
std::vector<EnginePoint> EngineInk(const std::vector<InkStroke>& strokes) {
  std::vector<EnginePoint> ink;
  for (const InkStroke& stroke : strokes) {
    for (const auto& [x, y] : stroke) ink.push_back({static_cast<uint16_t>(x), static_cast<uint16_t>(y)});
    ink.push_back(line_engine::kStrokeEnd);
  }
  ink.push_back(line_engine::kInkEnd);
  return ink;
}

// Squared, since only comparisons matter: differences of 3 and 4 give 25. Sums above 0xFFFF count
// as equally far.
int Distance(const uint8_t* a, const uint8_t* b, int dimensions) {
  int sum = 0;
  for (int i = 0; i < dimensions; ++i) sum += (a[i] - b[i]) * (a[i] - b[i]);
  return std::min(sum, 0xFFFF);
}

// Rounds to the nearest: 3 and 4 have the mean 4. Without samples the mean is all zeros.
std::vector<uint8_t> MeanOf(const std::vector<const uint8_t*>& samples, int dimensions) {
  const int count = std::max(1, static_cast<int>(samples.size()));
  std::vector<uint8_t> mean(dimensions);
  for (int k = 0; k < dimensions; ++k) {
    int sum = 0;
    for (const uint8_t* sample : samples) sum += sample[k];
    mean[k] = static_cast<uint8_t>((sum + count / 2) / count);
  }
  return mean;
}

// The means of the samples that are most alike, side by side: each sample belongs to the nearest one.
std::vector<uint8_t> ShapesOf(const std::vector<const uint8_t*>& samples, int dimensions, int most) {
  constexpr size_t kOfAShape = 10;  // samples; fewer say little
  constexpr int kRounds = 10;
  // 35 samples may have 3 shapes, 5 samples have one. Even a character without samples gets one,
  // the zeros of MeanOf. most has to be at least 1.
  const size_t count = std::clamp<size_t>(samples.size() / kOfAShape, 1, most);
  std::vector<std::vector<uint8_t>> means;
  for (size_t i = 0; i < count; ++i) {
    // Begins with the mean of all, then with the sample that is farthest from those before.
    const uint8_t* farthest = nullptr;
    // Below any distance, so that a sample is chosen even when all of them equal a mean.
    int largest = -1;
    for (const uint8_t* sample : samples) {
      int nearest = std::numeric_limits<int>::max();
      for (const auto& mean : means) nearest = std::min(nearest, Distance(mean.data(), sample, dimensions));
      if (nearest <= largest) continue;
      largest = nearest;
      farthest = sample;
    }
    means.push_back(i == 0 ? MeanOf(samples, dimensions) : std::vector<uint8_t>(farthest, farthest + dimensions));
  }
  // All samples are assigned before a mean moves. A single shape is already the mean of all and
  // needs no rounds.
  for (int round = 0; round < kRounds && count > 1; ++round) {
    std::vector<std::vector<const uint8_t*>> groups(count);
    for (const uint8_t* sample : samples) {
      const auto nearer = [&](const auto& a, const auto& b) {
        return Distance(a.data(), sample, dimensions) < Distance(b.data(), sample, dimensions);
      };
      groups[std::min_element(means.begin(), means.end(), nearer) - means.begin()].push_back(sample);
    }
    for (size_t i = 0; i < count; ++i) {
      // An empty group keeps its old mean, so the number of shapes stays as it was.
      if (!groups[i].empty()) means[i] = MeanOf(groups[i], dimensions);
    }
  }
  std::vector<uint8_t> all;
  for (const auto& mean : means) all.insert(all.end(), mean.begin(), mean.end());
  return all;
}

// Takes its own copy, as nth_element reorders it. The place is rounded down: a tenth of 1000
// values is at 99.9, so the value at 99 is returned. The list must not be empty.
int Quantile(std::vector<int> values, double share) {
  const auto at = values.begin() + static_cast<ptrdiff_t>(share * static_cast<double>(values.size() - 1));
  std::nth_element(values.begin(), at, values.end());
  return *at;
}

}  // namespace

// Once MakeTemplates has run, a character is repeated for each of its templates, so this string
// then runs along with them.
std::u16string CharacterModel::Characters() const {
  std::u16string all;
  for (const CharacterKind& kind : kinds) all += kind.characters;
  return all;
}

std::vector<uint8_t> Projection::Apply(const uint8_t* features, size_t count) const {
  std::vector<int> sums(dimensions);
  for (size_t i = 0; i < count; ++i) {
    // A feature of 0 adds nothing to the sums, so its row of weights can be skipped.
    if (features[i] == 0) continue;
    const int8_t* row = &weights[i * dimensions];
    for (int k = 0; k < dimensions; ++k) sums[k] += features[i] * row[k];
  }
  std::vector<uint8_t> result(dimensions);
  for (int k = 0; k < dimensions; ++k) {
    // 128 stands for a sum of 0. With multiplier 3 and shift 5, a sum of 1000 gives 93 + 128 =
    // 221, and one of 2000 would give 315 and is held at 255.
    result[k] = static_cast<uint8_t>(std::clamp((sums[k] * multiplier >> shift) + 128, 0, 255));
  }
  return result;
}

FeatureTable MeasureBent(const line_engine::Script& script, const std::vector<InkSample>& samples,
                         const std::u16string& characters, int copies, uint32_t seed) {
  std::map<std::u16string, int> classes;
  // The class is the number of characters before this one, so the string should name each
  // character once.
  for (char16_t c : characters) classes.emplace(std::u16string(1, c), static_cast<int>(classes.size()));
  std::vector<int> sample_counts(characters.size());
  for (const InkSample& sample : samples) {
    const auto found = classes.find(sample.text);
    if (found != classes.end()) ++sample_counts[found->second];
  }
  struct Copy {
    const InkSample* sample;
    int number;
    uint32_t seed;
  };
  std::vector<Copy> written;
  // A character is written the same whatever others there are.
  std::vector<uint32_t> seeds;
  // Characters lie 1024 seeds apart, and each copy of a character takes the next one. More copies
  // than that would run into the seeds of the following code.
  for (char16_t c : characters) seeds.push_back(seed + (uint32_t{c} << 10));
  FeatureTable all;
  all.width = line_engine::FeatureSize(kFeatureType);
  for (const InkSample& sample : samples) {
    const auto found = classes.find(sample.text);
    if (found == classes.end()) continue;
    const int count = sample_counts[found->second];
    // Rounded up: 100 copies from 30 samples make 4 of each, 120 in all. The count can't be 0, as
    // this sample is in it.
    for (int i = 0; i < std::max(kLeastCopies, (copies + count - 1) / count); ++i) {
      written.push_back({&sample, i, seeds[found->second]++});
      all.classes.push_back(found->second);
    }
  }

  const size_t width = all.width;
  all.cells.resize(written.size() * width);
  // Seeds and rows are settled beforehand, and each call writes only its own row and class, so the
  // order in which the threads run doesn't change the table.
  Parallel(written.size(), [&](size_t i) {
    Bender hand(written[i].seed);
    const auto ink = EngineInk(hand.Write(written[i].sample->strokes, HasteOf(written[i].number)));
    if (line_engine::MeasureFeatures(script, kFeatureType, ink.data(), &all.cells[i * width]) == 0) all.classes[i] = -1;
  });
  // A dot has no features.
  size_t kept = 0;
  // Moves the rows together in place. kept is never ahead of row, so no row is overwritten before
  // it has been read.
  for (size_t row = 0; row < all.classes.size(); ++row) {
    if (all.classes[row] < 0) continue;
    std::copy_n(&all.cells[row * width], width, &all.cells[kept * width]);
    all.classes[kept++] = all.classes[row];
  }
  all.cells.resize(kept * width);
  all.classes.resize(kept);
  return all;
}

Projection MakeProjection(const FeatureTable& features, int class_count, int dimensions) {
  const std::vector<float> rows = LinearDiscriminant(features, class_count, dimensions);
  const double largest =
      std::abs(*std::max_element(rows.begin(), rows.end(), [](float a, float b) { return std::abs(a) < std::abs(b); }));
  Projection projection;
  projection.dimensions = dimensions;
  // The largest weight gets the largest byte; multiplier / 2^shift undoes it.
  const double unit = largest * kDeviation / 127;
  while (projection.shift < 20 && unit * (2 << projection.shift) < 128) ++projection.shift;
  // For a largest weight of 0.5, unit is 0.0236; shift 12 makes that 96.8, and the multiplier is
  // 97. One shift more would pass 128. The 1 keeps a tiny unit from becoming a multiplier of 0.
  projection.multiplier = std::max(1, static_cast<int>(std::lround(unit * (1 << projection.shift))));
  projection.weights.resize(rows.size());
  for (size_t i = 0; i < features.width; ++i) {
    for (int k = 0; k < dimensions; ++k) {
      // Turns the table round: the discriminant has a row for each dimension, Apply wants one for
      // each feature.
      projection.weights[i * dimensions + k] =
          static_cast<int8_t>(std::lround(rows[k * features.width + i] * kDeviation / unit));
    }
  }
  return projection;
}

void MakeTemplates(const FeatureTable& features, CharacterModel* model) {
  const int dimensions = model->projection.dimensions;
  // Taken before the characters are repeated below. On a model that already has its templates,
  // each repetition would count as a class.
  const size_t class_count = model->Characters().size();

  // The lists in samples point into this buffer, and the trial below finds a row's number from
  // such a pointer, so it must not be resized.
  std::vector<uint8_t> projected(features.size() * dimensions);
  std::vector<std::vector<const uint8_t*>> samples(class_count);
  Parallel(features.size(), [&](size_t i) {
    const std::vector<uint8_t> values = model->projection.Apply(features[i], features.width);
    std::copy(values.begin(), values.end(), &projected[i * dimensions]);
  });
  for (size_t i = 0; i < features.size(); ++i) samples[features.classes[i]].push_back(&projected[i * dimensions]);

  model->templates.clear();
  std::vector<size_t> classes;  // of the templates
  // Runs on through all kinds, as the classes do.
  size_t next = 0;
  for (CharacterKind& kind : model->kinds) {
    std::u16string repeated;
    for (const char16_t character : kind.characters) {
      const std::vector<uint8_t> shapes = ShapesOf(samples[next], dimensions, kind.shapes);
      model->templates.insert(model->templates.end(), shapes.begin(), shapes.end());
      // With 3 shapes for A and 1 for B, AB becomes AAAB, one character for each template.
      repeated.append(shapes.size() / dimensions, character);
      classes.resize(classes.size() + shapes.size() / dimensions, next++);
    }
    kind.characters = repeated;
  }

  // A thousand samples, as many of each character, tell how near right answers are, and how near the tenth.
  constexpr size_t kTried = 1000;
  constexpr size_t kAnswers = 10;
  // From here on a place in samples is no longer a class; the trial looks that up in
  // features.classes.
  std::erase_if(samples, [](const auto& list) { return list.empty(); });
  std::vector<int> right(kTried);
  std::vector<int> tenth(kTried);
  Parallel(kTried, [&](size_t n) {
    // With 300 characters, n = 650 tries character 50 and its third sample, or starts again if it
    // has fewer. With 2500 characters, every second or third is tried, with its first sample.
    const size_t c = samples.size() < kTried ? n % samples.size() : n * samples.size() / kTried;
    const uint8_t* sample = samples[c][n / samples.size() % samples[c].size()];
    const size_t i = (sample - projected.data()) / dimensions;
    std::vector<int> distances(class_count, std::numeric_limits<int>::max());
    for (size_t t = 0; t < classes.size(); ++t) {
      const int distance = Distance(sample, &model->templates[t * dimensions], dimensions);
      // A character is as near as the nearest of its templates.
      distances[classes[t]] = std::min(distances[classes[t]], distance);
    }
    // Must be read before nth_element puts the distances in another order.
    right[n] = distances[features.classes[i]];
    // With fewer than ten characters, the farthest one stands in for the tenth.
    const size_t last = std::min(kAnswers, class_count) - 1;
    std::nth_element(distances.begin(), distances.begin() + last, distances.end());
    tenth[n] = distances[last];
  });
  // A tenth of the right answers are at least as near as good. bad is the median of the tenth
  // answers, but stays at least 10 above good.
  model->good = Quantile(right, 0.1);
  model->bad = std::max(model->good + 10, Quantile(tenth, 0.5));
}

}  // namespace models
