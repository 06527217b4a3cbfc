/*
 * Converts a document, or one page of it, to SVG files in a folder. WriteSvg makes a Conversion,
 * calls WritePage for the pages and then Finish once. WritePage flattens a page if it is hard to
 * show, lets SvgPage collect its markup, writes the pictures, then the page, then the thumbnail.
 * Fonts and pictures are shared by the pages unless they are embedded. That is why font files, the
 * style sheet and the index wait for Finish, when the glyphs and pages in use are known.
 */
#include "convert/svg/pages/SvgDocument.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/core/PlatformInfo.h"
#include "base/sys/Path.h"
#include "convert/pages/ShownPage.h"
#include "convert/paint/PagePaint.h"
#include "convert/paint/PathMarkup.h"
#include "convert/svg/SvgMarkup.h"
#include "convert/svg/pages/SvgFiles.h"
#include "convert/svg/pages/SvgIndex.h"
#include "convert/svg/pages/SvgPage.h"
#include "io/codecs/Codecs.h"
#include "pdf/ocg/Context.h"
#include "render/draw/PDFDraw.h"
#include "sdf/doc/Document.h"

namespace qox::SVG {
namespace {

using PDF::Page;
using PDF::PDFDoc;

// Patterns and blending count as hard in both modes that flatten; paths, images and glyphs do so
// just for `simple`. The same settings serve the check in IsHard and the flattening itself, so
// both agree on what is hard.
PDF::FlattenSettings GetFlattening(const PDFDoc& doc, const SvgOptions& options) {
  PDF::FlattenSettings settings;
  settings.resolution = options.resolution;
  settings.most_pixels = static_cast<uint64_t>(options.most_pixels);
  settings.overprints = PDF::Overprints(doc, options.overprint);
  settings.SetThreshold(options.threshold);
  const bool is_simple = options.flattening == SvgOptions::simple;
  settings.has_hard_paths = settings.has_hard_images = settings.has_hard_glyphs = is_simple;
  settings.has_hard_patterns = settings.has_hard_blending = true;
  return settings;
}

bool IsHard(const Page& page, const PDF::FlattenSettings& flattening, PDF::OCG::Context* layers) try {
  return !PDF::PageFlattener(flattening, layers).IsSimple(page);
} catch (const Common::Exception&) {  // it is shown as it is
  return false;
}

// The stream owns the memory, so `packed` is valid as long as `gzip` lives, and the result is
// copied out before that ends. The writer must be flushed before Finish, which closes the
// compressed data; otherwise the last bytes of the content would be missing.
std::string Pack(StringRef content) {
  auto memory = std::make_unique<Filters::MemoryFilter>(content.size() / 4 + 64, false);
  Filters::MemoryFilter& packed = *memory;
  Filters::GZIPEncode gzip(std::move(memory));
  Filters::FilterWriter out(gzip);
  out.WriteString(content);
  out.Flush();
  gzip.Finish();
  return {reinterpret_cast<const char*>(packed.GetBuffer()), packed.Count()};
}

class Conversion {
public:
  // The two parts of the path point into a temporary string. It lives until the other constructor
  // is done, which copies them into strings of its own.
  Conversion(const PDFDoc& doc, const UString& path, const SvgOptions& options)
      : Conversion(doc, SplitLastPathComponent(NormalizePath(path.ConvertToUtf8()).GetStringRef()), options) {}

