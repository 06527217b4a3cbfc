// Presentations for tests, made of the XML that counts, and what has become of them.
#pragma once

#include <gtest/gtest.h>

#include "io/opc/test/SavedPackage.h"
#include "layout/elements/insets/Insets.h"
#include "ooxml/slide/pages/SlideInput.h"

namespace qox::Slides {

// 720 by 540 points large. All slides have one layout, and this has a master.
class SlideFile {
public:
  // The presentation part has to come first, because the slides are hung on its relationships. Its
  // XML is written only in Read, when the list of slides is complete.
  SlideFile() {
    m_main = &m_package.AddRelatedPart(m_package.GetRelationships(), "x/officeDocument", "ppt/presentation.xml", kType,
                                       opc::PartConflict::fail);
  }

  // Both are used only in Read, so a test may set them before or after it adds slides.
  std::string master, layout;  // what p:sldMaster and p:sldLayout hold
  std::string properties;      // of the presentation, behind the size

  // Pages come in the order of these calls. The package hands out the relationship id, and the
  // slide list must name just that id for the slide to be found. The part is returned so that a
  // test can damage its data or hang notes on it.
  opc::Part& Add(const std::string& content, const std::string& attributes = "") {
    std::string id;
    opc::Part& slide = m_package.AddRelatedPart(m_main->GetRelationships(), "x/slide", "slides/slide.xml", "",
                                                opc::PartConflict::number_new, &id);
    m_list += "<p:sldId r:id='" + id + "'/>";
    Set(slide, "sld " + attributes, content);
    m_slides.push_back(&slide);
    return slide;
  }
  // The root may carry attributes: "sld show='0'" opens as p:sld with the attribute and closes as
  // p:sld, since the closing tag ends at the first blank. Without a blank the whole root is the
  // name.
  static void Set(opc::Part& part, const std::string& root, const std::string& content) {
    constexpr const char* kNames =
        " xmlns:p='http://schemas.openxmlformats.org/presentationml/2006/main'"
        " xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main'"
        " xmlns:r='http://schemas.openxmlformats.org/officeDocument/2006/relationships'>";
    const std::string xml = "<p:" + root + kNames + content + "</p:" + root.substr(0, root.find(' ')) + ">";
    part.SetData(ByteSpan({xml.begin(), xml.end()}));
  }
  // The new part hangs on `from`, not on the presentation. Parts of the same name may be added
  // more than once, as the notes of two slides are.
  opc::Part& AddRelated(opc::Part& from, const std::string& name, const std::string& root, const std::string& content) {
    opc::Part& part = m_package.AddRelatedPart(from.GetRelationships(), "x/" + name, "../" + name + ".xml", "",
                                               opc::PartConflict::number_new);
    Set(part, root, content);
    return part;
  }
  // No relationship has this id, so the list names a slide that can't be found.
  void AddMissing() { m_list += "<p:sldId r:id='nowhere'/>"; }

  // Call it once, after all slides are added: each call hangs another layout and master on the
  // first slide.
  std::vector<std::shared_ptr<const Layout::FlowDocument>> Read() {
    // At 12700 EMU to the point, 9144000 is 720 points and 6858000 is 540.
    Set(*m_main, "presentation",
        "<p:sldIdLst>" + m_list + "</p:sldIdLst><p:sldSz cx='9144000' cy='6858000'/>" + properties);
    if (!m_slides.empty()) {
      // The layout is made as a relative of the first slide, and the master as one of the layout.
      // The other slides then point to the same layout by its path.
      opc::Part& base = AddRelated(*m_slides.front(), "slideLayout", "sldLayout", layout);
      AddRelated(base, "slideMaster", "sldMaster", master);
      for (opc::Part* slide : m_slides)
        if (slide != m_slides.front()) slide->GetRelationships().Add("../slideLayout.xml", "x/slideLayout", false);
    }
    // The package is saved and opened again, so the tests read bytes as they would from a file.
    SlideInput input(OOXML::OpenOfficeFile(opc::SaveToMemory(m_package), options, info), options, info);
    std::vector<std::shared_ptr<const Layout::FlowDocument>> pages;
    while (auto page = input.Read(info)) pages.push_back(std::move(page));
    return pages;
  }

  // To be set before Read, which hands them to the reader.
  OOXML::OfficeOptions options;
  // Holds the warnings after Read.
  RunInfo info;

private:
  static constexpr const char* kType =
      "application/vnd.openxmlformats-officedocument.presentationml.presentation.main+xml";

  opc::Package m_package;
  // This and the slides below are parts that the package owns.
  opc::Part* m_main;
  std::vector<opc::Part*> m_slides;
  std::string m_list;
};

inline std::string MakeTree(const std::string& shapes) {
  return "<p:cSld><p:spTree>" + shapes + "</p:spTree></p:cSld>";
}

// Without a size, the place is that of a placeholder's pattern. Sizes are points.
inline std::string MakeShape(const std::string& about, const std::string& text, const std::string& place = "",
                             const std::string& style = "") {
  // The id is the length of the text, so "a" has 1 and "bb" has 2, and animations can aim at them.
  // Shapes whose texts are equally long share an id.
  return "<p:sp><p:nvSpPr><p:cNvPr id='" + std::to_string(text.size()) + "' name=''/><p:nvPr>" + about +
         "</p:nvPr></p:nvSpPr><p:spPr>" + place + "</p:spPr><p:txBody><a:bodyPr/><a:lstStyle>" + style +
         "</a:lstStyle><a:p><a:r><a:t>" + text + "</a:t></a:r></a:p></p:txBody></p:sp>";
}
inline std::string MakePlace(int x, int y, int width, int height) {
  // 10 points become '127000'.
  const auto emu = [](int points) { return "'" + std::to_string(points * 12700) + "'"; };
  return "<a:xfrm><a:off x=" + emu(x) + " y=" + emu(y) + "/><a:ext cx=" + emu(width) + " cy=" + emu(height) +
         "/></a:xfrm>";
}

// The texts of a page, the lowest one first, each as "text x,y size color"
inline std::string Describe(const Layout::FlowDocument& page) {
  std::string said;
  // The first element of the body holds the shapes, and each of its children must be a figure.
  const auto& canvas = *Layout::AsNode(page.GetBody().First());
  for (const Layout::Element* one = canvas.First(); one; one = one->Next()) {
    const auto& figure = *Layout::As<Layout::Figure>(one);
    // Going down by first children ends at the first run of the text, so later runs aren't told.
    // Figures without text, such as backgrounds, are left out.
    const Layout::Element* inner = &figure;
    while (Layout::AsNode(inner) && Layout::AsNode(inner)->First()) inner = Layout::AsNode(inner)->First();
    const auto* run = Layout::As<Layout::TextRun>(inner);
    if (!run) continue;
    const auto place = [](double units) { return std::to_string(std::lround(units / Layout::kUnitsPerPoint)); };
    char color[12];
    // The color has eight hex digits with the opacity in front; skipping two makes "70AD47" of
    // 0xFF70AD47.
    snprintf(color, sizeof color, "%08X", run->style->Get<&Layout::ResolvedFormat::color>());
    said += (said.empty() ? "" : "; ") + run->text + " " + place(figure.matrix.m_h) + "," + place(figure.matrix.m_v) +
            " " + place(run->style->Get<&Layout::ResolvedFormat::size>()) + " " + (color + 2);
  }
  return said;
}

}  // namespace qox::Slides
