/*
 * Tests checks and conversions from end to end, on small documents built in memory and on a folder
 * of samples. The usual path is to make a file, spoil it, save it, convert it and check the
 * outcome again. An empty list of codes stands for a document that conforms. Files pass between
 * these stages as bytes, so each stage reads what the one before has really written.
 */
#include "tools/conformance/steps/Compliance.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MappedFile.h"
#include "io/streams/ReadAllBytes.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Save.h"
#include "tools/conformance/xmp/Metadata.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::Obj;
using Bytes = std::span<const unsigned char>;

// Checks without converting. The codes are those of the findings in the log.
std::vector<int32_t> Check(Bytes file, int32_t level) {
  auto source = Filters::ExtSharedBufInputFilter::CreateFromCopy(file.data(), file.size());
  return PDFACompliance(std::move(source), {.level = level}, "").GetLog().GetCodes();
}

std::vector<unsigned char> Convert(Bytes file, int32_t level, bool flattens = false) {
  auto source = Filters::ExtSharedBufInputFilter::CreateFromCopy(file.data(), file.size());
  PDFACompliance archive(std::move(source), {.level = level, .converts = true, .flattens = flattens}, "");
  // The span only points at bytes that it doesn't own, so they are copied before the archive goes
  // away.
  const Bytes saved = archive.SaveAs(false);
  return {saved.begin(), saved.end()};
}

std::vector<unsigned char> Save(const PDFDoc& doc) {
  const Bytes saved = SDF::SaveToBuffer(doc.GetDocument(), 0, "%PDF-1.7");
  return {saved.begin(), saved.end()};
}

// A page with text in a font that isn't embedded, and a green box
std::vector<unsigned char> MakeFile() {
  // The font dictionary is an indirect object without a font file, which a conversion has to deal
  // with. Tests find the resources directly in the page and add their own entries there.
  PDFDoc doc;
  const Page page = doc.PageCreate(Rect(0, 0, 300, 300));
  Obj& font = *page.GetSDFObj()
                   ->PutDict("Resources")
                   ->PutDict("Font")
                   ->Put("F", doc.GetDocument().CreateIndirectDict())
                   .Value();
  font.PutName("Type", "Font");
  font.PutName("Subtype", "Type1");
  font.PutName("BaseFont", "Helvetica");
  // The box covers 9 to 59 both ways, and the text starts above it at height 99, so they don't
  // touch.
  const std::string content = "0 1 0 rg 9 9 50 50 re f BT /F 20 Tf 9 99 Td (Rain) Tj ET";
  page.GetSDFObj()->Put("Contents", doc.GetDocument().CreateIndirectStream(content.data(), content.size(), nullptr));
  doc.PagePushBack(page);
  return Save(doc);
}

Obj& Catalog(PDFDoc& doc) { return *doc.GetRoot(); }
Obj& FirstPage(PDFDoc& doc) { return *doc.GetPage(1).GetSDFObj(); }

// The parser is busy with the dictionary and must not read what the references lead to.
TEST(Compliance, ComparesRepeatedReferences) {
  // The page has /Resources twice, leading to objects 4 and 5 that hold the same. The file has no
  // cross-reference table either, so the reader must find the objects by itself.
  const std::string file =
      "%PDF-1.4\n"
      "1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n"
      "2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]>> endobj\n"
      "3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]/Resources 4 0 R/Resources 5 0 R/Rotate 0>> endobj\n"
      "4 0 obj <</Font<<>>>> endobj\n"
      "5 0 obj <</Font<<>>>> endobj\n"
      "trailer <</Root 1 0 R/Size 6>>\n%%EOF\n";
  // Asks only that something is found; which codes these are is left open.
  EXPECT_FALSE(Check({reinterpret_cast<const unsigned char*>(file.data()), file.size()}, e_2b).empty());
}

