/*
 * Judges the annotations of a page against the level of the run and, where Report answers true,
 * mends or removes them. CheckAnnotations walks the array of the page and makes an AnnotCheck for
 * each valid entry. Its Run first asks Refuse whether the kind may stay, then sees to opacity,
 * flags and colours, and only then to the look, because those steps can already replace or draw
 * it. The content of the looks goes to ContentChecks, and whether something transparent turned up
 * travels back to the caller. The output intents come by reference, and CheckColors may add one.
 */
#include "tools/conformance/document/AnnotChecks.h"

#include <algorithm>
#include <cmath>

#include "io/streams/ReadAllBytes.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/annot/ColorArray.h"
#include "pdf/annot/Markup.h"
#include "pdf/annot/Widget.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "tools/conformance/document/Actions.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

// Why a level refuses a kind
std::optional<Finding> Refuse(const ConformanceRun& run, Annot::Type type) {
  const bool is_part_1 = run.IsPart1(), is_part_4 = run.IsPart4();
  const int32_t level = run.GetLevel();
  const auto only_if = [](bool is_refused, Finding finding) {
    return is_refused ? std::optional(finding) : std::nullopt;
  };
  // PDF/UA refuses a single kind here. The switch below is for PDF/A, where a kind without a case
  // of its own is allowed.
  if (run.IsPDFUA()) return only_if(type == Annot::e_trap_net, Finding::trap_net);
  switch (type) {
    case Annot::e_unknown:
      return Finding::unknown_annotation;
    case Annot::e_file_attachment:
      return only_if(is_part_1 || level == e_4 || level == e_4e, Finding::file_annotation);
    case Annot::e_sound:
      return Finding::sound_annotation;
    case Annot::e_movie:
      return Finding::movie_annotation;
    case Annot::e_screen:
      return Finding::screen_annotation;
    // PDF/A-1 rests on PDF 1.4, which has no redaction, caret, watermark, polygon or polyline
    // annotations, so these are refused in part 1 alone.
    case Annot::e_redact:
      return only_if(is_part_1, Finding::redaction);
    case Annot::e_3d:
      return only_if(level != e_4e, Finding::annotation_3d);
    case Annot::e_caret:
      return only_if(is_part_1, Finding::caret);
    case Annot::e_watermark:
      return only_if(is_part_1, Finding::watermark);
    case Annot::e_polygon:
      return only_if(is_part_1, Finding::polygon);
    case Annot::e_polyline:
      return only_if(is_part_1, Finding::polyline);
    // This kind came with PDF 2.0, on which part 4 rests; for earlier parts it counts as unknown.
    case Annot::e_projection:
      return only_if(!is_part_4, Finding::unknown_annotation);
    case Annot::e_rich_media:
      return only_if(level != e_4e, is_part_4 ? Finding::rich_media : Finding::unknown_annotation);
    default:
      return std::nullopt;
  }
}

// The picture in space lies in a stream that must tell its format. False: it can't be shown.
bool Check3D(ConformanceRun& run, const Obj& annotation, bool has_intent) {
  Obj* data = SDF::FindLive(&annotation, "3DD");
  // The entry holds the stream itself or a dictionary that leads to it by a /3DD of its own, hence
  // one more step.
  if (data && data->IsDict()) data = SDF::FindLive(data, "3DD");
  // The negation keeps the annotation as long as Report doesn't ask for a change.
  if (!data || !data->IsStream()) return !run.Report(Finding::corrupt_document, &annotation);
  if (!has_intent && SDF::HasName(data, N::ColorSpace, N::DeviceRGB))
    run.Report(Finding::device_color_without_intent, data);
  if (SDF::HasName(data, N::Subtype, "U3D") || SDF::HasName(data, N::Subtype, "PRC")) return true;
  if (!run.Report(Finding::subtype_3d, data)) return true;
  // The data begins with the name of its format, so three bytes are enough: "U3D" or "PRC" becomes
  // the missing /Subtype. Shorter or other data matches neither, and the annotation has to go.
  unsigned char bytes[3];
  const auto content = data->GetDecodedStream();
  const StringRef format(bytes, Filters::FilterReader(*content).Read(bytes, sizeof bytes));
  if (format != "U3D" && format != "PRC") return false;
  data->PutName(N::Subtype, format);
  return true;
}

