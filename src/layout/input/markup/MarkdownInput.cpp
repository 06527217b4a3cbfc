/*
 * Builds a document from Markdown. The parser makes a tree, and MarkdownReader walks it by events
 * for entering and leaving a node, which go to the readers for blocks, inline nodes and extensions
 * until one knows the kind. Two stacks hold the open blocks and lists. Text goes into m_paragraph,
 * which is null between paragraphs, and counters of open emphasis decide its style. What a block
 * pushes or counts on entering must be undone on leaving.
 */
#include "layout/input/markup/MarkdownInput.h"

#include <cmark-gfm-core-extensions.h>

#include <algorithm>

#include "layout/elements/boxes/Box.h"
#include "layout/elements/insets/Insets.h"
#include "layout/elements/tables/Table.h"
#include "layout/input/images/PictureFile.h"
#include "layout/input/markup/HeadingNames.h"
#include "layout/input/markup/MarkdownStyles.h"
#include "layout/input/markup/MarkdownTree.h"

namespace qox::Layout {
namespace {

constexpr size_t kMostLevels = 12;  // quotes and lists that lie deeper look like those around them: a page has no room
constexpr Unit kListStep = 1200, kLabelWidth = 800, kItemGap = 168;
constexpr Unit kQuoteBar = 160, kQuoteGap = 680, kCodePadding = 224;
constexpr Unit kPixel = 40, kCellPadding = 240;
constexpr uint32_t kQuoteColor = 0xFFDDDDDD, kLineColor = 0xFFC2C2C2, kGround = 0xFFF8F8F8, kBlack = 0xFF000000;
constexpr StringRef kImageText = " ";  // stands for the description of a picture

using ParagraphLook = MarkdownStyles::ParagraphLook;

class MarkdownReader {
public:
  MarkdownReader(FlowDocument& document, const MarkdownOptions& options)
      : m_document(document), m_options(options), m_styles(document, options.font) {
    // The body stays at the bottom of the stack, so m_blocks.back() always exists and the size is
    // one more than the open quotes and items.
    m_blocks.push_back({&document.GetBody()});
  }

  void Read(cmark_node* root) {
    const std::unique_ptr<cmark_iter, void (*)(cmark_iter*)> nodes(cmark_iter_new(root), cmark_iter_free);
    for (cmark_event_type event; (event = cmark_iter_next(nodes.get())) != CMARK_EVENT_DONE;) {
      cmark_node* node = cmark_iter_get_node(nodes.get());
      const bool enters = event == CMARK_EVENT_ENTER;
      if (!ReadBlock(node, enters) && !ReadInline(node, enters)) ReadExtension(node, enters);
    }
  }

private:
  // What new paragraphs stand in.
  struct Block {
    ContentNode* node;
    Unit indent = 0;
    Rare<ListItem> item{};  // that they belong to
    Unit before = kMarkdownGap;
  };
  struct List {
    std::shared_ptr<ListStyle> style;
    uint32_t number, level;
    bool is_first = true;  // no item has come yet
    Unit first_gap;
  };

  bool ReadBlock(cmark_node* node, bool enters) {
    switch (cmark_node_get_type(node)) {
      case CMARK_NODE_DOCUMENT:
        return true;
      case CMARK_NODE_BLOCK_QUOTE:
        enters ? BeginQuote() : EndQuote();
        return true;
      case CMARK_NODE_LIST:
        enters ? BeginList(node) : m_lists.pop_back();
        return true;
      case CMARK_NODE_ITEM:
        enters ? BeginItem() : EndItem();
        return true;
      case CMARK_NODE_CODE_BLOCK:
        // Leaf nodes such as this one have no event for leaving, so they are finished at once.
        AddCode(cmark_node_get_literal(node));
        return true;
      case CMARK_NODE_HTML_BLOCK:
        BeginParagraph();
        // HTML isn't interpreted: a block of it appears as written, in the look of code.
        AddText(TrimLineEnds(cmark_node_get_literal(node)), e_md_code);
        m_paragraph = nullptr;
        return true;
      case CMARK_NODE_PARAGRAPH:
        if (enters) BeginParagraph();
        if (!enters) m_paragraph = nullptr;
        return true;
      case CMARK_NODE_HEADING:
        enters ? BeginParagraph({.heading = cmark_node_get_heading_level(node)}) : EndHeading();
        return true;
      case CMARK_NODE_THEMATIC_BREAK:
        BeginParagraph({.before = 672, .after = 672, .is_rule = true});
        m_paragraph = nullptr;
        return true;
      default:
        return false;
    }
  }

