/*
 * Stores the frame of a geometric tolerance as a tree of features and draws it as one legacy
 * element. The frame lists rows; a row holds its type, one tolerance and a list of datum
 * references, each with a text of its own. The accessors go down this tree through GetRow and
 * GetReference, with numbers from 1, and Draw reads it through the same getters to add the boxes.
 * SetToleranceType is what creates a row, so it must come before SetTolerance and
 * AddDatumReference for that row. The getters answer a missing part with zeros and empty texts,
 * not with an error.
 */
#include "host/drawing/annotation_parts.h"
#include "host/features/feature_types.h"
#include "interfaces/dimension.h"
#include "interfaces/kinds.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnInstanciate.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"
#include "library/QORAnnYqAnnot.m/LocalInterfaces/DrawnAnnotation.h"

using Keys = QORKeySetDraftCatalog;

// The frame of a geometric tolerance. Its rows, their tolerances and datum references are features of their own.
class QORDrwGDT : public DrawnAnnotation, public QORImplements<QORIDrwGDT> {
  QOR_CLASS(QORDrwGDT, QORDrwAnnotationComponent, QORDataExtension, "DrwGDT")

 public:
  int Build() override { return DrawnAnnotation::Build(); }
  using DrawnAnnotation::Move;
  void Move(double dx, double dy) override { DrawnAnnotation::Move(dx, dy); }

  int GetNbRow() override;
  int GetNbDatumReference(int row) override;
  void SetToleranceType(int row, int type) override;
  void SetTolerance(int row, int valueType, QORUnicodeString value, int modifier) override;
  void AddDatumReference(int row, QORUnicodeString datum, int modifier) override;
  void SetDatumReference(int row, int index, const QORUnicodeString& datum, const int& modifier) override;
  void RemoveDatumReference(int row, int index) override;
  int GetToleranceType(int row) override;
  void GetTolerance(int row, int& valueType, QORUnicodeString& value, int& modifier) override;
  void GetDatumReference(int row, int index, QORUnicodeString& datum, int& modifier) override;
  void GetAnchor(int& horizontal, int& vertical) override;
  void SetAnchor(int horizontal, int vertical) override { StoreAnchor(horizontal, vertical); }

 private:
  HRESULT Draw(const LegacyPen& pen, QORIYqText_var& element) override;
  bool IsRedrawnByMove() override;
  void AddBoxes(const QORIYqText_var& frame, int row, bool withCharacteristic);

  QORISpecAttrAccess_var GetRow(int row);
  // This declaration hides the GetReference of the base class, so the using below is needed to
  // keep that one reachable by its plain name.
  QORISpecAttrAccess_var GetReference(int row, int index);
  using DrawnAnnotation::GetReference;
  QORISpecObject_var Make(const char* type);
};
QOR_TIE(QORDrwGDT, QORIDrwGDT, QORIDrwAnnotationComponent, QORIDrwEltWithLeader, QORIDrwAnnotation, QORIMove2D,
        QORIDftEquivMatrixForExplode, QORIAnnEltWith3DLeader, QORISpecObject, LifeCycleObject)

// ---- Content

namespace {

constexpr const char* noSuchRow = "the tolerance frame has no such row";

// Null stands for a missing owner as well as for a number out of range, so GetReference can pass
// on a missing row without testing it.
QORISpecAttrAccess_var GetItem(const QORISpecAttrAccess_var& owner, const QORISpecAttrKey_var& list, int index) {
  if (!owner || index < 1 || index > owner->GetListSize(list)) return nullptr;
  return owner->GetSpecObject(list, index);
}

}  // namespace

QORISpecAttrAccess_var QORDrwGDT::GetRow(int row) { return GetItem(GetImpl(), Keys::GetKeyDrwGDTDrwGDTRow(), row); }

QORISpecAttrAccess_var QORDrwGDT::GetReference(int row, int index) {
  return GetItem(GetRow(row), Keys::GetKeyDrwGDTRowDrwGDTReference(), index);
}

// The new feature goes into the drawing container of this frame, but no row or list refers to it
// until the caller links it. The callers also test for null.
QORISpecObject_var QORDrwGDT::Make(const char* type) {
  return QORAnnInstanciate::InstanciateNew(type, QORAnnViewContAccessTool::GetDrwCont(GetImpl()));
}

int QORDrwGDT::GetNbRow() {
  const QORISpecAttrAccess_var access = GetImpl();
  return AnnMissing(access) ? 0 : access->GetListSize(Keys::GetKeyDrwGDTDrwGDTRow());
}

int QORDrwGDT::GetNbDatumReference(int row) {
  const QORISpecAttrAccess_var access = GetRow(row);
  return access ? access->GetListSize(Keys::GetKeyDrwGDTRowDrwGDTReference()) : 0;
}

