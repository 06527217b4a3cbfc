#include "ooxml/drawing/charts/frame/ChartTitles.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "layout/elements/Paragraph.h"
#include "ooxml/drawing/charts/look/ChartElements.h"
#include "ooxml/drawing/charts/series/SeriesData.h"
#include "ooxml/drawing/charts/series/SeriesLabels.h"
#include "ooxml/drawing/text/FlowTextBody.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace c = XML::c;
using Layout::ResolvedFormat;
using XML::Node;

Layout::Box& AddBox(Layout::Chart& into, Layout::ChartTitle& title) {
  for (const Layout::Element* child = into.First(); child; child = child->Next()) ++title.box;
  ++title.box;
  return into.Add<Layout::Box>();
}

void AddText(StringRef text, const FlowDmlRunProperties& format, const iDrawingHost& host, Layout::Box& into) {
  auto centred = std::make_shared<Layout::Style>();
  centred->Set<&Layout::ResolvedParagraph::justification>(Layout::Justification::center);
  auto& paragraph = into.Add<Layout::Paragraph>(std::move(centred));
  while (!text.empty()) {
    ScriptClass script;
    const StringRef part = NextScriptSegment(text, format, script);
    auto style = std::make_shared<Layout::Style>();
    style->SetFormat(MakeTextFormat(format, script, host.GetColors()));
    paragraph.Add<Layout::TextRun>(part.ToStdString(), std::move(style));
  }
}

}  // namespace

Layout::ChartTitle AddTitle(StringRef text, const FlowDmlRunProperties& format, const ChartLook& look,
                            Layout::Chart& into) {
  Layout::ChartTitle title;
  AddText(text, format, look.GetHost(), AddBox(into, title));
  return title;
}

Layout::ChartTitle ReadTitle(const Node& node, const FlowDmlRunProperties& text, StringRef usual, const ChartLook& look,
                             Layout::Chart& into) {
  Layout::ChartTitle title;
  const Node* rich = Descend(&node, c::el::tx, c::el::rich);
  FlowDmlRunProperties format = look.ReadText(&node, text);
  if (const Node* own = Descend(rich, a::el::p, a::el::pPr, a::el::defRPr))
    Overlay(format, ReadTextProperties(*own, &look.GetPart()));
  Layout::Box& box = AddBox(into, title);
  if (rich && ReadLetters(*rich)) {
    BuildTextBody(*rich, look.GetPart(), {.format = format, .alignment = XML::tok::ctr}, look.GetHost(), box);
    box.width = box.height = 0;
  } else {
    const std::string letters = ReadNameOf(node.Child(c::el::tx), look.GetHost());
    AddText(letters.empty() ? usual : StringRef(letters), format, look.GetHost(), box);
  }
  title.turn = ReadTurn(rich ? rich : node.Child(c::el::txPr));
  title.place = ReadPlace(&node);
  title.lies_above = IsOn(&node, c::el::overlay);
  return title;
}

}  // namespace qox::OOXML
