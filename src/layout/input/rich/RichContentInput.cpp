// The reading half of RichContent.h.
#include "base/core/Exception.h"
#include "base/text/ScriptClass.h"
#include "base/text/Unicode.h"
#include "base/values/CSSStyle.h"
#include "io/packages/XMLParser.h"
#include "io/streams/ExtBufInputFilter.h"
#include "layout/elements/boxes/Box.h"
#include "layout/input/rich/RichContent.h"

namespace qox::Layout {
namespace {

constexpr StringRef kLineEnds = "\r\n";

// "-Bold", "-Italic", "-BoldOblique" and the like behind a name are no part of it.
void SetFontFaceWithStyleSuffix(StringRef names, Style& style) {
  // Of a list of families the first one counts. "'Helvetica-BoldItalic', Arial" sets bold and
  // italic and leaves "Helvetica".
  const StringRef name = names.SplitAtChar(',').first.Trim(" '\"");
  const size_t dash = name.View().rfind('-');
  StringRef suffix = dash == std::string_view::npos ? StringRef() : name.SubView(static_cast<int32_t>(dash) + 1);
  if (suffix.ConsumePrefix("Bold")) style.SetFlags(e_bold, true);
  if (suffix == "Italic" || suffix == "Oblique") {
    style.SetFlags(e_italic, true);
    suffix = {};
  }
  // A suffix that isn't used up belongs to the name: "Noto-Sans" stays whole.
  const StringRef family = suffix.empty() ? name.SplitAtChar('-').first : name;
  if (!family.empty()) style.Set<&ResolvedFormat::font>(family.ToStdString());
}

void SetLineHeight(double points, Style& style) {
  style.Set<&ResolvedParagraph::height_rule>(LineHeightRule::exactly)
      .Set<&ResolvedParagraph::fixed_height>(ToUnits({points}));
}

// Turns the events of the XML parser into paragraphs and runs. Character data gathers in m_text
// until the next tag, when TakeText hands it to AddText, which splits it at line ends. Paragraphs
// begin with their first text, not with their tag, so that one "p" can become several. Formats of
// open elements lie on a stack, and m_format is the one in force.
class RichTextReader final : XML::XMLParser {
public:
  RichTextReader(FlowDocument& document, const RCConversionOptions& options, Filters::FilterReader& text)
      : XMLParser(text, false),
        m_document(document),
        m_alpha(options.color & 0xFF000000),
        m_slack(ToUnits({options.slack})),
        m_contents(options.contents),
        m_body(&document.GetBody()) {
    constexpr Justification kAlignments[] = {Justification::start, Justification::center, Justification::end};
    // Set before the default style is applied, so that a "text-align" there replaces it.
    if (options.quadding >= 0 && options.quadding < 3)
      document.style->Set<&ResolvedParagraph::justification>(kAlignments[options.quadding]);
    ApplyRCStyle(options.default_style, *document.style, *document.style);
    // From here on the options are written over what the default style has said. A size, spacing,
    // stretch or leading of zero leaves that as it is, while the colour is set in any case.
    if (!options.font.empty()) SetFontFaceWithStyleSuffix(options.font, *document.style);
    if (options.size > 0) document.style->Set<&ResolvedFormat::size>(ToUnits({options.size}));
    document.style->Set<&ResolvedFormat::color>(options.color);
    if (options.spacing > 0) document.style->Set<&ResolvedFormat::spacing>(ToUnits({options.spacing}));
    if (options.stretch > 0)
      document.style->Set<&ResolvedFormat::stretch>(static_cast<uint32_t>(std::min(options.stretch, 1000.0)));
    if (options.leading > 0) SetLineHeight(options.leading, *document.style);
  }

  void ReadXML() {
    try {
      ParseAll();
    } catch (const Common::Exception&) {
      // The document has the text before the damage.
    }
    // What came in before the damage, but after the last tag, is still waiting in m_text.
    TakeText();
  }

  void ReadPlain(StringRef text) {
    // The text has its own line ends, so there is nothing to compare it with.
    m_contents = {};
    AddText(text);
  }

private:
  // Names may have a namespace before them.
  static StringRef GetLocalName(StringRef name) {
    return name.SubView(static_cast<int32_t>(name.View().find_last_of("@:") + 1));
  }

