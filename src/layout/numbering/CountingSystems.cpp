#include "layout/numbering/CountingSystems.h"

#include <array>

namespace qox::Layout {
namespace {

// Systems that write each digit in front of a character for its place: 2024 is two thousand two ten four.
struct PlaceSystem {
  std::u16string_view digits;                    // 1 to 9
  std::u16string_view places;                    // ten, hundred, thousand
  enum { never, always, above_19 } one = never;  // whether a 1 is written in front of its place
  char16_t zero = 0;                             // for places that are skipped, once for neighbours
};

std::u16string WriteWithPlaces(uint32_t value, const PlaceSystem& system) {
  std::u16string text;
  bool skipped = false;
  uint32_t power = 1000;
  for (int place = 3; place >= 0; --place, power /= 10) {
    const uint32_t digit = value / power % 10;
    if (digit == 0) {
      skipped = !text.empty();
      continue;
    }
    if (skipped && system.zero) text += system.zero;
    skipped = false;
    const bool with_digit = digit > 1 || place == 0 || system.one == PlaceSystem::always ||
                            (system.one == PlaceSystem::above_19 && value > 19);
    if (with_digit) text += system.digits[digit - 1];
    if (place > 0) text += system.places[place - 1];
  }
  return text;
}

constexpr std::u16string_view kIdeographs = u"一二三四五六七八九";
constexpr std::u16string_view kIdeographPlaces = u"十百千";

// Words with blanks between them.
void AddWord(std::u16string& text, std::u16string_view word) {
  if (!text.empty() && !word.empty()) text += u' ';
  text += word;
}

using Words = std::array<std::u16string_view, 10>;

std::u16string ThaiBelow1000(uint32_t value, bool after_thousands) {
  constexpr Words digits = {u"", u"หนึ่ง", u"สอง", u"สาม", u"สี่", u"ห้า", u"หก", u"เจ็ด", u"แปด", u"เก้า"};
  std::u16string text;
  if (value >= 100) text.append(digits[value / 100]).append(u"ร้อย");
  if (const uint32_t tens = value / 10 % 10)
    text.append(tens == 1 ? u"" : tens == 2 ? u"ยี่" : digits[tens]).append(u"สิบ");
  const uint32_t unit = value % 10;
  return text.append(unit == 1 && (value > 1 || after_thousands) ? u"เอ็ด" : digits[unit]);
}

constexpr Words kVietnameseDigits = {u"",         u"m\u00f4\u0323t", u"hai",       u"ba",        u"b\u00f4\u0301n",
                                     u"n\u0103m", u"sa\u0301u",      u"ba\u0309y", u"ta\u0301m", u"chi\u0301n"};

std::u16string VietnameseBelow1000(uint32_t value) {
  const uint32_t hundreds = value / 100, tens = value / 10 % 10, unit = value % 10;
  std::u16string text(kVietnameseDigits[hundreds]);
  if (hundreds) text += u" tr\u0103m";
  if (tens == 0) {
    if (hundreds && unit) text += u" le\u0309";
    AddWord(text, kVietnameseDigits[unit]);
    return text;
  }
  if (tens > 1) AddWord(text, kVietnameseDigits[tens]);
  AddWord(text, tens > 1 ? u"m\u01b0\u01a1i" : u"m\u01b0\u01a1\u0300i");
  AddWord(text, unit == 5 ? u"l\u0103m" : unit == 1 && tens > 1 ? u"m\u00f4\u0301t" : kVietnameseDigits[unit]);
  return text;
}

std::u16string HindiBelow1000(uint32_t value) {
  static constexpr std::array<std::u16string_view, 100> words = {
      u"",      u"एक",      u"दो",     u"तीन",    u"चार",    u"पाँच",    u"छः",      u"सात",     u"आठ",      u"नौ",
      u"दस",    u"ग्यारह",   u"बारह",   u"तेरह",    u"चौदह",   u"पंद्रह",   u"सोलह",    u"सत्रह",    u"अठ्ठारह",  u"उन्नीस",
      u"बीस",   u"इक्कीस",   u"बाईस",   u"तेईस",    u"चौबीस",  u"पच्चीस",  u"छब्बीस",   u"सत्ताईस",  u"अठ्ठाईस",  u"उन्तीस",
      u"तीस",   u"इक्तीस",   u"बत्तीस",  u"तैंतीस",   u"चौंतीस",  u"पैंतीस",   u"छतीस",    u"सैंतीस",    u"अड़तीस",   u"उन्तालीस",
      u"चालीस", u"इक्तालीस", u"बयालीस", u"तैतालीस", u"चवालीस", u"पैंतालीस", u"छियालीस", u"सत्तालीस", u"अड़तालीस", u"उन्चास",
      u"पचास",  u"इकावन",   u"बावन",   u"तिरपन",  u"चौवन",   u"पचपन",   u"छप्पन",    u"सत्तावन",  u"अठ्ठावन",  u"उनसठ",
      u"साठ",   u"इकसठ",    u"बासठ",   u"तिरसठ",  u"चौंसठ",   u"पैंसठ",    u"छियासठ",  u"सड़सठ",    u"अड़सठ",    u"उनहत्तर",
      u"सत्तर",  u"एकहत्तर",  u"बहत्तर",  u"तिहत्तर", u"चौहत्तर", u"पछत्तर",  u"छिहत्तर",  u"सतहत्तर",  u"अठहत्तर",  u"उन्नासी",
      u"अस्सी",  u"इक्यासी",  u"बयासी",  u"तिरासी", u"चौरासी", u"पचासी",  u"छियासी",  u"सत्तासी",  u"अठ्ठासी",  u"नवासी",
      u"नब्बे",   u"इक्यानवे",  u"बानवे",   u"तिरानवे", u"चौरानवे", u"पछानवे",  u"छ्यानवे",   u"सत्तानवे",  u"अठ्ठानवे",  u"निन्यानवे"};
  std::u16string text(words[value / 100]);
  if (value >= 100) text += u" सौ";
  AddWord(text, words[value % 100]);
  return text;
}

}  // namespace

std::u16string FormatDigits(uint32_t value) {
  const std::string digits = std::to_string(value);
  return {digits.begin(), digits.end()};
}

std::u16string FormatChineseCounting(uint32_t value) {
  if (value == 0 || value > 9999) return FormatDigits(value);
  if (value < 100) return WriteWithPlaces(value, {kIdeographs, kIdeographPlaces});
  std::u16string text = FormatDigits(value);
  for (char16_t& digit : text) digit = digit == u'0' ? u'〇' : kIdeographs[digit - u'1'];
  return text;
}

std::u16string FormatChineseCountingThousand(uint32_t value, bool full_zero) {
  if (value == 0 || value > 9999) return FormatDigits(value);
  return WriteWithPlaces(value, {kIdeographs, kIdeographPlaces, PlaceSystem::above_19, full_zero ? u'零' : u'〇'});
}

std::u16string FormatIdeographLegalTraditional(uint32_t value) {
  if (value > 9999) return FormatDigits(value);
  return WriteWithPlaces(value, {u"壹貳參肆伍陸柒捌玖", u"拾佰仟", PlaceSystem::always, u'零'});
}

std::u16string FormatJapaneseCounting(uint32_t value) {
  if (value > 9999) return FormatDigits(value);
  return WriteWithPlaces(value, {kIdeographs, kIdeographPlaces});
}

std::u16string FormatJapaneseLegal(uint32_t value) {
  if (value > 9999) return FormatDigits(value);
  return WriteWithPlaces(value, {u"壱弐参四伍六七八九", u"拾百阡", PlaceSystem::always});
}

std::u16string FormatKoreanCounting(uint32_t value) {
  if (value > 9999) return FormatDigits(value);
  return WriteWithPlaces(value, {u"일이삼사오육칠팔구", u"십백천"});
}

std::u16string FormatKoreanLegal(uint32_t value) {
  constexpr Words units = {u"", u"하나", u"둘", u"셋", u"넷", u"다섯", u"여섯", u"일곱", u"여덟", u"아홉"};
  constexpr Words tens = {u"", u"열", u"스물", u"서른", u"마흔", u"쉰", u"예순", u"일흔", u"여든", u"아흔"};
  if (value > 99) return FormatKoreanCounting(value);
  return std::u16string(tens[value / 10]).append(units[value % 10]);
}

std::u16string FormatThaiCounting(uint32_t value) {
  if (value > 9999) return FormatDigits(value);
  if (value < 1000) return ThaiBelow1000(value, false);
  return ThaiBelow1000(value / 1000, false) + u"พัน" + ThaiBelow1000(value % 1000, true);
}

std::u16string FormatVietnameseCounting(uint32_t value) {
  const uint32_t thousands = value / 1000;
  std::u16string text;
  if (thousands) text = thousands > 9 ? FormatDigits(thousands) : VietnameseBelow1000(thousands);
  if (thousands) text += u" nga\u0300n";
  AddWord(text, VietnameseBelow1000(value % 1000));
  return text;
}

std::u16string FormatHindiCounting(uint32_t value) {
  const uint32_t thousands = value / 1000;
  std::u16string text;
  if (thousands) text = thousands > 999 ? FormatDigits(thousands) : HindiBelow1000(thousands);
  if (thousands) text += u" हजार";
  AddWord(text, HindiBelow1000(value % 1000));
  return text;
}

}  // namespace qox::Layout