// 0 stands for a missing row as well as for a row without characteristic; Draw relies on both
// meanings.
int QORDrwGDT::GetToleranceType(int row) {
  const QORISpecAttrAccess_var access = GetRow(row);
  return access ? access->GetInt(Keys::GetKeyDrwGDTRowDrwGDTToleranceType()) : 0;
}

// Adds a row when there is none with this number, but only one per call: with two rows, a call for
// row 5 adds a single row. Rows must therefore be set in order, starting from 1.
void QORDrwGDT::SetToleranceType(int row, int type) {
  QORISpecAttrAccess_var access = GetRow(row);
  if (!access) {
    const QORISpecAttrAccess_var frame = GetImpl();
    access = Make("DrwGDTRow");
    if (AnnMissing(frame) || !access) return;
    frame->SetSpecObject(Keys::GetKeyDrwGDTDrwGDTRow(), access);
  }
  access->SetInt(Keys::GetKeyDrwGDTRowDrwGDTToleranceType(), type);
}

void QORDrwGDT::SetTolerance(int row, int valueType, QORUnicodeString value, int modifier) {
  const QORISpecAttrAccess_var owner = GetRow(row);
  // Unlike SetToleranceType, this creates no row, so a missing one is reported and nothing is
  // stored.
  if (AnnFails(owner != nullptr, noSuchRow)) return;
  QORISpecAttrAccess_var tolerance = owner->GetSpecObject(Keys::GetKeyDrwGDTRowDrwGDTTolerance());
  // Made by the first call and reused by later ones, so that they change the row's tolerance
  // instead of adding another.
  if (!tolerance) {
    tolerance = Make("DrwGDTTolerance");
    if (!tolerance) return;
    owner->SetSpecObject(Keys::GetKeyDrwGDTRowDrwGDTTolerance(), tolerance);
  }
  tolerance->SetInt(Keys::GetKeyDrwGDTToleranceDrwGDTValueType(), valueType);
  tolerance->SetString(Keys::GetKeyDrwGDTToleranceDrwGDTValue(), value);
  tolerance->SetInt(Keys::GetKeyDrwGDTToleranceDrwGDTModifier(), modifier);
}

void QORDrwGDT::GetTolerance(int row, int& valueType, QORUnicodeString& value, int& modifier) {
  // Set before the early return below, as AddBoxes passes in variables without a value and reads
  // them afterwards.
  valueType = modifier = 0;
  value = "";
  const QORISpecAttrAccess_var owner = GetRow(row);
  const QORISpecAttrAccess_var tolerance =
      owner ? owner->GetSpecObject(Keys::GetKeyDrwGDTRowDrwGDTTolerance()) : QORISpecObject_var();
  if (!tolerance) return;
  valueType = tolerance->GetInt(Keys::GetKeyDrwGDTToleranceDrwGDTValueType());
  value = tolerance->GetString(Keys::GetKeyDrwGDTToleranceDrwGDTValue());
  modifier = tolerance->GetInt(Keys::GetKeyDrwGDTToleranceDrwGDTModifier());
}

void QORDrwGDT::AddDatumReference(int row, QORUnicodeString datum, int modifier) {
  const QORISpecAttrAccess_var owner = GetRow(row);
  if (AnnFails(owner != nullptr, noSuchRow)) return;
  // Each call makes a new reference, even for a datum that the row already has; SetDatumReference
  // is the way to change an existing one.
  const QORISpecAttrAccess_var reference = Make("DrwGDTReference");
  if (!reference) return;
  owner->SetSpecObject(Keys::GetKeyDrwGDTRowDrwGDTReference(), reference);
  // The datum is kept in a sub-text feature and not as a string in the reference, so readers have
  // to go through that feature.
  const QORIDrwSubText_var text = QORTextFactory::CreateSubText(QORAnnViewContAccessTool::GetDrwCont(GetImpl()));
  if (AnnMissing(text)) return;
  text->SetText(datum);
  reference->SetSpecObject(Keys::GetKeyDrwGDTReferenceDrwGDTDatum(), text);
  reference->SetInt(Keys::GetKeyDrwGDTReferenceDrwGDTModifier(), modifier);
}

void QORDrwGDT::SetDatumReference(int row, int index, const QORUnicodeString& datum, const int& modifier) {
  const QORISpecAttrAccess_var reference = GetReference(row, index);
  const QORIDrwSubText_var text =
      reference ? reference->GetSpecObject(Keys::GetKeyDrwGDTReferenceDrwGDTDatum()) : QORISpecObject_var();
  // The text is found only through the reference, so this one test covers both, and the reference
  // can be used below.
  if (!text) return;
  text->SetText(datum);
  reference->SetInt(Keys::GetKeyDrwGDTReferenceDrwGDTModifier(), modifier);
}

