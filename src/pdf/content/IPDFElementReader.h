// Reads content element by element, whatever it comes from.
//
//   reader.Begin(page);
//   while (Element* element = reader.Next()) ...
//   reader.End();
//
// Forms, patterns, soft masks and the glyphs of Type 3 fonts are content of their own. After Next has returned an
// element that has such content, it can be opened; Next then reads it, and End goes back to the element.
//
// An error that Next raises costs one element: the next call goes on behind it.
#pragma once

#include <utility>

#include "pdf/content/Element.h"
#include "pdf/doc/Page.h"

namespace qox::PDF {

namespace OCG {
class Context;
}

class IPDFElementReader {
public:
  // Ends what was opened with it. Nothing was when opening raised an error.
  class [[nodiscard]] Scope {
  public:
    explicit Scope(IPDFElementReader& reader) noexcept : m_reader(&reader) {}
    Scope(Scope&& other) noexcept : m_reader(std::exchange(other.m_reader, nullptr)) {}
    ~Scope() {
      if (m_reader) m_reader->End();
    }

  private:
    IPDFElementReader* m_reader;
  };

  virtual ~IPDFElementReader() = default;

  // The context, which the caller keeps, says which layers show; without one, all do. Elements that don't show are
  // read, too, see Element::IsOCVisible.
  virtual void Begin(const Page& page, OCG::Context* context = nullptr) = 0;
  // `resources` may be null. The stream's own come first.
  virtual void Begin(SDF::Obj& stream, SDF::Obj* resources, OCG::Context* context = nullptr,
                     bool ignore_matrix = false) = 0;
  virtual Element* Next() = 0;     // null at the end
  virtual Element* Current() = 0;  // null before the first element and at the end
  virtual bool End() = 0;          // true when nothing is open any more

  virtual void FormBegin() = 0;
  virtual void TransparencyGroupBegin() = 0;  // the same, with the state that a group begins with
  // Of the state's fill or stroke colour. With `reflect`, in the pattern's own space.
  virtual void PatternBegin(const GState& state, bool fill, bool reflect = false) = 0;
  virtual void SoftMaskBegin(bool ignore_transform = false) = 0;
  // A glyph of the current text. The resources are for fonts that have none of their own.
  virtual void Type3FontBegin(const CharData& character, SDF::Obj* resources = nullptr) = 0;
  virtual bool IsFormEmpty() = 0;

  Scope ScopedBegin(const Page& page, OCG::Context* context = nullptr) { return Begin(page, context), Scope(*this); }
  Scope ScopedBegin(SDF::Obj& stream, SDF::Obj* resources, OCG::Context* context = nullptr,
                    bool ignore_matrix = false) {
    return Begin(stream, resources, context, ignore_matrix), Scope(*this);
  }
  Scope ScopedFormBegin() { return FormBegin(), Scope(*this); }
  Scope ScopedTransparencyGroupBegin() { return TransparencyGroupBegin(), Scope(*this); }
  Scope ScopedPatternBegin(const GState& state, bool fill, bool reflect = false) {
    return PatternBegin(state, fill, reflect), Scope(*this);
  }
  Scope ScopedSoftMaskBegin(bool ignore_transform = false) { return SoftMaskBegin(ignore_transform), Scope(*this); }

  Scope ScopedType3FontBegin(const CharData& character, SDF::Obj* resources = nullptr) {
    return Type3FontBegin(character, resources), Scope(*this);
  }

  // What the state of the current element has changed since the list was last cleared, which the reader never does.
  virtual const ChangeList& GetChanges() const = 0;
  virtual bool IsChanged(GState::Attribute attribute) const = 0;
  virtual void ClearChangeList() = 0;

  virtual GState* GetCurrentGState() const = 0;
  virtual SDF::Obj* GetCurrentResources() const = 0;
  virtual int GetOperatorIndex() const { return 0; }
  // Leads from the space of the content that names the pattern to the page.
  virtual Matrix2D GetPatternBaseMatrix(const GState& state, bool fill) const = 0;
};

}  // namespace qox::PDF
