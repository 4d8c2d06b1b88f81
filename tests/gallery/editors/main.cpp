// Shows one of the indicator dialogs, with a copy of the delivered catalogue:
//
//   gallery_editors <window> [--shot <file.png>]
//
// The windows are catalogue, editor, functions, formulas, settings, lines, password, newpassword, code,
// models, file and hint. With --shot, the window is saved as a picture and the program ends.

#include "controls/skin/Theme.h"
#include "datacenter/MarketData.h"
#include "dialogs/WindowDialogs.h"
#include "editors/FormulaEditor.h"
#include "editors/FormulaPasswords.h"
#include "editors/FormulaPicker.h"
#include "editors/HintWindow.h"
#include "editors/IndicatorCatalogue.h"
#include "editors/IndicatorSettings.h"
#include "editors/SourcePicker.h"
#include "editors/TradeModelManager.h"
#include "foundation/TextTables.h"
#include "platform/Paths.h"

#include <QApplication>
#include <QDir>
#include <QDirIterator>
#include <QTemporaryDir>
#include <QTimer>

namespace {

/// Copies the program folder, since the dialogs write into it.
void CopyFolder(const QString& from, const QString& to) {
    for (QDirIterator files(from, QDir::Files, QDirIterator::Subdirectories); files.hasNext();) {
        const QString file = files.next();
        const QString copy = to + u'/' + QDir(from).relativeFilePath(file);
        QDir().mkpath(QFileInfo(copy).path());
        QFile::copy(file, copy);
    }
}

void Show(const QString& window, datacenter::TMarketServices& services) {
    foundation::TZBManager& catalogue = foundation::KLineIndicators();
    const QString name = QStringLiteral("MACD");
    QString text;
    if (window == QLatin1String("catalogue")) {
        editors::TFrmSelZB form(catalogue, services, nullptr);
        form.SelectIndicator(name);
        form.exec();
    } else if (window == QLatin1String("editor")) {
        editors::EditFormula(catalogue, catalogue.FindByName(name), services, nullptr);
    } else if (window == QLatin1String("functions")) {
        editors::TFrmFuncSelect(editors::LoadFunctions(), nullptr).exec();
    } else if (window == QLatin1String("formulas")) {
        editors::InsertFormula(catalogue.GetRoot(), text, nullptr);
    } else if (window == QLatin1String("settings")) {
        editors::TFrmNewParseSet(catalogue, name, nullptr).exec();
    } else if (window == QLatin1String("lines")) {
        editors::TFrmNewParseSet form(catalogue, name, nullptr);
        form.SelectLine(QStringLiteral("dea"));
        form.exec();
    } else if (window == QLatin1String("password")) {
        editors::EnterPassword({}, nullptr);
    } else if (window == QLatin1String("newpassword")) {
        editors::SetPassword(true, {}, nullptr);
    } else if (window == QLatin1String("code")) {
        editors::PickCodeSource(services, {}, nullptr);
    } else if (window == QLatin1String("models")) {
        editors::ShowTradeModels(services);
    } else if (window == QLatin1String("file")) {
        editors::PickFileSource({}, nullptr);
    } else {
        editors::THosShowHint hint;
        hint.ActivateHint({100, 100}, QStringLiteral("均线与统计-MA\nMA(X,N)"));
        QApplication::exec();
    }
}

}  // namespace

int main(int argc, char* argv[]) {
    QApplication application(argc, argv);
    controls::ApplyTheme(application);
    const QTemporaryDir folder;
    CopyFolder(QStringLiteral(DEPLOY_FOLDER), folder.path());
    platform::SetAppFolder(folder.path());
    foundation::LoadKconstTexts();
    dialogs::TWindowDialogs dialogs;
    foundation::SetDialogs(&dialogs);
    datacenter::TMarketData data;

    const QStringList arguments = application.arguments();
    const qsizetype shot = arguments.indexOf(QStringLiteral("--shot"));
    if (shot > 0)
        QTimer::singleShot(700, &application, [file = arguments.value(shot + 1)] {
            QWidget* window = QApplication::activeModalWidget();
            if (!window) window = QApplication::topLevelWidgets().value(0);
            window->grab().save(file);
            std::exit(0);
        });
    Show(arguments.value(1), data.Services());
    foundation::SetDialogs(nullptr);
    return 0;
}