  void OnStartElement(const char* element, const char** attributes) override {
    // The text so far belongs to the element around this one, so it is taken before the format
    // changes.
    TakeText();
    const StringRef name = GetLocalName(element);
    // Done for each element, even one without a style, as OnEndElement takes one entry off each
    // time.
    m_formats.push_back(m_format);
    StringRef style;
    for (; *attributes; attributes += 2)
      if (StringRef(*attributes) == "style") style = attributes[1];
    if (name == "b" || name == "i") ChangeFormat().SetFlags(name == "b" ? e_bold : e_italic, true);
    // The document's style lies under those of the paragraphs, so what the body states holds for
    // them too.
    if (name == "body") return ApplyRCStyle(style, *m_document.style, *m_document.style);
    m_paragraph_depth += name == "p";
    if (name == "p") m_paragraph_style = std::make_shared<Style>();
    if (name == "p") m_paragraph_style->AddBase(m_document.style);
    // A "p" states text properties for its whole paragraph, other elements state them for
    // m_format. Paragraph properties go to the style of the paragraph in both cases, even from a
    // span.
    if (!style.empty()) ApplyRCStyle(style, name == "p" ? *m_paragraph_style : ChangeFormat(), *m_paragraph_style);
  }

  void OnEndElement(const char* element) override {
    // Needs the format of the element that ends, so it comes before that is dropped.
    TakeText();
    m_format = std::move(m_formats.back());
    m_formats.pop_back();
    if (GetLocalName(element) != "p") return;
    --m_paragraph_depth;
    // A line end behind the text is that of its paragraph. Without any text, there is an empty line.
    if (!m_paragraph && !m_ends_with_break) BeginParagraph();
    EndParagraph();
    // Otherwise an empty "p" right after this one would add no line.
    m_ends_with_break = false;
    // Text between paragraphs has the look of the document.
    m_paragraph_style = m_document.style;
  }

  // Comes in pieces, which end anywhere.
  void OnCharacterData(const char* text, int length) override { m_text.append(text, static_cast<size_t>(length)); }

  void TakeText() {
    const std::string text = std::exchange(m_text, {});
    // White space between paragraphs is only there for those who read the XML, unless it is a line end alone.
    const bool is_blank = StringRef(text).Trim(" \t\r\n").empty();
    // Outside of paragraphs, a line end with an indent behind it is dropped, while a single line
    // end goes on and makes an empty line. Inside of a "p", blanks are kept.
    if (text.empty() || (is_blank && m_paragraph_depth == 0 && text.size() > 1)) return;
    AddText(text);
  }

  // Each line end closes a paragraph: "a", two line ends and "b" give three paragraphs, the middle
  // one empty. Text behind the last line end stays open, as the next piece may go on with it.
  void AddText(StringRef text) {
    while (!text.empty()) {
      if (const StringRef line = text.TakeUntilAnyOf(kLineEnds); !line.empty()) AddRichTextRun(line);
      if (text.empty()) break;
      // "\r\n" is one line end, so it is tried before a single character is taken.
      if (!text.ConsumePrefix("\r\n")) text.TakeFront(1);
      if (!m_paragraph) BeginParagraph();  // an empty line
      EndParagraph();
      m_ends_with_break = true;
    }
  }

  void BeginParagraph() {
    // The plain text has line ends between paragraphs where the rich text has tags. They are
    // skipped, so that AddMissingBreaks doesn't take them for breaks within the new paragraph.
    m_contents = m_contents.TrimStart("\r\n ");
    m_paragraph = &m_body->Add<Paragraph>(m_paragraph_style);
    m_characters = m_from_right = 0;
  }

  void EndParagraph() {
    if (!m_paragraph) return;
    // More than half of the UTF-16 units must run from right to left: 3 of 5 do, 2 of 4 don't.
    // PlaceSlack reads the direction, so this comes first. The style is shared with other
    // paragraphs, hence Own.
    if (m_from_right * 2 > m_characters) Own(m_paragraph->style).Set<&ResolvedParagraph::right_to_left>(true);
    PlaceSlack(m_paragraph->style);
    m_paragraph = nullptr;
  }

