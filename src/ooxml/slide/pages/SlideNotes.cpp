/*
 * Collects the text of a slide's notes page, walking its shapes, their paragraphs and runs in
 * order. Placeholders with a role other than content are left out along with their members.
 */
#include "ooxml/slide/pages/SlideNotes.h"

#include "io/schema/office/a.h"
#include "io/schema/office/p.h"
#include "ooxml/drawing/objects/DrawingObject.h"
#include "ooxml/slide/deck/Placeholder.h"

namespace qox::Slides {

namespace {

namespace a = XML::a;
namespace p = XML::p;
using XML::Node;

// Each paragraph ends with a line break, and a:br adds one within it: "a", a:br, "b" gives
// "a\nb\n". Whatever has an a:t counts as a run, so fields give their stored text too.
void AddText(const Node& body, std::string& into) {
  for (XML::Walk paragraphs(body); const Node* paragraph = paragraphs.Next();) {
    if (paragraph->GetName() != a::el::p) continue;
    for (XML::Walk runs(*paragraph); const Node* run = runs.Next();) {
      if (run->GetName() == a::el::br) into += '\n';
      if (const Node* text = run->Child(a::el::t)) into += text->Text().ToStdString();
    }
    into += '\n';
  }
}

void AddText(const OOXML::DrawingObject& object, std::string& into) {
  // Each such page has a number, a date and the like.
  if (object.placeholder && ReadPlaceholder(*object.placeholder).role != PlaceholderRole::content) return;
  if (object.text_body) AddText(*object.text_body, into);
  for (const OOXML::DrawingObject& member : object.members) AddText(member, into);
}

}  // namespace

std::string ReadNotes(const opc::Part& slide) {
  opc::Part* part = slide.Related("/notesSlide");
  if (!part) return {};
  const Node* tree = Descend(&part->Content().Root(), p::el::notes, p::el::cSld, p::el::spTree);
  std::string text;
  if (const auto shapes = tree ? OOXML::ReadDrawingObject(*tree, *part) : std::nullopt) AddText(*shapes, text);
  // The shapes refer to nodes of this part; by now their text has been copied.
  part->Release();
  // Empty paragraphs leave nothing but line breaks. Trimmed, they give an empty text, and the
  // slide gets no comment.
  return StringRef(text).Trim(" \t\n\v\f\r").ToStdString();
}

}  // namespace qox::Slides
