/*
 * Reads and changes the font, size and colour of a widget's text, which are kept as operators in
 * one /DA string. The setters start from the string that the field supplies, or from the default
 * one, change one part and write the whole string into the widget's own dictionary. A new font
 * must also be in the widget's resources, since the string refers to it by name.
 */
#include "forms/widgets/WidgetText.h"

#include "annots/text/AppearanceText.h"
#include "annots/text/DefaultAppearance.h"
#include "base/core/Exception.h"
#include "io/streams/NumberText.h"
#include "pdf/content/DAParser.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kHelvetica[] = "Helv";

Obj& DictOf(const Widget& widget) {
  QOX_REQUIRE(widget.IsValid(), "Operation on invalid object");
  return *widget.GetSDFObj();
}

std::string GetOperators(const Widget& widget) {
  const Obj* const text = widget.GetField().GetDefaultAppearance();
  return text ? SDF::BytesOf(*text).ToStdString() : kDefaultTextAppearance;
}

Obj* GetResources(const Widget& widget) {
  Obj* node = widget.GetSDFObj();
  return acroforms::FindInheritableAttribute(node, N::DR);
}

// "Helv" for Helvetica, "HeBo" for Helvetica-Bold, "HeBO" for Helvetica-BoldOblique
std::string MakeShortName(const Font& font) {
  const std::vector<StringRef> parts = font.GetName().Split('-');
  if (parts.size() < 2) return std::string(font.GetName().View().substr(0, 4));
  std::string name;
  // Both combined styles need a case of their own: cut to two letters they would become "Bo", the
  // same as plain Bold.
  for (const StringRef part : parts)
    name += part == "BoldItalic" ? "BI" : part == "BoldOblique" ? "BO" : part.View().substr(0, 2);
  return name;
}

// What the font is called there; it is added when it is missing.
std::string FindOrAddFont(Obj& fonts, const Font& font) {
  for (const auto [key, value] : fonts.Entries())
    if (value->IsEqual(font.GetSDFObj())) return key->c_str();
  const std::string wanted = MakeShortName(font);
  std::string name = wanted;
  // When another font already has the name "Helv", "Helv1" is tried next, then "Helv2", until one
  // is free.
  for (int number = 1; fonts.FindObj(SDF::Key(name)); ++number) name = wanted + std::to_string(number);
  fonts.PutCopy(SDF::Key(name), *font.GetSDFObj());
  return name;
}

// Takes the operator that sets the colour of text off, with its numbers.
std::string RemoveColor(std::string_view operators) {
  constexpr std::string_view kBlanks = " \t\r\n\f", kNumbers = "0123456789.+- \t\r\n\f";
  for (size_t at = 0; (at = operators.find_first_not_of(kBlanks, at)) != operators.npos;) {
    const size_t end = std::min(operators.find_first_of(kBlanks, at), operators.size());
    const std::string_view word = operators.substr(at, end - at);
    // Whole words are compared, so the font name "/g" is no match. In "/F1 12 Tf 0 0 1 rg" the
    // search stops at "rg"; the last character before it that can't belong to a number is the "f"
    // of "Tf". The cut runs from behind it to the end of "rg" and leaves "/F1 12 Tf".
    if (word == "g" || word == "rg" || word == "k" || word == "sc" || word == "scn") {
      const size_t last = operators.substr(0, at).find_last_not_of(kNumbers);
      size_t begin = last == operators.npos ? 0 : last + 1;
      if (begin) begin = std::min(operators.find_first_of(kBlanks, begin), at);  // "F1" ends in a digit
      return std::string(operators.substr(0, begin)) + std::string(operators.substr(end));
    }
    at = end;
  }
  return std::string(operators);
}

}  // namespace

double GetFontSize(const Widget& widget) {
  return ReadDefaultAppearance(widget.GetField().GetDefaultAppearance(), GetResources(widget)).size;
}

void SetFontSize(Widget widget, double size) {
  // DictOf is evaluated before the arguments, so an invalid widget fails before its field is asked
  // for anything.
  DictOf(widget).PutString(N::DA, DAParser().UpdateDAStringFont(GetOperators(widget), std::nullopt, size));
}

// Tries the font that /DA names, then the form's own "Helv", and at last a font made for that name
// without any resources.
Font GetFont(const Widget& widget) {
  Obj* const form_resources = SDF::FindDict(widget.GetField().GetForm(), N::DR);
  if (const Obj* const text = widget.GetField().GetDefaultAppearance()) {
    DAParser parser;
    ElementBuilderImpl element;
    parser.Parse(element, *text, {GetResources(widget), form_resources});
    if (const Font& font = element.State().GetFont()) return font;
  }
  if (Obj* const usual = SDF::FindDict(SDF::FindDict(form_resources, N::Font), kHelvetica)) return Font(usual);
  ContentResources nothing;
  nothing.doc = widget.GetSDFObj()->GetDoc();
  return Font(nothing.GetFont(kHelvetica, false));
}

void SetFont(Widget widget, const Font& font) {
  Obj& own = DictOf(widget);
  Obj& fonts = SDF::GetOrCreateDict(SDF::GetOrCreateDict(own, N::DR), N::Font);
  const std::string name = FindOrAddFont(fonts, font);
  // The size is read from the old string and written again, so that the font changes and the size
  // stays.
  own.PutString(N::DA, DAParser().UpdateDAStringFont(GetOperators(widget), name, GetFontSize(widget)));
}

WidgetTextColor GetTextColor(const Widget& widget) {
  const Obj* const text = widget.GetField().GetDefaultAppearance();
  if (!text) return {};
  const TextAppearance appearance = ReadDefaultAppearance(text, GetResources(widget));
  return {appearance.color, appearance.components};
}

void SetTextColor(Widget widget, const ColorPt& color, int components) {
  // The number of components picks the operator: gray, RGB or CMYK. Any other number fails before
  // something is written.
  const char* const op = components == 1 ? "g" : components == 3 ? "rg" : components == 4 ? "k" : nullptr;
  QOX_REQUIRE(op, "A text colour has one, three or four components");
  std::string operators = RemoveColor(GetOperators(widget));
  while (operators.ends_with(' ')) operators.pop_back();
  // Numbers come before their operator. With three components 1, 0, 0 the default string "/Helv 0
  // Tf 0 g " is first cut to "/Helv 0 Tf" and then becomes "/Helv 0 Tf 1 0 0 rg".
  for (int i = 0; i < components; ++i) operators += ' ' + Filters::GetNumberText(color[i]);
  DictOf(widget).PutString(N::DA, operators + ' ' + op);
}

void AddDefaultFormFont(SDF::Document& doc) {
  Obj& root = *doc.GetRoot();
  Obj* form = SDF::FindDict(&root, N::AcroForm);
  if (!form) form = root.Put(N::AcroForm, doc.CreateIndirectDict()).Value();
  Obj& fonts = SDF::GetOrCreateDict(SDF::GetOrCreateDict(*form, N::DR), N::Font);
  // A font that the form already has under this name stays, whatever it is.
  if (!fonts.FindObj(kHelvetica)) fonts.PutCopy(kHelvetica, *FindTextFont(doc, kHelvetica, {}).GetSDFObj());
}

}  // namespace qox::PDF
