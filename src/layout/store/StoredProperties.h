// What documents are written with: a table for each type, which reading, writing and comparing go by. A member that has
// no line here is lost. Styles have their own table, see Style.h; what is no plain member stands with the writer and
// the reader.
#pragma once

#include "layout/document/FlowDocument.h"
#include "layout/elements/ElementTypes.h"
#include "layout/store/ChartProperties.h"
#include "layout/store/GrowingShapes.h"

namespace qox::Layout {

// Of two members under one key, only one would come back.
template <class T>
consteval bool HasEachKeyOnce() {
  // Runs through the table of T at compile time and compares keys only. It can't see a key bound
  // to the wrong member, or one member listed under two keys. Defining a table doesn't check it,
  // the function has to be called for that type. An empty table passes, as a fold with && over
  // nothing is true.
  return std::apply(
      [](const auto&... one) {
        // Counts the entries that have the name of the given key, the entry it came from included,
        // so 1 means unique and not 0. In the table of Border, "Color" gives 0 + 0 + 1 + 0 = 1; if
        // "Style" were also called "Color", it would give 2. With an empty table nothing calls the
        // lambda, hence the maybe_unused.
        [[maybe_unused]] const auto count = [&](const PropertyKey& key) {
          return (int{key.HasSameName(one.key)} + ... + 0);
        };
        // Unfolds the same entries once more around the count, so each key is held against the
        // whole table: 4 keys make 16 comparisons, the 19 of FlowDocument make 361. The && ends at
        // the first key that is there twice.
        return ((count(one.key) == 1) && ...);
      },
      kProperties<T>);
}

// A full specialization doesn't take over inline from its template, so each table has to say it
// for itself, or the header couldn't be included by several sources. The key is what stands in
// stored documents: a member can be renamed freely, but under a renamed key the values already
// written are no longer found. Here "Offset" is distance and "Style" is kind.
template <>
inline constexpr std::tuple kProperties<Border>{
    Property{"Thickness", &Border::thickness},
    Property{"Offset", &Border::distance},
    Property{"Color", &Border::color},
    Property{"Style", &Border::kind},
};
// "FillString" is leader and "FirstTab" is tab. Two entries on one line are still two entries; the
// layout of the lines means nothing.
template <>
inline constexpr std::tuple kProperties<TabStop>{
    Property{"Position", &TabStop::position}, Property{"Alignment", &TabStop::alignment},
    Property{"Percent", &TabStop::percent},   Property{"FirstTab", &TabStop::tab},
    Property{"FillString", &TabStop::leader},
};

// Pictures and shapes
template <>
inline constexpr std::tuple kProperties<Area>{
    Property{"Left", &Area::x},
    Property{"Up", &Area::y},
    Property{"Width", &Area::width},
    Property{"Height", &Area::height},
};
// "Position" holds the member area, not a point of its own. "Columns" and "Row" are tiles_across
// and tiles_down, and have nothing to do with the columns of a Section or the rows of a Table.
template <>
inline constexpr std::tuple kProperties<Picture>{
    Property{"Image", &Picture::source},
    Property{"Position", &Picture::area},
    Property{"Crop", &Picture::crop},
    Property{"Rotation", &Picture::rotation},
    Property{"FlipHorizontal", &Picture::flips_across},
    Property{"FlipVertical", &Picture::flips_down},
    Property{"Opacity", &Picture::opacity},
    Property{"Blend", &Picture::blend},
    Property{"Columns", &Picture::tiles_across},
    Property{"Row", &Picture::tiles_down},
};
// A nested type needs a table of its own, as the entries of a table point to members of one type.
// "Position" is place here, but start in Gradient.
template <>
inline constexpr std::tuple kProperties<Gradient::Stop>{
    Property{"Position", &Gradient::Stop::place},
    Property{"Color", &Gradient::Stop::color},
};
// The members have other names than their keys: "Style" is type, "Position" is start, "Offset" is
// direction. The stops are under "GradientColor", while the color of a single stop is under
// "Color" in the table above.
template <>
inline constexpr std::tuple kProperties<Gradient>{
    Property{"Style", &Gradient::type},
    Property{"Position", &Gradient::start},
    Property{"Offset", &Gradient::direction},
    Property{"GradientColor", &Gradient::stops},
};
// Color, gradient and picture of the background have a key each, so that one doesn't replace the
// other in a stored shape. "StrokeWidth" is the member width; plain "Width" is used by other
// types, such as Area.
template <>
inline constexpr std::tuple kProperties<Shape>{
    Property{"Background", &Shape::fill},
    Property{"StrokeColor", &Shape::stroke},
    Property{"BackgroundGradient", &Shape::fill_gradient},
    Property{"StrokeGradient", &Shape::stroke_gradient},
    Property{"BackgroundImage", &Shape::picture},
    Property{"IsEvenOdd", &Shape::even_odd},
    Property{"StrokeWidth", &Shape::width},
    Property{"Cap", &Shape::cap},
    Property{"Join", &Shape::join},
    Property{"MiterLimit", &Shape::miter_limit},
    Property{"Dashes", &Shape::dashes},
    Property{"Blend", &Shape::blend},
};
// "Style" is the member look, and "Format" is format. Interchanging two members in such a table
// still compiles, and HasEachKeyOnce wouldn't notice it either.
template <>
inline constexpr std::tuple kProperties<Lettering>{
    Property{"Text", &Lettering::text},
    Property{"Format", &Lettering::format},
    Property{"Style", &Lettering::look},
};

// Lists
template <>
inline constexpr std::tuple kProperties<ListLevel::Piece>{
    Property{"IndentationLevel", &ListLevel::Piece::level},
    Property{"Text", &ListLevel::Piece::text},
};
// "Indent" is column and "Space" is gap. In ListLevel, the member marker_room stands under
// "LegacySpacing".
template <>
inline constexpr std::tuple kProperties<ListLevel::MarkerRoom>{
    Property{"Indent", &ListLevel::MarkerRoom::column},
    Property{"Space", &ListLevel::MarkerRoom::gap},
};
// Take care with the two formats: "Format" is the member marker, and the member format is under
// "NumberFormat". Also "Alignment" is marker_place, and "RestartLevel" is restarts_behind, which
// is not the "RestartNumberingOverride" of a ListItem.
template <>
inline constexpr std::tuple kProperties<ListLevel>{
    Property{"Format", &ListLevel::marker},
    Property{"Image", &ListLevel::picture},
    Property{"Separator", &ListLevel::separator},
    Property{"LegacySpacing", &ListLevel::marker_room},
    Property{"Alignment", &ListLevel::marker_place},
    Property{"Ordered", &ListLevel::is_numbered},
    Property{"NumberFormat", &ListLevel::format},
    Property{"NumberingStart", &ListLevel::start},
    Property{"RestartLevel", &ListLevel::restarts_behind},
    Property{"LegalNumFormat", &ListLevel::shows_decimals},
    Property{"Style", &ListLevel::style},
};
// "ListId" is the member list, by which an item refers to its list. The same key in the table of
// FlowDocument is list_count, so what a key means can be told only together with the type. "Color"
// is change_color and belongs with "Change".
template <>
inline constexpr std::tuple kProperties<ListItem>{
    Property{"ListId", &ListItem::list},
    Property{"IndentationLevel", &ListItem::level},
    Property{"Hidden", &ListItem::hidden},
    Property{"RestartNumberingOverride", &ListItem::restarts},
    Property{"IsContinuation", &ListItem::is_continuation},
    Property{"Style", &ListItem::style},
    Property{"Change", &ListItem::change},
    Property{"Color", &ListItem::change_color},
    Property{"Former", &ListItem::former},
};

// Sections
template <>
inline constexpr std::tuple kProperties<PageFormat>{
    Property{"PageWidth", &PageFormat::width},
    Property{"PageHeight", &PageFormat::height},
    Property{"Margin", &PageFormat::margins},
    Property{"HeaderMargin", &PageFormat::header_distance},
    Property{"FooterMargin", &PageFormat::footer_distance},
    Property{"HeaderMovesBody", &PageFormat::header_moves_body},
    Property{"FooterMovesBody", &PageFormat::footer_moves_body},
    Property{"ScaleX", &PageFormat::scale_across},
    Property{"ScaleY", &PageFormat::scale_down},
};
// "OddPage" is the member other. The key names the odd pages only, the member name leaves open
// what else falls to it; look at the layout before relying on the key.
template <>
inline constexpr std::tuple kProperties<RepeatedContent>{
    Property{"FirstPage", &RepeatedContent::first},
    Property{"EvenPage", &RepeatedContent::even},
    Property{"OddPage", &RepeatedContent::other},
};
// The member gap is under "Space" here, but under "ColumnSpacing" in Columns.
template <>
inline constexpr std::tuple kProperties<Columns::Column>{
    Property{"Width", &Columns::Column::width},
    Property{"Space", &Columns::Column::gap},
};
// "NumColumns" and "ColumnSpacing" stand beside "ColumnWidths", which is the member own. All of
// them are written separately, so a change to one doesn't bring the others into line.
template <>
inline constexpr std::tuple kProperties<Columns>{
    Property{"NumColumns", &Columns::count},   Property{"ColumnSpacing", &Columns::gap},
    Property{"HasLines", &Columns::has_lines}, Property{"RightToLeft", &Columns::right_to_left},
    Property{"ColumnWidths", &Columns::own},
};
// "Borders" is sides here, whereas in Section the same key holds the member border.
template <>
inline constexpr std::tuple kProperties<PageBorder>{
    Property{"Borders", &PageBorder::sides},
    Property{"IsAtEdge", &PageBorder::is_at_edge},
    Property{"Pages", &PageBorder::pages},
};
// "NotePosition" is follow_text, and "NumberingStart" is first. The two members on beginning anew
// have separate keys, so both are kept as they are, whatever their combination.
template <>
inline constexpr std::tuple kProperties<NoteNumbering>{
    Property{"NumberFormat", &NoteNumbering::format},
    Property{"NumberingStart", &NoteNumbering::first},
    Property{"BeginsAnew", &NoteNumbering::begins_anew},
    Property{"BeginsOnEachPage", &NoteNumbering::begins_on_each_page},
    Property{"NotePosition", &NoteNumbering::follow_text},
};
// "Number" is step, not a number to begin with: that one is first, under "NumberingStart". "Space"
// is distance, which is called "Offset" in Border and "Margin" in FloatingBox.
template <>
inline constexpr std::tuple kProperties<LineNumbers>{
    Property{"NumberingStart", &LineNumbers::first}, Property{"Number", &LineNumbers::step},
    Property{"Space", &LineNumbers::distance},       Property{"LineNumberingMode", &LineNumbers::restart},
    Property{"Format", &LineNumbers::format},
};
// "PageBreakType" is start and "VerticalJustification" is down. "FirstPage" is first_page here,
// while in RepeatedContent the same key is the member first. Neither is "FirstPageNumber", which
// is first_number.
template <>
inline constexpr std::tuple kProperties<Section>{
    Property{"SectionDescription", &Section::page},
    Property{"Columns", &Section::columns},
    Property{"VerticalJustification", &Section::down},
    Property{"PageBreakType", &Section::start},
    Property{"FirstPage", &Section::first_page},
    Property{"Header", &Section::header},
    Property{"Footer", &Section::footer},
    Property{"Borders", &Section::border},
    Property{"FootnoteProperties", &Section::notes},
    Property{"LineNumbering", &Section::line_numbers},
    Property{"FirstPageNumber", &Section::first_number},
    Property{"NumberFormat", &Section::number_format},
    Property{"ChapterStyle", &Section::chapter},
};

// Paragraphs and what stands in them
template <>
inline constexpr std::tuple kProperties<NamedPart>{
    Property{"Id", &NamedPart::id},
    Property{"Alias", &NamedPart::name},
};
// "ListInfo" is item and "StructProps" is part. There is no entry for the contents of the
// paragraph.
template <>
inline constexpr std::tuple kProperties<Paragraph>{
    Property{"Style", &Paragraph::style},
    Property{"ListInfo", &Paragraph::item},
    Property{"StructProps", &Paragraph::part},
};
template <>
inline constexpr std::tuple kProperties<TextRun>{
    Property{"Text", &TextRun::text},
    Property{"Style", &TextRun::style},
};
// "Text" is the member mark, not the text of the note.
template <>
inline constexpr std::tuple kProperties<Note>{
    Property{"Style", &Note::style},
    Property{"Text", &Note::mark},
};
// The member text is under "Alias", as in Canvas, Figure and Formula, since "Text" is used for
// written content in several tables. Canvas shares five of the six keys and has "Size" in place of
// "Image"; what is added for both has to be added in both tables.
template <>
inline constexpr std::tuple kProperties<Image>{
    Property{"Image", &Image::picture},
    Property{"VerticalPositionAdjustment", &Image::raise},
    Property{"HRef", &Image::link},
    Property{"Alias", &Image::text},
    Property{"IsDecorative", &Image::is_decorative},
    Property{"UnderlineStyle", &Image::underlined},
};
// "Name" is what Field and math::PageText also use for their member anchor. "Text" is title.
template <>
inline constexpr std::tuple kProperties<Anchor>{
    Property{"Name", &Anchor::name},
    Property{"Text", &Anchor::title},
};
template <>
inline constexpr std::tuple kProperties<RunningText>{
    Property{"Name", &RunningText::name},
    Property{"Text", &RunningText::text},
    Property{"ShowsNumber", &RunningText::shows_number},
};
// What is computed from other fields shows what was known when the document was written.
template <>
inline constexpr std::tuple kProperties<Field>{
    Property{"SignalType", &Field::shows},    Property{"Style", &Field::style},
    Property{"NumberFormat", &Field::format}, Property{"Name", &Field::anchor},
    Property{"Text", &Field::otherwise},      Property{"TakesLast", &Field::takes_last},
};
// One entry is enough: a single Property in the braces gives a tuple with one element, and
// HasEachKeyOnce works on it as on the others.
template <>
inline constexpr std::tuple kProperties<Rule>{
    Property{"Width", &Rule::length},
};
template <>
inline constexpr std::tuple kProperties<LineBreak>{
    Property{"Left", &LineBreak::clears_left},
    Property{"Right", &LineBreak::clears_right},
};

// Boxes and drawings
template <>
inline constexpr std::tuple kProperties<TextLink>{
    Property{"Id", &TextLink::text},
    Property{"Number", &TextLink::part},
};
// Members called across and down are found under "HorizontalJustification" and
// "VerticalJustification", here as in TableCell. before and after are "SpaceBefore" and
// "SpaceAfter", as in Table.
template <>
inline constexpr std::tuple kProperties<Box>{
    Property{"Indent", &Box::indent},
    Property{"Width", &Box::width},
    Property{"FitsLines", &Box::fits_lines},
    Property{"Height", &Box::height},
    Property{"Excess", &Box::excess},
    Property{"TextLink", &Box::link},
    Property{"Borders", &Box::border},
    Property{"Background", &Box::background},
    Property{"InnerPadding", &Box::padding},
    Property{"SpaceBefore", &Box::before},
    Property{"SpaceAfter", &Box::after},
    Property{"HorizontalJustification", &Box::across},
    Property{"VerticalJustification", &Box::down},
    Property{"KeepLinesTogether", &Box::keeps_together},
    Property{"IsVertical", &Box::is_vertical},
};
// The keys name no direction. In FloatingBox that is done by "HorizontalPlacement" and
// "VerticalPlacement". "Position" is from, and the amount is under "Offset".
template <>
inline constexpr std::tuple kProperties<FloatPlace>{
    Property{"Position", &FloatPlace::from},        Property{"Alignment", &FloatPlace::alignment},
    Property{"Offset", &FloatPlace::offset},        Property{"IsMirrored", &FloatPlace::is_mirrored},
    Property{"BeyondEnd", &FloatPlace::beyond_end},
};
// "Level" is one of two entries in this header with a third argument to Property, the other being
// "Replies" of Comment. It is lost easily when a line is replaced by a copy of its neighbor.
template <>
inline constexpr std::tuple kProperties<FloatingBox>{
    Property{"Width", &FloatingBox::width},
    Property{"HorizontalPlacement", &FloatingBox::across},
    Property{"VerticalPlacement", &FloatingBox::down},
    Property{"Wrap", &FloatingBox::wrap},
    Property{"Margin", &FloatingBox::distance},
    Property{"Outline", &FloatingBox::outline},
    Property{"HasOneSide", &FloatingBox::has_one_side},
    Property{"IsBehindText", &FloatingBox::is_behind_text},
    Property{"Level", &FloatingBox::level, true},
    Property{"IsText", &FloatingBox::is_text},
    Property{"StaysInCell", &FloatingBox::stays_in_cell},
    Property{"MayOverlap", &FloatingBox::may_overlap},
};
template <>
inline constexpr std::tuple kProperties<Canvas>{
    Property{"Size", &Canvas::size},  Property{"VerticalPositionAdjustment", &Canvas::raise},
    Property{"Alias", &Canvas::text}, Property{"IsDecorative", &Canvas::is_decorative},
    Property{"HRef", &Canvas::link},  Property{"UnderlineStyle", &Canvas::underlined},
};
// "Text" is the member letters, and the member text is under "Alias". Going by equal names would
// interchange the two.
template <>
inline constexpr std::tuple kProperties<Figure>{
    Property{"Transformation", &Figure::matrix},
    Property{"Size", &Figure::size},
    Property{"Shapes", &Figure::shapes},
    Property{"Text", &Figure::letters},
    Property{"Alias", &Figure::text},
    Property{"IsPicture", &Figure::is_picture},
    Property{"HRef", &Figure::link},
};

// "Style" holds the member shape here. The two keys of scalability are across and down.
template <>
inline constexpr std::tuple kProperties<GrowingShapes::Part>{
    Property{"Style", &GrowingShapes::Part::shape},
    Property{"HorizontalScalability", &GrowingShapes::Part::across},
    Property{"VerticalScalability", &GrowingShapes::Part::down},
};
template <>
inline constexpr std::tuple kProperties<GrowingShapes>{
    Property{"Size", &GrowingShapes::size},
    Property{"Children", &GrowingShapes::parts},
};

// Tables
template <>
inline constexpr std::tuple kProperties<ColumnWidth>{
    Property{"Type", &ColumnWidth::kind},
    Property{"Width", &ColumnWidth::value},
};
// "DiagonalDown" is falling and "DiagonalUp" is rising; interchanged, the lines would come back
// mirrored. "PreferredWidth" is width, as in Table.
template <>
inline constexpr std::tuple kProperties<TableCell>{
    Property{"Borders", &TableCell::border},
    Property{"DiagonalDown", &TableCell::falling},
    Property{"DiagonalUp", &TableCell::rising},
    Property{"Background", &TableCell::background},
    Property{"InnerPadding", &TableCell::padding},
    Property{"HorizontalJustification", &TableCell::across},
    Property{"VerticalJustification", &TableCell::down},
    Property{"PreferredWidth", &TableCell::width},
    Property{"NoWrap", &TableCell::keeps_lines},
};
// "KeepLinesTogether" concerns the row itself, "KeepWithNext" its neighbor, and each is kept for
// itself. "PageBreakBefore" is begins_page.
template <>
inline constexpr std::tuple kProperties<TableRow>{
    Property{"Height", &TableRow::height},
    Property{"IsExact", &TableRow::is_exact},
    Property{"IsHeader", &TableRow::is_header},
    Property{"HorizontalJustification", &TableRow::across},
    Property{"Shift", &TableRow::shift},
    Property{"KeepLinesTogether", &TableRow::keeps_together},
    Property{"KeepWithNext", &TableRow::keeps_with_next},
    Property{"PageBreakBefore", &TableRow::begins_page},
};
// Three keys are about widths: "PreferredWidth" is the member width, "Width" is
// default_column_width, and "ColumnWidths" is widths. "Height" likewise is default_row_height, not
// the height of the table.
template <>
inline constexpr std::tuple kProperties<Table>{
    Property{"ColumnWidths", &Table::widths},
    Property{"PreferredWidth", &Table::width},
    Property{"BeyondRoom", &Table::beyond_room},
    Property{"Width", &Table::default_column_width},
    Property{"Height", &Table::default_row_height},
    Property{"FitsContent", &Table::fits_content},
    Property{"Indent", &Table::indent},
    Property{"RightToLeft", &Table::right_to_left},
    Property{"HorizontalJustification", &Table::across},
    Property{"Background", &Table::background},
    Property{"Borders", &Table::border},
    Property{"InsideHorizontalBorder", &Table::between_rows},
    Property{"InsideVerticalBorder", &Table::between_columns},
    Property{"SpaceBefore", &Table::before},
    Property{"SpaceAfter", &Table::after},
    Property{"CellSpacing", &Table::cell_spacing},
};

// Formulas
template <>
inline constexpr std::tuple kProperties<Formula>{
    Property{"Children", &Formula::parts},
    Property{"HRef", &Formula::link},
    Property{"Alias", &Formula::text},
    Property{"Id", &Formula::whole},
    Property{"HasPageText", &Formula::has_page_text},
};
template <>
inline constexpr std::tuple kProperties<math::Text>{
    Property{"Text", &math::Text::text},
    Property{"IsLarge", &math::Text::is_large},
    Property{"IsOperator", &math::Text::is_operator},
};
template <>
inline constexpr std::tuple kProperties<math::Space>{
    Property{"Width", &math::Space::ems},
    Property{"HasLine", &math::Space::has_line},
};
// Has no "Children", unlike the types below that enclose something: its two parts are under "Up"
// and "Down".
template <>
inline constexpr std::tuple kProperties<math::Fraction>{
    Property{"Up", &math::Fraction::above},
    Property{"Down", &math::Fraction::below},
    Property{"HasLine", &math::Fraction::has_line},
    Property{"IsSkewed", &math::Fraction::is_skewed},
};
// "Children" stands for the main content, whatever the member is called: radicand here, base,
// content, cells or layers further down. "Up" is degree.
template <>
inline constexpr std::tuple kProperties<math::Root>{
    Property{"Children", &math::Root::radicand},
    Property{"Up", &math::Root::degree},
};
template <>
inline constexpr std::tuple kProperties<math::Brackets>{
    Property{"Children", &math::Brackets::parts},
    Property{"Left", &math::Brackets::opening},
    Property{"Right", &math::Brackets::closing},
    Property{"Separator", &math::Brackets::separator},
};
// "Left" is are_in_front here, opening in Brackets, x in Area and clears_left in LineBreak. A
// stored value can't be read by its keys without knowing its type.
template <>
inline constexpr std::tuple kProperties<math::Scripts>{
    Property{"Children", &math::Scripts::base},
    Property{"Down", &math::Scripts::below},
    Property{"Up", &math::Scripts::above},
    Property{"Left", &math::Scripts::are_in_front},
};
// All three keys occur in Scripts too, and no table has an entry for the type itself, so the keys
// alone don't tell the two apart.
template <>
inline constexpr std::tuple kProperties<math::Limits>{
    Property{"Children", &math::Limits::base},
    Property{"Down", &math::Limits::below},
    Property{"Up", &math::Limits::above},
};
template <>
inline constexpr std::tuple kProperties<math::Accent>{
    Property{"Children", &math::Accent::base},
    Property{"Text", &math::Accent::sign},
};
// "Up" is is_above, so it tells where the sign stands. In Fraction, Scripts and Limits the same
// key holds the member above.
template <>
inline constexpr std::tuple kProperties<math::Cover>{
    Property{"Children", &math::Cover::base},
    Property{"Text", &math::Cover::sign},
    Property{"Up", &math::Cover::is_above},
};
template <>
inline constexpr std::tuple kProperties<math::Frame>{
    Property{"Children", &math::Frame::content},   Property{"Borders", &math::Frame::lines},
    Property{"HasRoom", &math::Frame::has_room},   Property{"DiagonalUp", &math::Frame::rises},
    Property{"DiagonalDown", &math::Frame::falls},
};
// "Height" is row_ems and "ColumnSpacing" is column_ems. The keys don't show the unit, so these
// values shouldn't be taken for those under the same keys in TableRow or Columns.
template <>
inline constexpr std::tuple kProperties<math::Grid>{
    Property{"Children", &math::Grid::cells},
    Property{"Columns", &math::Grid::columns},
    Property{"VerticalJustification", &math::Grid::down},
    Property{"Height", &math::Grid::row_ems},
    Property{"ColumnSpacing", &math::Grid::column_ems},
};
template <>
inline constexpr std::tuple kProperties<math::Pile>{
    Property{"Children", &math::Pile::layers},
    Property{"Alignment", &math::Pile::across},
};
// "SpaceBefore" and "SpaceAfter" are more_above and more_below, thus vertical.
// "VerticalPositionAdjustment" is raise, as in Image and Canvas.
template <>
inline constexpr std::tuple kProperties<math::Raised>{
    Property{"Children", &math::Raised::content},
    Property{"VerticalPositionAdjustment", &math::Raised::raise},
    Property{"SpaceBefore", &math::Raised::more_above},
    Property{"SpaceAfter", &math::Raised::more_below},
};
// These four keys and members are also in Field, which has "Style" and "TakesLast" besides. The
// tables aren't linked: a new member common to both needs a line in each.
template <>
inline constexpr std::tuple kProperties<math::PageText>{
    Property{"SignalType", &math::PageText::shows},
    Property{"NumberFormat", &math::PageText::format},
    Property{"Name", &math::PageText::anchor},
    Property{"Text", &math::PageText::otherwise},
};
// Width, ascent and descent have an entry each and are independent of "IsSeen", so a part that is
// unseen can still keep some of its measures.
template <>
inline constexpr std::tuple kProperties<math::Phantom>{
    Property{"Children", &math::Phantom::content},       Property{"IsSeen", &math::Phantom::is_seen},
    Property{"HasWidth", &math::Phantom::has_width},     Property{"HasAscent", &math::Phantom::has_ascent},
    Property{"HasDescent", &math::Phantom::has_descent},
};

// The document itself
template <>
inline constexpr std::tuple kProperties<DocumentInfo>{
    Property{"Name", &DocumentInfo::title},      Property{"Author", &DocumentInfo::author},
    Property{"Subject", &DocumentInfo::subject}, Property{"Keywords", &DocumentInfo::keywords},
    Property{"Locale", &DocumentInfo::language},
};
// Has the same "Author" and "Date" as Comment. This does no harm, as a key has to be unique only
// within its own table.
template <>
inline constexpr std::tuple kProperties<Comment::Reaction>{
    Property{"Author", &Comment::Reaction::author},
    Property{"Date", &Comment::Reaction::date},
};
// "Text" and "RichText" are two members and both are stored, so code that changes one has to see
// to the other. "Replies" is answers, and has a third argument that has to stay when the line is
// edited.
template <>
inline constexpr std::tuple kProperties<Comment>{
    Property{"Author", &Comment::author},
    Property{"Date", &Comment::date},
    Property{"Text", &Comment::text},
    Property{"RichText", &Comment::rich_text},
    Property{"Resolved", &Comment::is_resolved},
    Property{"Replies", &Comment::answers, true},
    Property{"Reactions", &Comment::reactions},
};
// "ListId" is list_count here, not the list of a single item as in ListItem. "Comment" is
// comments, though the key is singular. A new setting of the document needs its line here, under a
// key that none of the other entries has.
template <>
inline constexpr std::tuple kProperties<FlowDocument>{
    Property{"About", &FlowDocument::about},
    Property{"MadeFor", &FlowDocument::made_for},
    Property{"MirrorsMargins", &FlowDocument::mirrors_margins},
    Property{"StretchesEndedLines", &FlowDocument::stretches_ended_lines},
    Property{"UnderlinesBlanks", &FlowDocument::underlines_blanks},
    Property{"BreaksBehindDashes", &FlowDocument::breaks_behind_dashes},
    Property{"NotesSpanColumns", &FlowDocument::notes_span_columns},
    Property{"Background", &FlowDocument::background},
    Property{"Fonts", &FlowDocument::fonts},
    Property{"Style", &FlowDocument::style},
    Property{"NoteSeparator", &FlowDocument::note_separator},
    Property{"LaterNoteSeparator", &FlowDocument::later_note_separator},
    Property{"NoteNotice", &FlowDocument::note_notice},
    Property{"Headings", &FlowDocument::headings},
    Property{"Comment", &FlowDocument::comments},
    Property{"RenumberedColor", &FlowDocument::renumbered_color},
    Property{"ListId", &FlowDocument::list_count},
    Property{"TabsLeaveMargins", &FlowDocument::tabs_leave_margins},
    Property{"HasDecimalComma", &FlowDocument::has_decimal_comma},
};

}  // namespace qox::Layout
