/*
 * Makes annotations with the factories of a view, then ties them to an element so that they follow
 * it. Datums and tolerance frames are tied by their first leader, through PointAt, which needs the
 * annotation to have that leader already. A roughness sign is tied by its own position and
 * orientation instead.
 */
#include "examples/picture/symbols.h"

#include "host/drawing/annotation_parts.h"
#include "interfaces/dimension.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"

static void PointAt(const QORIDrwEltWithLeader_var& annotation, const QORBaseUnknown_var& element, QORMathPoint2D tip,
                    QORSymbolType symbol) {
  const QORIDrwLeader_var leader = annotation->GetLeader(1);
  leader->SetSymbol(symbol);
  QORIDrwAssociativePosition_var end;
  // The factory hands its part out through an interface id and a pointer, so it needs a receiver,
  // though the part isn't used afterwards.
  const auto out = end.ReceiveAny();
  QORIDrwAssociativityFactory_var(leader)->CreateAssociativePosition(
      tip, element, 1, AssDefaultBehavior, QORIDrwDimDimension_var(element) ? AssOnDimension : AssNearestPoint, out.iid,
      out.object);
}

void AddDatum(const QORIView_var& view, const char* name, const QORBaseUnknown_var& element, QORMathPoint2D tip,
              QORMathPoint2D place) {
  QORUnicodeString letter = name;
  PointAt(QORDrwDatumFeatureFactory(view).CreateDatumFeature(tip.x, tip.y, place.x, place.y, letter), element, tip,
          SymFilledTriangle);
}

void AddTolerances(const QORIView_var& view, const std::vector<Tolerance>& rows, const QORBaseUnknown_var& element,
                   QORMathPoint2D tip, QORMathPoint2D place) {
  const QORIDrwGDT_var frame = QORDrwGDTFactory(view).CreateGDT(tip.x, tip.y);
  int row = 0;
  // Rows count from 1, so the number goes up before its first use, and the value and datums then
  // go into that same row.
  for (const auto& [characteristic, isRound, value, datums] : rows) {
    frame->SetToleranceType(++row, characteristic);
    frame->SetTolerance(row, isRound, value, 0);
    for (const char* datum : datums) frame->AddDatumReference(row, datum, 0);
  }
  // The frame was made at the tip, and moves to its place only when its rows are filled.
  frame->SetPosition(place.x, place.y);
  constexpr int nearest = 0;
  QORIDrwEltWithLeader_var(frame)->GetLeader(1)->SetAnchorPoint(nearest);
  PointAt(frame, element, tip, SymFilledArrow);
}

void AddRoughness(const QORIView_var& view, const char* value, const QORBaseUnknown_var& surface, QORMathPoint2D place,
                  SurfaceSide side) {
  constexpr double height = 3.5;
  constexpr int machined = 2, withLine = 1, noLay = 0;
  const QORUnicodeString texts[] = {"", "", "", "", value, ""};
  const QORIDrwRough_var sign =
      QORDrwRoughnessFactory(view).CreateDrwRoughness(place.x, place.y, height, texts, machined, withLine, noLay);
  // Position and orientation are separate ties to the same surface: the first keeps the sign on
  // it, the second turns the sign with it.
  sign->SetAssociativePosition(surface, 0, 1, AssDefaultBehavior, AssNearestPoint);
  sign->SetAssociativeOrientation(surface, AssNearestPoint);
  if (side == SurfaceSide::RightOrBelow) sign->InvertRough();
}
