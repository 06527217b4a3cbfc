#include "ooxml/word/document/WordField.h"

namespace qox::OOXML {

namespace {

// Characters that no XML file holds stand around the number of the inner field.
constexpr char kBegin = '\x01', kEnd = '\x02';

constexpr size_t kLongestInstruction = 1 << 16;  // that takes more

// The text is a word of the instruction around the field, or a part of the result there.
void Tell(OpenField& outer, OpenField field) {
  const bool is_kept = field.content.keeps_result;
  if (outer.shows_result) {
    outer.result += is_kept || field.content.page ? field.result : field.content.text;
    return;
  }
  if (outer.instruction.size() > kLongestInstruction) return;
  std::string word = is_kept ? std::move(field.result) : std::move(field.content.text);
  if (field.content.page) {
    word = MakeInnerField(outer.inner.size());
    outer.inner.push_back(*std::move(field.content.page));
  }
  bool is_in_quotes = false;
  SplitInstruction(StringRef(outer.instruction).SubView(static_cast<int32_t>(outer.words_end)), &is_in_quotes);
  for (size_t i = 0; (i = word.find_first_of("\\\"", i)) != std::string::npos; i += 2) word.insert(i, "\\");
  outer.instruction += is_in_quotes ? word : " \"" + word + "\" ";
  if (!is_in_quotes) outer.words_end = outer.instruction.size();
}

}  // namespace

std::optional<OpenField> CloseField(std::vector<OpenField>& fields) {
  OpenField field = std::move(fields.back());
  fields.pop_back();
  if (field.content.page) field.content.page->otherwise = field.result;
  if (!field.is_hidden_around && !field.content.keeps_result) return field;
  if (!fields.empty()) Tell(fields.back(), std::move(field));
  return std::nullopt;
}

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
