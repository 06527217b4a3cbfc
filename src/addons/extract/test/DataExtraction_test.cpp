/*
 * Tests the finding of fields, keys, tables, handwriting and tags with small Python scripts in
 * place of the real programs. A Stub puts a script under a program's name, and the tested code
 * runs it; asserts in the script check what it was handed, and the JSON it writes comes back as
 * the program's answer. MakeDoc supplies the page for these tests, and GetError turns an exception
 * into text that can be searched. The last test needs no program and hands its JSON straight to
 * AddDetectedFields.
 */
#include "addons/extract/DataExtraction.h"

#include <gtest/gtest.h>

#include "addons/extract/AccessiblePdf.h"
#include "addons/extract/DetectedFields.h"
#include "addons/extract/Handwriting.h"
#include "addons/run/SavedCopy.h"
#include "addons/run/test/Stub.h"
#include "base/core/Exception.h"
#include "base/values/JSONOptionsBase.h"
#include "base/values/JSONValue.h"
#include "forms/widgets/NewWidget.h"
#include "io/streams/MappedFile.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldTree.h"
#include "pdf/field/FieldValue.h"
#include "pdf/structure/STree.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "sdf/security/StdSecurityHandler.h"
#include "tools/conformance/steps/Compliance.h"

namespace qox::PDF {
namespace {

PDFDoc MakeDoc() {
  PDFDoc doc;
  doc.PagePushBack(doc.PageCreate({0, 0, 400, 200}));
  ElementBuilder builder;
  ElementWriter writer;
  writer.Begin(doc.GetPage(1));
  writer.WriteElement(builder.CreateTextBegin(Font::Create(doc.GetDocument(), Font::e_helvetica), 20));
  Element& run = builder.CreateTextRun("Name Town");
  run.SetTextMatrix({1, 0, 0, 1, 40, 140});
  writer.WriteElement(run);
  writer.WriteElement(builder.CreateTextEnd());
  // Red fills the lower right quarter of the page. So the first pixel of a picture is white and
  // the last one red, and the script notices a picture that is upside down or has its colours in
  // another order.
  writer.WriteBuffer("1 0 0 rg 200 0 200 100 re f\n");
  writer.End();
  return doc;
}

// Asks for a picture and words, and puts a field behind each word that it gets.
constexpr char kReader[] = R"(
request = json.load(open(args[1]))
if args[0].startswith('handshake-'):
  json.dump({'handshakeVersion': 2, 'pages': [{'pageNumber': page['pageNumber'], 'requirements': [
    {'type': 'image', 'mandatory': True, 'width': 40, 'height': 20}, {'type': 'words_rect'},
    {'type': 'words_chars_quad_glyph'}, {'type': 'new'}]} for page in request['pages']]},
    open(request['handshake_out_path'], 'w'))
else:
  page = request['pages'][0]
  pixels = open(page['images'][0]['buffer_path'], 'rb').read()
  assert len(pixels) == 40 * 20 * 3 and pixels[:3] == b'\xff\xff\xff' and pixels[-3:] == b'\xff\0\0', pixels
  words = json.load(open(page['words_path']))['page_words']
  assert os.path.getsize(page['word_bboxes_path']) == 32 * len(words)
  assert all(len(word['chars_quad_glyph']) == len(word['content']) for word in words)
  fields = [{'type': 'formTextField', 'rect': [word['rect'][0], 80, word['rect'][2], 100],
             'words': [{'content': 'x'}, {'content': 'y'}], 'fieldKey': {'words': [word]}} for word in words]
  json.dump({'pages': [{'properties': {'pageNumber': 1}, 'formElements': fields}]}, open(request['output_name'], 'w'))
)";

// Without an exception the result is "none", which holds none of the expected texts, so the test
// fails. Exceptions of other types pass through to the test framework.
template <class Work>
std::string GetError(Work work) {
  try {
    work();
  } catch (const Common::Exception& error) {
    return error.GetMessage();
  }
  return "none";
}

TEST(DataExtraction, FieldsComeWhereTheProgramSawThem) {
  // The same script answers both calls and tells them apart by the first argument. Its requirement
  // of type "new" is unknown but not mandatory, so it must not lead to an error.
  const Stub stub("page-objects", kReader);
  PDFDoc doc = MakeDoc();
  JSONOptionsBase options("{}");
  DetectFields(doc, options);
  std::vector<std::string> names;
  for (FieldIterator field(doc.GetAcroForm()); !field.AtEnd(); field.Next())
    names.push_back(field.GetName().ConvertToUtf8());
  // The script uses each word as the key of its field, so two words on the page mean two fields
  // with their names.
  EXPECT_EQ(names, (std::vector<std::string>{"Name", "Town"}));
  ASSERT_EQ(doc.GetPage(1).GetNumAnnots(), 2u);
  const Widget widget(doc.GetPage(1).GetAnnot(0));
  // The text starts at 40, but the box of its first letter need not start exactly there, hence the
  // wide tolerance.
  EXPECT_NEAR(widget.GetRect().x1, 40, 3);
  // The script puts the lower side 100 below the top of the page, and 200 - 100 = 100 in the
  // page's space. No letter shapes are involved, so this has to be exact.
  EXPECT_NEAR(widget.GetRect().y1, 100, 1e-6);
  // The two words of the field's content are joined by a space.
  EXPECT_EQ(GetValueText(widget.GetField(), GetFieldValue(widget.GetField())), UString(u"x y"));
}

TEST(DataExtraction, ZonesHideTheRest) {
  const Stub stub("page-objects", kReader);
  WorkFolder folder;
  const UString path{StringRef(SaveCopy(MakeDoc(), folder))};
  // The second zone begins in the gap between the words: "Name" is about 53 wide in Helvetica at
  // 20 points and ends near 93, while "Town" starts near 99. The wrong options have a zone of
  // three numbers instead of four.
  JSONOptionsBase options("{\"InclusionZones\": [[[300, 0, 400, 200], [95, 100, 300, 200]]]}"),
      wrong("{\"InclusionZones\": [[[1, 2, 3]]]}");
  const std::string found = ExtractData(path, DataKind::any_keys, options);
  EXPECT_NE(found.find("Town"), std::string::npos);
  EXPECT_EQ(found.find("Name"), std::string::npos);
  EXPECT_NE(GetError([&] { ExtractData(path, DataKind::any_keys, wrong); }).find("4 elements"), std::string::npos);
}

TEST(DataExtraction, SomeAnswersAreErrors) {
  // This is a Python expression for 100000 open brackets. Such depth has to end in an ordinary
  // error and must not use up the stack.
  const std::string nested = "'[' * 100000";
  // Each answer is a piece of Python that yields the text of the handshake file, so it goes into
  // the script as it stands. The sizes fall outside 1 to 16384, and page 2 lies outside the range,
  // since the document has one page.
  const std::pair<std::string, const char*> cases[] = {
      {"'{\"handshakeVersion\": 2, \"pages\": [{\"pageNumber\": 1, \"requirements\": [{\"type\": \"image\", \"width\": "
       "2147483647, \"height\": 2}]}]}'",
       "No picture has this size"},
      {"'{\"pages\": [{\"pageNumber\": 2, \"imageWidth\": 9, \"imageHeight\": 9}]}'", "missing the necessary data"},
      {"'{\"handshakeVersion\": 3}'", "Unsupported handshake version"},
      {"'{\"imageSize\": -1, \"keepAspectRatio\": true}'", "No picture has this size"},
      {nested, "Malformed"},
      {"''", "is empty"},
  };
  PDFDoc doc = MakeDoc();
  JSONOptionsBase options("{}");
  for (const auto& [answer, error] : cases) {
    // The script also prints a word and ends normally. The message then has to hold both what went
    // wrong with the answer and what the program said.
    const Stub stub("page-objects",
                    "open(json.load(open(args[1]))['handshake_out_path'], 'w').write(" + answer + ")\nprint('said')\n");
    const std::string found = GetError([&] { DetectFields(doc, options); });
    EXPECT_NE(found.find(error), std::string::npos) << found;
    EXPECT_NE(found.find("said"), std::string::npos) << found;
  }
}

TEST(DataExtraction, ProgramsThatLackLibrariesSaySo) {
  // 127 is the exit code of the Linux loader when it cannot find a shared library, and the text is
  // how its message begins.
  const Stub stub("HandwritingICR/page-objects", "print('error while loading shared libraries: x'); sys.exit(127)");
  // Being there is enough for this check; that the program cannot start shows only when it is run.
  EXPECT_TRUE(CanReadHandwriting());
  JSONOptionsBase options("{}");
  // The program's own words must come last in the message, after the general advice.
  const std::string found = GetError([&] { ReadHandwriting(MakeDoc(), options); });
  EXPECT_TRUE(found.ends_with("Add-On. error while loading shared libraries: x\n")) << found;
}

TEST(DataExtraction, TablesOfAnOldProgram) {
  WorkFolder folder;
  const UString path{StringRef(SaveCopy(MakeDoc(), folder))};
  JSONOptionsBase options("{\"Language\": \"eng, deu\", \"Pages\": \"1\"}");
  {
    // The first two arguments are the PDF file and the path for the result, so the script compares
    // from the third. "eng, deu" loses its space and is joined with "++", and without a password
    // there is no "-w". The block removes this stub before the next one is made.
    const Stub stub("TabularData/tabular-data", R"(
assert args[2:] == ['-p1', '-neng++deu', '-fjson'], args
open(args[1].removeprefix('-o'), 'w').write('[]')
)");
    EXPECT_EQ(ExtractData(path, DataKind::tables, options), "[]");
  }
  // 1.0.2 is below 1.0.4, so the error gets the advice to update. The exit code has to be other
  // than 0, as a run that succeeds raises no error, whatever its version.
  const Stub stub("tabular-data", "print('TabularData 1.0.2, build 7'); sys.exit(1)");
  EXPECT_NE(GetError([&] { ExtractData(path, DataKind::tables, options); }).find("needs to be updated"),
            std::string::npos);
}

TEST(AccessiblePdf, HasTags) {
  // The script finds its output path behind "-out" and describes one heading, in the place of the
  // text on the page.
  const Stub stub("structured-output", R"(
page = {'properties': {'pageNumber': 1, 'width': 400, 'height': 200},
        'elements': [{'type': 'heading', 'level': 1, 'rect': [30, 40, 300, 70], 'contents': 'Name Town'}]}
json.dump({'pages': [page]}, open(args[args.index('-out') + 1], 'w'))
)");
  PDFDoc doc = MakeDoc();
  auto handler = std::make_unique<SDF::StdSecurityHandler>();
  handler->ChangeUserPassword(StringRef("key"));
  // The title is searched for below in the bytes of the finished file, where encrypted metadata
  // would not show it.
  handler->SetEncryptMetadata(false);
  doc.SetSecurityHandler(std::move(handler));
  WorkFolder folder;
  // MakeDoc sets no title, so the name of this file is what the test expects as one.
  const UString path{StringRef(folder.GetPath() + "/Towns.pdf")}, to{StringRef(folder.MakePath(".pdf"))};
  SDF::SaveToPath(doc.GetDocument(), path, 0, "%PDF-1.7");
  JSONOptionsBase options("{\"Password\": \"key\", \"DefaultLangCode\": \"de\"}");
  WriteAccessiblePdf(path, to, options);
  PDFDoc made = PDFDoc::CreateFromMappedFile(to);
  // The result is still encrypted and opens with the password of the source.
  ASSERT_TRUE(made.InitStdSecurityHandler(StringRef("key")));
  // Two elements lie above the heading: the first one in the tree and its first kid. Level 1 of
  // the script's answer becomes the type H1.
  const Struct::SElement heading = Struct::STree(made.GetStructTree()).GetKid(0).GetAsStructElem(0).GetAsStructElem(0);
  EXPECT_STREQ(heading.GetType(), "H1");
  EXPECT_EQ(heading.GetNumKids(), 1u);
  EXPECT_EQ(made.GetRoot()->FindObj("Lang")->GetAsPDFText(), UString(u"de"));
  EXPECT_NE(ReadResult(to.ConvertToUtf8()).find(">Towns.pdf<"), std::string::npos);  // its title
  const PDFA::PDFACompliance check(std::make_unique<Filters::MappedFile>(to), {.level = PDFA::e_ua1}, "key");
  // No codes in the log means that the check against PDF/UA-1 found nothing to report.
  EXPECT_EQ(check.GetLog().GetCodes(), std::vector<int32_t>());
}

TEST(DetectedFields, TakeThePlacesOfOthers) {
  PDFDoc doc;
  for (int i = 0; i < 2; ++i) doc.PagePushBack(doc.PageCreate({0, 0, 400, 200}));
  // Both pages get a widget named "Old" at the same place, so the name stays in use when page 1
  // loses its own.
  const Widget old = CreateWidget(doc.GetDocument(), {10, 10, 50, 30}, UString(u"Old"), kTextWidget);
  doc.GetPage(1).AnnotInsert(0, old.GetSDFObj());
  const Widget elsewhere = CreateWidget(doc.GetDocument(), {10, 10, 50, 30}, UString(u"Old"), kTextWidget);
  doc.GetPage(2).AnnotInsert(0, elsewhere.GetSDFObj());
  // The check box meets the old widget and shares its name. The text field with three numbers for
  // its place, the bare 7 and page 9, which the document lacks, have to be passed over without an
  // error.
  constexpr char kJson[] =
      R"({"properties": {}, "pages": [{"properties": {"pageNumber": 1}, "formElements": [
        {"type": "formCheckBox", "rect": [20, 20, 60, 40], "label": {"words": [{"content": "Old"}]}},
        {"type": "formTextField", "rect": [200, 20, 220, 40], "fieldKey": {"words": [{"content": "1"}]}},
        {"type": "formRadioButton", "rect": [100, 20, 120, 40], "label": {"words": [{"content": "yes"}]}},
        {"type": "formRadioButton", "rect": [130, 20, 150, 40], "label": {"words": [{"content": "no"}]}},
        {"type": "formTextField", "rect": [1, 2, 3]}, 7]}, {"properties": {"pageNumber": 9}}]})";
  AddDetectedFields(doc, kJson, false);
  // The check box is left out, so the old widget, the text field and two radio buttons make 4.
  EXPECT_EQ(doc.GetPage(1).GetNumAnnots(), 4u);  // the old one and the others that lie elsewhere
  EXPECT_EQ(FindField(doc.GetAcroForm(), UString(u"1")).GetType(), Field::e_text);
  // The text field already holds the name "1", and the radio buttons are found under "11".
  EXPECT_EQ(FindField(doc.GetAcroForm(), UString(u"11")).GetType(), Field::e_radio);
  // Now the new fields win: the old widget and the three from the first call make way for the four
  // of the answer, so the count stays at 4.
  AddDetectedFields(doc, kJson, true);
  EXPECT_EQ(doc.GetPage(1).GetNumAnnots(), 4u);
  EXPECT_FALSE(FindField(doc.GetAcroForm(), UString(u"Old")).AtEnd());  // it still shows on the other page
  // "Old" is still taken by page 2, so the check box gets a number after its name.
  EXPECT_FALSE(FindField(doc.GetAcroForm(), UString(u"Old1")).AtEnd());
}

}  // namespace
}  // namespace qox::PDF
