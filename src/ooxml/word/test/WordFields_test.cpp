/*
 * Puts together small Word documents with fields in them, has WordFile read them and compares what
 * each field shows, in the notation of Describe, with what is expected. Complex fields are built
 * from runs: a begin mark, the instruction, a separating mark, the old result and an end mark;
 * simple fields are one element with the instruction as an attribute. Most old results say "old"
 * or something like it, so the outcome tells whether a field kept its result or was worked out
 * anew. Fields that depend on the page become elements with a compute function, which is called
 * here with made-up page numbers. Calculate and FindDocumentProperty are also tried on their own.
 */
#include <gtest/gtest.h>

#include "layout/template/TemplateFill.h"
#include "ooxml/word/fields/Calculation.h"
#include "ooxml/word/fields/DocumentProperty.h"
#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

// Makes a run with a single mark of a complex field. What more holds goes inside the mark, where a
// form field keeps its data.
std::string Mark(const std::string& type, const std::string& more = "") {
  return "<w:r><w:fldChar w:fldCharType='" + type + "'>" + more + "</w:fldChar></w:r>";
}
std::string Tell(const std::string& text) {
  return "<w:r><w:instrText xml:space='preserve'>" + text + "</w:instrText></w:r>";
}

// The instruction is XML already, from Tell or from another MakeField, so fields can be nested.
// The result is plain text that gets a run of its own.
std::string MakeField(const std::string& instruction, const std::string& result, const std::string& form = "") {
  return Mark("begin", form.empty() ? "" : "<w:ffData>" + form + "</w:ffData>") + instruction + Mark("separate") +
         MakeRun(result) + Mark("end");
}

// Looks only at the first element of the first paragraph and gives an empty string if that is no
// text run, so the field has to stand at the very beginning.
std::string GetLink(const Layout::FlowDocument& document) {
  const auto* run = Layout::As<Layout::TextRun>(Layout::AsNode(document.GetBody().First())->First());
  return run ? run->style->Get<&Layout::ResolvedFormat::link>() : "";
}

TEST(WordFields, HideNothingWhenTheyNeverEnd) {
  // The IF gets neither a separating nor an end mark. Its instruction stays out of the text, but
  // the complete field inside still shows its A, and so do the x behind it and the next paragraph.
  const std::string begun = Mark("begin") + Tell(" IF 1 = 2 a b ");
  const auto document =
      WordFile(Paragraph(begun + MakeField(Tell(" SYMBOL 65 "), "old") + MakeRun("x")) + Paragraph(MakeRun("y")))
          .Read();
  EXPECT_EQ(Describe(document->GetBody()), "[Ax][y]");

  // An end mark in a deletion or in a text box doesn't close the field around it. The first
  // paragraph then stays empty in both cases, and the second one must still be there.
  const std::string box = "<w:r><w:pict><w:txbxContent>" + Paragraph(Mark("end")) + "</w:txbxContent></w:pict></w:r>";
  for (const std::string& elsewhere : {"<w:del w:id='1'>" + Mark("end") + "</w:del>", box}) {
    WordFile file(Paragraph(Mark("begin") + Tell("SET a b") + elsewhere) + Paragraph(MakeRun("x")));
    file.options.shows_changes = false;
    EXPECT_EQ(Describe(file.Read()->GetBody()), "[][x]") << elsewhere;
  }
}

