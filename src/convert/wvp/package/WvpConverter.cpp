/*
 * Turns a document into the parts of a package, a bit at a time. Begin writes the list of pages
 * and any early thumbnails; then each Step writes one page with its resources, text, relations and
 * the chunk of annotations that begins there, or later one old-style text or thumbnail, and at
 * last the closing parts. Counters for the next page, text, thumbnail and chunk carry the state
 * between calls. Prepare may run ahead of this to judge pages for flattening; otherwise WritePage
 * brings it about.
 */
#include "convert/wvp/package/WvpConverter.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/sys/Path.h"
#include "convert/paint/PagePaint.h"
#include "convert/wvp/data/FontInfo.h"
#include "convert/wvp/data/TextData.h"
#include "convert/wvp/package/Appearances.h"
#include "convert/xps/write/XpsBlending.h"
#include "convert/xps/write/XpsLinks.h"
#include "convert/xps/write/XpsMarkup.h"
#include "convert/xps/write/XpsParts.h"
#include "pdf/image/ImageExport.h"
#include "render/draw/PDFDraw.h"
#include "sdf/save/Draft.h"
#include "text/page/TextExtractor.h"

namespace qox::WVP {
namespace {

using PDF::Page;
using Annots = PDF::ScratchPage::Annots;

PDF::FlattenSettings GetFlattening(const PDF::PDFDoc& doc, const WvpSettings& settings) {
  PDF::FlattenSettings flattening;
  flattening.resolution = settings.resolution;
  flattening.most_pixels = settings.most_pixels;
  flattening.is_jpeg = settings.prefers_jpeg;
  flattening.jpeg_quality = settings.jpeg_quality;
  flattening.overprints = PDF::Overprints(doc, settings.overprint);
  flattening.SetThreshold(settings.threshold);
  const bool is_simple = settings.flattening == WvpSettings::simple;
  // Patterns and blending count as hard in each mode that flattens, but paths, images and glyphs
  // only in the simple one.
  flattening.has_hard_paths = flattening.has_hard_images = flattening.has_hard_glyphs = is_simple;
  flattening.has_hard_patterns = flattening.has_hard_blending = true;
  if (settings.flattening == WvpSettings::high_quality) {
    flattening.most_elements = 50'000;
    flattening.most_patterns = 400;
    flattening.segments_of_picture = 50'000;
  }
  return flattening;
}

// Pictures get about the resolution of what is drawn, and those with one bit a pixel twice as much.
std::optional<PDF::ImageRules> GetImageRules(const WvpSettings& settings) {
  if (settings.keeps_pictures) return std::nullopt;
  PDF::ImageRules rules;
  // At a resolution of 150, colour and gray pictures get a limit of 225 and a target of 150; those
  // with one bit a pixel get 450 and 300.
  rules.color.max_dpi = std::ceil(settings.resolution * 1.5);
  rules.color.resample_dpi = settings.resolution;
  if (settings.prefers_jpeg) {
    rules.color.compression = PDF::ImageCompression::jpeg;
    rules.color.force_recompress = true;
    // A negative quality leaves the default of the rules. Others are brought to a scale a tenth as
    // large, so 80 becomes 8.
    if (settings.jpeg_quality >= 0) rules.color.quality = settings.jpeg_quality / 10;
  }
  rules.gray = rules.color;
  rules.mono.compression = PDF::MonoImageCompression::flate;
  rules.mono.max_dpi = settings.resolution * 3;
  rules.mono.resample_dpi = settings.resolution * 2;
  return rules;
}

XPS::XpsOptions GetPageOptions(const PDF::PDFDoc& doc, const WvpSettings& settings) {
  XPS::XpsOptions options;
  options.resolution = settings.resolution;
  options.draws_blending = settings.draws_blending;
  options.thickens_lines = settings.thickens_lines;
  options.overprint = PDF::Overprints(doc, settings.overprint);
  options.keeps_text = !settings.is_compatible;
  options.outlines_turned_text = settings.outlines_turned_text;
  return options;
}

// Used to initialise m_doc, the first member, so that a locked or empty document fails before the
// other members read page 1.
const PDF::PDFDoc& RequireOpen(const PDF::PDFDoc& doc) {
  QOX_REQUIRE_AS("m_pass_proc", PDF::PDFDoc(doc).InitSecurityHandler(), "Error: PDF file is encrypted.");
  QOX_REQUIRE(doc.GetPageCount() > 0, "The document has no pages");
  return doc;
}

// The first canvas of a page tells where the page of the document lies. Readers place annotations by it, and turn the
// page back; the second one undoes it, as the markup has its own places.
std::string GetPageMarkup(const XPS::XpsPage& page, const Matrix2D& matrix, const std::string& links) {
  std::string markup = std::string("<FixedPage xmlns=\"") + XPS::kXpsSchema + "\"";
  XPS::AppendAttribute(markup, "Width", page.GetWidth());
  XPS::AppendAttribute(markup, "Height", page.GetHeight());
  markup += " xml:lang=\"en\">\n<Canvas";
  XPS::AppendMatrix(markup, "RenderTransform", matrix);
  markup += "><Canvas";
  XPS::AppendMatrix(markup, "RenderTransform", matrix.Inverse());
  return markup + ">\n" + page.GetMarkup() + links + "</Canvas></Canvas>\n</FixedPage>\n";
}

uint32_t CountEarlyThumbnails(const WvpSettings& settings, bool is_stream, uint32_t pages) {
  constexpr double kShare = 0.1, kMost = 5;
  if (!is_stream || !settings.has_early_thumbnails) return 0;
  // A tenth of the pages, rounded, but no more than five: 4 pages give none, 12 give one and 80
  // give five.
  return static_cast<uint32_t>(std::min(std::nearbyint(pages * kShare), kMost));
}

}  // namespace

// Members are initialised in the order of their declaration, and later ones use earlier ones: the
// document parts take m_doc and m_settings, the flattener takes m_flattening and m_layers, and the
// thumbnails need m_page_count. Keep that order in the header.
WvpConverter::WvpConverter(const PDF::PDFDoc& doc, std::unique_ptr<PDF::PartWriter> parts, const WvpSettings& settings,
                           bool is_stream)
    : m_doc(RequireOpen(doc)),
      m_parts(std::move(parts)),
      m_settings(settings),
      m_page_count(doc.GetPageCount()),
      m_document(m_doc, m_settings),
      m_flattening(GetFlattening(doc, settings)),
      m_layers(PDF::ReadLayers(doc.GetPage(1))),
      m_flattener(m_flattening, m_layers.get()),
      m_copies(doc),
      m_shared{GetPageOptions(doc, settings),
               XPS::XpsFonts({"/Fonts/", !settings.is_folder, 1050}),
               PDF::PagePictures("/Images/", GetImageRules(settings)),
               {}},
      m_chunks(PlanAnnotChunks(doc, settings.is_compatible ? kSingleChunk : ChunkLimits())),
      m_early_thumbnails(CountEarlyThumbnails(settings, is_stream, m_page_count)) {}

// Cut down to whole per cent, so 0.995 is told as 99.
void WvpConverter::TellProgress(double share) { *m_progress = static_cast<uint32_t>(100 * share); }

// Pages are judged in order, so asking for page 7 first judges all before it that Prepare has not
// seen. The number must be from 1 to the page count. The first test has to match the one in
// Prepare: without it the list would be empty when it is read below.
bool WvpConverter::IsHard(uint32_t number) {
  if (m_settings.flattening == WvpSettings::off || m_settings.keeps_pictures) return false;
  while (m_are_hard.size() < number && Prepare()) {
  }
  return m_are_hard[number - 1];
}

bool WvpConverter::Prepare() {
  const bool looks = m_settings.flattening != WvpSettings::off && !m_settings.keeps_pictures;
  if (!looks || m_are_hard.size() == m_page_count) return false;
  bool is_hard = false;
  // A page that can't be judged counts as simple and does not stop the conversion.
  try {
    is_hard = !m_flattener.IsSimple(m_doc.GetPage(static_cast<uint32_t>(m_are_hard.size() + 1)));
  } catch (const Common::Exception&) {  // it is shown as it is
  }
  // Added even after an exception; otherwise the next call would take the same page again, and the
  // loop in IsHard would not end.
  m_are_hard.push_back(is_hard);
  m_has_hard_pages = m_has_hard_pages || is_hard;
  return true;
}

// Moves m_thumbnail past the early ones, so that Step goes on with the page after them.
void WvpConverter::Begin() {
  m_document.Begin(*m_parts, m_chunks, m_early_thumbnails);
  while (m_thumbnail <= m_early_thumbnails) WriteThumbnail(m_thumbnail++, m_settings.large_thumbnail_size);
}

// Each branch does one piece of work and returns; once its counter has passed the last page, calls
// fall through to the next branch. After false it must not be called again, as the closing parts
// would be written twice.
bool WvpConverter::Step() {
  constexpr double kPages = 0.9;  // of the time
  if (m_page <= m_page_count) {
    WritePage(m_page++);
    // The counter has already moved on: after page 5 of 10 it is 6, which gives 0.9 * 5 / 10, or
    // 45 per cent.
    TellProgress(kPages * (m_page - 1) / m_page_count);
    return true;
  }
  if (m_settings.is_compatible && m_old_text <= m_page_count) {
    const Page page = m_doc.GetPage(m_old_text);
    PDF::Text::TextExtractor text;
    text.Begin(page, nullptr, PDF::Text::e_keep_ligatures);
    WriteMarkup(*m_parts, "Text/" + std::to_string(m_old_text++) + ".xml",
                MakeOldTextData(text.GetText(), XPS::GetPageMatrix(page)));
    return true;
  }
  if (m_settings.has_thumbnails && m_thumbnail <= m_page_count) {
    const Page page = m_doc.GetPage(m_thumbnail);
    constexpr double kLargeArea = 1e6;  // in square points
    const bool is_large = page.GetPageWidth() * page.GetPageHeight() > kLargeArea;
    WriteThumbnail(m_thumbnail++, is_large ? m_settings.large_thumbnail_size : m_settings.thumbnail_size);
    // Counts the thumbnails before the one just written, so the last of 10 gives 0.99, and 100 per
    // cent is left for the finished package.
    TellProgress(kPages + (1 - kPages) * (m_thumbnail - 2) / m_page_count);
    return true;
  }
  // Has to wait until all pages are written, as the shared fonts are gathered from them.
  if (!m_settings.is_compatible) WriteMarkup(*m_parts, "Struct/font.xml", MakeFontInfo(m_shared.fonts));
  m_document.Finish(*m_parts);
  m_parts->Finish();
  TellProgress(1);
  return false;
}

void WvpConverter::WritePage(uint32_t number) {
  const Page source = m_doc.GetPage(number);
  const Annots annots = m_settings.annots != WvpSettings::drawn ? Annots::left_out
                        : m_settings.is_for_print               ? Annots::printed
                                                                : Annots::drawn;
  // Only a hard page gets the flattening settings. The shown page supplies content and text, while
  // matrix and links come from the page of the document.
  const PDF::ShownPage shown(m_doc, number, m_copies, annots, IsHard(number) ? &m_flattening : nullptr);
  const uint32_t most_elements = m_settings.is_compatible ? m_settings.most_elements : UINT32_MAX;
  const auto [page, is_picture] = XPS::ReadPage(m_shared, shown.GetPage(), shown.GetCopies(), most_elements);
  const Matrix2D matrix = XPS::GetPageMatrix(source);
  std::string links;
  if (m_settings.annots == WvpSettings::drawn) links = XPS::GetLinks(source, matrix, kPageMarks);
  if (m_settings.links_addresses) links += XPS::GetWrittenLinks(m_doc, number, matrix);

  const std::string name = std::to_string(number);
  WriteMarkup(*m_parts, "Pages/" + name + ".xaml", GetPageMarkup(page, matrix, links));
  m_shared.fonts.WriteNew(*m_parts);
  m_shared.pictures.WriteNew(*m_parts);
  // Only now, as the pictures of the shown page had to be written first.
  shown.DropPictures();
  if (!m_settings.is_compatible) {
    PDF::Text::TextExtractor text;
    // Taken from the same page as the markup, since the text refers to glyphs by their count
    // there.
    text.Begin(shown.GetPage(), nullptr, 0);
    WriteMarkup(*m_parts, "Struct/" + name + ".xml", MakeTextData(text.GetText(), page.GetGlyphPlaces()));
  }
  WriteRelations(number, page.GetParts());
  // Entries are the first pages of chunks, and the last entry is just an end. With 1, 51, 101 the
  // second chunk is written right after page 51.
  if (m_chunk + 1 < m_chunks.size() && m_chunks[m_chunk] == number) WriteAnnotChunk(number);
}

void WvpConverter::WriteRelations(uint32_t number, const std::set<std::string>& parts) {
  constexpr const char* kThumbnail = "http://schemas.openxmlformats.org/package/2006/relationships/metadata/thumbnail";
  const std::string required = std::string(XPS::kXpsSchema) + "/required-resource";
  std::string markup = XPS::kRelationships;
  int id = 0;
  const auto add = [&](const std::string& part, const std::string& type) {
    markup += "<Relationship Target=\"" + part + "\" Id=\"R" + std::to_string(id++) + "\" Type=\"" + type + "\"/>\n";
  };
  for (const std::string& part : parts) add(part, required);
  // The thumbnail is named here although its part may be written only after all pages.
  const std::string name = std::to_string(number);
  // Viewers look for JPEG pictures among what the page needs.
  if (m_settings.has_thumbnails)
    m_settings.prefers_jpeg ? add("/Thumbs/" + name + ".jpg", required) : add("/Thumbs/" + name + ".png", kThumbnail);
  WriteMarkup(*m_parts, "Pages/_rels/" + name + ".xaml.rels", markup + "</Relationships>\n");
}

// The chunk reaches to where the next one begins. The first has no number in its name, the second
// has 1, as in the marks that WvpDocument puts into the list of pages.
void WvpConverter::WriteAnnotChunk(uint32_t first) {
  const uint32_t end = m_chunks[m_chunk + 1];
  const std::string folder = m_settings.is_compatible ? "" : "Annot/",
                    number = m_chunk > 0 ? std::to_string(m_chunk) : "";
  ++m_chunk;
  WantedAppearances wanted;
  const bool tells_all = m_settings.annots == WvpSettings::apart;
  // Appearances are gathered only when annotations are kept apart; in other modes the list stays
  // empty and no inner package is made.
  m_parts->Write(folder + "Annots" + number + ".xfdf", WriteAnnots(m_doc, first, end, tells_all ? &wanted : nullptr));
  if (m_settings.is_compatible || wanted.empty()) return;
  const std::unique_ptr<Filters::Filter> appearances = WriteAppearances(m_doc, wanted, m_settings);
  // The inner package is converted while this reads it, straight into the open part.
  Filters::FilterReader reader(*appearances);
  m_parts->Begin(folder + "Appearances" + number + ".wvp").WriteFilter(reader);
  m_parts->End();
}

void WvpConverter::WriteThumbnail(uint32_t number, double size) {
  const Page page = m_doc.GetPage(number);
  const std::string name = "Thumbs/" + std::to_string(number) + (m_settings.prefers_jpeg ? ".jpg" : ".png");
  Filters::FilterWriter& out = m_parts->Begin(name);
  // The document's own thumbnail is taken only where pictures are kept and PNG is wanted;
  // otherwise the page is drawn.
  const PDF::Image own(m_settings.keeps_pictures && !m_settings.prefers_jpeg ? page.GetThumb() : nullptr);
  if (own.IsValid()) {
    constexpr double kResolution = 96;
    PDF::WritePNG(own, out, {.resolution = kResolution}, true);
    return m_parts->End();
  }
  // The lower bound keeps a page without width or height from causing a division by zero.
  const double width = std::max(page.GetPageWidth(), 1e-6), height = std::max(page.GetPageHeight(), 1e-6),
               longer = std::max(width, height);
  PDF::PDFDraw draw;
  draw.GetRasterizer().GetOptions().draw_annotations = m_settings.annots == WvpSettings::drawn;
  draw.GetRasterizer().GetOptions().overprint = m_settings.overprint;
  // The longer side gets the full size: 612 by 792 points at 256 become 198 by 256 pixels. A very
  // narrow page still gets one pixel.
  draw.SetImageSize(std::max(1, static_cast<int>(width / longer * size + 0.5)),
                    std::max(1, static_cast<int>(height / longer * size + 0.5)));
  draw.ExportStream(page, out, m_settings.prefers_jpeg ? "jpg" : "png8", nullptr);
  m_parts->End();
}

void WriteWvp(const PDF::PDFDoc& doc, const UString& path, const WvpSettings& settings) {
  const auto convert = [&](std::unique_ptr<PDF::PartWriter> parts) {
    // Not a stream, so there are no early thumbnails; pages are judged for flattening as their
    // turn comes.
    WvpConverter converter(doc, std::move(parts), settings, false);
    converter.Begin();
    while (converter.Step()) {
    }
  };
  if (settings.is_folder) {
    QOX_REQUIRE(settings.password.empty(), "A package that is a folder can't be encrypted");
    convert(std::make_unique<PDF::FolderParts>(path));
  } else {
    SDF::WholeFile file(path);
    convert(std::make_unique<PDF::ZipParts>(file.GetFilter(), settings.password));
    // Reached only when the conversion has ended without an exception.
    file.Finish();
  }
  if (settings.annots != WvpSettings::beside) return;
  // The annotations go next to the package under its own name, so "a.wvp" gets "a.xfdf".
  const std::string stem = SplitFileExtension(path.ConvertToUtf8()).first.ToStdString();
  SDF::SaveText(UString(StringRef(stem + ".xfdf")), WriteAllAnnots(doc));
}

}  // namespace qox::WVP
