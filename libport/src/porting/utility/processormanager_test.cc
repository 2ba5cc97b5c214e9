/*
 * Tests the owners of cloned processors and results: a manager with one slot, a map that also
 * keeps a run order, and a map of results keyed by their producer. Stages write their life cycle
 * into a shared string, so the tests can compare the exact order of initialising, finalising and
 * destroying. Allocators that fail on demand show what is left after each failure.
 */
#include "porting/utility/processormanager.h"

#include <gtest/gtest.h>

#include <string>

#include "porting/utility/prototype.h"
#include "support/failing_allocator.h"

namespace kavrin {
namespace {

// Shared by the tests and also written when their local prototypes are destroyed, so each test
// clears it before it compares.
std::string events;

class Stage : public ProcessorPrototype {
 public:
  explicit Stage(char name, Result result = kSuccess) : name_(name), result_(result) {}
  ~Stage() override { Note("~"); }
  Result Initialize() override {
    Note("init ");
    return result_;
  }
  Result Finalize() override {
    Note("fini ");
    return kSuccess;
  }
  char name() const { return name_; }

 private:
  void Note(const char* what) const { events += std::string(what) + name_ + ' '; }
  char name_;
  Result result_;
};

template <int id>
class StageOf : public Stage {
 public:
  static constexpr int kId = id;
  using Stage::Stage;
  // Copies the name and the result, so a clone is noted under its prototype's letter and fails to
  // initialise just as the prototype would.
  StageOf* Clone() const override { return new StageOf(*this); }
};

TEST(ProcessorManagerTest, HoldsOneInitialisedClone) {
  const StageOf<1> a('a'), b('b'), bad('x', Result{7});
  events.clear();
  {
    ProcessorManager<Stage> manager;
    EXPECT_EQ(manager.Register(a), kSuccess);
    EXPECT_EQ(manager.Register(b), kSuccess);
    // The old clone is finalised and destroyed before the new one is initialised, so two are never
    // active together.
    EXPECT_EQ(events, "init a fini a ~a init b ");
    EXPECT_EQ(manager.Register(bad), 7u);
    // A clone that fails to initialise isn't kept, and the former one is gone by then as well.
    EXPECT_EQ(manager.get(), nullptr);
    EXPECT_EQ(manager.Unregister(), kSuccess);
    {
      support::FailingAllocator exhausted(1);
      EXPECT_EQ(manager.Register(a), kOutOfMemory);
    }
    EXPECT_EQ(manager.get(), nullptr);
    EXPECT_EQ(manager.Register(a), kSuccess);
    events.clear();
  }
  EXPECT_EQ(events, "fini a ~a ");
}

std::string RunOrder(const ProcessorManagerMap<Stage>& map) {
  std::string text;
  for (const Stage* stage : map.run_order()) text += stage->name();
  return text;
}

TEST(ProcessorManagerMapTest, RunsInTheOrderOfRegistration) {
  const StageOf<2> a('a'), again('A');
  const StageOf<1> b('b', Result{7});
  events.clear();
  {
    ProcessorManagerMap<Stage> map;
    EXPECT_EQ(map.Register(a), kSuccess);
    EXPECT_EQ(map.Register(b), 7u);
    EXPECT_EQ(map.Register(again), kSuccess);
    // The second registration of id 2 adds another run of the first clone, not a clone of 'A'. The
    // stage whose initialising failed with 7 keeps its place, unlike in the single manager.
    EXPECT_EQ(RunOrder(map), "aba");
    EXPECT_EQ(map.Find(1)->name(), 'b');
    EXPECT_EQ(map.Find(3), nullptr);
    EXPECT_EQ(events, "init a init b ");
    map.Clear();
    EXPECT_EQ(RunOrder(map), "");
    EXPECT_EQ(map.Register(a), kSuccess);
    events.clear();
  }
  // The map destroys its clones without finalising them.
  EXPECT_EQ(events, "~a ");
}

TEST(ProcessorManagerMapTest, RegistersNothingWithoutMemory) {
  EXPECT_EQ(support::ForEachFailedAllocation([](int n) {
              ProcessorManagerMap<Stage> map;
              const Result result = map.Register(StageOf<1>('a'));
              EXPECT_EQ(result, n <= 3 ? kOutOfMemory : kSuccess);
              EXPECT_EQ(RunOrder(map), n <= 3 ? "" : "a");
              EXPECT_EQ(map.Find(1) == nullptr, n <= 3);
            }),
            3);  // the clone, its place in the order, its place in the map
}

struct Producer {
  static constexpr int kId = 5;
  struct DataType : Prototype<int> {
    explicit DataType(int v) : Prototype(kId), value(v) {}
    DataType* Clone() const override { return new DataType(*this); }
    int value;
  };
};

TEST(PrototypeMapTest, OwnsOneResultPerProducer) {
  PrototypeMap<int> results;
  EXPECT_EQ(results.Find<Producer>(), nullptr);
  EXPECT_EQ(results.Store(nullptr), kOutOfMemory);
  {
    // Made before the allocator starts to fail, so that the failure falls into Store.
    auto* lost = new Producer::DataType(0);
    support::FailingAllocator exhausted(1, true);
    EXPECT_EQ(results.Store(lost), kOutOfMemory);
  }
  EXPECT_EQ(results.Store(new Producer::DataType(1)), kSuccess);
  EXPECT_EQ(results.Store(new Producer::DataType(2)), kSuccess);
  EXPECT_EQ(results.size(), 1u);
  // Both results carry the id 5, so the second replaces the first.
  EXPECT_EQ(results.Find<Producer>()->value, 2);
}

TEST(SingletonTest, IsOne) { EXPECT_EQ(&Singleton<Producer>::GetInstance(), &Singleton<Producer>::GetInstance()); }

}  // namespace
}  // namespace kavrin
