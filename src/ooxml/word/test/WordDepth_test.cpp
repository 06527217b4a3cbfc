// What lies deep in each other, on the stack that the threads of small systems have.
#include <pthread.h>

#include "layout/paginate/pages/Pagination.h"
#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr size_t kSmallStack = 8 << 20;  // sanitizers need more
#else
constexpr size_t kSmallStack = 512 << 10;
#endif

// Entry of the thread, which gets the WordFile as a bare pointer. Reading and paginating both
// happen here, so the recursion of either has to fit into the small stack.
void* MakePages(void* file) {
  const std::shared_ptr<const Layout::FlowDocument> document = static_cast<WordFile*>(file)->Read();
  Layout::iContentHandler nobody;
  RunInfo info;
  const Layout::PageTotals totals;
  Layout::Pagination pages(*document, nobody, info, totals);
  // Nine pages at most, so that a document with a great many pages doesn't hold up the test.
  for (int i = 0; i < 9 && pages.PaginateNextPage(); ++i) {
  }
  return nullptr;
}

// Joins before it returns, since the thread uses the caller's file. A stack that overflows ends
// the whole process instead of failing one check.
void RunOnSmallStack(WordFile& file) {
  pthread_t thread;
  pthread_attr_t small;
  pthread_attr_init(&small);
  pthread_attr_setstacksize(&small, kSmallStack);
  ASSERT_EQ(pthread_create(&thread, &small, MakePages, &file), 0);
  pthread_join(thread, nullptr);
  pthread_attr_destroy(&small);
}

// Wraps the text from the inside out: two levels of "(1+" and ")" around 1 give (1+(1+1)).
std::string Nest(const std::string& begin, const std::string& end, int levels,
                 std::string text = Paragraph(MakeRun("x"))) {
  for (int i = 0; i < levels; ++i) text = begin + text + end;
  return text;
}

TEST(WordDepth, TablesAndBoxes) {
  const std::string box =
      "<w:p><w:r><w:drawing><wp:inline xmlns:wp='http://schemas.openxmlformats.org/drawingml/2006/"
      "wordprocessingDrawing'><wp:extent cx='900000' cy='900000'/><a:graphic "
      "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main'><a:graphicData><wps:wsp "
      "xmlns:wps='http://schemas.microsoft.com/office/word/2010/wordprocessingShape'><wps:spPr><a:xfrm><a:off x='0' "
      "y='0'/><a:ext cx='900000' cy='900000'/></a:xfrm><a:prstGeom "
      "prst='rect'/></wps:spPr><wps:txbx><w:txbxContent>";
  const std::string box_end =
      "</w:txbxContent></wps:txbx><wps:bodyPr/></wps:wsp></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>"
      "</w:p>";
  // Each table adds three elements, so 300 of them are 900 deep, still below the limit of 1000
  // that LostTextGivesAWarning expects. The boxes are all of one size, so each is too large for
  // the one around it.
  WordFile tables(Nest("<w:tbl><w:tr><w:tc>", "</w:tc></w:tr></w:tbl>", 300)), boxes(Nest(box, box_end, 80));
  RunOnSmallStack(tables);
  RunOnSmallStack(boxes);  // which are cut at their ends: that must not take twice the time for each level
}

TEST(WordDepth, RunsAndFields) {
  for (const std::string name : {"w:r", "w:fldSimple"}) {
    // The y behind the nested runs shows that reading goes on properly after the way back up.
    WordFile file(Paragraph(Nest("<" + name + ">", "</" + name + ">", 900, MakeRun("x")) + MakeRun("y")));
    RunOnSmallStack(file);
    EXPECT_EQ(Describe(file.Read()->GetBody()), "[xy]");
  }
}

TEST(WordDepth, BracketsInFields) {
  WordFile file(
      Paragraph("<w:fldSimple w:instr='= " + Nest("(1+", ")", 250, "1") + "'>" + MakeRun("old") + "</w:fldSimple>"));
  RunOnSmallStack(file);
  // The 250 brackets add 1 each to the innermost 1.
  EXPECT_EQ(Describe(file.Read()->GetBody()), "[251]");
}

TEST(WordDepth, ChangesInFormulas) {
  WordFile file(Paragraph("<m:oMath xmlns:m='http://schemas.openxmlformats.org/officeDocument/2006/math'><m:r>" +
                          Nest("<w:ins>", "</w:ins>", 900, "<m:t>x</m:t>") + "</m:r></m:oMath>"));
  RunOnSmallStack(file);
}

TEST(WordDepth, DocumentsThatMultiplyInEachOther) {
  std::string inner = WordFile(Paragraph(MakeRun("x"))).Save(), chunks;
  for (int i = 0; i < 20; ++i) chunks += "<w:altChunk r:id='rId1'/>";
  // Each file holds the one before it 20 times but stores it once, so it stays small while its
  // content grows to 20 to the fifth, or 3200000 paragraphs. Only the outermost is read, and it
  // has to stop early with a warning.
  for (int level = 0; level < 5; ++level) {
    WordFile file(chunks);
    file.AddChunk("rId1", "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml", inner);
    inner = file.Save();
    if (level < 4) continue;
    file.Read();  // three million pages would take hours
    EXPECT_FALSE(file.info.warnings.empty());
  }
}

TEST(WordDepth, DocumentsNamedManyTimes) {
  std::string text, chunks;
  // Here nothing lies deep: 1000 references to 1000 paragraphs would make a million on a single
  // level, so a limit on depth alone wouldn't help.
  for (int i = 0; i < 1000; ++i) text += Paragraph(MakeRun("x"));
  for (int i = 0; i < 1000; ++i) chunks += "<w:altChunk r:id='rId1'/>";
  WordFile file(chunks);
  file.AddChunk("rId1", "application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml",
                WordFile(text).Save());
  const auto document = file.Read();
  EXPECT_FALSE(file.info.warnings.empty());
  EXPECT_TRUE(document->GetBody().First()) << "the first ones stay";
}

TEST(WordDepth, LostTextGivesAWarning) {
  // Two elements for each level make 1200, which is beyond the limit. The loss must be told once
  // and not for each element.
  WordFile file(Nest("<w:sdt><w:sdtContent>", "</w:sdtContent></w:sdt>", 600));
  file.Read();
  EXPECT_EQ(file.info.warnings,
            std::vector<std::string>{"/word/document.xml: What lies more than 1000 elements deep is left out"});
}

TEST(WordDepth, NotesInNotes) {
  const auto refer = [](int id) { return "<w:r><w:footnoteReference w:id='" + std::to_string(id) + "'/></w:r>"; };
  std::string notes;
  // Each note refers to the next, up to 4999, whose reference finds no note. Following the chain
  // by recursion would take a piece of the stack for each of them.
  for (int id = 1; id < 5000; ++id)
    notes += "<w:footnote w:id='" + std::to_string(id) + "'>" + Paragraph(refer(id + 1)) + "</w:footnote>";
  WordFile file(Paragraph(refer(1)));
  file.Add("footnotes", "footnotes", notes);
  RunOnSmallStack(file);
}

}  // namespace
}  // namespace qox::OOXML
