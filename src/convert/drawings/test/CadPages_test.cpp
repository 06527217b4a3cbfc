/*
 * Runs the conversions of drawings and scans against small Python scripts that stand in for the
 * installed programs. Each script reads the request as JSON, leaves files where it was told to, or
 * fails in a chosen way. The drawings it hands back are built here by AddPage and saved into a
 * WorkFolder, which has to outlive the call that reads them. Describe then flattens the tree of
 * layers into text, so that a whole order can be compared at once.
 */
#include "convert/drawings/CadPages.h"

#include <gtest/gtest.h>

#include "addons/run/SavedCopy.h"
#include "addons/run/test/Stub.h"
#include "base/core/Exception.h"
#include "convert/files/ImagingPages.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/doc/PageLabel.h"
#include "pdf/ocg/Group.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

// A page that draws a square on each layer
void AddPage(PDFDoc& doc, std::initializer_list<const char16_t*> layers) {
  const Page page = doc.PageCreate({0, 0, 200, 100});
  ElementWriter writer;
  writer.Begin(page);
  int number = 0;
  for (const char16_t* const layer : layers) {
    const std::string name = "L" + std::to_string(number++);
    SDF::Obj& resources = SDF::GetOrCreateDict(*page.GetSDFObj(), "Resources");
    // The name under Properties is what ties the BDC mark in the content to its group, so both
    // must use the same L0, L1 and so on.
    SDF::GetOrCreateDict(resources, "Properties")
        .Put(name, OCG::Group::Create(doc.GetDocument(), UString(layer)).GetSDFObj());
    writer.WriteBuffer("/OC /" + name + " BDC 10 10 50 50 re f EMC\n");
  }
  writer.End();
  doc.PagePushBack(page);
  // A document without layers is left without a configuration, and one that has it keeps it when
  // more pages follow.
  if (!doc.GetOCGConfig() && layers.size()) OCG::Config::Create(doc.GetDocument(), true);
}

// Writes a group as its name and a blank, and a nested array in parentheses: a house with two
// layers reads "house (0 Walls )".
std::string Describe(const SDF::Obj& order) {
  std::string text;
  for (size_t i = 0; i < order.Size(); ++i) {
    SDF::Obj& one = *order.GetAt(i);
    text += one.IsArray() ? "(" + Describe(one) + ")" : OCG::Group(&one).GetName().ConvertToUtf8() + " ";
  }
  return text;
}

// The script checks the request itself: the colour given as 0xFF0000 must arrive as 0xFF, with red
// and blue swapped. Its tree leads back on purpose, as "loop" has the id of "house" and hangs
// below "garden".
constexpr char kNew[] = R"(
request = json.load(open(args[0]))
wanted = request['Input-options']
assert request['User-options'] == {'Background-color': 0xFF, 'Page-width': 300} and wanted['Paper'] == 'Custom', request
shutil.copy('%s', wanted['Temp-path'] + 'pages')
json.dump({'extension': 'dwg', 'intermediate_stream': wanted['Temp-path'] + 'pages', 'model_page': 0,
  'pages_data': [{'label': 'Model'}, {'label': 'Plan'}], 'xref-tree-v2': [
    {'name': 'house', 'uniqueID': 0, 'layers': ['0', 'Walls']},
    {'name': 'garden', 'uniqueID': 1, 'parent': 0, 'layers': ['garden|Trees', 'garden|Default']},
    {'name': 'loop', 'uniqueID': 0, 'parent': 1}]}, open(wanted['Output-json'], 'w'))
)";

TEST(CadPages, BringTheirLayersAndLabels) {
  PDFDoc drawn;
  AddPage(drawn, {});
  AddPage(drawn, {u"0", u"Walls", u"garden|Trees", u"garden|Default", u"Rest"});
  WorkFolder folder;
  std::string script = kNew;
  // Replaces the two characters of the placeholder with the path of the saved drawing.
  script.replace(script.find("%s"), 2, SaveCopy(drawn, folder));
  const Stub stub("cad", script);
  PDFDoc doc;
  AddPage(doc, {});
  const SDF::ObjHolder options(SDF::CreateFromJSON(u"{\"Background-color\": 16711680, \"Page-width\": 300}"));
  // The second round shows that a document with layers and labels of its own takes in more of
  // them.
  for (int i = 0; i < 2; ++i) AppendCadPages(doc, UString(u"house.dwg"), options.get());
  // One page was there before, and each round adds one of the two that the program leaves.
  ASSERT_EQ(doc.GetPageCount(), 3u);
  EXPECT_EQ(doc.GetPageLabel(2).GetLabelTitle(2), UString(u"Plan"));
  EXPECT_EQ(doc.GetPageLabel(1).GetLabelTitle(1), UString(u"1"));
  // The prefix "garden|" goes, and "garden|Default" shows as "0". The loop ends in an empty pair
  // of parentheses, and "Rest", which no drawing claims, stands beside the tree.
  const std::string tree = "house (0 Walls garden (Trees 0 loop ()))Rest ";
  EXPECT_EQ(Describe(*OCG::Config(doc.GetOCGConfig()).GetOrder()), tree + tree);
}

