/*
 * Turns comments into XFDF elements and merges them into the document as annotations. AddPage gets
 * the areas that comments cover on one page, makes a place of them, and adds the comment, its
 * answers and their states there. The elements wait in a list until PutInto hands them over. A
 * comment that spans two pages becomes an annotation on both, so names contain the page. Replies
 * refer to their target by its name, which must therefore be built the same way on both sides.
 */
#include "convert/flow/CommentAnnots.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "forms/fdf/merge/XFDFMerge.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::PDF {

namespace {

using FDF::XMLNode;
using Layout::Comment;

constexpr const char* kSpace = "http://ns.adobe.com/xfdf/";
constexpr double kNarrowest = 4;  // points; a comment may be about a place between two letters

XMLNode MakeElement(const char* name, std::vector<XMLNode::Attribute> attributes = {}) {
  XMLNode node;
  node.space = kSpace;
  node.name = name;
  node.attributes = std::move(attributes);
  return node;
}

XMLNode MakeContents(const std::string& text) {
  XMLNode contents = MakeElement("contents"), characters;
  characters.text = text;
  contents.children.push_back(std::move(characters));
  return contents;
}

// Viewers want to be told that the elements are those of XHTML.
XMLNode MakeRichContents(StringRef text) {
  // The plain tag is cut off and put back with its namespace. Markup that starts in another way,
  // even with a body tag that has attributes, is parsed as it stands. The prefix must be gone
  // before the rest of the text is appended below.
  std::string markup = text.ConsumePrefix("<body>") ? "<body xmlns=\"http://www.w3.org/1999/xhtml\">" : "";
  markup += text.View();
  Filters::ExtBufInputFilter source(StringRef(markup).Bytes(), markup.size());
  Filters::FilterReader reader(source);
  XMLNode contents = MakeElement("contents-richtext");
  contents.children.push_back(FDF::ParseXML(reader));
  return contents;
}

// "2024-05-06T07:08:09Z" is D:20240506070809. Files state the time of the writer's clock, whatever they say of its
// zone.
std::string MakeDate(const std::string& date) {
  // Fourteen digits reach down to the seconds, so fractions and the zone behind them are dropped.
  // A date without a time, such as "2024-05-06", becomes D:20240506. Text without digits gives an
  // empty string, and the callers then leave the date out.
  std::string digits;
  for (const char c : date)
    if (IsDigit(c) && digits.size() < 14) digits += c;
  return digits.empty() ? "" : "D:" + digits;
}

std::string Join(std::initializer_list<double> numbers) {
  std::string text;
  char buffer[32];
  for (const double number : numbers) {
    std::snprintf(buffer, sizeof buffer, "%s%.10g", text.empty() ? "" : ",", number);
    text += buffer;
  }
  return text;
}

bool Overlap(const Rect& a, const Rect& b) { return a.x1 < b.x2 && b.x1 < a.x2 && a.y1 < b.y2 && b.y1 < a.y2; }

// Joins areas that overlap into their bounding box. An area is compared with the last merged one
// alone, so the order of the input matters. On one line, 10 to 50 and 40 to 90 become 10 to 90,
// while 10 to 50 and 50 to 90 merely touch and stay apart.
std::vector<Rect> MergeRects(const std::vector<Rect>& areas) {
  std::vector<Rect> merged;
  for (Rect area : areas) {
    // An empty area at x = 100 then reaches to 104 and can be seen. This comes before the
    // comparison, so the added width may make it overlap its neighbour.
    area.x2 = std::max(area.x2, area.x1 + kNarrowest);
    if (merged.empty() || !Overlap(merged.back(), area)) {
      merged.push_back(area);
      continue;
    }
    Rect& last = merged.back();
    last = {std::min(last.x1, area.x1), std::min(last.y1, area.y1), std::max(last.x2, area.x2),
            std::max(last.y2, area.y2)};
  }
  return merged;
}

constexpr const char* kPresenter = "Presenter";  // writes notes for the speaker, which are about no text

}  // namespace

// Keeps a reference to the comments, which must outlive this object. The map is read in the order
// of the ids, and the multimap keeps that order among the answers to one comment.
CommentAnnots::CommentAnnots(const std::map<int32_t, Comment>& comments) : m_comments(comments) {
  for (const auto& [id, comment] : comments)
    if (comment.answers) m_answers.emplace(*comment.answers, id);
}