  void WritePage(uint32_t number, const std::string& suffix) {
    const Page source = m_doc.GetPage(number);
    std::unique_ptr<PDF::OCG::Context> layers = PDF::ReadLayers(source);
    const PDF::FlattenSettings flattening = GetFlattening(m_doc, m_options);
    const bool is_hard = m_options.flattening != SvgOptions::off && IsHard(source, flattening, layers.get());
    const PDF::ShownPage shown(m_doc, number, m_copies, PDF::ScratchPage::Annots::left_out,
                               is_hard ? &flattening : nullptr);
    // A page that embeds its pictures starts with an empty set, so it holds its own and none of
    // earlier pages. The names start over as well, so the addresses kept under them have to go.
    if (m_options.embeds_images) m_pictures = PDF::PagePictures("/" + m_base + "_img"), m_files.ForgetAddresses();
    if (m_options.embeds_fonts) m_fonts = SvgFonts(m_options);
    // The page holds references to the fonts and pictures, so both must be renewed before this
    // line and not after it.
    SvgPage page({m_options, m_fonts, m_pictures, m_renderer, *m_appearances}, shown.GetPage(), shown.GetCopies());
    try {
      page.Read(PDF::ReadLayers(shown.GetPage()).get());
    } catch (const Common::Exception&) {  // it has too much for markup: what was read shows
    }
    // The annotations were left out of the copy that is shown, so they come from the source,
    // together with the layers of the source.
    if (m_options.shows_annots) page.AddAnnots(source, layers.get());
    // Comes after the annotations, whose pictures count, too, and before MakeFile, which looks up
    // the address of each picture and throws if there is none.
    m_pictures.WriteNew(m_files);
    shown.DropPictures();

    const std::string name = m_base + suffix + (m_options.is_packed ? ".svgz" : ".svg");
    const std::string markup = MakeFile(page);
    m_files.WriteFile(name, m_options.is_packed ? Pack(markup) : markup);
    IndexedPage& entry = m_pages[number];
    entry = {GetAddress(name), {}, page.GetWidth(), page.GetHeight()};
    if (m_options.has_thumbnails) WriteThumbnail(source, m_base + suffix + "_thumb.jpg", entry);
  }

  // With fonts as files, a font may gain glyphs from page to page, so it can't be written earlier.
  // The style sheet is written even if no font was used, because the pages already link to it.
  void Finish() {
    if (m_options.has_index)
      m_files.WriteFile(m_base + ".xml", MakeIndex(m_doc, m_base, m_options.is_packed ? "svgz" : "svg", m_pages));
    if (!m_options.has_fonts || m_options.embeds_fonts) return;
    std::string rules;
    for (size_t i = 0; i < m_fonts.GetCount(); ++i) {
      const SvgFonts::File font = m_fonts.MakeFile(i);
      const std::string name = m_base + "_" + font.name;
      m_files.WriteFile(name, font.content);
      rules += font.rule + "\"./" + GetAddress(name) + "\"" + font.format;
    }
    m_files.WriteFile(m_base + ".css", rules);
  }

private:
  using FolderAndName = std::pair<StringRef, StringRef>;
  Conversion(const PDFDoc& doc, const FolderAndName& place, const SvgOptions& options)
      : m_doc(doc),
        m_options(options),
        m_copies(doc),
        m_files(place.first.empty() ? "./" : place.first.ToStdString(), options.embeds_images),
        m_base(SplitFileExtension(place.second).first.ToStdString()) {}

  std::string MakeFile(const SvgPage& page) const;
  std::string GetPictures(const SvgPage& page) const;
  void WriteThumbnail(const Page& page, const std::string& name, IndexedPage& entry) const;

