// What a user waits for in drawings of many dimensions: creations, undo, and updates after the part has changed or
// nothing has. Only the update after a change of the part may take longer with more dimensions.
//
// Name a row to run it alone, under a profiler for one: benchmark_large_drawing lines 500.
#include <malloc.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "benchmarks/time.h"
#include "examples/picture/plate.h"
#include "host/drawing/drawing.h"
#include "host/features/fields.h"
#include "host/features/undo.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"

namespace {

struct Cost {
  double milliseconds = 0, kilobytes = 0;
  Cost operator/(double count) const { return {milliseconds / count, kilobytes / count}; }
};

// The question has all that was freed sorted at the next allocation: no time is measured right after it.
double CountKilobytes() { return static_cast<double>(mallinfo2().uordblks) / 1024; }

template <class Work>
Cost Measure(int count, const Work& work) {
  const double before = CountKilobytes();
  const double time = Time(count, work);
  return {time / 1e6, (CountKilobytes() - before) / count};
}

// A sheet with one view that is filled with dimensions, from whatever there is to measure.
class Drawing {
 public:
  virtual ~Drawing() = default;
  virtual QORIDrwDimDimension_var Dimension(int i) const = 0;

  void Fill(int count) {
    for (; made_ < count; ++made_)
      if (!Dimension(made_)) {
        std::fprintf(stderr, "Dimension %d can't be made\n", made_);
        std::exit(1);
      }
  }
  void Update() const { QORUpdateContainer(QORISpecObject_var(sheet_)->GetFeatContainer()); }

 protected:
  QORIDrwDimDimension_var Create(QORDrwDimType kind, const std::vector<std::unique_ptr<QORAnnSelection>>& picks,
                                 const QORMathPoint2D& place) const {
    QORListPtrQORAnnSelection selections;
    for (const auto& pick : picks) selections.Append(pick.get());
    return QORDrwDimFactory(view_).CreateDrwDimension(kind, selections, &place.x, DrwDimProjectedMeasure,
                                                      DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0,
                                                      false);
  }

  const QORISheet_var sheet_ = QORDrawingServices::NewDrawing("Benchmark")->GetCurrentSheet();
  QORIView_var view_;
  int made_ = 0;
};

// Distances between drawn lines.
class DrawnLines : public Drawing {
 public:
  DrawnLines() {
    view_ = QORDrawingServices::NewView(sheet_, ViewSketched, "Lines");
    const QORI2DWFFactory_var factory = view_;
    for (int i = 0; i < 100; ++i) {
      const double start[] = {10.0 * i, 0}, end[] = {10.0 * i, 50};
      lines_.push_back(factory->CreateLine(start, end));
    }
  }
  QORIDrwDimDimension_var Dimension(int i) const override {
    const int first = i % 50;
    std::vector<std::unique_ptr<QORAnnSelection>> picks;
    for (const int line : {first, first + 1 + i / 50 % 49}) {
      const QORMathPoint2D pick(10.0 * line, 20);
      picks.push_back(std::make_unique<QORAnnSelection>(view_, lines_[line], nullptr, &pick, AnnPickElement,
                                                        QORAnnConfiguration::AnnGvqConfig));
    }
    return Create(DrwDimDistance, picks, {10.0 * first + 3, -10.0 - i / 50});
  }

 private:
  std::vector<QORISpecObject_var> lines_;
};

// Distances and diameters on a plate with holes.
class PlateWithHoles : public Drawing {
 public:
  PlateWithHoles() {
    for (int i = 0; i < holes; ++i) {
      const QORMathPoint2D place = GetHole(i);
      holes_.push_back(QORPartBuilder::AddHole(tool_, {place.x, place.y, thickness}, {0, 0, -1}, diameter, thickness));
    }
    view_ = QORDrawingServices::NewGeneratedView(sheet_, ViewPrimary, QORPartBuilder::GetRoot(document_), {});
  }
  QORIDrwDimDimension_var Dimension(int i) const override {
    const int hole = i % holes;
    const QORMathPoint2D centre = GetHole(hole), rim(centre.x + diameter / 2, centre.y), away(centre.x + i % 7, -20);
    if (i % 3 == 0) return Create(DrwDimDiameter, Select(view_, {{rim}}), away);
    return Create(DrwDimDistance, Select(view_, {{{0, 1}}, {rim, AnnPickAxis}}), away);
  }
  void Change(int i) const {
    const double length = width + 1 + i;
    QORFields(pad_).SetReals("Profile", {0, 0, 1, length, 0, 1, length, height, 1, 0, height});
  }

 private:
  static constexpr int holes = 20;
  static constexpr double pitch = 20, width = holes * pitch, height = 40, thickness = 10, diameter = 8;
  static QORMathPoint2D GetHole(int i) { return {(i + 0.5) * pitch, height / 2}; }

