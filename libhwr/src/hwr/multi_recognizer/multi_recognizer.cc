/*
 * Lets several recognizers read the same trace and makes one list of strings from their answers.
 * Both ways to initialize, from a binary model or a list file, set the combiner and the aligner
 * and fill ensemble_. Run starts a thread for each member, aligns their blocks, normalizes the
 * scores and combines them; Recognize then joins the resulting pieces into whole texts. The
 * ensemble is static and so shared by all instances: it must not be cleaned while one of them is
 * running.
 */
#include "hwr/multi_recognizer/multi_recognizer.h"

#include <pthread.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "lm/resource.h"
#include "porting/bytes.h"
#include "porting/math.h"

namespace kavrin::hwr {
namespace {

constexpr Result kNoModel{6};

// The combiner or aligner of this id or name, or null.
template <typename T>
std::unique_ptr<T> Build(int32_t id) {
  return std::unique_ptr<T>(id == T::kId ? new T : nullptr);
}
template <typename T>
std::unique_ptr<T> Build(std::string_view name) {
  return std::unique_ptr<T>(name == T::kName ? new T : nullptr);
}

struct EnsembleHeader {
  static constexpr uint32_t kSignature = 0x6B00;
  static constexpr uint32_t kSize = 32;

  int32_t count;
  int32_t combiner_id;
  int32_t aligner_id;
};

// Reads and checks the header; the records follow.
bool ReadHeader(ByteReader& image, EnsembleHeader* header) {
  uint32_t signature, size;
  // With the skipped parts this reads exactly 32 bytes, which leaves the reader at the first
  // record. The values are compared last, when all of them have been read.
  return image.Skip(4) && image.ReadU32(&signature) && image.ReadI32(&header->count) && image.ReadU32(&size) &&
         image.ReadI32(&header->combiner_id) && image.ReadI32(&header->aligner_id) && image.Skip(8) &&
         signature == EnsembleHeader::kSignature && size == EnsembleHeader::kSize;
}

// Reads the next record; false when its data isn't all there.
bool ReadRecord(ByteReader& image, MultiRecognizer::RecoHeader* record) {
  // Offsets count from the end of the header. The sum is made in 64 bits, as in 32 an offset of
  // 0xFFFFFFF0 and a size of 0x20 would wrap around to a small number and pass.
  return image.ReadU32(&record->type) && image.ReadU32(&record->offset) && image.ReadU32(&record->size) &&
         uint64_t{EnsembleHeader::kSize} + record->offset + record->size <= image.size();
}

// The lines of a list file; one that doesn't fit into the buffer counts as several.
class ListFile {
 public:
  explicit ListFile(const char* path) : file_(std::fopen(path, "r"), &std::fclose) {}

  bool is_open() const { return file_ != nullptr; }
  // Call it only when is_open(), since fgets needs a file.
  bool Next() { return std::fgets(line_, sizeof(line_), file_.get()) != nullptr; }

  long number() const { return std::strtol(line_, nullptr, 10); }
  std::string_view name() const {
    const std::string_view line(line_);
    // A blank line has no such character; the minimum turns npos into the line's end, and the name
    // is empty.
    const size_t begin = std::min(line.find_first_not_of(kSpace), line.size());
    return line.substr(begin, line.find_first_of(kSpace, begin) - begin);
  }
  // What follows the character behind the name, spaces included.
  std::string_view argument() const {
    std::string_view rest(name().data() + name().size());
    // Removes just one separator: "net  a b" gives " a b". The minimum covers a line that ends
    // with the name.
    rest.remove_prefix(std::min<size_t>(1, rest.size()));
    return rest.substr(0, rest.find_first_of("\r\n"));
  }

 private:
  static constexpr char kSpace[] = "\r\n\t ";

