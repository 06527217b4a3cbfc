// What a page shows, element by element, and to which zone each belongs. Forms are content of their own wherever they
// are drawn. Readers and RewritePage return the same elements in the same order, so an element is found again by its
// place.
#pragma once

#include <deque>
#include <map>

#include "pdf/content/ElementReaderImpl.h"
#include "tools/tagging/zones/ZoneIndex.h"

namespace qox::PDF::structure_zones {

// What becomes one sequence of marked content, with whole text objects and marks of others in it.
struct MarkedRun {
  size_t begin, end;     // its first and its last item
  StructureZone* first;  // the marks that it consists of; a header or footer; null for what belongs nowhere
  StructureZone* last;
};

struct Content {
  enum Kind : uint8_t {
    silent,  // shows nothing
    shown,
    begin,  // of a text object, or of a mark that stays
    end,
    form
  };
  struct Part {  // of text: the mark around its next glyphs
    StructureZone* mark;
    size_t num_glyphs;
  };
  struct Item {
    Kind kind = silent;
    bool is_dropped = false;  // a mark, or a space, of an earlier structure
    bool ends_blank = false;  // text
    bool needs_space = false;
    StructureZone* owner = nullptr;  // of what is shown: a mark, a header or footer, or null
    std::vector<Part> parts{};       // of text that a link covers partly; they have the marks then
    size_t partner = 0;              // of an end: its begin
    std::unique_ptr<Content> inner{};
  };

  std::deque<Item> items{};
  std::vector<Element::Type> open{};  // text and marks that the content leaves open, the innermost first
  std::vector<MarkedRun> runs{};      // see JoinRuns
};

// Gives each element of a page to a zone, which gets marks for what it has.
class ContentMapper {
public:
  // The links are annotations that no zone stands for yet. A mark tells which of them covers it.
  ContentMapper(StructureZone& zones, const std::vector<SDF::Obj*>& links);
  std::unique_ptr<Content> Map(const Page& page);

private:
  struct SpanText {
    std::u16string letters{};
    size_t cursor = 0;  // behind what was found in the content
    Content::Item* last = nullptr;
  };
  struct Scope {
    Element::Type type;
    size_t index;
    bool is_dropped;
  };
  struct LooseImage {
    Rect box;
    Content::Item* item;
  };

  std::unique_ptr<Content> ReadContent();
  void Classify(const Element& element, Content& content);
  void ClassifyPath(const Element& path, Content::Item& item);
  void ClassifyText(const Element& text, Content::Item& item);
  void ClassifyImage(const Element& image, Content::Item& item);
  void ClassifyForm(const Element& form, Content::Item& item);
  void OpenScope(const Element& element, size_t index, Content::Item& item);
  void CloseScope(Element::Type type, Content::Item& item);

  bool GetVisibleBox(const Element& element, Rect& box) const;
  void Give(Content::Item& item, StructureZone* zone, const Rect& box);
  void GiveMark(Content::Item& item, StructureZone& zone, SDF::Obj* link);
  void GiveText(Content::Item& item, StructureZone& zone, const Element& text, const Rect& box);
  SDF::Obj* FindLink(const Rect& box) const;
  void FollowText(StructureZone& span, const Element& text, Content::Item& item);
  void SeparateSpans();
  void PlaceLooseImages();

  const ZoneIndex m_zones;
  std::vector<SDF::Obj*> m_links;
  std::vector<Rect> m_link_boxes;
  std::unique_ptr<BandIndex> m_link_bands;

  ElementReaderImpl m_reader;
  size_t m_count = 0;
  std::vector<Rect> m_clips;
  std::vector<Scope> m_scopes;      // that are open in the content that is read
  StructureZone* m_zone = nullptr;  // of the last element
  StructureZone* m_mark = nullptr;  // that the next one may join
  std::map<StructureZone*, SpanText> m_texts;
  std::vector<StructureZone*> m_free_images;
  std::vector<LooseImage> m_loose_images;
};

}  // namespace qox::PDF::structure_zones
