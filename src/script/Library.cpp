#include "script/Library.h"

#include "script/Parser.h"

#include <algorithm>
#include <stdexcept>

namespace script {

TRecordType::TRecordType(QString name, std::vector<TField> fields)
    : name_(std::move(name)), fields_(std::move(fields)) {}

int TRecordType::FindField(QStringView name) const {
    const auto found = std::ranges::find_if(
        fields_, [name](const TField& field) { return name.compare(field.Name, Qt::CaseInsensitive) == 0; });
    return found == fields_.end() ? -1 : int(found - fields_.begin());
}

size_t TSignature::RequiredCount() const {
    const auto first =
        std::ranges::find_if(Parameters, [](const TParameter& p) { return p.Default.has_value(); });
    return size_t(first - Parameters.begin());
}

TLibrary::TLibrary(std::shared_ptr<const TLibrary> parent) : parent_(std::move(parent)) {}

bool TLibrary::Add(const QString& name, TItem item) {
    if (Find(name)) return false;
    entries_.push_back(std::make_unique<const TEntry>(TEntry{name, std::move(item)}));
    byName_.insert(name.toLower(), entries_.back().get());
    return true;
}

bool TLibrary::AddConstant(const QString& name, const TType& type, const TValue& value) {
    return Add(name, TConstant{type, value});
}

bool TLibrary::AddVariable(const QString& name, const TType& type) {
    return Add(name, TVariable{type});
}

bool TLibrary::AddRecordType(TRecordType type) {
    const QString name = type.Name();
    return Add(name, std::move(type));
}

bool TLibrary::AddFunction(const QString& declaration, THostFunction call) {
    // The parser looks up record types in this library. The pointer doesn't own it.
    const std::shared_ptr<const TLibrary> self(std::shared_ptr<void>(), this);
    try {
        TSignature signature = TParser(declaration, self, EDialect::Trading).ParseSignature();
        const QString name = signature.Name;
        return Add(name, TFunction{std::move(signature), std::move(call)});
    } catch (const TCompileStop& error) {
        throw std::invalid_argument((declaration + QStringLiteral(": ") + error.Message).toStdString());
    }
}

const TLibrary::TEntry* TLibrary::Find(QStringView name) const {
    const QString key = name.toString().toLower();
    for (const TLibrary* library = this; library; library = library->parent_.get())
        if (const TEntry* entry = library->byName_.value(key)) return entry;
    return nullptr;
}

const TRecordType* TLibrary::FindRecordType(QStringView name) const {
    const TEntry* entry = Find(name);
    return entry ? std::get_if<TRecordType>(&entry->Item) : nullptr;
}

}  // namespace script
