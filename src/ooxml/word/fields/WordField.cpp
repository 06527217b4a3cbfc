/*
 * Turns a page field's description into a layout field, and lets a text carry the numbers of inner
 * fields until their results are filled in.
 */
#include "ooxml/word/fields/WordField.h"

namespace qox::OOXML {

namespace {

// Characters that no XML file holds stand around the number of the inner field.
constexpr char kBegin = '\x01', kEnd = '\x02';

}  // namespace

Layout::Field MakeField(const PageField& page, std::shared_ptr<Layout::Style> style, bool as_number) {
  Layout::Field field(page.shows, std::move(style));
  field.format = as_number ? Layout::NumberFormat::decimal : page.format;
  field.anchor = page.anchor;
  field.otherwise = page.otherwise;
  field.takes_last = page.takes_last;
  field.compute = page.compute;
  return field;
}

std::string MakeInnerField(size_t index) { return kBegin + std::to_string(index) + kEnd; }

std::string FillInnerFields(StringRef text, const std::function<std::string(size_t)>& get) {
  // With 3 as the inner field between "a" and "b", and "x" from `get`, the result is "axb". A
  // number that can't be read adds nothing.
  std::string filled = text.TakeUntilChar(kBegin).ToStdString();
  while (!text.empty()) {
    text.TakeFront(1);
    uint32_t index = 0;
    if (text.TakeUntilChar(kEnd).ParseUInt32(&index)) filled += get(index);
    text.TakeFront(1);
    filled += text.TakeUntilChar(kBegin).View();
  }
  return filled;
}

}  // namespace qox::OOXML