TEST(Compliance, MendsWhatItFinds) {
  // A case names the level, the code that must turn up and the change that brings it about.
  const struct {
    int32_t level, code;
    void (*spoil)(PDFDoc& doc);
  } kCases[] = {
      {e_2b, 611, [](PDFDoc& doc) { Catalog(doc).PutDict("OpenAction")->PutName("S", "Launch"); }},
      {e_2b, 5212, [](PDFDoc& doc) { FirstPage(doc).PutDict("AA")->PutDict("O")->PutName("S", "URI"); }},
      {e_2b, 622, [](PDFDoc& doc) { Catalog(doc).PutDict("Names")->PutDict("JavaScript"); }},
      {e_2b, 11000, [](PDFDoc& doc) { Catalog(doc).PutArray("Requirements"); }},
      {e_1b, 43, [](PDFDoc& doc) { FirstPage(doc).PutDict("Group")->PutName("S", "Transparency"); }},
      {e_1b, 1131, [](PDFDoc& doc) { Catalog(doc).PutDict("OCProperties"); }},
      {e_2b, 281,
       [](PDFDoc& doc) {
         FirstPage(doc).FindObj("Resources")->PutDict("ExtGState")->PutDict("G")->PutName("TR", "Identity");
       }},
      {e_2b, 5323,
       [](PDFDoc& doc) {
         // An annotation without an appearance. Its flags 6 are 2 for hidden and 4 for printing.
         Obj& note = *FirstPage(doc).PutArray("Annots")->PushBackDict();
         note.PutName("Subtype", "Square");
         note.PutRect("Rect", 9, 9, 99, 99);
         note.PutNumber("F", 6);
       }},
      {e_2b, 46223,
       [](PDFDoc& doc) {
         Obj& page = FirstPage(doc);
         // The resources move up to the parent, from where the page inherits them. They are copied
         // before the page loses its own.
         page.FindObj("Parent")->PutCopy("Resources", *page.FindObj("Resources"));
         page.Erase("Resources");
       }},
      {e_2b, 2332,
       [](PDFDoc& doc) {
         Obj& group = *FirstPage(doc).PutDict("Group");
         group.PutName("S", "Transparency");
         // The colours of this group are given by the device and not by a profile.
         group.PutName("CS", "DeviceCMYK");
       }},
      {e_1b, 161,
       [](PDFDoc& doc) {
         // Three hex digits: a reader takes the missing fourth as 0, which gives the bytes 00 and
         // 40.
         const std::string text = "/Span <</ActualText <004>>> BDC EMC";
         FirstPage(doc).Put("Contents", doc.GetDocument().CreateIndirectStream(text.data(), text.size(), nullptr));
       }},
      {e_1b, 1127,
       [](PDFDoc& doc) {
         // Large reals as an offset and as coordinates. The second line is scaled by 0.0001, so
         // 40000.5 ends up at 4.00005, well within the page: the number can't just be cut down
         // without a look at the matrix.
         const std::string text =
             "q 1 0 0 1 0 -40000.5 cm 0 0 m 9 9 l S Q 0.0001 0 0 0.0001 0 0 cm 0 0 m 40000.5 40000.5 l S";
         // Another one outside the content, in a dictionary of the catalog, where the walk over
         // the objects has to find it.
         Catalog(doc).PutDict("Own")->PutNumber("Size", 40000.5);
         FirstPage(doc).Put("Contents", doc.GetDocument().CreateIndirectStream(text.data(), text.size(), nullptr));
       }},
      {e_2a, 841, [](PDFDoc& doc) { Catalog(doc).PutString("Lang", "no language"); }},
  };
  for (const auto& c : kCases) {
    const std::vector<unsigned char> sound = Convert(MakeFile(), c.level);
    // The file must be clean before it is spoilt; otherwise a code found later might not come from
    // the change.
    EXPECT_EQ(Check(sound, c.level), std::vector<int32_t>()) << c.code;
    PDFDoc doc = PDFDoc::CreateFromBuffer(sound.data(), sound.size());
    EXPECT_EQ(GetDeclaredLevel(doc), c.level);
    c.spoil(doc);
    const std::vector<unsigned char> spoilt = Save(doc);
    const std::vector<int32_t> found = Check(spoilt, c.level);
    // One change may lead to several findings, so the code only has to be among them.
    EXPECT_TRUE(std::ranges::find(found, c.code) != found.end()) << c.code;
    // The second conversion has to mend the damage without leaving anything else behind.
    EXPECT_EQ(Check(Convert(spoilt, c.level), c.level), std::vector<int32_t>()) << c.code;
  }
}

// Colours and pictures take what lies below them. Only text can't become a picture, so its page does.
TEST(Compliance, LooksTheSameWithoutTransparency) {
  // With an opacity of 0.5, red on white gives 1, 0.5, 0.5 and red on blue 0.5, 0, 0.5. In the
  // third case blue reaches only to 20, below a corner of the red box, so no single colour will do
  // and a picture is drawn with Do. Black text on white becomes the grey 0.5.
  const struct {
    const char *content, *result;
  } kCases[] = {
      {"/T gs 1 0 0 rg 0 0 50 50 re f", "1 0.5 0.5 rg"},
      {"0 0 1 rg 0 0 99 99 re f /T gs 1 0 0 rg 9 9 50 50 re f", "0.5 0 0.5 rg"},
      {"0 0 1 rg 0 0 20 20 re f /T gs 1 0 0 rg 9 9 50 50 re f", " Do"},
      {"/T gs BT /F 20 Tf 9 99 Td (Rain) Tj ET", "0.5 g"},
  };
  for (const auto& c : kCases) {
    const std::vector<unsigned char> sound = MakeFile();
    PDFDoc doc = PDFDoc::CreateFromBuffer(sound.data(), sound.size());
    Obj& settings = *FirstPage(doc).FindObj("Resources")->PutDict("ExtGState")->PutDict("T");
    // The opacity for filling; lines would need an entry of their own.
    settings.PutNumber("ca", 0.5);
    const std::string_view text = c.content;
    FirstPage(doc).Put("Contents", doc.GetDocument().CreateIndirectStream(text.data(), text.size(), nullptr));
    // The pages aren't to be flattened here, so the elements themselves must get new looks.
    const std::vector<unsigned char> archive = Convert(Save(doc), e_1b);
    EXPECT_EQ(Check(archive, e_1b), std::vector<int32_t>()) << c.content;
    const PDFDoc result = PDFDoc::CreateFromBuffer(archive.data(), archive.size());
    const auto content = result.GetPage(1).GetContents()->GetDecodedStream();
    const std::vector<unsigned char> written = Filters::ReadAll(*content, 1 << 20);
    // Looks for the operator anywhere in the page, as the rest of the content may be written
    // differently.
    EXPECT_NE(std::string(written.begin(), written.end()).find(c.result), std::string::npos) << c.content;
  }
}

