// Reads kana through the C interface and prints how many are right:
//
//   kana_rate [--wrong] MODEL_FOLDER DRAWN_INK INK_FILE
//
// Katakana with sound marks, one at a time: a letter of the file with marks of the drawings. Katakana words and lines,
// of one writer's letters, as large and placed as the drawn ones; what the writer hasn't comes from the drawings.

#include <cstdio>
#include <map>
#include <span>

#include "common/compose.h"
#include "common/reader.h"

namespace {

constexpr int kKatakana = 113;

// No text here or in kLines has a space, so a space in a reading was put in by the recogniser; the
// "spaces" column relies on that.
constexpr const char16_t* kWords[] = {
    u"アメリカ", u"カメラ",   u"テレビ",   u"ラジオ",     u"ホテル",   u"トイレ",   u"バナナ",     u"トマト",
    u"サラダ",   u"パン",     u"ピアノ",   u"ギター",     u"タクシー", u"バス",     u"カメラマン", u"スポーツ",
    u"テニス",   u"サッカー", u"ニュース", u"コーヒー",   u"ビール",   u"ワイン",   u"ミルク",     u"レストラン",
    u"スーパー", u"デパート", u"シャツ",   u"ズボン",     u"カップ",   u"キャベツ", u"メロン",     u"ドイツ",
    u"フランス", u"イタリア", u"ロシア",   u"インド",     u"カナダ",   u"ブラジル", u"ノート",     u"ペン",
    u"クラス",   u"テスト",   u"ゲスト",   u"マンション", u"アパート", u"エアコン", u"ストーブ",   u"ソファ",
    u"ナイフ",   u"スプーン", u"ボタン",   u"ネクタイ",   u"ハンカチ", u"セーター", u"ヨット",     u"モーター",
};
// The second line is the first one three times over, 30 letters against 10, so their rows differ
// in length but not in the letters used.
constexpr const char16_t* kLines[] = {
    u"カメラトマトハナアメ",
    u"カメラトマトハナアメカメラトマトハナアメカメラトマトハナアメ",
};

bool show_wrong;

class Rate {
 public:
  void Add(const std::u16string& text, const std::u16string& read) {
    // A reading longer than its text can have more errors than the text has letters. The cap keeps
    // such a text from costing more than its own letters: 2 letters read as 5 wrong ones count as
    // 2 errors, not 5.
    const size_t errors = std::min(models::CountWrongLetters(text, read), text.size());
    ++texts_;
    letters_ += text.size();
    wrong_ += errors;
    // Compares lengths only, so a reading with wrong letters but the right number of them still
    // counts as well cut.
    cut_ += text.size() == read.size();
    spaces_ += read.find(u' ') != read.npos;
    if (!show_wrong || errors == 0) return;
    std::printf("  %s is read as %s\n", models::ToUtf8(text).c_str(), models::ToUtf8(read).c_str());
  }
  void Print(const char* name, double time) const {
    std::printf("%-12s %6zu %10.1f %10.1f %6zu %9.0f\n", name, texts_, 100 - 100.0 * wrong_ / letters_,
                100.0 * cut_ / texts_, spaces_, time / texts_);
  }

 private:
  size_t texts_ = 0, letters_ = 0, wrong_ = 0, cut_ = 0, spaces_ = 0;
};

}  // namespace

int main(int argc, char** argv) {
  show_wrong = models::TakeWrongFlag(&argc, &argv);
  std::vector<models::InkSample> drawn, samples;
  if (argc != 4 || !models::ReadInk(argv[2], &drawn) || !models::ReadInk(argv[3], &samples)) {
    std::fprintf(stderr, "usage: kana_rate [--wrong] MODEL_FOLDER DRAWN_INK INK_FILE\n");
    return 2;
  }
  // Only single kana stay, U+3040 to U+30FF, as each remaining drawing is looked up below as one
  // letter that a writer may lack.
  std::erase_if(drawn, [](const auto& s) { return s.text.size() != 1 || s.text[0] < 0x3040 || s.text[0] > 0x30FF; });
  std::map<std::string, std::vector<models::InkSample>> writers;
  for (const models::InkSample& sample : samples) writers[sample.writer].push_back(sample);
  std::vector<models::Composer> pens;
  for (auto& [writer, letters] : writers) {
    std::u16string own;
    for (const models::InkSample& sample : letters) own += sample.text;
    // The loop doesn't extend own, so all drawings of a missing letter are added, not just the
    // first. A writer with カ but no メ gets each drawn メ and no drawn カ.
    for (const models::InkSample& sample : drawn) {
      if (own.find(sample.text) == own.npos) letters.push_back(sample);
    }
    pens.emplace_back(letters, drawn);
  }

  std::printf("%-12s %6s %10s %10s %6s %9s\n", "kana", "texts", "letters %", "cut %", "spaces", "us/text");
  {
    models::Reader reader(argv[1], kKatakana, 0, SCRB_SINGLE_CHARACTER);
    Rate rate;
    for (const models::Composer& pen : pens) {
      for (const char16_t c : std::u16string_view(u"ガギグゴザジズゼゾダヂヅデドバビブベボパピプペポ")) {
        const std::u16string text(1, c);
        rate.Add(text, models::TextOf(reader.Read(pen.Write(text, 0))));
      }
    }
    rate.Print("with-marks", reader.time().count());
  }
  const auto measure = [&](const char* name, std::span<const char16_t* const> texts, unsigned times) {
    models::Reader reader(argv[1], kKatakana, 0, SCRB_MULTI_CHARACTER);
    Rate rate;
    for (const models::Composer& pen : pens) {
      for (unsigned number = 0; number < times; ++number) {
        for (const std::u16string text : texts) rate.Add(text, models::TextOf(reader.Read(pen.Write(text, number))));
      }
    }
    rate.Print(name, reader.time().count());
  };
  measure("words", kWords, 1);
  measure("line-of-10", {kLines, 1}, 5);
  measure("line-of-30", {kLines + 1, 1}, 5);
  return 0;
}
