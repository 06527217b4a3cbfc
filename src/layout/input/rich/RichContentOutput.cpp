// The writing half of RichContent.h.
#include <cstdio>

#include "io/streams/NumberText.h"
#include "io/streams/XMLTextWriter.h"
#include "layout/input/rich/RichContent.h"

namespace qox::Layout {
namespace {

std::string MakeCSS(const ResolvedFormat& format) {
  char color[9];
  std::snprintf(color, sizeof color, "%06x", format.color & 0xFFFFFF);
  const uint32_t alpha = format.color >> 24;
  if (alpha < 255) std::snprintf(color + 6, 3, "%02x", alpha);
  std::string text = "color:#" + std::string(color) + ";font-family:" + format.font +
                     ";font-size:" + Filters::GetNumberText(ToPoints(format.size));
  if (format.flags & e_bold) text += ";font-weight:bold";
  if (format.underline != Underline::none) text += ";text-decoration:word";
  if (format.flags & e_italic) text += ";font-style:italic";
  return text;
}

}  // namespace

// All text stands in one "p"; a span with a line end divides paragraphs.
void WriteRichContent(const ContentNode& node, Filters::FilterWriter& out) {
  XMLTextWriter writer(out, true, false);
  writer.StartElement("body");
  writer.StartElement("p");
  bool is_first = true;
  for (const Element* at = NextInTree(node, node); at; at = NextInTree(*at, node)) {
    if (at->GetKind() == Kind::paragraph && !std::exchange(is_first, false))
      writer.WriteTextElement("span", "\n", false);
    const TextRun* run = As<TextRun>(at);
    if (!run) continue;
    writer.AddAttribute("style", MakeCSS(run->style->Resolve().text));
    writer.WriteTextElement("span", run->text, true);
  }
  writer.EndAllElements();
}

}  // namespace qox::Layout
