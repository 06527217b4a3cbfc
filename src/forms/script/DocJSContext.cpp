/*
 * Runs the scripts of a document in an interpreter that is made on first use. A ScriptEvent locks
 * the document's context, loads the engine or tells it about changes in the form, and gives access
 * to it until it is destroyed. A counter of form revisions decides whether the runtime needs a new
 * description.
 */
#include "forms/script/DocJSContext.h"

#include "base/core/Exception.h"
#include "base/sys/Settings.h"
#include "forms/script/FormDescription.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/field/FormRevision.h"
#include "pdf/font/LumosaResources.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/Scripts.h"

namespace qox::js {

namespace {

constexpr char kFormDescription[] = "jsonpdfinfo";  // the name by which runtimes know it
constexpr char kDocumentHandle[] = "p_doc";         // what they give back with each event; it needs no meaning

}  // namespace

void DocJSContext::SetEventCallback(ScriptEngine::Listener callback, void* custom_data) {
  // The listener has to be in place before Initialize, as the document's scripts may already call
  // it.
  m_host.listener = callback;
  m_host.custom_data = custom_data;
  if (!SDF::GetDocumentJavaScripts(m_doc).empty()) Initialize(m_doc);
}

uint32_t DocJSContext::GetRevision() const { return m_doc.Part<PDF::FormRevision>().changes; }

void DocJSContext::DescribeForm() {
  m_known_revision = GetRevision();
  m_engine->SetGlobal(kFormDescription, js::DescribeForm(m_doc));
}

// The order matters: the handle and the description are set as globals before the runtime runs,
// and the document's own scripts come last because they build on it.
void DocJSContext::Load() {
  m_engine = std::make_unique<ScriptEngine>(m_host);
  m_is_loaded = true;
  m_engine->SetGlobal(kDocumentHandle, 1);
  DescribeForm();
  const auto runtime = PDF::Resource::GetCompiledJS();
  QOX_REQUIRE(runtime, "JavaScript implementation not in resource file.");
  const std::vector<unsigned char> script = Filters::ReadAll(*runtime);
  // If this fails, is_alive stays false and IsActive turns later events away.
  m_host.is_alive = m_engine->RunInDocument(StringRef(script.data(), script.size()));
  QOX_REQUIRE(m_host.is_alive, "The JavaScript implementation of the resource file doesn't run");
  for (const UString& document_script : SDF::GetDocumentJavaScripts(m_doc))
    m_engine->RunInDocument(document_script.ConvertToUtf8());
}

// A document without a context counts as active, since the first event will make one. A thread
// that is already running a script gets false, because another ScriptEvent would lock the same
// mutex again.
bool IsActive(SDF::Document& doc) {
  if (!Lumosa::GetSwitches().m_javascript) return false;
  const auto* context = doc.FindPart<DocJSContext>();
  return !context || (context->IsAlive() && !context->IsRunningHere());
}

void Initialize(SDF::Document& doc) {
  // The temporary does its work in the constructor and releases the interpreter at once.
  if (IsActive(doc)) ScriptEvent{doc};
}

bool HasFormScripts(SDF::Document& doc) {
  const auto* context = doc.FindPart<DocJSContext>();
  return (context && context->IsLoaded()) || SDF::FindLive(SDF::FindDict(doc.GetRoot(), SDF::N::AcroForm), SDF::N::CO);
}

ScriptEvent::ScriptEvent(SDF::Document& doc, ScriptLimits::Clock::duration time)
    : m_context(doc.Part<DocJSContext>()), m_lock(m_context.m_mutex) {
  m_context.m_running_thread = std::this_thread::get_id();
  m_context.m_host.StartEvent(time);
  try {
    if (!m_context.m_engine) {
      m_context.Load();
    } else if (m_context.m_known_revision != m_context.GetRevision()) {
      m_context.DescribeForm();
      m_context.m_engine->Run("loadDocument(jsonpdfinfo);");
    }
  } catch (...) {
    // The destructor doesn't run when the constructor throws, so the thread has to be cleared
    // here. The lock is released as a finished member.
    m_context.m_running_thread = std::thread::id();
    throw;
  }
}

ScriptEvent::~ScriptEvent() { m_context.m_running_thread = std::thread::id(); }

}  // namespace qox::js
