/*
 * Takes a story that belongs to no existing text out of a caller's XML and places it on a page in
 * a new frame. TakeNewStory decides whether the first story is new, reads its frame and removes it
 * from the file text; PlaceNewStory then places that frame and answers with its numbers.
 */
#include "editor/commands/translate/NewStory.h"

#include <algorithm>

#include "editor/commands/Answers.h"
#include "editor/commands/Arguments.h"
#include "editor/commands/CurrentDocument.h"
#include "editor/formats/PrintXML.h"
#include "editor/translate/ParagraphId.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kStory[] = "STORY";

// Without a place for it, paragraphs that have numbers are those of the document.
bool IsNew(pugi::xml_node story, bool has_place) {
  if (!story || story.attribute("galley_ids") || story.attribute("galley_oids")) return false;
  const pugi::xml_node paragraph = story.child("p");
  // Without a place only the first paragraph is looked at, and a story that has none isn't new.
  return has_place || (paragraph && !paragraph.attribute("id"));
}

NewFrame ReadFrame(CommandRun& run, pugi::xml_node story) {
  NewFrame frame{.fill = {ColorSpace::CreateDeviceGray(), ColorPt(0)}};
  // Without a Rect the box keeps its default, and the check below reports it. That check fails
  // only when both width and height are zero.
  if (const pugi::xml_node box = run.command.child("Rect")) frame.box = GetRect(run, box, false);
  frame.box.Normalize();
  if (frame.box.x1 == frame.box.x2 && frame.box.y1 == frame.box.y2)
    FailEdit(EditCode::missing_arguments, "BBox not defined for Insert New Text Box Command");
  const pugi::xml_node font = run.command.child("FontName"), size = run.command.child("Size");
  frame.font.name = font ? GetText(font) : "Roboto";
  if (frame.font.name.empty())
    FailEdit(EditCode::missing_arguments, "Default font not defined for Insert New Text Box Command");
  // Only a font that the command names is checked, not the usual one.
  if (font && !IsFontThere(run, frame.font.name))
    FailEdit(EditCode::missing_key, "Unable to load font for Insert Text Box");
  constexpr double kUsualSize = 12, kLargest = 10000;
  frame.size = size ? GetNumber(size) : kUsualSize;
  // Written as a negation so that NaN fails too. 10000 still passes; 0 doesn't.
  if (!(frame.size > 0 && frame.size <= kLargest)) FailEdit(EditCode::invalid_argument, "'%g' in tag Size", frame.size);
  frame.text = ReadTypedText(story);
  return frame;
}

}  // namespace

std::optional<NewFrame> TakeNewStory(CommandRun& run, std::string& file) {
  // A plain search spares parsing files that can't hold a story.
  if (file.find(kStory) == file.npos) return {};
  pugi::xml_document xml;
  // Without parse_ws_pcdata the space in "<b>a</b> <i>b</i>" would be lost.
  constexpr unsigned kParsing = pugi::parse_cdata | pugi::parse_escapes | pugi::parse_eol | pugi::parse_ws_pcdata;
  if (!xml.load_buffer(file.data(), file.size(), kParsing)) return {};  // who reads the rest tells why
  pugi::xml_node root = xml.document_element();
  const pugi::xml_node story = root.child(kStory);
  if (!IsNew(story, run.command.child("Rect"))) return {};
  // Has to come before the removal, which makes the story node invalid. If it fails, the file text
  // is still unchanged.
  NewFrame frame = ReadFrame(run, story);
  root.remove_child(story);
  file = root.child(kStory) ? PrintXML(root, pugi::format_raw) : "";
  return frame;
}

uint32_t PlaceNewStory(CommandRun& run, uint32_t page, const NewFrame& frame) {
  const bool has_all = PlaceFrame(run, page, frame);
  EditSession& session = run.document.GetSession();
  // Relies on PlaceFrame having put the new frame last.
  Frame& placed = session.FindStory(page)->frames.back();
  if (placed.id == 0) placed.id = session.Styles().AddFrameId();
  pugi::xml_node answer = run.answer.append_child("NewParas");
  SetAttribute(answer, "id", std::to_string(placed.id));
  constexpr uint32_t kMost = 256;  // that callers expect
  // With begin at 3 and end at 300, paragraphs 3 to 258 are told. The others are placed all the
  // same.
  for (uint32_t i = placed.begin; i < std::min(placed.end, placed.begin + kMost); ++i)
    AddChild(answer, "NewPara", std::to_string(GetParagraphId(page, i)));
  if (!has_all) run.Warn(EditCode::read_failed, "Some characters not available in the font " + frame.font.name);
  return placed.id;
}

}  // namespace qox::PDF::Editor
