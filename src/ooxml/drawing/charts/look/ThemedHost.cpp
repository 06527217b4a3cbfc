/*
 * Lays the colour map and theme that a chart brought along over those of the document. The
 * constructor reads them once, and GetColors chooses between them and the document's at each call.
 * All other requests go straight to the document.
 */
#include "ooxml/drawing/charts/look/ThemedHost.h"

#include "base/core/Exception.h"
#include "io/schema/office/a.h"
#include "io/schema/office/c.h"
#include "io/schema/office/cx.h"
#include "ooxml/drawing/paint/ThemeElements.h"

namespace qox::OOXML {

const XML::Node* FindBeside(const opc::Part& chart, StringRef type, XML::Name name) {
  opc::Part* part = chart.Related(type);
  try {
    return part ? part->Content().Root().Child(name) : nullptr;
  } catch (const Common::BadAllocException&) {
    // Lack of memory is no damage to the part, so it goes on to the caller instead of passing for
    // a missing element.
    throw;
  } catch (const Common::Exception&) {
    return nullptr;
  }
}

// Without a map of colours, the theme isn't in use.
ThemedHost::ThemedHost(const XML::Node& chart_space, const opc::Part& part, const iDrawingHost& document)
    : m_document(document) {
  constexpr StringRef kOwnTheme = "/themeOverride";
  const XML::Node* map = chart_space.Child(XML::c::el::clrMapOvr);
  if (!map) map = chart_space.Child(XML::cx::el::clrMapOvr);
  if (!map) return;
  m_map = ReadColorMap(*map, document.GetColors().map);
  const XML::Node* own = FindBeside(part, kOwnTheme, XML::a::el::themeOverride);
  if (!own) return;
  // The override starts as a copy of the document's theme, so that elements which the part leaves
  // out have a value.
  m_theme = document.GetColors().theme;
  ReadThemeElements(*own, part.Related(kOwnTheme), *m_theme);
}

ColorContext ThemedHost::GetColors() const {
  const ColorContext colors = m_document.GetColors();
  return {m_theme ? *m_theme : colors.theme, m_map ? *m_map : colors.map, colors.placeholder};
}

}  // namespace qox::OOXML
