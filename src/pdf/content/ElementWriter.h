// Turns elements back into content: that of a page, of a form, or a new stream.
//
//   writer.Begin(page);
//   writer.WriteElement(builder.CreateRect(0, 0, 10, 10));
//   writer.End();
//
// The writer knows the graphics state that its content has led to, and writes only what an element changes of it. Text
// waits until something else comes, so that neighbouring runs become one operator.
//
// Every operator ends with a carriage return.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/content/Element.h"
#include "pdf/content/GStateStack.h"
#include "pdf/content/ResourceNames.h"
#include "pdf/doc/Page.h"

namespace qox::PDF {

// Where new content of a page goes: below what is there, above it, or in its place.
enum class ContentPlacement : uint32_t { underlay, overlay, replacement };

class ElementWriter {
public:
  ElementWriter() = default;
  ElementWriter(const ElementWriter&) = delete;

  // With `upright`, elements have their places on the page as it is seen: rotated, its lower left corner at the origin.
  // The resources, which may be null, become those of the page.
  void Begin(const Page& page, ContentPlacement placement = ContentPlacement::overlay, bool upright = true,
             bool compress = true, SDF::Obj* resources = nullptr);
  // A new stream. It gets a copy of the resources, which need not belong to the document.
  void Begin(SDF::Document& doc, bool compress = true, SDF::Obj* resources = nullptr);
  void BeginOnObj(SDF::Obj& stream, bool compress = true, SDF::Obj* resources = nullptr);
  SDF::Obj* End();  // the stream that has the content

  void WriteElement(Element& element);
  void WritePlacedElement(Element& element);  // the state is the same afterwards
  // For an element that is left out: what it sets still holds for the next ones.
  void WriteGStateChanges(Element& element);
  void QueueGStateChanges(const Element& element);  // the same, written with the next element
  void SetDefaultGState(const GState& state);       // what the content begins with

  void Flush();                           // writes the text that waits
  void WriteBuffer(StringRef operators);  // in front of text that waits

  bool moves_relatively = false;  // a text matrix that only moves text becomes a move from the last line
  bool keeps_digits = false;      // for content that was read: new content has six digits a number

private:
  struct TextRun {
    double adjustment;
    std::string text;
    std::optional<Point> place;  // from the beginning of the line; else behind the run before
    std::string meaning;         // what a placed glyph stands for, in UTF-16, unless its font says it
  };

  void Start(SDF::Document& doc, bool compress, SDF::Obj& resources, bool reuse_names);
  void PutOnPage(SDF::Obj& content);
  Filters::FilterWriter& Out() { return Flush(), m_out; }
  void WriteNumber(double number) { keeps_digits ? m_out.WriteExactDouble(number) : m_out.WriteDouble(number); }
  void Write(std::initializer_list<double> numbers, const char* op);  // the operator has its blank in front
  void WriteOperator(const char* op) { m_out.WriteLine(op, '\r'); }
  void WriteResource(SDF::N category, const char* prefix, const SDF::Obj& resource, const char* op);
  void WriteMatrix(const Matrix2D& matrix, const char* op);

  void WriteOne(Element& element, bool is_first_of_array);
  void WritePath(const Element& path);
  void WriteMark(const Element& mark, const char* plain_op, const char* op_with_properties);
  void KeepResources(SDF::Obj& content);
  void WriteForm(SDF::Obj& form);
  void WriteInlineImage(const Element& image);

  // The graphics state
  void WriteGState(Element& element, bool reset_transform);
  void WriteStateOf(Element& element, const GState& wanted);
  void WriteExtGState(const Element& element, const GState& wanted, Matrix2D& transform);
  void PutSoftMask(const Element& element, const GState& wanted, Matrix2D& transform, SDF::Dict& settings);
  void WriteColors(bool fill, const GState& wanted);
  void WritePattern(bool fill, const GState& wanted, bool has_new_space);
  void WriteDashes(const GState& wanted);
  void WriteFont(const GState& wanted);
  bool IsNew(const GState& wanted, GState::Attribute attribute) const;
  template <class T>
  bool Follow(const GState& wanted, GState::Attribute attribute, T (GState::*get)() const noexcept,
              void (GState::*set)(T));
  template <class T>
  void FollowWith(const char* op, const GState& wanted, GState::Attribute attribute, T (GState::*get)() const noexcept,
                  void (GState::*set)(T));

  // Text
  void AddText(const Element& text, bool is_first_of_array);
  size_t WriteAdjustedRuns(size_t first);  // up to the next one with a place
  void WritePlacedRun(const TextRun& run);
  void WriteTextMatrix(const Element& text);
  void StartTextLine(double dx, double dy);
  void MoveText(double dx, double dy);

  SDF::Document* m_doc = nullptr;        // null unless content is being written
  SDF::Obj* m_page = nullptr;            // null for other content
  SDF::ObjHolder m_given;                // resources for the page that are part of something else
  const SDF::Obj* m_replaced = nullptr;  // the resources that the page had before; null when they stay
  bool m_changes_resources = false;
  SDF::Obj* m_target = nullptr;  // the stream to write into
  ContentPlacement m_placement = ContentPlacement::overlay;
  std::optional<std::string> m_balanced;  // what has to stand in the place of the page's content
  bool m_compresses = true;
  ResourceNames m_names;

  Filters::MemoryFilter m_buffer{8192, false};
  Filters::FilterWriter m_out{m_buffer};

  GStateStack m_states;  // what the content has set so far
  std::optional<GStateImpl> m_queued;

  std::vector<TextRun> m_text;  // that waits
  Matrix2D m_line;              // where the operators for new lines start from
  Point m_line_shift{};         // that place, seen from the beginning of the line, once glyphs were placed
  Point m_line_pen{};           // the beginning of the line as elements count it
  Point m_place{};              // of the glyph that was placed last
};

}  // namespace qox::PDF
