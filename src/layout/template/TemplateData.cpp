/*
 * Computes the values of template expressions from JSON data. Evaluate calls itself for the
 * operands and passes names on to the Find methods, which read the root object and the open loops.
 * Whoever runs a loop keeps the public loops up to date, innermost last, as lookups depend on
 * their order and index. The tag is passed along only for error messages.
 */
#include "layout/template/TemplateData.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "base/format/DataFormatter.h"

namespace qox::Layout {

TemplateData::TemplateData(StringRef json) {
  uint32_t offset = 0;
  const char* error = "";
  m_values = JSONValue::ParseJSON(json, &offset, &error);
  // An offset above 0 means an error and is counted from 1: offset 5 marks the range from 4 to 5.
  if (offset > 0) FailTemplate(std::string("JSON parse error: ") + error, {json.View(), offset - 1, offset});
  if (m_values.GetType() != JSONValue::eDict) FailTemplate("Cannot parse template replacement dictionary.");
}

bool IsTrue(const JSONValue& value) {
  switch (value.GetType()) {
    case JSONValue::eUndefined:
    case JSONValue::eNull:
      return false;
    case JSONValue::eBool:
      return value.GetBool();
    case JSONValue::eInt:
    case JSONValue::eDouble:
      // NaN differs from 0 too, so it has to be ruled out by itself.
      return value.GetDouble() != 0 && !std::isnan(value.GetDouble());
    case JSONValue::eString:
      return !value.GetStringRef().empty();
    default:
      return true;
  }
}

JSONValue TemplateData::Evaluate(const TemplateExpression& expression, const TemplateTag& tag) const {
  const std::vector<TemplateExpression>& operands = expression.operands;
  switch (expression.type) {
    case TemplateExpression::Type::key:
      return FindKey(expression.name);
    case TemplateExpression::Type::global_key:
      // Skips the loops, so it reaches a root key even where an item has one of the same name.
      return m_values.Get(StringRef(expression.name));
    case TemplateExpression::Type::property:
      return FindProperty(expression, tag);
    case TemplateExpression::Type::item_member:
      return FindItemMember(expression, tag);
    case TemplateExpression::Type::text:
      return JSONValue(StringRef(expression.name));
    case TemplateExpression::Type::negation:
      return !IsTrue(Evaluate(operands[0], tag));
    case TemplateExpression::Type::is_empty: {
      const JSONValue array = Evaluate(operands[0], tag);
      // A missing array is an error here, and doesn't count as empty.
      if (array.GetType() != JSONValue::eArray)
        FailTemplate("Non-array argument to empty() function in evaluation of the tag '" + tag.text + "'.");
      return array.ArraySize() == 0;
    }
    case TemplateExpression::Type::equality: {
      const JSONValue a = Evaluate(operands[0], tag), b = Evaluate(operands[1], tag);
      // Nothing is converted: the text "1" and the number 1 are different.
      if (a.GetType() != b.GetType()) return false;
      if (a.GetType() == JSONValue::eString) return a.GetStringRef() == b.GetStringRef();
      return a.GetType() == JSONValue::eBool && a.GetBool() == b.GetBool();
    }
    case TemplateExpression::Type::date:
      return FormatDate(expression, tag);
  }
  return {};
}

JSONValue TemplateData::FindKey(StringRef name) const {
  // The innermost loop is asked first, and an undefined key passes the search on to the next one
  // outside, at last to the root object. A key that is there with the value null ends the search
  // and so hides outer ones. Each open loop must be at an object, or the search fails when it gets
  // there.
  for (const Loop& loop : loops | std::views::reverse) {
    const JSONValue& item = loop.items.GetAt(loop.index);
    if (item.GetType() != JSONValue::eDict)
      FailTemplate("The loop array argument for '" + loop.tag->text + "' with index [" + std::to_string(loop.index) +
                   "] is not a JSON object.");
    JSONValue value = item.Get(name);
    if (value.GetType() != JSONValue::eUndefined) return value;
  }
  return m_values.Get(name);
}

JSONValue TemplateData::FindProperty(const TemplateExpression& expression, const TemplateTag& tag) const {
  const JSONValue object = Evaluate(expression.operands[0], tag);
  // A missing object gives a missing property instead of an error, so a longer path through it is
  // missing as a whole. Null isn't let through: it fails below like other values that aren't
  // objects.
  if (object.GetType() == JSONValue::eUndefined) return {};
  if (object.GetType() != JSONValue::eDict)
    FailTemplate("'" + GetKeyPath(expression.operands[0]) + "' did not evaluate to an object used in the tag '" +
                 tag.text + "'");
  return object.Get(StringRef(expression.name));
}

// The loop over that very array is meant, not one over an array with the same content.
JSONValue TemplateData::FindItemMember(const TemplateExpression& expression, const TemplateTag& tag) const {
  const std::string path = GetKeyPath(expression.operands[0]);
  const JSONValue array = Evaluate(expression.operands[0], tag);
  if (array.GetType() != JSONValue::eArray)
    FailTemplate("'" + path + "' did not evaluate to an array used in the tag '" + tag.text + "'.");
  // Searched from the innermost loop, so where nested loops run over the same array, the inner
  // one's index counts. Unlike in FindKey, the member is then looked up in this item alone, and a
  // missing one isn't sought further out.
  const auto loop = std::ranges::find_if(loops.rbegin(), loops.rend(),
                                         [&](const Loop& open) { return open.items.GetArray() == array.GetArray(); });
  if (loop == loops.rend())
    FailTemplate("The array given by '" + path + "' is not in the loop context in the tag '" + tag.text + "'.");
  const JSONValue& item = array.GetAt(loop->index);
  if (item.GetType() != JSONValue::eDict)
    FailTemplate("The loop array item given by '" + path + "' with index [" + std::to_string(loop->index) +
                 "] is not a JSON object.");
  return item.Get(StringRef(expression.name));
}

JSONValue TemplateData::FormatDate(const TemplateExpression& expression, const TemplateTag& tag) const {
  // The format is checked before the date is evaluated, so where both are wrong, the error tells
  // of the format.
  const JSONValue format = Evaluate(expression.operands[1], tag);
  if (format.GetType() != JSONValue::eString)
    FailTemplate("Date format is not string in evaluation of the tag '" + tag.text + "'.");
  const JSONValue date = Evaluate(expression.operands[0], tag);
  if (date.GetType() != JSONValue::eString)
    FailTemplate("Date is not string in evaluation of the tag '" + tag.text + "'.");
  const auto parsed = Common::DataFormatter::ParseDateTime(date.GetStringRef());
  if (!parsed) FailTemplate("Could not parse the date '" + date.GetString() + "' used in the tag '" + tag.text + "'.");
  Common::DataFormatter formatter;
  // The date goes through its serial number, which the formatter writes by the template's own
  // format. The result is a text, so it can be compared with other texts, and IsTrue holds for it
  // unless it is empty.
  return JSONValue(
      StringRef(formatter.Format(parsed->serial, Common::DataFormatter::kDateTime, format.GetStringRef()).text));
}

}  // namespace qox::Layout