TEST(Compliance, PicturesLackHiddenLayers) {
  const std::vector<unsigned char> sound = MakeFile();
  PDFDoc doc = PDFDoc::CreateFromBuffer(sound.data(), sound.size());
  Obj& layer = *doc.GetDocument().CreateIndirectDict();
  layer.PutName("Type", "OCG");
  layer.PutString("Name", "Draft");
  Obj& layers = *Catalog(doc).PutDict("OCProperties");
  layers.PutArray("OCGs")->PushBack(&layer);
  // The layer is listed as off in the usual configuration, which makes it hidden.
  layers.PutDict("D")->PutArray("OFF")->PushBack(&layer);
  Obj& resources = *FirstPage(doc).FindObj("Resources");
  resources.PutDict("Properties")->Put("L", &layer);
  resources.PutDict("ExtGState")->PutDict("T")->PutNumber("ca", 0.5);
  // The transparent box lies wholly within the hidden layer, and nothing else is on the page.
  const std::string_view text = "/OC /L BDC /T gs 1 0 0 rg 9 9 50 50 re f EMC";
  FirstPage(doc).Put("Contents", doc.GetDocument().CreateIndirectStream(text.data(), text.size(), nullptr));
  // Flattening is asked for, unlike in the test above.
  const std::vector<unsigned char> archive = Convert(Save(doc), e_1b, true);
  PDFDoc result = PDFDoc::CreateFromBuffer(archive.data(), archive.size());
  // No picture may have come into the resources: one would mean that the hidden box was drawn.
  EXPECT_FALSE(SDF::FindDict(SDF::FindDict(&FirstPage(result), "Resources"), "XObject"));
}

TEST(Compliance, PlacesStandWhereTheyAreUsed) {
  const std::vector<unsigned char> sound = MakeFile();
  PDFDoc doc = PDFDoc::CreateFromBuffer(sound.data(), sound.size());
  Obj& place = *doc.GetDocument().CreateIndirectArray();
  // The place holds a copy of the page's dictionary where a reference to the page belongs.
  place.PushBackCopy(FirstPage(doc));
  place.PushBackName("Fit");
  Obj& action = *Catalog(doc).PutDict("OpenAction");
  action.PutName("S", "GoTo");
  // The array is an object of its own, and the action only refers to it.
  action.Put("D", &place);
  const std::vector<unsigned char> archive = Convert(Save(doc), e_1b);
  PDFDoc result = PDFDoc::CreateFromBuffer(archive.data(), archive.size());
  const Obj* const written = Catalog(result).FindObj("OpenAction")->FindObj("D");
  // After the conversion the array must stand in the action itself.
  EXPECT_TRUE(written->IsArray() && !written->IsIndirect());
}

// The names of the files tell whether they conform, and the folders to what.
TEST(Compliance, JudgesFilesOfOthers) {
  // The samples aren't part of the tests. Without the variable the test is skipped and doesn't
  // fail.
  const char* const corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) GTEST_SKIP() << "needs LUMOSA_CORPUS";
  int bad = 0, found = 0;
  for (const auto& [folder, level] :
       {std::pair("PDF_A-1a", e_1a), std::pair("PDF_A-1b", e_1b), std::pair("PDF_A-2a", e_2a),
        std::pair("PDF_A-2b", e_2b), std::pair("PDF_A-2u", e_2u), std::pair("PDF_A-3b", e_3b),
        std::pair("PDF_A-4", e_4), std::pair("PDF_A-4f", e_4f), std::pair("PDF_UA-1", e_ua1)}) {
    for (const auto& entry : std::filesystem::directory_iterator(std::string(corpus) + "/pdf/conformance/" + folder)) {
      const std::string name = entry.path().filename();
      if (!name.ends_with(".pdf")) continue;
      PDFACompliance check(std::make_unique<Filters::MappedFile>(UString(StringRef(entry.path().native()))),
                           {.level = level}, "");
      const std::vector<int32_t> codes = check.GetLog().GetCodes();
      // A sample that should pass may have no finding at all, and each one is judged by itself.
      if (name.find("pass") != name.npos) {
        EXPECT_EQ(codes, std::vector<int32_t>()) << folder << '/' << name;
      }
      // Samples that should fail are only counted, and those of PDF/UA are left out of the count.
      if (level == e_ua1 || name.find("fail") == name.npos) continue;  // for many rules of PDF/UA, nobody looks
      ++bad;
      found += !codes.empty();
    }
  }
  // One in a hundred may slip through: of 200 bad files 198 must be found, but of 50 all, since 49
  // is less than 49.5.
  EXPECT_GE(found, bad * 0.99);
}

}  // namespace
}  // namespace qox::PDF::PDFA
