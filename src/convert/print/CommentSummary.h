// Pages that list the comments of other pages, for printing: a heading for each page, then its comments with their
// replies.
#pragma once

#include <map>
#include <vector>

#include "annots/text/AppearanceText.h"
#include "pdf/annot/Markup.h"
#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

enum class SummaryStyle {
  at_the_end,  // of all pages together. Headings have numbers, which the pages show beside their comments
  after_pages  // of each its own, on letter paper
};

class CommentSummary {
public:
  // The target gets the pages, but not in its page tree.
  CommentSummary(const PDFDoc& source, PDFDoc& target, SummaryStyle style, bool from_right);

  std::vector<Page> Write(const std::vector<uint32_t>& numbers);  // nothing for pages without comments, but a title
  void StampNumbers(uint32_t number, Page copy);                  // on a copy of the page

private:
  struct Comment {
    Markup annot;
    uint32_t number;
    UString text;
    std::vector<const Comment*> replies{};  // and theirs
    bool is_reply = false;
  };
  using Comments = std::vector<Comment>;
  const Comments& Read(uint32_t number);
  bool IsListed(const Markup& annot) const;
  static void HangReplies(Comments& comments);
  UString GetHeading(const Comment& comment) const;

  void StartPage();
  void EndPage();
  void NeedRoom(double height);
  void WriteLines(const UString& text, double size, double gray = 0);
  void WriteRule(double width);
  void WriteComment(const Comment& comment, const UString& indent);
  void WriteReplies(const Comment& comment);
  UString WriteBox(const UString& text, double size, double gray, double bottom);

  const PDFDoc& m_source;
  PDFDoc& m_target;
  const SummaryStyle m_style;
  const bool m_from_right;
  std::map<uint32_t, Comments> m_comments;  // by page

  Rect m_paper, m_room;  // the room that is left on the page
  std::vector<Page> m_pages;
  ElementWriter m_out;
  ElementBuilder m_builder;
};

}  // namespace qox::PDF
