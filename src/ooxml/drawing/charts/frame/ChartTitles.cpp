/*
 * Makes the titles of charts and axes: each becomes a new box in the chart, and the ChartTitle
 * that is returned refers to it by number. The text is either a rich body, built with its own
 * paragraphs, or plain letters put into one centred paragraph. Both readers try the texts a file
 * may hold in turn and end with the usual one, so a title that is read gets a box in any case.
 */
#include "ooxml/drawing/charts/frame/ChartTitles.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/cx.h"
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
  // Must run before the new box is added, or that would be counted twice. With three children
  // already there the number goes up by four: three for them and one for the box.
  for (const Layout::Element* child = into.First(); child; child = child->Next()) ++title.box;
  ++title.box;
  return into.Add<Layout::Box>();
}

void AddText(StringRef text, const FlowDmlRunProperties& format, const iDrawingHost& host, Layout::Box& into) {
  auto centred = std::make_shared<Layout::Style>();
  centred->Set<&Layout::ResolvedParagraph::justification>(Layout::Justification::center);
  auto& paragraph = into.Add<Layout::Paragraph>(std::move(centred));
  // Each script segment gets a run of its own, as its format depends on the script. The loop
  // relies on NextScriptSegment to take the segment off the front of `text`. An empty text leaves
  // a paragraph without runs.
  while (!text.empty()) {
    ScriptClass script;
    const StringRef part = NextScriptSegment(text, format, script);
    auto style = std::make_shared<Layout::Style>();
    style->SetFormat(MakeTextFormat(format, script, host.GetColors()));
    paragraph.Add<Layout::TextRun>(part.ToStdString(), std::move(style));
  }
}

Layout::ChartTitle AddTitle(const Node& body, const FlowDmlRunProperties& format, const ChartLook& look,
                            Layout::Chart& into) {
  Layout::ChartTitle title;
  Layout::Box& box = AddBox(into, title);
  BuildTextBody(body, look.GetPart(), {.format = format, .alignment = XML::tok::ctr}, look.GetHost(), box);
  // Comes after the body is built, so that it overrides any size set there.
  box.width = box.height = 0;
  return title;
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
  const Node* rich = Descend(&node, c::el::tx, c::el::rich);
  // Formats are laid over each other from general to particular: `text`, then c:txPr of the title,
  // then the defaults of the paragraph in the rich text. Later ones win where they state
  // something.
  FlowDmlRunProperties format = look.ReadText(&node, text);
  if (const Node* own = Descend(rich, a::el::p, a::el::pPr, a::el::defRPr))
    Overlay(format, ReadTextProperties(*own, &look.GetPart()));
  const std::string letters = ReadNameOf(node.Child(c::el::tx), look.GetHost());
  // A rich body without letters counts as no text, and the name or else `usual` takes its place.
  // The StringRef points into `letters`, which therefore has to live until the call is done.
  Layout::ChartTitle title = rich && ReadLetters(*rich)
                                 ? AddTitle(*rich, format, look, into)
                                 : AddTitle(letters.empty() ? usual : StringRef(letters), format, look, into);
  // The turn comes from the rich body if there is one, even if its letters were not used.
  title.turn = ReadTurn(rich ? rich : node.Child(c::el::txPr));
  title.place = ReadPlace(&node);
  title.lies_above = IsOn(&node, c::el::overlay);
  return title;
}

// The text that is seen stands in cx:tx, or only where its format does.
Layout::ChartTitle ReadExtendedTitle(const Node& node, const FlowDmlRunProperties& text, StringRef usual,
                                     const ChartLook& look, Layout::Chart& into) {
  namespace cx = XML::cx;
  const Node *own = node.Child(cx::el::tx), *format = node.Child(cx::el::txPr);
  // The first source with letters wins: rich text, then the data of cx:tx, then the body that
  // holds the format, then `usual`. So a title with neither cx:tx nor cx:txPr says "Chart Title"
  // if that was passed in.
  const auto add = [&] {
    if (const Node* rich = Descend(own, cx::el::rich); rich && ReadLetters(*rich))
      return AddTitle(*rich, text, look, into);
    const std::string letters = ReadNameOf(Descend(own, cx::el::txData), look.GetHost());
    if (letters.empty() && format && ReadLetters(*format)) return AddTitle(*format, text, look, into);
    return AddTitle(letters.empty() ? usual : StringRef(letters), text, look, into);
  };
  Layout::ChartTitle title = add();
  title.lies_above = node.Get(cx::ChartTitle::overlay).value_or(false);
  return title;
}

}  // namespace qox::OOXML
