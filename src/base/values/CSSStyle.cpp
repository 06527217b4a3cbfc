#include "base/values/CSSStyle.h"

#include <algorithm>
#include <vector>

#include "base/core/Ascii.h"
#include "base/values/WebColor.h"

namespace qox {
namespace {

constexpr char kBlanks[] = " \t\n\r";

bool IsFontSize(StringRef piece) {
  double size = 0;
  return piece.EndsWith("pt") && StringRef(piece).ConsumeDouble(&size) && size > 0;
}

// The words of a font value. A quoted family is one word, and what follows the last quote is one, too.
std::vector<StringRef> SplitFont(StringRef value) {
  std::vector<StringRef> pieces = value.Split('\'');
  if (pieces.size() == 1) return value.Split(' ');
  if (!value.EndsWith("'")) {
    const StringRef last = pieces.back().TrimEnd(" ");
    pieces.back() = last.SubView(static_cast<int32_t>(last.View().rfind(' ') + 1));
  }
  return pieces;
}

}  // namespace

CSSColor ParseCSSColor(StringRef text) {
  std::string wanted = text.ToStdString();
  // A blank after the "#" comes from numbers that were printed without leading zeros.
  if (wanted.starts_with("# ")) std::ranges::replace(wanted, ' ', '0');
  const bool is_known = text.StartsWith("#") ? text.size() == 7 : text.StartsWith("rgb") && !text.StartsWith("rgba");
  const auto argb = is_known ? ReadWebColor(wanted) : std::nullopt;
  if (!argb) return {};
  CSSColor color;
  color.valid = true;
  color.argb = *argb;
  color.components.Set((*argb >> 16 & 0xFF) / 255.0, (*argb >> 8 & 0xFF) / 255.0, (*argb & 0xFF) / 255.0, 0);
  return color;
}

CSSStyle::CSSStyle(StringRef text) {
  for (StringRef declaration : text.Split(';')) {
    const uint32_t colon = declaration.FindChar(':');
    if (colon == StringRef::kNotFound) continue;
    Set(declaration.SubView(0, colon).TrimStart(kBlanks),
        declaration.SubView(static_cast<int32_t>(colon + 1)).Trim(kBlanks));
  }
}

void CSSStyle::Set(StringRef name, StringRef value) {
  if (name.empty()) return;
  if (name == "font") return SetFont(value);
  if (name == "font-family" && value.StartsWith("'") && value.EndsWith("'"))
    value = value.size() < 3 ? StringRef() : value.SubView(1, value.size() - 2);
  declarations[name.ToStdString()] = value.ToStdString();
}

void CSSStyle::SetFont(StringRef value) {
  bool has_size = false;
  StringRef family;
  for (StringRef piece : SplitFont(value)) {
    if (piece.empty()) continue;
    if (!has_size && IsFontSize(piece)) {
      has_size = true;
      Set("font-size", piece);
      continue;
    }
    if (const uint32_t comma = piece.FindChar(',', 1); comma != StringRef::kNotFound) piece = piece.SubView(0, comma);
    if (piece.Find("italic") != StringRef::kNotFound) {
      Set("font-style", "italic");
    } else if (piece.Find("bold") != StringRef::kNotFound) {
      Set("font-weight", "bold");
    } else if (piece.Find("normal") != StringRef::kNotFound) {
      continue;
    } else if (!IsUpper(family.Front())) {
      family = piece;
    } else if (IsUpper(piece.Front())) {
      family = StringRef(family.data(), piece.end() - family.data());  // with the text between them
    }
  }
  if (!family.empty()) Set("font-family", family);
}

CSSColor CSSStyle::GetColor() const {
  const auto color = declarations.find("color");
  return color == declarations.end() ? CSSColor{} : ParseCSSColor(color->second);
}

std::string CSSStyle::ToString() const {
  const auto size = declarations.find("font-size");
  const bool shorthand = size != declarations.end() && declarations.contains("font-family");
  std::string text;
  for (const auto& [name, value] : declarations) {
    if (shorthand && name == "font-family") {
      const char* quote = value.find(' ') == std::string::npos ? "" : "'";
      text += "font:" + (quote + value) + quote + " " + size->second + ";";
    } else if (!shorthand || name != "font-size") {
      text += name + ":" + value + ";";
    }
  }
  return text;
}

}  // namespace qox