// Word cuts instructions anywhere, so each is tried whole and letter by letter.
TEST(WordFields, ShowWhatTheirKindAsksFor) {
  // The result counts the entries from 0, so 1 chooses y.
  const std::string list = "<w:ddList><w:result w:val='1'/><w:listEntry w:val='x'/><w:listEntry w:val='y'/></w:ddList>";
  // The number after # is the value of Field::shows: PAGE gives 0, PAGEREF 3 and PAGE with a
  // picture of digits 7. Doubled backslashes in an instruction stand for one, so the HYPERLINK
  // leads to \\server\a b, and \l adds what follows the #. SYMBOL takes 0x41 as hexadecimal, which
  // is A, and shows nothing for a number too large for any letter. The start 010 of LISTNUM is
  // ten, not octal eight, and a level of 2000000000 ends at the ninth. Where nothing can be worked
  // out, as with SUM(ABOVE) outside a table, the old result stays.
  const struct {
    std::string instruction, shown, link = {}, form = {};
  } cases[] = {
      {" PAGE ", "#0"},
      {" PAGEREF m \\h ", "#3"},
      {" MERGEFIELD name ", "old"},
      {" REF m \\h ", "old", "@m"},
      {"HYPERLINK \\n \"\\\\\\\\server\\\\a b\" \\l \"c d\" \\o \"tip\"", "old", "\\\\server\\a b#c d"},
      {"HYPERLINK \\l m", "old", "@m"},
      {"HYPERLINK \"#m\"", "old", "@m"},
      {" GOTOBUTTON m two words ", "two words", "@m"},
      {" MACROBUTTON Run Click \"here\"", "Click \"here\""},
      {" SYMBOL 0x41 \\f Arial ", "A"},
      {" SYMBOL 99999999999 ", ""},
      {" SET a \"b\" ", ""},
      {" DISPLAYBARCODE 12 CODE39 ", "old"},
      {" FORMDROPDOWN ", "y", "", list},
      {" LISTNUM \\l 4 \\s 010 ", "(10)"},
      {" LISTNUM LegalDefault \\l 2000000000 ", "1.1.1.1.1.1.1.1.1."},
      {" DATE \\@ \"'on' 'time'\" ", "on time"},
      {" PAGE \\# \"000\" ", "#7"},
      {" =2*(3+4) \\# \"0.00\" ", "14.00"},
      {" = SUM(ABOVE) ", "old"},
      {" = 33 \\# \"0% 'des' Rests\" ", "33% des Rests"},
      {" = 3 \\* ROMAN ", "III"},
      {" = 10/3 ", "3.33333333333333"},
      {" AUTONUM \\* ROMAN \\* MERGEFORMAT \\s : ", "I:"},
  };
  for (const auto& one : cases) {
    std::string letters;
    // The letters go into the XML as they are, so no instruction in the table may hold a < or an
    // &.
    for (const char letter : one.instruction) letters += Tell(std::string(1, letter));
    for (const std::string& instruction : {Tell(one.instruction), letters}) {
      const auto document = WordFile(Paragraph(MakeField(instruction, "old", one.form))).Read();
      EXPECT_EQ(Describe(document->GetBody()), "[" + one.shown + "]") << one.instruction;
      // An empty link in the table means that it isn't checked, not that there is none.
      if (!one.link.empty()) {
        EXPECT_EQ(GetLink(*document), one.link);
      }
    }
  }
}

// An old date stays only if it has some text and its language is that of the options. The picture
// 'on' is a quoted word, so a date made anew shows "on" on whatever day this runs.
TEST(WordFields, DatesInTheLanguageOfTheReaderStay) {
  const struct {
    std::string locale, old, shown;
  } cases[] = {{"", "May", "on"}, {"de-DE", "May", "on"}, {"en-US", "May", "May"}, {"en-US", "", "on"}};
  for (const auto& one : cases) {
    // In a complex field the separating mark states the language here; the run of the result has
    // none.
    const std::string english =
        "<w:r><w:rPr><w:lang w:val='en-US'/></w:rPr><w:fldChar w:fldCharType='separate'/></w:r>";
    WordFile file(Paragraph(Mark("begin") + Tell("DATE \\@ 'on'") + english + MakeRun(one.old) + Mark("end")));
    file.options.locale = one.locale;
    EXPECT_EQ(Describe(file.Read()->GetBody()), "[" + one.shown + "]") << one.locale;
    // A simple field has no such mark, so the run of its result states the language.
    WordFile simple(Paragraph("<w:fldSimple w:instr=\"DATE \\@ 'on'\">" + MakeRun(one.old, "<w:lang w:val='en-US'/>") +
                              "</w:fldSimple>"));
    simple.options.locale = one.locale;
    EXPECT_EQ(Describe(simple.Read()->GetBody()), "[" + one.shown + "]") << one.locale;
  }
}

