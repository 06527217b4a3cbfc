#include "editor/commands/replace/ReplaceText.h"

#include <algorithm>
#include <cmath>
#include <deque>

#include "base/core/StringConcat.h"
#include "base/sys/PathOps.h"
#include "base/sys/Settings.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/commands/TextArguments.h"
#include "editor/commands/replace/TextReplacer.h"
#include "editor/formats/EditLog.h"
#include "editor/formats/TexHyphens.h"

namespace qox::PDF::Editor {
namespace {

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
  ReadKeyword(node.child("Alignment"), kAlignmentNames, request.reflow.alignment);
  ReadKeyword(node.child("Reflow"), kReflowModes, request.reflow.mode);
  if (const pugi::xml_node fitting = node.child("Fitting")) request.reflow.fitting = ReadFitting(fitting);
}

pugi::xml_node GetPart(pugi::xml_node replace, const char* name) {
  const pugi::xml_node part = replace.child(name);
  if (!part) FailEdit(EditCode::syntax, "\"%s\" missing from Replace Text Command", name);
  return part;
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
  const EditSettings& settings = run.document.GetMemory().settings;
  const std::unique_ptr<const Layout::Hyphenator> hyphens = ReadHyphens(settings);
  std::deque<TextReplacer> replacers;
  for (const pugi::xml_node replace : run.command.children("Replace")) {
    replacers.emplace_back(session, ReadRequest(run.command, replace), warn);
    if (hyphens) replacers.back().UseHyphens(hyphens.get());
  }
  session.text_rules.is_one_paragraph = IsYes(run.command.child("MakeSinglePara"));
  std::set<uint32_t> changed;
  for (uint32_t page = pages.first; page <= pages.last; page += pages.step) {
    TextReplacer::PageTexts texts;
    for (TextReplacer& replacer : replacers) {
      const auto [replaced, skipped] = replacer.ReplaceOnPage(page, texts);
      if (replaced > 0) changed.insert(page);
      if (replaced + skipped > 0)
        AddToLog(settings, StringPrintf("Replaced %zu occurences, skipped %zu", replaced, skipped));
    }
  }
  if (!replacers.empty())
    for (const uint32_t page : replacers.front().FlowBetweenPages(std::move(changed)))
      run.Warn(EditCode::out_of_range, StringPrintf("Overset: text on page %u doesn't fit", page));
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
