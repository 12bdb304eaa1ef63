/*
 * Answers calls on a drafting text by forwarding them to the legacy text behind the extended
 * object, which GetText looks up for each call that needs it. Much of the code serves AddLeader,
 * which takes a leader from a drawing or from space and turns it into points, an anchor, a line to
 * stand on and a symbol code for the legacy text. On the way FindSurface may write to the leader
 * itself, to keep the direction of its line for later. Several methods report success even when
 * there is no legacy text, so their result doesn't tell whether anything was done.
 */
#include "library/QORAnnYqContainer.m/LocalInterfaces/Extension_YqText.h"

#include <cmath>
#include <optional>
#include <utility>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/axis_lines.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/leader_surface.h"
#include "host/standard/end_symbols.h"
#include "interfaces/kinds.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDftAnnotationToolBox.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

QOR_BOA(Extension_YqText, QORIYqText)

namespace {

// Sizes both arrays in GetLeaderAnchorPoints and is passed on as their limit, so the arrays and
// the limit have to change together.
constexpr int MaxAnchors = 92;

int ElementCode(QORSymbolType symbol) {
  const EndSymbol* found = FindEndSymbol(symbol);
  // -1 stands for a symbol that is unknown or not used on leaders; AddLeader then leaves the
  // symbol alone. It differs from 0, which is written.
  return found && found->isOnLeaders ? found->lineCode : -1;
}

// What a leader shows whose symbol is automatic: that of its kind of annotation in the drawing's standard, else an
// arrow.
QORSymbolType GetAutomaticSymbol(const QORISpecObject_var& feature) {
  const QORIDrwLeader_var leader = feature;  // null in space, where it is tied to nothing
  const QORBaseUnknown_var annotation = feature->GetFather();
  QORSymbolType symbol = SymSimpleArrow;
  // The symbol is changed in place, so the arrow stands for other kinds of annotation. An
  // annotation that answers to both kinds below ends with what the second call makes of it.
  const auto take = [&](QORDftAnnotationToolBox::TypeAnnot kind) {
    const int isTied = leader && (leader->GetAssociativePosition() || leader->GetAssociativeOrientation());
    const QORUnicodeString standard = QORAnnViewContAccessTool::GetDrwStandardName(feature);
    QORDftAnnotationToolBox::GetDefaultSymbolLeader(kind, standard, isTied, symbol);
  };
  if (QORIDrwDatumTarget_var(annotation)) take(QORDftAnnotationToolBox::DatumTarget);
  if (QORIDrwCoordDimension_var(annotation)) take(QORDftAnnotationToolBox::CoordDimension);
  return symbol;
}

using Ends = std::pair<QORMathPoint2D, QORMathPoint2D>;

std::optional<Ends> EndsOfLine(const QORBaseUnknown_var& element) {
  const IDMCurve2D_var curve = element;
  double first[2], last[2];
  // Both interfaces are asked for: the curve gives the ends, and the line rules out arcs and other
  // curves, which have ends as well.
  if (!curve || !IDMLine2D_var(element) || FAILED(curve->GetEndPoints(first, last))) return std::nullopt;
  return Ends(first, last);
}

// Of the lines that stand for a connector, the one that the leader starts on.
std::optional<Ends> EndsOfShownLine(const QORIDrwConnector_var& connector, const QORMathPoint2D& point) {
  QORBaseUnknown_var element;
  // The connector's own element is tried first. Only if that is no line are the drawn items
  // searched for the one under the point.
  if (SUCCEEDED(QORCntrUtilities::GetIDMxxx2DElt(connector, element)))
    if (const std::optional<Ends> ends = EndsOfLine(element)) return ends;
  QORListValQORIDrawItem_var items;
  QORCntrUtilities::GetGenItems(connector, items, CntrItemsOfCells | CntrItemsOfConnector);
  std::optional<Ends> found;
  for (const QORIDrawItem_var& item : items) {
    const std::optional<Ends> ends = EndsOfLine(item);
    if (!ends) continue;
    const QORMathVector2D toPoint = point - ends->first, along = ends->second - ends->first;
    const double product = toPoint.Norm() * along.Norm();
    // The cross product is the product of both lengths and the sine of the angle between them, so
    // this limits the angle, whatever the lengths. For a line along (10, 0), a point at (2, 0)
    // from its start gives 0 and passes, while (2, 2) gives 20 against a product of about 28.3. A
    // point on the start gives 0 against 0 and passes. Points beyond the ends pass too, since only
    // the direction is tested.
    const bool isOnLine = std::abs(toPoint.x * along.y - toPoint.y * along.x) <= GetDrwTolerance(DrwAngular) * product;
    // The search goes on after a match, so the last line that fits is the one returned.
    if (isOnLine) found = ends;
  }
  return found;
}

// Both (0, 0) when the element is no line.
Ends EndsOfPointedLine(const QORIDrwLeader_var& leader, const QORBaseUnknown_var& element) {
  QORMathPoint2D start, end;
  // An extension line support knows its ends itself and is asked first. Then comes a connector,
  // where the leader's first point picks the line, and at last the element as it is.
  if (const QORIDrwExtensionLineSupport_var support = element; support && SUCCEEDED(support->GetEndPoints(start, end)))
    return {start, end};
  const QORIDrwConnector_var connector = element;
  return (connector ? EndsOfShownLine(connector, leader->GetPoint(1)) : EndsOfLine(element)).value_or(Ends());
}

// The ends of the line that the leader stands on. Once it was cut off from that, the symbol stands as before, on a line
// through its place.
Ends FindSurface(const QORIDrwLeader_var& leader) {
  const QORIDrwAssociativePosition_var tie = leader->GetAssociativePosition();
  QORBaseUnknown_var element, second;
  if (tie && SUCCEEDED(tie->GetAssociatedElement(element, second))) {
    const Ends line = EndsOfPointedLine(leader, element ? element : second);
    // The direction is stored on the leader each time its element is found. Without this, the
    // branch below would have nothing to go by once the tie is cut.
    QORSetSurface(leader, Unit(line.second - line.first));
    return line;
  }
  const QORMathVector2D along = QORGetSurface(leader);
  // No direction was ever stored, so there is no line, which two ends at (0, 0) stand for.
  if (along == QORMathVector2D()) return {};
  // Any second point on the line will do, as it only gives the direction. A place of (5, 5) and a
  // direction of (0, 1) give (5, 5) and (5, 6).
  return {leader->GetPoint(1), leader->GetPoint(1) + along};
}

}  // namespace

