/*
 * Checks ReadMarkdown by what is drawn and by the shape of the document. MakePage paginates a text
 * and returns what PageReader noted down for its first page, which the table of cases compares
 * with a string. The other test gives very deep and very wide input to the reader alone, without
 * pagination.
 */
#include "layout/input/markup/MarkdownInput.h"

#include "base/core/Exception.h"
#include "layout/elements/boxes/Box.h"
#include "layout/paginate/pages/test/PageReader.h"

namespace qox::Layout {
namespace {

std::string MakePage(const std::string& text) {
  const auto document = ReadMarkdown(text, {});
  PageReader reader;
  RunInfo info;
  const PageTotals totals;
  Pagination pagination(*document, reader, info, totals);
  pagination.PaginateNextPage();
  return reader.pages[0];
}

TEST(MarkdownInputTest, AllKindsOfNodes) {
  if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
  // A heading is expected as level, title and anchor: "0[Ü 1]@ü-1-1" is the second one that would
  // have the anchor "ü-1". The target of a link stands in "<>" behind its text.
  const struct {
    const char *text, *drawn;
  } cases[] = {
      {"# One *two*\n\ntext", "0[One two]@one-two\nOne two\ntext"},
      {"3. One\\\n   two\n   ===", "0[3. One two]\n3. @onetwoOne\ntwo"},
      {"# Ü 1!\n# Ü 1\n[a](#Ü-1-1)", "0[Ü 1!]@ü-1\nÜ 1!0[Ü 1]@ü-1-1\nÜ 1\na<@ü-1-1>"},
      {"- a\n- b\n  1. c\n     more\n\n     own\n  2. d\n\n7. e", "\n• a\n• b\na. c\nmore\nown\nb. d\n7. e"},
      {"- \n- ```\n  code\n  ```", "\n•\n•\ncode"},
      {"> a\n>\n> b\n> - c\n>\n> > d", "\na\nb\n• c\nd"},
      {"```\nx\n  y\n\n```\n<div>z</div>\n\n***", "\nx\n  y\n<div>z</div>"},
      {"**a**~~b~~`c` <i>d</i> \"e\"--", "\nabc d “e”–"},
      {"[a *b*](http://c) d", "\na <http://c>b<http://c> d"},
      {"![text](missing.png)", "\n "},
      {"|a|b|\n|-|-:|\n|c|", "\nab\nc"},
  };
  for (const auto& [text, drawn] : cases) EXPECT_EQ(MakePage(text), drawn) << text;
}

TEST(MarkdownInputTest, DeepAndWideOnes) {
  std::string quotes(20000, '>'), table = "|";
  const auto document = ReadMarkdown(quotes + " a", {});
  // The body counts as well. 20000 nested quotes have to end up as fewer than 60 levels.
  size_t depth = 0;
  for (const ContentNode* node = &document->GetBody(); node; node = As<Box>(node->Last())) ++depth;
  EXPECT_LT(depth, 60u);

  for (int i = 0; i < 5000; ++i) table += "a|";
  table += "\n|";
  for (int i = 0; i < 5000; ++i) table += "-|";
  // Rows of one cell under 5000 columns: 40 kB of text that ask for 50 million cells. With 5001
  // bars a line, tables are still turned on, so the error has to come from the limit on memory.
  for (int i = 0; i < 10000; ++i) table += "\na";
  EXPECT_THROW(ReadMarkdown(table, {}), Common::Exception);
}

}  // namespace
}  // namespace qox::Layout
