#pragma once

#include "datacenter/MarketData.h"
#include "foundation/TextTables.h"
#include "foundation/ZBManager.h"
#include "platform/Paths.h"
#include "support/ModalWindow.h"
#include "support/NotingDialogs.h"

#include <gtest/gtest.h>

#include <QPushButton>
#include <QTemporaryDir>

namespace editors {

/// A program folder with the delivered texts and functions, and a small catalogue of indicators, in which
/// "均线" was made by the user.
class TCatalogueTest : public testing::Test {
protected:
    TCatalogueTest() {
        platform::SetAppFolder(folder_.path());
        for (const char* name : {"User/Kconst.xml", "User/parsefunc.xml", "System/parfunc.dat"}) {
            const QString file = QString::fromLatin1(name);
            platform::WriteFileSafely(folder_.filePath(file),
                                      platform::ReadWholeFile(QStringLiteral(DEPLOY_FOLDER) + file));
        }
        foundation::LoadKconstTexts();
        platform::WriteFileSafely(
            folder_.filePath(QStringLiteral("User/own.xml")),
            QStringLiteral(
                "<?xml version='1.0' encoding='UTF-8'?><Root><g Name='趋势'>"
                "<e Name='均线' Key='JX'><Code>// mine\nM1:ma(close,N),colorFF0000;\nM2:ma(close,20);"
                "</Code><Param name='N' val='5' max='90' min='2' alias='周期'/></e>"
                "<e Name='MACD'><Code>a:c;</Code><property issystem='True'/></e></g></Root>")
                .toUtf8());
        Catalogue.Load();
        Services = &market_.emplace().Services();
    }
    ~TCatalogueTest() override {
        market_.reset();
        platform::SetAppFolder({});
    }

    QDomElement Entry() const { return Catalogue.FindByName(QStringLiteral("均线")); }

    static void Click(QWidget& window, const char* caption) {
        for (QPushButton* button : window.findChildren<QPushButton*>())
            if (button->isVisible() && button->text() == foundation::K(caption)) return button->click();
        FAIL() << "no button " << caption;
    }

    foundation::TZBManager Catalogue{QStringLiteral("own.xml")};
    datacenter::TMarketServices* Services;
    TNotingDialogs Dialogs;

private:
    QTemporaryDir folder_;
    std::optional<datacenter::TMarketData> market_;
};

}  // namespace editors
