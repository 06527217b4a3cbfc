/*
 * Ends fields and passes their texts on to the fields around them. CloseField takes the innermost
 * field off the stack and either returns it, to be shown, or lets Tell add its text to the next
 * one. In an instruction, Tell leaves only a numbered mark, which FillInnerFields later replaces
 * from the list `inner`; so a number must stay the index of its entry.
 */
#include "ooxml/word/document/WordField.h"

namespace qox::OOXML {

namespace {

constexpr size_t kLongestInstruction = 1 << 16;  // that takes more

// The text is a word of the instruction around the field, or a part of the result there.
void Tell(OpenField& outer, OpenField field) {
  const bool is_kept = field.content.keeps_result || field.content.page;
  std::string text = is_kept ? std::move(field.result) : std::move(field.content.text);
  if (outer.shows_result) {
    outer.result += text;
  } else if (outer.instruction.size() + text.size() <= kLongestInstruction) {
    // The number is the size before the entry is added, so the mark has to be written first: the
    // first inner field gets 0. A text that is too long leaves neither mark nor entry.
    outer.instruction += kInnerField + std::to_string(outer.inner.size()) + kInnerFieldEnd;
    outer.inner.push_back({std::move(text), std::move(field.content.page)});
  }
}

}  // namespace

std::optional<OpenField> CloseField(std::vector<OpenField>& fields) {
  // The stack must not be empty.
  OpenField field = std::move(fields.back());
  fields.pop_back();
  // Done before Tell can move the result away.
  if (field.content.page) field.content.page->otherwise = field.result;
  // There is no result to keep, so the text takes its place.
  if (field.result.empty() && !field.content.text.empty()) field.content.keeps_result = false;
  if (field.content.is_shown_by && field.content.is_shown_by(field.result)) field.content.text = field.result;
  if (!field.is_hidden_around && !field.content.keeps_result) return field;
  if (!fields.empty()) Tell(fields.back(), std::move(field));
  return std::nullopt;
}

std::string MakeLink(StringRef address, StringRef anchor) {
  std::string link = address.ToStdString();
  if (!anchor.empty()) link += "#" + anchor.ToStdString();
  // MakeLink("", "here") gives "@here", while "a.htm" with "x" gives "a.htm#x".
  if (link.starts_with('#')) link[0] = '@';
  return link;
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

std::string FillInnerFields(StringRef text, const std::vector<InnerField>& fields, const Layout::Field::Show* show,
                            bool as_numbers) {
  std::string filled = text.TakeUntilChar(kInnerField).ToStdString();
  // At the start of each round, `text` begins with a mark. With "5" as the text of field 0, "= ",
  // its mark and " + 1" become "= 5 + 1". A number that can't be read or has no entry leaves
  // nothing in its place.
  while (!text.empty()) {
    text.TakeFront(1);
    uint32_t index = 0;
    if (text.TakeUntilChar(kInnerFieldEnd).ParseUInt32(&index) && index < fields.size()) {
      const InnerField& field = fields[index];
      filled += show && field.page ? (*show)(MakeField(*field.page, nullptr, as_numbers)) : field.text;
    }
    text.TakeFront(1);
    filled += text.TakeUntilChar(kInnerField).View();
  }
  return filled;
}

}  // namespace qox::OOXML
