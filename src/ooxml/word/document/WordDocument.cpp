/*
 * Gathers what holds for a whole Word document before any of its content is built. The constructor
 * of WordDocument finds the roots of the parts through FindRoot and makes settings, theme, context
 * and styles from them, each from those before it. Nodes are kept as plain pointers into the
 * content of the parts, so they are good only as long as `file` keeps that content. A missing body
 * ends the reading with an error, while another part whose content raises one gives a warning and
 * counts as absent.
 */
#include "ooxml/word/document/WordDocument.h"

#include "io/schema/office/Tokens.h"
#include "ooxml/office/OfficeErrors.h"
#include "ooxml/word/format/TrackedChanges.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using XML::Node;

const Node& FindBody(opc::Part& main) {
  const Node& root = main.Content().Root();
  const Node* document = root.Child(w::el::document);
  if (!document) document = root.Child(w::el::wordDocument);  // its name in Word 2003
  if (!document) QOX_FAIL_BAD_DOCUMENT("Malformed word document!");
  const Node* body = document->Child(w::el::body);
  if (!body) QOX_FAIL_BAD_DOCUMENT("This document is malformed! Can MS Word open it?");
  return *body;
}

FlowTheme ReadTheme(const Node* root, const opc::Part* part) { return root ? FlowTheme(*root, part) : FlowTheme(); }

// The colors and theme fonts that the styles are read with. Without settings, the languages below
// fall back to fixed ones.
FormatContext MakeContext(const FlowTheme& theme, const Node* settings, bool has_font_features) {
  FormatContext context{WordColors(theme), {}, has_font_features};
  if (const Node* mapping = Descend(settings, w::el::clrSchemeMapping)) context.colors.ReadMapping(*mapping);

  const Node* languages = Descend(settings, w::el::themeFontLang);
  const auto get = [languages](auto attribute, StringRef otherwise) {
    const StringRef language = languages ? languages->Get(attribute).value_or(StringRef()) : StringRef();
    // An empty attribute counts like a missing one.
    return language.empty() ? otherwise : language;
  };
  const StringRef latin = get(w::Language::val, "en-US"), east_asian = get(w::Language::eastAsia, "zh-CN"),
                  complex = get(w::Language::bidi, "ar-SA");
  const auto choose = [&](const ThemeFonts& fonts) {
    const StringRef text = fonts.Choose(ThemeScript::latin, latin);
    // The order is fixed: the Latin font fills the first two places, then come the complex and the
    // East Asian one. Whoever reads context.fonts by index relies on it, as on major before minor
    // below.
    return std::array{text, text, fonts.Choose(ThemeScript::complex, complex),
                      fonts.Choose(ThemeScript::east_asian, east_asian)};
  };
  context.fonts = {choose(theme.major), choose(theme.minor)};
  return context;
}

// Adds to `into` in document order. A section's properties lie in the last paragraph of that
// section, except for the last section, whose properties stand directly in the body. Two
// paragraphs, the first with a sectPr, and a sectPr behind them thus give two entries, the
// paragraph's first.
void FindSections(const Node& parent, std::vector<const Node*>& into) {
  for (XML::Walk walk(parent); const Node* block = walk.Next();) {
    if (block->GetName() == w::el::sectPr) into.push_back(block);
    // Paragraphs inside a tracked change may end sections too. They are entered at this point, not
    // later, to keep the order.
    if (IsChange(block->GetName())) FindSections(*block, into);
    const Node* properties = block->GetName() == w::el::p ? block->Child(w::el::pPr) : nullptr;
    if (const Node* section = Descend(properties, w::el::sectPr)) into.push_back(section);
  }
}

std::vector<const Node*> FindSections(const Node& body) {
  std::vector<const Node*> sections;
  FindSections(body, sections);
  return sections;
}

}  // namespace

