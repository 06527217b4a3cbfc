// Fills pages that are templates: keys such as [NAME] become values, and areas get another text or picture.
//
//   ContentReplacer replacer;
//   replacer.AddString("NAME", "Ann");
//   replacer.Process(page);
#pragma once

#include "tools/template/KeyFinder.h"

namespace qox::PDF {

class ContentReplacer {
public:
  void AddString(const UString& key, const UString& value) { m_values[key] = value; }
  // What stands around keys on the pages. When one of the two is empty, keys are words, whose case doesn't count.
  void SetMatchStrings(const UString& start, const UString& end) { m_syntax = {start, end}; }
  // The picture takes the place of the one that fits the area best. It belongs to the document of the pages.
  void AddImage(const Rect& area, SDF::Obj& image);
  // The text takes the place of what is in the area, and looks like that. On further pages it looks the same.
  void AddText(const Rect& area, const UString& text);

  void Process(Page page);

private:
  friend class ReplacingJudge;
  struct TextBox {
    Rect area;
    UString text;
    Font font{};  // empty until text was found there
    double size = 0;
    ColorSpace space{};
    ColorPt color{};
  };
  struct ImageSlot {
    Rect area;
    SDF::Obj* image;
  };

  void WriteBoxes(const Page& page) const;

  KeyValues m_values;
  KeySyntax m_syntax;
  std::vector<TextBox> m_boxes;
  std::vector<ImageSlot> m_images;
  SDF::Document* m_doc = nullptr;  // that the fonts of the boxes belong to
};

}  // namespace qox::PDF
