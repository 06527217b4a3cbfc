/*
 * Reads and changes the entries of a text box annotation. Its look is stored twice, as operators
 * in /DA and as CSS declarations in /DS, and the setters for font name and size write both so that
 * they agree. The getters prefer the style and fall back on the operators, then on fixed defaults;
 * for the size, the drawn appearance can settle a disagreement. Callout points are kept together
 * with the intent and the rectangle, which is why resizing has to carry them along.
 */
#include "annots/text/FreeText.h"

#include "annots/PointArray.h"
#include "annots/shapes/LineEndings.h"
#include "annots/text/StyleLength.h"
#include "base/core/Exception.h"
#include "base/core/StringConcat.h"
#include "base/text/EnumNames.h"
#include "base/values/CSSStyle.h"
#include "io/streams/NumberText.h"
#include "pdf/annot/ColorArray.h"
#include "pdf/colour/CssText.h"
#include "pdf/content/DAParser.h"
#include "pdf/content/ElementReader.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr char kDefaultOperators[] = " 1 0 0 RG 0 0 1 rg /Helv 12 Tf ";
constexpr char kLineColor[] = "LineColor", kTextColor[] = "TextColor", kEnding[] = "LE";
constexpr const char* kIntents[] = {"FreeText", "FreeTextCallout", "FreeTextTypeWriter", "Unknown"};

// Zero stands for a size that is missing or can't be read.
double FindSize(const CSSStyle& style) {
  const auto size = style.declarations.find("font-size");
  return size == style.declarations.end() ? 0 : ReadLength(size->second).value_or(0);
}

FreeText::Color FindColor(const Obj& annot, const char* key, const TextAppearance& otherwise) {
  const Obj* const color = SDF::FindArray(&annot, key);
  // An array that yields no components counts as missing, and the colour of the operators is used.
  if (CountComponents(color)) return {ReadComponents(color), CountComponents(color)};
  return {otherwise.color, otherwise.components};
}

}  // namespace

FreeText FreeText::Create(SDF::Document& doc, const Rect& rect) {
  FreeText text(Annot::Create(doc, e_free_text, rect).GetSDFObj());
  text.SetDefaultAppearance(kDefaultOperators);
  return text;
}

std::string FreeText::GetOperators() const {
  const Obj* const operators = Dict().FindObj(N::DA);
  // An entry that is no string is treated like a missing one.
  return operators && operators->IsString() ? SDF::BytesOf(*operators).ToStdString() : kDefaultOperators;
}

TextAppearance FreeText::ReadAppearance() const {
  return ReadDefaultAppearance(Dict().FindObj(N::DA), SDF::FindDict(m_dict, N::DR));
}

UString FreeText::GetDefaultAppearance() const {
  const SDF::Str operators{StringRef(GetOperators())};
  return operators.GetAsPDFText();
}

void FreeText::SetDefaultAppearance(StringRef operators) {
  // This has to come first, as ReadAppearance takes the operators from the dictionary. The style
  // then gets their font and size, while its other declarations stay.
  Dict().PutString(N::DA, operators);
  const TextAppearance appearance = ReadAppearance();
  CSSStyle style(SDF::FindText(m_dict, N::DS).ConvertToUtf8());
  if (!appearance.font.empty()) style.Set("font-family", appearance.font);
  if (appearance.size > 0) style.Set("font-size", Filters::GetNumberText(appearance.size) + "pt");
  if (const std::string text = style.ToString(); !text.empty()) m_dict->PutString(N::DS, text);
}

std::string FreeText::GetDefaultStyle() const {
  const UString style = SDF::FindText(&Dict(), N::DS);
  if (!style.Empty()) return style.ConvertToUtf8();
  // Without a style, one is put together from the operators. A missing font becomes Helvetica, and
  // a size of 0 becomes 12.
  const TextAppearance appearance = ReadAppearance();
  const Color color = GetTextColor();
  return "font: " + (appearance.font.empty() ? "Helvetica" : appearance.font) + " " +
         Filters::GetNumberText(appearance.size > 0 ? appearance.size : 12) +
         "pt; color: " + ColorToCSSString(color.components, GetSpaceOfComponents(color.count), true);
}

