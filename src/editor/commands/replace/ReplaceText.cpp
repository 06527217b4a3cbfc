#include "editor/commands/replace/ReplaceText.h"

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
  for (const char* const look : {"FontName", "FontFamily", "FontWeight", "FillColour", "StrokeColour", "FontSize"})
    if (part.child(look)) FailEdit(EditCode::not_available, "Text can't be chosen or changed by its <%s>", look);
  return part;
}

ReplaceRequest ReadRequest(pugi::xml_node command, pugi::xml_node replace) {
  ReplaceRequest request;
  request.from = UString(GetText(GetPart(replace, "From").child("Text")));
  request.to = UString(GetText(GetPart(replace, "To").child("Text")));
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
