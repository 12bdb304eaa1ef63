/*
 * Stores the settings and pieces of an annotation's text as attributes of its feature and draws
 * them as one legacy text. Settings and the list of pieces are reached through catalog keys, and
 * pieces and leaders are counted from 1. Draw first puts scoring, frame and justification into the
 * pen and its standard, then has the factory create the element from the list. The other
 * operations keep leaders fitted, rebuild after a rotation and remove the formulas of pieces.
 */
#include "library/QORAnnYqAnnot.m/LocalInterfaces/QORDrwSimpleText.h"

#include "host/drawing/annotation_parts.h"
#include "host/drawing/records.h"
#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "host/legacy/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"

QOR_TIE(QORDrwSimpleText, TEXT_INTERFACES)

using Keys = QORKeySetDraftCatalog;

// ---- Data

void QORDrwSimpleText::GetAnchor(int& horizontal, int& vertical) {
  horizontal = vertical = 0;
  ReadAnchor(horizontal, vertical);
}

int QORDrwSimpleText::GetJustification() { return GetValue(Keys::GetKeyDrwSimpleTextJustification()); }
void QORDrwSimpleText::SetJustification(int justification) {
  SetValue(Keys::GetKeyDrwSimpleTextJustification(), justification);
}
int QORDrwSimpleText::GetGlobalTextScoring() { return GetValue(Keys::GetKeyDrwSimpleTextGlobalTextScoring()); }
void QORDrwSimpleText::SetGlobalTextScoring(int scoring) {
  SetValue(Keys::GetKeyDrwSimpleTextGlobalTextScoring(), scoring);
}

double QORDrwSimpleText::GetLineSpacing() {
  const QORISpecAttrAccess_var access = GetImpl();
  const QORISpecAttrKey_var key = Keys::GetKeyDrwAnnotationComponentLineSpacing();
  // Without access, or while no value is stored, the length tolerance serves as the spacing.
  return !AnnMissing(access) && access->IsValued(key) ? access->GetDouble(key) : GetDrwTolerance(DrwLength);
}

void QORDrwSimpleText::SetLineSpacing(double spacing) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (!AnnMissing(access)) access->SetDouble(Keys::GetKeyDrwAnnotationComponentLineSpacing(), spacing);
}

// ---- Pieces

int QORDrwSimpleText::CountPieces() {
  const QORISpecAttrAccess_var access = GetImpl();
  // Without access the count is 0, so the range checks in GetSubText, SetSubText and RemoveSubText
  // turn away every index before they use the access unchecked.
  return AnnMissing(access) ? 0 : access->GetListSize(Keys::GetKeyDrwSimpleTextSubtextList());
}

QORIDrwSubText_var QORDrwSimpleText::GetSubText(int index) {
  if (index < 1 || index > CountPieces()) return nullptr;
  return QORISpecAttrAccess_var(GetImpl())->GetSpecObject(Keys::GetKeyDrwSimpleTextSubtextList(), index);
}

void QORDrwSimpleText::AddSubText(int, int, QORIDrwSubText_var text) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (!AnnMissing(access)) access->SetSpecObject(Keys::GetKeyDrwSimpleTextSubtextList(), text);
}

void QORDrwSimpleText::SetSubText(int index, int, QORIDrwSubText_var text) {
  if (index < 1 || index > CountPieces()) return;
  QORISpecAttrAccess_var(GetImpl())->SetSpecObject(Keys::GetKeyDrwSimpleTextSubtextList(), text, index);
}

void QORDrwSimpleText::RemoveSubText(int index, int) {
  if (index < 1 || index > CountPieces()) return;
  QORISpecAttrAccess_var(GetImpl())->RemoveAt(Keys::GetKeyDrwSimpleTextSubtextList(), index);
}

QORUnicodeString QORDrwSimpleText::GetPiece(int index) {
  const QORIDrwSubText_var piece = GetSubText(index);
  // A missing piece reads as an empty string, so the caller can't tell it from a piece whose text
  // is empty.
  return piece ? piece->GetText(0) : QORUnicodeString();
}

void QORDrwSimpleText::SetPiece(int index, const QORUnicodeString& text) {
  if (const QORIDrwSubText_var piece = GetSubText(index)) piece->SetText(text);
}

