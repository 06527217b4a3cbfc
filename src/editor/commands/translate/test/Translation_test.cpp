/*
 * Takes small pages through export and import, and compares the files, the counts and the text
 * that the page has afterwards. The fixture makes a document of one page with two paragraphs.
 * Tests append pages of their own and often drop the first one, because the helpers look at page 1
 * alone. Import also commits what it has placed, so tests of waiting edits or of several pages
 * call ImportTranslation themselves. Ids of paragraphs join page and place: 100002 is the second
 * paragraph of page 1, and 200001 the first of page 2.
 */
#include "editor/commands/translate/Translation.h"

#include <gtest/gtest.h>

#include "editor/formats/Preferences.h"
#include "editor/translate/PlainTranslation.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/test/TextObjects.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF::Editor {
namespace {

struct TranslationTest : testing::Test, TextObjects {
  TranslationTest() {
    // Has to come before AddPage, whose objects are made in this document.
    doc = pdf.GetHandle();
    // Three lines that are 12 apart make the first paragraph, and the step of 40 begins the second
    // one. The ' operator goes to the next line by the leading from TL. Only "lazy" is red, so the
    // first paragraph has exactly one stretch with a style of its own.
    AddPage(
        "BT /F 10 Tf 12 TL 50 300 Td (The quick brown fox jumps over the ) Tj 1 0 0 rg (lazy) Tj 0 g "
        "( dog and runs) Tj (into the wood, where it sleeps until the next day) ' (begins and the sun "
        "is high above all of the trees.) ' 0 -40 Td (The end) Tj ET");
  }

  // Appends the page at the end, so the first call of a test makes page 2. The font is a plain
  // Helvetica that isn't embedded, which leaves the letters of WinAnsi for translations, not just
  // those on the page.
  void AddPage(const std::string& content) {
    SDF::Obj* const page = Make(
        "<</Type /Page /MediaBox [0 0 400 400] /Resources <</Font <</F <</Type /Font /Subtype /Type1 "
        "/BaseFont /Helvetica /Encoding /WinAnsiEncoding>> >> >> >>");
    page->Put("Contents", MakeStream("", content));
    pdf.PagePushBack(Page(page));
  }

  // Reads page 1 at the time of the call. Tests see a later page by removing the ones before it.
  std::string GetPageText() const {
    Text::TextExtractor extractor;
    extractor.Begin(pdf.GetPage(1), nullptr, 0);
    return extractor.GetAsText(false).ConvertToUtf8();
  }

  std::string Export() const { return ExportTranslation({.pages = {1}, .settings = {.doc = pdf}}); }

  // When the import throws, Commit is not reached, and a test that wants to know what is left in
  // the session has to commit itself.
  TranslationCounts Import(const std::string& file, const TranslationSettings& settings = {}) {
    EditSession& session = doc->Part<EditSession>();
    const TranslationCounts counts = ImportTranslation(session, file, {1}, settings);
    session.Commit();
    return counts;
  }