  // The slack of a line lies on the right. Text that isn't aligned to the left has it on the other side, or on both.
  // Lines that are stretched need none.
  void PlaceSlack(std::shared_ptr<Style>& style) const {
    const Justification justification = style->Get<&ResolvedParagraph::justification>();
    const bool is_centered = justification == Justification::center,
               is_turned = style->Get<&ResolvedParagraph::right_to_left>();
    // The page is wider than the room by the slack. An indent of that size on the right, which is
    // the start of a turned line, brings justified lines back to the width of the room.
    if (m_slack && justification == Justification::justify) {
      if (is_turned)
        Own(style).Set<&ResolvedParagraph::start_indent>(m_slack);
      else
        Own(style).Set<&ResolvedParagraph::end_indent>(m_slack);
    }
    if (!m_slack || (!is_centered && justification != Justification::end)) return;
    // With a slack of 80 units, centred lines move by 40 and those at the end by 80. The negative
    // indent on one side and the positive one on the other keep the length of the line, so that
    // the centre or the right edge is that of the room.
    const Unit distance = is_centered ? m_slack / 2 : m_slack;
    const Unit moved = is_turned ? -distance : distance;
    Own(style).Set<&ResolvedParagraph::start_indent>(-moved).Set<&ResolvedParagraph::end_indent>(moved);
  }

  void AddRichTextRun(StringRef text) {
    if (!m_paragraph) BeginParagraph();
    m_ends_with_break = false;
    std::shared_ptr<Style> style = m_paragraph->style;
    if (m_format) {
      style = std::make_shared<Style>();
      // The format goes in ahead of the paragraph's style, as it is stated over that one. Without
      // a format, the run shares the style of its paragraph.
      style->AddBase(m_format);
      style->AddBase(m_paragraph->style);
    }
    // Counts the text as it came, without the breaks that are added below.
    for (const char16_t unit : Uni::ToUTF16Native(text)) m_from_right += Uni::IsRightToLeftChar(unit), ++m_characters;
    m_paragraph->Add<TextRun>(AddMissingBreaks(text), std::move(style));
  }

  // Walks along the plain text as long as both are the same but for its line ends.
  std::string AddMissingBreaks(StringRef text) {
    std::string result;
    while (!text.empty() && !m_contents.empty()) {
      const char c = text.Front();
      // For the text "onetwo" and the contents "one\ntwo", "t" meets the line end after three
      // equal characters. The break is added and "t" stays for the next round, so the result is
      // "one\ntwo".
      if (c != m_contents.Front() && kLineEnds.Contains(m_contents.Front())) {
        if (!m_contents.ConsumePrefix("\r\n")) m_contents.TakeFront(1);
        result += '\n';
      } else if (m_contents.ConsumePrefix({&c, 1})) {
        result += c;
        text.TakeFront(1);
      } else {
        // Once the two differ there is no way to line them up again, so the rest of the document
        // gets no breaks from the plain text.
        m_contents = {};
      }
    }
    return result + text.ToStdString();
  }

  // The style in force may also lie on the stack for the elements around, so it is changed through
  // Own and not in place.
  Style& ChangeFormat() {
    if (!m_format) m_format = std::make_shared<Style>();
    return Own(m_format);
  }

  void ApplyRCStyle(StringRef declarations, Style& text, Style& paragraph) {
    // A name that neither of the two knows is skipped.
    for (const auto& [name, value] : CSSStyle(declarations).declarations)
      if (!ApplyTextProperty(name, value, text)) ApplyParagraphProperty(name, value, paragraph);
  }