// ---- Drawing

HRESULT QORDrwSimpleText::Draw(const LegacyPen& pen, QORIYqText_var& element) {
  // The stored scoring counts from 0 and the pen's from 1, so a text without scoring, 0, is sent
  // as 1.
  pen.Set("USCWHO", GetGlobalTextScoring() + 1);
  const QORIDrwAnnFrame_var frame = GetGlobalFrame();
  const int frameType = frame ? frame->GetFrameType() : FrameNone;
  enum { WithoutFrame = 1, WithFrame = 2 };
  if (frameType == FrameNone) {
    pen.Set("UNBWHO", WithoutFrame);
  } else if (!AnnFails((frameType >= FrameRectangle && frameType <= FrameRightFlag) || frameType == FrameOblong)) {
    pen.Set("UNBWHO", WithFrame);
    int frames[3] = {};
    // The parameter holds three values and just the first is the frame type. Reading them all
    // first keeps the other two as they were when the array is written back.
    pen.standard->GetStandardParameter(GetYqStdParam("UNMENC2"), frames, nullptr, 0);
    frames[0] = frameType;
    pen.standard->SetStandardParameter(GetYqStdParam("UNMENC2"), frames, 0);
  }
  pen.Set("SJUSTE", GetJustification());

  const QORISpecAttribute_var pieces = GetSubTextList();
  // The element stays untouched here, but the pen and the standard keep the settings made above.
  if (!pieces) return S_FALSE;
  const int kind = GetNbLeader() || GetNb3DLeader() ? LegacyText::TextWithLeader : LegacyText::Text;
  element = QORIYqText_var::Adopt(
      pen.factory->CreateYqText(pen.x, pen.y, pen.radians, pieces->GetListSize(), pieces, kind, pen.version));
  return element ? S_OK : S_FALSE;
}

// ---- Moving and removing

// A leader that stands square on an element keeps its bend where it was, as far as that direction allows.
void QORDrwSimpleText::FitLeadersToMove() {
  for (int i = 1; i <= GetNbLeader(); ++i) {
    const QORIDrwLeader_var leader = GetLeader(i);
    const QORIDrwAssociativeOrientation_var end =
        leader ? leader->GetAssociativeOrientation() : QORIDrwAssociativeOrientation_var();
    if (!end) continue;
    // The bend is read before the orientation is changed, because the new length is measured from
    // its old place.
    const QORMathPoint2D bend = leader->GetPoint(leader->GetNbPoint() >= 2 ? 2 : 0);
    constexpr double square = 90.0;
    end->SetReference(bend, square);
    end->Reevaluate();
    QORListPtrQORMathPoint2D points;
    QORListPtrQORMathDirection2D directions;
    if (end->GetPointsAndDirections(points, directions) == 0 && directions.Size() && directions[1]) {
      const QORMathPoint2D foot = points.Size() ? *points[1] : QORMathPoint2D();
      // The dot product keeps the part of the way from foot to bend that runs along the direction.
      // With the foot at (0, 0), the direction (0, 1) and the bend at (3, 5), the length becomes 5
      // and the sideways 3 is lost.
      end->SetLength((bend - foot) * *directions[1]);
    }
    // The lists hold plain pointers that are released here, whether or not a length was set.
    for (const QORMathPoint2D* point : points) delete point;
    for (const QORMathDirection2D* direction : directions) delete direction;
    if (const QORISpecObject_var feature = leader) feature->Build();
  }
}

void QORDrwSimpleText::Rotate(double degrees) {
  QORDrwAnnotation::Rotate(degrees);
  Build();
}

void QORDrwSimpleText::remove(int mode) {
  if (mode != 1 && GetReference())
    for (int i = 1; i <= CountPieces(); ++i) {
      // The formulas go first, while the pieces can still be looked up through this text. Mode 1
      // skips this step.
      const QORIDrwSubText_var piece = GetSubText(i);
      if (const LifeCycleObject_var formula = piece ? piece->GetLitteralFormula() : QORINzkRelation_var())
        formula->remove(mode);
    }
  DrawnAnnotation::remove(mode);
}

// Null means no frame, and Draw treats it as FrameNone.
QORIDrwAnnFrame_var FramedText::GetGlobalFrame() { return nullptr; }
