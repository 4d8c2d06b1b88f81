#pragma once

#include <QAbstractTableModel>
#include <QTableView>

#include "news/list/NewsAnswers.h"

namespace news {

/// The titles of a page of news with their times. No two rows have the same key.
class TNewsTable : public QTableView {
    Q_OBJECT
public:
    explicit TNewsTable(QWidget* parent = nullptr);

    void SetColors(const QColor& ink, const QColor& ground);
    QColor GetInk() const { return ink_; }
    QColor GetGround() const { return ground_; }

    /// `Same`: newer rows of the list that is shown. The chosen title stays chosen, and what was read in
    /// sight.
    enum class EStart { Top, Same };
    void SetRows(const std::vector<TNewsRow>& rows, EStart start = EStart::Top);
    const std::vector<TNewsRow>& GetRows() const { return rows_; }

    /// In the middle of the list: what is going on, or why it is empty. Empty: nothing.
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
