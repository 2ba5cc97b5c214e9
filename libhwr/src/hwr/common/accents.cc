/*
 * Adds and removes accents by looking letters up in one table of paired strings. PutAccent picks
 * the row by the accent and goes from plain to marked; TakeAccent searches the rows and goes the
 * other way.
 */
#include "hwr/common/accents.h"

#include <string_view>

namespace kavrin::hwr {

namespace {

// Rows must stand in the order of Accent, since PutAccent uses the accent as the row's index;
// kAccents has no row. Within a row, the letter at a position in `plain` becomes the one at the
// same position in `marked`, so both strings need equal length. Letters with two accents start
// from one that already has a mark, as ậ from ạ.
constexpr struct {
  Accent accent;
  std::u16string_view plain;
  std::u16string_view marked;
} kLetters[] = {
    {kGrave, u"AEIOUaeiouÂâĂăÊêÔôƠơƯưYy", u"ÀÈÌÒÙàèìòùẦầẰằỀềỒồỜờỪừỲỳ"},
    {kAcute, u"AEIOUYaeiouyCcLlNnRrSsZzÂâĂăÊêÔôƠơƯư", u"ÁÉÍÓÚÝáéíóúýĆćĹĺŃńŔŕŚśŹźẤấẮắẾếỐốỚớỨứ"},
    {kCircumflex, u"AEIOUaeiouẠạẸẹỌọ", u"ÂÊÎÔÛâêîôûẬậỆệỘộ"},
    {kTilde, u"ANOanoIiUuÂâĂăEeÊêÔôƠơƯưYy", u"ÃÑÕãñõĨĩŨũẪẫẴẵẼẽỄễỖỗỠỡỮữỸỹ"},
    {kMacron, u"AaEeIiOoUu", u"ĀāĒēĪīŌōŪū"},
    {kBreve, u"AaGgẠạ", u"ĂăĞğẶặ"},
    {kDotAbove, u"EeIıZz", u"ĖėİiŻż"},
    {kDiaeresis, u"AEIOUaeiouyY", u"ÄËÏÖÜäëïöüÿŸ"},
    {kHookAbove, u"AaÂâĂăEeÊêIiOoÔôƠơUuƯưYy", u"ẢảẨẩẲẳẺẻỂểỈỉỎỏỔổỞởỦủỬửỶỷ"},
    {kRing, u"AaUu", u"ÅåŮů"},
    {kDoubleAcute, u"OoUu", u"ŐőŰű"},
    {kCaron, u"CcDdEeLlNnRrSsTtZz", u"ČčĎďĚěĽľŇňŘřŠšŤťŽž"},
    {kDotBelow, u"AaEeIiOoƠơUuƯưYy", u"ẠạẸẹỊịỌọỢợỤụỰựỴỵ"},
    {kCedilla, u"CcGKkLlNnSsTt", u"ÇçĢĶķĻļŅņŞşŢţ"},
    {kOgonek, u"AaEeIiUu", u"ĄąĘęĮįŲų"},
};

}  // namespace

WideChar PutAccent(WideChar letter, Accent accent) {
  const auto& [_, plain, marked] = kLetters[accent];
  const size_t at = plain.find(letter);
  return at == plain.npos ? 0 : marked[at];
}

AccentedLetter TakeAccent(WideChar letter) {
  // The marked letters begin at U+00C0, but for the i made from ı. This early return keeps i a
  // plain letter instead of taking its dot off.
  if (letter < 0xC0) return {letter, kAccents};
  for (const auto& row : kLetters) {
    const size_t at = row.marked.find(letter);
    if (at != row.marked.npos) return {row.plain[at], row.accent};
  }
  return {letter, kAccents};
}

}  // namespace kavrin::hwr
