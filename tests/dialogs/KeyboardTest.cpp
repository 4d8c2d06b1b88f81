#include "dialogs/Keyboard.h"

#include <gtest/gtest.h>

#include <QTest>
#include <QTimer>

#include "dialogs/FormVSkin.h"
#include "dialogs/Note.h"

using namespace dialogs;

/// When a window closes, the next one gets the focus at once, so that no key is lost or goes to the wrong
/// window.
TEST(Keyboard, GoesFromAClosingWindowToTheNextOne) {
    TFormVSkin main, order(&main), beside(&main), third(&main), options(&main);
    for (QWidget* form : {&order, &beside, &third})
        KeepFreeOfNotes(*form);
    const auto use = [](QWidget& window) {
        BringToFront(window);
        ASSERT_TRUE(QTest::qWaitFor([&window] { return window.isActiveWindow(); }));
    };
    for (QWidget* window : {&main, &order, &beside, &options})
        use(*window);
    const auto ask = [&use](QWidget& asker) {
        TFormVSkin question(&asker);
        QTimer::singleShot(0, &question, [&] {
            use(question);
            question.reject();
        });
        question.exec();
    };
    const struct {
        std::function<void()> Close;
        QWidget& Next;
    } cases[] = {
        {[&] { options.close(); }, main},
        {[&] { use(order), ask(order); }, order},
        {[&] { ask(order), order.close(); }, beside},  // `order` has the focus, but hasn't been told yet
        {[&] { use(order), use(beside), use(main), use(third), third.close(); },
         beside},  // the click on the main window doesn't count as a use
        {[&] { use(third), use(main), QTest::keyClick(&main, Qt::Key_6), use(third), third.close(); }, main},
        {[&] { use(order), use(beside), beside.close(); }, order},
        {[&] { order.close(); }, main},
    };
    for (const auto& one : cases) {
        one.Close();
        QCoreApplication::processEvents();
        EXPECT_TRUE(one.Next.isActiveWindow()) << &one - cases;
    }
}
