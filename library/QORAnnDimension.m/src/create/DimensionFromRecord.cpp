// Dimensions that are created from a record, and what such records are made of.
#include <algorithm>
#include <memory>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/records.h"
#include "host/drawing/view.h"
#include "host/runtime/error.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PickedElement.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDecisionExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDirection.h"
#include "library/QORAnnDimensionRep.m/PublicInterfaces/QORDftVolatileFeatureDimRep.h"
#include "library/QORAnnDimensionRep.m/PublicInterfaces/QORDftVolatileGenDimRep.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORDrwEnumString.h"

namespace {

// What a record has handed out.
QORBaseUnknown_var TakeOver(IUnknown* element) {
  QORBaseUnknown_var taken;
  // A null element comes back as a null pointer, so callers can pass on whatever a record gave
  // them and test only the result.
  if (!element) return taken;
  element->QueryInterface(IID_QORBaseUnknown, reinterpret_cast<void**>(taken.Receive()));
  // QueryInterface has given the returned pointer a reference of its own, so the one that was
  // handed out is released here. That happens even if the query failed, so the raw pointer must
  // not be used after the call.
  element->Release();
  return taken;
}

// Up to the first place that is empty.
std::vector<PickedElement> ReadElements(const QORDimensionDefinition& record) {
  std::vector<PickedElement> elements;
  // A record has three places, and a gap ends the list: with elements in places 0 and 2 only the
  // one in place 0 is read.
  for (int i = 0; i < 3; ++i) {
    IUnknown* element = nullptr;
    PickedElement read;
    if (FAILED(record.GetDimElement(i, element, read.pick, read.info)) || !element) break;
    read.element = TakeOver(element);
    // Everything read so far is dropped, because a shorter list would lead to a dimension of fewer
    // elements than were asked for. The caller sees an empty list and treats it as if nothing had
    // been picked.
    if (!read.element) return {};
    elements.push_back(read);
  }
  return elements;
}

// How it is measured, and along what if that is a direction: an element, or else an angle to the view.
struct Measuring {
  QORDrwDimMeasuringMode mode;
  QORDrwDimRepresentationMode representation;
  // Stays null unless the mode is DrwDimDirectionMeasure. The request borrows this pointer, so the
  // struct has to outlive the creation of the dimension.
  std::unique_ptr<QORAnnDirection> direction;
};

HRESULT ReadMeasuring(const QORDimensionDefinition& record, const QORAnnConfiguration& configuration, Measuring& read) {
  IUnknown* handedOut = nullptr;
  double degrees = 0;
  // Without its element, it would be measured along another direction.
  if (AnnFails(SUCCEEDED(record.GetDimLineOrientation(read.mode, read.representation, handedOut, degrees)),
               "Dim measuring mode retrieval failure"))
    return E_FAIL;
  // Taken over before the mode is looked at, so that the reference is also given back for modes
  // that need no direction.
  const QORBaseUnknown_var element = TakeOver(handedOut);
  if (read.mode != DrwDimDirectionMeasure) return S_OK;
  constexpr unsigned char follows = 1;
  // Both forms get the angle; without an element it stands alone.
  read.direction = element ? std::make_unique<QORAnnDirection>(element, degrees, follows, configuration)
                           : std::make_unique<QORAnnDirection>(degrees, follows, configuration);
  // The direction is asked for once just to find out whether it can be worked out at all, and the
  // vector is dropped. One that cannot be resolved ends here with E_INVALIDARG instead of failing
  // later during creation.
  QORMathVector2D unused;
  const bool isTold = SUCCEEDED(read.direction->GetDirection(unused));
  return AnnFails(isTold, "Dim direction retrieval failure") ? E_INVALIDARG : S_OK;
}

// Of a thread, or of what a part offers by one of its constraints. Null: the elements are picked.
QORIDrwDimRepresentation_var GetRepresentation(const std::vector<PickedElement>& elements, const QORIView_var& view) {
  // The number of elements decides which of the two sources is tried, so three elements give null.
  // The calls' results are not looked at: the caller goes by whether the representation is null.
  QORIDrwDimRepresentation_var representation;
  constexpr int newDimension = -1;
  if (elements.size() == 1)
    QORDftVolatileFeatureDimRep::CreateRepresentation(elements[0].element, representation, newDimension);
  if (elements.size() == 2)
    QORDftVolatileGenDimRep::CreateRepresentation(elements[0].element, elements[1].element, representation, view);
  return representation;
}

// Finds what is meant on the part. E_FAIL: it has no such dimension, but those that are offered.
HRESULT Decide(const QORIView_var& view, const QORListPtrQORAnnSelection& selections, QORDrwDimType kind,
               QORDrwDimMeasuringMode measuring, QORAnnDirection* direction, bool isAssociative,
               const QORAnnConfiguration& configuration, QORRawCollint& kinds) {
  const std::unique_ptr<QORAnnDecisionExpert> decision(
      QORAnnDecisionExpert::sCreateInstance(view, selections, configuration));
  if (!decision) return E_FAIL;
  // The list of types depends on how it is measured, so the mode has to be set before the types
  // are asked for. If this fails, the list of kinds is still empty.
  if (const HRESULT result = decision->SetMeasuringMode(measuring, direction); FAILED(result)) return result;
  int preferred = 0;
  // Success codes other than S_OK count as a failure too, so the comparison must not be loosened
  // to SUCCEEDED.
  if (decision->GetTypeList(preferred, kinds, !isAssociative, 0) != S_OK) return E_FAIL;
  // A curvilinear length is also accepted where only the circular length is on offer; every other
  // kind has to be in the list itself.
  const bool isOffered = kinds.Locate(kind) || (kind == DrwDimLengthCurvilinear && kinds.Locate(DrwDimLengthCircular));
  return isOffered ? S_OK : E_FAIL;
}

std::string TellOffered(const QORRawCollint& kinds) {
  // Also the answer when the decision failed before it could list anything.
  if (kinds.Size() == 0) return "what is picked has no dimensions that are measured like that";
  std::string text = "what is picked has only: ";
  for (const int kind : kinds) {
    const QORUnicodeString code = QORDrwEnumString::DimType2String(static_cast<QORDrwDimType>(kind));
    // Lists count from one, so kinds[1] is the first entry and gets no comma in front. Two kinds A
    // and B read as "what is picked has only: A (code), B (code)".
    text += std::string(kind == kinds[1] ? "" : ", ") + GetAnnDimKind(kind).name + " (" + code.ConvertToChar() + ")";
  }
  return text;
}

// A chamfer that is placed beyond its end has its value there.
void PlaceChamferValue(const QORIDrwDimDimension_var& dimension, const QORMathPoint2D& place) {
  // The conversion gives null for a dimension that is no chamfer, and the next test then leaves
  // everything as it is.
  const QORIDftDimChamfer_var chamfer = dimension;
  int representation = 0;
  if (!chamfer || FAILED(chamfer->GetChamferRepType(&representation)) || representation != ChfRepTwo) return;
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  ANN_CHECK(line);
  QORMathPoint2D start, end;
  // Each address of an x stands for a whole point: the coordinates are written through it, which
  // relies on y following x in memory.
  line->GetDimLinePoints(&start.x, &end.x, nullptr);
  // Compares two directions, that of the line and that from its end to the place. With a line from
  // (0,0) to (10,0), a place at (15,0) gives (1,0) twice, so the difference is 0 and the value is
  // moved. A place at (5,0) gives (-1,0), a difference of 2, and nothing changes.
  const QORMathVector2D along = QORMathDirection2D(end - start), outwards = QORMathDirection2D(place - end);
  if ((along - outwards).Norm() >= GetDrwTolerance(DrwLength)) return;
  const DimSlots slots(QORDrwDimServices::GetDimensionEarly(dimension));
  slots.Set(DimensionStyleBlock.AutoMode, DimPlacedByHand);
  slots.Set(DimensionStyleBlock.ValueSide, DimValueOutside);
  // Built again only after both slots are set, so that the new placement is taken up in one go.
  QORIDrwDimDimensionMdl_var(dimension)->Build();
}

}  // namespace

