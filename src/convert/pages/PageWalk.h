// Reads a page for those who write it in another format. A writer is told what it needs and nothing else:
//
//   Save, Restore      always in pairs
//   Clip               for all that follows, until the state is restored
//   BeginForm, EndForm a form, which saves the state, too; it clips to its box
//   Add                a path, an image, a shading or a text, ready to be painted
//   EndText            what the texts since the last one clip to
//
// Elements that are hidden on their layer are left out, and an error in content costs one element.
#pragma once

#include <memory>
#include <set>

#include "pdf/content/ElementReaderImpl.h"
#include "pdf/ocg/Context.h"

namespace qox::PDF {

struct iPageWriter {
  virtual void Save() = 0;
  virtual void Restore() = 0;
  virtual void Clip(const Element& path) = 0;
  // Of a transparency group, the content is told of without the opacity, the mask and the blend mode of the group.
  virtual bool BeginForm(const Element& form) = 0;  // false: it isn't entered, and EndForm isn't called
  virtual void EndForm() = 0;
  // Of text, `place` counts the bytes of all shown text before it, as `PageText::positions` does; in patterns, masks
  // and glyphs it is -1. The transform is all in GetCTM.
  virtual void Add(const Element& element, int32_t place) = 0;
  virtual void EndText(const Element& end) = 0;

protected:
  ~iPageWriter() = default;
};

// For those who only want the elements
struct iElementTaker : iPageWriter {
  void Save() override {}
  void Restore() override {}
  void Clip(const Element&) override {}
  bool BeginForm(const Element&) override { return true; }
  void EndForm() override {}
  void EndText(const Element&) override {}

protected:
  ~iElementTaker() = default;
};

std::unique_ptr<OCG::Context> ReadLayers(const Page& page);  // null when the page's document has none

class PageWalk {
public:
  explicit PageWalk(OCG::Context* layers) noexcept : m_layers(layers) {}  // null: all of them show

  // An error when the page has more than anybody can show, behind the first ten million elements.
  void Read(const Page& page, iPageWriter& writer);

  // What an element is drawn with, while the writer is told of it. All of it is in the space of the page.
  void ReadGlyph(const CharData& glyph, iPageWriter& writer);  // of a Type 3 font
  void ReadPattern(const GState& state, bool fill, iPageWriter& writer);
  void ReadMask(iPageWriter& writer);

  // Of an annotation, in the appearance's own space: when nothing else is being read
  void ReadAppearance(SDF::Obj& form, iPageWriter& writer);
  IPDFElementReader& GetReader() noexcept { return m_reader; }

private:
  void ReadInner(iPageWriter& writer);
  void Walk(iPageWriter* writer);
  void Take(const Element& element, int32_t place, iPageWriter& writer);
  void TakeForm(const Element& element, iPageWriter* writer);
  void ReadForm(const Element& element, iPageWriter* writer);
  bool IsFull() const noexcept;

  OCG::Context* m_layers;
  ElementReaderImpl m_reader;
  std::set<const SDF::Obj*> m_open;  // forms, which may hold themselves
  int m_inner = 0;                   // patterns, masks and glyphs that are open: their text doesn't count
  int32_t m_place = 0;
  uint64_t m_count = 0;
  int m_saved = 0;  // by the content that is read now
  bool m_text_clips = false;
};

}  // namespace qox::PDF
