// Tests of the parts around the grid of a quote table: the editor for notes and the row with totals.

#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QTableWidget>
#include <QTimer>
#include <QToolTip>

#include "quotetable/dialogs/DataTotalViewer.h"
#include "quotetable/grid/InplaceEditors.h"
#include "quotetable/grid/TotalsRow.h"
#include "quotetable/PageFixture.h"
#include "support/ModalWindow.h"

namespace quotetable {
namespace {

class GridPartsTest : public TQuotePageTest {
protected:
    TZorvanPriceManager& OpenWithNotes(const QString& market) {
        TZorvanPriceManager& page = Open(market);
        page.Grid().SetColumnAt(1, NoteColumn, false);
        Settle();
        return page;
    }
    /// Opens the editor of a cell. If another row is selected, the first click only selects this one.
    static TInplaceEdit& Click(TPriceGrid& grid, int column, int row) {
        TInplaceEdit& editor = *grid.findChild<TInplaceEdit*>();
        const auto click = [&] {
            QTest::mouseClick(grid.viewport(), Qt::LeftButton, {}, At(grid, column, row));
            Settle();
        };
        if (grid.Row() != row) {
            click();
            EXPECT_FALSE(editor.isVisible());
            EXPECT_EQ(grid.Row(), row);
        }
        click();
        EXPECT_TRUE(editor.isVisible());
        return editor;
    }
    static QString Note(TZorvanPriceManager& page, const char* code) {
        return page.Model().CodeMemos.GetNoteText(Code(1, code), NoteColumn);
    }
};

TEST_F(GridPartsTest, ANoteBelongsToTheCodeThatWasClicked) {
    const auto model = TPriceGlobalData::Share(Services());
    model->Markets().AddSector(QStringLiteral("甲"))->Codes = {Code(1, "c01"), Code(1, "c02"),
                                                               Code(1, "c03")};
    TZorvanPriceManager& page = OpenWithNotes(QStringLiteral("甲"));
    TZorvanPriceManager& other = Open(QStringLiteral("甲"));
    TPriceGrid& grid = page.Grid();

    TInplaceEdit& editor = Click(grid, NoteColumn, 2);
    ASSERT_TRUE(editor.isVisible());
    QTest::keyClicks(&editor, QStringLiteral("to sell"));
    QTest::keyClick(&editor, Qt::Key_Up);
    EXPECT_EQ(grid.Row(), 2) << "keys belong to the editor";
    other.Grid().InsertCode(Code(1, "c09"), 1);
    Settle();
    EXPECT_TRUE(grid.CellBounds(grid.PositionOfColumn(NoteColumn), 3).contains(editor.geometry()));
    QTest::keyClick(&editor, Qt::Key_Return);
    EXPECT_FALSE(editor.isVisible());
    EXPECT_EQ(Note(page, "c02"), u"to sell");
    EXPECT_EQ(Note(page, "c01"), u"");

    Click(grid, NoteColumn, 3);
    EXPECT_EQ(editor.selectedText(), u"to sell");
    QTest::keyClicks(&editor, QStringLiteral("x"));
    QTest::keyClick(&editor, Qt::Key_Escape);
    EXPECT_EQ(Note(page, "c02"), u"to sell");

    Click(grid, NoteColumn, 3);
    QTest::keyClicks(&editor, QStringLiteral("gone"));
    other.Grid().DeleteRow(3);
    Settle();
    EXPECT_FALSE(editor.isVisible());
    EXPECT_EQ(Note(page, "c02"), u"to sell");
}

TEST_F(GridPartsTest, AnotherCellAndAnotherMarketStoreTheNote) {
    TZorvanPriceManager& page = OpenWithNotes(QStringLiteral("沪市=1"));
    TInplaceEdit& editor = Click(page.Grid(), NoteColumn, 1);
    QTest::keyClicks(&editor, QStringLiteral("a"));
    Click(page.Grid(), NoteColumn, 2);
    EXPECT_EQ(Note(page, "c00"), u"a");
    EXPECT_TRUE(editor.isVisible());
    EXPECT_EQ(editor.text(), u"");
    editor.insert(QStringLiteral("pasted"));
    page.OpenMarket({QStringLiteral("自选"), CommonSector});
    EXPECT_EQ(Note(page, "c01"), u"pasted");
    EXPECT_FALSE(editor.isVisible());
    EXPECT_EQ(page.Model().CodeMemos.GetNotes().size(), 2u);

    // With the keyboard only: to a calculated column and back.
    page.OpenMarket({QStringLiteral("沪市"), 1});
    page.Grid().SetColumnAt(2, CalcColumnIds[0], false);
    Settle();
    QTest::keyClick(&page.Grid(), Qt::Key_F2);
    const int left = editor.x();
    QTest::keyClick(&editor, Qt::Key_Tab);
    EXPECT_GT(editor.x(), left);
    QTest::keyClick(&editor, Qt::Key_Backtab);
    QTest::keyClicks(&editor, QStringLiteral("typed"));
    QTest::keyClick(&editor, Qt::Key_Return);
    EXPECT_EQ(Note(page, "c01"), u"typed");
}

TEST_F(GridPartsTest, ANoteTakesOnlyWhatItsFileCanHold) {
    TZorvanPriceManager& page = OpenWithNotes(QStringLiteral("沪市=1"));
    TInplaceEdit& editor = *page.Grid().findChild<TInplaceEdit*>();
    QTest::mouseDClick(page.Grid().viewport(), Qt::LeftButton, {}, At(page.Grid(), NoteColumn, 2));
    ASSERT_TRUE(editor.isVisible());
    editor.insert(QStringLiteral("看✓涨\U0001F600"));
    EXPECT_EQ(editor.text(), u"看涨");
    editor.setCursorPosition(1);
    editor.insert(QString(200, u'多'));
    EXPECT_EQ(editor.text(), u'看' + QString(125, u'多') + u'涨') << "what was there stays";
    editor.insert(QStringLiteral("ab"));
    QTest::keyClick(&editor, Qt::Key_Return);
    EXPECT_EQ(Note(page, "c01"), u'看' + QString(125, u'多') + QStringLiteral("a涨"));
}

TEST_F(GridPartsTest, TheEqualsKeyAsksForTheCodeToShow) {
    TZorvanPriceManager& page = OpenWithNotes(QStringLiteral("沪市=1"));
    TInplaceEdit& editor = Click(page.Grid(), NoteColumn, 1);
    QTest::keyClicks(&editor, QStringLiteral("like "));
    WhenModal([](QWidget&) {
        QTest::keyClicks(QApplication::focusWidget(), QStringLiteral("c07"));
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    });
    QTest::keyClick(&editor, Qt::Key_Equal);
    EXPECT_TRUE(editor.isVisible());
    ASSERT_TRUE(QTest::qWaitFor([&editor] { return editor.hasFocus(); }));
    QTest::keyClicks(&editor, QStringLiteral(" or so"));
    QTest::keyClick(&editor, Qt::Key_Return);
    EXPECT_EQ(Note(page, "c00"), u"like =[1,c07] or so");
    Settle();
    const auto& needed = page.Grid().GetNeededCodes();
    EXPECT_EQ(std::count(needed.begin(), needed.end(), Code(1, "c07").Code), 2) << "its own row and the note";
}

TEST_F(GridPartsTest, ADoubleClickOpensTheWindowOfTheNote) {
    TZorvanPriceManager& page = OpenWithNotes(QStringLiteral("沪市=1"));
    QSignalSpy opened(&page.Grid(), &TPriceGrid::CodeOpened);
    TInplaceEdit& editor = Click(page.Grid(), NoteColumn, 3);
    QString title;
    WhenModal([&title](QWidget& window) {
        title = window.windowTitle();
        WhenModal([](QWidget&) {
            QTest::keyClicks(QApplication::focusWidget(), QStringLiteral("c07"));
            QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        });
        for (auto* button : window.findChildren<QPushButton*>())
            if (button->text() == QStringLiteral("重新指定商品")) QTest::mouseClick(button, Qt::LeftButton);
        ASSERT_TRUE(QTest::qWaitFor([] { return QApplication::focusWidget() != nullptr; }));
        QTimer::singleShot(0, &window, [&window] {
            QWidget* const again = QApplication::activeModalWidget();
            if (again && again != &window) again->close();
        });
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
    });
    QTest::mouseDClick(QApplication::widgetAt(editor.mapToGlobal(editor.rect().center())), Qt::LeftButton);
    EXPECT_EQ(title, u"商品备注");
    EXPECT_EQ(editor.text(), u"=[1,c07]") << "Enter confirms the code";
    EXPECT_EQ(opened.count(), 0);
}

TEST_F(GridPartsTest, ACalculatedColumnShowsItsFormulaForEveryRow) {
    constexpr int column = CalcColumnIds[1];
    for (const auto& [code, low, last] : {std::tuple{"c00", 400, 500}, std::tuple{"c01", 400, 700}}) {
        datacenter::TQuoteRecord& quote = Quote(1, code);
        quote.Time = 1;
        quote.Low = low;
        quote.Last = last;
    }
    TPriceGrid& grid = Open(QStringLiteral("沪市=1"), 50).Grid();
    TPriceGrid& other = Open(QStringLiteral("沪市=1")).Grid();
    grid.SetColumnAt(1, column, false);
    Settle();
    const auto hint = [&](int row) {
        const QPoint place = At(grid, column, row);
        QHelpEvent event(QEvent::ToolTip, place, grid.viewport()->mapToGlobal(place));
        QApplication::sendEvent(grid.viewport(), &event);
        return QToolTip::text();
    };
    const auto enter = [&](const char* formula) {
        TInplaceEdit& editor = Click(grid, column, 1);
        editor.selectAll();
        QTest::keyClicks(&editor, QString::fromLatin1(formula));
        QTest::keyClick(&editor, Qt::Key_Return);
        Settle();
    };
    EXPECT_FALSE(hint(1).isEmpty()) << "how to enter a formula";
    enter("(last-LOW)/LOW*100");
    EXPECT_EQ(grid.GetCellText(1, 1).Text, u"25.00");
    EXPECT_EQ(other.GetCellText(1, 2).Text, u"75.00");
    EXPECT_EQ(grid.GetCellText(1, 3).Text, u"--");
    EXPECT_TRUE(hint(3).contains(u"最新价") || hint(3).contains(u"最低价")) << hint(3).toStdString();
    DoubleClickTitle(grid, column);
    EXPECT_EQ(Rows(grid).substr(0, 11), "c01 c00 c02");

    grid.ApplyRealHQ(Change("c00", datacenter::FieldBid1));
    grid.ApplyRealHQ(Change("c01", datacenter::FieldLast));
    EXPECT_TRUE(QTest::qWaitFor([&] { return grid.FlashCount(1, 1) > 0; }));
    EXPECT_EQ(grid.FlashCount(1, 2), 0) << "the formula doesn't read that field";

    ASSERT_TRUE(TPriceGlobalData::Share(Services())->SaveModified());
    TPriceGlobalData next(Services());
    EXPECT_EQ(next.Markets().FindMarketById(1)->CurrentLayout()[column].Formula, u"(last-LOW)/LOW*100");
    enter("LOW/LAST/1000");
    EXPECT_EQ(grid.GetCellText(1, 1).Text, u"0.000571") << "0.00 would say nothing";
    for (const char* code : {"c00", "c01"}) {
        Quote(1, code).Last = 70'000;
        grid.ApplyRealHQ(Change(code, datacenter::FieldLast));
    }
    EXPECT_TRUE(QTest::qWaitFor([&] { return grid.GetCellText(1, 1).Text == u"0.00000571"; }))
        << "the values get smaller during the day";
    enter("LAST+");
    EXPECT_EQ(grid.GetCellText(1, 1).Text, u"--");
    EXPECT_TRUE(hint(1).contains(u"公式有问题"));
}

TEST_F(GridPartsTest, NotesWithAPriceAreSortedAndTotalledByIt) {
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"));
    TPriceGrid& grid = page.Grid();
    const int column = MemoColumnIds[0];
    for (const auto& [code, linked, last] : {std::tuple{"c00", "c11", 950}, std::tuple{"c01", "c10", 1020}}) {
        Quote(1, linked).Last = last;
        page.Model().CodeMemos.StoreNote(Code(1, code), column, QStringLiteral("=[1,%1]").arg(linked), {},
                                         page.Model().Data());
    }
    grid.SetColumnAt(1, column, false);
    page.Model().Totals.Methods[size_t(column)] = ETotalMethod::Max;
    Settle();
    EXPECT_EQ(page.TotalsRow().GetText(1), u"10.2");
    DoubleClickTitle(grid, column);
    EXPECT_TRUE(QTest::qWaitFor([&] { return Rows(grid).starts_with("c01 c00 c02"); })) << Rows(grid);
}

TEST_F(GridPartsTest, TotalsCoverTheRowsOnScreen) {
    for (int i = 0; i < 40; ++i)
        Quote(1, names_[size_t(i)].c_str()).Volume = i < 20 ? 1 : 100'000'000;
    TZorvanPriceManager& page = Open(QStringLiteral("沪市=1"), 5);
    page.SetTotalsRowVisible(true);
    Settle();
    TPriceGrid& grid = page.Grid();
    const int volume = grid.PositionOfColumn(datacenter::FieldVolume);
    page.resize(page.width(), page.height() - grid.DefaultRowHeight() / 2);
    Settle();
    EXPECT_EQ(grid.GetVisibleRange().Last, grid.GetWholeRows().Last + 1);
    EXPECT_EQ(page.TotalsRow().GetText(volume), QString::number(grid.GetWholeRows().Last))
        << "without the row that is cut";
    grid.SetTopRow(21);
    grid.SetColWidth(volume, 50);
    EXPECT_TRUE(page.TotalsRow().GetText(volume).endsWith(u'亿'))
        << page.TotalsRow().GetText(volume).toStdString();
    EXPECT_EQ(page.TotalsRow().GetText(0), u"");
    page.Model().Totals.Methods[datacenter::FieldVolume] = ETotalMethod::None;
    EXPECT_EQ(page.TotalsRow().GetText(volume), u"");
}

TEST_F(GridPartsTest, TheUserChoosesTheTotals) {
    const auto model = TPriceGlobalData::Share(Services());
    WhenModal([](QWidget& window) {
        auto* table = window.findChild<QTableWidget*>();
        const auto choose = [table](int row, ETotalMethod method) {
            table->setCurrentCell(row, 0);
            qobject_cast<QComboBox*>(table->cellWidget(row, 1))->setCurrentIndex(int(method) + 1);
        };
        ASSERT_EQ(table->item(0, 0)->data(Qt::UserRole), datacenter::FieldPrevClose);
        choose(0, ETotalMethod::Max);
        choose(1, ETotalMethod::Min);
        EXPECT_EQ(table->item(0, 1)->text(), u"最大值(MAX)");
        const int rows = table->rowCount();
        auto* columns = window.findChild<QListWidget*>();
        columns->item(datacenter::FieldOpen)->setCheckState(Qt::Unchecked);
        EXPECT_EQ(table->rowCount(), rows - 1);
        window.findChildren<QPushButton*>().first()->click();
    });
    ShowDataTotalViewer(*model, nullptr);
    EXPECT_EQ(model->Totals.Methods[datacenter::FieldPrevClose], ETotalMethod::Max);
    EXPECT_EQ(model->Totals.Methods[datacenter::FieldOpen], ETotalMethod::None);
    EXPECT_EQ(model->Totals.LastMethods[datacenter::FieldOpen], ETotalMethod::None);
}

}  // namespace
}  // namespace quotetable