HRESULT QORDrwDimFactory::CreateDimension(const QORDimensionDefinition* record, QORIDrwDimDimension** dimension) {
  // Both pointers are checked before the output is written. From then on it is null until a
  // dimension exists, so a caller who gets a later failure finds no stale pointer.
  if (AnnMissing(record) || AnnMissing(dimension) || AnnMissing(GetContext())) return E_UNEXPECTED;
  *dimension = nullptr;
  QORIDrwDimDimension_var made;
  const HRESULT result = CreateFromRecord(*record, made);
  if (FAILED(result)) return result;
  // The smart pointer gives its reference back when it goes out of scope, so the caller gets one
  // of its own and has to release it.
  made->AddRef();
  *dimension = made;
  return S_OK;
}

HRESULT QORDrwDimFactory::CreateFromRecord(const QORDimensionDefinition& record, QORIDrwDimDimension_var& made) {
  // The result of the getter is not checked, so this start value stands where the record sets no
  // kind. The same pattern is used below for the zero, associativity and cumulate settings.
  QORDrwDimType kind = DrwDimNoType;
  record.GetDimensionType(kind);
  std::vector<PickedElement> elements = ReadElements(record);
  if (elements.empty()) {
    // The reason is stored first because TellRefusal is given only the kind.
    refusal_ = NothingPicked;
    TellRefusal(kind);
    return E_FAIL;
  }
  // For these two kinds, what the record says about each pick is replaced by AnnPickSide; the pick
  // points stay as they were read.
  if (kind == DrwDimDistanceMin || kind == DrwDimDistanceOffset)
    for (PickedElement& element : elements) element.info = AnnPickSide;

  bool mayBeZero = false;
  record.GetDimNullActivation(mayBeZero);
  const QORAnnConfiguration& configuration =
      mayBeZero ? QORAnnConfiguration::AnnGvqConfigWithZeroDim : QORAnnConfiguration::AnnGvqConfig;
  Measuring measuring;
  if (const HRESULT read = ReadMeasuring(record, configuration, measuring); FAILED(read)) return read;
  unsigned char isAssociative = 1;
  record.GetAssociativityMode(isAssociative);
  // The wish of the record counts only where the context lets a dimension follow the part. This
  // has to be settled before the request is formed, which carries the value on.
  if (!MayFollowPart()) isAssociative = AsDrawn;

  QORListPtrQORAnnSelection selections;
  // These names refer to the members of measuring and copy nothing. The request gets a bare
  // pointer to the direction, which measuring keeps alive until this method returns.
  const auto& [mode, representation, direction] = measuring;
  Request request{kind,          selections, std::nullopt, mode, representation, direction.get(),
                  isAssociative, mayBeZero,  &record};
  // A record without a place leaves the request without one, and the chamfer step at the end is
  // then skipped.
  if (QORMathPoint2D place; SUCCEEDED(record.GetLocationPoint(place))) request.place = place;
  const QORIView_var view = GetContext();
  // Tried first, and only for associative dimensions. If there is no representation, or no
  // dimension can be made from it, that is no error: the way by the picked elements follows.
  if (const auto computed = isAssociative ? GetRepresentation(elements, view) : QORIDrwDimRepresentation_var()) {
    // A copy, so that the pick point that may stand in as the place does not reach the request
    // used further down, where it would pass for a place the record had asked for.
    Request asComputed = request;
    // The diameter of a thread runs through some point in any case.
    if (elements.size() == 1 && !request.place) asComputed.place = elements[0].pick;
    if (SUCCEEDED(CreateFeatureDimension(asComputed, computed, made))) return S_OK;
  }

  const PickedSelections picked(elements, view, configuration);
  selections = picked.GetList();
  // What is merely drawn needs no decision and goes straight to creation. A single element shown
  // of the part is enough to have the whole selection checked.
  if (std::ranges::any_of(elements, &PickedElement::IsShownOfPart))
    if (const HRESULT found = FindOnPart(request, configuration); FAILED(found)) return found;
  unsigned char isCumulated = 0;
  record.GetCumulateMode(isCumulated);
  // Kept in the factory and not in the request, so it has to be set before Create runs.
  isCumulated_ = isCumulated;
  QORTry("A dimension", [&] { made = Create(request); });
  if (!made) return E_FAIL;
  // Needs the finished dimension, since the place is compared with the end of its line.
  if (request.place && kind == DrwDimChamfer) PlaceChamferValue(made, *request.place);
  return S_OK;
}

