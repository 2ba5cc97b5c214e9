// Cells with 32 weighted signals each, in fixed point: signals have 12 bits. The image says which signals a cell reads.
#include "recognizer/letternet.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>

#include "porting/bytes.h"

namespace recognizer {

namespace {

// Bytes at the start of an image that Load skips and Save fills with zeros.
constexpr size_t kName = 32;
constexpr int kLayers = 4;
constexpr int kCurve = 512;  // entries for sums from 0 on; it is symmetric
// The value 1 in fixed point. Signals stay below it, which the check for overflow in Load relies
// on.
constexpr int kOne = 4096;

// The letters below the accents of characters 0xC0 to 0xFF.
constexpr char kBare[] = "AAAAAA CEEEEIIII NOOOOO OUUUUY  aaaaaa ceeeeiiii nooooo ouuuuy y";

constexpr LetterNet::Cell kTrained[] = {
#include "recognizer/letternet.inc"
};

// The outputs are the last cells. English has 92 symbols and so 3 * 92 + 158 = 434 cells, of which
// 342 come before the outputs.
constexpr int CellCount(size_t outputs) { return 3 * static_cast<int>(outputs) + 158; }

// Gives the character of each output in order. Its length fixes the number of cells and so which
// images fit a language: German adds 8 symbols to the 92 and needs 458 cells.
std::string SymbolsOf(int language) {
  using namespace std::string_literals;
  std::string symbols(LetterNet::kSymbols);
  // What the net leaves to the prototypes.
  const auto clear = [&](std::string_view some) {
    // Blanked and not erased, since the outputs behind it would otherwise move and the number of
    // cells would change.
    for (const char c : some) std::replace(symbols.begin(), symbols.end(), c, ' ');
  };
  switch (language) {
    case lowlevel::kGerman:
      return symbols + "\xE4\xF6\xFC\xDF\xC4\xD6\xDC\"";
    case lowlevel::kFrench:
    case lowlevel::kItalian:
    case lowlevel::kPortuguese:
      if (language != lowlevel::kItalian) clear("@");
      return symbols +
             "\xE0\xE2\xE8\xE9\xEA\xEB\xEE\xEF\xF4\xF9\xFB\xE7\xC0\xC2\xC8\xC9\xCA\xCB\xCE\xCF\xD4\xD9\xDB\xC7";
    case lowlevel::kSpanish:
    case lowlevel::kSwedish:
    case lowlevel::kNorwegian:
    case lowlevel::kDutch:
    case lowlevel::kDanish:
    case lowlevel::kFinnish:
      // The suffix s keeps the five zeros at the end, which a plain literal would lose. They are
      // outputs without a character and bring the symbols to 152, the number for which Rate sizes
      // its array.
      symbols +=
          "\xE0\xE1\xE2\xE3\xE4\xE5\xE7\xE8\xE9\xEA\xEB\xEC\xED\xEE\xEF\xF1\xF2\xF3\xF4\xF5\xF6\xF8\xF9\xFA\xFB\xFC\xFD"
          "\xFF\xC0\xC1\xC2\xC3\xC4\xC5\xC7\xC8\xC9\xCA\xCB\xCC\xCD\xCE\xCF\xD1\xD2\xD3\xD4\xD5\xD6\xD8\xD9\xDA\xDB\xDC"
          "\xDD\0\0\0\0\0"s;
      if (language == lowlevel::kNorwegian || language == lowlevel::kDanish) clear("1\xE5\xC5");
      if (language == lowlevel::kFinnish) clear("\xE4\xE5\xC4\xC5");
      return symbols;
    default:
      return symbols;
  }
}

}  // namespace

// Makes an untrained net: its outputs have no weights, only the neutral bias, so each symbol gets
// the same rating.
LetterNet::LetterNet(int language) : symbols_(SymbolsOf(language)), cells_(CellCount(symbols_.size())) {
  for (size_t i = cells_.size() - symbols_.size(); i < cells_.size(); ++i) cells_[i].bias = kNeutralBias;
  // Signals of inputs follow those of the cells, so this index is the first input, a valid window
  // for any cell.
  for (Cell& cell : cells_) cell.first = static_cast<uint16_t>(cells_.size());
  for (int i = 0; i < kCurve; ++i) {
    const double value = kOne / (1 + std::exp(-(i + 0.5) / 64));
    // The last entry would round to 4095. Held at 4094, its mirror image 4095 - 4094 is still 1.
    curve_.push_back(static_cast<int16_t>(std::min(std::lround(value), kOne - 2L)));
  }
}

const LetterNet& LetterNet::BuiltIn() {
  static const LetterNet kNet = [] {
    LetterNet net(lowlevel::kEnglish);
    net.cells_.assign(std::begin(kTrained), std::end(kTrained));
    return net;
  }();
  return kNet;
}

// Reads name, three counts, curve and cells, in the order in which Save writes them. Null comes
// back for an image that is too short, made for another number of symbols, or able to lead Rate
// outside its arrays or number range.
std::unique_ptr<LetterNet> LetterNet::Load(int language, std::span<const std::byte> image) {
  auto net = std::make_unique<LetterNet>(language);
  kavrin::ByteReader reader(image);
  int32_t layers, inputs, outputs;
  std::span<const std::byte> curve, cells;
  if (!reader.Skip(kName) || !reader.ReadI32(&layers) || !reader.ReadI32(&inputs) || !reader.ReadI32(&outputs) ||
      layers != kLayers || inputs != kInputs || outputs != static_cast<int>(net->symbols_.size()) ||
      !reader.ReadSpan(kCurve * sizeof(int16_t), &curve) ||
      !reader.ReadSpan(net->cells_.size() * sizeof(Cell), &cells)) {
    return nullptr;
  }
  std::memcpy(net->curve_.data(), curve.data(), curve.size());
  std::memcpy(net->cells_.data(), cells.data(), cells.size());
  if (std::any_of(net->curve_.begin(), net->curve_.end(), [](int16_t v) { return v < 0 || v >= kOne; })) return nullptr;
  for (size_t i = 0; i < net->cells_.size(); ++i) {
    const Cell& cell = net->cells_[i];
    // Cells before this one, or inputs.
    const size_t end = cell.first + size_t{kWindow};
    // Rate works out the cells in order, so a window must end before its own cell or lie wholly
    // among the inputs. One that spans the last cells and the first inputs is refused too.
    if (end > i && (cell.first < net->cells_.size() || end > net->cells_.size() + kInputs)) return nullptr;
    int64_t largest = std::abs(int64_t{cell.bias});
    for (const int16_t w : cell.weights) largest += std::abs(int64_t{w});
    // Signals are below 4096, so bias and weights may come to 524287 in absolute value before the
    // sum in Rate could leave 32 bits.
    if (largest * kOne > INT32_MAX) return nullptr;
  }
  return net;
}

std::vector<std::byte> LetterNet::Save() const {
  std::vector<std::byte> image(kName);
  const auto add = [&](const void* data, size_t size) {
    const auto* bytes = static_cast<const std::byte*>(data);
    image.insert(image.end(), bytes, bytes + size);
  };
  const int32_t head[] = {kLayers, kInputs, static_cast<int32_t>(symbols_.size())};
  add(head, sizeof head);
  add(curve_.data(), kCurve * sizeof(int16_t));
  add(cells_.data(), cells_.size() * sizeof(Cell));
  return image;
}

// Looks at the outputs alone: without weights they ignore whatever the cells before them say.
bool LetterNet::neutral() const {
  const auto outputs = cells_.end() - static_cast<long>(symbols_.size());
  return std::all_of(outputs, cells_.end(), [](const Cell& cell) {
    return cell.bias == kNeutralBias &&
           std::all_of(std::begin(cell.weights), std::end(cell.weights), [](int16_t w) { return w == 0; });
  });
}

void LetterNet::Rate(const uint8_t* input, uint8_t ratings[256]) const {
  int16_t signals[CellCount(152) + kInputs];
  const size_t count = cells_.size();
  // Stretches 8 bits to 12: 255 becomes 4080.
  for (int i = 0; i < kInputs; ++i) signals[count + i] = static_cast<int16_t>(input[i] * 16);
  for (size_t i = 0; i < count; ++i) {
    const Cell& cell = cells_[i];
    const int16_t* from = signals + cell.first;
    int32_t sum = cell.bias * kOne;
    for (int k = 0; k < kWindow; ++k) sum += cell.weights[k] * from[k];
    // The curve has 64 entries to the unit, so a bias of 512 counts as 1: 512 * 4096 >> 15 is 64.
    // Larger sums stop at the ends of the table.
    const int x = std::clamp(sum >> 15, 1 - kCurve, kCurve - 1);
    signals[i] = static_cast<int16_t>(x >= 0 ? curve_[x] : kOne - 1 - curve_[-x]);
  }
  std::fill(ratings, ratings + 256, uint8_t{0});
  const int16_t* output = signals + count - symbols_.size();
  for (const char symbol : symbols_) {
    // At least 1, because 0 stands for a character that the net doesn't rate.
    ratings[static_cast<uint8_t>(symbol)] = static_cast<uint8_t>(std::max(*output++ / 16, 1));
  }
  for (int c = 0xC0; c < 256; ++c) {
    const char bare = kBare[c - 0xC0];
    // An accented letter without an output of its own takes the rating of its bare letter, as 0xE1
    // takes that of "a".
    if (ratings[c] == 0 && bare != ' ') ratings[c] = ratings[static_cast<uint8_t>(bare)];
  }
  ratings[0] = 0;
}

// Draws the letter into 16 by 16 cells, with the strokes of up to five elements on either side in
// a weaker shade. Answers 0 when done and 1 when there is no element or the box has no extent.
int GetSnnBitMap(int start, int count, const lowlevel::xrdata_type* xrdata, const lowlevel::PS_point_type* trace,
                 uint8_t* out, const lowlevel::_RECT* box, const lowlevel::Part_of_letter* parts) {
  constexpr int kSide = 16, kNeighbours = 5;  // elements around the letter
  constexpr int kInk = 0xC0, kBeside = 0x80, kOther = 0x40;
  const int width = box->right - box->left, height = box->bottom - box->top;
  const int size = std::max(width, height);
  if (count < 1 || width < 0 || height < 0 || size == 0) return 1;
  // The letter's larger side takes four fifths of the window.
  const int scale = (1 << 20) / (size / 4 + size), window = (1 << 20) / scale;
  // Centres the window on the box. A box from 100 to 140 has size 40 and window 50, so the window
  // starts at 95 and the letter spans cells 2 to 14.
  const int left = box->left + width / 2 - window / 2, top = box->top + height / 2 - window / 2;

  int first = INT16_MAX, last = 0;
  const int end = std::min(xrdata->count, start + count + kNeighbours);
  for (int i = std::max(0, start - kNeighbours); i < end; ++i) {
    first = std::min<int>(first, xrdata->elements[i].first);
    last = std::max<int>(last, xrdata->elements[i].last);
  }
  uint8_t grid[kSide + 2][kSide + 2] = {};  // with a border
  int from_x = 0, from_y = 0;               // the cell before; column 0 for none
  for (int i = first; i <= last; ++i) {
    const int across = trace[i].x - left, down = trace[i].y - top;
    // A pen lift or a point outside the window breaks the line, so that the next point inside
    // isn't joined to the one before.
    if (trace[i].y == lowlevel::kPenLift || across < 0 || down < 0 || across > window || down > window) {
      from_x = 0;
      continue;
    }
    const int x = (across * scale + (1 << 15)) >> 16, y = (down * scale + (1 << 15)) >> 16;
    // Rounding can give 16 at the far edge: in a window of 50, a distance of 50 does.
    if (x >= kSide || y >= kSide) {
      from_x = 0;
      continue;
    }
    // Staying in the same cell would make steps 0, by which the lines below divide.
    if (x == from_x && y == from_y) continue;
    if (from_x != 0) {
      bool own = false;
      for (const auto* part = parts; part->last != 0; ++part) own = own || (i >= part->first && i <= part->last);
      const int steps = std::max(std::abs(x - from_x), std::abs(y - from_y));
      const int step_x = (x - from_x) * 256 / steps, step_y = (y - from_y) * 256 / steps;
      for (int k = 0; k <= steps; ++k) {
        const int column = (from_x * 256 + k * step_x) >> 8, row = (from_y * 256 + k * step_y) >> 8;
        uint8_t* cell = &grid[row + 1][column + 1];
        *cell |= own ? kInk : kOther;
        // The cells above, below, left and right; a row of the grid has kSide + 2 cells, and the
        // border takes what falls off the edge. Bits only add up, so a cell that is both beside
        // the letter and on other ink ends as 0xC0.
        for (const int beside : {-1, 1, -kSide - 2, kSide + 2}) cell[beside] |= own ? kBeside : kOther;
      }
    }
    from_x = x;
    from_y = y;
  }
  for (int i = 0; i < kSide * kSide; ++i) {
    const int tile = i / 16, cell = i % 16;
    // Writes tile by tile, 4 by 4 cells each, so that a cell's window of 32 signals covers
    // neighbouring squares and not two long rows. Entry 21 is tile 1, cell 5: row 1, column 5.
    out[i] = grid[tile / 4 * 4 + cell / 4 + 1][tile % 4 * 4 + cell % 4 + 1];
  }
  return 0;
}

}  // namespace recognizer
