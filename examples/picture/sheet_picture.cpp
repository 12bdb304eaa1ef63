#include "examples/picture/sheet_picture.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "host/drawing/generated.h"
#include "host/drawing/view.h"
#include "host/drawing/visualization.h"
#include "host/sketch/elements.h"

namespace {

// --------------------------------------------------------------------------------------------------------------- Paper

struct Paper {
  double width = 841, height = 1189;
};

Paper GetPaper(const QORISheet_var& sheet) {
  Paper paper;
  const QORIDftSheetFormat_var sheetFormat = sheet;
  QORIDftFormat_var format;
  if (!sheetFormat) return paper;
  const auto out = format.Receive();
  if (FAILED(sheetFormat->GetFormat(IID_QORIDftFormat, out)) || !format) return paper;
  // "A3 ISO": each size is half the one before.
  const std::string name = format->GetName().ConvertToChar();
  for (int halvings = name.size() > 1 && name[0] == 'A' ? name[1] - '0' : 0; halvings > 0; --halvings)
    paper = {std::floor(paper.height / 2), paper.width};
  if (sheetFormat->GetFormatOrientation() == SheetLandscape) std::swap(paper.width, paper.height);
  return paper;
}

// -----------------------------------------------------------------------------------------------------------
// Properties

struct Pen {
  std::string colour = "black";
  double width = 0.35;  // millimetres
  std::string dashes;   // lengths of strokes and gaps; empty: a full line
};

Pen GetPen(const QORBaseUnknown_var& object, Pen pen) {
  const QORIVisProperties_var properties = object;
  QORVisPropertiesValues values;
  if (!properties || FAILED(properties->GetPropertiesAtt(values, VisAll, VisGeomWhole))) return pen;
  unsigned red, green, blue;
  int number;
  if (SUCCEEDED(values.GetColor(red, green, blue))) {
    std::ostringstream colour;
    colour << "rgb(" << red << ',' << green << ',' << blue << ')';
    pen.colour = colour.str();
  }
  if (SUCCEEDED(values.GetWidth(number))) pen.width = QORVizDisplayContext::GetThicknessInMM(number);
  if (SUCCEEDED(values.GetLineType(number))) {
    constexpr const char* dashes[] = {"", "1 1", "4 1.5", "7 1 1 1", "7 1 1 1 1 1", "0.5 0.5", "2 1 10 1"};
    pen.dashes = dashes[std::clamp(number, 1, static_cast<int>(std::size(dashes))) - 1];
  }
  return pen;
}

// --------------------------------------------------------------------------------------------------------------
// Picture

// Draws in the coordinates of one view. Everything that an object of a view consists of ends here.
class Picture {
 public:
  explicit Picture(std::ostream& svg) : svg_(svg) {}

  void SetPlace(const QORIDftViewMakeUp_var& makeUp) {
    makeUp->GetScale(scale_);
    makeUp->GetAngle(angle_);
    makeUp->GetPosition(origin_.x, origin_.y);
  }
  void DrawLine(const std::vector<QORMathPoint2D>& points, const Pen& pen) {
    svg_ << "<polyline points=\"";
    for (const QORMathPoint2D& point : points) {
      const QORMathPoint2D there = origin_ + QORMath2x2Matrix::Rotation(angle_) * ((point - QORMathPoint2D()) * scale_);
      svg_ << there.x << ',' << -there.y << ' ';
    }
    svg_ << "\" stroke=\"" << pen.colour << "\" stroke-width=\"" << pen.width << '"';
    if (!pen.dashes.empty()) svg_ << " stroke-dasharray=\"" << pen.dashes << '"';
    svg_ << "/>\n";
  }

 private:
  std::ostream& svg_;
  QORMathPoint2D origin_;
  double scale_ = 1, angle_ = 0;
};

// -------------------------------------------------------------------------------------------------------------
// Contents

void DrawCurve(Picture& picture, const QORBaseUnknown_var& object) {
  const QORIDrawItem_var item = object;
  if (item && item->GetShowMode() == 's') return;  // faces that go over into each other show no line
  const IDMCurve2D_var curve = object;
  double start, end, ends[4];
  if (!curve || FAILED(curve->GetEndPoints(ends, ends + 2)) || FAILED(curve->GetParamExtents(&start, &end))) return;
  const int steps = IDMLine2D_var(object) ? 1 : 96;
  std::vector<double> params;
  for (int i = 0; i <= steps; ++i) params.push_back(start + (end - start) * i / steps);
  std::vector<QORMathPoint2D> points(params.size());
  if (FAILED(curve->GetPointAtParam(static_cast<unsigned>(params.size()), params.data(), &points[0].x))) return;
  constexpr double thin = 0.13;
  picture.DrawLine(points, GetPen(object, item ? Pen() : Pen{"black", thin, ""}));
}

// What is drawn, by the interface that tells it. Further kinds of objects need no more than a row.
constexpr struct {
  const char* interfaceName;
  void (*draw)(Picture&, const QORBaseUnknown_var&);
} Kinds[] = {
    {"IDMCurve2D", DrawCurve},
};

// The profile of a section is drawn across its view.
bool IsInItsView(const QORBaseUnknown_var& object) {
  const QORISketchElement_var element = object;
  return !element || QORIView_var(element->GetSketch());
}

}  // namespace

std::string DrawSheet(const QORISheet_var& sheet) {
  std::ostringstream svg;
  const QORISpecObject_var feature = sheet;
  if (!feature) return "";
  const Paper paper = GetPaper(sheet);
  svg << "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"" << paper.width << "mm\" height=\"" << paper.height
      << "mm\" viewBox=\"0 " << -paper.height << ' ' << paper.width << ' ' << paper.height
      << "\" fill=\"none\" stroke-linejoin=\"round\">\n<rect y=\"" << -paper.height
      << "\" width=\"" << paper.width << "\" height=\"" << paper.height << "\" fill=\"white\"/>\n";
  Picture picture(svg);
  const QORIContainer_var container = feature->GetFeatContainer();
  for (const auto& kind : Kinds) {
    QORListValQORBaseUnknown_var objects;
    container->ListMembers(kind.interfaceName, objects);
    for (const QORBaseUnknown_var& object : objects) {
      const QORIDrwEltInView_var element = object;
      const QORIView_var view = element ? element->GetParentView() : nullptr;
      const QORIDftViewMakeUp_var makeUp = view;
      if (!makeUp || !(view->GetSheet() == sheet) || !IsInItsView(object)) continue;
      picture.SetPlace(makeUp);
      kind.draw(picture, object);
    }
  }
  svg << "</svg>\n";
  return svg.str();
}

bool WriteSheetPicture(const QORISheet_var& sheet, const std::string& path) {
  std::error_code ignored;
  std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
  std::ofstream file(path);
  file << DrawSheet(sheet);
  file.close();
  return !file.fail();
}
