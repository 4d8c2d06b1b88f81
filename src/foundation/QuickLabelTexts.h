#pragma once

#include <QHash>
#include <QString>

#include <array>

namespace foundation {

/// Texts of the quick label and of the price-label tables (User\PriceLabel\QuickLabel.xml).
struct TQuickLabelTexts {
    /// The texts by their element names in the file, such as "word" and "DDText"; a missing one is empty.
    QHash<QString, QString> Texts;
    std::array<QString, 201> TitleNames;
    QString CaptionFont;  // empty if the file is missing, like ValueFont
    QString ValueFont;
};

/// Reads the file. Everything is empty if it is missing or damaged.
TQuickLabelTexts LoadQuickLabelTexts(const QString& file);
/// The texts in the program's own file, which is read at the first use.
const TQuickLabelTexts& QuickLabelTexts();

}  // namespace foundation
