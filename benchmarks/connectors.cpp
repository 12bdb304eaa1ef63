// What a connector costs among 1,000 and among 100,000 others in one drawing: making it, reading its cell, and updating
// it after an edit of its part. Each should cost the same in both, within a fifth. An edit of another part costs
// nothing but the question whether a connector is up to date.
#include <cstdio>

#include "benchmarks/time.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "tests/views/plate.h"

namespace {

class Drawing {
 public:
  explicit Drawing(int connectors) : count_(connectors) {
    for (const int dimension : {0, 1}) plate_.GetBody()->ListCells(dimension, cells_);
  }

  void Make() {
    for (int i = 0; i < count_; ++i)
      connectors_.emplace_back(QORDrwConnectorFactory::CreateDrwConnector(
          sheet_.GetContainer(), plate_.GetRoot(), cells_[1 + i % cells_.Size()], plate_.GetBody(), view_));
  }
  void Read() {
    for (const QORIDrwConnector_var& connector : connectors_) {
      QORCell_var cell;
      if (FAILED(connector->GetPointedCell(cell.Receive()))) std::puts("a cell is lost");
    }
  }
  void Update() {
    for (const QORISpecObject_var connector : connectors_) connector->Update(nullptr);
  }
  void Edit() {
    Plate::SetDiameter(plate_.left, diameter_ = 25 - diameter_);
    Update();
  }
  void EditAnotherPart() {
    const int stamp = QORISpecObject_var(connectors_[0])->GetUpdateStamp();
    Plate::SetDiameter(other_.left, diameter_ = 25 - diameter_);
    Update();
    if (QORISpecObject_var(connectors_[0])->GetUpdateStamp() != stamp) std::puts("built for nothing");
  }
  int GetCount() const { return count_; }

 private:
  int count_;
  Plate plate_, other_;
  Sheet sheet_;
  QORIView_var view_ = sheet_.Show(plate_.GetRoot(), Sheet::Top()), otherView_ = sheet_.Show(other_.GetRoot(), {});
  QORListValQORBaseUnknown_var cells_;
  std::vector<QORIDrwConnector_var> connectors_;
  double diameter_ = 12;
};

}  // namespace

int main() {
  Drawing small(1'000), large(100'000);
  struct Step {
    const char* name;
    void (Drawing::*run)();
  };
  for (const Step& step :
       {Step{"make", &Drawing::Make}, Step{"first update", &Drawing::Update}, Step{"read", &Drawing::Read},
        Step{"edit the part", &Drawing::Edit}, Step{"edit another", &Drawing::EditAnotherPart}}) {
    const auto timeEach = [&step](Drawing& drawing) {
      return Time(1, [&](int) { (drawing.*step.run)(); }) / drawing.GetCount() / 1e3;
    };
    const double among = timeEach(small), amongMany = timeEach(large);
    std::printf("%-14s %8.2f us among 1,000   %8.2f us among 100,000   %5.2f times\n", step.name, among, amongMany,
                amongMany / among);
  }
}
