#pragma once

#include <QHash>
#include <QString>

#include <array>

namespace foundation {

/// Texts of the quick label and of the price-label tables (User\PriceLabel\QuickLabel.xml).
struct TQuickLabelTexts {
    /// By the names in the file: word, DDText, ... ; a missing one is empty.
    QHash<QString, QString> Texts;
    std::array<QString, 201> TitleNames;
    QString CaptionFont;  // empty without the file, like the next one
    QString ValueFont;
};

/// Everything empty for a missing or damaged file.
TQuickLabelTexts LoadQuickLabelTexts(const QString& file);
/// Those of this program, read at the first use.
const TQuickLabelTexts& QuickLabelTexts();

}  // namespace foundation
