/*
 * Fills templates written as Markdown with JSON data and checks the text drawn, the error messages
 * or the schema. Fill goes the whole way: it reads the Markdown, fills the document in place, lays
 * out one page and returns what the PageReader got from it. FindError stops after filling and
 * returns the message. Many cases share the data in kData, so a change there touches many expected
 * strings.
 */
#include "layout/input/markup/MarkdownInput.h"
#include "layout/paginate/pages/test/PageReader.h"
#include "layout/template/TemplateErrors.h"
#include "layout/template/TemplateSchema.h"

namespace qox::Layout {
namespace {

// What a case draws has to fit on the first page. Lines in the result begin with a line break, the
// first one too, and the cells of a row run together: "\nhi" is the row of "h" and "i".
std::string Fill(const std::string& text, const std::string& json, const TemplateOptions& options = {}) {
  const auto document = ReadMarkdown(text, {});
  FillTemplate(*document, json, options);
  PageReader reader;
  RunInfo info;
  const PageTotals totals;
  Pagination pagination(*document, reader, info, totals);
  pagination.PaginateNextPage();
  return reader.pages[0];
}

std::string FindError(const std::string& text, const std::string& json, const TemplateOptions& options = {}) {
  try {
    const auto document = ReadMarkdown(text, {});
    FillTemplate(*document, json, options);
  } catch (const TemplateException& error) {
    return error.GetMessage();
  }
  // No expected message is "none", so a case that raises no error shows up in the comparison.
  return "none";
}

// Cases rely on the irregular entries: the 2 in "lines" is no string and draws nothing, the item
// "c" has no "parts" at all, and the spans "0x2" and 2 draw alike.
constexpr const char* kData = R"({
  "name": "Ann", "none": null, "yes": true, "no": false, "word": "x", "when": "2024-03-05T10:00:00",
  "who": {"address": {"city": "Rome"}},
  "items": [{"name": "a", "parts": [{"p": "1"}, {"p": "2"}]}, {"name": "b", "parts": []}, {"name": "c"}],
  "empty": [], "lines": {"text_lines": ["one", 2, "three"]}, "md": {"markdown": "**A**\n\n1. b\n2. c"},
  "html": {"html": "a<p>b</p><table><tr><td>c</td><td>d</td></tr></table>"},
  "code": {"qr_code": "a", "size": 30}, "no_code": {"qr_code": "", "size": 30},
  "rows": {"insert_rows": [["1", "2"], [{"text": "3", "col_span": "0x2"}], [{"text": "4", "col_span": 2}]]},
  "cells": {"table_cells": [["1", "2"], ["3"]]}
})";

TEST(TemplateTest, FillsDocuments) {
  // Layout needs fonts to place text, so a machine without them skips the test instead of failing
  // it.
  if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
  // Inside a loop, `name` is that of the item, `::name` the outer "Ann", and `word`, which no item
  // has, comes from outside. In tables a loop repeats whole rows. A row that begins with the
  // endloop is not repeated: it goes away if it is otherwise empty, while "sum" keeps it. `rows`
  // puts rows in and leaves "y" and "z" standing, whereas `cells` writes over them. A missing
  // value that is alone in its paragraph takes the paragraph with it.
  const struct {
    const char *text, *drawn;
  } cases[] = {
      {"Dear {{name}}, {{who.address.city}} {{missing}}{{none}}.", "\nDear Ann, Rome ."},
      {"a\n\n{{missing}}\n\nb {{lines}}", "\na\nb one\nthree"},
      {"{{format_date(when, \"d mmm yyyy\")}}", "\n5 Mar 2024"},
      {"{{if yes}}1{{if no}}2{{else}}3{{endif}}{{else}}4{{if yes}}5{{endif}}{{endif}}6", "\n136"},
      {"{{if not(equal(word, 'x'))}}\n\n- a\n\n|t|\n|-|\n|u|\n\n{{endif}}\n\nb{{if empty(empty)}}c{{endif}}", "\nbc"},
      {"< {{loop items}}{{name}}{{word}}{{::name}} {{endloop items}}>", "\n< axAnn bxAnn cxAnn >"},
      {"x{{loop empty}}y{{endloop}}{{loop missing}}z{{endloop}}", "\nx"},
      {"A {{loop items}}\n\n{{name}}:\n\n1. i\n2. j\n\nend {{endloop}} Z",
       "\nA \na:\n1. i\n2. j\nend \nb:\n1. i\n2. j\nend \nc:\n1. i\n2. j\nend  Z"},
      {"1. {{loop items}}{{name}}\n2. -{{endloop}}\n3. z", "\n1. a\n2. -\n3. b\n4. -\n5. c\n6. -\n7. z"},
      {"{{loop items}}{{name}}{{loop parts}}{{items::name}}{{p}}{{endloop}} {{endloop}}", "\naa1a2 b c "},
      {"|h|i|\n|-|-|\n|{{loop items}}{{name}}|-{{endloop}}|\n|y|z|", "\nhi\na-\nb-\nc-\nyz"},
      {"|h|i|\n|-|-|\n|{{loop items}}{{name}}|-|\n|{{endloop}}| |\n|y|z|", "\nhi\na-\nb-\nc-\nyz"},
      {"|h|i|\n|-|-|\n|{{loop empty}}{{name}}|-{{endloop}}|\n|y|z|", "\nhi\nyz"},
      {"|h|i|\n|-|-|\n|{{if yes}}{{loop items}}{{name}}|-{{endloop}}{{endif}}|\n|y|z|", "\nhi\na-\nb-\nc-\nyz"},
      {"|h|i|\n|-|-|\n|{{loop items}}{{name}}|-|\n|{{endloop}}sum|{{name}}|", "\nhi\na-\nb-\nc-\nsumAnn"},
      {"|h|i|\n|-|-|\n|{{rows}}|-|\n|y|z|", "\nhi\n12\n3\n4\nyz"},
      {"|h|i|\n|-|-|\n|{{cells}}|-|\n|y|z|", "\nhi\n12\n3"},
      {"|h|i|\n|-|-|\n|{{if yes}}{{rows}}{{endif}}|-|\n|y|{{if yes}}z{{endif}}|", "\nhi\n12\n3\n4\nyz"},
      {"|h|i|\n|-|-|\n|{{if yes}}{{cells}}{{endif}}| |\n|y|z|", "\nhi\n12\n3"},
      {"x {{code}} y", "\nx  y"},
      {"x {{md}} y", "\nx A\n1. b\n2. c\n y"},
      {"{{loop items}}{{html}}{{endloop}}", "\na\nb\ncd\na\nb\ncd\na\nb\ncd"},
  };
  for (const auto& [text, drawn] : cases) EXPECT_EQ(Fill(text, kData), drawn) << text;
  // With other delimiters the usual braces are plain text.
  EXPECT_EQ(Fill("[a] {{b}}", R"({"a": "1"})", {.left = "[", .right = "]"}), "\n1 {{b}}");
}

