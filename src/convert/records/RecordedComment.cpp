/*
 * Turns one JSON object into a comment and stores it under its id. Each value is read by a helper
 * that gives an empty text for what is missing or wrong, so one bad value doesn't cost the whole
 * comment.
 */
#include "convert/records/RecordedComment.h"

#include "base/core/Exception.h"
#include "base/format/DataFormatter.h"
#include "base/values/JSONValue.h"
#include "forms/fdf/xfdf/XMLNode.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::PDF {
namespace {

// Days since the end of 1899 with their part, as a text
std::string ReadDate(const JSONValue& value) {
  double days = 0;
  // The negation also refuses NaN. Without a usable number the date stays empty.
  if (!value.GetStringRef().ParseDouble(&days) || !(days > 0 && days < 1e6)) return {};
  return Common::DataFormatter().Format(days, Common::DataFormatter::kDateTime, "yyyymmddhhmmss").text;
}

// Numbers, lists and missing values give an empty text.
std::string ReadText(const JSONValue& value) {
  return value.GetType() == JSONValue::eString ? value.GetString() : std::string();
}

// Nothing for damaged XML: there is the plain text, too.
std::string ReadMarkup(const JSONValue& value) {
  const std::string text = ReadText(value);
  Filters::ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(text.data()), text.size());
  Filters::FilterReader reader(source);
  try {
    // Parsed only to see whether it is whole: the text is returned as it came. An empty text is no
    // XML, so it isn't tried.
    if (!text.empty()) FDF::ParseXML(reader);
    return text;
  } catch (const Common::Exception&) {
    return {};
  }
}

}  // namespace

void ReadRecordedComment(StringRef json, std::map<int32_t, Layout::Comment>& into) {
  uint32_t offset = 0;
  const char* error = "";
  const JSONValue values = JSONValue::ParseJSON(json, &offset, &error);
  if (values.GetType() != JSONValue::eDict) return;
  Layout::Comment comment{.author = ReadText(values.Get("author")),
                          .date = ReadDate(values.Get("date")),
                          .text = ReadText(values.Get("plain_text")),
                          .rich_text = ReadMarkup(values.Get("rich_text"))};
  const JSONValue resolved = values.Get("resolved"), parent = values.Get("parent"), reactions = values.Get("reactions");
  comment.is_resolved = resolved.GetType() == JSONValue::eBool && resolved.GetBool();
  // Set only if a parent is named, so a comment without one isn't taken for an answer to number 0.
  if (parent.GetType() != JSONValue::eUndefined) comment.answers = parent.GetInt();
  for (uint32_t i = 0; i < reactions.ArraySize(); ++i)
    comment.reactions.push_back({ReadText(reactions.GetAt(i).Get("author")), ReadDate(reactions.GetAt(i).Get("date"))});
  // A later comment with the same id replaces the earlier one.
  into.insert_or_assign(values.Get("id").GetInt(), std::move(comment));
}

}  // namespace qox::PDF
