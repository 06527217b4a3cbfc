#include "io/schema/Tree.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <set>

#include "base/core/Exception.h"
#include "io/packages/ZipFile.h"
#include "io/schema/Schema.h"
#include "io/schema/Xstring.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/schema/office/mc.h"
#include "io/schema/office/p.h"
#include "io/schema/office/w.h"
#include "io/schema/office/wp.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"

namespace qox::XML {
namespace {

Tree Parse(const std::string& xml) {
  Filters::ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(xml.data()), xml.size());
  Filters::FilterReader reader(source);
  return Tree(reader);
}

std::string Write(const Tree& tree) {
  Filters::MemoryFilter sink(64, false);
  Filters::FilterWriter writer(sink);
  tree.Write(writer);
  writer.FlushAll();
  return {reinterpret_cast<const char*>(sink.GetBuffer()), sink.GetTotalSize()};
}

// A document of Word whose prefixes are as the names of its namespaces are known.
std::string Document(const std::string& body) {
  return "<w:document xmlns:w='http://schemas.openxmlformats.org/wordprocessingml/2006/main' "
         "xmlns:mc='http://schemas.openxmlformats.org/markup-compatibility/2006' "
         "xmlns:wps='http://schemas.microsoft.com/office/word/2010/wordprocessingShape' "
         "xmlns:v='urn:schemas-microsoft-com:vml' xmlns:my='urn:mine' mc:Ignorable='my'><w:body>" +
         body + "</w:body></w:document>";
}

const Node& Body(const Tree& tree) { return *tree.Root().Child(w::el::document)->Child(w::el::body); }

// What both trees say, whatever numbers and prefixes they use for it.
void Describe(const Tree& tree, const Node& node, std::string& out) {
  const auto name = [&](Name id) { return tree.Uri(id).ToStdString() + "|" + tree.LocalName(id).ToStdString(); };
  out += "<" + name(node.GetName()) + " " + std::to_string(node.Type()) + ">" + node.Text().ToStdString();
  for (uint32_t id = 1; id < Schema::CountNames(); ++id) {
    if (auto value = node.Find(Name{static_cast<uint16_t>(id)}))
      out += name(Name(id)) + "=" + value->ToStdString() + ";";
  }
  for (const Node* child = node.First(); child; child = child->Next()) Describe(tree, *child, out);
  out += "</>";
}

std::string Describe(const Tree& tree) {
  std::string out;
  Describe(tree, tree.Root(), out);
  return out;
}

TEST(Tree, GivesValuesInTheUnitsThatReadersWant) {
  const Tree tree =
      Parse(Document("<w:p w:rsidR='00A1'><w:pPr><w:jc w:val='center'/><w:ind w:left='720' w:right='1in'/><w:keepNext "
                     "w:val='off'/></w:pPr>"
                     "</w:p><w:sectPr><w:pgMar w:top='nonsense' w:left='-20'/></w:sectPr>"));
  const Node& paragraph = *Body(tree).Child(w::el::p);
  EXPECT_EQ(paragraph.Type(), w::P::kType);
  EXPECT_EQ(paragraph.Get(w::P::rsidR), 0xA1);
  const Node& properties = *paragraph.Child(w::el::pPr);
  EXPECT_EQ(properties.Child(w::el::jc)->Get(w::Jc::val), tok::center);
  EXPECT_EQ(properties.Child(w::el::ind)->Get(w::Ind::left), 457200);
  EXPECT_EQ(properties.Child(w::el::ind)->Get(w::Ind::right), 914400);
  EXPECT_EQ(properties.Child(w::el::ind)->Get(w::Ind::hanging), std::nullopt);
  EXPECT_EQ(properties.Child(w::el::keepNext)->Get(w::OnOff::val), false);
  const Node& margins = *Body(tree).Child(w::el::sectPr)->Child(w::el::pgMar);
  EXPECT_EQ(margins.Get(w::PageMar::top), std::nullopt);
  EXPECT_EQ(margins.Get(w::PageMar::left), -12700);
}

TEST(Value, ReadsWhatProgramsWrite) {
  EXPECT_EQ(ParseValue<int32_t>("4294965247", Form::plain), -2049);
  EXPECT_EQ(ParseValue<int32_t>("99999999999", Form::plain), INT32_MAX);
  EXPECT_EQ(ParseValue<int32_t>("010", Form::plain), 10);
  EXPECT_EQ(ParseValue<int32_t>("150%", Form::plain), 150);
  EXPECT_EQ(ParseValue<int32_t>("12.5%", Form::thousandths), 12500);
  EXPECT_EQ(ParseValue<int32_t>("50%", Form::fiftieths), 2500);
  EXPECT_EQ(ParseValue<int32_t>("0.5in", Form::fiftieths), 720);
  EXPECT_EQ(ParseValue<int32_t>("", Form::plain), std::nullopt);
  EXPECT_EQ(ParseValue<uint32_t>("#FF8000", Form::hex6), 0xFF8000);
  EXPECT_EQ(FormatValue<uint32_t>(0xA1, Form::hex8), "000000A1");
  EXPECT_EQ(FormatValue<Emu>(457200, Form::twips), "720");
}

TEST(Xstring, ReadsCharactersThatXmlCannotCarry) {
  const std::pair<const char*, const char*> cases[] = {{"A_x0041_B", "AAB"},
                                                       {"a_x000D_\nb_x000d_c", "a\nb\nc"},
                                                       {"_x00G1_ _x0041", "_x00G1_ _x0041"},
                                                       {"_xD83D__xDE00_!", "\xF0\x9F\x98\x80!"},
                                                       {"_xD83D_x_xDE00_", "x"},
                                                       {"_x005F_x0041_", "_x0041_"}};
  for (const auto& [written, meant] : cases) EXPECT_EQ(DecodeXstring(written), meant) << written;
}

TEST(Tree, KeepsWhatNoSchemaListsAndWritesItBack) {
  const std::string file = Document(
      "<w:p w:new='1' my:own='a&lt;&#10;b'><my:thing other='2'>x<my:more/> y</my:thing><w:r><w:t xml:space='preserve'> "
      "a </w:t>"
      "<w:t> b </w:t></w:r></w:p>");
  const Tree tree = Parse(file);
  const Tree again = Parse(Write(tree));
  EXPECT_EQ(Describe(again), Describe(tree));
  EXPECT_NE(Write(tree).find("mc:Ignorable=\"my\""), std::string::npos);
  EXPECT_NE(Write(tree).find("my:own=\"a&lt;&#xA;b\""), std::string::npos);
  const Node& run = *Body(tree).Child(w::el::p)->Child(w::el::r);
  EXPECT_EQ(run.First()->Text(), " a ");
  EXPECT_EQ(run.First()->Next()->Text(), "b");
}

TEST(Tree, ShowsReadersNoWrappers) {
  const Tree tree =
      Parse(Document("<w:sdt><w:sdtPr/><w:sdtContent><w:p/></w:sdtContent></w:sdt>"
                     "<w:p><w:customXml><w:customXmlPr/><w:r/></w:customXml><w:r><mc:AlternateContent><mc:Choice "
                     "Requires='wps'><w:drawing/>"
                     "</mc:Choice><mc:Fallback><w:pict/></mc:Fallback></mc:AlternateContent></w:r></w:p>"));
  std::vector<Name> seen;
  for (Walk walk(Body(tree)); const Node* child = walk.Next();) seen.push_back(child->GetName());
  EXPECT_EQ(seen, (std::vector{w::el::p, w::el::p}));
  const Node& runs = *Body(tree).First()->Next();
  Walk walk(runs);
  EXPECT_EQ(walk.Next()->Type(), w::R::kType);
  const Node& run = *walk.Next();
  EXPECT_EQ(walk.Next(), nullptr);
  EXPECT_TRUE(run.Child(w::el::pict));
  EXPECT_FALSE(run.Child(w::el::drawing));
  EXPECT_EQ(run.First()->OtherBranch()->First()->GetName(), w::el::drawing);

  const Tree open = Parse(Document("<my:a mc:ProcessContent='none:x my:a'><w:p/></my:a><my:b><w:p/></my:b>"));
  EXPECT_TRUE(Body(open).Child(w::el::p)) << "the reader doesn't know what stands around it";
  EXPECT_EQ(Body(open).First()->Next()->First()->GetName(), w::el::p);

  const Tree format =
      Parse(Document("<w:rPr><mc:AlternateContent><mc:Choice Requires='wps'><w:b/></mc:Choice><mc:Fallback><w:i/>"
                     "</mc:Fallback></mc:AlternateContent></w:rPr>"));
  EXPECT_TRUE(Body(format).Child(w::el::rPr)->Child(w::el::b)) << "nothing speaks for the older format";
}

TEST(Tree, ShowsTheFirstBranchOfASlideThatIsKnown) {
  const auto shown = [](const std::string& space) {
    const Tree tree = Parse(
        "<p:sld xmlns:p='http://schemas.openxmlformats.org/presentationml/2006/main'>"
        "<mc:AlternateContent xmlns:mc='http://schemas.openxmlformats.org/markup-compatibility/2006'>"
        "<mc:Choice xmlns:new='" +
        space +
        "' Requires='new'><p:transition/></mc:Choice>"
        "<mc:Fallback><p:timing/></mc:Fallback></mc:AlternateContent></p:sld>");
    return Walk(*tree.Root().First()).Next()->GetName();
  };
  EXPECT_EQ(shown("http://schemas.microsoft.com/office/drawing/2010/main"), p::el::transition);
  EXPECT_EQ(shown("urn:unheard-of"), p::el::timing);
}

TEST(Tree, BindsOlderNewerAndMissingNamespaces) {
  const std::string body = "><body><p><r><t>x</t></r></p></body></document>";
  const std::string names[] = {"", " xmlns='http://purl.oclc.org/ooxml/wordprocessingml/main'",
                               " xmlns='http://schemas.microsoft.com/office/word/2003/wordml'"};
  for (const std::string& name : names) {
    const Tree tree = Parse("<document" + name + body);
    EXPECT_EQ(Body(tree).Child(w::el::p)->Child(w::el::r)->Child(w::el::t)->Text(), "x") << name;
  }
}

TEST(Tree, PutsNewElementsWhereTheSchemaWantsThem) {
  Tree tree;
  const Node& body = tree.Insert(tree.Insert(tree.Root(), w::el::document), w::el::body);
  const Node& section = tree.Insert(body, w::el::sectPr);
  const Node& paragraph = tree.Insert(body, w::el::p);
  const Node& run = tree.Insert(paragraph, w::el::r);
  const Node& properties = tree.Insert(paragraph, w::el::pPr);
  tree.Insert(properties, w::el::rPr);
  tree.Insert(properties, w::el::jc);
  tree.Put(properties, w::el::jc);  // in place of the last one
  tree.Set(tree.Insert(properties, w::el::pStyle), w::String::val, "Heading");
  tree.SetText(tree.Insert(run, w::el::t), "long enough for a place of its own");
  tree.Remove(tree.Insert(body, w::el::p));
  tree.Set(section, w::SectPr::rsidR, 1);
  tree.Set(section, w::SectPr::rsidR, 2);
  const std::string text = Write(tree);
  EXPECT_NE(
      text.find("<w:body><w:p><w:pPr><w:pStyle w:val=\"Heading\"/><w:jc/><w:rPr/></w:pPr><w:r><w:t>long enough for a "
                "place of its own</w:t></w:r></w:p><w:sectPr w:rsidR=\"00000002\"/></w:body>"),
      std::string::npos)
      << text;
}

TEST(Tree, RemovesRanges) {
  // What is left of paragraphs with a letter each, where brackets are tables. "f<" means the table before "f".
  const auto left = [](const char* first, const char* last) {
    std::string xml;
    for (const char c : std::string("ab[cd[e]f]gh"))
      xml += c == '[' ? "<w:tbl>" : c == ']' ? "</w:tbl>" : std::string("<w:p><w:t>") + c + "</w:t></w:p>";
    Tree tree = Parse(Document(xml));
    std::map<std::string, const Node*> found;
    const auto visit = [&](const Node& node, auto& self) -> void {
      for (const Node* child = node.First(); child; child = child->Next()) self(*child, self);
      if (node.GetName() == w::el::p) found[node.First()->Text().ToStdString()] = &node;
      if (node.GetName() == w::el::tbl) found[node.Next()->First()->Text().ToStdString() + "<"] = &node;
    };
    visit(Body(tree), visit);
    tree.RemoveRange(*found.at(first), *found.at(last));
    const std::string text = Write(tree);
    std::string letters;
    for (size_t at = 0; (at = text.find("<w:t>", at)) != text.npos; ++at) letters += text[at + 5];
    return letters;
  };
  EXPECT_EQ(left("a", "a"), "bcdefgh");
  EXPECT_EQ(left("b", "e"), "afgh");
  EXPECT_EQ(left("d", "g"), "abch");
  EXPECT_EQ(left("e", "h"), "abcd");
  EXPECT_EQ(left("a", "h"), "");
  EXPECT_EQ(left("g<", "d"), "abefgh");
  EXPECT_THROW(left("e", "d"), Common::Exception);
  EXPECT_THROW(left("e", "g<"), Common::Exception);
}

TEST(Tree, CopiesElementsWithTheirNamespaces) {
  const Tree from = Parse(
      "<w:document xmlns:w='http://schemas.openxmlformats.org/wordprocessingml/2006/main' "
      "xmlns:mc='http://schemas.openxmlformats.org/markup-compatibility/2006' xmlns:my='urn:other' "
      "xmlns:new='http://schemas.microsoft.com/office/word/2010/wordprocessingShape' mc:Ignorable='my'><w:body>"
      "<w:p my:own='1'><w:r><mc:AlternateContent><mc:Choice "
      "Requires='new'><w:drawing/></mc:Choice></mc:AlternateContent>"
      "<w:t>a text of some length</w:t></w:r><my:thing>x<my:more/>y</my:thing></w:p></w:body></w:document>");
  Tree into = Parse(Document("<w:sectPr xmlns:new='urn:mine'/>"));
  const Node& paragraph = into.Copy(Body(into), from, *Body(from).First());
  into.Copy(*paragraph.First(), into, paragraph);  // into itself
  const std::string text = Write(into);
  EXPECT_EQ(paragraph.Next()->GetName(), w::el::sectPr);
  EXPECT_EQ(paragraph.First()->Type(), w::R::kType);
  EXPECT_EQ(text.find("Requires=\"new\""), std::string::npos) << text;
  EXPECT_NE(text.find("Requires=\"new_\""), std::string::npos) << text;
  EXPECT_NE(text.find("urn:other"), std::string::npos) << text;
  EXPECT_EQ(Describe(Parse(text)), Describe(into));
}

TEST(Tree, CopiesMarksToWhereTheyWere) {
  Tree tree = Parse(Document("<w:p w:rsidR='1'><w:r/></w:p><w:sectPr/><w:bookmarkEnd w:id='7'/>"));
  const Node& body = Body(tree);
  const Node& copy = tree.Insert(tree.Root(), w::el::document);
  for (const Node* node = body.First(); node; node = node->Next()) tree.CopyAlone(copy, *node);
  EXPECT_NE(Write(tree).find("<w:document><w:p w:rsidR=\"1\"/><w:sectPr/><w:bookmarkEnd w:id=\"7\"/></w:document>"),
            std::string::npos)
      << Write(tree);
}

TEST(Tree, KeepsTheEditionOfItsFile) {
  Tree tree = Parse(
      "<w:document xmlns:w='http://purl.oclc.org/ooxml/wordprocessingml/main' "
      "xmlns:w14='http://schemas.microsoft.com/office/word/2010/wordml'><w:body/></w:document>");
  tree.Insert(tree.Insert(Body(tree), w::el::p), a::el::blip);
  const std::string text = Write(tree);
  for (const char* uri : {"http://purl.oclc.org/ooxml/wordprocessingml/main",
                          "http://purl.oclc.org/ooxml/drawingml/main",  // that of the new element
                          "http://schemas.microsoft.com/office/word/2010/wordml"})
    EXPECT_NE(text.find("=\"" + std::string(uri) + '"'), std::string::npos) << uri << " in " << text;
}

TEST(Tree, WritesATextBeforeChildrenAddedLater) {
  Tree tree;
  const Node& document = tree.Insert(tree.Root(), w::el::document);
  tree.SetText(document, "kept");
  tree.Insert(document, w::el::body);
  EXPECT_NE(Write(tree).find(">kept<w:body/></w:document>"), std::string::npos) << Write(tree);
}

TEST(Tree, WritesNoCharactersThatXmlCannotCarry) {
  Tree tree;
  const Node& document = tree.Insert(tree.Root(), w::el::document);
  tree.SetText(document, "a\x01\xEF\xBF\xBE\xEF\xBF\xBF\xEF\xBF\xBD\t\n\r&");
  EXPECT_NE(Write(tree).find(">a\xEF\xBF\xBD\t\n&#xD;&amp;</w:document>"), std::string::npos) << Write(tree);
}

TEST(Tree, HandsOnElementsOneByOne) {
  std::string rows;
  for (int i = 0; i < 1000; ++i) rows += "<w:p><w:r><w:t>text number " + std::to_string(i) + "</w:t></w:r></w:p>";
  const std::string file = Document(rows + "<w:sectPr/>");
  Filters::ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(file.data()), file.size());
  Filters::FilterReader reader(source);
  int count = 0;
  const Node* place = nullptr;
  const Tree rest = Tree::ReadEach(reader, w::el::p, [&](const Node& paragraph) {
    EXPECT_EQ(paragraph.Child(w::el::r)->Child(w::el::t)->Text(), "text number " + std::to_string(count++));
    place = place ? place : &paragraph;
    EXPECT_EQ(place, &paragraph);
  });
  EXPECT_EQ(count, 1000);
  EXPECT_EQ(Describe(rest), Describe(Parse(Document("<w:sectPr/>"))));
}

