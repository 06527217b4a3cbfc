/*
 * Writes a page as one XHTML file made of pictures, text above them and links on top. WritePage
 * draws the ground first, because the ground tells which texts are left to show as text, and then
 * reads the text. Fonts and text classes are shared by the pages and grow with them, so
 * WriteStyles and WriteFonts belong after the last WritePage.
 */
#include "convert/html/pages/HtmlPages.h"

#include <cmath>

#include "base/core/Exception.h"
#include "base/core/PlatformInfo.h"
#include "convert/html/pages/HtmlLinks.h"
#include "convert/pages/PageWalk.h"
#include "convert/paint/PathMarkup.h"
#include "pdf/colour/CssText.h"
#include "sdf/doc/Document.h"
#include "tools/content/TextKey.h"

namespace qox::HTML {
namespace {

using PDF::AppendNumber;
using PDF::Element;

// The origin at 80% is the baseline: lines are an em high and kDescent puts the baseline 0.2 em
// above their lower end. Transforms thus turn a line around the start of its baseline, and the two
// numbers must change together. Blanks count because of white-space:pre, and a width works on the
// i elements because they are inline blocks.
constexpr char kSharedRules[] =
    ".PageContainer { background-color:#FFFFFF;overflow:hidden; }\n"
    ".PageContainer img { position:absolute;width:100%;height:100%; }\n"
    ".s1 { display:block;position:absolute;white-space:pre;line-height:1;-webkit-transform-origin:0 80%;"
    "transform-origin:0 80%; }\n"
    ".s1 i { display:inline-block; }\n"
    ".qox_link { position:absolute; }\n";

std::string GetLength(const char* name, double pixels) {
  std::string text = name;
  AppendNumber(text, pixels);
  return text + "px;";
}

// It is written larger than it shows.
std::string GetTextRule(const std::string& id, double scale) {
  // At a scale of 1 the factor is 1/64, or 0.015625, so it needs more digits than lengths do. The
  // origin is the corner from which the lines are placed, so their places shrink along with the
  // letters.
  std::string shrink = "transform:scale(";
  AppendNumber(shrink, scale / kTextScale, 9);
  shrink += ");";
  return "#" + id + " { position:absolute;width:100%;height:100%;-webkit-transform-origin:left bottom;" +
         "transform-origin:left bottom;-webkit-" + shrink + shrink + " }\n";
}

// Text that is part of the pictures is there to be found. Without a list of the others, all of it shows.
class TextReader final : public PDF::iElementTaker {
public:
  using Use = std::function<HtmlFont&(const PDF::GState&)>;
  TextReader(HtmlText& out, const std::set<std::string>* visible, Use use)
      : m_out(out), m_visible(visible), m_use(std::move(use)) {}

  void Add(const Element& element, int32_t) override {
    // Render modes above 3 also add the letters to the clipping path in PDF, and such text is left
    // out here.
    constexpr uint32_t kInvisible = 3;
    if (element.GetType() != Element::e_text) return;
    const PDF::GState& state = element.GetGState();
    const uint32_t mode = state.GetTextRenderMode();
    if (!state.GetFont() || mode > kInvisible) return;
    // A key that is missing from the list belongs to text that the pictures already show. In
    // colour it would appear twice.
    const bool shows = mode != kInvisible && (!m_visible || m_visible->contains(PDF::GetTextKey(element)));
    m_out.Add(element, m_use(state), shows ? GetColor(state) : "transparent");
  }

private:
  static std::string GetColor(const PDF::GState& state) {
    return PDF::ColorToCSSString(state.GetFillColor(), state.GetFillColorSpace(), true);
  }

