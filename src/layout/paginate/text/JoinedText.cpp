#include "layout/paginate/text/JoinedText.h"

#include "base/core/Rounding.h"
#include "base/text/BIDIwrap.h"
#include "base/text/Unicode.h"
#include "layout/elements/insets/Insets.h"
#include "layout/paginate/fields/FieldText.h"
#include "layout/paginate/insets/InlineObjects.h"
#include "layout/paginate/text/Ground.h"
#include "layout/values/Contrast.h"

namespace qox::Layout {
namespace {

constexpr Unit kHalfPoint = 20;
constexpr const char *kMark = "\xEF\xBB\xBF", *kObject = "\xEF\xBF\xBC";  // U+FEFF, U+FFFC

// The direction of a paragraph is that of its first letter.
bool BeginsRightToLeft(StringRef text) {
  while (!text.empty()) {
    const uint32_t code_point = text.Bytes()[0] < 0x80 ? text.TakeFront(1)[0] : text.PopFrontCodePoint();
    const bool is_letter = code_point >= 0x80 || ((code_point | 0x20) >= 'a' && (code_point | 0x20) <= 'z');
    if (!is_letter) continue;
    const int direction = ICU::GetDirectionClass(code_point);
    if (direction != 2) return direction == 1;
  }
  return false;
}

constexpr bool HasOwnCapitals(const ResolvedFormat& format) {
  return format.flags & (e_all_capitals | e_small_capitals);
}

// Text without a colour of its own is white on dark ground.
class Formats {
public:
  Formats(ResolvedStyles& styles, const Paragraph& paragraph)
      : m_styles(styles), m_ground(FindGround(paragraph, styles)) {}

  // What they return is good until the next call.
  const ResolvedFormat& Get(const std::shared_ptr<Style>& style) { return Adapt(*style, m_styles.Get(style).text); }
  const ResolvedFormat& Adapt(const Style& style, const ResolvedFormat& format) {
    const uint32_t ground = format.background >> 24 ? format.background : m_ground;
    if (!IsDark(ground) || style.IsStated<&ResolvedFormat::color>()) return format;
    m_light = format;
    m_light.color = 0xFFFFFFFF;
    return m_light;
  }

private:
  ResolvedStyles& m_styles;
  const uint32_t m_ground;
  ResolvedFormat m_light;
};

class Joiner {
public:
  Joiner(PaginationRun& run, Formats& formats, JoinedText& joined) : m_run(run), m_formats(formats), m_joined(joined) {}

  void Add(const Paragraph& paragraph) {
    if (paragraph.item && !paragraph.item->is_continuation) AddMarker(paragraph);
    for (const Element* element = paragraph.First(); element; element = element->Next()) {
      if (const Field* field = As<Field>(element)) {
        AddText(GetFieldText(m_run, *field), m_formats.Get(field->style));
        continue;
      }
      if (element->GetKind() == Kind::floating_box) continue;  // stands beside the lines
      if (const Note* note = As<Note>(element)) AddText(m_run.note_numbers.GetText(*note), m_formats.Get(note->style));
      if (element->GetKind() != Kind::text_run) {
        AddObject(*element, m_formats.Get(paragraph.style));
        continue;
      }
      const TextRun& run = *As<TextRun>(element);
      const ResolvedFormat& format = m_formats.Get(run.style);
      if (HasOwnCapitals(format))
        AddCapitals(run.text, format);
      else
        AddText(run.text, format);
    }
    if (m_joined.spans.empty()) AddText({}, m_formats.Get(paragraph.style));
    m_joined.text = m_joined.own;
  }

private:
  void AddMarker(const Paragraph& paragraph) {
    const ListLevel* level = paragraph.item->style->FindLevel(paragraph.item->level);
    if (!level) return;
    ResolvedFormat format = m_formats.Get(paragraph.style);
    if (level->style) {
      Style style(*level->style);
      style.AddBase(paragraph.style);
      format = m_formats.Adapt(style, style.Resolve().text);
    }
    level->picture ? AddMarkerPicture(*level->picture, format) : AddText(m_run.lists.GetText(paragraph), format);
    m_joined.marker_end = static_cast<uint32_t>(m_joined.own.size());
    m_joined.marker_place = level->marker_place;
    AddText(level->separator, format);
  }

  void AddMarkerPicture(const Picture& picture, const ResolvedFormat& format) {
    constexpr double kHeight = 0.944;  // in font sizes
    const double scale = ToPoints(format.size) * kHeight / std::max(picture.area.height, 1);
    auto image = std::make_unique<Image>(
        picture.source, Vec{ToUnits({picture.area.width * scale}), ToUnits({picture.area.height * scale})});
    image->is_decorative = true;
    AddObject(*image, format);
    m_joined.marker_picture = std::move(image);
  }

  void AddObject(const Element& element, const ResolvedFormat& format) {
    const auto position = static_cast<uint32_t>(m_joined.own.size());
    AddText(IsMark(element) ? kMark : kObject, format);
    m_joined.objects.push_back({position, &element});
    if (element.GetKind() == Kind::line_break) AddText("\n", format);
  }

  void AddText(StringRef text, const ResolvedFormat& format) {
    const ResolvedFormat* kept = m_run.fonts.Keep(format);
    m_joined.own += text.View();
    if (m_joined.spans.empty() || m_joined.spans.back().format != kept) m_joined.spans.push_back({0, kept});
    m_joined.spans.back().end = static_cast<uint32_t>(m_joined.own.size());
  }

  // Small capitals are capitals of four fifths of the size, rounded to half points; real ones among them keep theirs.
  void AddCapitals(StringRef text, const ResolvedFormat& format) {
    ResolvedFormat small = format;
    if (!(format.flags & e_all_capitals)) small.size = RoundHalfAway(ToPoints(format.size) * 0.8 * 2) * kHalfPoint;
    while (!text.empty()) {
      const uint32_t code_point = text.PopFrontCodePoint(), capital = Uni::UpperCase(code_point);
      const std::string letter = Uni::FromUTF32(&capital, 1, false);
      AddText(letter, capital != code_point || code_point == ' ' ? small : format);
    }
  }

  PaginationRun& m_run;
  Formats& m_formats;
  JoinedText& m_joined;
};

// They begin with higher bytes than all letters of Europe.
bool MayHaveIdeographs(StringRef text) {
  return std::any_of(text.begin(), text.end(), [](char byte) { return static_cast<uint8_t>(byte) >= 0xE3; });
}

}  // namespace

std::shared_ptr<const JoinedText> JoinText(PaginationRun& run, const Paragraph& paragraph) {
  const auto joined = std::make_shared<JoinedText>();
  const TextRun* only = paragraph.First() == paragraph.Last() ? As<TextRun>(paragraph.First()) : nullptr;
  Formats formats(run.styles, paragraph);
  const ResolvedFormat* format = only ? &formats.Get(only->style) : nullptr;
  if (format && !HasOwnCapitals(*format) && !paragraph.item) {
    joined->text = only->text;
    joined->spans.push_back({joined->text.size(), run.fonts.Keep(*format)});
  } else {
    Joiner(run, formats, *joined).Add(paragraph);
  }
  const ResolvedParagraph& style = run.styles.Get(paragraph.style);
  joined->right_to_left = style.right_to_left || BeginsRightToLeft(joined->text);
  if ((style.sets_letters_apart || style.sets_digits_apart) && MayHaveIdeographs(joined->text)) {
    joined->sets_letters_apart = style.sets_letters_apart;
    joined->sets_digits_apart = style.sets_digits_apart;
  }
  return joined;
}

}  // namespace qox::Layout
