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
    int Currency = 0;  // place in the currency list
    int Weight = 0;    // place in Weights
    std::vector<TWeightUnit> Weights;
};

/// Currency and weight units of codes, and the conversion between them (CodePriceExt.XML). Files are only
/// read, except that a built-in one takes the place of a missing or outdated file.
class TPriceUnitDB {
public:
    /// Switches of the grid menu, stored with each price group.
    bool Enabled = true;
    bool UseFixedRates = false;

    /// A missing or outdated file is replaced by the built-in one. False with a sentence for the user when
    /// the file is no price-unit file, which leaves the database empty, or can't be written.
    bool Load(const QString& file, const TDataFacade& data, QString* error = nullptr);
    static QByteArray DefaultFile();

    /// After the code tables were loaded again.
    void RefreshRateCodes(const TDataFacade& data);

    const std::vector<TCurrency>& GetCurrencies() const { return currencies_; }
    /// nullptr for a code without units.
    const TPriceCodeUnit* FindPriceCodeUnit(const TPriceCode& code, const TDataFacade& data) const;

    /// Places of units that notes name by id, in older files by place; the code's own unit for any other
    /// number.
    int CurrencyIndex(int unit, const TPriceCodeUnit& codeUnit) const;
    static int WeightIndex(int unit, const TPriceCodeUnit& codeUnit);

    /// Live rate of a currency, else the default one.
    double GetCurrencyRate(int index, const TDataFacade& data) const;

    /// The value in other units; std::nullopt when nothing is to be converted.
    std::optional<double> Convert(double value, EConvertKind kind, const TPriceCodeUnit& codeUnit,
                                  int currency, int weight, const TDataFacade& data) const;

private:
    bool Read(const QByteArray& bytes, QString* error);

    QString version_;
    std::vector<TCurrency> currencies_;
    std::vector<TPriceCodeUnit> codeUnits_;
};

}  // namespace quotetable
