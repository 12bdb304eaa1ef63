// Which kinds of dimensions can be made on what is selected, and which one is preferred.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

class QORAnnDirection;
struct QORAnnReport;

//   const std::unique_ptr<QORAnnDecisionExpert> decision(
//       QORAnnDecisionExpert::sCreateInstance(view, selections, QORAnnConfiguration::AnnGvqConfig));
//   if (decision && SUCCEEDED(decision->GetTypeList(preferred, types)) && preferred > 0) ...
//
// Every kind that it names has been computed by its expert.
class QORAnnDecisionExpert {
 public:
  // One to three selections, which must live as long as this object. It analyses them, and may take a pick that was
  // meant for an axis (AnnPickAxis) for one on the element, when nothing else can be dimensioned. Null: a view or
  // selection is missing.
  static QORAnnDecisionExpert* sCreateInstance(QORIView* view, const QORListPtrQORAnnSelection& selections,
                                               const QORAnnConfiguration& configuration);
  virtual ~QORAnnDecisionExpert();

  // All optional. The direction belongs to DrwDimDirectionMeasure. E_FAIL: it can't be measured that way.
  HRESULT SetMeasuringMode(QORDrwDimMeasuringMode mode, QORAnnDirection* direction);
  HRESULT SetMode(QORDrwDimMode mode);                      // kinds that can't take part in it are left out
  HRESULT SetLimitingPoints(QORAnnLimitingPoints* points);  // of a partial length; copied
  HRESULT SetDimTypeToCheck(const QORDrwDimType& type);     // the only kind of interest

  // The kinds are QORDrwDimType, the preferred one is told by its place from 1: -1 there is none, -2 the elements
  // suggest some, but none can be computed. The flags are for picks on items of generated views.
  HRESULT GetTypeList(int& preferred, QORRawCollint& types, unsigned char secondAnalysis = 0,
                      unsigned char formatFlag = 0);

  // How the preferred kind was computed. E_FAIL: there is none.
  HRESULT GetDescriptionOfPreferencial(QORAnnDescription& description) const;
  HRESULT GetAssociativityOfPreferencial(QORAnnAssociativity& record, int selection) const;  // from 1
  QORDrwDimAngleSector GetAngleSector() const { return sector_; }  // that measures no more than half a turn
  // 1: picks on axes were taken for the element. -1: an element doesn't lie in the plane of true size.
  int GetStatus() const { return status_; }

  // How the line of a curved length on the first selection can lie: QORDrwDimRepresentationMode, appended. To be asked
  // after GetTypeList.
  HRESULT CurvilinearPossibleReps(QORRawCollint& representations) const;

 private:
  QORAnnDecisionExpert(QORIView* view, const QORListPtrQORAnnSelection& selections,
                       const QORAnnConfiguration& configuration);
  // Approximate: lines of views that were picked count as they are drawn, not as the element that they show.
  HRESULT Decide(bool isApproximate, int& preferred, QORRawCollint& types);
  HRESULT DecideOnElements(int& preferred, QORRawCollint& types);
  void Analyze(QORAnnSelection& selection, bool isApproximate) const;
  static bool CanBeHeld(const QORAnnSelection& selection, const QORAnnReport& report);
  bool IsIncluded(const QORAnnSelection& selection, const QORAnnReport& report) const;  // in the plane of true size
  bool Suits(QORDrwDimType kind) const;
  bool Compute(QORDrwDimType kind);
  bool CanRetryOnElement() const;

  const QORIView_var view_;
  QORMathPlane viewPlane_;
  std::vector<QORAnnSelection*> selections_;
  std::vector<QORAnnReport> reports_;
  QORDrwDimMode mode_ = DrwDimClassical;
  QORDrwDimMeasuringMode measuringMode_ = DrwDimProjectedMeasure;
  QORDrwDimRepresentationMode representationMode_ = DrwDimProjectedRep;
  std::optional<QORMathVector2D> direction_;
  std::optional<QORMathPlane> trueSizePlane_;
  unsigned char formatFlag_ = 0;
  std::optional<QORAnnLimitingPoints> limits_;
  QORDrwDimType typeToCheck_ = DrwDimNoType;
  struct Computed {
    QORAnnDescription description;
    std::vector<QORAnnAssociativity> records;
  };
  std::vector<Computed> computed_;
  const Computed* preferred_ = nullptr;
  QORDrwDimAngleSector sector_ = DrwDimNoSector;
  int status_ = 0;
  const QORAnnConfiguration configuration_;
};
