#pragma once

#include <algorithm>
#include <cstdint>

#include "porting/array.h"
#include "porting/string.h"

namespace kavrin {

// Binary streams of fixed-width little-endian fields. They look like text streams, but << and >> move raw bytes.
//
//   BasicOMStream<char> out;
//   out << 7 << -1;
//   BasicIStream<char> in(&out.buffer());
//   in.set_no_skip(true);  // otherwise a field that begins with a white-space byte loses it
//   in >> a >> b;

// Where a stream's bytes lie. It isn't owned by its streams; reading and writing have a position each.
template <typename C>
class BasicStreamBuffer : public BuiltinBase {
 public:
  // What can still be read.
  virtual size_t left() const = 0;
  // The next element; only while left() isn't 0.
  virtual C Peek() const = 0;
  // Answers how many elements there were, up to n.
  virtual size_t Read(C* to, size_t n) = 0;
  virtual bool Write(const C* from, size_t n) = 0;
  // Moves the position of writing behind the last element.
  virtual void SeekEnd() = 0;
  virtual bool Flush() { return true; }

  // In append mode every field goes to the end.
  bool append() const { return append_; }
  void set_append(bool append) { append_ = append; }

 private:
  bool append_ = false;
};

template <typename C>
class BasicMemoryBuffer : public BasicStreamBuffer<C> {
 public:
  const MutableArray<C>& content() const { return content_; }
  void SeekWrite(uint32_t position) { write_ = std::min(position, content_.size()); }

  size_t left() const override { return content_.size() - read_; }
  C Peek() const override { return content_[read_]; }
  size_t Read(C* to, size_t n) override {
    n = std::min(n, left());
    std::copy_n(content_.data() + read_, n, to);
    read_ += static_cast<uint32_t>(n);
    return n;
  }
  bool Write(const C* from, size_t n) override {
    const size_t end = write_ + n;
    if (end > content_.size() && !content_.Resize(end)) return false;
    std::copy_n(from, n, content_.data() + write_);
    write_ = static_cast<uint32_t>(end);
    return true;
  }
  void SeekEnd() override { write_ = content_.size(); }

 private:
  MutableArray<C> content_;
  uint32_t read_ = 0;
  uint32_t write_ = 0;
};

template <typename C, typename Traits = CharTraits<C>>
class BasicOStream;

// What input and output have in common.
template <typename C, typename Traits = CharTraits<C>>
class BasicStream : public BuiltinBase {
 public:
  enum State : uint32_t { kGood = 0, kBad = 1, kEnd = 2, kFail = 4 };

  explicit BasicStream(BasicStreamBuffer<C>* buffer) : buffer_(buffer) { SetState(kGood); }

  uint32_t state() const { return state_; }
  void ClearState() { state_ = buffer_ == nullptr ? kBad : kGood; }
  // A stream without a buffer is bad as well, whatever else it is.
  void SetState(uint32_t bits) { state_ |= bits | (buffer_ == nullptr ? kBad : kGood); }

  // Input then keeps white space, which binary data needs; output then leaves the tied stream alone.
  bool no_skip() const { return no_skip_; }
  void set_no_skip(bool no_skip) { no_skip_ = no_skip; }

  // The stream to flush before this one works, or null.
  void Tie(BasicOStream<C, Traits>* tied) { tied_ = tied; }

 protected:
  void FlushTied() {
    if (tied_ != nullptr) tied_->Flush();
  }

  BasicStreamBuffer<C>* const buffer_;

 private:
  BasicOStream<C, Traits>* tied_ = nullptr;
  uint32_t state_ = kGood;
  bool no_skip_ = false;
};

template <typename C, typename Traits>
class BasicOStream : public BasicStream<C, Traits> {
 public:
  using BasicStream<C, Traits>::BasicStream;

  BasicOStream& operator<<(int32_t value) { return Put(value); }
  BasicOStream& operator<<(uint32_t value) { return Put(value); }
  BasicOStream& operator<<(int16_t value) { return Put(value); }
  BasicOStream& operator<<(uint16_t value) { return Put(value); }

  BasicOStream& Flush() {
    if (this->buffer_ == nullptr || !this->buffer_->Flush()) this->SetState(this->kBad);
    return *this;
  }

 private:
  template <typename T>
  BasicOStream& Put(T value) {
    if (!this->no_skip()) this->FlushTied();
    auto* buffer = this->buffer_;
    if (buffer != nullptr && buffer->append()) buffer->SeekEnd();
    if (buffer == nullptr || !buffer->Write(reinterpret_cast<const C*>(&value), sizeof(T) / sizeof(C))) {
      this->SetState(this->kEnd);
    }
    return *this;
  }
};

// Output into memory of its own.
template <typename C, typename Traits = CharTraits<C>>
class BasicOMStream : public BasicOStream<C, Traits> {
 public:
  BasicOMStream() : BasicOStream<C, Traits>(&memory_) {}
  BasicMemoryBuffer<C>& buffer() { return memory_; }

 private:
  BasicMemoryBuffer<C> memory_;
};

template <typename C, typename Traits = CharTraits<C>>
class BasicIStream : public BasicStream<C, Traits> {
 public:
  using BasicStream<C, Traits>::BasicStream;

  // Prepares a stream for a formatted read: flushes the tied stream and skips white space. Always ready.
  class Sentry {
   public:
    explicit Sentry(BasicIStream& stream, bool skip_off = false) {
      stream.FlushTied();
      if (!skip_off) stream.SkipSpace();
    }
    explicit operator bool() const { return true; }
  };

  // The next n raw elements. At the end of the data p holds what there was: see read_count().
  BasicIStream& Read(C* p, size_t n) {
    this->FlushTied();
    read_count_ = this->buffer_ == nullptr ? 0 : this->buffer_->Read(p, n);
    if (read_count_ < n) this->SetState(this->kFail | this->kEnd);
    return *this;
  }
  // Elements copied by the last read.
  size_t read_count() const { return read_count_; }

  BasicIStream& operator>>(int32_t& value) {
    ReadField(&value);
    return *this;
  }

  // A count, then that many numbers, appended to the array. Ends with the data, whatever the count says.
  friend BasicIStream& operator>>(BasicIStream& stream, MutableArray<int32_t>& array) {
    int32_t count = 0;
    if (!stream.ReadField(&count) || count <= 0) return stream;
    const size_t there = stream.buffer_->left() * sizeof(C) / sizeof(int32_t);
    array.Reserve(array.size() + std::min<size_t>(count, there));
    for (int32_t value; count > 0 && stream.ReadField(&value); --count) array.PushBack(value);
    return stream;
  }

 private:
  bool ReadField(int32_t* value) {
    constexpr size_t kSize = sizeof(*value) / sizeof(C);
    Sentry ready(*this, this->no_skip());
    return Read(reinterpret_cast<C*>(value), kSize).read_count() == kSize;
  }

  void SkipSpace() {
    C skipped;
    while (this->buffer_ != nullptr && this->buffer_->left() != 0) {
      if (!Memory::IsSpace(this->buffer_->Peek())) return;
      this->buffer_->Read(&skipped, 1);
    }
    this->SetState(this->kEnd);
  }

  size_t read_count_ = 0;
};

}  // namespace kavrin
