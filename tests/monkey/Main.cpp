// monkey PROGRAM SEED SECONDS [FOLDER]
//
// Runs quillon or tillbrook with random input. Without a folder of its own, it uses a temporary one.
#include <execinfo.h>
#include <sys/wait.h>

#include <csignal>

#include "dialogs/Application.h"
#include "dialogs/ReadingTime.h"
#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "Servers.h"
#include "shell/LoginForm.h"
#include "tradeprog/windows/LogonForm.h"
#include "tradewin/ClientLogin.h"

// The programs; see CMakeLists.txt.
int quillon(int count, char** arguments);
int tillbrook(int count, char** arguments);

// Only exists in a build with the sanitizers.
extern "C" void __sanitizer_set_death_callback(void (*callback)()) __attribute__((weak));
/// Turns off the search for leaks, as Qt has a few.
extern "C" const char* __asan_default_options() {
    return "detect_leaks=0";
}

namespace {

/// The program's own messages and questions, but no file dialogs, and no other programs for documents.
class TSafeDialogs : public foundation::IDialogs {
public:
    explicit TSafeDialogs(TMonkey& monkey) : monkey_(monkey) { foundation::SetDialogs(this); }

private:
    void ShowMessage(const QString& text, const QString& title) override { shown_.ShowMessage(text, title); }
    void Tell(const QString& text, foundation::EMessageKind kind) override { shown_.Tell(text, kind); }
    bool AskYesNo(const QString& text, const QString& title, const QString& yes, const QString& no) override {
        return !Stays(text) && shown_.AskYesNo(text, title, yes, no);
    }
    bool AskBeforeDestroying(const QString& text) override {
        return !Stays(text) && shown_.AskBeforeDestroying(text);
    }
    QString AskOpenFile(const QString&, const QString&, const QString& filter) override {
        return File(filter);
    }
    QString AskSaveFile(const QString&, const QString&, const QString& filter) override {
        return File(filter);
    }
    bool OpenDocument(const QString&) override { return monkey_.Random(2) == 0; }

    /// Mostly answers no when asked whether to end the program, and always when it would start another
    /// process.
    bool Stays(const QString& text) {
        return text.contains(QStringLiteral("重新启动")) ||
               (text.contains(QStringLiteral("退出")) && monkey_.Random(20) > 0);
    }
    QString File(const QString& filter) {
        static const QRegularExpression ending(QStringLiteral("\\*(\\.\\w+)"));
        const QString names[]{QString(), QStringLiteral("a"), QStringLiteral("b"),
                              QStringLiteral("missing/c")};
        const QString& name = monkey_.OneOf(names);
        return name.isEmpty() ? name : platform::GetAppFolder() + name + ending.match(filter).captured(1);
    }

