#include "editors/TradeModels.h"

#include <QCoreApplication>
#include <QRegularExpression>
#include <QTimer>

#include <algorithm>

#include "formula/FormulaSlips.h"
#include "formula/Translator.h"
#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"
#include "script/Script.h"

namespace editors {

namespace {

constexpr int MaxAmount = 0xFFFF;
const QString LineEnd = QStringLiteral("\n\r");  // behind each condition in the file

bool IsConditionName(const QString& name) {
    static const QRegularExpression form(QStringLiteral("^res\\d+$"),
                                         QRegularExpression::CaseInsensitiveOption);
    return form.match(name).hasMatch();
}

bool IsChoice(const QString& digit) {
    return digit == u'0' || digit == u'1';
}

QString Path() {
    return platform::GetUserFolder() + QStringLiteral("TrList.xml");
}

/// The end of the code, without the comments and blanks behind it.
qsizetype EndOfCode(QString text) {
    formula::BlankComments(text);
    qsizetype end = text.size();
    while (end > 0 && text[end - 1] <= u' ')
        --end;
    return end;
}

/// Whether a comment isn't closed, so that it would include the next condition.
bool HasOpenComment(const QString& text) {
    QString probe = text + QStringLiteral("\n;");
    formula::BlankComments(probe);
    return !probe.endsWith(u';');
}

/// The statements with a ";" at the end, which separates them from the next one.
QString Ended(const QString& statements) {
    const qsizetype end = EndOfCode(statements);
    return end == 0 || statements[end - 1] == u';' ? statements : QString(statements).insert(end, u';');
}

/// Splits a stored formula into the indicator's part and the conditions.
void SetFormula(TTradeModel& model, const QString& formula) {
    static const QRegularExpression label(QStringLiteral("(?:^|(?<=[;\\r\\n]))\\s*res\\d+\\s*:(?!=)"),
                                          QRegularExpression::CaseInsensitiveOption);
    QRegularExpressionMatch match = label.match(formula);
    model.ReferenceFormula = match.hasMatch() ? formula.first(match.capturedStart()) : formula;
    while (match.hasMatch()) {
        const qsizetype begin = match.capturedEnd();
        static const QRegularExpression lineEnd(QStringLiteral("[\\r\\n]"));
        const qsizetype end = formula.indexOf(lineEnd, begin);
        model.Conditions += formula.sliced(begin, (end < 0 ? formula.size() : end) - begin).trimmed();
        match = label.match(formula, end < 0 ? formula.size() : end);
    }
}

TTradeModel ReadModel(const QDomElement& item) {
    TTradeModel model;
    const auto text = [&item](const char16_t* name) { return item.attribute(QString::fromUtf16(name)); };
    model.IsEnabled = text(u"ste") == QStringLiteral("-1") || platform::XmlBool(item, QStringLiteral("ste"));
    model.Contract = datacenter::ParseCodeKey(text(u"quote"));
    model.Name = text(u"model");
    model.Reference = text(u"ref");
    model.BS = text(u"BS").left(1);
    model.KP = text(u"KP").left(1);
    model.HD = text(u"HD").left(1);
    model.Amount = platform::XmlInt(item, QStringLiteral("Amount"));
    model.StopPrice = text(u"stopPrice").toDouble();
    SetFormula(model, item.firstChildElement(QStringLiteral("code")).text());
    static const QRegularExpression lineEnds(QStringLiteral("[\\r\\n]+"));
    model.Params = item.firstChildElement(QStringLiteral("param")).text().split(lineEnds, Qt::SkipEmptyParts);
    return model;
}

QDomElement WriteModel(QDomDocument& document, const TTradeModel& model) {
    QDomElement item = document.createElement(QStringLiteral("Item"));
    const auto set = [&item](const char16_t* name, const QString& text) {
        item.setAttribute(QString::fromUtf16(name), text);
    };
    set(u"ste", model.IsEnabled ? QStringLiteral("-1") : QStringLiteral("0"));
    set(u"quote", datacenter::MakeCodeKey(model.Contract));
    set(u"model", model.Name);
    set(u"ref", model.Reference);
    set(u"BS", model.BS);
    set(u"KP", model.KP);
    set(u"HD", model.HD);
    set(u"stopPrice", QString::number(model.StopPrice, 'g', 15));
    set(u"Amount", QString::number(model.Amount));
    const auto add = [&](const char16_t* name, const QString& text) {
        QDomElement child = document.createElement(QString::fromUtf16(name));
        child.appendChild(document.createTextNode(text));
        item.appendChild(child);
    };
    add(u"code", model.GetFormula());
    add(u"param", model.Params.join(u'\n'));
    return item;
}

bool Compile(formula::TParseScript& script, const TTradeModel& model) {
    const QString text = model.GetFormula();
    script.ResetIfChanged(text);
    return script.Compile(text, model.Params);
}

}  // namespace

QString TTradeModel::GetFormula() const {
    QString formula = ReferenceFormula;
    // The conditions begin on a new line, as the indicator may end with a comment.
    const QString indicator = formula.trimmed();
    if (!indicator.isEmpty()) formula = Ended(indicator) + QStringLiteral("\n");
    for (qsizetype line = 0; line < Conditions.size(); ++line) {
        const QString condition = Conditions[line].trimmed();
        if (EndOfCode(condition) > 0)
            formula += QStringLiteral("res%1:").arg(line) + Ended(condition) + LineEnd;
    }
    return formula;
}

QString TTradeModel::GetMissingInput() const {
    if (Contract.IsEmpty()) return QStringLiteral("请选择合约");
    if (!IsChoice(BS) || !IsChoice(KP) || !IsChoice(HD)) return QStringLiteral("请选择买卖、开平和方式");
    if (Amount < 1 || Amount > MaxAmount) return QStringLiteral("手数必须是 1 到 65535 的整数");
    if (Conditions.join(QString()).trimmed().isEmpty()) return QStringLiteral("请编辑条件公式");
    return {};
}

std::optional<TModelError> CheckFormula(const TTradeModel& model) {
    for (int i = 0; i < model.Conditions.size(); ++i) {
        const QString& condition = model.Conditions[i];
        if (HasOpenComment(condition)) return TModelError{QStringLiteral("这一行的注释没有结束"), i + 1};
        if (!condition.trimmed().isEmpty() && EndOfCode(condition) == 0)
            return TModelError{QStringLiteral("这一行只有注释，请把注释写在条件后面"), i + 1};
    }
    formula::TParseScript script;
    if (Compile(script, model)) {
        for (int i = 0; i < model.Conditions.size(); ++i)
            if (const auto slip = formula::FindSlip(model.Conditions[i], {}))
                return TModelError{slip->Message, i + 1, slip->Position.section(u':', 1, 1).toInt()};
        return std::nullopt;
    }
    TModelError error{script.GetErrorText()};
    // Converts the position in the whole formula to the position in its condition.
    const int line = script.GetErrorPos().section(u':', 0, 0).toInt();
    const int column = script.GetErrorPos().section(u':', 1, 1).toInt();
    const QString formula = model.GetFormula();
    for (int i = 0; i < model.Conditions.size(); ++i) {
        const QString label = QStringLiteral("res%1:").arg(i);
        const qsizetype place = formula.indexOf(label);
        if (place < 0) continue;
        const auto [ownLine, ownColumn] = script::LineAndColumn(formula, place);
        if (ownLine == line) return TModelError{error.Text, i + 1, std::max(column - int(label.size()), 1)};
    }
    return error;
}

QStringList ExtractOutputNames(const QString& formula) {
    static const QRegularExpression comments(QStringLiteral("//[^\\r\\n]*")), blanks(QStringLiteral("\\s+")),
        drawings(QStringLiteral("draw(kline|line|icon)\\("));
    QStringList names;
    const QString text = formula.toLower().remove(comments).remove(blanks);
    for (const QString& statement : text.split(u';'))
        if (const qsizetype end = statement.indexOf(u':'); end > 0 && !statement.contains(drawings))
            names += statement.first(end);
    return names;
}

TTradeModels::TTradeModels() {
    const platform::TXmlLoadResult file = platform::LoadXmlFile(Path());
    if (file.State == platform::EXmlLoad::Damaged) foundation::KeepDamagedFile(Path(), file.Error);
    for (QDomElement element = file.Document.documentElement().firstChildElement(); !element.isNull();
         element = element.nextSiblingElement()) {
        TItem& item = Add(ReadModel(element));
        if (item.Model.GetMissingInput().isEmpty()) continue;
        item.Model.IsEnabled = false;
        item.Original = element;
    }
}

TTradeModels::TItem* TTradeModels::Find(int pid) const {
    const auto found = std::ranges::find(items_, pid, [](const auto& item) { return item->Pid; });
    return found == items_.end() ? nullptr : found->get();
}

TTradeModels::TItem& TTradeModels::Add(TTradeModel model) {
    int pid = int(items_.size()) + 1;
    while (Find(pid))
        ++pid;
    items_.push_back(std::make_unique<TItem>());
    items_.back()->Pid = pid;
    items_.back()->Model = std::move(model);
    return *items_.back();
}

void TTradeModels::Replace(TItem& item, TTradeModel model) {
    item.Model = std::move(model);
    item.Original = {};
    item.Script.reset();
    item.IsStopTold = false;
}

void TTradeModels::Remove(int pid) {
    std::erase_if(items_, [pid](const auto& item) { return item->Pid == pid; });
}

bool TTradeModels::Save(QString* error) const {
    QDomDocument document = platform::LoadXmlFile(Path()).Document;
    QDomElement root = document.documentElement();
    if (root.isNull()) {
        document = QDomDocument();
        document.appendChild(document.createProcessingInstruction(
            QStringLiteral("xml"), QStringLiteral("version=\"1.0\" encoding=\"UTF-8\"")));
        root = document.createElement(QStringLiteral("Root"));
        document.appendChild(root);
    }
    while (!root.firstChild().isNull())
        root.removeChild(root.firstChild());
    for (const auto& item : items_)
        root.appendChild(item->Original.isNull() ? WriteModel(document, item->Model)
                                                 : document.importNode(item->Original, true));
    return platform::SaveXmlFile(Path(), document, error);
}

bool TTradeModels::IsStopped(TItem& item, double price) {
    const TTradeModel& model = item.Model;
    const bool isStopped =
        model.StopPrice != 0 && (model.BS == u'1' ? price >= model.StopPrice : price <= model.StopPrice);
    // The user is told once until the price is back, and only after the running calculation.
    if (isStopped && !item.IsStopTold)
        QTimer::singleShot(0, qApp, [text = model.Name + QStringLiteral("止损")] {
            foundation::GetDialogs().Tell(text, foundation::EMessageKind::Urgent);
        });
    item.IsStopTold = isStopped;
    return isStopped;
}

bool TTradeModels::HoldsNow(TItem& item, const std::vector<TModelInput>& inputs) {
    if (!item.Script) {
        item.Script = std::make_unique<formula::TParseScript>();
        Compile(*item.Script, item.Model);
    }
    for (const TModelInput& input : inputs)
        item.Script->SetInputArray(input.first, input.second);
    if (!item.Script->Execute()) return false;
    int conditions = 0;
    for (int i = 0; i < item.Script->GetOutputCount(); ++i) {
        const formula::IOutputLine& line = *item.Script->GetOutputLine(i);
        if (!IsConditionName(line.GetDisplayName())) continue;
        ++conditions;
        if (line.GetValueAt(line.GetCount() - 1) != 1) return false;
    }
    return conditions > 0;
}

void TTradeModels::EvaluateModels(const datacenter::TQuoteCode& contract,
                                  const std::vector<TModelInput>& inputs) {
    const auto close = std::ranges::find(inputs, QStringLiteral("close"), &TModelInput::first);
    if (!FormulaModelSwitch || close == inputs.end() || close->second.IsEmpty()) return;
    const double price = close->second[close->second.Size() - 1];
    std::vector<TTradeModel> fired;
    for (const auto& item : items_) {
        if (!item->Model.IsEnabled || item->Model.Contract != contract || IsStopped(*item, price)) continue;
        if (!HoldsNow(*item, inputs)) continue;
        item->Model.IsEnabled = false;
        fired.push_back(item->Model);
    }
    if (fired.empty()) return;
    // Saved as switched off before the order is sent, so that the model can't fire again after a crash.
    QString error;
    if (!Save(&error)) return foundation::ReportUnsaved(error);
    if (OnFired) OnFired();
    for (const TTradeModel& model : fired)
        if (ModelOrderRoutine) ModelOrderRoutine(model, price);
}

namespace {

std::unique_ptr<TTradeModels>& ProgramsModels() {
    static std::unique_ptr<TTradeModels> models;
    return models;
}

}  // namespace

TTradeModels* FindTradeModels() {
    return ProgramsModels().get();
}

TTradeModels& TradeModels() {
    if (!ProgramsModels()) ProgramsModels() = std::make_unique<TTradeModels>();
    return *ProgramsModels();
}

}  // namespace editors
