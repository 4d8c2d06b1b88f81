#pragma once

#include <QHash>

#include "quotetable/model/PriceUnits.h"

namespace quotetable {

/// How the price of the instrument that a note refers to is shown.
struct TMemoUnits {
    int Currency = -1;  // -1: the instrument's own
    int Weight = -1;
    bool ShowUnits = false;
    bool ShowName = false;
    bool ShowPercent = false;  // the change in percent

    friend bool operator==(const TMemoUnits&, const TMemoUnits&) = default;
};

/// A note of one code in one note column. A text like "铜 =[1,cu03] 现价" shows that code's price in the
/// place of the reference.
struct TCodeMemo {
    TPriceCode Code;
    TPriceCode LinkedCode;  // named by the text; empty without a reference
    QString Text;
    int ColumnId = NoteColumn;
    TMemoUnits Units;
    quint8 Flag4 = 0;  // kept for older installations
};

/// All notes (商品备注.dat). Notes keep their index while the program runs, so that grids may hold it; notes
/// without text are left out when the file is written.
class TCodeMemoBook {
public:
    /// A damaged file is kept as *.bak and the book is empty.
    void Load(const QString& file, const TDataFacade& data);
    /// Writes only after a change.
    bool Save(const QString& file, QString* error = nullptr);

    const std::vector<TCodeMemo>& GetNotes() const { return notes_; }

    /// -1 when there is none.
    int FindNote(const TPriceCode& code, int column) const;
    QString GetNoteText(const TPriceCode& code, int column) const;
    /// Puts a text and its units into the code's note, a new one where there is none. The text is cut to 255
    /// bytes; the code that it refers to is taken from it. Answers the note's index.
    int StoreNote(const TPriceCode& code, int column, const QString& text, const TMemoUnits& units,
                  const TDataFacade& data);
    void SetUnits(int index, const TMemoUnits& units);

    /// After the code tables were loaded again.
    void RefreshNoteCodes(const TDataFacade& data);

private:
    std::optional<std::vector<TCodeMemo>> Read(const QByteArray& bytes);
    void Add(TCodeMemo note);

    std::vector<TCodeMemo> notes_;
    QHash<std::pair<TPriceCode, int>, int> places_;  // code and column -> index
    bool modified_ = false;
};

/// Stands before and after the converted part of a cell text.
constexpr QChar NoteMarker{1};

/// Text of a note's cell; `marked` sets off the converted part. Empty for index -1.
QString NoteCellText(const TCodeMemoBook& book, int index, const TPriceUnitDB& units, const TDataFacade& data,
                     bool marked);

/// Puts the reference to a code into a note text, in place of the one it holds.
QString InsertCodeReference(const QString& text, const datacenter::TQuoteCode& code);
/// The code that a note text refers to, empty without a reference.
TPriceCode ParseCodeReference(const QString& text, const TDataFacade& data);

}  // namespace quotetable
