/*
 * Keeps type, name and code of an annotation's frame in step, whichever of the three is set. A
 * table shared by the whole process, filled through QORDrwFrameTable, is asked first, and the
 * annotation's standard helps where the table has no name or type. Each of these setters ends in
 * Store, which writes all three fields, so the getters just read them back.
 */
#include <map>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/features/fields.h"
#include "interfaces/text.h"

namespace {

struct Row {
  QORUnicodeString name;
  int code;
};
constexpr int FirstFreeCode = 100;

// Made at the first call and never destroyed, so it can be used while other statics are set up or
// torn down.
std::map<QORDrwFrameType, Row>& Rows() {
  static auto& rows = *new std::map<QORDrwFrameType, Row>;
  return rows;
}
// Adds a missing row, with a code of its own: type 7 gets 107.
Row& RowOf(QORDrwFrameType type) { return Rows().try_emplace(type, Row{"", FirstFreeCode + type}).first->second; }

}  // namespace

void QORDrwFrameTable::SetName(QORDrwFrameType type, const char* name) { RowOf(type).name = name; }
void QORDrwFrameTable::SetCode(QORDrwFrameType type, int code) { RowOf(type).code = code; }

class QORAnnFrameExt : public QORImplements<QORIDrwAnnFrame> {
  QOR_CLASS(QORAnnFrameExt, QORBaseUnknown, QORCodeExtension, "DrwAnnFrame")
 public:
  QORDrwFrameType GetFrameType() override { return static_cast<QORDrwFrameType>(Fields().GetInt("FrameType")); }
  HRESULT SetFrameType(QORDrwFrameType type) override {
    // A copy, so that a name from the standard doesn't end up in the table.
    QORUnicodeString name = RowOf(type).name;
    if (const QORIDftAnnDataFromStd_var standard = GetStandard(); name.IsNull() && standard)
      standard->GetFrameName(type, name);
    return Store(type, name);
  }
  HRESULT GetFrameName(QORUnicodeString& name) override {
    name = Fields().GetText("FrameName");
    return S_OK;
  }
  HRESULT SetFrameName(const QORUnicodeString& name) override {
    for (const auto& [type, row] : Rows())
      if (row.name == name && !name.IsNull()) return Store(type, name);
    int type = FrameUnknown;
    if (const QORIDftAnnDataFromStd_var standard = GetStandard())
      if (FAILED(standard->GetFrameTypeByName(name, type))) type = FrameUnknown;
    return Store(static_cast<QORDrwFrameType>(type), name);
  }
  int GetFrameCode() override { return Fields().GetInt("FrameCode"); }
  HRESULT SetFrameCode(int code) override {
    // Where rows share a code, the first in the order of types wins.
    for (const auto& [type, row] : Rows())
      if (row.code == code) return Store(type, row.name);
    // Undoes what RowOf does for types without a row: 107 leads to type 7. Smaller codes that no
    // row has are refused, and nothing is stored.
    return code >= FirstFreeCode ? SetFrameType(static_cast<QORDrwFrameType>(code - FirstFreeCode)) : E_INVALIDARG;
  }
  HRESULT SetFrameMode(int mode) override { return Fields().SetInt("FrameMode", mode); }

 private:
  QORFields Fields() const { return QORFields(this); }
  QORIDftAnnDataFromStd_var GetStandard() { return QORAnnModelToolbox::GetStandard(GetImpl()); }
  HRESULT Store(QORDrwFrameType type, const QORUnicodeString& name) {
    // The code is taken from the table, even if the caller came with another one.
    Fields().SetInt("FrameCode", RowOf(type).code);
    Fields().SetText("FrameName", name);
    return Fields().SetInt("FrameType", type);
  }
};
QOR_TIE(QORAnnFrameExt, QORIDrwAnnFrame)
