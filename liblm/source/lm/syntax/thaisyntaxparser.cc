#include "lm/syntax/thaisyntaxparser.h"

#include <algorithm>
#include <string_view>

#include "lm/syntax/thaiclusters.h"

// One pass from left to right. A cluster takes all units that the inventory lets it take; it never gives one back to
// the next cluster.

namespace kavrin::lm {
namespace {

constexpr bool IsConsonant(WideChar unit) { return unit >= 0x0E01 && unit <= 0x0E2E; }
constexpr bool IsLeadingVowel(WideChar unit) { return unit >= 0x0E40 && unit < 0x0E40 + kThaiLeadingVowels; }
constexpr bool BeginsCluster(WideChar unit) { return IsConsonant(unit) || IsLeadingVowel(unit); }

constexpr WideChar kThaiZero = 0x0E50;
constexpr bool IsDigit(WideChar unit, WideChar zero) { return unit >= zero && unit <= zero + 9; }
constexpr bool IsDigit(WideChar unit) { return IsDigit(unit, u'0') || IsDigit(unit, kThaiZero); }

// What may follow a cluster.
enum Kind {
  kNone,      // no cluster
  kLast,      // only the end of the text
  kWhole,     // anything; a full stop belongs to the next cluster
  kWithStop,  // anything; a full stop is a cluster itself
};

// Moves *at behind the cluster that begins there.
Kind ReadCluster(std::u16string_view text, size_t* at) {
  const ThaiFrame* frame = kThaiFrames;
  if (IsLeadingVowel(text[*at])) {
    frame += text[*at] - 0x0E40 + 1;
    if (++*at == text.size()) return kLast;
  }
  if (!IsConsonant(text[*at])) return kNone;
  const ThaiConsonants consonant = ThaiConsonants{1} << (text[*at] - 0x0E01);
  if (!(frame->any & consonant)) return kNone;
  while (++*at < text.size()) {
    const ThaiFrame* first = kThaiFrames + frame->first_longer;
    const ThaiFrame* last = first + frame->longer;
    const ThaiFrame* longer = std::find_if(first, last, [&](const ThaiFrame& f) { return f.unit == text[*at]; });
    if (longer == last || !(longer->any & consonant)) break;
    frame = longer;
  }
  if (frame->with_stop & consonant) return kWithStop;
  return frame->whole & consonant ? kWhole : kLast;
}

// Moves *at behind the number that begins there: "1,000,000", "5-6-7" or "1.5", in digits of one kind. The text may end
// anywhere in it, for the writer may not have finished. Answers whether the number is well formed.
bool ReadNumber(std::u16string_view text, size_t* at) {
  const WideChar zero = IsDigit(text[*at], u'0') ? u'0' : kThaiZero;
  const auto read_digits = [&](size_t most = SIZE_MAX) {
    const size_t begin = *at;
    while (*at < text.size() && *at - begin < most && IsDigit(text[*at], zero)) ++*at;
    return *at - begin;
  };
  const auto read = [&](WideChar separator) {
    if (*at == text.size() || text[*at] != separator) return false;
    ++*at;
    return true;
  };

  const size_t begin = *at;
  const std::u16string_view digits = text.substr(begin, read_digits());
  if (digits.find(zero) == digits.npos && read(u',')) {
    do {
      if (read_digits(3) < 3) return *at == text.size();
    } while (read(u','));
    return true;
  }
  if (read(u'-')) {
    do {
      if (read_digits() == 0) return *at == text.size();
    } while (read(u'-'));
    return true;
  }
  if (read(u'.')) {
    read_digits();
    return true;
  }
  // No count begins with a zero, so no word follows one.
  return digits[0] != zero || *at == text.size();
}

bool Cut(std::u16string_view text, WideString* out, int32_t* clusters, int32_t* numbers) {
  Kind before = kNone;
  bool after_number = false;
  for (size_t at = 0; at < text.size();) {
    const size_t begin = at;
    if (IsDigit(text[at])) {
      if (!ReadNumber(text, &at) || (at < text.size() && !BeginsCluster(text[at]))) return false;
      out->PushBack(u' ');
      ++*numbers;
      after_number = true;
      before = kNone;
      continue;
    }

    if (text[at] == u'.' && before == kWithStop) {
      ++at;
      before = kWhole;
    } else {
      if (text[at] == u'.') {
        if (before != kWhole) return false;
        if (++at == text.size()) return true;  // nothing left that it could belong to
      }
      if (!BeginsCluster(text[at])) return false;
      before = ReadCluster(text, &at);
      if (before == kNone || (before == kLast && (after_number || at < text.size()))) return false;
    }
    if (at < text.size() && !BeginsCluster(text[at]) && !IsDigit(text[at]) && text[at] != u'.') return false;
    out->Append(text.substr(begin, at - begin));
    ++*clusters;
    after_number = false;
  }
  return true;
}

}  // namespace

Result ThaiSyntaxParser::Parse(const WideString& text, WideString* out, bool* valid, int32_t& clusters,
                               int32_t& numbers) {
  out->Clear();
  out->Reserve(text.size());
  clusters = numbers = 0;
  *valid = Cut(text, out, &clusters, &numbers);
  return kSuccess;
}

}  // namespace kavrin::lm