void FreeText::SetStyleEntry(StringRef name, StringRef value) {
  // Starting from the default style means that the first entry set on an annotation without /DS
  // also writes out its font and colour, not just this one declaration.
  CSSStyle style{StringRef(GetDefaultStyle())};
  style.Set(name, value);
  Dict().PutString(N::DS, style.ToString());
}

int32_t FreeText::GetQuaddingFormat() const {
  const Obj* const alignment = Dict().FindObj(N::Q);
  return alignment ? static_cast<int32_t>(alignment->GetNumber()) : 0;
}
void FreeText::SetQuaddingFormat(int32_t alignment) { Dict().PutNumber(N::Q, alignment); }

std::optional<FreeText::Callout> FreeText::GetCalloutLinePoints() const {
  const std::vector<Point> points = ReadPoints(Dict().FindObj(N::CL));
  // A single point makes no line. With two, the second also stands for the third; points after the
  // third are not returned.
  if (points.size() < 2) return std::nullopt;
  return Callout{points[0], points[1], points.size() > 2 ? points[2] : points[1]};
}

void FreeText::SetCalloutLinePoints(const std::vector<Point>& points) {
  Obj& numbers = *Dict().PutArray(N::CL);
  for (uint32_t i = 0; i < points.size(); ++i) PutPoint(numbers, i, points[i]);
  // Having callout points makes the annotation a callout, whatever its intent was, and the
  // rectangle is then extended for each point in turn.
  SetIntentName(e_callout);
  for (const Point point : points) IncludeInRect(*this, {point.x, point.y, point.x, point.y});
}

FreeText::IntentName FreeText::GetIntentName() const {
  const Obj* const intent = Dict().FindObj(N::IT);
  if (!intent) return e_plain;
  // The index becomes the enum value, so kIntents must keep the order of IntentName. No intent at
  // all means plain, while an unlisted name means unknown.
  for (uint32_t i = 0; i < e_unknown_intent; ++i)
    if (StringRef(intent->GetName()) == kIntents[i]) return IntentName(i);
  return e_unknown_intent;
}
void FreeText::SetIntentName(IntentName intent) {
  // Values beyond the list are written as "Unknown" instead of reading past its end.
  Dict().PutName(N::IT, kIntents[std::min<uint32_t>(intent, e_unknown_intent)]);
}

LineEnding FreeText::GetEndingStyle() const { return ReadLineEnding(SDF::FindName(m_dict, kEnding)); }
void FreeText::SetEndingStyle(StringRef name) {
  if (IsValid()) m_dict->PutName(kEnding, name);
}

FreeText::Color FreeText::GetLineColor() const { return FindColor(Dict(), kLineColor, ReadAppearance()); }

// The operators for text have the colour, too: viewers differ in where they look for that of the line.
void FreeText::SetLineColor(const ColorPt& color, int components) {
  ColorPt rgb;
  GetSpaceOfComponents(components).Convert2RGB(color, rgb);
  const std::string operators = GetOperators();
  std::vector<std::string> words;
  for (const StringRef word : StringRef(operators).Split(' ')) words.push_back(word.ToStdString());
  // Three numbers stand before each of these operators, so the search starts at the fourth word.
  // With the default operators and green, the numbers before both RG and rg become those of green.
  for (size_t i = 3; i < words.size(); ++i) {
    if (words[i] != "rg" && words[i] != "RG") continue;
    for (int part = 0; part < 3; ++part) words[i - 3 + static_cast<size_t>(part)] = Filters::GetNumberText(rgb[part]);
  }
  std::string changed;
  // The first word is told by its address, not its content, so equal or empty words further on
  // still get their blank.
  for (const std::string& word : words) changed += (&word == words.data() ? "" : " ") + word;
  Obj& dict = Dict();
  WriteComponents(dict, kLineColor, color, components);
  dict.PutString(N::DA, changed);
}

