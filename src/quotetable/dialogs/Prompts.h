#pragma once

#include <QString>
#include <QStringList>

#include <optional>

#include "quotetable/group/AutoScroll.h"
#include "quotetable/model/QuoteModel.h"

class QLineEdit;
class QWidget;

/// The windows that ask for one thing.
namespace quotetable {

/// Whether the user wants these sectors gone. The question has a box that turns it off for good; without a
/// name there is nothing to ask.
bool ConfirmSectorDelete(TPriceGlobalData& model, const QStringList& names, QWidget* parent);

/// One line of text, empty when the user cancelled.
std::optional<QString> InputQuery2(const QString& caption, const QString& prompt, const QString& value,
                                   QWidget* parent);
/// Without blanks around it, and never an empty one.
std::optional<QString> AskForTitleModeName(const QString& value, QWidget* parent);

/// Names stand in lists that these characters divide, so "=", "," and "$" can't be typed or pasted.
void RefuseListMarks(QLineEdit& edit);

/// "自动滚动设置". False, and nothing changed, when the user cancelled.
bool ShowAutoScrollSetting(TAutoScroll& scroll, QWidget* parent);

/// "选择板块": a sector of the user, read from its file where need be. None when there was no choice.
TMarketHandle ShowSelectMarketDialog(TPriceGlobalData& model, QWidget* parent);

/// "增加新用户板块": a new sector with its first layouts, which the caller saves. None when the user
/// cancelled.
TMarketHandle ShowNewMarketDialog(TPriceGlobalData& model, QWidget* parent);

}  // namespace quotetable
