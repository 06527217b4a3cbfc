/*
 * Collects the comments of source pages and sets them as text on new pages of the target. Reading
 * a page filters its annotations, numbers them from 1 and hangs replies below their first comment;
 * the result is cached, so the stamps on a page copy show the same numbers as the summary. Writing
 * goes from the top down: `m_room` is what is left of the current page, and its upper edge sinks
 * with everything written. Helpers that write need a started page, and they may end it and start
 * another.
 */
#include "convert/print/CommentSummary.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "base/text/EnumNames.h"
#include "text/page/TextExtractor.h"

namespace qox::PDF {
namespace {

constexpr double kSize = 12, kMargin = 20, kLine = kLineHeight * kSize;

UString ToText(const std::string& utf8) { return UString(StringRef(utf8)); }

// A reader doesn't mind a last page of another size, but a small cover shouldn't set it for all.
Rect ChoosePaper(const PDFDoc& doc) {
  // US Letter, for a document without pages.
  Rect first(0, 0, 612, 792), last = first;
  const uint32_t count = doc.GetPageCount();
  if (count > 0) first = doc.GetPage(1).GetCropBox(), last = doc.GetPage(count).GetCropBox();
  const auto area = [](const Rect& r) { return std::abs((r.x2 - r.x1) * (r.y2 - r.y1)); };
  // The last page sets the size if it has at least three quarters of the first one's area: at 80
  // percent it is chosen, at 70 the first page is. A last page that is larger always wins.
  const Rect& chosen = area(first) * 0.75 <= area(last) ? last : first;
  const double width = std::abs(chosen.x2 - chosen.x1), height = std::abs(chosen.y2 - chosen.y1);
  constexpr double kLeast = 200;  // for a few words a line
  return {0, 0, std::max(width, kLeast), std::max(height, kLeast)};
}

void SetColor(Element& element, double gray) {
  GState& state = element.GetGState();
  state.SetFillColorSpace(ColorSpace::CreateDeviceRGB());
  state.SetFillColor(ColorPt(gray, gray, gray));
}

// Programs may have written it into the window of the comment only.
UString GetText(const Markup& annot) {
  const Annot popup = annot.IsMarkup() ? annot.GetPopup() : Annot();
  const UString text = popup.IsValid() ? popup.GetContents() : UString();
  return text.Empty() ? annot.GetContents() : text;
}

std::string FormatDate(const Date& d) {
  char text[40];
  std::snprintf(text, sizeof text, "%u-%02u-%02u %02u:%02u:%02u", d.m_year, d.m_month, d.m_day, d.m_hour, d.m_minute,
                d.m_second);
  return text;
}

}  // namespace

CommentSummary::CommentSummary(const PDFDoc& source, PDFDoc& target, SummaryStyle style, bool from_right)
    : m_source(source),
      m_target(target),
      m_style(style),
      m_from_right(from_right),
      m_paper(style == SummaryStyle::after_pages ? Rect(0, 0, 612, 792) : ChoosePaper(source)) {}

// Popups are left out because GetText() reads them through the comment they belong to. Text
// markups count even without a text. The other drawn kinds do so only in the style after_pages;
// else they need a text or must be a reply, like any type not named here.
bool CommentSummary::IsListed(const Markup& annot) const {
  switch (annot.GetType()) {
    case Annot::e_popup:
      return false;
    case Annot::e_free_text:
    case Annot::e_highlight:
    case Annot::e_underline:
    case Annot::e_squiggly:
    case Annot::e_strike_out:
      return true;
    case Annot::e_text:
    case Annot::e_line:
    case Annot::e_square:
    case Annot::e_circle:
    case Annot::e_polygon:
    case Annot::e_polyline:
    case Annot::e_stamp:
    case Annot::e_caret:
    case Annot::e_ink:
      if (m_style == SummaryStyle::after_pages) return true;
      break;
    default:
      break;
  }
  return annot.GetSDFObj()->FindObj("IRT") || !GetText(annot).Empty();
}

// Replies to replies are listed below the comment that began it all.
void CommentSummary::HangReplies(Comments& comments) {
  // Pointers to the elements are kept here and in `replies`, so the list must be complete by now
  // and its elements must stay where they are.
  std::map<const SDF::Obj*, Comment*> by_object;
  for (Comment& comment : comments) by_object[comment.annot.GetSDFObj()->GetDirect()] = &comment;
  const auto find_parent = [&](const Comment& comment) -> Comment* {
    const SDF::Obj* const parent = comment.annot.GetSDFObj()->FindObj("IRT");
    // Without an IRT entry null is looked up, which isn't in the map. A reply to something that
    // isn't listed finds no parent either and stands on its own.
    const auto found = by_object.find(parent ? parent->GetDirect() : nullptr);
    return found == by_object.end() ? nullptr : found->second;
  };
  std::map<const Comment*, Comment*> tops;  // null for damaged ones, which answer each other
  for (Comment& comment : comments) {
    std::vector<const Comment*> passed;
    Comment *top = nullptr, *next = &comment;
    // Climbs until there is no parent or a comment is met that was visited before. If C answers B
    // and B answers A, a climb from C notes A as the top of all three, and later B takes it from
    // the map. Each comment is passed once, however long the chains are.
    for (; next && tops.try_emplace(next).second; next = find_parent(*next)) {
      passed.push_back(next);
      top = next;
    }
    // In a circle the climb meets a comment of its own, whose top is still null. All of them get
    // null and stay in the list as comments, so none is lost and the loop ends.
    if (next) top = tops[next];
    for (const Comment* const below : passed) tops[below] = top;
    if (!top || top == &comment) continue;
    top->replies.push_back(&comment);
    comment.is_reply = true;
  }
}

const CommentSummary::Comments& CommentSummary::Read(uint32_t number) {
  const auto [entry, is_new] = m_comments.try_emplace(number);
  Comments& comments = entry->second;
  if (!is_new) return comments;
  const Page page = m_source.GetPage(number);
  std::optional<Text::TextExtractor> text;
  uint32_t next = 1;
  for (uint32_t i = 0, count = page.GetNumAnnots(); i < count; ++i) {
    try {
      const Markup annot(page.GetAnnot(i));
      if (!annot.IsValid() || !IsListed(annot)) continue;
      // Numbered after the filter, so that the listed comments, replies included, count up without
      // the ones left out.
      Comment comment{annot, next++, GetText(annot)};
      if (comment.text.Empty() && m_style == SummaryStyle::at_the_end) {
        // The extractor is begun once a page, and only when a comment without text needs the words
        // that it covers.
        if (!text) text.emplace().Begin(page, nullptr, 0);
        comment.text = text->GetTextUnderAnnot(*annot.GetSDFObj());
      }
      comments.push_back(std::move(comment));
    } catch (const Common::Exception&) {  // it is damaged
    }
  }
  // Only now, as an answer may stand before what it answers.
  HangReplies(comments);
  return comments;
}

// "#3 Highlight (Ann)", or who wrote what and when
UString CommentSummary::GetHeading(const Comment& comment) const {
  const std::string author = comment.annot.GetTitle().ConvertToUtf8();
  if (m_style == SummaryStyle::at_the_end) {
    std::string heading = "#" + std::to_string(comment.number) + " ";
    heading += kAnnotationTypes.GetName(static_cast<int32_t>(comment.annot.GetType()));
    return ToText(author.empty() ? heading : heading + " (" + author + ")");
  }
  std::string heading = author.empty() ? "" : "Author: " + author;
  heading += ", Subject: " + comment.annot.GetSubject().ConvertToUtf8() + ", ";
  if (const Date date = comment.annot.GetDate(); date.IsValid()) heading += "Date: " + FormatDate(date);
  return ToText(heading);
}

void CommentSummary::StartPage() {
  m_pages.push_back(m_target.PageCreate(m_paper));
  // y grows upwards, so writing starts at y2 and y1 is the limit.
  m_room = {m_paper.x1 + kMargin, m_paper.y1 + kMargin, m_paper.x2 - kMargin, m_paper.y2 - kMargin};
  m_out.Begin(m_pages.back());
  m_builder.Reset();
}

void CommentSummary::EndPage() { m_out.End(); }

// Doesn't shrink the room. It only makes sure that more than `height` is left, on a new page if
// need be.
void CommentSummary::NeedRoom(double height) {
  if (m_room.y2 - m_room.y1 > height) return;
  EndPage();
  StartPage();
}

// What fits above `bottom`. Returns the rest.
UString CommentSummary::WriteBox(const UString& text, double size, double gray, double bottom) {
  // Text has to stand between a begin and an end element. The colour is set on the first, before
  // anything is written.
  Element& begin = m_builder.CreateTextBegin();
  SetColor(begin, gray);
  m_out.WriteElement(begin);
  const Font font = FindTextFont(m_target.GetDocument(), "Arial", text);
  const Rect room(m_room.x1, bottom, m_room.x2, m_room.y2);
  WrittenText written = WriteText(text, {room, font, size, m_from_right ? 2 : 0}, m_builder, m_out);
  m_out.WriteElement(m_builder.CreateTextEnd());
  // The next text starts where this one ended; the minimum keeps the room from growing.
  m_room.y2 = std::min(m_room.y2, written.bottom);
  return std::move(written.rest);
}

void CommentSummary::WriteLines(const UString& text, double size, double gray) {
  constexpr double kNotice = 1.5 * kSize, kNoticeRoom = 2 * kLineHeight * kNotice;
  // An empty text still leaves a gap.
  if (text.Empty()) return void(m_room.y2 -= size);
  NeedRoom(3 * kLineHeight * size);
  for (UString rest = text; !rest.Empty();) {
    const uint32_t before = rest.GetLength();
    // Nothing has been written on this page yet. If the text doesn't get shorter even here, no
    // further page would help, and the loop would add pages forever; the rest is dropped.
    const bool is_fresh = m_room.y2 == m_paper.y2 - kMargin;
    // Keeps space at the bottom for the notice, which is only written, in that space, when
    // something is left over.
    rest = WriteBox(rest, size, gray, m_room.y1 + kNoticeRoom);
    if (rest.Empty() || (is_fresh && rest.GetLength() == before)) return;
    WriteBox(UString(u"Summary continued on next page."), kNotice, 0, m_room.y1);
    EndPage();
    StartPage();
  }
}

void CommentSummary::WriteRule(double width) {
  // The gaps are 3 above and 2 below, so a rule of width 1 takes 6 points in all.
  m_room.y2 -= 3;
  m_builder.PathBegin();
  Element& line = m_builder.CreateRect(m_room.x1, m_room.y2 - width, m_room.x2 - m_room.x1, width);
  line.SetPathFill(true);
  line.SetPathStroke(false);
  SetColor(line, 0);
  m_out.WritePlacedElement(line);
  m_room.y2 -= width + 2;
}

void CommentSummary::WriteComment(const Comment& comment, const UString& indent) {
  // 72 points, so that a heading doesn't stand alone at the foot of a page.
  NeedRoom(6 * kSize);
  WriteLines(indent + GetHeading(comment), kSize);
  if (m_style == SummaryStyle::at_the_end) WriteRule(1);
  WriteLines(indent + comment.text, kSize);
  // Replies come back here with an indent, which ends the recursion after one level. That is
  // enough, since HangReplies() puts all replies directly below the top comment.
  if (indent.Empty()) WriteReplies(comment);
}

void CommentSummary::WriteReplies(const Comment& comment) {
  if (m_style == SummaryStyle::after_pages) {
    for (const Comment* reply : comment.replies) WriteComment(*reply, UString(u"      "));
    return;
  }
  std::u16string indent = u"  ";
  // Here replies have no headings: grey text and an indent set them apart. Each goes two spaces
  // deeper than the one before, up to 20, by its place in the list and not by whom it answers.
  for (const Comment* reply : comment.replies) {
    std::u16string text = indent;
    for (const char16_t unit : reply->text.View()) {
      text += unit;
      // Each line of a reply needs the indent, not just the first.
      if (unit == '\n') text += indent;
    }
    WriteLines(UString(UStringRef(text)), kSize, 0.4);
    if (indent.size() < 20) indent += u"  ";
  }
}

std::vector<Page> CommentSummary::Write(const std::vector<uint32_t>& numbers) {
  m_pages.clear();
  for (const uint32_t number : numbers) {
    const Comments& comments = Read(number);
    // The first page is started only when there is something for it. Without comments after_pages
    // returns no pages, while at_the_end still gives one with the title, provided that `numbers`
    // isn't empty.
    if (m_pages.empty() && (!comments.empty() || m_style == SummaryStyle::at_the_end)) {
      StartPage();
      if (m_style == SummaryStyle::at_the_end) WriteLines(UString(u"Summary of Annotations"), 2 * kSize);
    }
    if (comments.empty()) continue;
    NeedRoom(3 * kSize);
    WriteLines(ToText("Page " + std::to_string(number)), 1.5 * kSize);
    for (const Comment& comment : comments) {
      // Already written below its top comment.
      if (comment.is_reply) continue;
      WriteComment(comment, {});
      if (m_style == SummaryStyle::after_pages) WriteRule(1);
      m_room.y2 -= kLine / 2;
    }
  }
  if (!m_pages.empty()) EndPage();
  return std::move(m_pages);
}

// Puts the numbers on a copy of the source page. The places come from the source's annotations, so
// the copy must have the same coordinates.
void CommentSummary::StampNumbers(uint32_t number, Page copy) {
  const Comments& comments = Read(number);
  if (comments.empty()) return;
  ElementWriter out;
  ElementBuilder builder;
  out.Begin(copy, ContentPlacement::overlay, false);
  for (const Comment& comment : comments) {
    const UString label = ToText(std::to_string(comment.number));
    const Font font = FindTextFont(m_target.GetDocument(), "Arial", label);
    const TextExtent extent = MeasureText(label, font, kSize);
    const Rect at = comment.annot.GetRect();
    // The box stands on the upper right corner of the annotation and grows up and to the right
    // from there.
    Element& box = builder.CreateRect(at.x2, at.y2, extent.width + 3, extent.height);
    box.SetPathFill(true);
    box.SetPathStroke(true);
    SetColor(box, 1);
    out.WritePlacedElement(box);
    Element& begin = builder.CreateTextBegin();
    SetColor(begin, 0);
    out.WriteElement(begin);
    WriteText(label,
              {{at.x2 + 1, at.y2 - extent.height, at.x2 + extent.width + 20, at.y2 + extent.height}, font, kSize},
              builder, out);
    out.WriteElement(builder.CreateTextEnd());
  }
  out.End();
}

}  // namespace qox::PDF