// Made for one annotation and run once. m_annot and m_dict are two views of the same dictionary,
// so what one step writes, the next one reads.
class AnnotCheck {
public:
  AnnotCheck(ConformanceRun& run, ContentChecks& content, OutputIntents& intents, const Page& page, Annot annot)
      : m_run(run), m_content(content), m_intents(intents), m_page(page), m_annot(annot), m_dict(*annot.GetSDFObj()) {}

  // False: the annotation can't stay.
  bool Run() {
    if (const auto reason = Refuse(m_run, m_annot.GetType()); reason && m_run.Report(*reason, &m_dict)) return false;
    if (m_run.GetLevel() == e_4e && m_annot.GetType() == Annot::e_3d &&
        !Check3D(m_run, m_dict, m_intents.GetCurrent().components))
      return false;
    if (m_run.IsPDFA()) {
      CheckOpacity();
      CheckFlags();
      if (m_run.IsPart1()) CheckColors();
    }
    if (!CheckLook()) return false;
    CheckAnnotActions(m_run, m_annot);
    return true;
  }
  bool IsTransparent() const noexcept { return m_is_transparent; }

private:
  void CheckOpacity() {
    // Part 1 accepts no opacity but 1. Erasing the entry is enough, since 1 is its default: 0.5 is
    // reported and removed, a stated 1 stays.
    const Obj* const opacity = SDF::FindNumber(&m_dict, N::CA);
    if (m_run.IsPart1() && opacity && opacity->GetNumber() != 1 && m_run.Report(Finding::annotation_opacity, &m_dict))
      m_dict.Erase(N::CA);
    const Obj* const mode = SDF::FindName(&m_dict, N::BM);
    if (m_run.IsPart4() && mode && GetBlendModeFromName(mode->GetName()) == BlendMode::unknown &&
        m_run.Report(Finding::unknown_blend_mode, mode))
      m_dict.Erase(N::BM);
    m_is_transparent |= mode && GetBlendModeFromName(mode->GetName()) > BlendMode::normal;
  }

  // What was hidden must print then, so it gets a look without content.
  void CheckFlags() {
    // Without /F none of the hiding flags can be set, so printing is all there is to see to.
    // Popups may go without it.
    if (!SDF::FindLive(&m_dict, N::F)) {
      if (m_annot.GetType() != Annot::e_popup && m_run.Report(Finding::no_flags, &m_dict))
        m_annot.SetFlag(Annot::e_print, true);
      return;
    }
    if (!m_annot.GetFlag(Annot::e_print) && m_run.Report(Finding::not_printed, &m_dict))
      m_annot.SetFlag(Annot::e_print, true);
    bool was_hidden = false;
    for (const auto& [flag, finding] :
         {std::pair(Annot::e_hidden, Finding::hidden), std::pair(Annot::e_invisible, Finding::invisible),
          std::pair(Annot::e_no_view, Finding::not_viewed), std::pair(Annot::e_toggle_no_view, Finding::not_viewed)}) {
      if (!m_annot.GetFlag(flag) || !m_run.Report(finding, &m_dict)) continue;
      m_annot.SetFlag(flag, false);
      // The toggling flag doesn't hide by itself, so clearing it alone leaves the look as it was.
      was_hidden |= flag != Annot::e_toggle_no_view;
    }
    // This comes before CheckLook, which then finds a normal look and doesn't draw the hidden
    // content.
    if (was_hidden) PutEmptyLook();
  }

