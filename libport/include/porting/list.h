#pragma once

#include <iterator>
#include <utility>

#include "porting/memory.h"

namespace kavrin {

// A doubly linked list whose nodes own copies of their values. The end node stands in the list itself, so an empty list
// needs no memory. Positions stay valid while their node lives.
template <typename T>
class List : public BuiltinBase {
  struct Link {
    Link* prev;
    Link* next;
  };
  struct Node : Link {
    explicit Node(const T& v) : value(v) {}
    explicit Node(T&& v) : value(std::move(v)) {}
    static void* operator new(size_t size) noexcept { return Memory::Allocate(size); }
    static void operator delete(void* p) noexcept { Memory::Deallocate(p); }
    T value;
  };

  template <typename Value, typename LinkType>
  class Iter {
   public:
    using iterator_category = std::bidirectional_iterator_tag;
    using value_type = T;
    using difference_type = std::ptrdiff_t;
    using pointer = Value*;
    using reference = Value&;

    Iter() = default;
    template <typename V, typename L>
    Iter(const Iter<V, L>& other) : link_(other.link_) {}  // NOLINT: a position reads as a constant one

    Value& operator*() const {
      return static_cast<std::conditional_t<std::is_const_v<Value>, const Node, Node>*>(link_)->value;
    }
    Value* operator->() const { return &**this; }
    Iter& operator++() {
      link_ = link_->next;
      return *this;
    }
    Iter operator++(int) {
      Iter old = *this;
      ++*this;
      return old;
    }
    Iter& operator--() {
      link_ = link_->prev;
      return *this;
    }
    friend bool operator==(const Iter& a, const Iter& b) { return a.link_ == b.link_; }

   private:
    friend class List;
    template <typename V, typename L>
    friend class Iter;
    explicit Iter(LinkType* link) : link_(link) {}
    LinkType* link_ = nullptr;
  };

 public:
  using value_type = T;
  using IterList = Iter<T, Link>;
  using ConstIterList = Iter<const T, const Link>;

  List() = default;
  // A copy that finds no memory holds what fitted.
  List(const List& other) : BuiltinBase(other) {
    for (const T& value : other) {
      if (!PushBack(value)) break;
    }
  }
  List(List&& other) noexcept { Swap(other); }
  List& operator=(List other) noexcept {
    Swap(other);
    return *this;
  }
  ~List() override { Clear(); }

  uint32_t size() const { return count_; }
  bool empty() const { return count_ == 0; }
  IterList begin() { return IterList(end_.next); }
  IterList end() { return IterList(&end_); }
  ConstIterList begin() const { return ConstIterList(end_.next); }
  ConstIterList end() const { return ConstIterList(&end_); }
  T& front() { return *begin(); }
  const T& front() const { return *begin(); }
  T& back() { return *--end(); }
  const T& back() const { return *--end(); }

  // False, and the list as it was, when there is no memory.
  bool PushBack(const T& value) { return Join(new Node(value), end()); }
  bool PushBack(T&& value) { return Join(new Node(std::move(value)), end()); }
  // The same in front of a position.
  bool Insert(IterList position, const T& value) { return Join(new Node(value), position); }
  bool Insert(IterList position, T&& value) { return Join(new Node(std::move(value)), position); }

  // Removes the value at a position; answers the next position.
  IterList Erase(IterList position) {
    Link* link = position.link_;
    Link* next = link->next;
    link->prev->next = next;
    next->prev = link->prev;
    --count_;
    delete static_cast<Node*>(link);
    return IterList(next);
  }

  void Clear() {
    while (count_ != 0) Erase(begin());
  }

  void Swap(List& other) noexcept {
    std::swap(end_, other.end_);
    std::swap(count_, other.count_);
    Anchor();
    other.Anchor();
  }

  // Merge sort by relinking. compare(a, b) tells whether a goes before b; a later element goes in front of the first
  // earlier one for which compare(earlier, later) is false. So equal elements come out reversed under a strict compare
  // and keep their order under one that is true for equals.
  template <typename Compare>
  void Sort(Compare compare) {
    if (count_ < 2) return;
    // Runs of 2^k nodes as chains linked through next; bin k holds such a run of earlier nodes, or none.
    constexpr int kBins = 33;
    Link* bins[kBins] = {};
    end_.prev->next = nullptr;
    for (Link* rest = end_.next; rest != nullptr;) {
      Link* carry = rest;
      rest = rest->next;
      carry->next = nullptr;
      int k = 0;
      for (; bins[k] != nullptr; ++k) {
        carry = Merge(bins[k], carry, compare);
        bins[k] = nullptr;
      }
      bins[k] = carry;
    }
    Link* all = nullptr;
    for (Link* bin : bins) {
      if (bin != nullptr) all = all == nullptr ? bin : Merge(bin, all, compare);
    }
    Link* last = &end_;
    for (Link* link = all; link != nullptr; link = link->next) {
      link->prev = last;
      last->next = link;
      last = link;
    }
    last->next = &end_;
    end_.prev = last;
  }

 private:
  template <typename Compare>
  static Link* Merge(Link* earlier, Link* later, Compare& compare) {
    Link head{nullptr, nullptr};
    Link* last = &head;
    while (earlier != nullptr && later != nullptr) {
      Link*& next =
          compare(std::as_const(static_cast<Node*>(earlier)->value), std::as_const(static_cast<Node*>(later)->value))
              ? earlier
              : later;
      last->next = next;
      last = next;
      next = next->next;
    }
    last->next = earlier != nullptr ? earlier : later;
    return head.next;
  }

  bool Join(Node* node, IterList position) {
    if (node == nullptr) return false;
    node->prev = position.link_->prev;
    node->next = position.link_;
    node->prev->next = node;
    node->next->prev = node;
    ++count_;
    return true;
  }

  // Ties the outer nodes to this list's own end node after a swap.
  void Anchor() {
    if (count_ == 0) {
      end_ = {&end_, &end_};
    } else {
      end_.next->prev = &end_;
      end_.prev->next = &end_;
    }
  }

  Link end_{&end_, &end_};
  uint32_t count_ = 0;
};

}  // namespace kavrin