  HtmlText& m_out;
  const std::set<std::string>* m_visible;
  Use m_use;
};

}  // namespace

// The options and the parts are kept as references and have to outlive this object.
HtmlPages::HtmlPages(const PDF::PDFDoc& doc, const HtmlOptions& options, PDF::PartWriter& parts, std::string folder)
    : m_doc(doc),
      m_options(options),
      m_parts(parts),
      m_folder(std::move(folder)),
      m_names(doc.GetPageCount()),
      m_copies(doc) {}

// The page fills its file: it has the scale 1 and no element around it.
PageFrame HtmlPages::GetOwnFrame(uint32_t number) const {
  const PDF::Page page = m_doc.GetPage(number);
  return {.width = page.GetPageWidth(), .height = page.GetPageHeight(), .element = {}};
}

// The viewport and the body get the same size, so that a reader fits exactly the page into its
// window.
std::string HtmlPages::GetHead(uint32_t number, double width, double height, const std::string& rules) const {
  std::string view = "width=";
  AppendNumber(view, width);
  view += ", height=";
  AppendNumber(view, height);
  return std::string(
             "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<!DOCTYPE html>\n"
             "<!-- Kavello Lumosa Generated! Version: ") +
         kVersionString +
         " -->\n<html xmlns=\"http://www.w3.org/1999/xhtml\">\n<head><meta charset=\"UTF-8\"/>\n<title>Page " +
         std::to_string(number) + " of " + std::to_string(m_names.GetPageCount()) +
         "</title>\n"
         "<link type=\"text/css\" rel=\"stylesheet\" href=\"css/FontSrc.css\"/>\n"
         "<link type=\"text/css\" rel=\"stylesheet\" href=\"css/Styles.css\"/>\n"
         "<meta content=\"" +
         view + "\" name=\"viewport\"/>\n<style>\n" + rules + "</style>\n</head>\n<body style=\"margin:0;" +
         "background-color:#808080;" + GetLength("width:", width) + GetLength("height:", height) + "\">\n";
}

std::vector<std::string> HtmlPages::WritePage(uint32_t number, const PageFrame& frame) {
  // Has to live to the end of the method, since page refers to what it gives out and ReadText
  // needs it as well.
  const PDF::ShownPage shown(m_doc, number, m_copies);
  const PDF::Page& page = shown.GetPage();
  const std::unique_ptr<PDF::OCG::Context> layers = PDF::ReadLayers(page);
  std::optional<PageGround> ground;
  try {
    ground = DrawGround(page, layers.get(), m_renderer, m_options);
  } catch (const Common::Exception&) {  // the text shows without it
  }
  std::string text;
  try {
    // Without a ground the list is null, and text that isn't invisible by its mode gets its
    // colour, as there is no picture to show it.
    text = ReadText(shown, layers.get(), ground ? &ground->texts : nullptr);
  } catch (const Common::Exception&) {  // and the ground without the text
  }
  // Must come after both the drawing and the reading of the text.
  page.GetSDFObj()->RequireDoc().Part<PDF::ContentRecords>().Forget();  // nobody reads this page again
  // What lies on the page takes both factors, the size of the file just that of the options. With
  // an option of 2, a frame 300 wide and a page scaled by 0.5, a point of the page is one pixel
  // and the file is 600 pixels wide.
  const double scale = m_options.scale * frame.scale;
  const Pictures pictures = ground ? WritePictures(number, *ground, page.GetPageHeight(), scale) : Pictures();
  const std::string id = "TextContainer" + std::to_string(number);
  const double width = frame.width * m_options.scale, height = frame.height * m_options.scale;
  // Later elements lie above earlier ones, hence pictures, text, links. The element of the frame
  // is left open by its text and closed after the links; without one, no end tag may be written,
  // or the file isn't well formed. Links are read from the document itself and not from the shown
  // page.
  m_parts.Write(m_folder + m_names.GetFile(number),
                GetHead(number, width, height, pictures.rules + GetTextRule(id, scale)) +
                    "<div id=\"Page\" class=\"PageContainer\" style=\"position:absolute;top:0px;left:0px;" +
                    GetLength("width:", width) + GetLength("height:", height) + "\">" + frame.element + '\n' +
                    pictures.elements + "<div id=\"" + id + "\">\n" + text + "</div>\n" +
                    GetLinks(m_doc, number, m_names, scale, m_options) + (frame.element.empty() ? "" : "</div>") +
                    "</div>\n</body></html>\n");
  return pictures.files;
}

HtmlPages::Pictures HtmlPages::WritePictures(uint32_t number, const PageGround& ground, double height, double scale) {
  Pictures pictures;
  for (const GroundPicture& picture : ground.pictures) {
    // The count of files so far is the picture's number, so the name has to be made before the
    // file is added. The first on page 1 gets 001_00.
    const std::string name = m_names.GetPicture(number, pictures.files.size());
    const std::string file = "bg" + name + (m_options.prefers_jpeg ? ".jpg" : ".png");
    m_parts.Write(m_folder + "images/" + file, picture.file);
    pictures.files.push_back(file);
    const Rect& area = picture.area;
    const double wide = (area.x2 - area.x1) * scale, high = (area.y2 - area.y1) * scale;
    // Areas are measured from the top, and the rule wants the distance from the bottom. On a page
    // 300 high, an area from y 50 to y 120 gets a bottom of 180 and a height of 70 at scale 1.
    pictures.rules += "#ImageContainer" + name + " { position:absolute;" + GetLength("left:", area.x1 * scale) +
                      GetLength("bottom:", (height - area.y2) * scale) + GetLength("width:", wide) +
                      GetLength("height:", high) + " }\n";
    // The attributes are rounded to whole pixels. The shared rule for img stretches the picture to
    // its container, which has the exact size.
    pictures.elements += "<div id=\"ImageContainer" + name + "\"><img width=\"" + std::to_string(std::lround(wide)) +
                         "\" height=\"" + std::to_string(std::lround(high)) +
                         "\" alt=\"background image\" src=\"images/" + file + "\"/></div>\n";
  }
  return pictures;
}

std::string HtmlPages::ReadText(const PDF::ShownPage& page, PDF::OCG::Context* layers,
                                const std::set<std::string>* texts) {
  HtmlText out(m_classes, page.GetPage().GetDefaultMatrix(true), page.GetPage().GetPageHeight(),
               m_options.is_text_simple);
  // The font is looked up by its dictionary in the converted document, so that one used on several
  // pages stays one font with one file.
  TextReader reader(out, texts, [&](const PDF::GState& state) -> HtmlFont& {
    return m_fonts.Use(state.GetFont(), page.FindOriginal(state.GetFontObj()));
  });
  // Caught here and not just in WritePage, so that the text read up to then is kept. Finish closes
  // the open line, which leaves the markup well formed.
  try {
    PDF::PageWalk(layers).Read(page.GetPage(), reader);
  } catch (const Common::Exception&) {  // it has too much
  }
  return out.Finish();
}

void HtmlPages::WriteStyles() {
  m_parts.Write(m_folder + "css/Styles.css", kSharedRules + m_classes.GetRules() + m_fonts.GetClasses());
  // Addresses in a style sheet count from its own folder, css, so the way to the fonts leads up
  // first.
  m_parts.Write(m_folder + "css/FontSrc.css",
                m_fonts.GetFaces([](const HtmlFont& font) { return "../fonts/" + font.GetFileName(); }));
}

// Reading text adds glyphs to the fonts, so a file made before the last page could lack letters.
void HtmlPages::WriteFonts() {
  for (const HtmlFont* const font : m_fonts.GetAll())
    m_parts.Write(m_folder + "fonts/" + font->GetFileName(), font->MakeFile());
}

}  // namespace qox::HTML
