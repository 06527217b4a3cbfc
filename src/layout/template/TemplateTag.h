// The tags of templates: {{customer.name}}, {{loop items}} ... {{endloop}}, {{if paid}} ... {{else}} ... {{endif}}.
//
//   expression = text in quotes | key | "::" key | expression "." key | expression "::" key | "(" expression ")"
//              | function "(" expression [ "," expression ] ")"
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "layout/template/TemplateErrors.h"

namespace qox::Layout {

struct TemplateExpression {
  enum class Type : uint8_t {
    key,          // as the items of the loops around have it, or else the data
    global_key,   // only as the data have it
    property,     // "." of an object
    item_member,  // "::" of the item that the loop over an array is at
    text,
    negation,  // not(x)
    is_empty,  // empty(array)
    equality,  // equal(x, y)
    date       // format_date(date, format)
  };

  Type type;
  std::string name;  // of the key or the member; or the text
  std::vector<TemplateExpression> operands{};
};

// "a.b" and "a::b" are the same.
bool IsSame(const TemplateExpression& a, const TemplateExpression& b);
// As the template writes the first key that it reads. Empty when it reads none.
std::string GetKeyPath(const TemplateExpression& expression);

struct TemplateTag {
  enum class Type : uint8_t { value, loop, end_loop, condition, otherwise, end_condition };

  Type type = Type::value;
  std::string text;
  std::optional<TemplateExpression> expression{};
};

// Reads what stands between the delimiters. The span is where that is, for errors.
TemplateTag ParseTemplateTag(std::string_view text, const TextSpan& place);

}  // namespace qox::Layout
