// Reads numbers and operators alternately, then works out products and quotients, which leave their value in the last
// number of their chain, and adds up what remains. Numbers are read and printed alike in every locale.
#include "recognizer/calculator.h"

#include <scrb/hwr.h>

#include <charconv>
#include <cmath>
#include <cstring>
#include <locale>
#include <optional>
#include <sstream>
#include <string_view>
#include <vector>

#include "recognizer/guard.h"

namespace {

constexpr size_t kLongestText = 199;
constexpr size_t kMostNumbers = 32;
constexpr double kInteger = 0.0001;               // what lies closer to an integer is printed as one
constexpr double kLarge = 9223372036854775808.0;  // 2^63, from where on decimals say nothing

// Each kind of operator is stored as its first character.
char OperatorOf(char c) {
  switch (c) {
    case '*':
    case 'x':
    case 'X':
    case '\xD7':
      return '*';
    case '/':
    case ':':
    case '\xF7':
      return '/';
    case '+':
    case '-':
    case '=':
      return c;
    default:
      return 0;
  }
}

bool EndsWithEquals(std::string_view text) {
  if (!text.empty() && text.back() == ' ') text.remove_suffix(1);
  return !text.empty() && text.back() == '=';
}

struct Expression {
  std::vector<double> numbers;
  std::vector<char> operators;  // one behind each number, the last is '='
};

std::optional<Expression> Parse(std::string_view text, char decimal, char group) {
  Expression e;
  std::string digits;
  bool negative = false;
  for (const char c : text) {
    if (c == ' ' || c == group || (c == '\'' && group == ',')) continue;
    if (c == decimal || (c >= '0' && c <= '9')) {
      digits += c == decimal ? '.' : c;
      continue;
    }
    const char op = OperatorOf(c);
    if (op == 0) return std::nullopt;
    if (digits.empty()) {
      if (op != '-' || negative) return std::nullopt;
      negative = true;
      continue;
    }
    if (e.numbers.size() == kMostNumbers) return std::nullopt;
    double number = 0;
    std::istringstream in(digits);
    in.imbue(std::locale::classic());
    in >> number;
    e.numbers.push_back(negative ? -number : number);
    e.operators.push_back(op);
    digits.clear();
    negative = false;
  }
  if (!digits.empty() || negative || e.numbers.size() < 2 || e.operators.back() != '=') return std::nullopt;
  return e;
}

std::optional<double> Evaluate(Expression e) {
  std::vector<double>& n = e.numbers;
  for (size_t k = 1; k < n.size(); ++k) {
    char& op = e.operators[k - 1];
    if (op != '*' && op != '/') continue;
    if (op == '/' && n[k] == 0) return std::nullopt;
    n[k] = op == '*' ? n[k - 1] * n[k] : n[k - 1] / n[k];
    n[k - 1] = 0;
    op = ' ';
  }
  double value = n[0];
  char current = '+';
  for (size_t k = 1; k < n.size(); ++k) {
    if (e.operators[k - 1] != ' ') current = e.operators[k - 1];
    if (current == '=') return std::nullopt;
    value += current == '+' ? n[k] : -n[k];
  }
  return value;
}

std::string Print(double value) {
  char text[400];  // the longest double has 309 digits before the point
  const double whole = std::trunc(value);
  const bool integer = std::abs(value) >= kLarge || std::abs(value - whole) < kInteger;
  // Adding 0 turns -0 into 0.
  const auto end =
      std::to_chars(text, text + sizeof text, integer ? whole + 0.0 : value, std::chars_format::fixed, integer ? 0 : 6);
  std::string printed(text, end.ptr);
  if (!integer) printed.erase(printed.find_last_not_of('0') + 1);
  if (printed.back() == '.') printed.pop_back();
  return printed;
}

}  // namespace

uint8_t CorvistaCalc(const char* text, const char* separators, double* result) {
  if (text == nullptr || separators == nullptr || result == nullptr) return 0;
  const std::string_view line(text, strnlen(text, kLongestText));
  if (!EndsWithEquals(line)) return 0;
  const char decimal = separators[0], group = decimal == '\0' ? '\0' : separators[1];
  return recognizer::Guard(0, [&] {
    const std::optional<Expression> expression = Parse(line, decimal, group);
    const std::optional<double> value = expression ? Evaluate(*expression) : std::nullopt;
    if (value) *result = *value;
    return value.has_value();
  });
}

int32_t HWR_CalculateString(HWRRecognizer, const char*) { return 0; }

void recognizer::AppendValue(std::string& text) {
  double value;
  if (text.size() < 4 || !EndsWithEquals(text) || !CorvistaCalc(text.c_str(), ".,", &value)) return;
  text.erase(text.find_last_not_of(' ') + 1);
  text += Print(value);
}
