#pragma once

#include <QObject>
#include <QTimer>

#include <bitset>

#include "datacenter/DataCenter.h"
#include "datacenter/SessionAxis.h"
#include "spreads/SpreadFile.h"
#include "spreads/SpreadFormula.h"
#include "spreads/SpreadHistory.h"

namespace spreads {

/// Manages the user's spreads: registers a code of market 88 for each, and computes its quote by formulas
/// from the quotes of its members. There is one object, to which `TCodeHandler::TLDataIntf` points.
///
/// If a member's quote changes, the formulas that use it are evaluated. All formulas are evaluated every 10
/// seconds, and when many quotes have changed at once. No server has the history of spreads, so it is
/// recorded here while the program runs.
class TQYManager : public QObject, public datacenter::ITLDataInterface {
    Q_OBJECT
public:
    /// Reads the file and registers the codes. `listeners` are told of the changes found every 10 seconds.
    TQYManager(datacenter::TMarketServices& services, datacenter::IMarketDataListener& listeners);
    ~TQYManager() override;

    /// Returns nullptr before the login.
    static TQYManager* Find(const datacenter::TCodeHandler& codes) {
        return dynamic_cast<TQYManager*>(codes.TLDataIntf);
    }

    /// Reads the file again and updates the codes and pages.
    void LoadInstruments();
    /// Why the file can't be used, as a sentence for the user; otherwise empty.
    const QString& GetDamage() const { return damage_; }
    /// The code of a spread by its name; empty if the spread can't be used.
    datacenter::TQuoteCode GetInstrumentCode(const QString& name) const;

    void RefreshQuotes(const datacenter::TQuoteCode& spread) override;
    void ComputeAll() override;
    bool HasPrice(const datacenter::TQuoteCode& spread, int field) override;
    std::optional<int> GetDecimals(const datacenter::TQuoteCode& spread) override;
    std::vector<datacenter::TQuoteCode> GetMembers(const datacenter::TQuoteCode& spread) override;
    std::vector<datacenter::TQuoteCode> GetSpreadCodes(const datacenter::TQuoteCode& member) override;
    std::vector<datacenter::TDailyHQ> DeriveChanges(const datacenter::TQuoteCode& spread,
                                                    const datacenter::TDailyHQ& change) override;
    datacenter::TQuoteCode GetMainCode(const datacenter::TQuoteCode& spread) override;
    datacenter::THisData GetHisData(const datacenter::TDataID& id, const datacenter::THisRequest& request,
                                    qint32 start) const override;
    void RegisterCodes() override;

private:
    struct TFormula {
        int Field;
        std::unique_ptr<TSpreadFormula> Expression;
    };
    struct TInstrument {
        TTLItem Item;
        datacenter::TQuoteCode Code;
        std::vector<datacenter::TSessionAxis> Sessions;  // one for each member
        std::vector<TFormula> Formulas;
        std::bitset<64> Priced;  // fields that have a price
        std::unique_ptr<TSpreadHistory> History;
    };
    using TChanges = std::vector<datacenter::TDailyHQ>;

    void ReadFile();
    void KeepHistory(std::vector<TInstrument>& before);
    const TInstrument* FindInstrument(const datacenter::TQuoteCode& spread) const;
    TInstrument* FindInstrument(const datacenter::TQuoteCode& spread) {
        return const_cast<TInstrument*>(std::as_const(*this).FindInstrument(spread));
    }
    /// Returns nullptr if the codes aren't registered.
    datacenter::TQuoteRecord* FindRecord(const TInstrument& instrument);
    TChanges ComputeInstrument(TInstrument& instrument);
    bool Evaluate(TInstrument& instrument, const TFormula& formula, datacenter::TQuoteRecord& record);
    std::optional<double> GetVariable(const TInstrument& instrument,
                                      const TSpreadFormula::TVariable& variable) const;
    /// Times of the oldest and the newest quote of the members, on the clock of the main contract's market;
    /// zeros if there is no quote.
    struct TQuoteTimes {
        foundation::TSec1900 Oldest = 0, Newest = 0;
    };
    TQuoteTimes GetTimes(const TInstrument& instrument) const;
    bool AreTogether(const TInstrument& instrument, const TQuoteTimes& times) const;
    bool AreOfOneDay(const TInstrument& instrument, const TQuoteTimes& times) const;
    bool AreAllBack(const TInstrument& instrument, const TQuoteTimes& times) const;
    /// How many members are in a trading session at that time, and how many have sessions at all.
    struct TOpenMembers {
        size_t Open = 0, All = 0;
    };
    TOpenMembers CountOpen(const TInstrument& instrument, foundation::TSec1900 pcTime) const;
    bool IsTraded(const TInstrument& instrument, const datacenter::TDailyHQ& change) const;
    void Collect(TInstrument& instrument, const datacenter::TQuoteRecord& record);
    void TellChanges();

    datacenter::TMarketServices& services_;
    datacenter::IMarketDataListener& listeners_;
    QString damage_;
    std::vector<TInstrument> instruments_;
    QHash<datacenter::TQuoteCode, size_t> byCode_;
    QHash<datacenter::TQuoteCode, std::vector<datacenter::TQuoteCode>> byMember_;
    bool isComputed_ = false;
    QTimer timer_;
};

}  // namespace spreads
