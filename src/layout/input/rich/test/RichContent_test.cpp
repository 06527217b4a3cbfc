#include "layout/input/rich/RichContent.h"

#include <gtest/gtest.h>

#include "io/streams/MemoryFilter.h"

namespace qox::Layout {
namespace {

// Paragraphs in brackets, formats before their text
std::string Describe(const ContentNode& node) {
  std::string text;
  for (const Element* child = node.First(); child; child = child->Next()) {
    if (const ContentNode* inner = AsNode(child)) text += "[" + Describe(*inner) + "]";
    const TextRun* run = As<TextRun>(child);
    if (!run) continue;
    const ResolvedFormat format = run->style->Resolve().text;
    if (format.flags & e_bold) text += '*';
    if (format.flags & e_italic) text += '/';
    if (format.flags & e_superscript) text += '^';
    if (format.underline != Underline::none) text += '_';
    if (format.font != "Helvetica") text += format.font + ":";
    text += run->text;
  }
  return text;
}

std::string Read(const std::string& text, const std::string& contents = "", const std::string& style = "") {
  const RCConversionOptions options{
      .default_style = style, .font = "Helvetica", .contents = contents, .width = 100, .height = 50};
  return Describe(ReadRichContent(text, options)->GetBody());
}

TEST(RichContentTest, Reads) {
  const struct {
    const char *text, *result;
  } cases[] = {
      {"<body><p><span style='font-weight:bold'>x</span>y</p></body>", "[*xy]"},
      {"<x:body xmlns:x='u'><x:p>a&#13;</x:p><x:p>b &amp;  c</x:p></x:body>", "[a][b &  c]"},
      {"<body>\n  <p>a</p>\n  <p></p><p>b\nc</p></body>", "[a][][b][c]"},
      {"<body style='font:bold 9pt Times-Italic'><p><i>a</i><span style='vertical-align:+3pt'>2</span></p>",
       "[*/Times:a*/^Times:2]"},
      {"<p style='text-decoration:word'>a<b>b", "[_a*_b]"},
      {"plain\r\n<b>", "[plain][<b>]"},
  };
  for (const auto& [text, result] : cases) EXPECT_EQ(Read(text), result) << text;
  EXPECT_EQ(Read("<p>ab</p><p>c</p>"), "[ab]");  // two roots are no XML
  EXPECT_EQ(Read("<body><p>abc</p><p>d</p></body>", "a\nbc\nd"), "[a\nbc][d]");
  EXPECT_EQ(Read("<p>a</p>", "", "text-valign:bottom"), "[[a]]");
}

// Lines may be a little longer than the room, but no letter is pushed there.
TEST(RichContentTest, OnlyLinesThatAreNotStretchedHaveSlack) {
  const std::pair<const char*, Unit> cases[] = {{"left", 0}, {"right", 80}, {"justify", 80}};
  for (const auto& [alignment, indent] : cases) {
    const std::string text = "<p style='text-align:" + std::string(alignment) + "'>a</p>";
    const auto document = ReadRichContent(text, {.width = 100, .height = 50, .slack = 2});
    const auto& style = *As<Paragraph>(document->GetBody().First())->style;
    EXPECT_EQ(style.Get<&ResolvedParagraph::end_indent>(), indent) << alignment;
  }
}

TEST(RichContentTest, WritesWhatItReads) {
  const std::string text =
      "<body><p><span style=\"color:#ff0000;font-family:Arial;font-size:9;font-weight:bold\">a "
      "&lt;</span><span>\n</span>"
      "<span style=\"color:#000000;font-family:Times;font-size:12;text-decoration:word\">b</span></p></body>";
  const auto document = ReadRichContent(text, {.width = 100, .height = 50});
  Filters::MemoryFilter file(0, false);
  Filters::FilterWriter writer(file);
  WriteRichContent(document->GetBody(), writer);
  writer.Flush();
  EXPECT_EQ(std::string(reinterpret_cast<const char*>(file.GetBuffer()), file.Count()), text);
}

}  // namespace
}  // namespace qox::Layout