  bool ReadInline(cmark_node* node, bool enters) {
    const int depth = enters ? 1 : -1;
    switch (cmark_node_get_type(node)) {
      case CMARK_NODE_TEXT:
        m_images ? Describe(cmark_node_get_literal(node)) : AddText(cmark_node_get_literal(node), 0);
        return true;
      case CMARK_NODE_SOFTBREAK:
      case CMARK_NODE_LINEBREAK:
        // Both kinds of break put the same line end into the text.
        m_images ? Describe(" ") : AddText("\n", 0);
        return true;
      case CMARK_NODE_CODE:
        m_images ? Describe(cmark_node_get_literal(node)) : AddText(cmark_node_get_literal(node), e_md_code);
        return true;
      case CMARK_NODE_HTML_INLINE:
        // Inline tags are dropped, while the text between them comes as nodes of its own and
        // stays.
        return true;
      case CMARK_NODE_EMPH:
        // A counter, since emphasis can be nested: inside two levels it is 2, and leaving the
        // inner one keeps the text italic.
        m_italic += depth;
        return true;
      case CMARK_NODE_STRONG:
        m_bold += depth;
        return true;
      case CMARK_NODE_LINK:
        m_link = enters ? MakeLink(cmark_node_get_url(node)) : "";
        return true;
      case CMARK_NODE_IMAGE:
        if (enters) AddImage(cmark_node_get_url(node));
        m_images += depth;
        if (!enters) m_image = nullptr;
        return true;
      default:
        return false;
    }
  }

  // These kinds have no fixed numbers.
  void ReadExtension(cmark_node* node, bool enters) {
    const std::string_view kind = cmark_node_get_type_string(node);
    if (kind == "strikethrough") m_struck += enters ? 1 : -1;
    if (kind == "table" && enters) BeginTable(node);
    if ((kind == "table_header" || kind == "table_row") && enters) AddRow(kind == "table_header");
    if (kind == "table_cell" && enters) AddCell();
    // Cells hold their text directly, without a paragraph node whose end would do this.
    if (kind == "table_cell" && !enters) m_paragraph = nullptr;
  }

  // Quotes: boxes with a bar on the left

  void BeginQuote() {
    // The marker of the item needs its paragraph before the box is added, or it would stand below
    // the quote.
    CompleteItem();
    Block& outer = m_blocks.back();
    // Too deep for another box: a copy of the outer block keeps the stack in step with EndQuote.
    if (m_blocks.size() > kMostLevels) return m_blocks.push_back(Block(outer));
    Box& box = outer.node->Add<Box>();
    box.indent = outer.indent;
    box.border[Direction::left] = {kQuoteBar, 0, kQuoteColor};
    box.padding[Direction::left] = kQuoteGap;
    box.before = outer.before;
    box.after = ParagraphLook().after;
    // The box already has the indent, so the new block starts again at 0, and outside of any item.
    m_blocks.push_back({&box});
  }

  // The bar is no longer than the text.
  void EndQuote() {
    ContentNode* node = m_blocks.back().node;
    m_blocks.pop_back();
    // The same node means that BeginQuote made no box; its first and last paragraphs belong to the
    // block around it.
    if (node == m_blocks.back().node) return;
    if (Paragraph* first = As<Paragraph>(node->First())) Own(first->style).Set<&ResolvedParagraph::before>(0);
    if (Paragraph* last = As<Paragraph>(node->Last())) Own(last->style).Set<&ResolvedParagraph::after>(0);
  }

  // Lists: paragraphs with markers that hang to the left of the text

  void BeginList(cmark_node* node) {
    CompleteItem();
    // The copy has the number, level and style of the list around it, so these items look like
    // that list's own.
    if (m_lists.size() >= kMostLevels) return m_lists.push_back(List(m_lists.back()));
    const bool is_numbered = cmark_node_get_list_type(node) == CMARK_ORDERED_LIST;
    const int start = cmark_node_get_list_start(node);
    const auto level = static_cast<uint32_t>(m_lists.size());
    const auto style = std::make_shared<ListStyle>();
    ListLevel& look = style->GetLevel(level);
    look.is_numbered = is_numbered;
    look.start = is_numbered && start > 1 ? start : 1;
    if (is_numbered) {
      // Nested lists read 1., then a., then i. from the third level on.
      look.format = level == 0   ? NumberFormat::decimal
                    : level == 1 ? NumberFormat::lower_letter
                                 : NumberFormat::lower_roman;
      look.marker = {{static_cast<int32_t>(level), "."}};
    } else {
      static constexpr const char* bullets[] = {"•", "◦", "▪", "▫"};
      // From the fourth level on the bullet stays the same.
      look.marker = {{-1, bullets[std::min(level, 3u)]}};
    }
    // An outermost list that starts at 3, say, is taken as the continuation of an earlier one, so
    // only the gap between items stands before it.
    const bool begins_block = m_lists.empty() && look.start == 1;
    m_lists.push_back({style, ++m_document.list_count, level, true, begins_block ? kMarkdownGap : kItemGap});
  }