// Each picture is compared with its English twin instead of a fixed date. T and J are the German
// day and year, j and a the French ones. The A of AM/PM must not be taken for a year.
TEST(WordFields, DatesKnowTheLettersOfOtherLanguages) {
  const auto show = [](const std::string& picture) {
    // Without any content there is no old result to fall back on. The attribute stands in single
    // quotes, so a picture can't contain one.
    const std::string field = "<w:fldSimple w:instr='DATE \\@ \"" + picture + "\"'/>";
    return Describe(WordFile(Paragraph(field)).Read()->GetBody());
  };
  EXPECT_EQ(show("TT.MM.JJJJ"), show("dd.MM.yyyy"));
  EXPECT_EQ(show("jj/MM/aa"), show("dd/MM/yy"));
  EXPECT_EQ(show("dd/MM/aaaa h AM/PM"), show("dd/MM/yyyy h AM/PM"));
}

TEST(WordFields, LockedOnesKeepTheirResults) {
  // If it weren't for the lock, this would show "on". A complex field has its lock on the begin
  // mark, a simple one on the element.
  const std::string code = " DATE \\@ 'on' ";
  const std::string complex = "<w:r><w:fldChar w:fldCharType='begin' w:fldLock='1'/></w:r>" + Tell(code) +
                              Mark("separate") + MakeRun("old") + Mark("end");
  const std::string simple = "<w:fldSimple w:fldLock='1' w:instr=\"" + code + "\">" + MakeRun("old") + "</w:fldSimple>";
  EXPECT_EQ(Describe(WordFile(Paragraph(complex) + Paragraph(simple)).Read()->GetBody()), "[old][old]");
}

// A minus binds more tightly than a power, so -2^2 + 10% is 4 + 0.1. Both the given separator and
// a comma part arguments, while "1,000" in quotes is one number: the maximum is 1000, less 3 is
// 997, and the comparison gives 1. Numbers are written with 15 digits, which turns 0.1+0.2 into
// 0.3.
TEST(WordFields, Calculate) {
  const struct {
    const char *formula, *value;  // null: nobody knows
  } cases[] = {{"1/3", "0.333333333333333"},
               {"1234567.5 * 10^3", "1234567500"},
               {"-2^2 + 10%", "4.1"},
               {"max(1; 2, \"1,000\") - 3 >= 997", "1"},
               {"IF(AND(1,0),3,ROUND(2.345,2))", "2.35"},
               {"0.1+0.2", "0.3"},
               {"1/0", nullptr},
               {"2 3", nullptr},
               {"total + 1", nullptr}};
  for (const auto& one : cases) {
    const std::optional<double> value = Calculate(one.formula, ';');
    // No value and a null in the table both become an empty string, so one comparison does for
    // both.
    EXPECT_EQ(value ? WriteNumber(*value) : "", one.value ? one.value : "") << one.formula;
  }
  // So many open brackets have to be refused early; going one call deeper for each could use up
  // the stack.
  EXPECT_FALSE(Calculate(std::string(100000, '('), ','));
}

// 10/3 is 3,33 with two decimals and 3 with none, so these results stay with the digits they have.
// 3,34 is no rounding of it, and neither is 333, so both are replaced.
TEST(WordFields, ResultsStayThatAreOnlyRounded) {
  for (const auto& [result, shown] :
       {std::pair{"3,33", "3,33"}, {"3", "3"}, {"3,34", "3,33333333333333"}, {"333", "3,33333333333333"}}) {
    WordFile file(Paragraph(MakeField(Tell(" = 10/3 "), result)));
    // The decimal comma counts twice: when the old result is read and when the new one is written.
    file.Add("settings", "settings", "<w:decimalSymbol w:val=','/>");
    EXPECT_EQ(Describe(file.Read()->GetBody()), std::string("[") + shown + "]") << result;
  }
}

