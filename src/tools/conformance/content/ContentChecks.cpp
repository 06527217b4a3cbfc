/*
 * Walks through the content of pages and of what they show, and reports what the conformance level
 * forbids. CheckPage and CheckForm start a walk; Walk reads element by element, and CheckElement
 * leads by way of Enter into forms, patterns and soft masks, which are walked with the same
 * reader. The results tell whether something transparent was met. Faults in dictionaries are
 * mended on the spot where Report returns true, while faults in the content itself are noted with
 * Rewrite. Finish carries out what was noted, so it has to come after the walks.
 */
#include "tools/conformance/content/ContentChecks.h"

#include <algorithm>

#include "pdf/colour/Shading.h"
#include "pdf/image/Image.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/conformance/content/ContentRewriting.h"
#include "tools/conformance/content/ContentSyntax.h"
#include "tools/conformance/run/TextMeaning.h"
#include "tools/conformance/xmp/Metadata.h"

namespace qox::PDF::PDFA {

using SDF::N;
using SDF::Obj;

namespace {

void UseGroupSpace(const Obj& content, ContentPlace& place) {
  // The test relies on the device spaces coming first in the enumeration. A group with a device
  // space, or with none, leaves the space of the surrounding group in force.
  Obj* const space = SDF::FindLive(SDF::FindDict(&content, N::Group), N::CS);
  if (space && ColorSpace::GetType(space) > ColorSpace::e_device_cmyk) place.group_space = space;
}

// Programs in PostScript and the like draw nothing, but may not be there.
void EmptyForeignObjects(Obj* objects) {
  if (!objects) return;
  // The names are gathered first, because Put would change the dictionary while it is being
  // iterated.
  std::vector<std::string> names;
  for (const SDF::DictEntry entry : objects->Entries()) {
    const bool is_known =
        SDF::HasName(entry.value, N::Subtype, N::Form) || SDF::HasName(entry.value, N::Subtype, N::Image);
    if (!is_known || !entry.value->IsStream()) names.push_back(entry.key->GetName());
  }
  for (const std::string& name : names) {
    // The name stays in use with an empty form of no size behind it, so that content which shows
    // it still finds something.
    Obj* const form = objects->RequireDoc().CreateIndirectStream(nullptr, 0, nullptr);
    form->PutName(N::Subtype, N::Form);
    form->PutRect(N::BBox, 0, 0, 0, 0);
    objects->Put(name, form);
  }
}

// Inks of the usual four have no function of their own in a halftone, all others need one.
bool HasSoundTransfer(const Obj& halftone) {
  for (const SDF::DictEntry entry : halftone.Entries()) {
    const StringRef ink = entry.key->GetName();
    // Numbers and names among the entries, such as the type of the halftone, are not inks and fall
    // out here.
    if (!(entry.value->IsDict() || entry.value->IsStream()) || ink == "Default") continue;
    const bool is_usual = ink == "Cyan" || ink == "Magenta" || ink == "Yellow" || ink == "Black";
    // Equal values are the two bad cases: Cyan with a function (true, true) and a special ink
    // without one (false, false).
    if (is_usual == static_cast<bool>(SDF::FindLive(entry.value, "TransferFunction"))) return false;
  }
  return true;
}

// A font that lies within the resources can't be replaced everywhere.
void SeparateFonts(const Obj* resources) {
  Obj* const fonts = SDF::FindDict(resources, N::Font);
  if (!fonts) return;
  // As above, the dictionary isn't changed during the iteration. The clone becomes an object of
  // its own, to which the old name then refers.
  std::vector<std::string> names;
  for (const SDF::DictEntry entry : fonts->Entries())
    if (!entry.value->IsIndirect() && entry.value->IsDict()) names.push_back(entry.key->GetName());
  for (const std::string& name : names) fonts->Put(name, fonts->RequireDoc().AddObj(fonts->FindObj(name)->Clone()));
}

}  // namespace

ContentChecks::ContentChecks(ConformanceRun& run, OutputIntents& intents, Profiles& profiles)
    : m_run(run), m_colors(run, intents, profiles) {
  m_reader.repairs_fonts = run.Converts();
}

bool ContentChecks::CheckPage(const Page& page) {
  Obj* const dictionary = page.GetSDFObj();
  const bool has_bad_syntax = CheckContentSyntax(m_run, *dictionary, page.FindInheritedAttribute(N::Resources));
  Obj* resources = page.FindInheritedAttribute(N::Resources);
  if (!(resources && resources->IsDict())) {
    if (m_run.IsPDFA()) m_run.Report(Finding::bad_structure, dictionary);
    // A conversion gets an empty dictionary to which default spaces can be added later. Otherwise
    // the place has no resources, which the checks have to put up with.
    resources = m_run.Converts() ? dictionary->PutDict(N::Resources) : nullptr;
  }
  ContentPlace place{.owner = dictionary, .resources = resources, .page = dictionary};
  if (has_bad_syntax) Rewrite(place);
  // The two share the work: CheckGroup deals with device spaces, UseGroupSpace with the others.
  CheckGroup(*dictionary, place);
  UseGroupSpace(*dictionary, place);
  const IPDFElementReader::Scope content = m_reader.ScopedBegin(page);
  return Walk(place);
}

bool ContentChecks::CheckForm(Obj& form, const Page& page) {
  // The new entry says false until the walk is over. Content that leads back to itself finds this
  // entry and stops there.
  const auto [known, is_new] = m_known.try_emplace(form.GetDirect());
  if (!is_new) return known->second;
  const bool has_bad_syntax = CheckContentSyntax(m_run, form, page.FindInheritedAttribute(N::Resources));
  Obj* const own = SDF::FindDict(&form, N::Resources);
  // A form started from here is walked with its own resources alone; those of the page serve just
  // the syntax check above.
  const ContentPlace place{.owner = &form, .resources = own, .page = page.GetSDFObj()};
  if (has_bad_syntax) Rewrite(place);
  CheckGroup(form, place);
  const IPDFElementReader::Scope content = m_reader.ScopedBegin(form, own);
  const bool is_transparent = Walk(place);
  return m_known[form.GetDirect()] = is_transparent;
}

bool ContentChecks::CheckGlyph(const CharData& glyph, const ContentPlace& place) {
  // The reader has to stand on the text that shows the glyph, since the font is taken from its
  // current element.
  Element* const text = m_reader.Current();
  Obj* const procedure = text ? text->GetGState().GetFont().GetType3GlyphStream(glyph.char_code) : nullptr;
  if (!procedure || !procedure->IsStream()) return false;
  ContentPlace inside = place;
  // Makes Enter leave out the syntax check for the glyph's procedure.
  inside.is_glyph = true;
  return Enter(*procedure, inside, [&] { m_reader.Type3FontBegin(glyph, place.resources); });
}

// Content that shows itself, or is shown a second time, isn't read again.
template <class Open>
bool ContentChecks::Enter(Obj& content, ContentPlace place, Open open) {
  const auto [known, is_new] = m_known.try_emplace(content.GetDirect());
  if (!is_new) return known->second;
  // Checked with the resources of the surroundings, before those of the content take their place.
  const bool has_bad_syntax = !place.is_glyph && CheckContentSyntax(m_run, content, place.resources);
  place.owner = &content;
  // Content without resources of its own goes on with those of its surroundings.
  if (Obj* const own = SDF::FindDict(&content, N::Resources)) place.resources = own;
  if (has_bad_syntax) Rewrite(place);
  CheckGroup(content, place);
  UseGroupSpace(content, place);
  // The reader has to be inside the content before the scope takes charge of leaving it.
  open();
  const IPDFElementReader::Scope scope(m_reader);
  const bool is_transparent = Walk(place);
  // Replaces the preliminary false, so that a later showing gets the true answer without a walk.
  return m_known[content.GetDirect()] = is_transparent;
}

// What only the reader can see stands in the log. A conversion writes such content anew, which mends it.
Element* ContentChecks::ReadNext(const ContentPlace& place) {
  PDFAComplianceImpl& log = m_run.GetLog();
  // Cleared before each step, so that the flags found below stem from this one element and its own
  // content gets the blame.
  log.ClearErrorFlags();
  Element* const element = m_reader.Next();
  for (const Finding finding : {Finding::lzw, Finding::corrupt_content, Finding::unknown_operator, Finding::large_real})
    if (m_run.Converts() && log.IsErrorFlagged(static_cast<int32_t>(finding))) Rewrite(place);
  return element;
}

bool ContentChecks::Walk(const ContentPlace& outer) {
  constexpr int kDeepestGroup = 28;
  ContentPlace place = outer;
  // Done before the first element is read, so that the fonts met on the way are already objects of
  // their own.
  if (m_run.Converts()) SeparateFonts(place.resources);
  bool is_transparent = false;
  int groups = 0;
  std::vector<bool> marks;  // those that are open, and whether each replaces its text
  for (bool has_more = true; has_more;) {
    // Stays false if ReadNext throws. As has_more is then still true, the loop goes on with the
    // next element, and a conversion writes the content anew. A failure in a later check doesn't
    // count as unreadable.
    bool is_readable = false;
    m_run.Try(Finding::corrupt_content, place.owner, [&] {
      Element* const element = ReadNext(place);
      has_more = element;
      is_readable = true;
      if (!element) return;
      const Element::Type type = element->GetType();
      // The count is raised before the other conditions are asked, so it stays right for any kind
      // of conformance. The 29th group open at once is the first to be reported. Nested content
      // starts again from zero.
      if (type == Element::e_group_begin && ++groups > kDeepestGroup && m_run.IsPDFA() && !m_run.IsPart4())
        m_run.Report(Finding::deep_groups, place.owner);
      if (type == Element::e_group_end) --groups;
      if (type == Element::e_marked_content_begin && element->GetMCPropertyDict() &&
          CheckMarkTexts(m_run, *element->GetMCPropertyDict()))
        Rewrite(place);
      // Marks without a replacement are pushed too, or the end of an inner mark would remove the
      // entry of an outer one.
      if (type == Element::e_marked_content_begin)
        marks.push_back(!SDF::FindText(element->GetMCPropertyDict(), N::ActualText).Empty());
      // An end without a beginning is passed over.
      if (type == Element::e_marked_content_end && !marks.empty()) marks.pop_back();
      // One open mark with a replacement is enough, however deep: with {true, false} the text
      // inside is still replaced. What held outside holds in nested content as well.
      place.is_replaced = outer.is_replaced || std::ranges::find(marks, true) != marks.end();
      is_transparent |= CheckElement(*element, place);
      // IsChanged then tells what is new since the element before, and CheckState doesn't report a
      // lasting setting again and again.
      m_reader.ClearChangeList();
    });
    if (!is_readable && m_run.Converts()) Rewrite(place);
  }
  CheckSettings(place.resources);
  return is_transparent;
}

// Transparent things mix their colours in the space of their group, which must be as clear as those of the things.
void ContentChecks::CheckGroup(const Obj& content, const ContentPlace& place) {
  Obj* const space = SDF::FindLive(SDF::FindDict(&content, N::Group), N::CS);
  if (!space || !m_run.IsFrom2On()) return;
  const ColorSpace::Type type = ColorSpace::GetType(space);
  // Reported like a colour painted at this place, and noted for Define in the same way.
  if (type <= ColorSpace::e_device_cmyk) m_colors.CheckDevice(ColorSpace::GetComponentNum(type, space), place);
}

bool ContentChecks::CheckElement(Element& element, const ContentPlace& place) {
  // Comes before the checks that may enter nested content, because reading that uses the same log.
  if (m_run.IsPDFA()) CheckCollected(place);
  bool is_transparent = m_run.IsPDFA() && CheckState(element, place);
  if (m_run.IsFrom2On()) CheckOverprint(element, place);
  switch (element.GetType()) {
    case Element::e_path:
      if (element.IsFilled()) is_transparent |= CheckPaint(element, true, place);
      if (element.IsStroked()) is_transparent |= CheckPaint(element, false, place);
      break;
    case Element::e_text: {
      // Modes 4 to 7 are 0 to 3 with clipping added: 6 % 4 is 2, which fills and strokes. Modes 3
      // and 7 paint nothing, so their colours aren't checked here, though the text still is.
      const uint32_t mode = element.GetGState().GetTextRenderMode() % 4;  // with or without clipping
      if (mode == 0 || mode == 2) is_transparent |= CheckPaint(element, true, place);
      if (mode == 1 || mode == 2) is_transparent |= CheckPaint(element, false, place);
      if (texts) texts->CheckText(element, place);
      break;
    }
    case Element::e_image:
    case Element::e_inline_image:
      is_transparent |= CheckImage(element, place);
      break;
    case Element::e_shading:
      if (m_run.IsPDFA()) m_colors.Check(element.GetShading().GetColorSpace(), place);
      break;
    case Element::e_form:
      is_transparent |= CheckFormObject(element, place);
      break;
    default:
      break;
  }
  return is_transparent;
}

// Colours that were set count, even when nothing is painted with them.
void ContentChecks::CheckCollected(const ContentPlace& place) {
  const PDFAComplianceImpl& log = m_run.GetLog();
  // Copies, so that the loops don't depend on what the checks may add to the log.
  const std::set<int32_t> device_colors = log.device_colors;
  const std::set<const Obj*> spaces = log.element_color_spaces;
  for (const int32_t family : device_colors) {
    // Indexed by the type of the space, so the order has to be that of the enumeration: grey, RGB,
    // CMYK.
    constexpr int kComponents[] = {1, 3, 4};
    if (family <= ColorSpace::e_device_cmyk) m_colors.CheckDevice(kComponents[family], place);
  }
  for (const Obj* const space : spaces) m_colors.Check(ColorSpace(const_cast<Obj*>(space)), place);
}

bool ContentChecks::CheckState(const Element& element, const ContentPlace& place) {
  const GState& state = element.GetGState();
  if (m_reader.IsChanged(GState::e_rendering_intent) && !m_run.IsPart4() &&
      state.GetRenderingIntent() == RenderingIntent::unknown && m_run.Report(Finding::unknown_intent, place.owner))
    Rewrite(place);
  bool is_transparent = false;
  const auto check = [&](GState::Attribute attribute, bool is_used, Finding finding, const Obj* object) {
    // An opacity of 0.5 that holds for ten elements counts at the first one. Walk keeps that
    // answer for the whole content.
    if (!m_reader.IsChanged(attribute) || !is_used) return;
    is_transparent = true;
    // Transparency is noted for any part, but a fault in part 1 alone.
    if (m_run.IsPart1() && m_run.Report(finding, object)) Rewrite(place);
  };
  const SoftMask* const mask = state.GetSoftMask();
  check(GState::e_soft_mask, mask, Finding::soft_mask, mask ? mask->GetSDFObj() : nullptr);
  check(GState::e_blend_mode, state.GetBlendMode() > BlendMode::normal, Finding::blend_mode, place.owner);
  check(GState::e_fill_opacity, state.GetFillOpacity() != 1, Finding::fill_opacity, place.owner);
  check(GState::e_stroke_opacity, state.GetStrokeOpacity() != 1, Finding::stroke_opacity, place.owner);
  // Stands at the end, because the walk inside moves the same reader and clears its list of
  // changes, which the checks above depend on. Its result isn't needed: the mask has made this
  // content transparent already.
  if (mask && mask->IsValid() && mask->GetGroup() && m_reader.IsChanged(GState::e_soft_mask))
    Enter(*mask->GetGroup(), place, [this] { m_reader.SoftMaskBegin(); });
  return is_transparent;
}

void ContentChecks::CheckOverprint(const Element& element, const ContentPlace& place) {
  const GState& state = element.GetGState();
  if (state.GetOverprintMode() != 1) return;
  const auto is_device_cmyk = [](const ColorSpace& space) {
    return space && space.GetType() == ColorSpace::e_device_cmyk;
  };
  // No fault as yet. It becomes one if Define gives these colours a profile, so Finish asks for
  // this later. The colour counts here even if the element doesn't paint with it.
  m_overprints_device_cmyk |= (state.GetFillOverprint() && is_device_cmyk(state.GetFillColorSpace())) ||
                              (state.GetStrokeOverprint() && is_device_cmyk(state.GetStrokeColorSpace()));
  const auto is_wrong = [](const ColorSpace& space) {
    return space && space.GetType() == ColorSpace::e_icc && space.GetComponentNum() == 4;
  };
  // Here the element has to paint with the colour: a fill with an ICC space of 4 components counts
  // when filling overprints, and likewise for strokes.
  if ((state.GetFillOverprint() && element.IsFilled() && is_wrong(state.GetFillColorSpace())) ||
      (state.GetStrokeOverprint() && element.IsStroked() && is_wrong(state.GetStrokeColorSpace())))
    if (m_run.Report(Finding::overprint_mode, place.owner)) m_has_wrong_overprint = true;
}

bool ContentChecks::CheckPaint(const Element& element, bool fill, const ContentPlace& place) {
  const GState& state = element.GetGState();
  const ColorSpace& space = fill ? state.GetFillColorSpace() : state.GetStrokeColorSpace();
  // An empty space goes this way too, and Check returns at once for it.
  if (!space || space.GetType() != ColorSpace::e_pattern) {
    if (m_run.IsPDFA()) m_colors.Check(space, place);
    return false;
  }
  const PatternColor& pattern = fill ? state.GetFillPattern() : state.GetStrokePattern();
  if (!pattern.IsValid()) return false;
  if (pattern.GetType() == PatternColor::e_shading) {
    if (m_run.IsPDFA()) m_colors.Check(pattern.GetShading().GetColorSpace(), place);
    return false;
  }
  // A tiling pattern is content of its own, and what is transparent in it makes the painted
  // element transparent.
  return Enter(*pattern.GetSDFObj(), place, [&] { m_reader.PatternBegin(state, fill); });
}

bool ContentChecks::CheckImage(Element& image, const ContentPlace& place) {
  Obj* const object = image.GetXObject();
  bool is_transparent = false;
  if (object) {
    is_transparent = CheckImageObject(*object);
  } else {
    // An inline image has no object that could be mended, so its content has to be written anew.
    const bool has_intent = image.GetImageRenderingIntent() != RenderingIntent::unknown;
    if (!has_intent && m_run.Report(Finding::image_intent, place.owner)) Rewrite(place);
    if (image.IsImageInterpolate() && m_run.Report(Finding::interpolation, place.owner)) Rewrite(place);
  }
  if (!m_run.IsPDFA()) return is_transparent;
  // A stencil is painted in the current fill colour. CheckPaint stands first, because the other
  // order would skip it for transparent images.
  if (image.IsImageMask()) return CheckPaint(image, true, place) || is_transparent;
  // JPEG 2000 data may bring their own colours.
  if (!object || SDF::FindLive(object, N::ColorSpace)) m_colors.Check(image.GetImageColorSpace(), place);
  return is_transparent;
}

// True when it has a soft mask.
bool ContentChecks::CheckImageObject(Obj& image) {
  const Obj* const in_data = SDF::FindNumber(&image, "SMaskInData");
  Obj* const soft_mask = Image(&image).GetSoftMask();
  // Found out before the image is changed, so the answer tells what it was like when it was met. A
  // value above 0 means that the image data bring a soft mask themselves.
  const bool is_transparent = soft_mask || (in_data && in_data->GetNumber() > 0);
  // The rest concerns the image alone and is done once, however often it is shown.
  if (!m_images.insert(image.GetDirect()).second) return is_transparent;
  const Obj* const intent = SDF::FindLive(&image, "Intent");
  if (intent && Image(&image).GetImageRenderingIntent() == RenderingIntent::unknown &&
      m_run.Report(Finding::image_intent, &image))
    image.Erase("Intent");
  // The image, its soft mask and its stencil all go through this check, since each can ask for
  // interpolation.
  CheckMaskObject(&image);
  if (SDF::FindLive(&image, "Alternates") && m_run.Report(Finding::alternate_images, &image)) image.Erase("Alternates");
  if (SDF::FindLive(&image, N::OPI) && m_run.Report(Finding::image_opi, &image)) image.Erase(N::OPI);
  CheckMetadataOf(m_run, image);
  CheckMaskObject(soft_mask);
  Obj* const mask = Image(&image).GetMask();
  // A mask may also be an array of colour ranges, which has nothing to check here.
  if (mask && mask->IsStream()) {
    CheckMaskObject(mask);
    if (m_run.Converts() && Image(mask).IsImageMask()) mask->Erase(N::ColorSpace);
  }
  if (m_run.Converts() && Image(&image).IsImageMask()) image.Erase(N::ColorSpace);
  // Without transparency, part 1 gets a stencil in place of the soft mask. If the mask lies in the
  // image data, just the key is removed.
  if (is_transparent && m_run.IsPart1() && m_run.Report(Finding::image_soft_mask, &image)) {
    if (soft_mask) Image(&image).SoftMaskToStencilMask();
    image.Erase("SMaskInData");
  }
  return is_transparent;
}

void ContentChecks::CheckMaskObject(Obj* mask) {
  if (mask && Image(mask).IsImageInterpolate() && m_run.Report(Finding::interpolation, mask))
    mask->Erase(N::Interpolate);
}

bool ContentChecks::CheckFormObject(Element& element, const ContentPlace& place) {
  Obj* const form = element.GetXObject();
  if (!form) return false;
  bool is_transparent = false;
  // Kept apart from m_known, because a form may have been entered as the group of a soft mask,
  // where its dictionary wasn't checked for these keys.
  if (m_forms.insert(form->GetDirect()).second) {
    if (m_run.IsPDFA() && SDF::FindLive(form, N::OPI) && m_run.Report(Finding::form_opi, form)) form->Erase(N::OPI);
    if (m_run.IsPDFA() && !m_run.IsPart4() && SDF::FindLive(form, "PS") && m_run.Report(Finding::postscript, form))
      form->Erase("PS");
    if (SDF::HasName(form, "Subtype2", "PS") && m_run.IsPDFA() && m_run.Report(Finding::postscript, form))
      form->Erase("Subtype2");
    if (SDF::FindLive(form, "Ref") && m_run.Report(Finding::reference_form, form)) form->Erase("Ref");
    if (m_run.IsPart1() && SDF::HasName(SDF::FindDict(form, N::Group), N::S, "Transparency")) {
      is_transparent = true;
      // Removed before Enter, which then finds no group whose space it would have to judge.
      if (m_run.Report(Finding::transparency_group, form)) form->Erase(N::Group);
    }
    CheckMetadataOf(m_run, *form);
  }
  // Enter stands first, so that the content is read even if the group has already settled the
  // answer.
  return Enter(*form, place, [this] { m_reader.FormBegin(); }) || is_transparent;
}

void ContentChecks::CheckThumbnail(const Page& page) {
  Obj* const thumbnail = page.GetThumb();
  if (!thumbnail || !thumbnail->IsStream() || !m_run.IsPDFA()) return;
  const ContentPlace place{
      .owner = thumbnail, .resources = page.FindInheritedAttribute(N::Resources), .page = page.GetSDFObj()};
  CheckMaskObject(thumbnail);
  // The colours of a thumbnail matter in a conversion alone; otherwise just its interpolation is
  // checked.
  if (m_run.Converts()) m_colors.Check(Image(thumbnail).GetImageColorSpace(), place);
}

// Settings and marks that resources list, whether content uses them or not
void ContentChecks::CheckSettings(const Obj* resources) {
  // Pages and forms often share their resources, and one look is enough.
  if (!resources || !m_resources.insert(resources->GetDirect()).second) return;
  if (const Obj* const marks = SDF::FindDict(resources, N::Properties)) {
    for (const SDF::DictEntry entry : marks->Entries())
      if (entry.value->IsDict()) CheckMetadataOf(m_run, *entry.value);
  }
  if (m_run.Converts() && m_run.IsPDFA()) EmptyForeignObjects(SDF::FindDict(resources, N::XObject));
  const Obj* const settings = SDF::FindDict(resources, N::ExtGState);
  if (!settings || !m_run.IsPDFA()) return;
  for (const SDF::DictEntry entry : settings->Entries())
    if (entry.value->IsDict()) CheckSetting(*entry.value);
}

void ContentChecks::CheckSetting(Obj& settings) {
  // The set has a second use: Finish goes through it to change the overprint mode and the opacity
  // of the settings met.
  if (!m_settings.insert(&settings).second) return;
  const auto refuse = [&](const char* key, Finding finding) {
    if (SDF::FindLive(&settings, key) && m_run.Report(finding, &settings)) settings.Erase(key);
  };
  refuse("TR", Finding::transfer_function);
  // The name Default is the one value allowed for this key.
  if (!SDF::HasName(&settings, "TR2", N::Default)) refuse("TR2", Finding::transfer_function);
  if (m_run.IsPart1()) return;
  m_run.IsPart4() ? refuse("HTO", Finding::halftone_origin) : refuse("HTP", Finding::halftone_phase);
  const Obj* const halftone = SDF::FindLive(&settings, N::HT);
  // A halftone given by name has nothing inside that could be checked.
  if (!halftone || !(halftone->IsDict() || halftone->IsStream())) return;
  const Obj* const type = SDF::FindNumber(halftone, "HalftoneType");
  const bool is_known = type && (type->GetNumber() == 1 || type->GetNumber() == 5);
  // The whole halftone goes, not just the function at fault, so there is nothing left to check
  // after it.
  if (!HasSoundTransfer(*halftone) && m_run.Report(Finding::transfer_function, halftone)) return settings.Erase(N::HT);
  // The type and the name are both reported before the halftone is removed once for either of
  // them.
  bool mends = !is_known && m_run.Report(Finding::halftone_type, halftone);
  if (SDF::FindLive(halftone, "HalftoneName")) mends |= m_run.Report(Finding::halftone_name, halftone);
  if (mends) settings.Erase(N::HT);
}

void ContentChecks::Finish() {
  // Mode 1 doesn't go with CMYK colours that have a profile, whether they had one or are about to
  // get it from Define. That is why the question comes before Define. The mode is then reset in
  // all settings gathered, as it isn't known which of them took effect.
  if (m_has_wrong_overprint || (m_overprints_device_cmyk && m_colors.WillGiveCMYKProfile())) {
    for (Obj* const settings : m_settings)
      if (SDF::FindLive(settings, N::OPM)) settings->PutNumber(N::OPM, 0);
  }
  // Each content is written under its own Try, so that a failure in one doesn't keep the others
  // from being written.
  for (const auto& [owner, place] : m_rewritten)
    m_run.Try(Finding::corrupt_content, place.owner, [&] { WriteAnew(m_run, place, texts); });
  // Follows the rewriting, which thus still finds the settings with their transparency.
  if (m_run.IsPart1())
    for (Obj* const settings : m_settings) MakeOpaque(*settings);
  // Comes last, so that the default spaces are added when nothing is left to be read or written
  // anew here.
  if (m_run.IsPDFA()) m_colors.Define();
}

}  // namespace qox::PDF::PDFA