TEST(Tree, RefusesWhatIsNoSoundXml) {
  std::string deep;
  for (int i = 0; i < 100000; ++i) deep += "<a>";
  std::string wide = "<a";
  for (int i = 0; i < 70000; ++i) wide += " a" + std::to_string(i) + "=''";
  const std::string files[] = {"",        "<a><b></a>", "<!DOCTYPE a [<!ENTITY x 'y'>]><a>&x;</a>",
                               "<my:a/>", deep,         wide + "/>"};
  for (const std::string& file : files) EXPECT_THROW(Parse(file), Common::Exception) << file.substr(0, 30);
}

TEST(Tree, LeavesOutOnlyWhatLiesTooDeep) {
  std::string deep;
  for (const char* tag : {"<w:p>", "</w:p>"}) {
    for (int i = 0; i < 100000; ++i) deep += tag;
  }
  const Tree tree = Parse(Document(deep + "<w:p><w:r><w:t>after it</w:t></w:r></w:p>"));
  EXPECT_EQ(Body(tree).First()->Next()->First()->First()->Text(), "after it");
  EXPECT_FALSE(tree.IsWhole());
  EXPECT_EQ(Write(Parse(Write(tree))), Write(tree));
}

// Each part of the corpus says the same after it was written and read again.
TEST(Tree, WritesAllPartsOfRealFilesBack) {
  const char* corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) GTEST_SKIP();
  size_t parts = 0;
  std::set<uint32_t> seen;  // by checksum: many files have the same themes and styles
  for (const auto& file : std::filesystem::recursive_directory_iterator(std::string(corpus) + "/office")) {
    if (!file.is_regular_file() || file.file_size() > 25'000) continue;
    std::unique_ptr<Filters::zip::ZipFile> package;
    try {
      package = std::make_unique<Filters::zip::ZipFile>(file.path().string());
    } catch (const std::exception&) {
      continue;  // old formats, damaged files
    }
    for (const auto& entry : package->GetEntries()) {
      if (!entry.name.ends_with(".xml") || entry.uncompressed_size > 500'000) continue;
      if (!seen.insert(entry.crc).second) continue;
      std::unique_ptr<Tree> tree;
      try {
        const auto stream = package->GetEntryStream(entry);
        Filters::FilterReader reader(*stream);
        tree = std::make_unique<Tree>(reader);
      } catch (const Common::Exception&) {
        continue;  // some samples are damaged on purpose
      }
      const std::string written = Write(*tree);
      ASSERT_EQ(Write(Parse(written)), written) << file.path() << " " << entry.name;
      ++parts;
    }
  }
  EXPECT_GT(parts, 1000);
}

}  // namespace
}  // namespace qox::XML