HRESULT QORDrwDimFactory::FindOnPart(Request& request, const QORAnnConfiguration& configuration) {
  QORRawCollint offered;
  const HRESULT result = Decide(GetContext(), request.selections, request.kind, request.measuring, request.direction,
                                request.associativity, configuration, offered);
  if (FAILED(result)) {
    // Works for each way Decide can fail: with an empty list the text says that nothing is
    // measured like that, otherwise it names the kinds on offer.
    refusal_ = TellOffered(offered);
    TellRefusal(request.kind);
    return result;
  }
  // One line that counts as it is drawn makes the whole dimension follow the drawing alone.
  for (QORAnnSelection* selection : request.selections) {
    QORBaseUnknown_var geometry;
    selection->GetGeometry(geometry);
    // The conversion is used as a test for drawn geometry. It comes after the decision, so the
    // kinds were still looked up with the associativity that was asked for.
    if (QORIDrawItem_var(geometry)) request.associativity = AsDrawn;
  }
  return S_OK;
}

HRESULT QORDrwDimFactory::GetQORDimDefinition(const QORDimensionDefinition& record, QORDimDefinition* definition) {
  if (AnnMissing(definition)) return E_UNEXPECTED;
  // Results of the getters are not checked here or below. Where the record has nothing to give,
  // the definition keeps what it held or gets the default set just before the call.
  record.GetHalfDimMode(definition->HalfDimension);
  record.GetCumulateMode(definition->Cumulate);
  record.GetValueOrientation(definition->ValueOrientationMode, definition->ValueOrientationAngle);
  int representation = DimLineRegular;
  record.GetDimLineRepresentation(representation);
  definition->LineRepresentation = static_cast<short>(representation);
  definition->ChamferParentCount = 2;
  QORDrwDimChfRepType type = ChfRepTwo;
  QORDrwDimChfValFormat format = ChfLengthAngle;
  record.GetChamferParameters(type, format);
  definition->ChamferRepType = type;
  definition->ChamferValFormat = format;

  QORDrwDimMeasuringMode measuring = DrwDimProjectedMeasure;
  QORDrwDimRepresentationMode line = DrwDimProjectedRep;
  IUnknown* element = nullptr;
  record.GetDimLineOrientation(measuring, line, element, definition->LineAngle);
  // The definition has room for the angle but not for the element, so the reference that was
  // handed out is given back at once. A caller who needs the element has to get it from the
  // record.
  if (element) element->Release();
  const bool isAlongCurve =
      (measuring == DrwDimProjectedMeasure || measuring == DrwDimTrueDimMeasure) && IsAlongCurve(line);
  // One number carries two settings. If the line runs along a curve, it is the representation;
  // otherwise it is the measuring mode. GetQORDimensionDefinition tells them apart by size.
  definition->LineMode = isAlongCurve ? static_cast<int>(line) : static_cast<int>(measuring);
  QORMathPoint2D place;
  if (SUCCEEDED(record.GetLocationPoint(place))) definition->SetLocationPoint(&place.x);
  return S_OK;
}