// Their texts are one word each, whatever they hold.
TEST(WordFields, TakeWhatInnerOnesSay) {
  for (const std::string text : {"two words", "\"a\" \\b", "\u201Ccurly\u201D"}) {
    const std::string inner = MakeField(Tell("MERGEFIELD x"), text);
    // The text of the inner field is one argument with or without quotes around the field, and
    // quotes or backslashes within it are plain letters.
    for (const std::string& jump : {Tell("GOTOBUTTON m ") + inner, Tell("GOTOBUTTON m \"") + inner + Tell("\"")})
      EXPECT_EQ(Describe(WordFile(Paragraph(MakeField(jump, "old"))).Read()->GetBody()), "[" + text + "]");
  }
  // The result is known only once the pages are counted: with 4 of them, 4 - 1 in the picture 00
  // gives 03.
  const std::string pages = Tell("= ") + MakeField(Tell("NUMPAGES"), "9") + Tell(" - 1 \\# 00");
  WordFile file(Paragraph(MakeField(pages, "old") + MakeField(Tell("NUMPAGES"), "9")));
  file.options.hides_page_count = true;  // only where it would be shown itself
  const auto document = file.Read();
  const auto* field = Layout::As<Layout::Field>(Layout::AsNode(document->GetBody().First())->First());
  ASSERT_TRUE(field && field->compute);
  EXPECT_EQ(field->compute([](const Layout::Field&) { return std::string("4"); }), "03");
  // The second NUMPAGES stands by itself, so it is left out and nothing follows the calculation.
  EXPECT_FALSE(field->Next());

  // It is left open so that the second paragraph can add a picture. With German signs 1.234,50 *
  // 2,0 is 2469, which the picture turns into 2.469,00 €.
  const std::string twice = Mark("begin") + Tell("= ") + MakeField(Tell("MERGEFIELD x"), "1.234,50") + Tell(" * 2,0");
  WordFile german(Paragraph(twice + Mark("end")) + Paragraph(twice + Tell(" \\# \"#.##0,00 €\"") + Mark("end")));
  german.Add("settings", "settings", "<w:decimalSymbol w:val=','/><w:listSeparator w:val=';'/>");
  EXPECT_EQ(Describe(german.Read()->GetBody()), "[2469][2.469,00 €]");
}

// No is the name of the macro and isn't shown. The rest comes piece by piece, so only the tab and
// "here" are bold. The inner pair of brackets is text of the button, the outer one is the
// paragraph.
TEST(WordFields, ButtonsShowTheirWordsInTheirOwnFormat) {
  const std::string bold = "<w:r><w:rPr><w:b/></w:rPr><w:tab/><w:instrText>here</w:instrText></w:r>";
  const std::string button = Mark("begin") + Tell("MACROBUTTON No [Click") + bold + Tell(", ") +
                             MakeField(Tell("MERGEFIELD x"), "Ann") + Tell("] ") + Mark("end");
  EXPECT_EQ(Describe(WordFile(Paragraph(button)).Read()->GetBody()), "[[Click\there*, Ann]]");
}

TEST(WordFields, HeadersChooseByThePage) {
  // In the body the old result stays, but a header is shared by many pages, so there the choice
  // becomes a field that is computed for each.
  const std::string choice = Mark("begin") + Tell("IF ") + MakeField(Tell("PAGE"), "1") + Tell(" &lt; 10 \"p. ") +
                             MakeField(Tell("PAGE"), "1") + Tell("\" \"late\"") + Mark("separate") + MakeRun("old") +
                             Mark("end");
  const auto document =
      WordFile(Paragraph(choice) + "<w:sectPr><w:headerReference w:type='default' r:id='rId1'/></w:sectPr>")
          .Add("header", "hdr", Paragraph(choice))
          .Read();
  EXPECT_EQ(Describe(document->GetBody()), "[old]");
  const auto& paragraph = *Layout::AsNode(document->GetBody().header.other->First());
  const auto* field = Layout::As<Layout::Field>(paragraph.First());
  ASSERT_TRUE(field && field->compute);
  // Both PAGE fields get the same answer: 9 is below 10 and gives "p. 9", while 10 gives "late".
  for (const auto& [page, text] : {std::pair{"9", "p. 9"}, {"10", "late"}})
    EXPECT_EQ(field->compute([&, shown = page](const Layout::Field&) { return std::string(shown); }), text);
}