WordSettings::WordSettings(const Node* settings) {
  // All that isn't set here keeps the default from the header.
  if (!settings) {  // then those of a new document hold
    mode = 15;
    has_own_text_in_tables = has_font_features = shows_background = true;
    return;
  }
  // A missing or unreadable value leaves the default, here and for the hyphenation zone.
  if (const Node* tab = settings->Child(w::el::defaultTabStop))
    tab_width = tab->Get(w::TwipsMeasure::val).value_or(tab_width);
  divides_words = IsOn(settings, w::el::autoHyphenation);
  if (const Node* zone = settings->Child(w::el::hyphenationZone))
    hyphen_zone = zone->Get(w::TwipsMeasure::val).value_or(hyphen_zone);
  mirrors_margins = IsOn(settings, w::el::mirrorMargins);
  has_even_headers = IsOn(settings, w::el::evenAndOddHeaders);
  shows_background = IsOn(settings, w::el::displayBackgroundShape);
  gutter_at_top = IsOn(settings, w::el::gutterAtTop);
  const auto get_sign = [&](XML::Name name) {
    const Node* setting = settings->Child(name);
    return setting ? setting->Get(w::String::val).value_or(StringRef()) : StringRef();
  };
  // Only a single byte can be a separator: ";" is taken, while an empty or longer text leaves the
  // comma.
  if (const StringRef separator = get_sign(w::el::listSeparator); separator.size() == 1) list_separator = separator[0];
  has_decimal_comma = get_sign(w::el::decimalSymbol) == ",";
  // Styles are to be renewed from a template, but none is named.
  has_standard_style = IsOn(settings, w::el::linkStyles) && !settings->Child(w::el::attachedTemplate);
  const Node* signs = settings->Child(w::el::characterSpacingControl);
  // Without a value this reads as doNotCompress, so signs are squeezed only where the document
  // says so.
  squeezes_signs = signs && signs->Get(w::CharacterSpacing::val).value_or(tok::doNotCompress) != tok::doNotCompress;
  footnotes = settings->Child(w::el::footnotePr);
  endnotes = settings->Child(w::el::endnotePr);
  const Node* compatibility = settings->Child(w::el::compat);
  // The mode then stays 12, and the settings below keep their defaults.
  if (!compatibility) return;
  has_grid_in_tables = IsOn(compatibility, w::el::adjustLineHeightInTable);
  // The element forbids the stretching, so its absence means true.
  stretches_ended_lines = !IsOn(compatibility, w::el::doNotExpandShiftReturn);
  ends_on_next_page = IsOn(compatibility, w::el::splitPgBreakAndParaMark);
  sums_spacing = IsOn(compatibility, w::el::doNotUseHTMLParagraphAutoSpacing);
  lifts_text_beside_floats = IsOn(compatibility, w::el::doNotVertAlignCellWithSp);
  keeps_space_in_cells = IsOn(compatibility, w::el::allowSpaceOfSameStyleInTable);
  // Takes both settings; one alone changes nothing.
  fits_blanks = IsOn(compatibility, w::el::balanceSingleByteDoubleByteWidth) && IsOn(compatibility, w::el::useFELayout);
  underlines_blanks = IsOn(compatibility, w::el::ulTrailSpace);
  for (XML::Walk walk(*compatibility); const Node* setting = walk.Next();)
    if (setting->GetName() == w::el::compatSetting) ReadNamed(*setting);
}

// The last one counts.
void WordSettings::ReadNamed(const Node& setting) {
  const StringRef name = setting.Get(w::CompatSetting::name).value_or(StringRef());
  const StringRef text = setting.Get(w::CompatSetting::val).value_or(StringRef());
  const bool is_on = text == "1" || text == "true";
  if (name == "overrideTableStyleFontSizeAndJustification") has_own_text_in_tables = is_on;
  if (name == "enableOpenTypeFeatures") has_font_features = is_on;
  if (name != "compatibilityMode") return;
  double value = 0;
  // The range is checked before the cast, since a double that doesn't fit into the integer would
  // be undefined behaviour. Text that is no number, or one outside of 0 to below 100, leaves the
  // mode as it was.
  if (text.ParseDouble(&value) && value >= 0 && value < 100) mode = static_cast<int32_t>(value);
  // Mode 15 turns both on, whatever was read before it. A named setting that follows can still
  // turn its own one off.
  if (mode >= 15) has_own_text_in_tables = has_font_features = true;
}

// Members are made in the order in which the class declares them, not in the order of this list,
// so the declarations must not be moved: `file` comes before all that looks into it,
// m_settings_root before `settings`, and `context` before `styles`. The parameter `office_file` is
// empty-handed after the move, which is why the rest reads `file`.
WordDocument::WordDocument(OfficeFile office_file, const OfficeOptions& office_options, RunInfo& info)
    : file(std::move(office_file)),
      options(office_options),
      m_body(&FindBody(*file.main)),
      m_settings_root(Descend(FindRoot("/settings", info), w::el::settings)),
      settings(m_settings_root),
      theme(ReadTheme(FindRoot("/theme", info), file.main->Related("/theme"))),
      context(MakeContext(theme, m_settings_root, settings.has_font_features)),
      styles(Descend(FindRoot("/styles", info), w::el::styles), context, settings.has_standard_style),
      numbering(Descend(FindRoot("/numbering", info), w::el::numbering)),
      sections(FindSections(*m_body)) {}

// The constructor calls this while most members don't exist yet, so it may use nothing but `file`.
const Node* WordDocument::FindRoot(StringRef relationship_type, RunInfo& info) const {
  opc::Part* part = file.main->Related(relationship_type);
  if (!part) return nullptr;
  // Content() may raise an error for a damaged part. The warning names the part.
  try {
    return &part->Content().Root();
  } catch (const Common::Exception& error) {
    info.Warn(part->Name().ToStdString() + ": " + error.GetMessage());
    return nullptr;
  }
}

}  // namespace qox::OOXML