HRESULT QORDrwDimFactory::GetQORDimensionDefinition(QORIUnknownList* elements, const double* const* points,
                                                    QORDrwDimType kind, const QORDimDefinition* definition,
                                                    IUnknown* orientationElement, int associativity,
                                                    QORDimensionDefinition& record) {
  if (AnnMissing(elements) || AnnMissing(points) || AnnMissing(definition)) return E_UNEXPECTED;
  int count = 0;
  elements->Count(&count);
  // A count outside one to three leaves the caller's record untouched, unlike a bad element
  // further down.
  if (count < 1 || count > 3) return E_FAIL;
  // Filled on the side and assigned at the end, so the caller's record is not changed piece by
  // piece.
  QORDimensionDefinition read(kind);
  for (int i = 0; i < count; ++i) {
    QORBaseUnknown_var element;
    HRESULT result = elements->Item(i, IID_QORBaseUnknown, reinterpret_cast<void**>(element.Receive()));
    // The array needs an entry for each element, but an entry may be null; the pick is then a
    // default point.
    const QORMathPoint2D pick = points[i] ? QORMathPoint2D(points[i]) : QORMathPoint2D();
    if (SUCCEEDED(result)) result = read.SetDimElement(i, element, pick, definition->ElementInfo);
    if (AnnFails(SUCCEEDED(result), "bad element in list")) {
      // The caller gets the elements accepted before the bad one, without the settings that follow
      // the loop.
      record = read;
      return result;
    }
  }
  read.SetHalfDimMode(definition->HalfDimension);
  read.SetCumulateMode(definition->Cumulate);
  // Zero counts as associative, and only negative numbers such as -1 do not.
  read.SetAssociativityMode(associativity >= 0);
  read.SetDimLineRepresentation(definition->LineRepresentation);
  read.SetChamferParameters(static_cast<QORDrwDimChfRepType>(definition->ChamferRepType),
                            static_cast<QORDrwDimChfValFormat>(definition->ChamferValFormat));
  // Undoes the folding of the two settings: a number above DrwDimTrueDimMeasure can only be a
  // representation, and it is then measured as projected. Up to that limit, the number is the
  // measuring mode itself.
  const int measuring = definition->LineMode > DrwDimTrueDimMeasure ? DrwDimProjectedMeasure : definition->LineMode;
  read.SetDimLineOrientation(static_cast<QORDrwDimMeasuringMode>(measuring),
                             static_cast<QORDrwDimRepresentationMode>(definition->LineMode), orientationElement,
                             definition->LineAngle);
  QORMathPoint2D place;
  if (SUCCEEDED(definition->GetLocationPoint(place.x, place.y))) read.SetLocationPoint(place);
  record = read;
  return S_OK;
}
