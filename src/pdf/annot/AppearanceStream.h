// A new appearance of an annotation, while it is drawn:
//
//   AppearanceStream appearance(annot, options);
//   appearance.writer.WriteElement(appearance.builder.CreateRect(10, 10, 80, 40));
//   appearance.Install(rect, rect);
//
// Nothing changes before Install, so that what fails in between leaves the old appearance. That one is not written
// over: other annotations may show it, too.
#pragma once

#include "pdf/annot/Annot.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"

namespace qox::PDF {

// Where an appearance in a stream of its own wants to be on the page.
inline constexpr char kWantedRect[] = "AnnotBBox";

struct RefreshOptions {
  bool refresh_existing = true;  // false: an appearance that is there stays
  bool active_only = false;      // of a button: only the state that shows
  bool background_only = false;
  bool round_corners = false;  // as the border style has them
  bool any_angle = false;      // turns what isn't turned by quarters, too
  std::string state{};         // of a button: only this one
  // The appearance is written into this stream, perhaps of another document. The annotation then stays as it is: the
  // rectangle that it would get is the /AnnotBBox of the stream.
  SDF::Obj* target = nullptr;
};

class AppearanceStream {
public:
  AppearanceStream(Annot annot, const RefreshOptions& options);

  // Of the appearance: fonts and pictures must belong to it.
  SDF::Document& GetDoc() const noexcept { return m_doc; }
  bool ReplacesAppearance() const noexcept { return !m_target; }  // of the annotation

  // What is written up to the next CreateGroupEnd has a place and a state of its own.
  void BeginGroup(const Matrix2D& place);

  // Finishes the appearance, and returns it. `rect` becomes the annotation's; `box` is the part of the content that
  // shows there.
  SDF::Obj& Install(const Rect& rect, const Rect& box, const Matrix2D& matrix = {});
  // The same for who puts it in its place himself, as buttons do with one for each state.
  SDF::Obj& End(const Rect& box, const Matrix2D& matrix = {});

  ElementBuilder builder;
  ElementWriter writer;

private:
  Annot m_annot;
  SDF::Obj* m_target;
  SDF::Document& m_doc;
  SDF::Dict m_resources;
};

// The entries that a form needs to be one.
void MakeForm(SDF::Obj& stream, const Rect& box);

// The border of a box, as a path that waits to be painted.
Element& CreateBorderRect(const Rect& rect, const BorderStyle& border, ElementBuilder& builder,
                          const RefreshOptions& options);

}  // namespace qox::PDF
