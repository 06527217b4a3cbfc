/*
 * Reads content operator by operator and hands out elements, with a stack of levels for content
 * inside content. Begin closes what is open and opens the first level; Next prepares the top
 * element and processes operators until it is ready; End closes the top level and goes back to the
 * one below. Each level has its own element, input and count of marks. The tokenizer m_stream, the
 * stack of resources and the context are shared by them, so Open and End must hand these over in
 * order.
 */
#include "pdf/content/ElementReaderImpl.h"

#include "base/core/Exception.h"
#include "pdf/content/MatrixEntry.h"
#include "pdf/ocg/Context.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "sdf/trees/NumberTree.h"

namespace qox::PDF {
namespace {

using SDF::N;

// Who draws content calls itself for each level, and 100 of them fit on the stack of a small thread (512 KB). Files
// that are meant to be read need few.
constexpr size_t kMostLevels = 100;
// Forms that show each other twice on every level are shown 2^levels times. So the content that lies deeper than that
// of forms in forms is counted, of which a page has little.
constexpr size_t kOuterLevels = 3;
// 131072, counted from one Start to the next.
constexpr uint32_t kMostInner = 1 << 17;

}  // namespace

ElementReaderImpl::ElementReaderImpl() : Parser(nullptr) {}

void ElementReaderImpl::Start(SDF::Obj& content, OCG::Context* context) {
  while (m_depth > 0) End();
  // Only now may the context change, because the End calls above pop their marks from the old one.
  m_context = context;
  m_resources = {};
  m_resources.doc = content.GetDoc();
  // Spaces are cached by the address of their object, which means nothing for another document.
  m_color_spaces.clear();
  m_fonts.clear();
  m_operator_index = 0;
  m_inner_count = 0;
  KeepNumberText(false);
}

void ElementReaderImpl::Begin(const Page& page, OCG::Context* context) {
  SDF::Obj* dictionary = page.GetSDFObj();
  SDF::Document* doc = page.IsValid() ? dictionary->GetDoc() : nullptr;
  QOX_REQUIRE_AS("doc", doc, "The page is not valid");
  Start(*dictionary, context);
  if (m_context) m_context->ClearMarks();
  m_resources.content = page.GetContents();
  std::unique_ptr<ContentInput> input;
  // A page without contents still gets a level, just one without input.
  if (const SDF::Obj* contents = m_resources.content) {
    QOX_REQUIRE(contents->IsStream() || contents->IsArray(), "Bad page");
    input = std::make_unique<ContentInput>(ContentInput::Parts{*contents});
  }
  SDF::Obj* resources = page.FindInheritedAttribute(N::Resources);
  UseRecord(Open({Kind::content, -1, dictionary, resources}, std::move(input), {}), *dictionary);
}

void ElementReaderImpl::Begin(SDF::Obj& stream, SDF::Obj* resources, OCG::Context* context, bool ignore_matrix) {
  Start(stream, context);
  m_resources.content = &stream;
  SDF::Obj* own = SDF::FindDict(&stream, N::Resources);
  // The stream's own resources win, and the caller's lie below them. They are pushed before Open
  // notes the size of the stack, so they aren't part of the level.
  if (resources && own && own != resources) m_resources.stack.push_back(resources);
  Level& level = Open({Kind::content, -1, &stream, own ? own : resources}, std::make_unique<ContentInput>(stream), {});
  // Open clears the base, so the matrix can only be set after it.
  if (!ignore_matrix) level.base = GetMatrixEntry(&stream);
  UseRecord(level, stream);
}

// What others have read of the content is taken in its place, or else kept for them.
void ElementReaderImpl::UseRecord(Level& level, const SDF::Obj& content) {
  // Records belong to indirect objects, so direct content is read anew each time. So is content
  // for which a log is found.
  if (!keeps_content || !level.input || !content.IsIndirect() || FindLog(12)) return;
  auto& records = content.GetDoc()->Part<ContentRecords>();
  level.record = records.Find(content);
  level.next_in_record = 0;
  if (!level.record) {
    level.recording = records.Begin(content);
    return;
  }
  // The tokenizer reads from the input, so it has to let go before the input is destroyed. From
  // here on the record stands in for both.
  m_stream = {};
  level.input.reset();
}

// Opens all or nothing: what can fail comes first.
ElementReaderImpl::Level& ElementReaderImpl::Open(const Opening& opening, std::unique_ptr<ContentInput> input,
                                                  const GStateImpl& state) {
  QOX_REQUIRE(m_depth < kMostLevels, "Content is nested too deeply");
  if (m_depth > kOuterLevels && m_inner_count < kMostInner) ++m_inner_count;
  // The count stops at the limit, and from then on even shallow forms are refused. Only a first
  // level can still open, for which Start has set the count to 0.
  QOX_REQUIRE(m_depth == 0 || m_inner_count < kMostInner, "Content is nested too often");
  // Closed levels are kept for reuse, so m_levels only grows and m_depth tells how many are open.
  // They lie behind pointers, so references to a level stay good when the vector moves.
  if (m_depth == m_levels.size()) m_levels.push_back(std::make_unique<Level>());
  Level& level = *m_levels[m_depth];
  level.element.Reset(state);
  level.element.struct_parents = opening.object ? FindStructParents(*opening.object) : nullptr;
  level.kind = opening.kind;
  level.parent = opening.parent;
  level.base = {};
  level.object = opening.object;
  level.marks = 0;
  level.marks_object = false;
  // Noted before the push, so that End cuts off the resources of this level too.
  level.first_resources = m_resources.stack.size();
  m_resources.stack.push_back(opening.resources);

  m_stream.ReturnWindow();  // the level below goes on behind what it has read
  level.input = std::move(input);
  m_stream = level.input ? SDF::TokenReader(*level.input) : SDF::TokenReader();
  ++m_depth;
  // Has to follow both Reset, which puts the plain device spaces back, and the push, since the
  // defaults come from the top of the stack.
  UseDefaultColorSpaces(level.element);
  return level;
}

// True when no level is left open, also when there was none. Marks that the content never closed
// are popped while their level is still on top, so that the context gets back to where it was.
bool ElementReaderImpl::End() {
  if (m_depth == 0) return true;
  m_stream = {};
  Top().input.reset();
  Top().record.reset();
  Top().recording.reset();
  while (Top().marks > 0) PopMark();
  m_resources.stack.resize(Top().first_resources);
  if (--m_depth == 0) return true;
  // A level that replays a record has no input to go back to.
  if (Top().input) m_stream.AttachFilter(*Top().input);
  return false;
}

// What content says about colours of the device: it means these spaces. One that doesn't fit its role is ignored.
void ElementReaderImpl::UseDefaultColorSpaces(ElementBuilderImpl& element) {
  const SDF::Obj* spaces = SDF::FindDict(m_resources.stack.back(), N::ColorSpace);
  if (!spaces) return;
  struct Role {
    N name;
    DeviceSpace device;
    int components;
    ColorSpace::Type excluded;
  };
  // The number of components alone isn't enough: Lab has three but can't stand for RGB, and an
  // indexed space has one but can't stand for gray. A gray space as DefaultRGB fails by 1 against
  // 3.
  for (const Role& role : {Role{N::DefaultRGB, DeviceSpace::rgb, 3, ColorSpace::e_lab},
                           Role{N::DefaultCMYK, DeviceSpace::cmyk, 4, ColorSpace::e_null},
                           Role{N::DefaultGray, DeviceSpace::gray, 1, ColorSpace::e_indexed}}) {
    SDF::Obj* object = SDF::FindLive(spaces, role.name);
    if (!object) continue;
    // Caught inside the loop, so that one damaged space doesn't cost the others.
    try {
      const ColorSpace& space = GetColorSpace(*object);
      if (space.GetComponentNum() == role.components && space.GetType() != role.excluded)
        element.SetDefaultColorSpace(role.device, space);
    } catch (const Common::Exception&) {  // a damaged one
    }
  }
}

// The elements of the logical structure that the marks in content belong to. They are found by the number that the
// content has in the structure's tree of parents.
SDF::Obj* ElementReaderImpl::FindStructParents(const SDF::Obj& content) const {
  try {
    const SDF::Obj* key = SDF::FindNumber(&content, N::StructParents);
    if (!key) key = SDF::FindNumber(&content, N::StructParent);
    if (!key || !m_resources.doc) return nullptr;
    const SDF::Obj* root = SDF::FindDict(m_resources.doc->GetRoot(), N::StructTreeRoot);
    const SDF::NumberTree tree(SDF::FindDict(root, N::ParentTree));
    SDF::Obj* parents = tree.IsValid() ? tree.GetValue(SDF::ToInt(key->GetNumber())) : nullptr;
    // A container is enough here, because GetParentStructElement checks for an array itself.
    return parents && parents->IsContainer() ? parents : nullptr;
  } catch (const Common::Exception&) {
    return nullptr;
  }
}

// Tells whether an object is being read on some level, as when a form shows itself, directly or
// through others. References are followed on both sides, so two of them to one object match.
bool ElementReaderImpl::IsOpen(const SDF::Obj* object) const {
  if (!object) return false;
  const SDF::Obj* direct = object->GetDirect();
  for (size_t i = 0; i < m_depth; ++i)
    if (m_levels[i]->object && m_levels[i]->object->GetDirect() == direct) return true;
  return false;
}

Element* ElementReaderImpl::Next() {
  if (m_depth == 0) return nullptr;
  // The notes on colours are for one element, so they start empty.
  if (PDFA::PDFAComplianceImpl* log = FindLog(11)) {
    log->element_color_spaces.clear();
    log->device_colors.clear();
  }
  // This mark was for the last element alone. The flag is cleared along with it, so that it is
  // popped only once.
  if (std::exchange(Top().marks_object, false)) PopMark();
  ElementBuilderImpl& element = Top().element;
  element.Prepare();
  // Prepare may have completed the element already, with the next string of an array or the text
  // of a new line; no operator is read then. Operators that only change the state leave it
  // unready, and the loop goes on.
  while (!element.IsReady() && ProcessNextOperator()) {
  }
  return GetReadyElement();
}

Element* ElementReaderImpl::Current() { return GetReadyElement(); }

ElementBuilderImpl* ElementReaderImpl::GetReadyElement() const {
  ElementBuilderImpl* element = GetElement();
  if (!element || !element->IsReady()) return nullptr;
  // Place and visibility are set when the element is handed out, so Current answers for the
  // context as it is now.
  element->operator_index = m_operator_index;
  if (m_context) element->is_oc_visible = m_context->IsCurrentlyVisible();
  return element;
}

void ElementReaderImpl::PushMark(const SDF::Obj* layer) {
  // Counted without a context too, so that begins and ends in the content still pair up.
  ++Top().marks;
  if (m_context) m_context->PushOC(layer);
}

void ElementReaderImpl::PopMark() {
  // The count is the level's own, so a surplus end inside a form can't pop a mark of the content
  // around it.
  if (Top().marks == 0) return;
  --Top().marks;
  if (m_context) m_context->PopOC();
}

// Throws when nothing is open, unlike GetCurrentGState, which answers null.
ElementReaderImpl::Level& ElementReaderImpl::CheckedTop() const {
  QOX_REQUIRE_AS("mp_element", m_depth != 0, "Bad stream");
  return Top();
}

const ChangeList& ElementReaderImpl::GetChanges() const { return CheckedTop().element.State().GetChanges(); }

void ElementReaderImpl::ClearChangeList() { CheckedTop().element.State().ClearChangeList(); }

GState* ElementReaderImpl::GetCurrentGState() const { return m_depth ? &Top().element.State() : nullptr; }

SDF::Obj* ElementReaderImpl::GetCurrentResources() const {
  return m_resources.stack.empty() ? nullptr : m_resources.stack.back();
}

const ColorSpace& ElementReaderImpl::GetColorSpace(SDF::Obj& object) {
  const SDF::Obj* direct = object.GetDirect();
  if (const auto found = m_color_spaces.find(direct); found != m_color_spaces.end()) return found->second;
  // References to one object share an entry. A space that fails to load throws before anything is
  // stored, so it is tried again next time.
  return m_color_spaces.emplace(direct, ColorSpace(&object)).first->second;
}

PDFA::PDFAComplianceImpl* ElementReaderImpl::FindLog(int last_level) const {
  return PDFA::FindLog(m_resources.doc, last_level);
}

void ElementReaderImpl::Report(int code, const SDF::Obj* object, int last_level) const {
  if (PDFA::PDFAComplianceImpl* log = FindLog(last_level)) log->AddError(code, object);
}

void ElementReaderImpl::NoteDeviceColor(int family) const {
  if (PDFA::PDFAComplianceImpl* log = FindLog(11)) log->device_colors.insert(family);
}

// Only the address is kept, and the following call of Next drops it.
void ElementReaderImpl::NoteColorSpace(const SDF::Obj& space) const {
  if (PDFA::PDFAComplianceImpl* log = FindLog(11)) log->element_color_spaces.insert(&space);
}

}  // namespace qox::PDF
