#include "editor/commands/replace/ReplaceText.h"

#include <algorithm>
#include <cmath>
#include <deque>

#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/replace/TextReplacer.h"

namespace qox::PDF::Editor {
namespace {

template <class Value>
struct Choice {
  const char* name;
  Value value;
};

constexpr Choice<std::optional<Alignment>> kAlignments[] = {
    {"Left", Alignment::left},   {"Center", Alignment::centre}, {"Centre", Alignment::centre},
    {"Right", Alignment::right}, {"Full", Alignment::full},     {"None", std::nullopt}};
constexpr Choice<ReflowMode> kModes[] = {
    {"Text", ReflowMode::text}, {"Line", ReflowMode::line}, {"Para", ReflowMode::paragraph}};

// A text that is none of the choices changes nothing.
template <class Value, size_t count>
void Choose(pugi::xml_node node, const Choice<Value> (&choices)[count], Value& value) {
  for (const Choice<Value>& choice : choices)
    if (StringRef(node.child_value()).EqualsIgnoreCase(choice.name)) value = choice.value;
}

double GetSmallestSize(pugi::xml_node fitting) {
  const pugi::xml_node size = fitting.child("Shrink").child("FontSize");
  if (!IsYes(size)) return 1;
  constexpr double kUsual = 0.7, kSmallest = 0.1;
  const double smallest = size.attribute("Min").as_double(kUsual);
  return smallest >= kSmallest && smallest <= 1 ? smallest : kUsual;
}

// What the command says holds for each replacement, unless that says something else.
void ReadSettings(pugi::xml_node node, ReplaceRequest& request) {
  const auto read = [&](const char* name, auto use) {
    if (const pugi::xml_node child = node.child(name)) use(IsYes(child));
  };
  read("WholeWords", [&](bool is_on) { request.whole_words = is_on; });
  read("MatchCase", [&](bool is_on) { request.match_case = is_on; });
  const auto set_mode = [&](MatchMode mode, bool is_on) {
    if (is_on)
      request.mode = mode;
    else if (request.mode == mode)
      request.mode = MatchMode::plain;
  };
  read("UseWildcards", [&](bool is_on) { set_mode(MatchMode::wildcards, is_on); });
  read("UseRegExp", [&](bool is_on) { set_mode(MatchMode::expression, is_on); });
  Choose(node.child("Alignment"), kAlignments, request.reflow.alignment);
  Choose(node.child("Reflow"), kModes, request.reflow.mode);
  if (const pugi::xml_node fitting = node.child("Fitting")) request.reflow.smallest = GetSmallestSize(fitting);
}

pugi::xml_node GetPart(pugi::xml_node replace, const char* name) {
  const pugi::xml_node part = replace.child(name);
  if (!part) FailEdit(EditCode::syntax, "\"%s\" missing from Replace Text Command", name);
  return part;
}

void ReadWeight(pugi::xml_node node, std::optional<bool>& is_bold, std::optional<bool>& is_italic) {
  if (!node) return;
  const StringRef weight = node.child_value();
  is_bold = weight.EqualsIgnoreCase("bold") || weight.EqualsIgnoreCase("bolditalic");
  is_italic = weight.EqualsIgnoreCase("italic") || weight.EqualsIgnoreCase("bolditalic");
}

// One value is gray, three are RGB, four CMYK, each up to 255. None: nothing is painted.
std::optional<Paint> ReadPaint(pugi::xml_node node) {
  if (!node) return {};
  if (node.attribute("None")) return Paint{};
  std::vector<double> values;
  for (const char* const name : {"col1", "col2", "col3", "col4"})
    if (const pugi::xml_attribute value = node.attribute(name))
      values.push_back(std::clamp(value.as_double() / 255, 0., 1.));
  if (values.size() == 4)
    return Paint{ColorSpace::CreateDeviceCMYK(), ColorPt(values[0], values[1], values[2], values[3])};
  if (values.size() == 3) return Paint{ColorSpace::CreateDeviceRGB(), ColorPt(values[0], values[1], values[2])};
  return Paint{ColorSpace::CreateDeviceGray(), ColorPt(values.empty() ? 0 : values[0])};
}

std::optional<TextCriteria::Ink> ReadInk(pugi::xml_node node) {
  const std::optional<Paint> paint = ReadPaint(node);
  if (!paint) return {};
  if (!paint->space) return TextCriteria::Ink{};
  ColorPt rgb;
  paint->space.Convert2RGB(paint->color, rgb);
  const auto get = [&rgb](int i) { return static_cast<int>(std::lround(rgb[i] * 255)); };
  return TextCriteria::Ink{{{get(0), get(1), get(2)}}};
}

TextCriteria ReadCriteria(pugi::xml_node from) {
  TextCriteria criteria{.font = GetText(from.child("FontName")), .family = GetText(from.child("FontFamily"))};
  ReadWeight(from.child("FontWeight"), criteria.is_bold, criteria.is_italic);
  if (const pugi::xml_node size = from.child("FontSize")) criteria.size = GetNumber(size);
  criteria.fill = ReadInk(from.child("FillColour"));
  criteria.stroke = ReadInk(from.child("StrokeColour"));
  return criteria;
}

NewLook ReadLook(pugi::xml_node to) {
  const char* const name = to.child("FontFamily") ? "FontFamily" : "FontName";
  NewLook look{.font = {.name = GetText(to.child(name))}};
  ReadWeight(to.child("FontWeight"), look.font.is_bold, look.font.is_italic);
  if (const pugi::xml_node size = to.child("FontSize")) look.size = GetNumber(size);
  look.fill = ReadPaint(to.child("FillColour"));
  look.stroke = ReadPaint(to.child("StrokeColour"));
  return look;
}

ReplaceRequest ReadRequest(pugi::xml_node command, pugi::xml_node replace) {
  ReplaceRequest request;
  const pugi::xml_node from = GetPart(replace, "From"), to = GetPart(replace, "To");
  request.from = UString(GetText(from.child("Text")));
  request.to = UString(GetText(to.child("Text")));
  request.keeps_text = !to.child("Text");
  request.criteria = ReadCriteria(from);
  request.look = ReadLook(to);
  ReadSettings(command, request);
  ReadSettings(replace, request);
  if (request.mode == MatchMode::expression) request.match_case = request.whole_words = false;
  return request;
}

void ReplaceText(CommandRun& run) {
  const PageSteps pages = GetPageSteps(run);
  EditSession& session = run.document.GetSession();
  const auto warn = [&run](EditCode code, const std::string& text) { run.Warn(code, text); };
  std::deque<TextReplacer> replacers;
  for (const pugi::xml_node replace : run.command.children("Replace"))
    replacers.emplace_back(session, ReadRequest(run.command, replace), warn);
  for (uint32_t page = pages.first; page <= pages.last; page += pages.step) {
    std::shared_ptr<const Text::PageText> shown;
    for (TextReplacer& replacer : replacers) replacer.ReplaceOnPage(page, shown);
  }
  auto replacer = replacers.begin();
  for (const pugi::xml_node replace : run.command.children("Replace")) {
    if (run.command.child("ReplaceProperties") || replace.child("ReplaceProperties")) replacer->ReplaceInProperties();
    ++replacer;
  }
}

constexpr Command kCommands[] = {{"Replace Text", ReplaceText}};

}  // namespace

CommandTable GetTextCommands() { return kCommands; }

}  // namespace qox::PDF::Editor
