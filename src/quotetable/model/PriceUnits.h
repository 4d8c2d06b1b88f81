#pragma once

#include <QString>

#include <optional>

#include "quotetable/model/DataFacade.h"
#include "quotetable/model/TitleLayout.h"

namespace quotetable {

struct TCurrency {
    QString Name;
    int Id = 0;
    double DefaultRate = 0;
    TPriceCode RateCode;  // its last price is the live rate; empty: none
};

struct TWeightUnit {
    QString Name;
    int Id = 0;
    double Convert = 0;
};

/// In which units the prices of one sub-market are quoted.
struct TPriceCodeUnit {
    QString SubMarketName;
    int Market = datacenter::NoMarket;
    int SubMarket = -1;
    int Currency = 0;  // index in the currency list
    int Weight = 0;    // index in `Weights`
    std::vector<TWeightUnit> Weights;
};

/// The currencies and weight units of codes (CodePriceExt.XML), and the conversion between them.
class TPriceUnitDB {
public:
    /// Switches of the grid menu, stored with each price group.
    bool Enabled = true;
    bool UseFixedRates = false;

    /// Reads the file. A missing or outdated one is replaced by the built-in one. Returns false with a
    /// message for the user if it isn't a price-unit file; there are no units then.
    bool Load(const QString& file, const TDataFacade& data, QString* error = nullptr);
    static QByteArray DefaultFile();

    /// To be called after the code tables were loaded again.
    void RefreshRateCodes(const TDataFacade& data);

    const std::vector<TCurrency>& GetCurrencies() const { return currencies_; }
    /// nullptr for a code without units.
    const TPriceCodeUnit* FindPriceCodeUnit(const TPriceCode& code, const TDataFacade& data) const;

    /// Index of a note's unit, which the note stores as an id, or as an index in older files. For any other
    /// number, the code's own unit.
    int CurrencyIndex(int unit, const TPriceCodeUnit& codeUnit) const;
    static int WeightIndex(int unit, const TPriceCodeUnit& codeUnit);

    /// The live rate of a currency, or else the default one.
    double GetCurrencyRate(int index, const TDataFacade& data) const;

    /// Converts a value to other units. `std::nullopt` if that isn't necessary or not possible.
    std::optional<double> Convert(double value, EConvertKind kind, const TPriceCodeUnit& codeUnit,
                                  int currency, int weight, const TDataFacade& data) const;

private:
    bool Read(const QByteArray& bytes, QString* error);

    QString version_;
    std::vector<TCurrency> currencies_;
    std::vector<TPriceCodeUnit> codeUnits_;
};

}  // namespace quotetable
