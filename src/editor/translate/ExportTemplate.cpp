/*
 * Turns preferences into the texts that stand before and after each part of an exported document,
 * and brings built-in preferences for two versions of XLIFF. The constructor looks up one section
 * for each Markup value and takes the character map from the same preferences. The built-in ones
 * are put together as text and go through that constructor too, so they follow the same rules as a
 * file of the user's own.
 */
#include "editor/translate/ExportTemplate.h"

#include "editor/formats/Preferences.h"

namespace qox::PDF::Editor {
namespace {

// In the order of Markup, whose value is the index: HREF MARKUP is at 9, as Markup::link is. A new
// section needs its place in both.
constexpr const char* kSections[] = {
    "DOC MARKUP",       "STORY MARKUP",      "PARA MARKUP",           "BULLET LIST",        "LIST ITEM",
    "FONT MARKUP",      "BOLD MARKUP",       "ITALIC MARKUP",         "FONT SIZE MARKUP",   "HREF MARKUP",
    "COLOUR",           "COLOUR_ID",         "TEXT RISE MARKUP",      "TEXT SCALE MARKUP",  "CHARSTYLE_USE MARKUP",
    "UNDERLINE MARKUP", "DECORATION MARKUP", "CHARSTYLE_DEFS MARKUP", "GALLEY_DEFS MARKUP", "SEGMENTS MARKUP"};
// This catches a missing entry but not two that were swapped.
static_assert(std::size(kSections) == static_cast<size_t>(Markup::count));

constexpr char kHead[] = "MIROK PREFS\nOWNER:ULVEX\nVERSION:100\n";

// Spaces of all widths are blanks, but those of no width stay: Persian words need them.
constexpr char kCharacters[] = R"(
[CHAR MAP]
x0= ;
x1= ;
x2= ;
x3= ;
x4= ;
x5= ;
x6= ;
x7= ;
x8= ;
x9=&#x0009\;;
xa= ;
xb= ;
xc= ;
xd= ;
xe= ;
xf= ;
x10= ;
x11= ;
x12= ;
x13= ;
x14= ;
x15= ;
x16= ;
x17= ;
x18= ;
x19= ;
x1a= ;
x1b= ;
x1c= ;
x1d= ;
x1e= ;
x1f= ;
x2000= ;
x2001= ;
x2002= ;
x2003= ;
x2004= ;
x2005= ;
x2006= ;
x2007= ;
x2008= ;
x2009= ;
x200a= ;
x202f= ;
xfffe= ;
xffff= ;
x22=&quot\;;
x26=&amp\;;
x3c=&lt\;;
x3e=&gt\;;
[-- END --]
)";

// Each paragraph is a unit of its own, and stories have no markup here. The id in the g element is
// built from the same macros as that of its cstyle, which stands in an XML comment before the
// unit; change both together, or the text loses its link to the style.
constexpr char kXliff1[] = R"(
[DOC MARKUP]
Start =<?xml version="1.0" encoding="utf-8"?>
<xliff xmlns="urn:oasis:names:tc:xliff:document:1.2" version="1.2">
<file original="[DOCNAME]" source-language="[SOURCELANG]" datatype="x-pdf" product-name="UlvexXLIFF">
<header>
<tool tool-id="UlvexXLIFF" tool-name="UlvexXLIFF" tool-company="Brisel"/>
</header>
<body>;
End =
</body>
</file>
</xliff>
;
[-- END --]
[CHARSTYLE_USE MARKUP]
Start=<g id='[FID]-[STYLENUM]' ctype='x-cstyle'>;
End=</g>;
[-- END --]
[CHARSTYLE_DEFS MARKUP]
Start=
    <cstyle id="[FID]-[STYLENUM]" name="[STYLENUM]" size="[FONTSIZE]" rise="[TEXTRISE]" scale="[TEXTSCALE]"
     colour="[COLOUR]" [IS_RAW_CHAR] fname="[FONTNAME]" fweight="[WEIGHT]" fstyle="[FONTSTYLE]"
     underline="[UNDERLINE]" strike="[STRIKETHROUGH]"/>
    ;
[-- END --]
[PARA MARKUP]
Start =
<!-- [CHARSTYLE_DEFS] -->
<trans-unit id='p[PAGE]-[FID]' approved="yes" translate="yes" xml:space="default" datatype="plaintext">
<source>;
End =</source>
<target/>
</trans-unit>
;
[-- END --]
)";

// Here a story is the unit and its paragraphs are segments in it. The version comes from a macro,
// and a style definition also carries the link. As above, the ids of pc and fmt must stay alike.
constexpr char kXliff2[] = R"(
[DOC MARKUP]
Start =<?xml version="1.0" encoding="utf-8"?>
<xliff xmlns="urn:oasis:names:tc:xliff:document:[XLIFFVERSION]" version="[XLIFFVERSION]" srcLang="[SOURCELANG]">
<file id="f-1" original="[DOCNAME]">;
End =
</file>
</xliff>
;
[-- END --]
[STORY MARKUP]
Start =
<unit id="[GALLEY_OID]">;
End =</unit>;
[-- END --]
[CHARSTYLE_USE MARKUP]
Start=<pc id='[FID]-[STYLENUM]' type='fmt'>;
End=</pc>;
[-- END --]
[CHARSTYLE_DEFS MARKUP]
Start=
    <fmt id="[FID]-[STYLENUM]" name="[STYLENUM]" size="[FONTSIZE]" rise="[TEXTRISE]" scale="[TEXTSCALE]"
     colour="[COLOUR]" [IS_RAW_CHAR] fname="[FONTNAME]" fweight="[WEIGHT]" fstyle="[FONTSTYLE]"
     underline="[UNDERLINE]" strike="[STRIKETHROUGH]" link="[HREF]"/>
    ;
[-- END --]
[PARA MARKUP]
Start =
<!-- [CHARSTYLE_DEFS] -->
<segment id='p[PAGE]-[FID]' state="initial">
<source>;
End =</source>
<target/>
</segment>
;
[-- END --]
)";

}  // namespace

ExportTemplate::ExportTemplate(const Preferences& preferences)
    : m_has_font_table(preferences.Find("FONTLUT", "Start")), m_characters(preferences) {
  for (size_t i = 0; i < m_texts.size(); ++i) {
    const std::string* const begin = preferences.Find(kSections[i], "Start");
    if (!begin) continue;  // without it, the others don't count
    const std::string* const end = preferences.Find(kSections[i], "End");
    // A section with no End still counts and ends with nothing. The texts are copied, since
    // ForXliff passes preferences that last only for the call.
    m_texts[i] = {*begin, end ? *end : "", true};
  }
}

ExportTemplate ExportTemplate::ForXliff(bool is_version2) {
  // Each part after the head begins with a line break, so its first section name starts on a line
  // of its own.
  return ExportTemplate(Preferences(std::string(kHead) + kCharacters + (is_version2 ? kXliff2 : kXliff1)));
}

}  // namespace qox::PDF::Editor