TEST(WordFields, ContentsAreMadeAnew) {
  const std::string styles =
      "<w:style w:type='paragraph' w:styleId='U1'><w:name w:val='heading 1'/><w:pPr><w:outlineLvl w:val='0'/></w:pPr>"
      "</w:style>";
  // The field goes from the first to the third paragraph. Updated, the first two give way to the
  // entries, and the third, which has only the end mark, stays empty.
  WordFile file(Paragraph(Mark("begin") + Tell("TOC \\o 1-3") + Mark("separate") + MakeRun("old")) +
                Paragraph(MakeRun("older")) + Paragraph(Mark("end")) +
                Paragraph(MakeRun("Title"), "<w:pStyle w:val='U1'/>") + Paragraph(MakeRun("text")));
  file.Add("styles", "styles", styles);
  EXPECT_EQ(Describe(file.Read()->GetBody()), "[old][older][][Title][text]");
  file.options.updates_contents = true;
  EXPECT_EQ(Describe(file.Read()->GetBody()), "[Title\t#3][][Title][text]");

  // Text in front of the contents keeps a paragraph of its own.
  WordFile behind(Paragraph(MakeRun("Below: ") + MakeField(Tell("TOC"), "old")) +
                  Paragraph(MakeRun("Title"), "<w:pStyle w:val='U1'/>"));
  behind.Add("styles", "styles", styles).options.updates_contents = true;
  EXPECT_EQ(Describe(behind.Read()->GetBody()), "[Below: ][Title\t#3][Title]");

  // "Titre 1" is the French name of the style "heading 1" and must find it. The old result of the
  // second field holds a chunk and text from right to left, and all of it has to go.
  WordFile two(Paragraph(MakeField(Tell("TOC \\o 1-3"), "old")) +
               Paragraph(Mark("begin") + Tell("TOC \\t \"Titre 1,2\"") + Mark("separate")) +
               "<w:altChunk r:id='rId1'/>" + Paragraph("<w:dir w:val='rtl'>" + MakeRun("old") + "</w:dir>") +
               Paragraph(Mark("end")) + Paragraph(MakeRun("Title"), "<w:pStyle w:val='U1'/>"));
  two.AddChunk("rId1", "text/plain", "old").Add("styles", "styles", styles);
  two.options.updates_contents = true;
  EXPECT_EQ(Describe(two.Read()->GetBody()), "[Title\t#3][Title\t#3][][Title]");

  // The fiftieth field is still made anew, but the 51st keeps its old result, so that a document
  // full of them doesn't grow without bounds.
  std::string many;
  for (int i = 0; i < 51; ++i) many += Paragraph(MakeField(Tell("TOC"), "old"));
  WordFile hostile(many + Paragraph(MakeRun("Title"), "<w:pStyle w:val='U1'/>"));
  hostile.Add("styles", "styles", styles).options.updates_contents = true;
  EXPECT_TRUE(Describe(hostile.Read()->GetBody()).ends_with("[Title\t#3][old][Title]"));
}

TEST(WordFields, ContentsOfTemplatesHaveTheFilledHeadings) {
  for (const std::string levels : {"\\o 1-3", "\\t Part,1"}) {
    WordFile file(Paragraph(MakeField(Tell("TOC " + levels), "old")) + Paragraph(MakeRun("{{loop rows}}")) +
                  Paragraph(MakeRun("{{a}}"), "<w:pStyle w:val='P'/>") + Paragraph(MakeRun("{{endloop}}")));
    file.Add("styles", "styles",
             "<w:style w:type='paragraph' w:styleId='P'><w:name w:val='Part'/><w:pPr><w:outlineLvl w:val='0'/></w:pPr>"
             "</w:style>");
    file.options.updates_contents = true;
    // This changes the document before the contents are made. They have an entry for each of the
    // three copies of the heading and none for {{a}}.
    file.change = [](Layout::FlowDocument& document, const Layout::ElementCopied& tell) {
      Layout::FillTemplate(document, R"({"rows":[{"a":"x"},{"a":"y"},{"a":"z"}]})", {.is_strict = true}, nullptr, tell);
    };
    EXPECT_EQ(Describe(file.Read()->GetBody()), "[x\t#3][y\t#3][z\t#3][x][y][z]") << levels;
  }
}