  void BeginItem() {
    List& list = m_lists.back();
    // The copy inherits the node and the indent of what is around it: an item in the body is
    // indented by 1200, one in a list inside it by 2400.
    Block block = m_blocks.back();
    if (m_blocks.size() <= kMostLevels) block.indent += kListStep;
    block.item = ListItem{.list = list.number, .level = list.level, .style = list.style};
    block.before = list.is_first ? list.first_gap : kItemGap;
    list.is_first = false;
    m_blocks.push_back(std::move(block));
  }

  void EndItem() {
    CompleteItem();
    m_blocks.pop_back();
  }

  // An item without text has its marker all the same.
  void CompleteItem() {
    const Rare<ListItem>& item = m_blocks.back().item;
    // Nothing to do outside of items, or when a paragraph of this item already has the marker.
    if (!item || item->is_continuation) return;
    BeginParagraph();
    m_paragraph = nullptr;
  }

  void BeginParagraph(ParagraphLook look = {}) {
    Block& block = m_blocks.back();
    look.indent = block.indent;
    // Headings in items keep their own distances.
    if (block.item && !look.heading) {
      look.before = block.before;
      look.after = kItemGap;
    }
    // Pulls the marker to the left of the text: with an indent of 1200 the first line begins at
    // 400.
    if (block.item && !block.item->is_continuation) look.first_indent = -kLabelWidth;
    m_paragraph = &block.node->Add<Paragraph>(m_styles.Get(look));
    m_paragraph->item = block.item;
    if (!block.item) return;
    // Set only after the paragraph has got its item. From now on CompleteItem does nothing for
    // this item, and its further paragraphs begin without the negative indent.
    block.item->is_continuation = true;
    block.before = kItemGap;
  }

  static std::string MakeLink(StringRef address) {
    // Runs the address through the same rules as the anchors of EndHeading, so that "#What's-New"
    // leads to "whats-new".
    return address.StartsWith("#") ? '@' + ReadHeadingName(address) : address.ToStdString();
  }

  void EndHeading() {
    // A heading with emphasis consists of several runs, and its name is made of all of them
    // together.
    std::string text;
    for (const Element* part = m_paragraph->First(); part; part = part->Next())
      if (const TextRun* run = As<TextRun>(part)) text += run->text;
    m_paragraph->Insert(std::make_unique<Anchor>(m_headings.Add(text)), m_paragraph->First());
    m_paragraph = nullptr;
  }

  // The literal of a code block ends with a line end, which would show as an empty line at the
  // bottom.
  static StringRef TrimLineEnds(StringRef text) {
    while (!text.empty() && text[text.size() - 1] == '\n') text = text.SubView(0, text.size() - 1);
    return text;
  }

  void AddCode(StringRef text) {
    CompleteItem();
    const Block& block = m_blocks.back();
    Box& box = block.node->Add<Box>();
    box.indent = block.indent;
    box.background = kGround;
    box.padding[Direction::left] = box.padding[Direction::right] = kCodePadding;
    for (Border& side : box.border.of) side = {kPixel, 0, kLineColor};
    // The box pads the left and right only; the room above and below the code comes from the
    // distances of its paragraph.
    const auto style = m_styles.Get({.before = kCodePadding, .after = kCodePadding, .is_code = true});
    box.Add<Paragraph>(style).Add<TextRun>(TrimLineEnds(text).ToStdString(), style);
  }

  void AddText(StringRef text, uint32_t flags) {
    if (!m_paragraph) BeginParagraph();
    if (m_bold) flags |= e_md_bold;
    if (m_italic) flags |= e_md_italic;
    if (m_struck) flags |= e_md_struck;
    const std::shared_ptr<Style> style = m_styles.GetText(m_paragraph->style, flags, m_link);
    // The parser may split plain text into several nodes. Neighbours that share the same style
    // object become one run; behind a picture a new one begins.
    TextRun* last = As<TextRun>(m_paragraph->Last());
    if (last && last->style == style)
      last->text += text.View();
    else
      m_paragraph->Add<TextRun>(text.ToStdString(), style);
  }

  void Describe(const char* text) {
    if (m_image) m_image->text += text;
    AddText(kImageText, 0);
  }

