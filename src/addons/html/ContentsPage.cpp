/*
 * Makes the arguments that put a table of contents among the pages given to the older program.
 * Unless the settings name a style sheet, one is assembled from them as XSL text and written to
 * the work folder, which must last until the program has run. The sheet turns the program's
 * outline into nested lists, with one entry for a heading and its page number.
 */
#include "addons/html/ContentsPage.h"

#include "addons/html/WebPage.h"
#include "addons/run/WorkFolder.h"
#include "base/text/UString.h"
#include "base/text/XmlEscape.h"

namespace qox::PDF {

namespace {

// Fills the settings into a fixed sheet. The shrink works on nested lists relative to the list
// around them: 0.8 gives 80%, so levels go from 20px to 16px to 12.8px. The indent is inserted as
// it is written and therefore needs its unit, as in "1em".
std::string MakeStyleSheet(const ContentsPage& page) {
  // The caption lands inside markup, in the title and in the heading. Unescaped, an "&" or "<" in
  // it would make the sheet invalid XML.
  const std::string caption = XMLEscapeCodePointsToAscii(UString(StringRef(page.caption)).View());
  return R"(<?xml version="1.0" encoding="UTF-8"?>
<xsl:stylesheet version="1.0"
                xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
                xmlns:outline="urn:lumosa:outline"
                xmlns="http://www.w3.org/1999/xhtml">
  <xsl:output doctype-public="-//W3C//DTD XHTML 1.0 Strict//EN"
              doctype-system="http://www.w3.org/TR/xhtml1/DTD/xhtml1-transitional.dtd"
              indent="yes" />
  <xsl:template match="outline:outline">
    <html>
      <head>
        <title>)" +
         caption + R"(</title>
        <style>
          h1 {
            text-align: center;
            font-size: 20px;
            font-family: arial;
          }
)" + (page.has_lines ? "          div {border-bottom: 1px dashed rgb(200,200,200);}\n" : "") +
         R"(          span {float: right;}
          li {list-style: none;}
          ul {
            font-size: 20px;
            font-family: arial;
          }
          ul ul {font-size: )" +
         FormatSwitchNumber(page.shrink * 100) + R"(%; }
          ul {padding-left: 0em;}
          ul ul {padding-left: )" +
         page.indent + R"(;}
          a {text-decoration:none; color: black;}
        </style>
      </head>
      <body>
        <h1>)" +
         caption + R"(</h1>
        <ul><xsl:apply-templates select="outline:item/outline:item"/></ul>
      </body>
    </html>
  </xsl:template>
  <xsl:template match="outline:item">
    <li>
      <xsl:if test="@title!=''">
        <div>
          <a>
)" +
         (page.has_links ? R"(            <xsl:if test="@link">
              <xsl:attribute name="href"><xsl:value-of select="@link"/></xsl:attribute>
            </xsl:if>
)"
                         : "") +
         R"(            <xsl:if test="@backLink">
              <xsl:attribute name="name"><xsl:value-of select="@backLink"/></xsl:attribute>
            </xsl:if>
            <xsl:value-of select="@title" /> 
          </a>
          <span> <xsl:value-of select="@page" /> </span>
        </div>
      </xsl:if>
      <ul>
        <xsl:apply-templates select="outline:item"/>
      </ul>
    </li>
  </xsl:template>
</xsl:stylesheet>
)";
}

}  // namespace

std::vector<std::string> ContentsPage::ListArguments(WorkFolder& folder) const {
  // With a style sheet of the caller nothing is written, and the caption, lines, links, shrink and
  // indent have no effect.
  return {"toc", "--xsl-style-sheet", style_sheet.empty() ? folder.Write(".xsl", MakeStyleSheet(*this)) : style_sheet};
}

}  // namespace qox::PDF
