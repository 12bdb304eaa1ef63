/*
 * Tells what a dimension is drawn with, its pieces and its text, by asking the legacy entity
 * behind it. Both classes find that entity through FindDrawn. The one for the pieces builds the
 * dimension if need be and sets the scale of the shared display before it reads; the one for the
 * text does neither, so it has nothing to tell before the dimension is drawn.
 */
#include "host/drawing/graphic_dimension.h"

#include "host/drawing/toolboxes.h"
#include "host/features/fields.h"
#include "host/features/telling.h"
#include "host/legacy/dimension_layout.h"
#include "host/legacy/text.h"

// Null when there is no element, when it has no entity, or when the entity is no dimension.
static const LegacyDimension* FindDrawn(const QORBaseUnknown* dimension) {
  const QORBaseUnknown_var element = QORFields(dimension).GetObject("JeleYqElt");
  TrivexEntity* entity = GetTrivexEntity(element);
  return entity ? entity->AsDimension() : nullptr;
}

class QORGraphicDimension : public QORImplements<QORIDftGraphicDimension> {
  QOR_CLASS(QORGraphicDimension, QORBaseUnknown, QORCodeExtension, "DrwDimension")

 public:
  HRESULT GetNbComponents(int& count) override { return Count(LineFamily, count); }
  HRESULT GetNbExtensionComponents(int& count) override { return Count(ExtensionFamily, count); }
  HRESULT GetComponent(int i, int& type, double p1[2], double p2[2], double p3[2], int& subType) override {
    return Get(LineFamily, i, type, p1, p2, p3, subType);
  }
  HRESULT GetExtensionComponent(int i, int& type, double p1[2], double p2[2], double p3[2], int& subType) override {
    return Get(ExtensionFamily, i, type, p1, p2, p3, subType);
  }

 private:
  enum Family : int { LineFamily = 1, ExtensionFamily = 2 };

  // As its own view shows it, whichever was shown last.
  const LegacyDimension* GetDrawn() {
    if (!FindDrawn(this)) QORISpecObject_var(GetImpl())->Build();
    LegacyDisplay& display = LegacyDisplay::Current();
    QORDftModelToolbox::GetScaleOfAnnotation(GetImpl(), display.scale, &display.radians);
    // Looked up again, because Build may have made the entity only now. It is still null if that
    // failed.
    return FindDrawn(this);
  }

  HRESULT Count(Family family, int& count) {
    const LegacyDimension* drawn = GetDrawn();
    count = drawn ? drawn->ItemCount(family) : 0;
    return drawn ? S_OK : E_FAIL;
  }
  // On failure none of the results is written. Item also judges whether the index exists.
  HRESULT Get(Family family, int i, int& type, double p1[2], double p2[2], double p3[2], int& subType) {
    const LegacyDimension* drawn = GetDrawn();
    LegacyDimensionItem item;
    if (!drawn || !drawn->Item(family, i, item)) return E_FAIL;
    type = item.type;
    subType = item.subType;
    item.p1.GetCoord(p1);
    item.p2.GetCoord(p2);
    item.p3.GetCoord(p3);
    return S_OK;
  }
};
QOR_TIE(QORGraphicDimension, QORIDftGraphicDimension)

class QORDimensionSaying : public QORImplements<QORISaying> {
  QOR_CLASS(QORDimensionSaying, QORBaseUnknown, QORCodeExtension, "DrwDimension")
 public:
  QORUnicodeString GetShownText() override {
    QORUnicodeString shown = "";
    const LegacyDimension* drawn = FindDrawn(this);
    if (!drawn) return shown;
    const LegacyDimensionLayout& layout = drawn->Layout();
    // Leaves out the piece that starts exactly at the last place in layout.zero. Without such a
    // row every piece is told.
    const auto isZeroOfRow = [&layout](const LegacyTextPiece& piece) {
      return layout.zero && piece.start == layout.zero->back();
    };
    for (const LegacyTextPiece& piece : layout.texts)
      if (!isZeroOfRow(piece)) shown = shown + piece.text;
    return shown;
  }
};
QOR_TIE(QORDimensionSaying, QORISaying)
