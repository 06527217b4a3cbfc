/*
 * Checks the filling of Word templates with JSON values by comparing the XML that comes out.
 * Fill() saves a small document, runs it through FillWordDocument() and unpacks one part of the
 * resulting archive; FillBody() narrows this to the content of the body. P() and R() write
 * paragraphs and runs for the input as well as for the expected output, so they have to match the
 * writer character by character. The last test needs no JSON: it takes real documents apart,
 * writes them back and compares them with a second, untouched copy.
 */
#include "ooxml/word/WordOutput.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "io/packages/ZipFile.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/StdFile.h"
#include "ooxml/word/test/WordFile.h"
#include "ooxml/word/write/FilledParts.h"

namespace qox::OOXML {
namespace {

std::string ReadText(Filters::Filter& stream) {
  const std::vector<unsigned char> bytes = Filters::ReadAll(stream);
  return {bytes.begin(), bytes.end()};
}

// A part of the filled document; empty: there is none
std::string Fill(const WordFile& file, StringRef json, const std::string& part = "word/document.xml") {
  const std::string bytes = file.Save();
  RunInfo info;
  const auto filled = FillWordDocument(Filters::ExtSharedBufInputFilter::CreateFromCopy(bytes.data(), bytes.size()), {},
                                       json, {}, info);
  filled->Seek(0, Filters::Filter::e_begin);
  Filters::zip::ZipFile archive(filled->CreateInputIterator());
  const auto* entry = archive.FindEntry(part.c_str());
  return entry ? ReadText(*archive.GetEntryStream(*entry)) : "";
}

std::string FillBody(const std::string& body, StringRef json) {
  std::string text = Fill(WordFile(body), json);
  // 8 is the length of the opening tag, which has to stand there without attributes.
  text = text.substr(text.find("<w:body>") + 8);
  return text.substr(0, text.find("</w:body>"));
}

// Empty properties leave out w:pPr altogether, since an empty element would already make the texts
// differ.
std::string P(const std::string& content, const std::string& properties = "") {
  return "<w:p>" + (properties.empty() ? "" : "<w:pPr>" + properties + "</w:pPr>") + content + "</w:p>";
}
// The text is not escaped, so a caller has to pass it as valid XML.
std::string R(const std::string& text, const std::string& properties = "") {
  return "<w:r>" + (properties.empty() ? "" : "<w:rPr>" + properties + "</w:rPr>") + "<w:t>" + text + "</w:t></w:r>";
}

// In the first case the tag is spread over two runs: the value takes the bold of the first, its
// line break becomes w:br, and the second run keeps only the exclamation mark. Paragraphs with
// nothing but if, else, loop or end tags vanish, and a missing value counts as false.
TEST(WordOutput, OnlyTextWithTagsChanges) {
  // The control is left open after w:sdtContent, so that a case can put its own runs inside and
  // close it.
  const std::string mark = "<w:bookmarkStart w:id=\"1\" w:name=\"here\"/>", end = "<w:bookmarkEnd w:id=\"1\"/>",
                    section = "<w:sectPr><w:pgSz w:w=\"5000\"/></w:sectPr>",
                    control =
                        "<w:sdt><w:sdtPr><w:id w:val=\"7\"/><w:dataBinding w:xpath=\"x\"/></w:sdtPr><w:sdtContent>";
  struct Case {
    std::string body;
    const char* json;
    std::string result;
  };
  // If only one end of a bookmark would survive, both go, as with the start inside the if that
  // fails. A filled control loses w:dataBinding but keeps its id. The section of the vanished
  // paragraph {{a}} moves to the paragraph x before it. Markdown adds its bold to the italics of
  // the tag, and its list item becomes a paragraph with a new list.
  const Case cases[] = {
      // A tag looks like its first piece.
      {P(R("Dear {{na", "<w:b/>") + "<w:proofErr w:type=\"spellStart\"/>" + R("me}}!", "<w:b/><w:noProof/>")),
       R"({"name":"Ann & Bob\nCo"})",
       P("<w:r><w:rPr><w:b/></w:rPr><w:t>Dear Ann &amp; Bob</w:t><w:br/><w:t>Co</w:t></w:r>"
         "<w:proofErr w:type=\"spellStart\"/>" +
         R("!", "<w:b/><w:noProof/>"))},
      {P(R("{{if a}}")) + P(R("one")) + P(R("{{else}}")) + P(R("two")) + P(R("{{endif}}")), "{}", P(R("two"))},
      // Bookmarks stand once, and the text of controls is no longer that of their data.
      {P(R("{{loop a}}")) + P(mark + R("x") + end) + P(R("{{endloop}}")), R"({"a":[{},{}]})",
       P(mark + R("x") + end) + P(R("x"))},
      {P(R("{{if a}}") + mark + R("{{endif}}x") + end), "{}", P(R("x"))},
      {P(control + R("{{a}}") + "</w:sdtContent></w:sdt>"), R"({"a":"x"})",
       P("<w:sdt><w:sdtPr><w:id w:val=\"7\"/></w:sdtPr><w:sdtContent>" + R("x") + "</w:sdtContent></w:sdt>")},
      // The properties of a section don't go with its last paragraph.
      {P(R("x")) + P(R("{{a}}"), section) + P(R("y")), "{}", P(R("x"), section) + P(R("y"))},
      {P(R("{{a}}", "<w:i/>")), R"({"a":{"markdown":"a **b**\n\n1. c"}})",
       P("<w:r><w:rPr><w:i/></w:rPr><w:t xml:space=\"preserve\">a </w:t></w:r>" + R("b", "<w:b/><w:bCs/><w:i/>")) +
           P(R("c", "<w:i/>"),
             "<w:numPr><w:ilvl w:val=\"0\"/><w:numId w:val=\"1\"/></w:numPr>"
             "<w:ind w:left=\"720\" w:hanging=\"360\"/>")},
  };
  for (const Case& one : cases) EXPECT_EQ(FillBody(one.body, one.json), one.result);
}

// Also more of them than one section can have, in a document whose text has no tags
TEST(WordOutput, AllHeadersAreFilled) {
  constexpr int kMany = 8;
  WordFile file(P(R("x")));
  for (int i = 1; i <= kMany; ++i) file.Add(std::to_string(i) + "/header", "hdr", P(R("{{a}}")));
  // Fill() hands back a single part, so the document is filled anew for each header.
  for (int i = 1; i <= kMany; ++i)
    EXPECT_NE(Fill(file, R"({"a":"y"})", "word/" + std::to_string(i) + "/header.xml").find(P(R("y"))),
              std::string::npos);
}

// A note that is repeated becomes another one, with its own text.
TEST(WordOutput, LoopsRepeatNotes) {
  const std::string reference = "<w:r><w:footnoteReference w:id=\"2\"/></w:r>";
  WordFile file(P(R("{{loop a}}")) + P(R("x") + reference) + P(R("{{endloop}}")) +
                P("<w:r><w:footnoteReference w:id=\"3\"/></w:r>"));
  file.Add(
      "footnotes", "footnotes",
      "<w:footnote w:id=\"2\">" + P(R("{{b}}")) + "</w:footnote><w:footnote w:id=\"3\">" + P(R("c")) + "</w:footnote>");
  // The two turns of the loop make notes 1 and 2, each with the b of its own turn, and the note
  // after the loop follows as 3.
  const std::string notes = Fill(file, R"({"a":[{"b":"1"},{"b":"2"}]})", "word/footnotes.xml");
  EXPECT_NE(notes.find("<w:footnote w:id=\"1\">" + P(R("1")) + "</w:footnote><w:footnote w:id=\"2\">" + P(R("2")) +
                       "</w:footnote><w:footnote w:id=\"3\">" + P(R("c"))),
            notes.npos)
      << notes;
}

// Each turn has a list with levels of its own, so that others of the document go on counting as they did.
TEST(WordOutput, LoopsBeginTheirListsAnew) {
  const auto item = [](const std::string& number) {
    return P(R("x"), "<w:numPr><w:ilvl w:val=\"0\"/><w:numId w:val=\"" + number + "\"/></w:numPr>");
  };
  WordFile file(P(R("{{loop a}}")) + item("4") + P(R("{{endloop}}")) + item("4"));
  file.Add("numbering", "numbering",
           "<w:abstractNum w:abstractNumId=\"2\"><w:lvl w:ilvl=\"0\"><w:start w:val=\"1\"/></w:lvl></w:abstractNum>"
           "<w:num w:numId=\"4\"><w:abstractNumId w:val=\"2\"/></w:num>");
  // The list after the loop keeps number 4, while the two turns get the new numbers 5 and 6.
  EXPECT_NE(Fill(file, R"({"a":[{},{}]})").find(item("5") + item("6") + item("4")), std::string::npos);
  const std::string lists = Fill(file, R"({"a":[{},{}]})", "word/numbering.xml");
  // A new number alone is not enough: 6 must also point to a definition of its own, here 4, and
  // not to the shared 2.
  EXPECT_NE(lists.find("<w:num w:numId=\"6\"><w:abstractNumId w:val=\"4\"/>"), lists.npos) << lists;
}

// Word takes the indents from a list that a paragraph names itself, not from its style.
TEST(WordOutput, ListsOfStylesKeepTheirIndents) {
  const std::string style = "<w:pStyle w:val=\"item\"/>";
  WordFile file(P(R("{{loop a}}")) + P(R("x"), style) + P(R("{{endloop}}")));
  file.Add("numbering", "numbering",
           "<w:abstractNum w:abstractNumId=\"2\"><w:lvl w:ilvl=\"0\"><w:start w:val=\"1\"/></w:lvl></w:abstractNum>"
           "<w:num w:numId=\"4\"><w:abstractNumId w:val=\"2\"/></w:num>");
  file.Add("styles", "styles",
           "<w:style w:type=\"paragraph\" w:styleId=\"item\"><w:name w:val=\"item\"/><w:pPr><w:numPr>"
           "<w:numId w:val=\"4\"/></w:numPr><w:ind w:left=\"1080\" w:hanging=\"200\"/></w:pPr></w:style>");
  // The turn gets list 5 instead of the 4 of the style, so the paragraph now names its list
  // itself. The indents 1080 and 200 therefore have to be copied from the style into the
  // paragraph.
  const std::string list = "<w:numPr><w:ilvl w:val=\"0\"/><w:numId w:val=\"5\"/></w:numPr>";
  const std::string text = Fill(file, R"({"a":[{}]})");
  EXPECT_NE(text.find(P(R("x"), style + list + "<w:ind w:left=\"1080\" w:hanging=\"200\"/>")), text.npos) << text;
}

// With an empty delimiter, every paragraph counts as one with tags.
TEST(WordOutput, DocumentsThatAreTakenApartComeBackAsTheyWere) {
  const char* corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) GTEST_SKIP() << "LUMOSA_CORPUS names no folder";
  std::vector<std::filesystem::path> files;
  for (const auto& file : std::filesystem::recursive_directory_iterator(std::filesystem::path(corpus) / "office"))
    if (file.path().extension() == ".docx" && file.file_size() < 200'000) files.push_back(file.path());
  // Folders are listed in no fixed order; sorting makes every run pick the same files, of which
  // every tenth is tested.
  std::ranges::sort(files);
  int count = 0;
  for (size_t i = 0; i < files.size(); i += 10) {
    // Called twice for each file, as one package is written to while the other stays as the
    // measure.
    const auto open = [&](RunInfo& info) {
      return OpenOfficeFile(std::make_unique<Filters::StdFile>(files[i].c_str(), Filters::StdFile::e_read_mode), {},
                            info);
    };
    try {
      RunInfo info;
      const OfficeFile old = open(info);
      const WordDocument document(open(info), {}, info);
      // The source goes straight from reading to writing with no values filled in, so a difference
      // can only come from taking the document apart or putting it together.
      SourceTree source = ReadSource(document, {.left = ""}, info);
      source.changed.clear();  // as no text has, controls keep their data
      WriteFilled(source, document, info);
      for (opc::Part* part : old.package->GetParts()) {
        opc::Part* now = document.file.package->Find(part->Name());
        if (!part->ContentType().EndsWith("+xml") || !part->Content().IsWhole()) continue;
        part->Edit();  // so that both are written as trees
        now->Edit();
        // Compared inside EXPECT_TRUE, so that a failure prints the names of file and part instead
        // of two whole XML texts.
        EXPECT_TRUE(ReadText(*now->Open()) == ReadText(*part->Open())) << files[i] << part->Name().ToStdString();
      }
      ++count;
    } catch (const Common::Exception&) {
      continue;  // some are damaged or encrypted
    }
  }
  // Keeps the test from passing when nearly all files are skipped. As every tenth file is taken,
  // more than 30 need at least 301 documents of fitting size.
  EXPECT_GT(count, 30);
}

}  // namespace
}  // namespace qox::OOXML
