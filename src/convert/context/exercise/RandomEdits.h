// Changes of a document such as users make, by chance: pages, comments, files and field values come, change and go.
#pragma once

#include <random>
#include <string>

#include "viewer/view/View.h"

namespace qox::PDF {

class RandomEdits {
public:
  // The view shows the document. The same numbers give the same edits.
  RandomEdits(const PDFDoc& doc, View::View& view, std::mt19937& numbers)
      : m_doc(doc), m_view(view), m_numbers(numbers) {}

  std::string Apply();  // one; what it was

private:
  uint32_t Below(uint32_t end) { return end ? static_cast<uint32_t>(m_numbers() % end) : 0; }
  std::string MakeText();
  Page ChoosePage();

  void AddPage();
  void AddLine();
  void AddInk();
  void AddFile();
  void ChangeAnnot();
  void RemoveAnnot();
  void RemovePage();
  void ChangeField();

  PDFDoc m_doc;
  View::View& m_view;
  std::mt19937& m_numbers;
};

}  // namespace qox::PDF
