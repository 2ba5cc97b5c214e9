/*
 * Looks a whole word up in a fixed table of contractions and, on a match, writes one finished
 * analysis whose stem, particle and ending are already apart. The table is read in order and the
 * first entry that equals the text wins. Analyses that the word already has stay in front of the
 * new one; a word without an entry is left as it was.
 */
#include <iterator>

#include "wesra/lexicon.h"

// Words whose parts can't be cut from their syllables: contractions of pronouns and of 것.
namespace kavrin::wesra {
namespace {

// The kinds are lexicon letters, which CodeOfLetters turns into dicinfo. Josa or eomi is empty
// where the pattern has no such part.
struct Entry {
  std::u16string_view word;
  std::u16string_view stem;
  const char* kinds;
  Pattern pattern;
  std::u16string_view josa;
  std::u16string_view eomi;
};

// Particles stand in the form used behind a consonant, whatever the stem ends in: 누굴 is 누구 with 을,
// not with 를.
constexpr Entry kEntries[] = {
    {u"누가", u"누구", "P", kNounParticle, u"이", u""},     {u"누굴", u"누구", "P", kNounParticle, u"을", u""},
    {u"누군", u"누구", "P", kNounParticle, u"은", u""},     {u"난", u"나", "NP", kNounParticle, u"은", u""},
    {u"넌", u"너", "NP", kNounParticle, u"은", u""},        {u"널", u"너", "NP", kNounParticle, u"을", u""},
    {u"내", u"나", "NP", kNounParticle, u"의", u""},        {u"제", u"저", "NP", kNounParticle, u"의", u""},
    {u"우린", u"우리", "P", kNounParticle, u"은", u""},     {u"우릴", u"우리", "P", kNounParticle, u"을", u""},
    {u"이게", u"이것", "P", kNounParticle, u"이", u""},     {u"그게", u"그것", "P", kNounParticle, u"이", u""},
    {u"저게", u"저것", "P", kNounParticle, u"이", u""},     {u"이건", u"이것", "P", kNounParticle, u"은", u""},
    {u"그건", u"그것", "P", kNounParticle, u"은", u""},     {u"저건", u"저것", "P", kNounParticle, u"은", u""},
    {u"이걸", u"이것", "P", kNounParticle, u"을", u""},     {u"그걸", u"그것", "P", kNounParticle, u"을", u""},
    {u"저걸", u"저것", "P", kNounParticle, u"을", u""},     {u"이걸로", u"이것", "P", kNounParticle, u"으로", u""},
    {u"그걸로", u"그것", "P", kNounParticle, u"으로", u""}, {u"뭘", u"무엇", "P", kNounParticle, u"을", u""},
    {u"뭐가", u"무엇", "P", kNounParticle, u"이", u""},     {u"뭐를", u"무엇", "P", kNounParticle, u"을", u""},
    {u"뭘로", u"무엇", "P", kNounParticle, u"으로", u""},   {u"게", u"것", "U", kNounParticle, u"이", u""},
    {u"건", u"것", "U", kNounParticle, u"은", u""},         {u"걸", u"것", "U", kNounParticle, u"을", u""},
    {u"걸로", u"것", "U", kNounParticle, u"으로", u""},     {u"거", u"것", "U", kNoun, u"", u""},
    {u"거야", u"것", "U", kNounEnding, u"", u"야"},         {u"거예요", u"것", "U", kNounEnding, u"", u"에요"},
    {u"거에요", u"것", "U", kNounEnding, u"", u"에요"},     {u"거죠", u"것", "U", kNounEnding, u"", u"지요"},
    {u"거지", u"것", "U", kNounEnding, u"", u"지"},         {u"겁니다", u"것", "U", kNounEnding, u"", u"습니다"},
    {u"겁니까", u"것", "U", kNounEnding, u"", u"습니까"},   {u"뭐야", u"무엇", "P", kNounEnding, u"", u"야"},
    {u"뭐예요", u"무엇", "P", kNounEnding, u"", u"에요"},   {u"뭡니까", u"무엇", "P", kNounEnding, u"", u"습니까"},
    {u"여긴", u"여기", "P", kNounParticle, u"은", u""},     {u"거긴", u"거기", "P", kNounParticle, u"은", u""},
    {u"저긴", u"저기", "P", kNounParticle, u"은", u""},     {u"여길", u"여기", "P", kNounParticle, u"을", u""},
    {u"거길", u"거기", "P", kNounParticle, u"을", u""},     {u"어딜", u"어디", "P", kNounParticle, u"을", u""}};

}  // namespace

bool AddPreanalysed(std::string_view text, ZelmWord* word) {
  for (const Entry& entry : kEntries) {
    if (!Equals(text, entry.word)) continue;
    // Gives up the tenth analysis when the word is full, so Add below can't return null.
    if (word->count == kMaxAnalyses) --word->count;
    KWord* added = word->Add();
    added->pattern = entry.pattern;
    added->tag = 'N';
    added->subtag = 'N';
    added->dicinfo = CodeOfLetters(entry.kinds);
    // Being below kAbbreviation, this origin lets ScoreKnown rank the analysis at once instead of
    // keeping it as a spare.
    added->origin = kPreanalysed;
    // 1 is the copula: 거야 is read as 것, copula and 야.
    if (entry.pattern == kNounEnding) added->vsfx = 1;
    Append(&added->stem, entry.stem);
    Append(&added->josa, entry.josa);
    Append(&added->eomi, entry.eomi);
    word->status = kAnalysed;
    return true;
  }
  return false;
}

}  // namespace kavrin::wesra
