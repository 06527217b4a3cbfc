#include <gtest/gtest.h>

#include "addons/bridges/Barcodes.h"
#include "addons/bridges/PrintedPages.h"
#include "addons/bridges/ReflowedHtml.h"
#include "addons/bridges/StructuredOutput.h"
#include "addons/run/SavedCopy.h"
#include "addons/run/test/Stub.h"
#include "base/core/Exception.h"
#include "base/values/JSONOptionsBase.h"
#include "base/values/JSONValue.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/content/ElementWriter.h"
#include "pdf/doc/PDFDocInfo.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {
namespace {

PDFDoc MakeDoc(uint32_t pages = 1) {
  PDFDoc doc;
  while (pages--) doc.PagePushBack(doc.PageCreate({0, 0, 200, 100}));
  return doc;
}

template <class Work>
std::string GetError(Work work) {
  try {
    work();
  } catch (const Common::Exception& error) {
    return error.GetMessage();
  }
  return "none";
}

TEST(StructuredOutput, TellsTheProgramWhatIsWanted) {
  const Stub stub("structured-output", R"(
settings = args.index('-bulkoptions')
args[settings + 1] = json.load(open(args[settings + 1]))
json.dump(args, open(args[args.index('-out') + 1], 'w'))
)");
  const SDF::ObjHolder options(SDF::CreateFromJSON(
      uR"({"PAGE_FROM": 3, "LANGUAGE": "eng, deu", "OCRED": "ALWAYS", "PREFERREDOCR": "TESS", "VISUAL_REPLICA": true,
           "SINGLE_SHEET": true, "DETECT_FOOTNOTES": 1.9, "!own": 2.5, "!": 1, "PASSWORD": "a \"b\"\nc"})"));
  WorkFolder folder;
  const std::string result = folder.MakePath(".docx");
  WriteOfficeFile(UString(u"in.pdf"), UString(StringRef(result)), OfficeTarget::word, options.get());
  const JSONValue words = JSONValue::ParseJSON(ReadResult(result));
  std::string all;
  for (uint32_t i = 0; i + 1 < words.ArraySize(); ++i) all += words.GetAt(i).GetString() + "|";
  EXPECT_EQ(all,
            "-pages|3-|-password|a \"b\"\nc|-output|docx|-forceocr|-prefertess|-language|eng++deu|-wysiwyg|"
            "-bulkoptions||-in|in.pdf|-out|");
  const JSONValue settings = words.GetAt(12);
  EXPECT_EQ(settings.Get("converter.options.footnotes").GetInt(), 1);
  EXPECT_EQ(settings.Get("own").GetDouble(), 2.5);
  EXPECT_EQ(settings.Size(), 2u);
}

TEST(StructuredOutput, FailuresLeaveTheOldFile) {
  struct Case {
    const char *script, *error;
  };
  constexpr Case kCases[] = {
      {"sys.exit(255)", "Incorrect command line argument(s)."},
      {"print('100% wrong', end=''); sys.exit(3)", "100% wrong"},
      {"open(args[-1], 'w').write('half'); sys.exit(17)", "Unknown Error"},
      {"pass", "The program left no result"},
      {"os.kill(os.getpid(), 11)", "Unknown Error"},
  };
  WorkFolder folder;
  const std::string old = folder.Write(".docx", "old");
  for (const auto& [script, error] : kCases) {
    const Stub stub("structured-output", script);
    const std::string found =
        GetError([&] { WriteOfficeFile(UString(u"in.pdf"), UString(StringRef(old)), OfficeTarget::word, nullptr); });
    EXPECT_TRUE(found.starts_with(error)) << found;
    EXPECT_EQ(ReadResult(old), "old");
  }
  EXPECT_NE(GetError([&] {
              WriteOfficeFile(UString(u"in.pdf"), UString(StringRef(old)), OfficeTarget::word, nullptr);
            }).find("structured-output"),
            std::string::npos);
}

TEST(StructuredOutput, ReadsWhileItWrites) {
  const Stub stub("structured-output", R"(
print('A warning', file=sys.stderr, flush=True)
while chunk := sys.stdin.buffer.read(100000): sys.stdout.buffer.write(chunk)
)");
  PDFDoc doc = MakeDoc();
  std::string noise(3 << 20, '\0');
  uint32_t seed = 1;
  for (char& c : noise) c = static_cast<char>((seed = seed * 1664525 + 1013904223) >> 24);
  doc.GetRoot()->Put("Noise", doc.GetDocument().CreateIndirectStream(noise.data(), noise.size(), nullptr));
  Filters::MemoryFilter result(1024, false);
  WriteOfficeFile(doc, result, OfficeTarget::excel, nullptr);
  EXPECT_GT(result.Count(), noise.size());
  EXPECT_EQ(std::string(reinterpret_cast<const char*>(result.GetBuffer()), 4), "%PDF");
  EXPECT_EQ(PDFDoc::CreateFromBuffer(result.GetBuffer(), result.Count()).GetPageCount(), 1u);
}

TEST(ReflowedHtml, ComesWithItsPictures) {
  const Stub stub("reflowed-html", R"(
assert args[:9] == ['-silent', '-pages', '1-4', '-ocred', 'text', '-embedImages', 'on', '-a', 'NoPageWidth=1'], args
folder = os.path.dirname(args[-1])
os.mkdir(folder + '/pictures'); open(folder + '/pictures/1.png', 'w').write('picture')
open(args[-1], 'w').write('<p>text')
)");
  const SDF::ObjHolder options(
      SDF::CreateFromJSON(u"{\"PAGE_TO\": 4, \"OCRED\": \"ALWAYS\", \"NO_PAGE_WIDTH\": true, \"FILE_TIMEOUT\": 300}"));
  WorkFolder folder;
  WriteReflowedHtml(UString(u"in.pdf"), UString(StringRef(folder.GetPath() + "/page.html")), options.get());
  EXPECT_EQ(ReadResult(folder.GetPath() + "/page.html"), "<p>text");
  EXPECT_EQ(ReadResult(folder.GetPath() + "/pictures/1.png"), "picture");
}

TEST(PrintedPages, ComeWithTheirTitle) {
  PDFDoc printed = MakeDoc(2);
  PDFDocInfo(printed.GetDocument().GetObj(0)).SetText(SDF::N::Title, u"Printed");
  WorkFolder folder;
  const Stub stub("print-to-pdf", R"(
request = json.load(open(args[0].removeprefix('--config-file=')))
assert request['page-width'] == 210 and request['page-orientation'] == 2 and request['printing-method'] == 2
shutil.copy(')" + SaveCopy(printed, folder) +
                                      "', request['output-file'])\n");
  JSONOptionsBase options("{\"page-width\": 595.5, \"page-orientation\": \"landscape\"}");
  const PDFDoc doc;
  AppendPrintedPages(doc, UString(u"letter.xyz"), options);
  EXPECT_EQ(doc.GetPageCount(), 2u);
  EXPECT_EQ(PDFDocInfo(doc.GetDocument().GetObj(0)).GetText(SDF::N::Title), UString(u"Printed"));
  JSONOptionsBase wrong("{\"page-width\": \"wide\"}");
  EXPECT_EQ(GetError([&] { AppendPrintedPages(doc, UString(u"letter.xyz"), wrong); }), "Wrong PageWidth Type!");
}

TEST(Barcodes, AreFoundOnThePagesThatAreAskedFor) {
  // "*A1*" in Code 39: bars and gaps in turn, the wide ones as "W"
  constexpr std::string_view kBars = "nWnnWnWnn WnnnnWnnW WnnWnnnnW nWnnWnWnn";
  std::string content = "0 g\n";
  double x = 20;
  bool is_bar = true;
  for (const char c : kBars) {
    const double width = c == 'W' ? 4.5 : 1.5;
    if (c != ' ' && is_bar) content += std::to_string(x) + " 30 " + std::to_string(width) + " 40 re f\n";
    x += width;
    is_bar = c == ' ' || !is_bar;
  }
  PDFDoc doc = MakeDoc(3);
  ElementWriter writer;
  writer.Begin(doc.GetPage(3));
  writer.WriteBuffer(content);
  writer.End();
  JSONOptionsBase options("{\"Pages\": \"2-\"}");
  const JSONValue pages = JSONValue::ParseJSON(FindBarcodes(doc, options)).Get("pages");
  ASSERT_EQ(pages.ArraySize(), 2u);
  EXPECT_EQ(pages.GetAt(0).Get("barcodes").ArraySize(), 0u);
  const JSONValue code = pages.GetAt(1).Get("barcodes").GetAt(0);
  EXPECT_EQ(code.Get("type").GetString() + code.Get("value").GetString(), "Code39A1");
  EXPECT_NEAR(code.Get("rect").GetAt(0).GetDouble(), 20, 2);
  EXPECT_EQ(pages.GetAt(1).Get("properties").Get("pageNumber").GetInt(), 3);
  JSONOptionsBase others("{\"BarcodeSearchTypes\": 128}"), wrong("{\"Pages\": \"1,\"}");
  EXPECT_EQ(FindBarcodes(doc, others).find("Code39"), std::string::npos);
  EXPECT_THROW(FindBarcodes(doc, wrong), Common::Exception);
}

}  // namespace
}  // namespace qox::PDF