// The house is 2000 units wide, which makes 0.5954 points a unit and a height of 595.4 points.
// Both drawings use the same saved page, so "Walls" turns up under each of them.
TEST(CadPages, ComeFromOldProgramsToo) {
  PDFDoc drawn;
  AddPage(drawn, {u"Walls"});
  WorkFolder folder;
  const Stub stub("cad", "pages = '" + SaveCopy(drawn, folder) + R"('
wanted = json.load(open(args[0]))['Input-options']
labels = wanted['Temp-path'] + 'labels'
open(labels, 'w').write('Ground floor, x')
def box(x1, y1, x2, y2): return {'pt_min': {'x': x1, 'y': y1}, 'pt_max': {'x': x2, 'y': y2}}
json.dump({'extension': 'dwg', 'sheet_labels': labels, 'xref_tree': [
  {'name': 'house', 'uniqueID': 0, 'in_path': 'a', 'out_path': pages, **box(0, 0, 2000, 1000)},
  {'name': 'garden', 'uniqueID': 1, 'parent': 0, 'in_path': 'b', 'out_path': pages, **box(1000, 0, 1500, 500)}]},
  open(wanted['Output-json'], 'w'))
)");
  PDFDoc doc;
  AppendCadPages(doc, UString(u"house.dwg"), nullptr);
  ASSERT_EQ(doc.GetPageCount(), 1u);
  EXPECT_NEAR(doc.GetPage(1).GetPageWidth(), 1190.8, 1e-6);
  EXPECT_NEAR(doc.GetPage(1).GetPageHeight(), 595.4, 1e-6);
  // The list holds two labels for one page, and the page takes the first.
  EXPECT_EQ(doc.GetPageLabel(1).GetLabelTitle(1), UString(u"Ground floor"));
  EXPECT_EQ(Describe(*OCG::Config(doc.GetOCGConfig()).GetOrder()), "house (Walls garden (Walls ))");
  const Rect shown = doc.GetPage(1).GetVisibleContentBox();
  // The square of the house is limited by the height and ends at 1000 units. The garden reaches
  // 1500, so the right edge of all content, at about 893.1 points, proves its place and scale.
  EXPECT_NEAR(shown.x2, 1500 * 0.5954, 1);
}

TEST(CadPages, FailuresAddNothing) {
  // Pairs of a script and the start of the reason expected from it: a failing exit with printed
  // text, no output at all, an error inside the result, and a result that names no pages.
  const std::pair<const char*, const char*> cases[] = {
      {"print('broken file'); sys.exit(1)", "broken file\nMissing output file"},
      {"pass", "Missing output file"},
      {"json.dump({'pipe_data': 'x Teigha Error: bad'}, open(json.load(open(args[0]))['Input-options']['Output-json'], "
       "'w'))",
       "Kavello Converter Error: bad"},
      {"json.dump({'xref-tree-v2': []}, open(json.load(open(args[0]))['Input-options']['Output-json'], 'w'))",
       "Missing output file"},
  };
  PDFDoc doc;
  for (const auto& [script, reason] : cases) {
    const Stub stub("cad", script);
    try {
      AppendCadPages(doc, UString(u"house.dwg"), nullptr);
      // Unlike FAIL, this notes the failure and lets the remaining cases run.
      ADD_FAILURE() << script;
    } catch (const Common::Exception& error) {
      const std::string start = "Error converting CAD content using CAD2PDF module Add-On.\n";
      EXPECT_TRUE(error.GetMessage().starts_with(start + reason)) << error.GetMessage();
    }
  }
  // The cases share the document, so one count at the end covers them all.
  EXPECT_EQ(doc.GetPageCount(), 0u);
}

TEST(ImagingPages, HaveAScanFrameByFrame) {
  WorkFolder folder;
  // The process number keeps test runs at the same time from using one file.
  const std::string outside = "/tmp/lumosa-frame-" + std::to_string(getpid());
  // Fails when it is run, so the pages below can only come from the other program.
  const Stub usual("advanced-imaging", "print('no TIFF'); sys.exit(1)");
  // Each frame has 24 bytes: 3 by 2 pixels of 32 bits. At a resolution of 72 a pixel is a point,
  // hence the page width of 3.
  const Stub scans("advanced-imaging-Dicom1", "outside = '" + outside + R"('
request = json.load(open(args[1]))
frames = [request['Output-file'] + '.frame', outside]
for frame in frames: open(frame, 'wb').write(bytes(range(24)))
json.dump({'width': 3, 'height': 2, 'bits_per_sample': 32, 'color_model': 'MONOCHROME2', 'Resolution': [72, 72],
  'Frame_Info': [{'output_file': frame} for frame in frames]}, open(request['Output-file'], 'w'))
)");
  PDFDoc doc;
  AppendScanPages(doc, UString(u"scan"), nullptr);
  ASSERT_EQ(doc.GetPageCount(), 2u);
  EXPECT_EQ(doc.GetPage(2).GetPageWidth(), 3);
  // Removing returns true only for a file that still exists, so this checks and cleans up in one
  // go.
  EXPECT_TRUE(std::filesystem::remove(outside));  // the library left it

  const Stub broken("advanced-imaging-Dicom1",
                    "json.dump({'Error': 'no scan'}, open(json.load(open(args[1]))['Output-file'], 'w'))");
  try {
    AppendScanPages(doc, UString(u"scan"), nullptr);
    FAIL();
  } catch (const Common::Exception& error) {
    // When both programs fail, the message has to carry both reasons, the scan's own first.
    EXPECT_NE(error.GetMessage().find("no scan\nno TIFF"), std::string::npos) << error.GetMessage();
  }
  EXPECT_EQ(doc.GetPageCount(), 2u);
}

}  // namespace
}  // namespace qox::PDF
