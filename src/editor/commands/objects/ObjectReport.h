// The objects of a page as text: there may be hundreds of thousands, so they go into the answer as they are.
//
//   <Object Type="Image" OID="A-D">
//     <Quad><Point Name="TL" X="72" Y="700"/> TR BR BL </Quad>
//   </Object>
#pragma once

#include <string>

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

const char* GetTypeName(const PageItem& item);
std::string GetOversetText(const Story& story, const Frame& frame);  // "12:0": how many lines have room, and haven't

class ObjectReport {
public:
  ObjectReport(uint32_t page, const Matrix2D& view) : m_page(page), m_view(view) {}

  void Add(const PageItem& item);
  void AddFrame(const Story& story, const Frame& frame, const Quad& quad);
  std::string Take() { return std::move(m_text); }

private:
  void AddQuad(Quad quad);
  void AddShape(const PageItem& path);
  void AddPoint(const Matrix2D& to_view, double x, double y, const char* operation);

  uint32_t m_page;
  Matrix2D m_view;  // from the page to how callers see it
  std::string m_text;
};

}  // namespace qox::PDF::Editor
