/*
 * Checks what is known of kana codes and which code may follow which, by tables with one row for a
 * code or a pair. A row holds what several functions must say of the same code, so that its type,
 * small form, voiced forms and mark place are held against one another.
 */
#include "bpmf/kanacodes.h"

#include <gtest/gtest.h>

namespace umber {
namespace {

TEST(KanaCodes, FormsOfAKana) {
  constexpr struct {
    char16_t code;
    KanaType type;
    char16_t small, voiced, semi_voiced;  // small: itself when it has no small form
  } kCases[] = {
      {u'は', KanaType::kBasic, u'は', u'ば', u'ぱ'}, {u'カ', KanaType::kBasic, u'ヵ', u'ガ', 0},
      {u'ウ', KanaType::kBasic, u'ゥ', u'ヴ', 0},     {u'ー', KanaType::kBasic, u'ー', 0, 0},
      {u'ゝ', KanaType::kBasic, u'ゝ', u'ゞ', 0},     {u'ヶ', KanaType::kSmall, u'ヶ', 0, 0},
      {u'っ', KanaType::kSmall, u'っ', 0, 0},         {u'ば', KanaType::kVoiced, u'ば', 0, 0},
      {u'ヴ', KanaType::kVoiced, u'ヴ', 0, 0},        {u'ぱ', KanaType::kSemiVoiced, u'ぱ', 0, 0},
      {u'ゔ', KanaType::kNone, u'ゔ', 0, 0},          {u'・', KanaType::kNone, u'・', 0, 0},
      {u'リ', KanaType::kBasic, u'リ', 0, 0},         {u'a', KanaType::kNone, u'a', 0, 0},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(int{c.code});
    EXPECT_EQ(GetKanaType(c.code), c.type);
    EXPECT_EQ(GetSmallKana(c.code), c.small);
    EXPECT_EQ(GetKanaCompCode(c.code, kDakuten, false), c.voiced);
    EXPECT_EQ(GetKanaCompCode(c.code, kHandakuten, false), c.semi_voiced);
    // A kana is convertible exactly when ゛ makes something of it: カ gives ガ, while リ gives 0 here.
    EXPECT_EQ(ConvertableKana(c.code), c.voiced != 0);
    EXPECT_EQ(GetDakutenMeanPos(c.code) != nullptr, HasSoundMark(c.code));
    // In a row without a voiced form this asks about code 0, which must have no mark place either.
    EXPECT_EQ(GetDakutenMeanPos(c.voiced) != nullptr, c.voiced != 0);
  }
  // The same pair gives 0 in the table above, where the last argument is false.
  EXPECT_EQ(GetKanaCompCode(u'リ', kDakuten, true), u'ゾ');
}

TEST(KanaCodes, WhatMayFollow) {
  constexpr struct {
    char16_t before, code;
    bool anywhere, by_marks;  // with all rules, and with those for iteration marks alone
  } kCases[] = {
      {0, u'ゃ', true, true},       {u'き', u'ゃ', true, true},   {u'か', u'ゃ', false, true},
      {u'き', u'ャ', false, true},  {u'っ', u'ぱ', true, true},   {u'っ', u'が', false, true},
      {u'ッ', u'ガ', true, true},   {0, u'ゝ', false, false},     {u'か', u'ゝ', true, true},
      {u'な', u'ゞ', false, false}, {u'ば', u'ゞ', true, true},   {u'カ', u'ヽ', true, true},
      {u'か', u'ヽ', false, false}, {u'ナ', u'ヾ', false, false},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(testing::Message() << int{c.before} << " " << int{c.code});
    // か before ゃ shows the difference: the full rules refuse it, those for iteration marks alone
    // let it pass.
    EXPECT_EQ(KANACTX_MayFollow(c.before, c.code, kAllKanaRules), c.anywhere);
    EXPECT_EQ(KANACTX_MayFollow(c.before, c.code, kIterationMarkRules), c.by_marks);
  }
}

}  // namespace
}  // namespace umber