  // Their meaning is clear only beside a profile for RGB.
  void CheckColors() {
    const int defined = m_intents.GetCurrent().components;
    if (defined != 3) {
      if (SDF::FindLive(&m_dict, N::C))
        m_run.Report(defined ? Finding::color_of_other_intent : Finding::color_without_intent, &m_dict);
      if (SDF::FindLive(&m_dict, N::IC))
        m_run.Report(defined ? Finding::interior_of_other_intent : Finding::interior_without_intent, &m_dict);
    }
    // Reached with a profile for RGB too, because colours of one or four numbers are rewritten
    // even then.
    if (!m_run.Converts() || !(m_dict.FindObj(N::C) || m_dict.FindObj(N::IC))) return;
    // With no profile at all, one for RGB is added and the colours can stay. A profile of another
    // kind, say with 4 components, is kept, and the colours go instead.
    if (!defined) m_intents.Add(3);
    const bool has_rgb = m_intents.GetCurrent().components == 3;
    if (!has_rgb && !m_dict.FindObj(N::AP)) RefreshAppearance(m_annot);  // which keeps the colours to be seen
    for (const N key : {N::C, N::IC}) {
      const Obj* const color = m_dict.FindObj(key);
      if (!color) continue;
      const int components = CountComponents(color);
      if (!has_rgb || !color->IsArray())
        m_dict.Erase(key);
      else if (components > 0 && components != 3)
        WriteComponents(m_dict, key, ReadAsRGB(color), 3);
    }
  }

  // Part 1 asks a look of widgets only. Later parts ask it of other kinds too, unless the
  // rectangle has no extent: [10 10 10 10] is exempt, [10 10 10 40] isn't, as one side still has a
  // length.
  bool NeedsLook() const {
    const Annot::Type type = m_annot.GetType();
    if (m_run.IsPart1()) return type == Annot::e_widget;
    if (!m_run.IsPDFA() || type == Annot::e_popup || type == Annot::e_link) return false;
    if (type == Annot::e_projection && m_run.IsPart4()) return false;
    const Rect rect = m_annot.GetRect();
    return rect.x1 != rect.x2 || rect.y1 != rect.y2;
  }

  void PutEmptyLook() {
    const Rect rect = m_annot.GetRect();
    Obj* const form = m_run.doc.GetDocument().CreateIndirectStream(nullptr, 0, nullptr);
    form->PutName(N::Type, N::XObject);
    form->PutName(N::Subtype, N::Form);
    // The box keeps only the size: corners (100, 200) and (150, 220) give [0 0 50 20]. The
    // absolute values serve corners given in reverse order.
    form->PutRect(N::BBox, 0, 0, std::abs(rect.x2 - rect.x1), std::abs(rect.y2 - rect.y1));
    form->PutDict(N::Resources);
    m_dict.Erase(N::AP);
    if (!IsButton()) return m_annot.SetAppearance(*form);
    // A button needs a dictionary of states, and /AS must name one that is in it.
    m_dict.PutDict(N::AP)->PutDict(N::N)->Put("Off", form);
    m_annot.SetActiveAppearanceState("Off");
  }

  bool CheckLook() {
    const Obj* look = SDF::FindDict(&m_dict, N::AP);
    const bool has_normal = SDF::FindLive(look, N::N);
    if (!look) {
      if (!NeedsLook() ||
          !m_run.Report(m_run.IsPart1() ? Finding::widget_without_appearance : Finding::no_appearance, &m_dict))
        return true;
    } else if (!has_normal && m_run.IsPDFA() && !m_run.Report(Finding::no_normal_appearance, look)) {
      return true;
    }
    // A missing normal look is first drawn from the annotation itself; if that brings none, an
    // empty one is put in. Either way /AP exists afterwards, which the lines below rely on.
    if (m_run.Converts() && m_run.IsPDFA() && !has_normal) {
      m_run.Try(Finding::corrupt_document, &m_dict, [&] { RefreshAppearance(m_annot); });
      if (!SDF::FindLive(SDF::FindDict(&m_dict, N::AP), N::N)) PutEmptyLook();
    }
    Obj& looks = *SDF::FindDict(&m_dict, N::AP);
    if (m_run.IsPDFA()) CheckLooks(looks);
    for (const SDF::DictEntry entry : looks.Entries()) CheckForms(*entry.value);
    return true;
  }

