// Signature handlers of the client, as a save uses them and as the client calls them himself.
#include <gtest/gtest.h>

#include "api/frame/Handles.h"
#include "api/security/CWrapSignatureHandler.h"
#include "base/core/Exception.h"
#include "lumosa/QOX_Error.h"
#include "lumosa/QOX_UString.h"

namespace qox::SDF {
namespace {

// The client's user data: the appended bytes, a count of destructor runs, and the error that the
// reset callback returns.
struct Signer {
  std::string data = {};
  int destroyed = 0;
  QOX_Exception error = nullptr;
};
Signer& Of(void* impl) { return *static_cast<Signer*>(impl); }

// The callbacks capture nothing, so they convert to plain C function pointers and reach the test's
// state only through impl. The handler keeps the address of signer, which must therefore outlive
// it.
QOX_SignatureHandler Create(Signer& signer) {
  QOX_SignatureHandler handler = nullptr;
  QOX_SignatureHandlerCreate(
      [](QOX_UString* name, void*) { return QOX_UStringAssignAscii(*name, "Signer", -1, QOX_UStringAscii); },
      [](const QOX_ByteSpan* data, void* impl) -> QOX_Exception {
        Of(impl).data.append(reinterpret_cast<const char*>(data->m_data), data->m_size);
        return nullptr;
      },
      [](bool* done, void* impl) {
        Of(impl).data.clear();
        *done = !Of(impl).error;
        return Of(impl).error;
      },
      [](QOX_ByteSpan* signature, void* impl) -> QOX_Exception {
        const std::string& data = Of(impl).data;
        // With no data the span stays as the caller set it, and the test expects that to mean an
        // empty signature. Otherwise it points into Signer::data without a copy, so it holds only
        // until the next append or reset.
        if (!data.empty()) *signature = {reinterpret_cast<const uint8_t*>(data.data()), data.size()};
        return nullptr;
      },
      [](void* impl) -> QOX_Exception {
        ++Of(impl).destroyed;
        return nullptr;
      },
      &signer, &handler);
  return handler;
}

// Returns an empty string when no Common::Exception is thrown, so a call that wrongly succeeds
// fails the comparison too.
std::string MessageOf(const std::function<void()>& call) {
  try {
    call();
  } catch (const Common::Exception& e) {
    return e.GetMessage() + " | " + e.GetCondExpr() + " | " + e.GetFunction();
  }
  return "";
}

}  // namespace

TEST(SignatureHandler, ASaveCallsTheClient) {
  Signer signer;
  const QOX_SignatureHandler handle = Create(signer);
  auto& handler = api::Unwrap<SignatureHandler>(handle);
  const UString first = handler.GetName();
  EXPECT_EQ(handler.GetName(), first);
  EXPECT_EQ(first, UString(u"Signer"));
  EXPECT_TRUE(handler.Reset());
  EXPECT_TRUE(handler.CreateSignature().empty());
  // The zero in the middle shows that the length, not a terminator, decides how much is passed on.
  const unsigned char bytes[] = {'a', 0, 'b'};
  handler.AppendData(bytes, 3);
  EXPECT_EQ(handler.CreateSignature(), std::vector<unsigned char>(bytes, bytes + 3));

  signer.error = QOX_CreateException("card", "reader.c", 7, "Sign", "No card");
  EXPECT_EQ(MessageOf([&] { handler.Reset(); }), "No card | card | Sign");
  bool done;
  // Through the C function the client's own exception comes back as the same pointer.
  EXPECT_EQ(QOX_SignatureHandlerReset(handle, &done), signer.error);

  void* impl = nullptr;
  EXPECT_FALSE(QOX_SignatureHandlerGetUserImpl(handle, &impl));
  // Cleared again, so that the later check proves that Destroy wrote the pointer itself.
  EXPECT_EQ(std::exchange(impl, nullptr), &signer);
  QOX_SignatureHandlerDestructor(handle);
  // The explicit destructor call above has counted one; taking impl back here drops the callback,
  // so the count stays at 1.
  QOX_SignatureHandlerDestroy(handle, &impl);
  EXPECT_EQ(impl, &signer);
  EXPECT_EQ(signer.destroyed, 1);
  // Nobody takes the user data back, so the destructor runs and the count goes from 1 to 2.
  QOX_SignatureHandlerDestroy(Create(signer), nullptr);
  EXPECT_EQ(signer.destroyed, 2);
  EXPECT_FALSE(QOX_SignatureHandlerDestroy(nullptr, &impl));
  EXPECT_EQ(impl, &signer);
}

TEST(SignatureHandler, MissingCallbacksAreNamed) {
  QOX_SignatureHandler handle;
  QOX_SignatureHandlerCreate(nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, &handle);
  auto& handler = api::Unwrap<SignatureHandler>(handle);
  EXPECT_EQ(MessageOf([&] { handler.GetName(); }),
            "Missing implementation for SignatureHandler GetName. | m_get_name != NULL | "
            "qox::SDF::CWrapSignatureHandler::GetName");
  EXPECT_EQ(MessageOf([&] { handler.AppendData(nullptr, 0); }),
            "Missing implementation for SignatureHandler AppendData. | m_append_data != NULL | "
            "qox::SDF::CWrapSignatureHandler::AppendData");
  EXPECT_EQ(MessageOf([&] { handler.Reset(); }),
            "Missing implementation for SignatureHandler Reset. | m_reset != NULL | "
            "qox::SDF::CWrapSignatureHandler::Reset");
  EXPECT_EQ(MessageOf([&] { handler.CreateSignature(); }),
            "Missing implementation for SignatureHandler CreateSignature. | m_create_signature != NULL | "
            "qox::SDF::CWrapSignatureHandler::CreateSignature");

  // Each callback is tested before it is called, so the null arguments are never reached.
  const std::pair<QOX_Exception, std::string> calls[] = {
      {QOX_SignatureHandlerGetName(handle, nullptr), "GetName"},
      {QOX_SignatureHandlerAppendData(handle, nullptr), "AppendData"},
      {QOX_SignatureHandlerReset(handle, nullptr), "Reset"},
      {QOX_SignatureHandlerCreateSignature(handle, nullptr), "CreateSignature"},
      {QOX_SignatureHandlerDestructor(handle), "Destructor"},
  };
  for (const auto& [error, name] : calls) {
    EXPECT_EQ(QOX_GetMessage(error), "QOX_SignatureHandler" + name + " undefined.");
    EXPECT_EQ(QOX_GetFunction(error), "QOX_SignatureHandler" + name);
  }
  // A null destructor is an error when called directly, but not when the handler is freed.
  EXPECT_FALSE(QOX_SignatureHandlerDestroy(handle, nullptr));
}

}  // namespace qox::SDF
