/*
 * Takes words one after another from the front of the remaining text. For KS C 5601, Next skips
 * blanks and then tries a run of symbols, a run of punctuation and last a word read character by
 * character; Johab goes to NextJohab, which divides at blanks. The words are views into the
 * caller's text, which must outlive them, and an empty one means the end. In KS C 5601, bytes that
 * form no character and overlong words are reported through Options.
 */
#include "wesra/tokenizer.h"

#include "wesra/fixedstring.h"

namespace kavrin::wesra {
namespace {

constexpr size_t kMaxToken = 49;
constexpr size_t kMaxSymbols = 26;
constexpr size_t kMaxPunctuation = 50;
constexpr size_t kMaxJohabWord = 54;

// Reading past the end gives 0, so the callers can look ahead without asking for the size.
uint8_t ByteAt(std::string_view text, size_t at) { return at < text.size() ? static_cast<uint8_t>(text[at]) : 0; }
char CharAt(std::string_view text, size_t at) { return at < text.size() ? text[at] : '\0'; }
bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsCapital(char c) { return c >= 'A' && c <= 'Z'; }
bool IsLetter(char c) { return IsCapital(c) || (c >= 'a' && c <= 'z'); }
bool IsLetterOrDigit(char c) { return IsLetter(c) || IsDigit(c); }
bool IsWideBlank(std::string_view text) { return ByteAt(text, 0) == 0xA1 && ByteAt(text, 1) == 0xA1; }

// A name between dollars, $LIKE_THIS$, is a word although it begins with punctuation.
bool IsReserved(std::string_view text) {
  if (CharAt(text, 0) != '$') return false;
  size_t at = 1;
  while (IsCapital(CharAt(text, at)) || CharAt(text, at) == '_') ++at;
  // $AB$ passes with at 3, while $A$ stops at 2 and is no reserved name.
  return at >= 3 && CharAt(text, at) == '$';
}

// Whether a word ends in front of an ASCII character.
bool IsBoundary(char previous, char current, char next) {
  if ((previous == '@' || previous == '.') && IsLetterOrDigit(current)) return false;
  if (previous >= 0 && (previous < ' ' || IsSentenceMark(previous))) return !IsLetterOrDigit(current);
  if (current == '\0' || IsBlank(current)) return true;
  if ((current == '@' || current == '.') && IsLetterOrDigit(next)) return false;
  // A mark in front of a letter or digit doesn't end the word: a,b stays whole, but a word ends in
  // front of a comma that a blank follows.
  if (!IsSentenceMark(current) || IsLetter(next)) return false;
  return !IsDigit(next);
}

}  // namespace

bool IsPunctuation(char c) {
  return (c >= '!' && c <= '/') || (c >= ':' && c <= '@') || (c >= '[' && c <= '`') || (c >= '{' && c <= '~');
}

bool IsSentenceMark(char c) {
  return c != '\0' && std::string_view(".,!?)(\"'<`[>{]:};").find(c) != std::string_view::npos;
}

bool IsKscSymbol(std::string_view text) {
  const uint8_t lead = ByteAt(text, 0);
  const uint8_t trail = ByteAt(text, 1);
  if (lead == 0xA4) return trail == 0xFD;
  return lead >= 0xA1 && lead <= 0xAC && trail >= 0xA1 && trail <= 0xFE;
}

bool IsKscHanja(std::string_view text) {
  const uint8_t trail = ByteAt(text, 1);
  return ByteAt(text, 0) >= 0xCA && ByteAt(text, 0) <= 0xFD && trail >= 0xA1 && trail <= 0xFE;
}

std::string_view Tokenizer::NextJohab() {
  size_t end = 0;
  while (end < text_.size() && !IsBlank(text_[end])) end += text_[end] < 0 ? 2 : 1;
  std::string_view word = WholeCharacters(text_.substr(0, end), kMaxJohabWord);
  // The text moves on past the whole run, so a mark cut off below is dropped and not returned as a
  // word: 간다. gives 간다 alone.
  text_.remove_prefix(word.size());
  if (word.size() > 1 && IsSentenceMark(word.back())) {
    // The last byte may be the second half of a syllable.
    const std::string_view shorter = WholeCharacters(word, word.size() - 1);
    // When the last byte is half a syllable, WholeCharacters takes two bytes away and the word is
    // left as it is.
    if (shorter.size() + 1 == word.size()) word = shorter;
  }
  return word;
}

std::string_view Tokenizer::Next() {
  const bool ksc = options_->input_code == kKscCode;
  while (!text_.empty()) {
    if (IsBlank(text_[0])) {
      text_.remove_prefix(1);
    } else if (ksc && IsWideBlank(text_)) {
      text_.remove_prefix(2);
    } else {
      break;
    }
  }
  if (text_.empty()) return {};
  if (!ksc) return NextJohab();

  size_t end = 0;
  const auto take = [&] {
    const std::string_view word = text_.substr(0, end);
    text_.remove_prefix(end);
    return word;
  };
  if (!IsReserved(text_)) {
    while (end < 2 * kMaxSymbols && IsKscSymbol(text_.substr(end)) && !IsWideBlank(text_.substr(end))) end += 2;
    if (end > 0) return take();
    // A sign in front of a digit is no punctuation here, so -5도 stays one word while +a gives +
    // and a.
    const bool number = (text_[0] == '+' || text_[0] == '-') && IsDigit(CharAt(text_, 1));
    while (!number && end < kMaxPunctuation && IsPunctuation(CharAt(text_, end))) ++end;
    if (end > 0) return take();
  }

  char previous = '\0';  // the last character when it is ASCII, else a lead byte
  size_t previous_at = 0;
  const auto step = [&] {
    previous_at = end;
    previous = text_[end];
    end += previous < 0 ? 2 : 1;
  };
  while (end < text_.size()) {
    const char current = text_[end];
    const char next = CharAt(text_, end + 1);
    if (current < 0) {
      // Behind a lead byte up to 0xC6 the second byte may be as low as 0x41, as in C6 52 for 힣.
      if (next >= 0 && (ByteAt(text_, end) > 0xC6 || next < 0x41)) {
        // No character. Its second byte may be the beginning of one.
        options_->Fail(kInvalidCode, text_.substr(0, end));
        const std::string_view word = text_.substr(0, end);
        text_.remove_prefix(end + 1);
        // An empty word would tell the caller that the text is over, so a bad byte at the front
        // leads on to the next word.
        return word.empty() ? Next() : word;
      }
      if (end > 0 && IsKscSymbol(text_.substr(end))) break;
      if (end > 0 && previous >= 0 && IsBoundary(previous, current, next)) break;
    } else if (end > 0) {
      // Behind a wide character that is not the word's first, punctuation ends the word: 학교-집 is
      // cut at the hyphen. In 가-집 previous_at is 0, so the rules below decide and it stays whole.
      if (previous < 0 && previous_at > 0 && IsPunctuation(current)) break;
      const bool joined = (current == '-' && !IsPunctuation(previous) && IsLetterOrDigit(next)) ||
                          (current == ',' && IsDigit(previous) && IsDigit(next)) ||
                          (current == '.' && IsDigit(previous) && IsLetterOrDigit(next));
      if (joined) {
        // This takes the mark, and the step at the end of the loop takes the character behind it,
        // which exists because next was a letter or digit.
        step();
      } else if ((current == '-' || current == '.') && end <= 2) {
        // Behind at most two bytes the mark stays with the word: A. in front of a blank keeps its
        // dot.
        const bool last = next == '\0' || IsBlank(next) || (IsPunctuation(previous) && !IsPunctuation(next));
        if (last) {
          step();
          break;
        }
        step();
        // The character behind it belongs to the word, whatever it is.
      } else if (IsBoundary(previous, current, next)) {
        break;
      }
    }
    // 24 syllables make 48 bytes and one more would make 50, so the word ends there and the rest
    // begins the next one.
    if (end + (text_[end] < 0 ? 2 : 1) > kMaxToken) {
      options_->Fail(kWordCut, text_.substr(0, end));
      break;
    }
    step();
  }
  return take();
}

}  // namespace kavrin::wesra