  std::unique_ptr<std::FILE, int (*)(std::FILE*)> file_;
  char line_[256];
};

// Brings low scores nearer to the high ones: 5000 * cbrt(score / 5000). In single precision step by step, since the
// last digit depends on it.
int32_t Normalize(int32_t score) {
  // The logarithm needs a positive number.
  if (score <= 0) return 0;
  constexpr float kScale = 5000;
  // 5000 stays 5000, while 625, an eighth of it, rises to about 2500.
  return static_cast<int32_t>(Math::Exp(Math::Log(static_cast<float>(score) / kScale) / 3) * kScale);
}

}  // namespace

// What a thread needs, by pointer. The job and what it points to must stay in place until the
// thread is joined.
struct MultiRecognizer::Job {
  const Trace* trace;
  Member* member;
  Blocks* blocks;
  pthread_t thread;
};

// Owns its members through plain pointers; CleanHandlers deletes them.
MutableArray<MultiRecognizer::Member*> MultiRecognizer::ensemble_;

MultiRecognizer* MultiRecognizer::Clone() const {
  std::unique_ptr<MultiRecognizer> copy(new MultiRecognizer(context_));
  if (copy == nullptr) return nullptr;
  if (combiner_ != nullptr) copy->combiner_ = Build<Combiner>(combiner_->get_id());
  if (aligner_ != nullptr) copy->aligner_ = Build<BlockAligner>(aligner_->get_id());
  // Both sides must be set or both null. A part that couldn't be built makes the whole copy fail.
  const bool complete = !copy->combiner_ == !combiner_ && !copy->aligner_ == !aligner_;
  return complete ? copy.release() : nullptr;
}

Result MultiRecognizer::Initialize() {
  if (context_ == nullptr) return kFailed;
  lm::Resource::DataType block;
  if (context_->resource == nullptr || context_->resource->Get(lm::PrimaryLanguage(context_->languages),
                                                               lm::Resource::kRecognitionModel, block) != kSuccess) {
    return kNoModel;
  }
  return Initialize(MemoryBlock<unsigned char>(block.data, block.size));
}

Result MultiRecognizer::Initialize(const MemoryBlock<unsigned char>& model) {
  ByteReader image(model.data(), model.size());
  EnsembleHeader header;
  RecoHeader record;
  if (!ReadHeader(image, &header)) return KAVRIN_FAIL(kNoModel);
  // Remembers where the records begin. The first pass only checks them, so a damaged image is
  // refused before the combiner, the aligner or a member is made.
  const ByteReader records = image;
  for (int32_t i = 0; i < header.count; ++i) {
    if (!ReadRecord(image, &record)) return KAVRIN_FAIL(kNoModel);
  }

  combiner_ = Build<Combiner>(header.combiner_id);
  aligner_ = Build<BlockAligner>(header.aligner_id);
  if (combiner_ == nullptr || aligner_ == nullptr) return KAVRIN_FAIL(kNoModel);
  image = records;
  for (int32_t i = 0; i < header.count && ReadRecord(image, &record); ++i) {
    const MemoryBlock<unsigned char> data(model.data() + EnsembleHeader::kSize + record.offset, record.size);
    // If a later member fails, those already added stay in the ensemble until CleanHandlers.
    if (const Result result = AddMember(BuildRecognizer(record, data)); result != kSuccess) return result;
  }
  return kSuccess;
}

// The file has the combiner's name, the aligner's name and the number of members on its first
// three lines, then a line for each member with its name and argument. The old members are gone
// even if the file can't be opened.
Result MultiRecognizer::Initialize(const String& path) {
  CleanHandlers();
  ListFile file(path.CStr());
  if (!file.is_open()) return KAVRIN_FAIL(kNoModel);
  if (file.Next()) combiner_ = Build<Combiner>(file.name());
  if (file.Next()) aligner_ = Build<BlockAligner>(file.name());
  const long count = file.Next() ? file.number() : 0;
  long members = 0;
  for (; members < count && file.Next(); ++members) {
    const Result result = AddMember(BuildRecognizer(file.name(), file.argument()));
    if (result != kSuccess) return result;
  }
  // Catches files that end early: a count of 3 with two member lines leaves `members` at 2 and
  // fails. Lines beyond the count aren't read.
  const bool complete = count > 0 && members == count && combiner_ != nullptr && aligner_ != nullptr;
  return complete ? kSuccess : KAVRIN_FAIL(kFailed);
}

std::unique_ptr<MultiRecognizer::Member> MultiRecognizer::BuildRecognizer(const RecoHeader&,
                                                                          const MemoryBlock<unsigned char>&) {
  // AddMember answers this null with kNoModel.
  return nullptr;
}

std::unique_ptr<MultiRecognizer::Member> MultiRecognizer::BuildRecognizer(std::string_view, std::string_view) {
  return nullptr;
}

Result MultiRecognizer::AddMember(std::unique_ptr<Member> member) {
  if (member == nullptr) return KAVRIN_FAIL(kNoModel);
  // The member is released only after the array has taken it, so it is still deleted when there is
  // no memory.
  if (!ensemble_.PushBack(member.get())) return kOutOfMemory;
  (void)member.release();
  return kSuccess;
}

void MultiRecognizer::CleanHandlers() {
  for (Member* member : ensemble_) delete member;
  ensemble_.DestroyAllocData();
  combiner_.reset();
  aligner_.reset();
}

Result MultiRecognizer::Finalize() {
  CleanHandlers();
  return kSuccess;
}

Result MultiRecognizer::Run(const Trace& trace, MutableArray<Candidates>& lines) {
  if (ensemble_.empty() || combiner_ == nullptr || aligner_ == nullptr) return KAVRIN_FAIL(kFailed);
  MutableArray<Blocks> members;
  MutableArray<BlockAligner::Piece> aligned;
  if (RecognizeWithMembers(trace, members) != kSuccess || aligner_->Align(members, aligned) != kSuccess) {
    return KAVRIN_FAIL(kFailed);
  }
  // Belongs between the two steps: Align multiplies scores, which makes them small, and Combine
  // adds them, so they have to be on the final scale by then.
  ScoreNormalize(aligned);
  return combiner_->Combine(aligned, lines);
}

Result MultiRecognizer::RecognizeWithMembers(const Trace& trace, MutableArray<Blocks>& members) {
  const uint32_t count = ensemble_.size();
  MutableArray<Job> jobs;
  members.Clear();
  // Both arrays get their full size before the first thread starts, because the threads hold
  // pointers into them.
  if (!members.Resize(count) || !jobs.Resize(count)) return kOutOfMemory;

  Result result = kSuccess;
  uint32_t started = 0;
  for (; started < count; ++started) {
    Job& job = jobs[started];
    job = {&trace, ensemble_[started], &members[started], {}};
    if (pthread_create(&job.thread, nullptr, &RecognizeInThread, &job) != 0) {
      result = KAVRIN_FAIL(kFailed);
      // Goes on to the joins instead of returning: threads already started still use `jobs`, which
      // ends with this method.
      break;
    }
  }
  for (uint32_t i = 0; i < started; ++i) {
    if (pthread_join(jobs[i].thread, nullptr) != 0) result = KAVRIN_FAIL(kFailed);
  }
  return result;
}

// Whatever the member answers, its blocks count; it has none when its lists and boxes don't match.
void* MultiRecognizer::RecognizeInThread(void* argument) {
  // Each thread writes only to the blocks of its own job, so no lock is needed here.
  const Job& job = *static_cast<Job*>(argument);
  MutableArray<Candidates> lists;
  MutableArray<Rect> boxes;
  (void)job.member->Run(*job.trace, lists, boxes);
  // A member left without blocks has the fewest, so Align makes it the reference and finds no
  // cuts: the line stays one piece.
  if (lists.size() != boxes.size() || !job.blocks->Resize(lists.size())) return nullptr;
  for (uint32_t i = 0; i < lists.size(); ++i) {
    (*job.blocks)[i].candidates = std::move(lists[i]);
    (*job.blocks)[i].bound = boxes[i];
  }
  return nullptr;
}

void MultiRecognizer::ScoreNormalize(MutableArray<BlockAligner::Piece>& aligned) {
  for (BlockAligner::Piece& piece : aligned) {
    for (Candidates& list : piece) {
      for (Candidate& candidate : list) candidate.score = Normalize(candidate.score);
    }
  }
}

Result MultiRecognizer::Recognize(const Trace& trace, MutableArray<WideString>& strings) {
  if (ensemble_.empty()) return kFailed;
  strings.Clear();
  MutableArray<Candidates> lines;
  // Run fails when there is no aligner, so the loop below can rely on it.
  if (const Result result = Run(trace, lines); result != kSuccess) return KAVRIN_FAIL(result);
  Candidates joined;
  for (const Candidates& line : lines) {
    // Multiplies the scores from piece to piece and keeps the best texts so far. A piece with an
    // empty list drops what came before it.
    if (aligner_->ConcatnateCandidate(line, joined) != kSuccess) return KAVRIN_FAIL(kOutOfMemory);
  }
  if (!strings.Resize(joined.size())) return KAVRIN_FAIL(kOutOfMemory);
  // The strings keep the order of the scores, best first; the scores themselves are dropped.
  for (uint32_t i = 0; i < joined.size(); ++i) strings[i] = std::move(joined[i].text);
  return kSuccess;
}

}  // namespace kavrin::hwr