LegacyText* Extension_YqText::GetText() {
  TrivexEntity* entity = GetTrivexEntity(GetImpl());
  if (AnnMissing(entity)) return nullptr;
  return AnnFails(entity->GetJele() > 0) ? nullptr : entity->AsText();
}

int Extension_YqText::GetElementNumber() {
  const LegacyText* text = GetText();
  return text ? text->GetJele() : 0;
}

void Extension_YqText::Move(double x, double y) {
  LegacyText* text = GetText();
  if (!text) return;
  double oldX, oldY, radians;
  // Place wants an angle as well, so the present one is read and passed back; otherwise the move
  // would turn the text.
  text->Position(oldX, oldY, radians);
  text->Place(x, y, radians);
}

void Extension_YqText::AddBox(int content, int row, int column, const QORUnicodeString& text, int firstCode,
                              int secondCode) {
  const std::string_view bytes = text.ConvertToChar();
  // Without a legacy text nothing is added, yet the Add methods below return 1 all the same.
  if (LegacyText* frame = GetText())
    frame->AddBox(content, row, column, firstCode, secondCode, bytes.data(), static_cast<int>(bytes.size()));
}

int Extension_YqText::AddSymbolBox(int symbol, int row) {
  // A symbol box stands in column 1 and has no text; its symbol travels as the second code.
  AddBox(LegacyBox::Characteristic, row, 1, "", 1, symbol);
  return 1;
}

int Extension_YqText::AddValueBox(int row, int column, int textKind, QORUnicodeString& text, int firstCode,
                                  int secondCode) {
  // A text kind of 0 means that the text isn't to be used, so an empty one is passed.
  AddBox(LegacyBox::Value, row, column, textKind != 0 ? text : "", firstCode, secondCode);
  return 1;
}

int Extension_YqText::AddReferenceBox(int row, int textKind, QORUnicodeString& text, int firstCode, int secondCode) {
  // Here only a text kind of 2 lets the text through, unlike in AddValueBox, where any but 0 does.
  AddBox(LegacyBox::Reference, row, 1, textKind == 2 ? text : "", firstCode, secondCode);
  return 1;
}

