/*
 * Writes the text of a box as paragraphs, runs, line breaks and fields. The records keep the text
 * as one string, with formats, fields and links in separate lists by character places. TextWriter
 * goes through the string once from the front, and a cursor for each list keeps up with it, so no
 * list is searched from its start again. Runs are cut wherever a format, link, field or line
 * changes.
 */
#include "legacy/slides/text/OldSlideText.h"

#include <algorithm>

#include "base/text/Unicode.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "legacy/cfb/TextDecode.h"
#include "legacy/slides/text/SlideTextRecords.h"

namespace qox::Legacy {

namespace {

namespace a = XML::a;
using XML::Node;

constexpr char16_t kParagraphEnd = u'\r', kLineEnd = u'\v';

// Finds the entry of a list for places that only grow.
template <class Entry>
class Cursor {
public:
  explicit Cursor(const std::vector<Entry>& entries) : m_entries(entries) {}

  // Skips entries that end at or before the place and doesn't go back, so places must not get
  // smaller between calls. The entry found may begin after the place: callers that care have to
  // check that.
  const Entry* Find(size_t place) {
    while (m_at < m_entries.size() && GetEnd(m_entries[m_at]) <= place) ++m_at;
    return m_at < m_entries.size() ? &m_entries[m_at] : nullptr;
  }

private:
  // A field takes one character. In 64 bits the last possible place doesn't wrap to 0.
  static uint64_t GetEnd(const SlideTextField& field) { return uint64_t{field.place} + 1; }
  template <class Other>
  static uint64_t GetEnd(const Other& other) {
    return other.end;
  }

  const std::vector<Entry>& m_entries;
  size_t m_at = 0;
};

class TextWriter {
public:
  TextWriter(XML::Tree& tree, const Node& body, const SlideTextRecords& records, const SlideTextSource& source)
      : m_tree(tree), m_body(body), m_records(records), m_source(source), m_text(records.text) {}

  void Write() {
    size_t begin = 0;
    // Runs at least once, since a text body needs a paragraph. "ab\rc" gives 0 to 2 and 3 to 4; a
    // text that ends with the mark gets an empty paragraph after it.
    do {
      const size_t end = std::min(m_text.find(kParagraphEnd, begin), m_text.size());
      WriteParagraph(begin, end);
      begin = end + 1;
    } while (begin <= m_text.size());
  }

private:
  const OldDeck& GetDeck() const { return m_source.slide.GetDeck(); }

  void WriteParagraph(size_t begin, size_t end) {
    const Node& paragraph = m_tree.Insert(m_body, a::el::p);
    WriteProperties(m_tree.Insert(paragraph, a::el::pPr), begin);
    if (begin == end) {
      // An empty paragraph has no run to carry a format, and this one keeps the height of its
      // line.
      WriteFormat(paragraph, a::el::endParaRPr, end);
      return;
    }
    for (size_t at = begin; at < end;) at = WritePiece(paragraph, at, end);
  }

  // Formats lie in layers: the ruler of the box, then the paragraph itself, and below both the
  // style for this type and level. What the box says by itself and the sum of all layers are both
  // passed on.
  void WriteProperties(const Node& properties, size_t begin) {
    SlideParagraphFormat own;
    size_t level = 0;
    if (const auto* paragraph = m_paragraphs.Find(begin)) {
      // Levels come from the file and index arrays, so they are limited to the last one.
      level = std::min<size_t>(paragraph->level, OldTextStyles::kLevels - 1);
      own = m_records.ruler.levels[level];
      own.LayOver(paragraph->format);
    } else {
      own = m_records.ruler.levels[level];
    }
    // Numbering hangs on the format of the first character, which holds an index into the list. An
    // index outside it, or an entry without numbering, changes nothing.
    if (const auto* run = m_runs.Find(begin))
      if (const size_t extra = run->format.GetExtra();
          extra < m_records.numbering.size() && m_records.numbering[extra] != SlideTextRecords::kNotNumbered)
        own.numbering = m_records.numbering[extra];
    SlideParagraphFormat whole = m_source.styles.Get(m_records.type, level).paragraph;
    whole.LayOver(own);
    if (level > 0) m_tree.Set(properties, a::TextParagraphProperties::lvl, static_cast<int32_t>(level));
    WriteParagraphFormat(m_tree, properties, own, whole, GetDeck());
  }