// The entry keeps the italics, but neither the bold of the style nor the size of 99. The space in
// front goes, and the line break becomes a space.
TEST(WordFields, ContentsKeepWhatHeadingsHaveBeyondTheirStyle) {
  WordFile file(Paragraph(MakeField(Tell("TOC \\o 1-3"), "old")) +
                Paragraph(MakeRun(" On ", "<w:u w:val='single'/>") + MakeRun("E. coli", "<w:i/><w:sz w:val='99'/>") +
                              "<w:r><w:br/></w:r>" + MakeRun("today", "<w:b w:val='0'/>"),
                          "<w:pStyle w:val='H'/>"));
  file.Add("styles", "styles",
           "<w:style w:type='paragraph' w:styleId='H'><w:name w:val='heading 1'/><w:pPr><w:outlineLvl w:val='0'/>"
           "</w:pPr><w:rPr><w:b/></w:rPr></w:style>");
  file.options.updates_contents = true;
  const auto document = file.Read();
  EXPECT_EQ(Describe(document->GetBody()), "[On E. coli/ today\t#3][ On *E. coli*/\n*today]");
  // The second run of the entry is "E. coli".
  const auto* name = Layout::As<Layout::TextRun>(Layout::AsNode(document->GetBody().First())->First()->Next());
  EXPECT_EQ(name->style->Get<&Layout::ResolvedFormat::size>(), Layout::ToUnits({12}));
}

// A stray end mark, a begin mark without an end and a barcode with too much text each leave what
// stands around and below them.
TEST(WordFields, BrokenOnesDontHideTheTextBelow) {
  const std::string below = Paragraph(MakeRun("below"));
  const auto make_simple = [](const std::string& content) {
    return Paragraph("<w:fldSimple w:instr='REF m'>" + MakeRun("a") + content + "</w:fldSimple>" + MakeRun("b"));
  };
  // A QR code can't hold 10000 letters.
  const std::string too_long = " DISPLAYBARCODE " + std::string(10000, 'x') + " QR ";
  for (const auto& [broken, shown] : {std::pair{make_simple(Mark("end")), "[ab][below]"},
                                      {make_simple(Mark("begin")), "[ab][below]"},
                                      {Paragraph(MakeField(Tell(too_long), "old")), "[old][below]"}})
    EXPECT_EQ(Describe(WordFile(broken + below).Read()->GetBody()), shown);
}

TEST(WordFields, PropertiesAreThoseOfTheOfficeFileOrTheUser) {
  opc::Package package;
  // The kind makes both the end of the relationship's type and the name of the part.
  const auto add = [&package](const std::string& kind, const std::string& xml) {
    opc::Part& part =
        package.AddRelatedPart(package.GetRelationships(), "x/" + kind, kind + ".xml", "", opc::PartConflict::fail);
    part.SetData(ByteSpan({xml.begin(), xml.end()}));
  };
  add("core-properties", "<coreProperties><creator>Ann</creator></coreProperties>");
  add("custom-properties",
      "<Properties><property name='Title'><s>own</s></property><property name='Tel/Fax \"1\"'><s>7</s></property>"
      "</Properties>");
  // The core properties have no title, so the custom one counts. Names of custom properties are
  // found in any case, but "author" doesn't find the Author of the core properties.
  constexpr std::pair<StringRef, StringRef> kCases[] = {
      {"Author", "Ann"}, {"Title", "own"}, {"tel/fax \"1\"", "7"}, {"author", ""}};
  for (const auto& [name, value] : kCases) EXPECT_EQ(FindDocumentProperty(package, name), value.View()) << name.View();
}

}  // namespace
}  // namespace qox::OOXML
