#pragma once

#include "TableType.h"

#include <QList>

#include <functional>
#include <map>
#include <typeindex>

class CVTTableModel;
class QTableView;

/// Builds the model that a page needs from its table type and its rows. The models live in the folders of
/// their pages; each folder registers its own at start-up.
class CTableModelFactory
{
public:
    static CTableModelFactory* getInstance();

    /// Model needs a constructor (QTableView* view, QList<Row>* rows, QObject* parent).
    template <class Model, class Row>
    void registerModel(int tableType)
    {
        m_creators[{tableType, typeid(Row)}] = [](QTableView* view, void* rows) -> CVTTableModel* {
            return new Model(view, static_cast<QList<Row>*>(rows), nullptr);
        };
    }

    /// A new model that the caller owns; null for a type that nobody registered for such rows.
    template <class Row>
    CVTTableModel* createTableModel(int tableType, QTableView* view, QList<Row>* rows) const
    {
        const auto creator = m_creators.find({tableType, typeid(Row)});
        return creator == m_creators.end() ? nullptr : creator->second(view, rows);
    }

private:
    CTableModelFactory() = default;

    using Creator = std::function<CVTTableModel*(QTableView*, void*)>;
    std::map<std::pair<int, std::type_index>, Creator> m_creators;
};
