// Markdown in the look of the text around it.
#include <algorithm>

#include "layout/input/markup/MarkdownTree.h"
#include "layout/template/TemplateValue.h"

namespace qox::Layout {
namespace {

constexpr Unit kListStep = 1440, kMarkerRoom = 720;
// By heading level, from 1 to 6.
constexpr double kHeadingSizes[] = {24, 18, 13.5, 12, 10, 7.5};
constexpr uint32_t kLinkColor = 0xFF0000FF, kRuleColor = 0xFF808080;
constexpr Unit kRuleWidth = 60;

// Uses the placeholder run as a cursor: text is inserted before it, and a new block moves it, with
// all that follows it, into a new paragraph. So content comes out in reading order, and template
// text behind the tag ends up behind the last block.
class MarkdownInserter {
public:
  // Both styles are taken at the start, because the place later stands in paragraphs with other
  // styles.
  MarkdownInserter(TextRun& place, FlowDocument& document)
      : m_place(place),
        m_document(document),
        m_paragraph_style(As<Paragraph>(place.Parent())->style),
        m_text_style(place.style) {}

  void Read(cmark_node* root) {
    // The deleter frees the iterator also when FailTemplate throws.
    const std::unique_ptr<cmark_iter, void (*)(cmark_iter*)> nodes(cmark_iter_new(root), cmark_iter_free);
    for (cmark_event_type event; (event = cmark_iter_next(nodes.get())) != CMARK_EVENT_DONE;) {
      cmark_node* node = cmark_iter_get_node(nodes.get());
      const bool enters = event == CMARK_EVENT_ENTER;
      // Node types that neither function knows, such as code or images, end here as errors.
      if (!ReadBlock(node, enters) && !ReadInline(node, enters))
        FailTemplate(std::string("Unsupported markdown feature: ") + cmark_node_get_type_string(node) + ".");
    }
  }

private:
  bool ReadBlock(cmark_node* node, bool enters) {
    switch (cmark_node_get_type(node)) {
      case CMARK_NODE_DOCUMENT:
        return true;
      case CMARK_NODE_PARAGRAPH:
        // The first paragraph goes on in the one that the tag stands in, since m_is_open starts as
        // true. In the same way, the first paragraph of a list item uses the one that the item has
        // just begun.
        if (enters && !m_is_open) BeginParagraph(m_paragraph_style);
        if (!enters) m_is_open = false;
        return true;
      case CMARK_NODE_HEADING:
        // Set for as long as the walk is inside the heading, so AddText takes this style for its
        // runs.
        m_heading = enters ? MakeHeadingStyle(cmark_node_get_heading_level(node)) : nullptr;
        if (enters) BeginParagraph(m_heading);
        if (!enters) m_is_open = false;
        return true;
      case CMARK_NODE_LIST:
        // The lists form a stack: a list nested in an item is on top until it ends, and then the
        // outer one gives the style again.
        enters ? BeginList(cmark_node_get_list_type(node) == CMARK_ORDERED_LIST) : m_lists.pop_back();
        return true;
      case CMARK_NODE_ITEM:
        if (enters) BeginParagraph(m_lists.back().paragraph_style, m_lists.back().item);
        if (!enters) m_is_open = false;
        return true;
      case CMARK_NODE_THEMATIC_BREAK:
        // cmark reports leaf nodes such as rules, texts and breaks on entering only, so these
        // cases need no look at `enters`.
        AddRule();
        return true;
      default:
        return false;
    }
  }

  bool ReadInline(cmark_node* node, bool enters) {
    const int depth = enters ? 1 : -1;
    switch (cmark_node_get_type(node)) {
      case CMARK_NODE_TEXT:
        AddText(cmark_node_get_literal(node));
        return true;
      case CMARK_NODE_SOFTBREAK:
      case CMARK_NODE_LINEBREAK:
        AddText("\n");
        return true;
      case CMARK_NODE_EMPH:
        // Counters and not flags, because emphasis can be nested. Emphasis within emphasis goes 1,
        // 2, 1, 0, and the text behind the inner one is still italic.
        m_italic += depth;
        return true;
      case CMARK_NODE_STRONG:
        m_bold += depth;
        return true;
      case CMARK_NODE_LINK:
        // One string is enough, since Markdown links don't contain other links.
        m_link = enters ? cmark_node_get_url(node) : "";
        return true;
      default:
        // Strikethrough comes from an extension and is not among the constants of the switch, so
        // it is known by its type name.
        if (std::string_view(cmark_node_get_type_string(node)) != "strikethrough") return false;
        m_struck += depth;
        return true;
    }
  }