  QORDocument* document_ = QORPartBuilder::CreatePart("Plate");
  QORISpecObject_var tool_ = QORPartBuilder::GetTool(document_);
  QORISpecObject_var pad_ =
      QORPartBuilder::AddPad(tool_, QORMathPlane(), {0, 0, 1, width, 0, 1, width, height, 1, 0, height}, thickness);
  std::vector<QORISpecObject_var> holes_;
};

// Distances between the links of a chain, which all show the same part.
class Chain : public Drawing {
 public:
  explicit Chain(int count) {
    QORDocument* const link = QORPartBuilder::CreatePart("Link");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(link);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, width, 0, 1, width, height, 1, 0, height}, height);
    const QORIProduct_var chain = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Chain"));
    for (int i = 0; i < count; ++i) links_.push_back(QORProductBuilder::AddInstance(chain, link, At(i * pitch)));
    view_ = QORDrawingServices::NewGeneratedView(sheet_, ViewPrimary, chain, {});
  }
  QORIDrwDimDimension_var Dimension(int i) const override {
    std::vector<std::unique_ptr<QORAnnSelection>> picks;
    for (const int link : {i, i + 1}) {
      const QORMathPoint2D pick(link * pitch, height / 2);
      const std::unique_ptr<QORListValQORIDrawItem_var> lines(
          QORIDrwResult_var(view_)->GetHlrView()->GetItemsOfProduct(links_[link]));
      for (const QORIDrawItem_var& line : *lines) {
        const QORAnn2DGeometry drawn(line, QORAnnConfiguration::AnnGvqConfig);
        if (drawn.GetGeometryType() != d2Line || drawn.GetObject()->DistanceWithPoint(pick) > 1e-3) continue;
        picks.push_back(std::make_unique<QORAnn3D2DSelection>(view_, line, nullptr, &pick, AnnPickElement,
                                                              QORAnnConfiguration::AnnGvqConfig));
        QORAnn2DType type;
        static_cast<QORAnn3D2DSelection&>(*picks.back()).Compute2DType(type);
        break;
      }
    }
    return Create(DrwDimDistance, picks, {i * pitch + 1, -10});
  }
  void Move(int i) const { QORProductBuilder::Move(links_[i], At(i * pitch + 1)); }

 private:
  static constexpr double pitch = 30, width = 25, height = 10;
  static QORMathTransformation At(double x) { return {{}, {x, 0, 0}}; }

  std::vector<QORIProduct_var> links_;
};

void Print(const char* what, const Cost& cost) {
  std::printf("  %-28s %10.3f ms %10.1f KB\n", what, cost.milliseconds, cost.kilobytes);
}

constexpr int repeats = 100;

// Creations and their undo leave the drawing as large as it is.
void MeasureSteps(Drawing& drawing, int count) {
  const auto create = [&](int i) {
    QORUndoManager::Begin();
    drawing.Dimension(count + i);
    QORUndoManager::Commit();
  };
  const auto undo = [](int) { QORUndoManager::Undo(); };
  create(0);
  undo(0);
  double creations = 0, undos = 0;
  for (int i = 0; i < repeats; ++i) {
    creations += Time(1, [&](int) { create(i); });
    undos += Time(1, undo);
  }
  const Cost kept = Measure(1, create);
  undo(0);
  Print("creation in an undo step", {creations / repeats / 1e6, kept.kilobytes});
  Print("its undo", {undos / repeats / 1e6, 0});
}

void MeasureLines(int count) {
  DrawnLines drawing;
  std::printf("%d dimensions on drawn lines\n", count);
  drawing.Fill(100);  // the first ones prepare what all share
  Print("creation, on the way there", Measure(1, [&](int) { drawing.Fill(count); }) / (count - 100));
  drawing.Update();
  Print("update without a change", Measure(repeats, [&](int) { drawing.Update(); }));
  MeasureSteps(drawing, count);
}

void MeasurePart(int count) {
  PlateWithHoles drawing;
  std::printf("%d dimensions on a part\n", count);
  drawing.Fill(count / 5);
  Print("creation, on the way there", Measure(1, [&](int) { drawing.Fill(count); }) / (count - count / 5));
  drawing.Update();
  Print("update without a change", Measure(repeats, [&](int) { drawing.Update(); }));
  // The part's own time is none of the dimensions'.
  PlateWithHoles bare;
  const auto change = [](const PlateWithHoles& plate) {
    return Measure(10, [&](int i) {
      plate.Change(i);
      plate.Update();
    });
  };
  const Cost all = change(drawing), ofPart = change(bare);
  Print("follow a change of the part", {all.milliseconds - ofPart.milliseconds, 0});
  Print("  the part and its view", {ofPart.milliseconds, 0});
  MeasureSteps(drawing, count);
}

void MeasureChain(int count) {
  Chain drawing(count + 1);
  std::printf("%d dimensions between the links of a chain\n", count);
  drawing.Fill(1);
  Print("creation, on the way there", Measure(1, [&](int) { drawing.Fill(count); }) / (count - 1));
  drawing.Update();
  Print("follow a link that moves", Measure(10, [&](int i) {
          drawing.Move(i);
          drawing.Update();
        }));
}

}  // namespace

int main(int argc, char** argv) {
  const int count = argc > 2 ? std::atoi(argv[2]) : 0;
  const auto isWanted = [&](const char* row) { return argc < 2 || !std::strcmp(argv[1], row); };
  if (isWanted("lines"))
    for (const int size : {500, 10'000, 100'000})
      if (!count || count == size) MeasureLines(size);
  if (isWanted("part"))
    for (const int size : {500, 10'000})
      if (!count || count == size) MeasurePart(size);
  if (isWanted("chain"))
    for (const int size : {100, 1000})
      if (!count || count == size) MeasureChain(size);
}
