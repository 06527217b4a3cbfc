// The inks of a page as image files: all in one TIFF file, or each in a file of its own.
#include <set>

#include "base/sys/Path.h"
#include "io/images/ImageCodecs.h"
#include "render/draw/BMPWriter.h"
#include "render/draw/ExportHints.h"
#include "render/draw/PDFDraw.h"
#include "sdf/save/Draft.h"

namespace qox::PDF {

namespace {

// Inks have names like "HKS 13/K": no two may meet in one file, and none may lead into another folder.
std::string MakeFileName(const std::string& ink, std::set<std::string>& used) {
  std::string plain = ink;
  std::replace_if(
      plain.begin(), plain.end(), [](unsigned char c) { return c == '/' || c < ' '; }, '+');
  std::string name = plain;
  for (int i = 2; !used.insert(name).second; ++i) name = plain + "_" + std::to_string(i);
  return name;
}

}  // namespace

bool PDFDraw::ExportSeparations(Page page, const OpenOutput& open) {
  const std::vector<Separation> inks = GetSeparations(page);
  if (IsCancelled()) return false;
  std::vector<Filters::SeparationRecord> planes;
  for (const Separation& ink : inks)
    planes.push_back({{m_width, m_height, static_cast<uint32_t>(ink.components), 8},
                      static_cast<ptrdiff_t>(ink.stride),
                      ink.pixels.get(),
                      ink.name,
                      ink.cmyk,
                      static_cast<uint32_t>(ink.channel)});
  const Size size = GetDrawSize(page);
  Filters::FilterWriter& out = open();
  Filters::TIF::TIFFCompress(out, planes, {m_width * 72 / size.width, m_height * 72 / size.height});
  out.FlushAll();
  return true;
}

// "page.png" becomes "page_Cyan.png" and so on; the format's name is the extension.
bool PDFDraw::ExportSeparationFiles(Page page, const UString& path, StringRef format, const ExportHints& hints) {
  const std::vector<Separation> inks = GetSeparations(page);
  if (IsCancelled()) return false;
  const std::string whole = path.ConvertToUtf8();
  const std::string stem(SplitFileExtension(whole).first.View());
  std::set<std::string> used;
  for (const Separation& ink : inks) {
    const std::string name = stem + "_" + MakeFileName(ink.name, used) + "." + std::string(format.View());
    SDF::WholeFile file{UString(StringRef(name))};
    Filters::FilterWriter out(file.GetFilter());
    const std::vector<uint8_t> plane = ink.GetPlane();
    Filters::ExtBufInputFilter rows(plane.data(), plane.size());
    Filters::FilterReader source(rows);
    switch (GetFormatType(format)) {
      case e_png:
        Filters::PNG::PNGCompress(out, source, m_height, m_width, m_width, Filters::PNG::e_gray, 8, nullptr, m_dpi);
        break;
      case e_jpeg:
        Filters::JPEG::JPEGCompress(file.GetFilter(), source, m_height, m_width, m_width, Filters::JPEG::e_gray,
                                    hints.quality.value_or(95), m_dpi);
        break;
      default:
        WriteBMP(out, plane.data(), m_width, m_height, m_width, true);
    }
    out.FlushAll();
    file.Finish();
  }
  return true;
}

}  // namespace qox::PDF