    TMonkey& monkey_;
    foundation::IDialogs& shown_ = foundation::GetDialogs();
};

/// One run of the program in this process, from its start to its end.
class TSession {
public:
    TSession(unsigned seed, const QDeadlineTimer& end)
        : monkey_(seed, platform::GetAppFolder() + QStringLiteral("reached.txt")), end_(end) {
        session_ = this;
        // The servers need the application object, and the program needs the servers' settings.
        qAddPreRoutine([] {
            session_->servers_ = std::make_unique<TServers>(platform::GetAppFolder());
            session_->GoOn(0);
        });
        qAddPostRoutine([] { session_->servers_.reset(); });
    }

private:
    void GoOn(int pause) {
        QTimer::singleShot(pause, qApp, [this] { Act(); });
    }
    void Act() {
        constexpr int HangTime = 30;     // seconds
        constexpr int LongPause = 1000;  // milliseconds
        alarm(HangTime);
        if (!dialogs_) dialogs_.emplace(monkey_);
        if (static_cast<dialogs::TApplication*>(qApp)->Errors.HappenedOnce()) {
            const QString log =
                platform::FromGbk(platform::ReadWholeFile(platform::AppPath(QStringLiteral("log.txt"))));
            std::printf("UNCAUGHT EXCEPTION\n%s\n", qUtf8Printable(log.right(300)));
            std::abort();
        }
        if (end_.hasExpired()) return void(std::raise(SIGTERM));
        // First, as the action may open a modal window, which the next ones have to use.
        GoOn(monkey_.Random(40) > 0 ? 1 : monkey_.Random(400));
        if (minute_.hasExpired()) ShowMemory();
        // With the sanitizers, the program may still be busy with earlier quotes.
        const bool isLate = next_.hasExpired();
        next_.setRemainingTime(LongPause);
        if (monkey_.Random(25) == 0 && !isLate) return servers_->Change(monkey_);
        if (!FillIn()) monkey_.Act();
    }
    /// Now and then fills in the active window like its user, and presses a button. Random input would hardly
    /// log in or place an order. Returns false if there was nothing to do.
    bool FillIn() {
        QWidget* const window = QApplication::activeWindow();
        const bool isStart =
            qobject_cast<shell::TfrmLogin*>(window) || qobject_cast<tradeprog::TLogonForm*>(window);
        const bool isLogin = isStart || qobject_cast<tradewin::TfrmClientLogin*>(window);
        if (!window || monkey_.Random(100) > (isStart ? 98 : isLogin ? 20 : 3)) return false;
        const QString demo = QStringLiteral("demo"), one = QStringLiteral("1");
        QString code;  // that the user has to copy
        for (const auto* label : window->findChildren<QLabel*>())
            if (label->text().toInt() > 0) code = label->text();
        int count = 0;
        for (auto* field : window->findChildren<QLineEdit*>()) {
            if (isLogin)
                field->setText(++count > 2 ? code : demo);
            else if (field->isVisible() && field->text().toDouble() == 0)
                field->setText(one);
        }
        for (auto* box : window->findChildren<QComboBox*>())
            if (!isLogin && box->isVisible() && box->currentIndex() <= 0)
                box->setCurrentIndex(monkey_.Random(box->count()));
        static const QRegularExpression login(QStringLiteral("^(确 *定|登录)"));
        QList<QAbstractButton*> buttons = window->findChildren<QAbstractButton*>();
        buttons.removeIf([isLogin](QAbstractButton* button) {
            return !button->isVisible() || button->text().isEmpty() ||
                   (isLogin && !button->text().contains(login));
        });
        if (!buttons.isEmpty()) monkey_.OneOf(buttons)->click();
        return !buttons.isEmpty();
    }
    void ShowMemory() {
        minute_.setRemainingTime(60000);
        const QList<QByteArray> pages =
            platform::ReadWholeFile(QStringLiteral("/proc/self/statm")).split(' ');
        std::printf("%lld s left, %lld MB\n", end_.remainingTime() / 1000,
                    pages[1].toLongLong() * getpagesize() >> 20);
        std::fflush(stdout);
    }

    static inline TSession* session_ = nullptr;
    TMonkey monkey_;
    std::unique_ptr<TServers> servers_;
    std::optional<TSafeDialogs> dialogs_;
    const QDeadlineTimer end_;
    QDeadlineTimer minute_;
    QDeadlineTimer next_;  // when the next action is late
};

void Fail(int signal) {
    void* frames[60];
    std::printf(signal == SIGALRM ? "HANGS\n" : "CRASHES\n");
    std::fflush(stdout);
    backtrace_symbols_fd(frames, backtrace(frames, int(std::size(frames))), STDOUT_FILENO);
    TMonkey::PrintLast();
    _exit(1);
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 4) return 2;
    const QTemporaryDir temporary;
    const QString folder = count > 4 ? QString::fromLocal8Bit(arguments[4]) : temporary.path();
    for (const char* place :
         {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR"})
        qputenv(place, folder.toLocal8Bit());
    qputenv("TZ", "CST-8");  // the time zone of the markets
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES", "default.warning=false");  // hides Qt's warnings about the offscreen platform
    if (__sanitizer_set_death_callback) __sanitizer_set_death_callback(&TMonkey::PrintLast);
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGALRM})
        std::signal(signal, &Fail);
    platform::SetAppFolder(folder);
    dialogs::TReadingTime::Usual = 20;
    const QDeadlineTimer end(1000LL * std::atoi(arguments[3]));
    // If the monkey ends the program, it starts again in a new process, with the saved settings.
    for (unsigned seed = unsigned(std::atoi(arguments[2])); !end.hasExpired(); seed += 1000) {
        const pid_t process = fork();
        if (process == 0) {
            auto session = std::make_unique<TSession>(seed, end);
            const int result = (arguments[1] == std::string("quillon") ? quillon : tillbrook)(1, arguments);
            session.reset();
            std::exit(result);
        }
        int status = 0;
        waitpid(process, &status, 0);
        std::printf("%s, seed %u: ended with status %d\n", arguments[1], seed, status);
        std::fflush(stdout);
        if (status != 0 && !(WIFEXITED(status) && WEXITSTATUS(status) == TServers::PortTaken)) return 1;
    }
    return 0;
}
