/*
 * Turns a written list of stages into filters that are chained to each other. ParseStages splits
 * the text; MakeDecoder and MakeEncoder look a stage's name up in a table of makers, which get the
 * filter to attach and the numbers of the stage. Codecs come back as filters that data pass
 * through later. Other stages do their work while they are made: they read all input, put it
 * through a part of the library and return an empty filter or one with a result. Their failures
 * therefore show while the chain is built, before anything is read from it.
 */
#include "FilterChain.h"

#include <map>
#include <sstream>

#include "Readers.h"
#include "Writers.h"
#include "base/core/Exception.h"
#include "convert/svg/pages/SvgDocument.h"
#include "convert/wvp/package/WvpStream.h"
#include "forms/fdf/extract/FDFExtract.h"
#include "forms/fdf/merge/FDFUpdate.h"
#include "forms/fdf/merge/XFDFMerge.h"
#include "forms/fdf/xfdf/XFDF.h"
#include "forms/pages/Flatten.h"
#include "io/codecs/Codecs.h"
#include "io/images/ImageCodecs.h"
#include "io/packages/EmbeddedOpenTypeDecode.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/test/TempFolder.h"
#include "layout/input/markup/MarkdownInput.h"
#include "layout/input/rich/RichContent.h"
#include "layout/template/markup/InsertMarkup.h"
#include "ooxml/sheet/SheetInput.h"
#include "ooxml/slide/pages/SlideInput.h"
#include "ooxml/word/WordInput.h"
#include "pdf/flow/MetafilePage.h"
#include "text/page/TextExtractor.h"
#include "tools/conformance/steps/Compliance.h"
#include "tools/optimize/Optimizer.h"
#include "tools/redact/Redactor.h"
#include "tools/sanitize/Sanitizer.h"
#include "tools/stamp/Stamper.h"
#include "tools/template/ContentReplacer.h"

using namespace qox::Filters;

