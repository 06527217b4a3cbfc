// Tracked changes and comments
#include <gtest/gtest.h>

#include <set>

#include "ooxml/word/test/WordFile.h"

namespace qox::OOXML {
namespace {

// Deleted text stands in w:delText and not in w:t. The first letter of the name decides, so ins
// gives t and del gives delText.
std::string Change(const std::string& name, const std::string& text, const std::string& author = "Ann") {
  const std::string element = name[0] == 'i' ? "t" : "delText";
  return "<w:" + name + " w:author='" + author + "'><w:r><w:" + element + ">" + text + "</w:" + element +
         "></w:r></w:" + name + ">";
}

TEST(WordReview, ChangesAreMarkedOrAccepted) {
  // Properties of a paragraph whose mark is deleted, which is apart from the deletion of its text.
  const std::string gone = "<w:rPr><w:del w:author='Bob'/></w:rPr>";
  WordFile file(Paragraph(MakeRun("a") + Change("ins", "b") + Change("del", "c", "Bob")) +
                Paragraph(Change("del", "all"), gone) + Paragraph(MakeRun("d"), gone) + Paragraph(MakeRun("e")) +
                "<w:tbl><w:tr><w:trPr><w:del/></w:trPr><w:tc>" + Paragraph(MakeRun("f")) + "</w:tc></w:tr></w:tbl>");
  const auto shown = file.Read();
  // While changes are shown, nothing is left out and no paragraphs are joined, not even where the
  // mark between them is deleted.
  EXPECT_EQ(Describe(shown->GetBody()), "[abc][all][d][e][[[[f]]]]");
  const auto* inserted = Layout::As<Layout::TextRun>(Layout::AsNode(shown->GetBody().First())->First()->Next());
  const auto* removed = Layout::As<Layout::TextRun>(inserted->Next());
  EXPECT_EQ(inserted->style->Get<&Layout::ResolvedFormat::underline>(), Layout::Underline::plain);
  EXPECT_EQ(removed->style->GetFlags() & Layout::e_strike, Layout::e_strike);
  // The run b is by Ann and c by Bob, and the two must not look alike.
  EXPECT_NE(inserted->style->Get<&Layout::ResolvedFormat::color>(),
            removed->style->Get<&Layout::ResolvedFormat::color>());
  file.options.shows_changes = false;
  // With the changes accepted, c is gone, and so is the paragraph whose text and mark are both
  // deleted. The paragraph d has lost only its mark, so it runs on into e. The table goes with its
  // single row.
  EXPECT_EQ(Describe(file.Read()->GetBody()), "[ab][de]");
}

// A section ends in the properties of its last paragraph, so it goes when the mark of that
// paragraph is deleted. Its text then belongs to the next section and takes the layout of that
// one: 2 columns and not 3.
TEST(WordReview, SectionsJoinWhereTheirEndIsGone) {
  WordFile file(Paragraph(MakeRun("a"), "<w:rPr><w:del/></w:rPr><w:sectPr><w:cols w:num='3'/></w:sectPr>") +
                Paragraph(MakeRun("b")) + "<w:sectPr><w:cols w:num='2'/></w:sectPr>");
  EXPECT_EQ(Layout::As<Layout::Section>(file.Read()->First())->columns.count, 3u);
  file.options.shows_changes = false;
  const auto joined = file.Read();
  EXPECT_EQ(joined->First(), joined->Last());
  EXPECT_EQ(joined->GetBody().columns.count, 2u);
  EXPECT_EQ(Describe(joined->GetBody()), "[ab]");
}

// Here w:ins and w:del stand around whole paragraphs and tables instead of runs. What they hold
// must still be marked as new or removed, and the section breaks inside must work while changes
// are shown.
TEST(WordReview, ChangesMayHoldWholeParagraphs) {
  WordFile file(Paragraph(MakeRun("a")) + "<w:ins>" +
                Paragraph(MakeRun("b"), "<w:sectPr><w:cols w:num='2'/></w:sectPr>") +
                "</w:ins><w:del><w:tbl><w:tr><w:tc>" + Paragraph(MakeRun("c")) + "</w:tc></w:tr></w:tbl>" +
                Paragraph(MakeRun("d"), "<w:sectPr/>") + "</w:del>" + Paragraph(MakeRun("e")) +
                "<w:sectPr><w:cols w:num='3'/></w:sectPr>");
  std::string shown;
  const auto document = file.Read();
  // Sections come before their content in this walk, so 2ab+ reads as a section of two columns
  // with a and the inserted b. The removed c and d follow in a section of one column, then e in
  // one of three.
  for (const Layout::Element* at = document.get(); at; at = Layout::NextInTree(*at, *document)) {
    const auto* section = Layout::As<Layout::Section>(at);
    if (section) shown += std::to_string(section->columns.count);
    const auto* run = Layout::As<Layout::TextRun>(at);
    if (!run) continue;
    const bool is_new = run->style->Get<&Layout::ResolvedFormat::underline>() == Layout::Underline::plain;
    shown += run->text + (is_new ? "+" : run->style->GetFlags() & Layout::e_strike ? "-" : "");
  }
  EXPECT_EQ(shown, "2ab+1c-d-3e");
  file.options.shows_changes = false;
  const auto accepted = file.Read();
  // The removed section is gone together with its break, so e directly follows the section of a
  // and b and keeps its own 3 columns.
  EXPECT_EQ(Describe(*Layout::AsNode(accepted->First())), "[a][b]");
  EXPECT_EQ(Describe(accepted->GetBody()), "[e]");
  EXPECT_EQ(accepted->GetBody().columns.count, 3u);
}

// Range 1 has no end mark and so lasts until its reference, over b and c into the next paragraph.
// Comment 2 answers 1 and is not marked in the text itself. Comment 3 has no range and the range
// of 4 is empty, so each gets a run of its own to hang on.
TEST(WordReview, CommentsKnowTheirTextsAndThreads) {
  const auto mark = [](const std::string& name, int id) {
    return "<w:" + name + " w:id='" + std::to_string(id) + "'/>";
  };
  WordFile file(Paragraph(MakeRun("a") + mark("commentRangeStart", 1) + mark("commentRangeStart", 2) + MakeRun("b")) +
                Paragraph(MakeRun("c") + "<w:r>" + mark("commentReference", 1) + "</w:r>" + MakeRun("d") + "<w:r>" +
                          mark("commentReference", 3) + "</w:r>" + mark("commentRangeStart", 4) +
                          mark("commentRangeEnd", 4) + "<w:r>" + mark("commentReference", 4) + "</w:r>"));
  // The id must have one digit: with the seven zeros it makes the eight digits of w14:paraId, by
  // which commentsExtended links an answer to its parent.
  const auto comment = [](const std::string& id) {
    return "<w:comment w:id='" + id + "' w:author='Ann'><w:p w14:paraId='0000000" + id +
           "' xmlns:w14='http://schemas.microsoft.com/office/word/2010/wordml'>" + MakeRun("text") +
           "</w:p></w:comment>";
  };
  file.Add("comments", "comments", comment("1") + comment("2") + comment("3") + comment("4"));
  file.AddRaw("commentsExtended",
              "<x:commentsEx xmlns:x='http://schemas.microsoft.com/office/word/2012/wordml'>"
              "<x:commentEx x:paraId='00000002' x:paraIdParent='00000001' x:done='1'/></x:commentsEx>");
  EXPECT_TRUE(file.Read()->comments.empty());
  file.options.shows_comments = true;
  const auto document = file.Read();
  EXPECT_EQ(document->comments.at(2).answers, 1);
  EXPECT_NE(document->comments.at(2).rich_text.find(">text</span>"), std::string::npos);
  EXPECT_TRUE(document->comments.at(2).is_resolved);
  std::string found;
  for (const Layout::Element* at = document.get(); at; at = Layout::NextInTree(*at, *document))
    if (const auto* run = Layout::As<Layout::TextRun>(at)) {
      // The runs made for comments without text begin with a byte beyond ASCII and are written as
      // a dash, so -3 is such a run with comment 3.
      found += run->text[0] & 0x80 ? "-" : run->text;
      for (const int32_t id : run->style->Get<&Layout::ResolvedFormat::comments>()) found += std::to_string(id);
    }
  EXPECT_EQ(found, "ab1c1d-3-4");
}

// All 150 ranges cover the same word, but a run may carry at most 101 comments. The others have to
// turn up on further runs, so the ids are gathered over the whole document, in a set because one
// may occur on several runs.
TEST(WordReview, NoCommentIsLostWhereManyAreAboutOneText) {
  const auto repeat = [](const std::string& begin, const std::string& end) {
    std::string all;
    for (int i = 0; i < 150; ++i) all += begin + std::to_string(i) + end;
    return all;
  };
  WordFile file(Paragraph(repeat("<w:commentRangeStart w:id='", "'/>") + MakeRun("text") +
                          repeat("<w:commentRangeEnd w:id='", "'/>")));
  file.Add("comments", "comments", repeat("<w:comment w:id='", "'><w:p/></w:comment>"));
  file.options.shows_comments = true;
  const auto document = file.Read();
  std::set<int32_t> placed;
  for (const Layout::Element* at = document.get(); at; at = Layout::NextInTree(*at, *document))
    if (const auto* run = Layout::As<Layout::TextRun>(at)) {
      const auto& comments = run->style->Get<&Layout::ResolvedFormat::comments>();
      EXPECT_LE(comments.size(), 101u);
      placed.insert(comments.begin(), comments.end());
    }
  EXPECT_EQ(placed.size(), 150u);
}

}  // namespace
}  // namespace qox::OOXML