  PDFDoc pdf;
};

TEST_F(TranslationTest, ParagraphsKeepTheirStyles) {
  std::string file = Export();
  const std::string source =
      "<source>The quick brown fox jumps over the <g id='100001-1' ctype='x-cstyle'>lazy</g> dog and runs into the "
      "wood, where it sleeps until the next day begins and the sun is high above all of the trees.</source>\n<target/>";
  const size_t place = file.find(source);
  ASSERT_NE(place, file.npos) << file;
  // The last 9 letters of the source string are "<target/>", so this puts the translation in place
  // of the empty target and leaves the source before it as it was exported.
  file.replace(place + source.size() - 9, 9,
               "<target>Der Fuchs springt vor den <g id='100001-1'>faulen</g> Hund, der im Wald liegt, bis es Tag "
               "wird.</target>");
  const TranslationCounts result = Import(file);
  // The second paragraph still has its empty target. It counts neither as placed nor as lost.
  EXPECT_EQ(result.placed, 1);
  EXPECT_EQ(result.lost, 0);
  // The translation is broken into lines anew: three lines have become two, and the paragraph
  // behind them is still there.
  EXPECT_EQ(GetPageText(), "Der Fuchs springt vor den faulen Hund, der im Wald\nliegt, bis es Tag wird.\nThe end\n");
  // A second export shows that the red went over to the translated word, which the bare text can't
  // tell.
  EXPECT_NE(Export().find("ctype='x-cstyle'>faulen</g> Hund, der"), file.npos);
  // The content has the words in their order, too.
  const std::vector<unsigned char> bytes = Filters::ReadAll(*pdf.GetPage(1).GetContents()->GetDecodedStream());
  const std::string content(bytes.begin(), bytes.end());
  EXPECT_LT(content.find("vor"), content.find("faulen"));
  EXPECT_LT(content.find("faulen"), content.find("Hund"));
}

// Such as bullets of old fonts
TEST_F(TranslationTest, GlyphsWithoutNamesStay) {
  AddPage("BT /T 10 Tf 50 300 Td (\\020) Tj /F 10 Tf ( The end) Tj ET");
  // Now the new page is page 1, where Export and Import look.
  pdf.PageRemove(pdf.GetPageIterator(1));
  // The octal \020 above is code 16, which this font calls a16. That name tells no letter, so the
  // text has U+FFFD in its place. The glyph itself is a filled square.
  SDF::Obj* const font = Make(
      "<</Type /Font /Subtype /Type3 /FontMatrix [0.001 0 0 0.001 0 0] /FontBBox [0 0 500 500] /CharProcs <<>> "
      "/Encoding <</Differences [16 /a16]>> /FirstChar 16 /LastChar 16 /Widths [500]>>");
  font->FindObj("CharProcs")->Put("a16", MakeStream("", "500 0 0 0 500 500 d1 0 0 500 500 re f"));
  pdf.GetPage(1).GetSDFObj()->FindObjWithPath("Resources/Font")->Put("T", font);
  const std::string begin = "<xliff version='2.0'><file><unit id='a'><segment><source>\uFFFD The end</source><target>",
                    end = "</target></segment></unit></file></xliff>";
  // The source has one such glyph, and the target can take it over. The second one in the target
  // has nothing to stand for and counts as missing.
  EXPECT_EQ(Import(begin + "\uFFFD Fin \uFFFD" + end).missing_letters, 1u);
  // It finds the same source again, so the import before it must have left the paragraph alone.
  EXPECT_EQ(Import(begin + "\uFFFD Fin" + end).missing_letters, 0u);
  EXPECT_NE(Export().find("\uFFFD Fin<"), std::string::npos) << Export();
}

// Import gets only page 1, yet the text must run on into the frame of the following page, which
// the first frame names by NextID.
TEST_F(TranslationTest, TextGoesOnOnTheNextPage) {
  // The frame goes from 310 down to about 286, which is room for the two lines it has. The longer
  // translation needs more.
  AddPage(
      "BT /F 10 Tf 50 300 Td /MirokObject <</Type /Galley /ID 7 /NextID 8 /NextPg 1 /Quad [50 310 50 286 180 310 180 "
      "283]>> DP /MirokObject <</Type /Para /Name /Para1-1>> DP (The quick brown fox jumps) Tj 0 -12 Td (over the lazy "
      "dog.) Tj ET");
  AddPage(
      "BT /F 10 Tf 50 300 Td /MirokObject <</Type /Galley /ID 8 /Quad [50 310 50 220 180 310 180 220]>> DP "
      "/MirokObject <</Type /Para /Name /Para2-1>> DP (It sleeps.) Tj ET");
  pdf.PageRemove(pdf.GetPageIterator(1));
  Import(
      "<xliff version='2.0'><file><unit id='a'><segment><source>The quick brown fox jumps over the lazy dog.</source>"
      "<target>Der schnelle braune Fuchs springt munter hinweg, und zwar vor dem faulen Hund.</target></segment></unit>"
      "</file></xliff>");
  // The end of the translation must not stay on page 1, below or outside its frame.
  EXPECT_EQ(GetPageText().find("Hund"), std::string::npos) << GetPageText();
  // Removing page 1 moves the next page to where GetPageText reads. There the rest has to stand
  // before the text that was on that page already.
  pdf.PageRemove(pdf.GetPageIterator(1));
  EXPECT_NE(GetPageText().find("Hund.\nIt sleeps."), std::string::npos) << GetPageText();
}

// Programs for translators drop blanks at the ends of marked words.
TEST_F(TranslationTest, BlanksStandBetweenStyles) {
  AddPage("BT /F 10 Tf 50 300 Td 1 0 0 rg (Red ) Tj 0 1 0 rg (green ) Tj 0 0 1 rg (and all the blue) Tj ET");
  const std::string file = ExportTranslation({.pages = {2}, .settings = {.doc = pdf}});
  // The blank behind "Red" lies inside the red string on the page, but must be written between the
  // two marks. The blue text has no mark of its own, so its blank simply stands before "and".
  EXPECT_NE(file.find("'>Red</g> <g id='200001-2' ctype='x-cstyle'>green</g> and all"), file.npos) << file;
}

TEST_F(TranslationTest, ExportsEditsThatAreStillToBeCommitted) {
  // Doesn't go through Import, which would commit. The story has to stay in the session as a
  // changed one, since Export takes such a story instead of reading the page.
  ImportTranslation(doc->Part<EditSession>(), "<DOC><STORY><p id='100002'>The <b>new</b> end</p></STORY></DOC>", {1},
                    {});
  const std::string file = Export();
  EXPECT_NE(file.find("The <g id='100002-1' ctype='x-cstyle'>new</g> end"), file.npos) << file;
  // The bold font exists only in the edit so far, and the table of fonts has to name it already.
  EXPECT_NE(file.find("fweight=\"bold\""), file.npos) << file;
}

TEST_F(TranslationTest, FindsParagraphsByTheirText) {
  const std::string begin = "<xliff version='2.0'><file><unit id='a'><segment><source>",
                    end = "</segment></unit></file></xliff>";
  // Invisible signs may stand alone.
  EXPECT_EQ(Import(begin + "The end</source><target>La \u200B fin</target>" + end).placed, 1);
  EXPECT_NE(GetPageText().find("La fin\n"), std::string::npos);
  // The paragraph now says "La fin", so its old source is no longer found. A file that finds no
  // place at all is an error and not just a count.
  EXPECT_THROW(Import(begin + "The end</source><target>Ende</target>" + end), EditError);
  EXPECT_THROW(Import("<xliff/>"), EditError);
  // 900001 means paragraph 1 of page 9.
  EXPECT_THROW(Import("<DOC><STORY><p id='900001'>Fin</p></STORY></DOC>"), EditError);  // there is no page 9
  // Marks that are 20,000 levels deep have to end in an EditError. Running out of stack would end
  // the whole test program instead.
  std::string levels = "The end</source><target>";
  for (int i = 0; i < 20'000; ++i) levels += "<g>";
  levels += "Fin";
  for (int i = 0; i < 20'000; ++i) levels += "</g>";
  EXPECT_THROW(Import(begin + levels + "</target>" + end), EditError);
  EXPECT_THROW(Import(begin + "The end</source><target>" + std::string(200'000, 'x') + "</target>" + end), EditError);
}

TEST_F(TranslationTest, UntranslatedTextsTakeOneParagraphEach) {
  AddPage("BT /F 10 Tf 50 300 Td (The end) Tj ET");
  const std::string file =
      "<xliff version='2.0'><file><unit id='a'><segment><source>The end</source><target/></segment><segment>"
      "<source>The end</source><target>Fin</target></segment></unit></file></xliff>";
  // Both pages say "The end". The segment without a translation uses up one of the paragraphs, and
  // the other is left for "Fin", so exactly one is placed.
  EXPECT_EQ(ImportTranslation(doc->Part<EditSession>(), file, {1, 2}, {}).placed, 1u);
}

// Other programs number styles as they like: the source tells which is meant.
TEST_F(TranslationTest, TakesFilesOfOtherPrograms) {
  const std::string begin = "<xliff version='1.2'><file><body><trans-unit id='p1-77'><source>",
                    end = "</target></trans-unit></body></file></xliff>";
  // Here 77-5 marks the black text and "lazy" has no mark, the reverse of what Export writes. So
  // "rouge" without a mark has to become red, and the marked words black.
  Import(begin +
         "<g id='77-5'>The quick brown fox jumps over the </g>lazy<g id='77-5'> dog and runs into the wood, where it "
         "sleeps until the next day begins and the sun is high above all of the trees.</g></source><target>rouge <g "
         "id='77-5'>noir et noir</g>" +
         end);
  const std::string file = Export();
  // In the own export black is the usual style again and has no mark, while red has one.
  EXPECT_NE(file.find("'>rouge</g> noir et noir"), file.npos) << file;
}

TEST_F(TranslationTest, WritesAndReadsOwnTemplates) {
  const Preferences preferences(
      "MIROK PREFS\nOWNER:x\nVERSION:1\n"
      "[DOC MARKUP]\nStart=<DOC><STORY galley_ids='1'>;\nEnd=</STORY></DOC>;\n[-- END --]\n"
      "[COLOUR]\nStart=<span style='color:#[COLOUR]'>;\nEnd=</span>;\n[-- END --]\n"
      "[PARA MARKUP]\nStart=<p id='[FID]' x='[POSX in]'>;\nEnd=</p>;\n[-- END --]\n");
  std::string file =
      ExportTranslation({.pages = {1}, .settings = {.doc = pdf}, .markups = ExportTemplate(preferences)});
  // The text begins at 50 points, and 50 / 72 inches are 0.694, written as 0.69. The red of
  // "lazy", 1 0 0, becomes ff0000.
  EXPECT_NE(
      file.find("<p id='100001' x='0.69'>The quick brown fox jumps over the <span style='color:#ff0000'>lazy</span>"),
      file.npos)
      << file;
  EXPECT_NE(file.find("<p id='100002' x='0.69'>The end</p></STORY></DOC>"), file.npos) << file;
  // The file has only the second paragraph. With removes_others the first one has to go, so "Fin
  // ici" is all that remains on the page.
  const TranslationCounts counts = Import(
      "<DOC><STORY><p id='100002'>Fin <a href='example.org'>ici</a></p></STORY></DOC>", {.removes_others = true});
  EXPECT_EQ(counts.placed, 1u);
  EXPECT_EQ(GetPageText(), "Fin ici\n");
  ASSERT_EQ(pdf.GetPage(1).GetNumAnnots(), 1u);
  // The address in the file has no scheme, and the link gets one.
  EXPECT_STREQ(pdf.GetPage(1).GetAnnot(0)->FindObjWithPath("A/URI")->GetUTF8String().c_str(), "http://example.org");
}

// A source that was changed may be one of those that the file seems not to have.
TEST_F(TranslationTest, RemovesNothingWhileSourcesAreMissing) {
  const std::string old = GetPageText();
  // Ends in the middle of the target's tag, so that each import can go on with an empty target or
  // with a translated one.
  const std::string begin =
                        "<xliff version='1.2'><file><body><trans-unit id='p1-100002'><source>The end</source><target",
                    next = "</trans-unit><trans-unit id='p1-100001'><source>The quick fox</source><target>Renard",
                    end = "</target></trans-unit></body></file></xliff>";
  // The source "The quick fox" isn't on the page, though its id is that of the first paragraph.
  // The other target is empty, so nothing can be placed, and the import fails.
  EXPECT_THROW(Import(begin + "/>" + next + end, {.removes_others = true}), EditError);
  // Import threw before its own Commit. Committing here would bring to light any removal that was
  // left in the session.
  doc->Part<EditSession>().Commit();
  EXPECT_EQ(GetPageText(), old);
  // Now one translation finds its place and the import goes through. The lost one still keeps the
  // first paragraph from being removed.
  EXPECT_EQ(Import(begin + ">Fin</target>" + next + end, {.removes_others = true}).lost, 1u);
  EXPECT_NE(GetPageText().find("The quick brown fox"), std::string::npos);
}

// After another one has gone, too
TEST_F(TranslationTest, OwnTemplatesFindParagraphsThatMoved) {
  ExportedTexts texts(*doc);
  // Stands for an earlier export, in which "The end" was the second paragraph of page 1.
  texts.Note(1, 2, GetParagraphKey(U"The end"));
  texts.Save();
  AddPage("BT /F 10 Tf 50 300 Td (The end) Tj ET");
  // On the page that is left, "The end" is the first and only paragraph. The id 100002 points to
  // nothing there, and just the noted text can lead to it.
  pdf.PageRemove(pdf.GetPageIterator(1));
  const auto import = [this](const std::string& text) {
    return Import("<DOC><STORY><p id='100002'>" + text + "</p></STORY></DOC>").placed;
  };
  EXPECT_EQ(import("Fin"), 1u);
  EXPECT_EQ(GetPageText(), "Fin\n");
  // The page says "Fin" by now, not the text that was noted, and the same id must still find it.
  EXPECT_EQ(import("Ende"), 1u);
  EXPECT_EQ(GetPageText(), "Ende\n");
}

// Codes stand for the markups, and a table for the names of fonts.
TEST_F(TranslationTest, WritesAndReadsPlainText) {
  const std::string head = "MIROK PREFS\nOWNER:x\nVERSION:1\n";
  // Export writes with these codes, and the markups below turn the same codes back. Prefix and
  // Suffix there have to match what Start writes here, such as 1P and P1 around the id.
  const Preferences codes(head +
                          "[DOC MARKUP]\nStart=1D00D1;\n[-- END --]\n[PARA MARKUP]\nStart=1P[FID]P1;\n[-- END --]\n"
                          "[FONT MARKUP]\nStart=1F[FONTID]F1;\n[-- END --]\n[FONTLUT]\nStart=x;\n[-- END --]\n");
  const Preferences markups(
      head +
      "[DOC MARKUP]\nPrefix=1D;\nSuffix=D1;\nStart=<DOC><STORY>;\nEnd=</STORY></DOC>;\n[-- END --]\n"
      "[PARA MARKUP]\nPrefix=1P;\nSuffix=P1;\nStart=<p id='[FID]'>;\nEnd=</p>;\n[-- END --]\n"
      "[FONT MARKUP]\nPrefix=1F;\nSuffix=F1;\nStart=<span style='font-family:[FONTNAME]'>;\nEnd=</span>;\n"
      "Nesting Level=1;\n[-- END --]\n");
  std::string file = ExportTranslation({.pages = {1}, .settings = {.doc = pdf}, .markups = ExportTemplate(codes)});
  // 1P100002P1 opens the paragraph and 1F0F1 chooses font 0, whose name stands in the table as
  // 0000Helvetica.
  const size_t place = file.find("1P100002P11F0F1The end1FONTS2\n0000Helvetica9F ");
  ASSERT_NE(place, file.npos) << file;
  EXPECT_TRUE(IsPlainTranslation(file));
  file.replace(file.find("The end"), 7, "Fin & <suite>");
  const std::string xml = ReadPlainTranslation(file, markups);
  // Signs that mean something in XML have to be escaped, since they are plain letters in the coded
  // text. The font's number has become its name.
  EXPECT_NE(xml.find("<p id='100002'><span style='font-family:Helvetica'>Fin &amp; &lt;suite&gt;</span></p>"), xml.npos)
      << xml;
  Import(xml);
  EXPECT_NE(GetPageText().find("Fin & <suite>\n"), std::string::npos) << GetPageText();
  // Codes within marked-up text don't make it plain.
  EXPECT_FALSE(IsPlainTranslation("<p>1D00D1</p>"));
  EXPECT_THROW(ReadPlainTranslation("1D00D1 text", markups), EditError);
}

}  // namespace
}  // namespace qox::PDF::Editor