FreeText::Color FreeText::GetTextColor() const {
  const Obj& dict = Dict();
  const CSSColor styled = CSSStyle(SDF::FindText(&dict, N::DS).ConvertToUtf8()).GetColor();
  // The order is /TextColor, then the style, then the operators.
  if (!CountComponents(dict.FindObj(kTextColor)) && styled.valid) return {styled.components, 3};
  return FindColor(dict, kTextColor, ReadAppearance());
}

void FreeText::SetTextColor(const ColorPt& color, int components) {
  Obj& dict = Dict();
  // Checked before anything is written, so a wrong count leaves the annotation as it was.
  QOX_REQUIRE_AS("col_comp == 3", components == 1 || components == 3 || components == 4,
                 "FreeText::SetTextColor accpets colors in RGB, CMYK or Grey spaces only");
  ColorPt rgb;
  GetSpaceOfComponents(components).Convert2RGB(color, rgb);
  // Cuts off fractions: 0.5 * 255 = 127.5 gives 127, written as 7F.
  const auto part = [&](int index) { return static_cast<int>(std::clamp(rgb[index], 0., 1.) * 255); };
  // GetTextColor looks at this entry before the style, so leaving it would hide the new colour.
  dict.Erase(kTextColor);
  SetStyleEntry("color", StringPrintf("#%02X%02X%02X", part(0), part(1), part(2)));
}

std::string FreeText::GetFontName() const {
  const TextAppearance appearance = ReadAppearance();
  const CSSStyle style(SDF::FindText(&Dict(), N::DS).ConvertToUtf8());
  const auto family = style.declarations.find("font-family");
  if (family != style.declarations.end()) return family->second;
  return appearance.font.empty() ? "Helvetica" : appearance.font;
}
void FreeText::SetFontName(StringRef name) {
  const std::string operators = DAParser().UpdateDAStringFont(GetOperators(), name.ToStdString(), std::nullopt);
  Dict().PutString(N::DA, operators);
  SetStyleEntry("font-family", name);
}

// Gives the size of the first text in the appearance, or 0 if there is no appearance, no text in
// it, or reading fails before any is found.
double FreeText::GetShownFontSize() const {
  Obj* const appearance = GetAppearance();
  if (!appearance || !appearance->IsStream()) return 0;
  try {
    ElementReader reader;
    reader.Begin(*appearance, nullptr);
    while (const Element* const element = reader.Next())
      if (element->GetType() == Element::e_text) return element->GetGState().GetFontSize();
  } catch (const Common::Exception&) {  // a damaged appearance tells nothing
  }
  return 0;
}

// Where style and operators differ, the appearance tells which of them counted last.
double FreeText::GetFontSize() const {
  const double styled = FindSize(CSSStyle(SDF::FindText(&Dict(), N::DS).ConvertToUtf8())), set = ReadAppearance().size;
  // With 12 in the style and 18 in the operators, an appearance drawn at 18 gives 18. One drawn at
  // 12, or none at all, gives 12. Differences below 0.1 count as agreement.
  if (styled > 0 && set > 0 && std::abs(styled - set) >= 0.1 && std::abs(GetShownFontSize() - set) < 0.1) return set;
  return styled > 0 ? styled : set > 0 ? set : 12;
}
void FreeText::SetFontSize(double size) {
  const std::string operators = DAParser().UpdateDAStringFont(GetOperators(), std::nullopt, size);
  Dict().PutString(N::DA, operators);
  SetStyleEntry("font-size", Filters::GetNumberText(size) + "pt");
}

void ResizeFreeText(Annot annot, const Rect& rect) {
  FreeText text(annot.GetSDFObj());
  // The old rectangle and callout must be read before ResizeMarkup changes the annotation, since
  // the points are moved relative to both rectangles.
  const Rect old = text.GetRect();
  const auto callout = text.GetCalloutLinePoints();
  ResizeMarkup(text, rect);
  if (!callout) return;
  // Reads the array itself, not the callout above, which fills up a missing third point: two
  // points thus stay two.
  std::vector<Point> points = ReadPoints(text.GetSDFObj()->FindObj(N::CL));
  for (Point& point : points) point = MovePoint(point, old, rect);
  text.SetCalloutLinePoints(points);
}

}  // namespace qox::PDF
