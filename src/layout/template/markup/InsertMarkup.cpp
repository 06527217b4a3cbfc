/*
 * Turns HTML or Markdown into calls on one MarkupWriter, which puts the content in front of the
 * given run. HTML goes to HTMLToLayout as a whole, while Markdown is parsed into a cmark tree and
 * walked node by node. Inline HTML met on that walk goes to the same HTMLToLayout, so a tag may
 * open in one node and close in another, and both readers share the writer's open paragraph, lists
 * and format. CheckEnd comes last, when all text has been read.
 */
#include "layout/template/markup/InsertMarkup.h"

#include "layout/input/markup/MarkdownTree.h"
#include "layout/template/TemplateErrors.h"
#include "layout/template/markup/HTMLToLayout.h"

namespace qox::Layout {
namespace {

class MarkdownToLayout {
public:
  MarkdownToLayout(MarkupWriter& writer, HTMLToLayout& html) : m_writer(writer), m_html(html) {}

  void Read(cmark_node* root) {
    // The deleter frees the iterator also when an unsupported node ends the walk with an
    // exception.
    const std::unique_ptr<cmark_iter, void (*)(cmark_iter*)> nodes(cmark_iter_new(root), cmark_iter_free);
    for (cmark_event_type event; (event = cmark_iter_next(nodes.get())) != CMARK_EVENT_DONE;) {
      cmark_node* node = cmark_iter_get_node(nodes.get());
      // cmark visits nodes with children twice, on entry and on exit, but leaves such as text,
      // breaks and rules only on entry; their cases therefore don't look at this flag.
      const bool enters = event == CMARK_EVENT_ENTER;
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
        // At the start the run's own paragraph is still open, so the first Markdown paragraph goes
        // on in it. BeginItem closes it, which gives an item a paragraph of its own.
        if (enters && !m_writer.IsOpen()) m_writer.BeginParagraph();
        if (!enters) m_writer.EndParagraph();
        return true;
      case CMARK_NODE_HEADING:
        enters ? m_writer.BeginHeading(cmark_node_get_heading_level(node)) : m_writer.EndParagraph();
        return true;
      case CMARK_NODE_LIST:
        if (enters)
          m_writer.BeginList(cmark_node_get_list_type(node) == CMARK_ORDERED_LIST);
        else
          m_writer.EndList();
        return true;
      case CMARK_NODE_ITEM:
        enters ? m_writer.BeginItem() : m_writer.EndItem();
        return true;
      case CMARK_NODE_THEMATIC_BREAK:
        m_writer.AddRule();
        return true;
      default:
        return false;
    }
  }

  bool ReadInline(cmark_node* node, bool enters) {
    switch (cmark_node_get_type(node)) {
      case CMARK_NODE_TEXT:
        m_writer.AddText(cmark_node_get_literal(node));
        return true;
      case CMARK_NODE_HTML_INLINE:
        m_html.Read(cmark_node_get_literal(node));
        return true;
      case CMARK_NODE_SOFTBREAK:
      case CMARK_NODE_LINEBREAK:
        m_writer.BreakLine();
        return true;
      case CMARK_NODE_EMPH:
        if (Nest(enters)) m_writer.ChangeFormat().SetFlags(e_italic, true);
        return true;
      case CMARK_NODE_STRONG:
        if (Nest(enters)) m_writer.ChangeFormat().SetFlags(e_bold, true);
        return true;
      case CMARK_NODE_LINK:
        if (Nest(enters))
          m_writer.ChangeFormat()
              .Set<&ResolvedFormat::link>(cmark_node_get_url(node))
              .Set<&ResolvedFormat::color>(MarkupWriter::kLinkColor);
        return true;
      default:
        // This type comes from a cmark extension and has no constant for a case label, so its name
        // is compared.
        if (std::string_view(cmark_node_get_type_string(node)) != "strikethrough") return false;
        if (Nest(enters)) m_writer.ChangeFormat().SetFlags(e_strike, true);
        return true;
    }
  }

  // The format comes back at the end of the element. Returns `enters`.
  bool Nest(bool enters) {
    if (enters) {
      m_formats.push_back(m_writer.GetFormat());
    } else {
      // This also undoes what inline HTML inside the element did to the format.
      m_writer.SetFormat(m_formats.back());
      m_formats.pop_back();
    }
    return enters;
  }

  MarkupWriter& m_writer;
  HTMLToLayout& m_html;
  std::vector<std::shared_ptr<Style>> m_formats;
};

}  // namespace

void InsertMarkup(TextRun& place, StringRef text, MarkupKind kind, FlowDocument& document,
                  const MarkupOptions& options) {
  MarkupWriter writer(place, document, options.paragraph, options.ignores_headings);
  HTMLToLayout html(writer, document, options.web_paragraph, options.info);
  if (kind == MarkupKind::html) {
    html.Read(text);
  } else {
    const MarkdownTree tree = ParseMarkdown(text);
    MarkdownToLayout(writer, html).Read(tree.get());
  }
  html.CheckEnd();
}

}  // namespace qox::Layout