  // What a picture may take: the page, or a cell of a table
  Vec GetRoom() const {
    Vec room = m_document.GetBody().page.GetRoom();
    room.x -= m_blocks.back().indent;
    // The width is shared evenly among the columns: with 3 of them, 9000 leaves 9000 / 3 - 480 =
    // 2520. There is one alignment for each column, and the lower limit of 1 prevents a division
    // by zero.
    if (As<TableCell>(m_paragraph->Parent()))
      room.x = room.x / static_cast<Unit>(std::max<size_t>(m_alignments.size(), 1)) - 2 * kCellPadding;
    // Deep indents can use up the width; at least 1 keeps the scale in AddImage positive.
    return {std::max(room.x, 1), room.y};
  }

  // A pixel is a point, as long as there is room.
  void AddImage(const char* name) {
    // GetRoom looks at the parent of m_paragraph, so there must be one by then.
    if (!m_paragraph) BeginParagraph();
    PictureFile file = FindPictureFile(name, m_options.folder, m_options.may_download);
    if (!file.source && m_options.info) m_options.info->Warn("The picture " + std::string(name) + " is missing");
    if (!file.source) return;
    const Vec room = GetRoom();
    const double width = file.pixels.x * kUnitsPerPoint, height = file.pixels.y * kUnitsPerPoint;
    // One factor for both sides keeps the proportions, and the 1.0 prevents enlarging: a picture
    // twice as wide as the room gets half its width and height.
    const double scale = std::min({1.0, room.x / width, room.y / height});
    const Vec size{std::max(static_cast<Unit>(width * scale), 1), std::max(static_cast<Unit>(height * scale), 1)};
    m_image = &m_paragraph->Add<Image>(std::move(file.source), size);
    m_image->link = m_link;
  }

  void BeginTable(cmark_node* node) {
    CompleteItem();
    m_table = &m_blocks.back().node->Add<Table>();
    m_table->indent = m_blocks.back().indent;
    for (Border& side : m_table->border.of) side = {kPixel, 0, kBlack};
    m_table->between_rows = m_table->between_columns = {kPixel, 0, kLineColor};
    m_table->before = kMarkdownGap;
    m_table->after = ParagraphLook().after;
    // One byte for each column: 'l', 'c', 'r', or 0 where none is given. They are copied for
    // GetRoom and AddCell.
    const uint8_t* alignments = cmark_gfm_extensions_get_table_alignments(node);
    m_alignments.assign(alignments, alignments + cmark_gfm_extensions_get_table_columns(node));
  }

  void AddRow(bool is_header) {
    m_row = &m_table->Add<TableRow>();
    m_row->is_header = is_header;
    // Every other row is shaded. The header resets this, so the first row below it always is.
    m_is_shaded = !is_header && !m_is_shaded;
    m_column = 0;
  }

  void AddCell() {
    TableCell& cell = m_row->Add<TableCell>();
    cell.padding = {{kCellPadding, 120, kCellPadding, 120}};
    if (m_is_shaded) cell.background = kGround;
    if (m_row->is_header) cell.border = BoxBorder{{{{}, {}, {}, {2 * kPixel, 0, kBlack}}}};
    ParagraphLook look{.before = 56, .after = 56, .is_table_head = m_row->is_header};
    // Cells beyond the known columns keep the default alignment.
    const uint8_t alignment = m_column < m_alignments.size() ? m_alignments[m_column] : 0;
    if (alignment == 'c') look.justification = Justification::center;
    if (alignment == 'r') look.justification = Justification::end;
    ++m_column;
    // Set directly and not by BeginParagraph, which would add to the open block instead of the
    // cell, with its indent and list item.
    m_paragraph = &cell.Add<Paragraph>(m_styles.Get(look));
  }

  FlowDocument& m_document;
  const MarkdownOptions& m_options;
  MarkdownStyles m_styles;
  HeadingNames m_headings;
  // The innermost one is last.
  std::vector<Block> m_blocks;
  std::vector<List> m_lists;
  Paragraph* m_paragraph = nullptr;  // that text goes into

  // How many elements of each kind are open
  int m_bold = 0, m_italic = 0, m_struck = 0, m_images = 0;
  // Empty outside of links; AddText and AddImage pass it on.
  std::string m_link;
  Image* m_image = nullptr;  // whose description is being read

  Table* m_table = nullptr;
  TableRow* m_row = nullptr;
  std::vector<uint8_t> m_alignments;  // of its columns
  size_t m_column = 0;
  bool m_is_shaded = false;
};

}  // namespace

std::shared_ptr<FlowDocument> ReadMarkdown(StringRef text, const MarkdownOptions& options) {
  auto document = std::make_shared<FlowDocument>();
  // The tree must live until Read returns, since the reader takes its strings from the nodes. The
  // document copies what it keeps.
  const MarkdownTree tree = ParseMarkdown(text);
  MarkdownReader(*document, options).Read(tree.get());
  return document;
}

}  // namespace qox::Layout
