// Makes dimensions in a view, from what was picked to the lines on paper:
//
//   QORAnnSelection lower(view, line, nullptr, &pick, AnnPickElement, QORAnnConfiguration::AnnGvqConfig), upper(...);
//   QORDrwDimFactory factory(view);
//   const QORIDrwDimDimension_var distance =
//       factory.CreateDrwDimension(DrwDimDistance, {&lower, &upper}, place, DrwDimProjectedMeasure, DrwDimProjectedRep,
//                                  nullptr, QORDrwDimFactory::Associative, 0, false);
//
// So it is with lines that were drawn. A line that a view shows of a part is picked with a QORAnn3D2DSelection, whose
// Compute2DType comes first, and a connector with the constructor of its own. CreateDimension takes all of them as they
// are.
#pragma once

#include <optional>

#include "interfaces/dimension.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGenericFactory.h"

class QORAnnDirection;
class QORIDimRepresentation;
using QORIDimRepresentation_var = QORVar<QORIDimRepresentation>;
class QORDimDefinition;
class QORDimensionDefinition;
class QORIUnknownList;

class QORDrwDimFactory : public QORDrwGenericFactory {
 public:
  enum Associativity : int { AsDrawn = 0, Associative = 1 };

  explicit QORDrwDimFactory(QORBaseUnknown* view) : QORDrwGenericFactory(view) {}

  // Of one to three selections. The dimension line passes through the pick point, two numbers, or else stands 5 mm
  // beside what is measured. An angle opens between the sides of its vertex on which its lines were picked: from the
  // first one counter-clockwise to the second, but more than half a turn only where the place lies in that. The
  // direction counts for DrwDimDirectionMeasure. A dimension that can't follow the part is made on the lines as they
  // are drawn, if the settings allow it. Null: the elements have no such dimension, and nothing is left of it;
  // QORLog::Lines("error") says why.
  QORIDrwDimDimension_var CreateDrwDimension(QORDrwDimType kind, const QORListPtrQORAnnSelection& selections,
                                             const double* pickPoint, QORDrwDimMeasuringMode measuring,
                                             QORDrwDimRepresentationMode representation, QORAnnDirection* direction,
                                             int associativity, int cumulate, bool mayBeZero);

  // As the record says, with one reference. The elements may be drawn, what a view shows of a part, or connectors:
  // these go with the dimension. An error, and nothing is made: the record lacks something, or they have no such
  // dimension.
  HRESULT CreateDimension(const QORDimensionDefinition* record, QORIDrwDimDimension** dimension);

  // A dimension that a part, or an application, has already: the view shows it, and it follows its origin. The
  // representation gives its points. The first element offers it, the second one may be null, and so may the product
  // and the object that it was made from. Null, and nothing is left: it can't be shown.
  virtual QORIDrwDimDimension_var CreateDimension(QORDrwDimType kind, const QORIDimRepresentation_var& representation,
                                                  const QORBaseUnknown_var& first, const QORBaseUnknown_var& second,
                                                  QORIProduct* product, int index, QORISpecObject* describedObject);

  // Tells a dimension that knows its origin of another one: what offers it, and the product and the object that it was
  // made from, which may be null. E_FAIL: it keeps no origin, or nothing offers it.
  static HRESULT SetGenDimInfoData(const QORISpecObject_var& dimension, QORISpecObject* constraintOrParameter,
                                   QORIProduct* product, QORISpecObject* describedObject);

  // Between the record and that of the application. The list has one to three elements, each with two numbers where it
  // was picked, or null. An error leaves the record with the elements that could be read.
  static HRESULT GetQORDimDefinition(const QORDimensionDefinition& record, QORDimDefinition* definition);
  static HRESULT GetQORDimensionDefinition(QORIUnknownList* elements, const double* const* points, QORDrwDimType kind,
                                           const QORDimDefinition* definition, IUnknown* orientationElement,
                                           int associativity, QORDimensionDefinition& record);

  HRESULT ApplyStyle(QORISpecObject_var) override { return S_OK; }  // that of its kind is applied before it is built
  HRESULT Aggregate(QORISpecObject_var feature) override;
  void GetInitSUH(QORUnicodeString& type, QORUnicodeString& clientId, QORUnicodeString& catalog) override;

 protected:
  QORUnicodeString GetDefaultName() const override;  // "Distance", "AngleCumulate"
  bool Adapt(const QORISpecObject_var& copy) const override;

 private:
  struct Request {
    void SettleModes();  // as the kind is measured and lies

    QORDrwDimType kind;
    const QORListPtrQORAnnSelection& selections;
    std::optional<QORMathPoint2D> place;
    QORDrwDimMeasuringMode measuring;
    QORDrwDimRepresentationMode representation;
    QORAnnDirection* direction;
    int associativity;
    bool mayBeZero;
    const QORDimensionDefinition* record = nullptr;  // what else it says counts, too
    QORBaseUnknown_var connectors[3] = {};           // that hold on to the selections already
  };
  struct Measurement;  // what the expert and the constraint say about a request

  bool MayFollowPart() const;  // not in an approximate view, unless the settings allow it
  HRESULT CreateFromRecord(const QORDimensionDefinition& record, QORIDrwDimDimension_var& dimension);
  // What is meant of the part by the lines that were picked. E_FAIL: it has no such dimension.
  HRESULT FindOnPart(Request& request, const QORAnnConfiguration& configuration);
  QORIDrwDimDimension_var Create(Request request);
  HRESULT AdjustOrCreateDim(Request request, QORIDrwDimDimension_var& dimension);
  // The elements and connectors that are there before the dimension.
  HRESULT ListGiven(const Request& request, QORListValQORBaseUnknown_var& given);
  HRESULT Measure(Request& request, Measurement& measured);
  // Of the four angles between two lines, the one that is meant.
  bool ComputeSector(Request& request, Measurement& measured);
  HRESULT Limit(const Request& request, Measurement& measured);
  bool Compute(Measurement& measured);
  HRESULT Constrain(const Request& request, Measurement& measured) const;
  bool IsConfirmed(const Measurement& measured, const QORAnnDescription& picked,
                   const QORIDrwDimDimension_var& dimension) const;
  void Settle(const Request& request, Measurement& measured, const QORIDrwDimDimension_var& dimension) const;

  static constexpr const char* NothingPicked = "nothing is picked, or there was no line";
  // Keeps why a dimension can't be made, in words that end "No angle can be made: ", and answers the result.
  HRESULT Refuse(const std::string& reason, HRESULT result = E_FAIL);
  void TellRefusal(QORDrwDimType kind) const;  // to the log

  // Of what is computed and not picked. E_FAIL: it has no such dimension, and nothing is left of it.
  HRESULT CreateFeatureDimension(const Request& request, const QORIDrwDimRepresentation_var& representation,
                                 QORIDrwDimDimension_var& dimension);

  // Only where the kind is settled, its first settings may come at once.
  QORISpecObject_var MakeFeature(QORDrwDimType kind, const QORBaseUnknown_var& constraint, bool isKindSettled = false);
  HRESULT BuildDimension(const QORIDrwDimDimension_var& dimension, QORDrwDimStrength strength,
                         QORDrwDimRepresentationMode representation, QORAnnDescription& description,
                         const std::optional<QORMathPoint2D>& place, const QORDimensionDefinition* record,
                         const QORUnicodeString& styleName = "");

  QORDrwDimType kind_ = DrwDimNoType;  // of the dimension that is being made
  bool isCumulated_ = false;
  bool hasFirstSettings_ = false;  // the dimension that is being made
  std::string refusal_;
};
