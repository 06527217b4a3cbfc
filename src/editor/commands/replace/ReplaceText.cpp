#include "editor/commands/replace/ReplaceText.h"

#include <algorithm>
#include <cmath>
#include <deque>

#include "base/sys/PathOps.h"
#include "base/sys/Settings.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/replace/TextReplacer.h"
#include "editor/formats/TexHyphens.h"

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

// An element that switches something on, and says how far it may go. Other values than these are left out.
void ReadRange(pugi::xml_node node, double least, double most, double& smaller, double& larger, bool shrinks,
               bool stretches) {
  if (!IsYes(node)) return;
  const auto get = [&node](const char* name, double usual) {
    const double value = node.attribute(name).as_double(usual);
    return value > 0 && std::isfinite(value) ? value : usual;
  };
  constexpr double kSmallest = 0.1, kLargest = 10;
  if (shrinks) smaller = std::clamp(get("Min", least), kSmallest, 1.);
  if (stretches) larger = std::clamp(get("Max", most), 1., kLargest);
}

Fitting ReadFitting(pugi::xml_node node) {
  Fitting fitting{.closest = kUsualClosest};
  constexpr double kLeastSize = 0.7, kMostSize = 5, kLeastLeading = 0.8, kMostLeading = 1.5;
  for (const bool shrinks : {true, false}) {
    const pugi::xml_node part = node.child(shrinks ? "Shrink" : "Stretch");
    ReadRange(part.child("FontSize"), kLeastSize, kMostSize, fitting.smallest, fitting.largest, shrinks, !shrinks);
    ReadRange(part.child("Leading"), kLeastLeading, kMostLeading, fitting.least_leading, fitting.most_leading, shrinks,
              !shrinks);
  }
  if (const pugi::xml_node space = node.child("CharSpace")) {
    constexpr double kThousand = 1000, kClosest = -0.2;
    fitting.closest = IsYes(space) ? std::clamp(space.attribute("Min").as_double(-35) / kThousand, kClosest, 0.) : 0;
  }
  constexpr Choice<char> kPlaces[] = {{"Top", 'T'}, {"t", 'T'}, {"Center", 'M'}, {"Centre", 'M'},
                                      {"m", 'M'},   {"c", 'M'}, {"Bottom", 'B'}, {"b", 'B'}};
  Choose(node.child("VAlignment"), kPlaces, fitting.place);
  if (const pugi::xml_node mode = node.child("Mode")) {
    const StringRef text = mode.child_value();
    if (!text.EqualsIgnoreCase("Old") && !text.EqualsIgnoreCase("Gentle") && !text.EqualsIgnoreCase("Strong"))
      FailEdit(EditCode::syntax, "Fitting mode - expected Old/Gentle/Strong - not '%s'", mode.child_value());
  }
  return fitting;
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
  if (const pugi::xml_node fitting = node.child("Fitting")) request.reflow.fitting = ReadFitting(fitting);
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

// The patterns of the settings lie where all resources are looked for. Null: there are none.
std::unique_ptr<const Layout::Hyphenator> ReadHyphens(const EditSettings& settings) {
  const std::string& name = settings.Get("Hyphenation Dict");
  if (name.empty()) return nullptr;
  for (const std::string& folder : Lumosa::GetResourceSearchPaths())
    if (const std::string path = folder + '/' + name; PathOps::Exists(path))
      return std::make_unique<const Layout::Hyphenator>(ReadTexHyphens(path));
  return nullptr;
}

void ReplaceText(CommandRun& run) {
  const PageSteps pages = GetPageSteps(run);
  EditSession& session = run.document.GetSession();
  const auto warn = [&run](EditCode code, const std::string& text) { run.Warn(code, text); };
  const std::unique_ptr<const Layout::Hyphenator> hyphens = ReadHyphens(run.document.GetMemory().settings);
  std::deque<TextReplacer> replacers;
  for (const pugi::xml_node replace : run.command.children("Replace")) {
    replacers.emplace_back(session, ReadRequest(run.command, replace), warn);
    if (hyphens) replacers.back().UseHyphens(hyphens.get());
  }
  session.text_rules.is_one_paragraph = IsYes(run.command.child("MakeSinglePara"));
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