void CommentAnnots::AddPage(uint32_t page, const std::map<int32_t, std::vector<Rect>>& areas) {
  for (const auto& [id, rects] : areas) {
    const auto comment = m_comments.find(id);
    if (comment == m_comments.end()) continue;
    const std::vector<Rect> merged = MergeRects(rects);
    // Starts the bounding box, so a comment must come with at least one area.
    Rect all = merged[0];
    Place place{std::to_string(page), {}, {}};
    for (const Rect& rect : merged) {
      all = {std::min(all.x1, rect.x1), std::min(all.y1, rect.y1), std::max(all.x2, rect.x2),
             std::max(all.y2, rect.y2)};
      // The corners go top left, top right, bottom left, bottom right, with y pointing up. An area
      // from (10, 20) to (50, 30) gives "10,30,50,30,10,20,50,20".
      place.coords += (place.coords.empty() ? "" : ",") +
                      Join({rect.x1, rect.y2, rect.x2, rect.y2, rect.x1, rect.y1, rect.x2, rect.y1});
    }
    place.rect = Join({all.x1, all.y1, all.x2, all.y2});
    Add(id, comment->second, place);
    // Answers go to the place of the comment that they answer, on every page where it has areas.
    const auto [first, end] = m_answers.equal_range(id);
    for (auto answer = first; answer != end; ++answer) Add(answer->second, m_comments.at(answer->second), place);
  }
}

// Comment 3 on the first page is "comment-3-page-0". The id may be missing from the map, as an
// answer can name a comment that isn't there; it then gets the common prefix.
std::string CommentAnnots::GetName(int32_t id, const std::string& page) const {
  const auto comment = m_comments.find(id);
  const bool is_for_speaker = comment != m_comments.end() && comment->second.author == kPresenter;
  return (is_for_speaker ? "speaker-note-comment-" : "comment-") + std::to_string(id) + "-page-" + page;
}

void CommentAnnots::Add(int32_t id, const Comment& comment, const Place& place) {
  const std::string name = GetName(id, place.page), date = MakeDate(comment.date);
  std::vector<XMLNode::Attribute> attributes = {{"", "color", "#FFFF00"},
                                                {"", "name", name},
                                                {"", "title", comment.author},
                                                {"", "page", place.page},
                                                {"", "rect", place.rect}};
  if (!date.empty()) attributes.insert(attributes.end(), {{"", "date", date}, {"", "creationdate", date}});
  // Answers and speaker notes mark no text of their own, so they become notes without coordinates
  // instead of highlights.
  const bool is_note = comment.answers || comment.author == kPresenter;
  if (comment.answers) attributes.push_back({"", "inreplyto", GetName(*comment.answers, place.page)});
  if (is_note)
    attributes.insert(attributes.end(), {{"", "flags", "print,nozoom,norotate"},
                                         {"", "subject", "Note"},
                                         {"", "icon", "Comment"},
                                         {"", "statemodel", "Review"}});
  else
    attributes.insert(
        attributes.end(),
        {{"", "flags", "print"}, {"", "subject", "Highlight"}, {"", "opacity", "0.25"}, {"", "coords", place.coords}});
  m_annots.push_back(MakeElement(is_note ? "text" : "highlight", std::move(attributes)));
  m_annots.back().children.push_back(MakeContents(comment.text));
  if (!comment.rich_text.empty()) m_annots.back().children.push_back(MakeRichContents(comment.rich_text));

  size_t replies = 0;
  // The numbers keep the names of the replies apart. With two reactions, a resolved
  // "comment-3-page-0" gets "comment-3-page-0-1" for its completion, then "-2" and "-3" for the
  // reactions.
  if (comment.is_resolved) AddReply(name, ++replies, {comment.author, comment.date}, "Completed", place);
  for (const Comment::Reaction& reaction : comment.reactions) AddReply(name, ++replies, reaction, "Accepted", place);
}

// Viewers show its state, not the note itself.
void CommentAnnots::AddReply(const std::string& to, size_t number, const Comment::Reaction& by, const char* state,
                             const Place& place) {
  const std::string date = MakeDate(by.date);
  m_annots.push_back(MakeElement("text", {{"", "color", "#FFFF00"},
                                          {"", "flags", "hidden,print,nozoom,norotate"},
                                          {"", "name", to + "-" + std::to_string(number)},
                                          {"", "title", by.author},
                                          {"", "page", place.page},
                                          {"", "rect", place.rect},
                                          {"", "subject", "Note"},
                                          {"", "icon", "Comment"},
                                          {"", "inreplyto", to},
                                          {"", "statemodel", "Review"},
                                          {"", "state", state}}));
  if (!date.empty()) m_annots.back().attributes.push_back({"", "date", date});
  m_annots.back().children.push_back(MakeContents(std::string(state) + " set by " + by.author));
}

// All that wait go in at once, as each merging looks at all annotations of their pages.
void CommentAnnots::PutInto(PDFDoc& doc) {
  if (m_annots.empty()) return;
  XMLNode xfdf = MakeElement("xfdf"), annots = MakeElement("annots");
  // Empties the list before the merging, so that a later call doesn't add the same annotations
  // again, even if this one throws.
  annots.children = std::exchange(m_annots, {});
  xfdf.children.push_back(std::move(annots));
  MergeXFDFOptions options;
  options.force = true;
  MergeXFDF(doc, xfdf, options);
}

}  // namespace qox::PDF