  // The place, and what follows it, moves on into the new paragraph.
  void BeginParagraph(const std::shared_ptr<Style>& style, const std::optional<ListItem>& item = {}) {
    ContentNode& old = *m_place.Parent();
    ContentNode& parent = *old.Parent();
    auto& added = static_cast<Paragraph&>(parent.Insert(std::make_unique<Paragraph>(style), old.Next()));
    added.item = item;
    // The next sibling is read before Take unlinks the element.
    for (Element* at = &m_place; at;) {
      Element& moved = *at;
      at = at->Next();
      added.Insert(old.Take(moved));
    }
    // If the place was the first thing in its paragraph, nothing is left there and the paragraph
    // goes. With "Hi " before the tag, the old paragraph stays and keeps that text.
    if (!old.First()) parent.Take(old);
    m_is_open = true;
  }

  std::shared_ptr<Style> MakeHeadingStyle(int level) const {
    auto style = std::make_shared<Style>();
    style->AddBase(m_text_style);
    style->AddBase(m_paragraph_style);
    // Level 1 gets size 24 and outline level 0, level 2 gets 18 and 1. The clamp keeps the index
    // inside the table.
    style->Set<&ResolvedFormat::size>(ToUnits({kHeadingSizes[std::clamp(level, 1, 6) - 1]})).SetFlags(e_bold, true);
    style->Set<&ResolvedParagraph::keeps_with_next>(true).Set<&ResolvedParagraph::outline_level>(level - 1);
    return style;
  }

  void AddRule() {
    auto style = std::make_shared<Style>();
    style->AddBase(m_paragraph_style);
    BoxBorder border;
    border[Direction::down] = {kRuleWidth, 0, kRuleColor};
    style->Set<&ResolvedParagraph::border>(border);
    BeginParagraph(style);
    // Without this empty run, the next BeginParagraph would find the paragraph empty after moving
    // the place out, and would remove it together with its border.
    m_place.Parent()->Insert(std::make_unique<TextRun>("", m_text_style), &m_place);  // there is something in it
    m_is_open = false;
  }

  struct List {
    std::shared_ptr<Style> paragraph_style;
    ListItem item;
  };

  void BeginList(bool is_numbered) {
    // The number of lists already open, so the outermost list has depth 0. Deeper nesting than 50
    // stays at that level.
    const auto depth = static_cast<uint32_t>(std::min<size_t>(m_lists.size(), 50));
    List list{std::make_shared<Style>(), {}};
    // A number of its own keeps this list apart from the others in the document.
    list.item.list = ++m_document.list_count;
    list.item.level = depth;
    list.paragraph_style->AddBase(m_paragraph_style);
    list.paragraph_style->Set<&ResolvedParagraph::start_indent>(kListStep * static_cast<Unit>(depth + 1));
    // Pulls the first line back to make room for the marker: at depth 1 the text starts at 2880
    // and the first line at 2160.
    list.paragraph_style->Set<&ResolvedParagraph::first_indent>(-kMarkerRoom);
    list.item.style = std::make_shared<ListStyle>();
    ListLevel& look = list.item.style->GetLevel(depth);
    look.is_numbered = is_numbered;
    static constexpr NumberFormat formats[] = {NumberFormat::decimal, NumberFormat::lower_letter,
                                               NumberFormat::lower_roman};
    static constexpr const char* bullets[] = {"•", "◦", "▪"};
    // The looks repeat every three levels, so depth 3 is decimal again.
    look.format = formats[depth % 3];
    if (is_numbered)
      look.marker = {{static_cast<int32_t>(depth), "."}};
    else
      look.marker = {{-1, bullets[depth % 3]}};
    m_lists.push_back(std::move(list));
  }

  void AddText(StringRef text) {
    std::shared_ptr<Style> style = m_heading ? m_heading : m_text_style;
    if (m_bold || m_italic || m_struck || !m_link.empty()) {
      // A style of its own on top of the shared one, which other runs use as well and which must
      // not change.
      auto own = std::make_shared<Style>();
      own->AddBase(style);
      if (m_bold) own->SetFlags(e_bold, true);
      if (m_italic) own->SetFlags(e_italic, true);
      if (m_struck) own->SetFlags(e_strike, true);
      if (!m_link.empty()) own->Set<&ResolvedFormat::link>(m_link).Set<&ResolvedFormat::color>(kLinkColor);
      style = std::move(own);
    }
    m_place.Parent()->Insert(std::make_unique<TextRun>(text.ToStdString(), std::move(style)), &m_place);
  }

  TextRun& m_place;
  FlowDocument& m_document;
  const std::shared_ptr<Style> m_paragraph_style, m_text_style;
  std::shared_ptr<Style> m_heading;  // that we are in
  std::vector<List> m_lists;         // likewise
  bool m_is_open = true;             // the paragraph takes more text
  int m_bold = 0, m_italic = 0, m_struck = 0;
  std::string m_link;
};

}  // namespace

// The run itself stays in the document, in the last paragraph begun. The tree is held here until
// all its nodes have been read.
void InsertMarkdown(TextRun& run, StringRef text, FlowDocument& document) {
  const MarkdownTree tree = ParseMarkdown(text);
  MarkdownInserter(run, document).Read(tree.get());
}

}  // namespace qox::Layout