int Extension_YqText::AddLeader(QORBaseUnknown_var feature, int index, int mode, int isShown) {
  const QORIDrwLeader_var leader = feature;
  const QORIAnn3DLeader_var inSpace = feature;
  // Something that is a leader neither in a drawing nor in space ends the call before the legacy
  // text is looked up. The result is 1 here too.
  LegacyText* text = leader || inSpace ? GetText() : nullptr;
  if (!text) return 1;
  std::vector<QORMathPoint2D> points;
  int anchor = 0, second = 0;
  Ends line;
  QORSymbolType symbol;
  if (leader) {
    for (int i = 1; i <= leader->GetNbPoint(); ++i) points.push_back(leader->GetPoint(i));
    leader->GetAnchor(anchor, second);
    // Only a leader in a drawing has a line to stand on. In space both ends stay (0, 0).
    line = FindSurface(leader);
    symbol = leader->GetSymbol();
  } else {
    const QORBaseUnknown_var annotation = QORISpecObject_var(feature)->GetFather();
    // Points in space are brought to the plane of the annotation, or to a default plane if it has
    // none, because the legacy text takes points in two dimensions.
    points = QORSeeLeader(inSpace, QORFindPlaneInSpace(annotation).value_or(QORMathPlane()));
    inSpace->GetAnchor(anchor, second);
    symbol = inSpace->GetSymbol();
  }
  // A hidden leader is still set, but without points, so its index and anchor reach the legacy
  // text. Its symbol code becomes 0 below.
  if (!isShown) points.clear();
  text->SetLeader(index, mode, points, anchor, line.first, line.second);
  // A datum feature has taken its own from the legacy standard.
  if (symbol == SymAutomatic && text->Kind() != LegacyText::DatumFeature) symbol = GetAutomaticSymbol(feature);
  const int code = isShown ? ElementCode(symbol) : 0;
  if (code != -1) text->SetLeaderSymbol(index, code);
  return 1;
}

void Extension_YqText::GetLeaderAnchorPoints(QORListPtrQORMathPoint2D& points, QORRawCollint& codes) {
  const LegacyText* text = GetText();
  if (!text) return;
  QORMathPoint2D found[MaxAnchors];
  int foundCodes[MaxAnchors];
  const int count = text->AnchorPoints(found, foundCodes, MaxAnchors);
  for (int i = 0; i < count; ++i) {
    // These are made with new and nothing here deletes them, so they are left to whoever holds the
    // list. Neither list is emptied first; one entry is added to both in each step, so that a
    // point and its code keep the same place.
    points.Append(new QORMathPoint2D(found[i]));
    codes.Append(foundCodes[i]);
  }
}

HRESULT Extension_YqText::ReplaceText(int line, int segment, QORUnicodeString replacement) {
  LegacyText* text = GetText();
  if (!text) return S_OK;
  const std::string_view bytes = replacement == "" ? " " : replacement.ConvertToChar();
  // Line and segment count from 0 here and from 1 in the legacy text, so 0, 0 becomes 1, 1.
  // GetTextValue passes its numbers on unchanged.
  return text->ReplaceText(line + 1, segment + 1, bytes.data(), static_cast<int>(bytes.size()));
}

int Extension_YqText::GetTextValue(int line, int segment) {
  const LegacyText* text = GetText();
  return text ? text->IntegerValue(line, segment) : 0;
}

HRESULT Extension_YqText::SetJustification(int value) {
  if (LegacyText* text = GetText()) text->SetParameter("SJUSTE  ", value);
  return S_OK;
}

HRESULT Extension_YqText::SetAnchorPoint(int horizontal, int vertical) {
  // The legacy text keeps one number for the anchor point, so both directions are put together
  // before they are written.
  if (LegacyText* text = GetText()) text->SetParameter("SPTACT  ", AnchorPointAt(horizontal, vertical));
  return S_OK;
}

HRESULT Extension_YqText::MakeCurrent() {
  // The text is looked up and the result dropped, so S_OK doesn't tell whether there is one.
  GetText();
  return S_OK;
}

void Extension_YqText::GetBox(QORMathPoint2D& lowerLeft, QORMathPoint2D& lowerRight, QORMathPoint2D& upperLeft,
                              QORMathPoint2D& upperRight) {
  const LegacyText* text = GetText();
  // Without a text the corners keep the caller's values, whereas the dimension's GetBox sets them
  // to (0, 0).
  if (!text) return;
  QORMathPoint2D corners[4];
  text->Box(corners);
  upperLeft = corners[0];
  upperRight = corners[1];
  lowerRight = corners[2];
  lowerLeft = corners[3];
}

void Extension_YqText::GetViewTransform(double& scale, double& radians) {
  scale = LegacyDisplay::Current().scale;
  radians = LegacyDisplay::Current().radians;
}

void Extension_YqText::SetViewTransform(double scale, double radians) {
  LegacyDisplay::Current().scale = scale;
  LegacyDisplay::Current().radians = radians;
}
