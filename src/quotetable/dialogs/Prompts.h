#pragma once

#include <QString>
#include <QStringList>

#include <optional>

#include "quotetable/group/AutoScroll.h"
#include "quotetable/model/PriceTexts.h"
#include "quotetable/model/QuoteModel.h"

class QLineEdit;
class QWidget;

/// Small windows that ask for a single thing.
namespace quotetable {

/// Asks the user whether to delete these sectors. With a check box he can switch off this question for the
/// future. Returns true without a question if there are no names.
bool ConfirmSectorDelete(TPriceGlobalData& model, const QStringList& names, QWidget* parent);

/// Asks whether imported codes replace those of a sector, or are added at their end. `std::nullopt` if the
/// user cancels.
std::optional<bool> AskToReplaceCodes(QWidget* parent);

/// Asks for a line of text. `std::nullopt` if the user cancels.
std::optional<QString> InputQuery2(const QString& caption, const QString& prompt, const QString& value,
                                   QWidget* parent);
/// Asks for the name of a layout. Blanks around it are removed. `std::nullopt` if nothing is left, or if the
/// user cancels.
std::optional<QString> AskForTitleModeName(const QString& value, QWidget* parent,
                                           EPriceText caption = cUnitPriceTitleModeNewNameCaption);

/// Doesn't let "=", ",", "$" and "*" be typed or pasted: they separate names in lists, or mark the tab that
/// adds another one.
void RefuseListMarks(QLineEdit& edit);

/// Opens the window "自动滚动设置". Returns false and changes nothing if the user cancels.
bool ShowAutoScrollSetting(TAutoScroll& scroll, QWidget* parent);

/// Opens the window "选择板块", in which the user chooses a sector. It is loaded from its file if necessary.
/// `None` if he chooses nothing.
TMarketHandle ShowSelectMarketDialog(TPriceGlobalData& model, QWidget* parent);

/// Opens the window "增加新用户板块", and creates a sector with the chosen layouts. The caller has to save
/// it. `None` if the user cancels.
TMarketHandle ShowNewMarketDialog(TPriceGlobalData& model, QWidget* parent);

}  // namespace quotetable
