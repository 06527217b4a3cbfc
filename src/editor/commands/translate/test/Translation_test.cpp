#include "editor/commands/translate/Translation.h"

#include <gtest/gtest.h>

#include "sdf/test/TextObjects.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF::Editor {
namespace {

struct TranslationTest : testing::Test, TextObjects {
  TranslationTest() {
    doc = pdf.GetHandle();
    SDF::Obj* const page = Make(
        "<</Type /Page /MediaBox [0 0 400 400] /Resources <</Font <</F <</Type /Font /Subtype /Type1 "
        "/BaseFont /Helvetica /Encoding /WinAnsiEncoding>> >> >> >>");
    page->Put("Contents",
              MakeStream("",
                         "BT /F 10 Tf 12 TL 50 300 Td (The quick brown fox jumps over the ) Tj 1 0 0 rg (lazy) Tj 0 g "
                         "( dog and runs) Tj (into the wood, where it sleeps until the next day) ' (begins and the sun "
                         "is high above all of the trees.) ' 0 -40 Td (The end) Tj ET"));
    pdf.PagePushBack(Page(page));
  }

  std::string GetPageText() const {
    Text::TextExtractor extractor;
    extractor.Begin(pdf.GetPage(1), nullptr, 0);
    return extractor.GetAsText(false).ConvertToUtf8();
  }

  ImportResult Import(const std::string& file) {
    EditSession& session = doc->Part<EditSession>();
    const ImportResult result = ImportTranslation(session, file, {}, {1});
    session.Commit();
    return result;
  }

  PDFDoc pdf;
};

TEST_F(TranslationTest, ParagraphsKeepTheirStyles) {
  std::string file = ExportTranslation(pdf, {1}, {});
  const std::string source =
      "<source>The quick brown fox jumps over the <g id=\"1-1\" ctype=\"x-cstyle\">lazy</g> dog and runs into the "
      "wood, where it sleeps until the next day begins and the sun is high above all of the trees.</source>\n<target/>";
  const size_t place = file.find(source);
  ASSERT_NE(place, file.npos) << file;
  file.replace(
      place + source.size() - 9, 9,
      "<target>Der Fuchs springt vor den <g id='1-1'>faulen</g> Hund, der im Wald liegt, bis es Tag wird.</target>");
  const ImportResult result = Import(file);
  EXPECT_EQ(result.placed, 1);
  EXPECT_EQ(result.lost, 0);
  EXPECT_EQ(GetPageText(), "Der Fuchs springt vor den faulen Hund, der im Wald\nliegt, bis es Tag wird.\nThe end\n");
  EXPECT_NE(ExportTranslation(pdf, {1}, {}).find("ctype=\"x-cstyle\">faulen</g> Hund, der"), file.npos);
}

TEST_F(TranslationTest, FindsParagraphsByTheirText) {
  const std::string begin = "<xliff version='2.0'><file><unit id='a'><segment><source>",
                    end = "</segment></unit></file></xliff>";
  EXPECT_EQ(Import(begin + "The end</source><target>Fin</target>" + end).placed, 1);
  EXPECT_NE(GetPageText().find("Fin\n"), std::string::npos);
  EXPECT_THROW(Import(begin + "The end</source><target>Ende</target>" + end), EditError);
  EXPECT_THROW(Import("<xliff/>"), EditError);
}

}  // namespace
}  // namespace qox::PDF::Editor