  // Returns where the next piece begins.
  size_t WritePiece(const Node& paragraph, size_t at, size_t end) {
    if (m_text[at] == kLineEnd) {
      WriteFormat(m_tree.Insert(paragraph, a::el::br), a::el::rPr, at);
      return at + 1;
    }
    const SlideTextField* field = m_fields.Find(at);
    // A later field may be found already. It is written only when its character is reached, and
    // replaces that character.
    if (field && field->place == at) {
      WriteField(paragraph, *field);
      return at + 1;
    }
    // Accepts places strictly inside the piece, so that it can't become empty and the loop in
    // WriteParagraph moves on. From 4 to 20, with a run end at 9 and a link from 12 to 15, the
    // piece ends at 9 and the next one at 12.
    const auto cut = [&](uint64_t place) {
      if (place > at && place < end) end = static_cast<size_t>(place);
    };
    if (field) cut(field->place);
    if (const auto* run = m_runs.Find(at)) cut(run->end);
    // Both ends count, as the link may begin further on or already contain this place.
    if (const SlideTextLink* link = m_links.Find(at)) cut(link->begin), cut(link->end);
    // Without a line end the search gives npos, which cut ignores as too large.
    cut(std::u16string_view(m_text).substr(0, end).find(kLineEnd, at));
    WriteRun(paragraph, at, Uni::FromUTF16Native(UStringRef(m_text.data() + at, end - at)));
    return end;
  }

  void WriteRun(const Node& paragraph, size_t at, const std::string& text) {
    // Fields may have no text, such as a footer that is not set, and then leave no run.
    if (text.empty()) return;
    const Node& run = m_tree.Insert(paragraph, a::el::r);
    WriteFormat(run, a::el::rPr, at);
    m_tree.SetText(m_tree.Insert(run, a::el::t), CleanText(text));
  }

  void WriteField(const Node& paragraph, const SlideTextField& field) {
    const SlideFooters& footers = m_source.footers;
    switch (field.record) {
      case SlideRecord::number_field: {
        const Node& node = m_tree.Insert(paragraph, a::el::fld);
        m_tree.Set(node, a::TextField::type, "slidenum");
        WriteFormat(node, a::el::rPr, field.place);
        // Stands in until a program puts the number of the slide there.
        m_tree.SetText(m_tree.Insert(node, a::el::t), "#");
        return;
      }
      case SlideRecord::date_field:
        // Becomes plain text with the date of the conversion and doesn't change later.
        return WriteRun(paragraph, field.place, FormatToday(field.date_format));
      case SlideRecord::usual_date_field:
        return WriteRun(paragraph, field.place, footers.date);
      case SlideRecord::header_field:
        return WriteRun(paragraph, field.place, footers.header);
      default:
        return WriteRun(paragraph, field.place, footers.footer);
    }
  }

  void WriteFormat(const Node& parent, XML::Name name, size_t at) {
    const Node& properties = m_tree.Insert(parent, name);
    if (m_records.is_chinese) m_tree.Set(properties, a::TextCharacterProperties::lang, "zh-CN");
    if (const auto* run = m_runs.Find(at)) WriteRunFormat(m_tree, properties, run->format, GetDeck());
    const SlideTextLink* link = m_links.Find(at);
    // The cursor also returns links that begin later, hence the comparison. Links without a target
    // in the deck are left out.
    if (link && link->begin <= at && !GetDeck().GetLink(link->id).empty())
      m_tree.Set(m_tree.Insert(properties, a::el::hlinkClick), a::Hyperlink::r_id, GetLinkId(link->id));
  }

  XML::Tree& m_tree;
  const Node& m_body;
  const SlideTextRecords& m_records;
  const SlideTextSource& m_source;
  const std::u16string& m_text;
  // The cursors refer to the lists of m_records and have to be declared after it.
  Cursor<SlideTextRun<SlideParagraphFormat>> m_paragraphs{m_records.paragraphs};
  Cursor<SlideTextRun<SlideRunFormat>> m_runs{m_records.runs};
  Cursor<SlideTextField> m_fields{m_records.fields};
  Cursor<SlideTextLink> m_links{m_records.links};
};

}  // namespace

void WriteSlideText(XML::Tree& tree, const Node& body, const OfficeRecord& text_box, SlideTextType expected,
                    const SlideTextSource& source) {
  const SlideTextRecords records(text_box, source.slide);
  const Node& styles = tree.Insert(body, a::el::lstStyle);
  // The styles are needed in the box only when its text has another type than the place would give
  // it. The empty list is written in any case and has to precede the paragraphs.
  if (records.type != expected) source.styles.Write(tree, styles, records.type, source.slide.GetDeck());
  TextWriter(tree, body, records, source).Write();
}

}  // namespace qox::Legacy
