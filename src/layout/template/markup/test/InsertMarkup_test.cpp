/*
 * Inserts HTML and Markdown at an empty run between "<" and ">" and checks what the document has
 * become. Insert makes a new Host for each case and returns either the body written out by
 * Describe or the message of the exception, so one table of cases covers success and failure.
 * Where the two signs end up shows how the paragraph was split. The tests for list items and
 * warnings use Host directly, as that notation shows neither.
 */
#include "layout/template/markup/InsertMarkup.h"

#include "layout/elements/tables/Table.h"
#include "layout/paginate/pages/test/PageReader.h"
#include "layout/template/TemplateErrors.h"
#include "layout/template/markup/HTMLTokenizer.h"

namespace qox::Layout {
namespace {

struct Host {
  Host() {
    auto& paragraph = document.GetBody().Add<Paragraph>(document.style);
    paragraph.Add<TextRun>("<", document.style);
    place = &paragraph.Add<TextRun>("", document.style);
    paragraph.Add<TextRun>(">", document.style);
  }
  FlowDocument document;
  TextRun* place;
};

// Each run with its format, paragraphs and cells in brackets
std::string Describe(const ContentNode& node) {
  std::string text;
  for (const Element* child = node.First(); child; child = child->Next()) {
    if (const TextRun* run = As<TextRun>(child)) {
      // Resolved values count here, so it makes no difference which style in the chain states
      // them.
      const ResolvedFormat format = run->style->Resolve().text;
      if (format.flags & e_bold) text += '*';
      if (format.flags & e_italic) text += '/';
      if (format.underline != Underline::none) text += '_';
      // The size 440 of plain text is left out; others are divided by 40 and rounded down, so 720
      // becomes "18:".
      if (format.size != 440) text += std::to_string(format.size / 40) + ":";
      text += run->text;
    } else if (const TableCell* cell = As<TableCell>(child)) {
      // Cells come before the general case below, as they are content nodes too and would lose
      // their spans there.
      text += "{" + std::to_string(cell->GetColumnSpan()) + "x" + std::to_string(cell->GetRowSpan()) + Describe(*cell) +
              "}";
    } else if (const ContentNode* inner = AsNode(child)) {
      text += "[" + Describe(*inner) + "]";
    }
  }
  return text;
}

std::string Insert(const std::string& text, MarkupKind kind = MarkupKind::html) {
  Host host;
  try {
    InsertMarkup(*host.place, text, kind, host.document);
  } catch (const TemplateException& error) {
    return error.GetMessage();
  }
  return Describe(host.document.GetBody());
}

TEST(InsertMarkupTest, HTML) {
  // Tables show as "[[{1x1[a]}]]": table, row, cell, paragraph. A rowspan of 70000 comes out as
  // the limit of 65534, and 2em over the usual 11 gives "22:".
  const struct {
    const char *html, *inserted;
  } cases[] = {
      {"<b>a <i>b</i></b> c", "[<*a */b c>]"},
      {" a<p>b</p> <p>c <br/> d</p>", "[<a][b][c\nd][>]"},
      {"<u><p>a</p></u><h2>b<i>c</i></h2>d", "[<][_a][*18:b*/18:c][d][>]"},
      {"<div>a</div><div>b</div><style>p{}</style><!-- > --><?x?>c<img src='x'>", "[<][a][b][c][>]"},
      {"<ul><li><p>a</p><p>b</p></li><li></li></ul><li>c</li>", "[<][a][b][][c][>]"},
      {"<table><tr><td colspan=2>a</td></tr>\n<tr><td rowspan='4000000000'>b</td> <th></th></table>",
       "Template error: Mismatched HTML tags."},
      {"<table><tr><td colspan=2>a</td></tr>\n<tr><td rowspan='70000'>b</td> <th>c</th></tr></table>d",
       "[<][[{2x1[a]}][{1x65534[b]}{1x1[*c]}]][d][>]"},
      {"<table><td><table><td>a</td></table></td></table>", "[<][[{1x1[[{1x1[a]}]]}]][>]"},
      {"<table style='border-collapse: collapse'><td>a</td></table>", "[<][[{1x1[a]}]][>]"},
      {"&lt;&AMP;&eacute&#x41;&#65;&apos;&euro&#128;", "[<<&éAA&apos;&euro&#128;>]"},
      {"<span style='font-size:2em;font-weight:bold'>a</span>", "[<*22:a>]"},
      {"a < b", "Template error: Unclosed HTML tag."},
      {"<td>a</td>", "Template error: HTML table cell outside of a table."},
      {"<b style='color:foo'>a</b>", "Template error: Unrecognized CSS color: 'foo'."},
  };
  for (const auto& [html, inserted] : cases) EXPECT_EQ(Insert(html), inserted) << html;
}

TEST(InsertMarkupTest, Markdown) {
  const struct {
    const char *text, *inserted;
  } cases[] = {
      {"**a** _b_ c\nd", "[<*a /b c\nd>]"},
      {"a\n\nb <u>c</u>", "[<a][b _c][>]"},
      {"# a\n1. b\n\n   c", "[<][*24:a][b][c][>]"},
      {"> a", "Template error: Unsupported markdown feature: block_quote."},
      {"a <b>b", "Template error: Unclosed HTML tag."},
      {"- a <li>b\n\nc </li>", "[<][a ][b][c ][>]"},  // the item outlives its list
  };
  for (const auto& [text, inserted] : cases) EXPECT_EQ(Insert(text, MarkupKind::markdown), inserted) << text;
}

TEST(InsertMarkupTest, ParagraphsStayInTheirItem) {
  // Without "<" the run begins the item: the old paragraph goes, and "a" takes over its marker and
  // first indent. With it, "<" keeps them and the inserted paragraphs only continue the item.
  for (const bool has_text : {false, true}) {
    Host host;
    auto& first = static_cast<Paragraph&>(*host.place->Parent());
    first.item = ListItem{.list = 1, .style = std::make_shared<ListStyle>()};
    first.style = std::make_shared<Style>();
    first.style->Set<&ResolvedParagraph::start_indent>(800).Set<&ResolvedParagraph::first_indent>(-400);
    if (!has_text) first.Take(*first.First());
    InsertMarkup(*host.place, "<p>a</p><p>b</p>", MarkupKind::html, host.document);
    bool is_first = true;
    for (const Element* child = host.document.GetBody().First(); child; child = child->Next(), is_first = false) {
      const Paragraph& paragraph = *As<Paragraph>(child);
      ASSERT_TRUE(paragraph.item);
      // In both cases just the first paragraph has the marker; the others lose the -400 and begin
      // where its text does.
      EXPECT_EQ(paragraph.item->is_continuation, !is_first);
      EXPECT_EQ(paragraph.style->Get<&ResolvedParagraph::start_indent>(), 800);
      EXPECT_EQ(paragraph.style->Get<&ResolvedParagraph::first_indent>(), is_first ? -400 : 0);
    }
  }
}

TEST(InsertMarkupTest, LimitsTables) {
  std::string html = "<table><tr>";
  for (int i = 0; i < 1000; ++i) html += "<td rowspan=5000>";
  for (int i = 0; i < 1000; ++i) html += "</td>";
  // The first row costs 1001, one for itself and 1000 for its cells, and 1000 columns are just
  // allowed, so only the open tags raise an error.
  EXPECT_EQ(Insert(html), "Template error: Unclosed HTML tag.");
  html += "</tr>";
  // An empty row costs 1001 too, as the 1000 cells reach into it. With the first row, 999 rows
  // come to 999,999, and the next one passes 1,000,000.
  for (int i = 0; i < 1100; ++i) html += "<tr></tr>";
  EXPECT_EQ(Insert(html), "Template error: The HTML tables have too many cells.");
}

TEST(InsertMarkupTest, WarnsOfWhatIsWrong) {
  Host host;
  RunInfo info;
  InsertMarkup(*host.place, "<p/></br><a href=></a b><i x='&#0;'></i>&#x41", MarkupKind::html, host.document,
               {.info = &info});
  const std::vector<std::string> expected{
      "Self-closing non-void element",
      "Void element end tag.",
      "Empty unquoted attribute value.",
      "End tag contains extra characters.",
      "Invalid numeric character reference (out of range).",
      "Character reference doesn't have semicolon terminator.",
  };
  // A wrong count ends the test here, before the loop could read past the end of the warnings.
  ASSERT_EQ(info.warnings.size(), expected.size());
  for (size_t i = 0; i < expected.size(); ++i) EXPECT_EQ(info.warnings[i], "HTML parse error: " + expected[i]);
}

}  // namespace
}  // namespace qox::Layout
