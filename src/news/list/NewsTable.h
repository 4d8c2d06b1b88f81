#pragma once

#include <QAbstractTableModel>
#include <QTableView>

#include "news/list/NewsAnswers.h"

namespace news {

/// A list of news titles with their times. A title whose key is already in the list is left out.
class TNewsTable : public QTableView {
    Q_OBJECT
public:
    explicit TNewsTable(QWidget* parent = nullptr);

    void SetColors(const QColor& ink, const QColor& ground);
    QColor GetInk() const { return ink_; }
    QColor GetGround() const { return ground_; }

    /// `Same`: the rows update the list on the screen, so the selected title stays selected, and the list
    /// isn't scrolled.
    enum class EStart { Top, Same };
    void SetRows(const std::vector<TNewsRow>& rows, EStart start = EStart::Top);
    const std::vector<TNewsRow>& GetRows() const { return rows_; }

    /// Shows a message in the middle of the list, for example why it is empty. An empty text removes it.
    void ShowLine(const QString& text);
    const QString& GetLine() const { return line_; }

Q_SIGNALS:
    void Opened(const QString& key);

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    class TModel;
    class TPainter;

    void Open(const QModelIndex& row);

    std::vector<TNewsRow> rows_;
    TModel* model_;
    QColor ink_{Qt::yellow}, ground_{Qt::black};
    QString line_;
};

}  // namespace news