  PDFDoc m_doc;
  // The options belong to the caller and must outlive the conversion. The order of the members
  // matters: m_fonts starts with m_options, and m_pictures with m_base.
  const SvgOptions& m_options;
  PDF::ScratchDoc m_copies;
  RefPtr<SDF::Document> m_appearances = MakeRef<SDF::Document>();  // as long as fonts in them are used
  SvgFiles m_files;
  std::string m_base;
  SvgFonts m_fonts{m_options};
  PDF::PagePictures m_pictures{"/" + m_base + "_img"};
  PDF::RenderPage m_renderer;
  std::map<uint32_t, IndexedPage> m_pages;
};

std::string Conversion::GetPictures(const SvgPage& page) const {
  std::string markup;
  for (const auto& [part, picture] : page.GetPictures()) {
    markup += "<image id=\"" + picture.id +
              "\" width=\"1\" height=\"1\" preserveAspectRatio=\"none\" image-rendering=\"" +
              (picture.is_smooth ? "optimizeQuality" : "optimizeSpeed") + "\" xlink:href=\"" +
              m_files.GetAddress(part.substr(1)) + "\"/>\n";
  }
  return markup;
}

std::string Conversion::MakeFile(const SvgPage& page) const {
  std::string markup, faces, glyph_fonts;
  if (m_options.has_fonts && !m_options.embeds_fonts)
    markup += "<?xml-stylesheet type=\"text/css\" href=\"" + GetAddress(m_base + ".css") + "\"?>\n";
  // Runs after the page was read, since the fonts must know the glyphs by then. Embedded fonts are
  // either SVG fonts among the definitions or data addresses in the style rules, not both.
  for (size_t i = 0; m_options.has_fonts && m_options.embeds_fonts && i < m_fonts.GetCount(); ++i) {
    if (m_options.has_glyph_fonts) {
      glyph_fonts += m_fonts.MakeGlyphFont(i);
    } else {
      const SvgFonts::File font = m_fonts.MakeFile(i);
      faces += font.rule + MakeDataAddress("font/otf", font.content) + font.format;
    }
  }
  if (m_options.has_doctype)
    markup +=
        "<!DOCTYPE svg PUBLIC \"-//W3C//DTD SVG 1.1//EN\" \"http://www.w3.org/Graphics/SVG/1.1/DTD/svg11.dtd\">\n";
  std::string width, height;
  PDF::AppendNumber(width, page.GetWidth());
  PDF::AppendNumber(height, page.GetHeight());
  // The view box has the size of the picture, so one unit of the markup is one pixel. The style
  // rules stand in CDATA, where "<" and "&" need no escape.
  return markup + "<!-- Kavello Lumosa Generated! Version: " + kVersionString +
         " -->\n<svg id=\"svgRoot\" version=\"1.1\" baseProfile=\"full\" width=\"" + width + "px\" height=\"" + height +
         "px\" viewBox=\"0 0 " + width + " " + height +
         "\" xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\" "
         "xml:space=\"preserve\">\n"
         "<defs>\n" +
         glyph_fonts + page.GetDefinitions().GetMarkup() + GetPictures(page) +
         "</defs>\n<style type=\"text/css\">\n<![CDATA[\n" + faces + page.GetDefinitions().GetRules() +
         "]]>\n</style>\n" + page.GetMarkup() + "</svg>\n";
}

void Conversion::WriteThumbnail(const Page& page, const std::string& name, IndexedPage& entry) const {
  // At least 1, as it is a divisor below. With a size of 400, a page of 612 by 792 points becomes
  // 310 by 400 pixels: 612 / 792 * 400 is 309.09, rounded up.
  const double longer = std::max({entry.width, entry.height, 1.});
  const auto scale = [&](double length) {
    return std::max(1, static_cast<int>(std::ceil(std::trunc(length) / std::trunc(longer) * m_options.thumbnail_size)));
  };
  PDF::PDFDraw draw;
  draw.SetImageSize(scale(entry.width), scale(entry.height));
  draw.Export(page, UString(StringRef(m_files.GetPath(name))), "JPG", nullptr);
  entry.thumbnail = GetAddress(name);
}

}  // namespace

void WriteSvg(const PDFDoc& doc, const UString& path, const SvgOptions& options) {
  Conversion conversion(doc, path, options);
  const uint32_t count = doc.GetPageCount();
  // With 12 pages this is 2, so the first is "-01". The max keeps the logarithm away from 0 for a
  // document without pages, which still gets its index.
  const auto digits = static_cast<size_t>(std::ceil(std::log10(std::max(count, 1u))));  // 10 pages have one
  for (uint32_t number = 1; number <= count; ++number) {
    std::string text = std::to_string(number);
    if (text.size() < digits) text.insert(0, digits - text.size(), '0');
    conversion.WritePage(number, count < 2 ? "" : "-" + text);
  }
  conversion.Finish();
}

// The page keeps the number that it has in its document, though the file name has none. The index
// lists just this page, so bookmarks to other pages get a number but no address.
void WriteSvg(const Page& page, const UString& path, const SvgOptions& options) {
  SDF::Document* const owner = page.GetSDFObj() ? page.GetSDFObj()->GetDoc() : nullptr;
  QOX_REQUIRE_AS("doc", owner, "Page missing Doc parent. Cannot flatten");
  const int32_t number = page.GetIndex();
  QOX_REQUIRE(number > 0, "The page isn't in its document");
  Conversion conversion(PDFDoc(RefPtr<SDF::Document>(owner)), path, options);
  conversion.WritePage(static_cast<uint32_t>(number), "");
  conversion.Finish();
}

}  // namespace qox::SVG