TEST(TemplateTest, TellsWhatIsWrong) {
  const struct {
    const char *text, *error;
  } cases[] = {
      {"{{a", "Unmatched tag left-delimiter:"},
      {"a}} {{b}}", "Unmatched tag right-delimiter:"},
      {"{{*a}} b*", "Inconsistency in text style of tag:"},
      {"{{a b}}", "Parse error in tag expression:"},
      {"{{a:b}}", "Template key uses illegal character ':':"},
      {"{{foo(a)}}", "Unsupported function: 'foo'"},
      {"{{equal(a, b, c)}}", "Unmatched closing parenthesis:"},
      {"{{loop items}}", "Unmatched template construct (missing closing endloop/endif)."},
      {"{{if yes}}{{endloop}}", "Invalid closing tag for corresponding opening tag 'if yes':"},
      {"{{loop items}}{{endloop other}}", "Invalid closing tag for corresponding opening tag 'loop items':"},
      {"{{items::name}}", "Tag namespaced key not in scope:"},
      {"- {{loop items}}\n\nx {{endloop}}", "List loop tag's matching endloop is outside of the list:"},
      {"|h|i|\n|-|-|\n|a|{{loop items}}|\n|b|{{endloop}}|", "Row loop tag must be in the first column of the table:"},
      {"{{loop name}}{{endloop}}", "The JSON value for the loop 'loop name' is not an array."},
      {"{{who}}", "Text replacement value must be a string in the input JSON. Tag: 'who'."},
      {"{{name.x}}", "'name' did not evaluate to an object used in the tag 'name.x'"},
      {"{{no_code}}", "The qr_code property must be non-empty"},
      {"{{rows}}", "Insert rows directive outside of predefined table cell"},
  };
  for (const auto& [text, error] : cases) {
    const std::string found = FindError(text, kData);
    // The message is cut where a quoted piece of the template would begin, so the cases state just
    // its first line.
    EXPECT_EQ(found.substr(0, found.find("\n\t")), std::string("Template error: ") + error) << text;
  }
  // One message in full: the mark starts after 6 characters and is 8 long, as "Ü" and "ü" count
  // once each though they take two bytes in UTF-8.
  EXPECT_EQ(FindError("Ünder {{über}}", "{}"),
            "Template error: Template key uses illegal character\n\tÜnder {{über}}\n\t      ^~~~~~~~");
  EXPECT_EQ(FindError("{{a}}", "[1]"), "Template error: Cannot parse template replacement dictionary.");
  // Without this option a missing value or loop is no error and draws nothing, as the cases of
  // FillsDocuments show.
  for (const auto& [text, tag] : {std::pair{"{{a}}", "a"}, {"{{loop a}}{{endloop}}", "loop a"}})
    EXPECT_EQ(FindError(text, "{}", {.is_strict = true}),
              std::string("Template error: Template value missing with strict mode enabled for tag: '") + tag + "'");
}

TEST(TemplateTest, TellsWhatDataItNeeds) {
  const auto document =
      ReadMarkdown("{{name}} {{loop items}}{{price}} {{name}}{{endloop}} {{if paid}}{{endif}} {{who.city}}", {});
  // docOrder counts keys by first appearance, while the output has them sorted by name. The "name"
  // inside the loop adds nothing to itemSchema, since the key is known from outside by then.
  EXPECT_EQ(DescribeTemplate(*document, {}),
            R"({"keys":{"items":{"docOrder":1,"itemSchema":{"price":{"docOrder":2,"typeId":"TemplateSchemaContent"}},)"
            R"("loopType":["other"],"typeId":"TemplateSchemaLoop"},)"
            R"("name":{"docOrder":0,"typeId":"TemplateSchemaContent"},)"
            R"("paid":{"docOrder":3,"typeId":"TemplateSchemaBool"},)"
            R"("who":{"docOrder":4,"properties":{"city":{"docOrder":5,"typeId":"TemplateSchemaContent"}},)"
            R"("typeId":"TemplateSchemaObject"}}})");
}

}  // namespace
}  // namespace qox::Layout
