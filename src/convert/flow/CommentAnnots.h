// The comments of a flow document as annotations: what they are about is highlighted; answers, and what others think of
// them, are notes in reply.
#pragma once

#include <map>

#include "forms/fdf/xfdf/XMLNode.h"
#include "layout/document/FlowDocument.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

class CommentAnnots {
public:
  explicit CommentAnnots(const std::map<int32_t, Layout::Comment>& comments);

  void AddPage(uint32_t page, const std::map<int32_t, std::vector<Rect>>& areas);  // counted from 0
  void PutInto(PDFDoc& doc);  // those of the pages that were added since the last time

private:
  struct Place {
    std::string page, rect, coords;
  };
  std::string GetName(int32_t id, const std::string& page) const;
  void Add(int32_t id, const Layout::Comment& comment, const Place& place);
  void AddReply(const std::string& to, size_t number, const Layout::Comment::Reaction& by, const char* state,
                const Place& place);

  const std::map<int32_t, Layout::Comment>& m_comments;
  std::multimap<int32_t, int32_t> m_answers;  // to each comment
  std::vector<FDF::XMLNode> m_annots;
};

}  // namespace qox::PDF