  // Returns whether the name is that of a text property. A value that can't be used still gives
  // true and leaves the style as it was.
  bool ApplyTextProperty(StringRef name, StringRef value, Style& text) const {
    const auto has = [&](StringRef word) { return value.Find(word) != StringRef::kNotFound; };
    double number = 0;
    if (name == "font-family") {
      SetFontFaceWithStyleSuffix(value, text);
    } else if (name == "font-size") {
      // The unit isn't read: the number counts as points.
      if (value.ConsumeDouble(&number) && number > 0) text.Set<&ResolvedFormat::size>(ToUnits({number}));
    } else if (name == "color") {
      if (const CSSColor color = ParseCSSColor(value.Trim(" ")); color.valid)
        text.Set<&ResolvedFormat::color>((color.argb & 0xFFFFFF) | m_alpha);
    } else if (name == "font-weight") {
      // Without either word the flag stays as it was inherited.
      if (has("bold") || has("normal")) text.SetFlags(e_bold, has("bold"));
    } else if (name == "font-style") {
      if (has("italic") || has("normal")) text.SetFlags(e_italic, has("italic"));
    } else if (name == "text-decoration") {
      if (has("underline") || has("word")) text.Set<&ResolvedFormat::underline>(Underline::plain);
      if (has("line-through")) text.SetFlags(e_strike, true);
    } else if (name == "vertical-align") {
      // Only the sign counts, not the distance behind it.
      if (value.StartsWith("+")) text.SetFlags(e_superscript, true);
      if (value.StartsWith("-")) text.SetFlags(e_subscript, true);
    } else {
      return false;
    }
    return true;
  }

  void ApplyParagraphProperty(StringRef name, StringRef value, Style& paragraph) {
    constexpr std::pair<const char*, Justification> kAlignments[] = {{"left", Justification::start},
                                                                     {"center", Justification::center},
                                                                     {"right", Justification::end},
                                                                     {"justify", Justification::justify}};
    double number = 0;
    if (name == "text-align") {
      for (const auto& [word, alignment] : kAlignments)
        if (value.Trim(" ") == word) paragraph.Set<&ResolvedParagraph::justification>(alignment);
    } else if (name == "line-height" && value.ConsumeDouble(&number) && number > 0) {
      SetLineHeight(number, paragraph);
    } else if (name == "text-valign" || name == "text-vertical-align") {
      AlignDown(value.Trim(" "));
    }
  }

  // Aligns the text in its box. That can be told only before there is any.
  void AlignDown(StringRef value) {
    const Alignment alignment = value == "center"   ? Alignment::middle
                                : value == "bottom" ? Alignment::end
                                                    : Alignment::none;
    // An empty box around the text to come is as high as the room. It becomes m_body, so that
    // later paragraphs go into it.
    if (m_body->First() || alignment == Alignment::none) return;
    Box& box = m_body->Add<Box>();
    // The height of the page includes the slack, which is taken off again.
    box.height = m_document.GetBody().page.height - m_slack;
    box.down = alignment;
    m_body = &box;
  }

  FlowDocument& m_document;
  const uint32_t m_alpha;
  const Unit m_slack;
  // A view into the options, which must live as long as the reader.
  StringRef m_contents;  // the plain text from here on; empty once both have parted
  // The body of the document, or the box that AlignDown has put into it.
  ContentNode* m_body;
  Paragraph* m_paragraph = nullptr;  // that text goes into
  // Takes its first value from m_document, which therefore has to be declared before it.
  std::shared_ptr<Style> m_paragraph_style = m_document.style;
  std::shared_ptr<Style> m_format;  // what is stated over it; may be null
  // One entry for each open element: the format that was in force before it.
  std::vector<std::shared_ptr<Style>> m_formats;
  std::string m_text;  // since the last tag
  int m_paragraph_depth = 0;
  // Whether a line end has closed the last paragraph and no text has come since.
  bool m_ends_with_break = false;
  // UTF-16 units of the paragraph at hand, and those of them that run from right to left.
  size_t m_characters = 0, m_from_right = 0;
};

}  // namespace

std::shared_ptr<FlowDocument> ReadRichContent(StringRef text, const RCConversionOptions& options) {
  auto document = std::make_shared<FlowDocument>();
  PageFormat& page = document->GetBody().page;
  // Set before the reader is made, whose constructor may need the height for a box in AlignDown. A
  // room of 100 points with a slack of 2 gives a page of 102.
  page = {.width = ToUnits({options.width + options.slack}),
          .height = ToUnits({options.height + options.slack}),
          .margins = {}};
  Filters::ExtBufInputFilter source(text.Bytes(), text.size());
  Filters::FilterReader reader(source);
  RichTextReader rich(*document, options, reader);
  text.StartsWith("<") ? rich.ReadXML() : rich.ReadPlain(text);
  return document;
}

}  // namespace qox::Layout