  // Only the normal look may be there: one for each state of a button, one for all else.
  void CheckLooks(Obj& looks) {
    if (looks.Size() > 1 && m_run.Report(Finding::more_appearances, &looks)) {
      looks.Erase("R");
      looks.Erase("D");
    }
    Obj* const normal = SDF::FindLive(&looks, N::N);
    if (!normal) return;
    const bool is_button = IsButton();
    if ((is_button ? normal->IsDict() : normal->IsStream()) || !m_run.Report(Finding::bad_appearance, &looks)) return;
    if (is_button && normal->IsStream()) {
      // The single stream becomes the look of the active state, or of "On" when none is set: with
      // /AS Yes, /N turns into a dictionary with Yes alone. It is cloned first because PutDict
      // replaces the entry that held it.
      const SDF::ObjHolder form(normal->Clone());
      const char* const active = m_annot.GetActiveAppearanceState();
      const std::string state = active ? active : "On";
      looks.PutDict(N::N)->PutCopy(state, *form);
      m_annot.SetActiveAppearanceState(state);
    } else if (Obj* const shown = m_annot.FindAppearance(); shown && !is_button) {
      // The look shown at present becomes the only one, and /AS goes because no states are left to
      // choose from.
      const SDF::ObjHolder form(shown->Clone());
      looks.PutCopy(N::N, *form);
      m_dict.Erase(N::AS);
    } else {
      PutEmptyLook();
    }
  }

  bool IsButton() const {
    if (m_annot.GetType() != Annot::e_widget) return false;
    try {
      // Relies on the order of the field types, in which the buttons come no later than e_radio. A
      // field whose type can't be told counts as no button.
      return Widget(m_annot).GetField().GetType() <= Field::e_radio;
    } catch (const FieldTypeException&) {
      return false;
    }
  }

  void CheckForms(Obj& look) {
    if (look.IsDict()) {
      for (const SDF::DictEntry entry : look.Entries())
        if (entry.value->IsStream()) m_is_transparent |= m_content.CheckForm(*entry.value, m_page);
    } else if (look.IsStream()) {
      m_is_transparent |= m_content.CheckForm(look, m_page);
    } else {
      m_run.Report(Finding::corrupt_document, &m_dict);
    }
  }

  ConformanceRun& m_run;
  ContentChecks& m_content;
  OutputIntents& m_intents;
  const Page& m_page;
  Annot m_annot;
  Obj& m_dict;
  bool m_is_transparent = false;
};

}  // namespace

bool CheckAnnotations(ConformanceRun& run, ContentChecks& content, OutputIntents& intents, const Page& page) {
  Obj* const annotations = page.GetAnnots();
  bool is_transparent = false;
  // From the end to the front, since erasing moves what follows: with four entries, taking out
  // index 2 leaves 1 and 0 in place. A missing array, or something else in its place, counts as
  // empty.
  for (size_t i = annotations && annotations->IsArray() ? annotations->Size() : 0; i-- > 0;) {
    Obj* const dictionary = annotations->GetAt(i);
    bool stays = true;
    if (Annot(dictionary).IsValid()) {
      run.Try(Finding::corrupt_content, dictionary, [&] {
        AnnotCheck check(run, content, intents, page, Annot(dictionary));
        // Assigned only once Run has returned, so an annotation whose check breaks off by an
        // exception remains in the array.
        stays = check.Run();
        is_transparent |= check.IsTransparent();
      });
    } else if (run.IsPDFA()) {
      stays = !run.Report(Finding::unknown_annotation, annotations);
    }
    if (!stays) annotations->EraseAt(i);
  }
  return is_transparent;
}

}  // namespace qox::PDF::PDFA
