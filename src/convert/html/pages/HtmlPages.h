// Makes a file of each page, with pictures for all that isn't text, and then the style sheets and fonts that they
// share:
//
//   cover.xhtml, page002.xhtml ...   the pages
//   images/bg001_00.jpg ...          what lies below their text
//   css/Styles.css, css/FontSrc.css  classes, and where the fonts are
//   fonts/f0generic.otf ...
//
//   <div id="Page">                    the page
//     <div id="ImageContainer001_00">  a picture
//     <div id="TextContainer1">        all text, 64 times as large as it shows
//     <div class="AnnotContainer">     links
#pragma once

#include <string>
#include <vector>

#include "convert/html/pages/HtmlFonts.h"
#include "convert/html/pages/HtmlOptions.h"
#include "convert/html/pages/HtmlText.h"
#include "convert/html/pages/PageGround.h"
#include "convert/html/pages/PageNames.h"
#include "convert/pages/PartWriter.h"
#include "convert/pages/ShownPage.h"
#include "render/page/RenderPage.h"

namespace qox::HTML {

// How a page lies in its file, for books whose pages have one size. Lengths are points of the file.
struct PageFrame {
  double width, height;
  double scale = 1;     // of the page
  std::string element;  // the start of one that holds the page; empty: none
};

class HtmlPages {
public:
  // The parts get `folder` in front of their names. The document stays as it is.
  HtmlPages(const PDF::PDFDoc& doc, const HtmlOptions& options, PDF::PartWriter& parts, std::string folder = {});

  const PageNames& GetNames() const noexcept { return m_names; }
  PageFrame GetOwnFrame(uint32_t number) const;
  // The names of its pictures, which lie in images/. What can't be read of the page is left out.
  std::vector<std::string> WritePage(uint32_t number, const PageFrame& frame);
  const std::vector<HtmlFont*>& GetFonts() const noexcept { return m_fonts.GetAll(); }
  void WriteStyles();
  void WriteFonts();

  // The start of a page's file up to its body, whose size is in pixels
  std::string GetHead(uint32_t number, double width, double height, const std::string& rules) const;

private:
  struct Pictures {
    std::vector<std::string> files;
    std::string rules, elements;
  };
  Pictures WritePictures(uint32_t number, const PageGround& ground, double height, double scale);
  std::string ReadText(const PDF::ShownPage& page, PDF::OCG::Context* layers, const std::set<std::string>* texts);

  PDF::PDFDoc m_doc;
  const HtmlOptions& m_options;
  PDF::PartWriter& m_parts;
  std::string m_folder;
  PageNames m_names;
  PDF::ScratchDoc m_copies;
  PDF::RenderPage m_renderer;
  HtmlFonts m_fonts;
  TextClasses m_classes;
};

}  // namespace qox::HTML
