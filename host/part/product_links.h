// Links to what a part has, and to the product through which the part is reached: who shows or measures something of it
// in a drawing has both. When the part becomes another one, all go over to what is called the same there.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "host/features/fields.h"
#include "host/part/product.h"

// Of products with the same part, those that are the same component as the given one: an assembly that stands in others
// shows it there, too, and an exploded one has its own instead of it. All of them: none is.
std::vector<QORIProduct_var> QORKeepComponent(const QORIProduct_var& component, std::vector<QORIProduct_var> products);

// What the component stood for in the former assembly around it, and what it stands for in the present one. Null: it
// was in only one of them.
std::pair<QORIProduct_var, QORIProduct_var> QORFindOriginals(const QORIProduct_var& component, QORDocument& former,
                                                             QORDocument& now);
// The same component of another assembly may show another part, and stand otherwise: the revisions are told.
void QORTellPlace(const QORIProduct_var& component, const QORIProduct_var& there);

struct QORExchangedSides;

class QORProductLinks {
 public:
  // The names of attributes. Links inside of the drawing stay as they are.
  QORProductLinks(const QORBaseUnknown* holder, const char* product, std::vector<const char*> links)
      : fields_(holder), product_(product), links_(std::move(links)) {}

  // The document of the part that the product stands for, open or not; null when there is none.
  static QORIDocId_var GetDocumentBehind(const QORIProduct_var& product);

  // The product stands for another part now. What that lacks leads to nothing, until it is there. True: a link has
  // moved.
  bool Follow() const { return Follow(fields_.GetObject(product_)); }
  bool Follow(const QORIProduct_var& product) const;  // the same where another feature holds the link to the product
  // The component stands in the other hand of its assembly now: the link goes over to the exchanged side, where need be
  // in the next part. What took it there; none: it stays.
  std::optional<QORMathTransformation> GoOver(const QORExchangedSides& sides) const;
  // The component is exchanged for its other hand in place, as QORFindWayBackInPlace tells it. What is measured from
  // there to another component or to a drawn line stays where it is. What is measured within the component goes along
  // with that. The next one takes the place of the product, and some links may have gone there already.
  void StayInPlace(const QORMathTransformation& wayBack, const QORIProduct_var& next = {}) const;
  // The host's command: first to the product of the same name in that document, then into what it stands for there.
  // S_FALSE: nothing leads out of the drawing. E_FAIL when anything is missing: what leads to it leads to nothing until
  // it is there.
  HRESULT MoveTo(const QORIDocId_var& target) const;

 private:
  bool IsMeasuredToOthers(const QORIProduct_var& next) const;  // and not only within the component

  QORFields fields_;
  const char* product_;
  std::vector<const char*> links_;
};
