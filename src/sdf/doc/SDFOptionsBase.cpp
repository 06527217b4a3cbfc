#include "sdf/doc/SDFOptionsBase.h"

#include "base/core/Exception.h"
#include "base/text/UString.h"

namespace qox::SDF {

SDFOptionsBase::SDFOptionsBase(Obj* sdf_dict) {
  QOX_REQUIRE_AS("sdf_dict->IsDict()", !sdf_dict || sdf_dict->IsDict(), "Options base must be an SDF::Dict");
  if (!sdf_dict) m_own.reset(new Dict);
  m_open.push_back(sdf_dict ? sdf_dict : m_own.get());
}

std::unique_ptr<SDFOptionsBase> SDFOptionsBase::CreateCopy(Obj* sdf_dict) {
  auto copy = std::make_unique<SDFOptionsBase>();
  if (sdf_dict) {
    SDFOptionsBase given(sdf_dict);
    CopyOptions(*copy, given);
  }
  return copy;
}

Obj* SDFOptionsBase::Add(StringRef name, Obj* value) {
  ObjHolder holder(value);
  Obj& container = Container();
  if (container.IsDict())
    container.Put(Key(name), value);
  else
    container.PushBack(value);
  return holder.release();
}

OptionsBase& SDFOptionsBase::PutNumber(StringRef name, double value) {
  Add(name, new Number(value));
  return *this;
}
OptionsBase& SDFOptionsBase::PutString(StringRef name, StringRef value) {
  Add(name, new Str(UString(value)));
  return *this;
}
OptionsBase& SDFOptionsBase::PutBool(StringRef name, bool value) {
  Add(name, new Bool(value));
  return *this;
}
OptionsBase& SDFOptionsBase::PutRect(StringRef name, const Rect& value) {
  Container().IsDict() ? Container().PutRect(Key(name), value)
                       : Container().PushBackRect(value.x1, value.y1, value.x2, value.y2);
  return *this;
}

OptionsBase& SDFOptionsBase::StartSubOptions(StringRef name) {
  m_open.push_back(Add(name, new Dict));
  return *this;
}
OptionsBase& SDFOptionsBase::StartSubArray(StringRef name) {
  m_open.push_back(Add(name, new Array));
  return *this;
}
OptionsBase& SDFOptionsBase::EndSubOptions() {
  if (m_open.size() > 1) m_open.pop_back();
  return *this;
}

OptionValue SDFOptionsBase::Convert(const Obj* value) {
  OptionValue result;
  result.m_name = m_name;
  if (!value) return result;
  switch (value->GetType()) {
    case Obj::e_bool:
      result.SetBool(value->GetBool());
      break;
    case Obj::e_number:
      result.SetNumber(value->GetNumber());
      break;
    case Obj::e_string:
      m_text = value->GetAsPDFText().ConvertToUtf8();
      result.SetString(m_text);
      break;
    case Obj::e_dict:
      result.SetObject(value);
      break;
    case Obj::e_array:
      result.SetArray(value);
      break;
    default:
      break;
  }
  return result;
}

OptionValue SDFOptionsBase::Get(uint32_t index) { return Get(StringRef(std::to_string(index))); }

OptionValue SDFOptionsBase::Get(StringRef name) {
  m_name = name.ToStdString();
  const Obj& container = Container();
  if (container.IsDict()) return Convert(container.FindObj(Key(m_name)));
  uint32_t index;
  return Convert(name.ParseUInt32(&index) && index < container.Size() ? container.GetAt(index) : nullptr);
}

FlexVector<StringRef, 0> SDFOptionsBase::GetNames() {
  FlexVector<StringRef, 0> names;
  if (Container().IsDict())
    for (auto [key, value] : Container().Entries()) names.push_back(key->Text());
  return names;
}

MaybeOwned<OptionsBase> SDFOptionsBase::MakeSubOptions(const OptionValue& value) {
  auto options = std::make_unique<SDFOptionsBase>();
  if (value.m_container) options->m_open = {static_cast<Obj*>(const_cast<void*>(value.m_container))};
  return options;
}

}  // namespace qox::SDF
