// Functions of numbers: rounding, remainders, payments
#include <algorithm>
#include <cmath>

#include "ooxml/formula/Functions.h"

namespace qox::Calc {

namespace {

// Rounding, remainders and loan arithmetic on plain doubles. Where a quotient or a scaled number
// is about to be rounded, it goes through RoundToDigits first, so that the tiny errors of binary
// fractions don't tip it to the wrong side. The templates take the rounding function or the wanted
// parity as a parameter, so that related worksheet functions share one body and differ in their
// table row alone.
double AwayFromZero(double x) { return x < 0 ? std::floor(x) : std::ceil(x); }

// Numbers are rounded as people see them: 1.005 with two decimals is 1.01.
template <double (*kRound)(double)>
Value RoundDecimals(Call& call) {
  // 1.005 times 100 is stored just below 100.5; RoundToDigits mends that, and round gives 101, so
  // 1.01. With -2 decimals 1234 becomes 12.34, 12 and 1200.
  const double number = call.Number(0);
  const int32_t decimals = call.Integer(1, 0);
  constexpr int32_t kMost = 308;  // powers of ten that a number can be
  // These two limits come before std::abs and std::pow, which they keep from overflowing.
  if (decimals > kMost) return number;
  if (decimals < -kMost) return 0.0;
  const double scale = std::pow(10.0, std::abs(decimals));
  const double scaled = decimals < 0 ? number / scale : number * scale;
  // The scaled number is too large for a double, so the number is left as it is.
  if (!std::isfinite(scaled)) return number;
  const double rounded = kRound(RoundToDigits(scaled));
  return decimals < 0 ? rounded * scale : rounded / scale;
}

// CEILING and FLOOR: a multiple of the second number, which only CEILING lets be 0
template <double (*kRound)(double), bool kTakesZero>
Value RoundToMultiple(Call& call) {
  const double number = call.Number(0), multiple = call.Number(1);
  // FLOOR of 5 and 0 is a division by zero, but 0 and 0 still give 0.
  if (number != 0 && multiple == 0 && !kTakesZero) return Error::div0;
  if (number == 0 || multiple == 0) return 0.0;
  if (number > 0 && multiple < 0) return Error::num;
  // CEILING goes up, not away from zero: -5 and 2 give -2.5, -2 and -4. If both are negative the
  // quotient is positive, so -5 and -2 give 3 times -2, or -6.
  return kRound(RoundToDigits(number / multiple)) * multiple;
}

Value RoundToNearest(Call& call) {
  const double number = call.Number(0), multiple = call.Number(1);
  if (number == 0 || multiple == 0) return 0.0;
  if ((number < 0) != (multiple < 0)) return Error::num;
  // Halves go away from zero: 7.5 and 3 give 2.5, then 3, then 9.
  return std::round(RoundToDigits(number / multiple)) * multiple;
}

Value GetRemainder(Call& call) {
  const double number = call.Number(0), divisor = call.Number(1);
  if (divisor == 0) return Error::div0;
  const double rest = std::fmod(number, divisor);
  // The rest takes the sign of the divisor, while fmod keeps that of the number: -7 and 3 give -1,
  // then 2.
  return rest != 0 && (rest < 0) != (divisor < 0) ? rest + divisor : rest;
}

// The next whole number away from zero that leaves this rest
template <int kRest>
Value RoundToParity(Call& call) {
  const double number = call.Number(0), size = std::ceil(std::fabs(number));
  // EVEN of 3 goes on to 4, and ODD of 0 gives 1. The sign was taken off before and comes back
  // after.
  const double result = std::fmod(size, 2) == kRest ? size : size + 1;
  return number < 0 ? -result : result;
}

Value GetPayment(Call& call) {
  const double rate = call.Number(0), periods = call.Number(1), value = call.Number(2);
  if (periods == 0) return Error::num;
  // Without interest the formula below would divide by zero.
  if (rate == 0) return -value / periods;
  return -value * rate / (1 - std::pow(1 + rate, -periods));
}

Value CountPeriods(Call& call) {
  const double rate = call.Number(0), payment = call.Number(1), value = call.Number(2), rest = call.Number(3, 0);
  if (rate == 0) {
    if (payment == 0) return Error::num;
    return -(value + rest) / payment;
  }
  // A payment at the start of a period earns interest for one period more.
  const double due = call.Number(4, 0) != 0 ? payment * (1 + rate) : payment;
  // Solved for the number of periods. At rate 0.1, -110 pays off 100: -110 / (-110 + 10) is 1.1,
  // whose logarithm over that of 1.1 is 1. log1p stays exact for small rates.
  return std::log((due - rest * rate) / (due + value * rate)) / std::log1p(rate);
}

constexpr Function kFunctions[] = {
    {"ABS", 1, 1, [](Call& call) -> Value { return std::fabs(call.Number(0)); }},
    {"CEILING", 2, 2, RoundToMultiple<std::ceil, true>},
    {"EVEN", 1, 1, RoundToParity<0>},
    {"FLOOR", 2, 2, RoundToMultiple<std::floor, false>},
    {"INT", 1, 1, [](Call& call) -> Value { return std::floor(RoundToDigits(call.Number(0))); }},
    {"MOD", 2, 2, GetRemainder},
    {"MROUND", 2, 2, RoundToNearest},
    {"NPER", 3, 5, CountPeriods},
    {"ODD", 1, 1, RoundToParity<1>},
    {"PMT", 3, 3, GetPayment},
    {"ROUND", 2, 2, RoundDecimals<std::round>},
    {"ROUNDDOWN", 2, 2, RoundDecimals<std::trunc>},
    {"ROUNDUP", 2, 2, RoundDecimals<AwayFromZero>},
    {"SIGN", 1, 1,
     [](Call& call) -> Value {
       const double number = call.Number(0);
       return double((number > 0) - (number < 0));
     }},
    {"TRUNC", 1, 2, RoundDecimals<std::trunc>}};

}  // namespace

std::span<const Function> GetMathFunctions() { return kFunctions; }

}  // namespace qox::Calc
