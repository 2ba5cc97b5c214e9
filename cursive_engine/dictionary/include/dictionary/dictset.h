#pragma once

#include <memory>
#include <vector>

#include "dictionary/pzdict.h"

namespace dictionary {

// Several dictionaries that are searched as one, such as those of two languages. A letter that more than one of them
// offers comes once from each.
class DictSet : public PzDict {
 public:
  static constexpr size_t kMost = 256;

  // Those behind the first kMost stay out.
  explicit DictSet(std::vector<std::unique_ptr<PzDict>> dicts) : dicts_(std::move(dicts)) {}

  int GetNextSyms(const fw_buf_type* position, fw_buf_type* out) const override;
  bool CheckWord(std::string_view word, uint8_t* attribute = nullptr) const override;
  bool compact() const override;  // whether any is

 private:
  std::vector<std::unique_ptr<PzDict>> dicts_;
};

}  // namespace dictionary