void QORDrwGDT::RemoveDatumReference(int row, int index) {
  const QORISpecObject_var reference = GetReference(row, index);
  // The reference is removed through its father; if either is missing, nothing happens.
  if (const QORISpecObject_var father = reference ? reference->GetFather() : QORISpecObject_var())
    father->Remove(reference, 0);
}

void QORDrwGDT::GetDatumReference(int row, int index, QORUnicodeString& datum, int& modifier) {
  datum = "";
  modifier = 0;
  const QORISpecAttrAccess_var reference = GetReference(row, index);
  const QORIDrwSubText_var text =
      reference ? reference->GetSpecObject(Keys::GetKeyDrwGDTReferenceDrwGDTDatum()) : QORISpecObject_var();
  // Without its text, a reference also reads as modifier 0, whatever is stored for the modifier.
  if (!text) return;
  datum = text->GetText(0);
  modifier = reference->GetInt(Keys::GetKeyDrwGDTReferenceDrwGDTModifier());
}

void QORDrwGDT::GetAnchor(int& horizontal, int& vertical) {
  // Set ahead of ReadAnchor, so these are what the caller gets wherever that writes nothing.
  horizontal = 0, vertical = 2;
  ReadAnchor(horizontal, vertical);
}

// ---- Drawing

namespace {

// Codes of the legacy elements, for characteristics 1 to 14 and modifiers 1 to 6.
constexpr int Characteristics[] = {0, 4, 3, 6, 5, 2, 1, 10, 12, 11, 13, 14, 15, 21, 20};
constexpr int Modifiers[] = {0, 30, 31, 33, 34, 32, 35};

// The value is the index: characteristic 3 gives 6, and modifier 5 gives 32. Negative values and
// those past the end, such as characteristic 15 or modifier 7, give 0, the same as entry 0.
template <std::size_t size>
int GetCode(const int (&codes)[size], int value) {
  return value >= 0 && value < static_cast<int>(size) ? codes[value] : 0;
}

constexpr int WithText = 2, WithModifier = 2;

}  // namespace

HRESULT QORDrwGDT::Draw(const LegacyPen& pen, QORIYqText_var& element) {
  // This also covers a frame without rows, as the type of a missing row reads as 0. The element is
  // then left untouched.
  if (GetToleranceType(1) == 0) return S_FALSE;
  const QORIDrwTextStyle_var style = GetGlobalTextStyle();
  if (AnnMissing(style)) return E_FAIL;
  pen.SetCharacters(style, LegacyPen::OfStyle);
  element = QORIYqText_var::Adopt(pen.factory->CreateYqGeomTolerance(pen.x, pen.y, pen.radians));
  if (AnnMissing(element)) return E_FAIL;
  // A row without characteristic continues the one above, and so do all rows below it.
  bool withCharacteristic = true;
  for (int row = 1; row <= GetNbRow(); ++row) {
    // Once false, it stays false: with the types 3, 0 and 5, only row 1 gets a symbol, and the 5
    // in row 3 isn't shown.
    withCharacteristic = withCharacteristic && GetToleranceType(row) != 0;
    AddBoxes(element, row, withCharacteristic);
  }
  return S_OK;
}

void QORDrwGDT::AddBoxes(const QORIYqText_var& frame, int row, bool withCharacteristic) {
  if (withCharacteristic) frame->AddSymbolBox(GetCode(Characteristics, GetToleranceType(row)), row);

  constexpr int cylindrical = 1, diameter = 2;
  int valueType, modifier;
  QORUnicodeString text;
  GetTolerance(row, valueType, text, modifier);
  // Leaves the whole row, so without a tolerance text its datum references aren't drawn either.
  if (text.IsNull()) return;
  frame->AddValueBox(row, valueType == cylindrical ? diameter : 0, WithText, text, modifier ? WithModifier : 0,
                     GetCode(Modifiers, modifier));

  const int count = GetNbDatumReference(row);
  for (int i = 1; i <= count; ++i) {
    GetDatumReference(row, i, text, modifier);
    // The first reference with neither text nor modifier ends the row, and those after it are left
    // out. One that has only a modifier still gets its box.
    if (text.IsNull() && modifier == 0) return;
    // Without a modifier this box takes 1 where the value box takes 0, so the two arguments can't
    // be shared.
    frame->AddReferenceBox(row, WithText, text, modifier ? WithModifier : 1, GetCode(Modifiers, modifier));
  }
}

// Below a dimension it follows the value.
bool QORDrwGDT::IsRedrawnByMove() {
  // The conversion gives null for an element that is no dimension, so the null test alone is the
  // answer.
  const QORIDrwDimDimension_var dimension = GetElementBelow();
  return dimension;
}