namespace {

using Attached = std::unique_ptr<Filter>;

// Gives makers the numbers of a stage by their place, and a usual value for places beyond the end
// of the list. With "png:4", p(0, 1) is 4, p(1, 1) is 1 and p(2, 8) is 8. Numbers can be left out
// at the end but not in the middle: the empty part in "png:4::8" makes std::stoi raise.
class Parameters {
public:
  explicit Parameters(const std::vector<int>& given) : m_given(given) {}
  int operator()(size_t index, int usual) const { return index < m_given.size() ? m_given[index] : usual; }

private:
  // Refers to the list in the Stage without a copy, so the object mustn't outlive that stage.
  // MakeFilter creates it just for the call of a maker.
  const std::vector<int>& m_given;
};

using Maker = Attached (*)(Attached, const Parameters&);

// Returns the new filter as a plain Filter, so that lambdas which call this have the return type
// that Maker asks for. The arguments go to the constructor of T in the order given here, which can
// differ from the order in a stage's text.
template <class T, class... Arguments>
Attached Make(Attached attached, Arguments... arguments) {
  return std::make_unique<T>(std::move(attached), arguments...);
}

// For stages that only read.
Attached Nothing() {
  // Nothing is written before the filter turns to reading, so whoever draws from the chain finds
  // its end at once.
  auto nothing = std::make_unique<MemoryFilter>(1, false);
  nothing->SetAsInputFilter();
  return nothing;
}

// The decoder ends with this function, so the font is copied into a memory filter that can be
// handed out. The writer is flushed before that filter turns to reading, or bytes that it still
// holds could be missing.
Attached DecodeFont(Attached attached, const Parameters&) {
  EmbeddedOpenTypeDecode decoder(std::move(attached));
  decoder.Process();
  auto font = std::make_unique<MemoryFilter>(decoder.GetFont().size(), false);
  FilterWriter writer(*font);
  writer.WriteBuffer(decoder.GetFont().data(), decoder.GetFont().size());
  writer.Flush();
  font->SetAsInputFilter();
  return font;
}

// A document, whose annotations are drawn anew and made a part of its pages.
Attached DrawAnnotations(Attached attached, const Parameters&) {
  const std::vector<unsigned char> data = ReadAll(*attached);
  const auto doc = qox::PDF::PDFDoc::CreateFromBuffer(data.data(), data.size());
  // Flattening takes over the appearance that an annotation has at that moment, so appearances are
  // drawn anew first.
  qox::PDF::RefreshAnnotAppearances(doc, {.any_angle = true});
  qox::PDF::FlattenAnnotations(doc, qox::PDF::e_flatten_all);
  return Nothing();
}

// A document, whose text is read and whose pages lose an area in their middle.
Attached RedactPages(Attached attached, const Parameters&) {
  const std::vector<unsigned char> data = ReadAll(*attached);
  auto doc = qox::PDF::PDFDoc::CreateFromBuffer(data.data(), data.size());
  std::vector<qox::PDF::Redactor::Redaction> areas;
  // Pages count from 1. Long documents stop after three, and one without pages leaves the list of
  // areas empty.
  for (uint32_t i = 1; i <= std::min(doc.GetPageCount(), 3u); ++i) {
    const qox::PDF::Page page = doc.FindPage(i);
    if (!page.IsValid()) continue;
    qox::PDF::Text::TextExtractor text;
    text.Begin(page, nullptr, qox::PDF::Text::e_drop_hidden);
    WriteXML(text, 7);
    const qox::Rect box = page.GetCropBox();
    // The middle of the crop box, with 50 units to each side: a box from 0, 0 to 612, 792 has it
    // at 306, 396, so the area runs from 256, 346 to 356, 446.
    const double x = (box.x1 + box.x2) / 2, y = (box.y1 + box.y2) / 2;
    areas.push_back({static_cast<int32_t>(i), {x - 50, y - 50, x + 50, y + 50}, i == 3, {}});
  }
  qox::PDF::Redactor::Redact(doc, areas);
  return Nothing();
}

std::shared_ptr<qox::Layout::FlowDocument> ReadMarkup(const std::string& text, int kind) {
  using namespace qox::Layout;
  if (kind == 2) return ReadMarkdown(text, {.may_download = false});
  if (kind == 3) return ReadRichContent(text, {.contents = text, .width = 300, .height = 200, .slack = 6});
  auto document = std::make_shared<FlowDocument>();
  TextRun& place = document->GetBody().Add<Paragraph>(document->style).Add<TextRun>("", document->style);
  qox::RunInfo info;
  // Kinds 2 and 3 have returned above, so 0 is HTML here and 1 is Markdown. The empty run is the
  // place in the document that the markup goes to.
  InsertMarkup(place, text, kind ? MarkupKind::markdown : MarkupKind::html, *document, {.info = &info});
  return document;
}

// The first pages of a text: 0 HTML in a document, 1 Markdown in a document, 2 a Markdown file, 3 rich text.
Attached MakePages(Attached attached, const Parameters& parameters) {
  const std::vector<unsigned char> data = ReadAll(*attached);
  // The mask brings any number into the range 0 to 3, also those that the fuzzer puts in: -1 and 7
  // become 3, 1728 becomes 0.
  MakeFirstPages(*ReadMarkup(std::string(data.begin(), data.end()), parameters(0, 0) & 3));
  return Nothing();
}

// The same of an office file, which may have the password "x".
Attached MakeOfficePages(Attached attached, const Parameters&) {
  const std::vector<unsigned char> data = ReadAll(*attached);
  qox::OOXML::OfficeOptions options;
  options.password = "x";
  qox::RunInfo info;
  auto file = ExtSharedBufInputFilter::CreateFromCopy(data.data(), data.size());
  qox::OOXML::OfficeFile office = qox::OOXML::OpenOfficeFile(std::move(file), options, info);
  // The type must be looked at before the office file is moved into one of the readers. What is
  // neither a workbook nor a presentation goes to the reader for Word.
  if (office.type == qox::OOXML::OfficeFileType::xlsx) {
    qox::Sheets::SheetInput sheets(std::move(office), options, info);
    if (const auto page = sheets.Read()) MakeFirstPages(*page);
    return Nothing();
  }
  if (office.type != qox::OOXML::OfficeFileType::pptx) {
    MakeFirstPages(*qox::OOXML::ReadWordDocument(std::move(office), options, info));
    return Nothing();
  }
  qox::Slides::SlideInput slides(std::move(office), options, info);
  if (const auto slide = slides.Read(info)) MakeFirstPages(*slide);
  return Nothing();
}

Attached DrawMetafile(Attached attached, const Parameters&) {
  const qox::PDF::PDFDoc doc;
  qox::PDF::FlowFontCache fonts(doc.GetDocument());
  qox::PDF::ImportMetafile(doc.GetDocument(), ReadAll(*attached), fonts, *qox::FT::GetFontLibrary());
  return Nothing();
}

// A document that is stamped, filled, made smaller and sanitized.
Attached UseTools(Attached attached, const Parameters&) {
  const std::vector<unsigned char> data = ReadAll(*attached);
  auto doc = qox::PDF::PDFDoc::CreateFromBuffer(data.data(), data.size());
  qox::PDF::PageSet pages;
  pages.AddRange(1, std::min(doc.GetPageCount(), 3u));
  // The tools work on one document in turn, so each meets what those before it have left. The
  // replacer, for example, gets a first page that has been stamped.
  qox::PDF::Stamper(qox::PDF::Stamper::e_relative_scale, 0.5, 0).StampText(doc, u"Stamp", pages);
  qox::PDF::ContentReplacer replacer;
  replacer.SetMatchStrings(u"", u"");
  replacer.AddString(u"the", u"another");
  replacer.AddText({100, 100, 300, 200}, u"a new text");
  if (const qox::PDF::Page page = doc.FindPage(1); page.IsValid()) replacer.Process(page);
  qox::PDF::Optimize(doc, {}, {.subset_fonts = true, .embed_fonts = true});
  // The findings aren't used: the search runs for its own sake, and has to come before Sanitize
  // changes the document.
  qox::PDF::FindSanitizableContent(doc);
  qox::PDF::Sanitize(doc);
  return Nothing();
}

// A page as SVG, and then as a package for web viewers, which has fixed pages.
Attached ShowInBrowsers(Attached attached, const Parameters&) {
  const std::vector<unsigned char> data = ReadAll(*attached);
  const auto doc = qox::PDF::PDFDoc::CreateFromBuffer(data.data(), data.size());
  const TempFolder folder;
  qox::SVG::SvgOptions options;
  options.resolution = 20;
  options.has_thumbnails = false;
  qox::SVG::WriteSvg(doc.GetPage(1), folder.Path("page.svg"), options);
  qox::WVP::WvpSettings settings;
  settings.resolution = 20;
  settings.flattening = qox::WVP::WvpSettings::off;
  // The SVG file isn't looked at again, while the package is what the stage gives to its reader.
  return std::make_unique<qox::WVP::WvpStream>(doc, settings);
}

// A document becomes an archive of the oldest kind, and one of the newest.
Attached MakeArchives(Attached attached, const Parameters&) {
  using namespace qox::PDF::PDFA;
  const std::vector<unsigned char> data = ReadAll(*attached);
  // The conversion takes its filter over, so each level gets its own copy of the bytes and starts
  // from the same document.
  for (const int32_t level : {e_1a, e_4f}) {
    PDFACompliance archive(ExtSharedBufInputFilter::CreateFromCopy(data.data(), data.size()),
                           {.level = level, .converts = true, .flattens = true, .dpi = 20}, "");
    archive.SaveAs(false);
  }
  return Nothing();
}

// Form data and comments, as XFDF or FDF, that come into a document twice and out of it again.
Attached ExchangeData(Attached attached, const Parameters&) {
  using namespace qox;
  const std::vector<unsigned char> data = ReadAll(*attached);
  PDF::PDFDoc doc;
  doc.PagePushBack(doc.PageCreate(Rect(0, 0, 300, 300)));
  PDF::PageSet pages;
  pages.AddRange(1, 1);
  const std::string text(data.begin(), data.end());
  // XFDF is XML, while FDF has the syntax of PDF and can be opened as such a document. Anything
  // that doesn't begin with "<" is taken for FDF, even XML with a space before it.
  const bool is_xml = text.starts_with('<');
  const FDF::FDFDoc fdf = is_xml ? FDF::ReadXFDF(FDF::OpenXFDF(UString(StringRef(text))))
                                 : FDF::FDFDoc(PDF::PDFDoc::CreateFromBuffer(data.data(), data.size()).GetHandle());
  PDF::MergeXFDFOptions options;
  options.force = true;
  // The second round meets the fields and comments that the first has left in the document, so
  // merging with existing ones is tried too. XFDF goes in both ways, as XML and as the FDF made of
  // it; FDF has the second way alone.
  for (int i = 0; i < 2; ++i) {
    if (is_xml) PDF::MergeXFDF(doc, FDF::OpenXFDF(UString(StringRef(text))), options);
    PDF::UpdateFromFDF(doc, fdf);
  }
  auto result = std::make_unique<MemoryFilter>(1024, false);
  FilterWriter out(*result);
  FDF::XFDFExportOptions all;
  all.with_appearances = all.with_pictures = true;
  // The output is XFDF for both kinds of input. It is taken from the document, so it shows what
  // the merging has left there.
  FDF::WriteXFDF(PDF::ExtractFDF(doc, pages, PDF::FDFContent::all), out, all);
  result->SetAsInputFilter();
  return result;
}

// Makes a stage of a function that takes a whole file. The function is a template argument because
// a Maker is a plain function pointer, which has no place to keep one.
template <void (*read)(const std::string&)>
Attached Use(Attached attached, const Parameters&) {
  const std::vector<unsigned char> data = ReadAll(*attached);
  read(std::string(data.begin(), data.end()));
  return Nothing();
}

// The calls sort the numbers from the order of the text, which the comments give, into that of the
// constructors: "png:4:3:8" is 4 columns, 3 colours and 8 bits, and the predictor gets them as 8,
// 3, 4.
const std::map<std::string, Maker> kDecoders = {
    {"Flate", [](Attached a, const Parameters&) { return Make<FlateDecode>(std::move(a)); }},
    {"raw", [](Attached a, const Parameters&) { return Make<FlateDecode>(std::move(a), true); }},
    {"LZW", [](Attached a, const Parameters& p) { return Make<LZWDecode>(std::move(a), p(0, 1)); }},
    {"RL", [](Attached a, const Parameters&) { return Make<RunLengthDecode>(std::move(a)); }},
    {"A85", [](Attached a, const Parameters&) { return Make<ASCII85Decode>(std::move(a)); }},
    {"AHx", [](Attached a, const Parameters&) { return Make<ASCIIHexDecode>(std::move(a)); }},
    {"Brotli", [](Attached a, const Parameters&) { return Make<BrotliDecode>(std::move(a)); }},
    {"LZMA", [](Attached a, const Parameters&) { return Make<LZMADecode>(std::move(a)); }},
    {"custom", [](Attached a, const Parameters& p) { return Make<KavelloCustomDecryptFilter>(std::move(a), p(0, 0)); }},
    // columns, colours, bits per component
    {"png",
     [](Attached a, const Parameters& p) { return Make<PNGPredictorDecode>(std::move(a), p(2, 8), p(1, 1), p(0, 1)); }},
    {"tiff", [](Attached a,
                const Parameters& p) { return Make<TIFFPredictorDecode>(std::move(a), p(2, 8), p(1, 1), p(0, 1)); }},
    // columns, K, rows, end of line, byte align, end of block, black is 1, damaged rows
    {"CCF",
     [](Attached a, const Parameters& p) {
       // "CCF:1728:-1" has 1728 columns and a K of -1. The rest take their usual values, such as 0
       // for the rows and 1 for the end of block.
       return Make<CCITTFaxDecode>(std::move(a), p(1, 0), p(3, 0), p(4, 0), p(0, 1728), p(2, 0), p(5, 1), p(6, 0),
                                   p(7, 0));
     }},
    {"DCT", [](Attached a, const Parameters& p) { return Make<DCTDecode>(std::move(a), p(0, -1)); }},
    // components, with alpha, bits per component, widen
    {"JPX",
     [](Attached a, const Parameters& p) {
       return Make<JPXDecode>(std::move(a), p(0, -1), p(1, 0) != 0, p(2, 8), p(3, 0) != 0);
     }},
    {"EOT", DecodeFont},
    {"commands", Use<RunEditingCommands>},
    {"convert", Use<ConvertToPages>},
    {"edit", Use<EditPages>},
    {"exchange", ExchangeData},
    {"font", Use<UseFont>},
    {"formula", Use<EvaluateFormulas>},
    {"options", Use<UseOptions>},
    {"pages", Use<WritePages>},
    {"picture", Use<ReadPicture>},
    {"svg", Use<DrawSvg>},
    {"translation", Use<TranslatePage>},
    {"xps", Use<ReadXps>},
    {"annots", DrawAnnotations},
    {"archive", MakeArchives},
    {"markup", MakePages},
    {"metafile", DrawMetafile},
    {"office", MakeOfficePages},
    {"parts", Use<ReadOfficeParts>},
    {"mail", Use<ReadMail>},
    {"records", Use<PlayRecords>},
    {"schema", Use<ReadSchemaTree>},
    {"script", Use<RunScripts>},
    {"signed", Use<VerifySignatures>},
    {"stored", Use<ReadStored>},
    {"template", Use<UseTemplate>},
    {"redact", RedactPages},
    {"tools", UseTools},
    {"viewers", ShowInBrowsers},
    // width, height
    {"JBIG2",
     [](Attached a, const Parameters& p) -> Attached {
       // The return type is named because the lambda would otherwise return a pointer to
       // JBIG2Decode, which doesn't fit Maker.
       return std::make_unique<JBIG2Decode>(std::move(a), nullptr, p(0, 1), p(1, 1));
     }},
};

// GZIP and Base64 have no counterpart for reading. The predictor takes its columns alone, so of
// "png:4:3:8" the 4 is used here and the rest is ignored.
const std::map<std::string, Maker> kEncoders = {
    {"Flate", [](Attached a, const Parameters& p) { return Make<FlateEncode>(std::move(a), p(0, -1)); }},
    {"raw", [](Attached a, const Parameters& p) { return Make<FlateEncode>(std::move(a), p(0, -1), 4096, true); }},
    {"GZIP", [](Attached a, const Parameters&) { return Make<GZIPEncode>(std::move(a)); }},
    {"A85", [](Attached a, const Parameters& p) { return Make<ASCII85Encode>(std::move(a), p(0, 72)); }},
    {"Base64", [](Attached a, const Parameters&) { return Make<Base64Encode>(std::move(a)); }},
    {"png", [](Attached a, const Parameters& p) { return Make<PNGPredictorEncode>(std::move(a), p(0, 1)); }},
    {"CCF", [](Attached a, const Parameters& p) { return Make<CCITTFaxEncode>(std::move(a), p(0, 1728)); }},
};

// An unknown name raises before a maker is called. The attached filter has been handed over by
// then and is freed with the call.
Attached MakeFilter(const std::map<std::string, Maker>& makers, const Stage& stage, Attached attached) {
  const auto found = makers.find(stage.name);
  if (found == makers.end()) QOX_FAIL("There is no \"%s\"", stage.name.c_str());
  return found->second(std::move(attached), Parameters(stage.parameters));
}

}  // namespace

// "Flate,png:4:3:8" gives Flate without numbers and png with 4, 3 and 8. An empty text gives no
// stages and a comma at the end adds none, but two commas in a row give a stage with an empty
// name, which neither table has.
std::vector<Stage> ParseStages(const std::string& text) {
  std::vector<Stage> stages;
  std::istringstream list(text);
  for (std::string item; std::getline(list, item, ',');) {
    std::istringstream parts(item);
    Stage& stage = stages.emplace_back();
    std::getline(parts, stage.name, ':');
    // std::stoi raises on a part that doesn't begin with a number or doesn't fit an int. It stops
    // at the first other character after the digits, so "8x" counts as 8.
    for (std::string number; std::getline(parts, number, ':');) stage.parameters.push_back(std::stoi(number));
  }
  return stages;
}

Attached MakeDecoder(const Stage& stage, Attached source) { return MakeFilter(kDecoders, stage, std::move(source)); }
Attached MakeEncoder(const Stage& stage, Attached sink) { return MakeFilter(kEncoders, stage, std::move(sink)); }
