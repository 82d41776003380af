#pragma once

/// What the stores and the database driver return. Callers compare with DB_OK; the numbers stand in logs.
enum DB_RESULT_E {
    DB_OK = 0,
    DB_CHECK_FAILED = 1,
    DB_NO_ROW = 8,
    DB_NO_DATABASE = 1000,
    DB_SQL_FAILED = 1001, ///< an SQL text, a query or a commit has failed
    DB_NO_TRANSACTION = 1002,
    DB_DAMAGED = 1003,
    DB_STATEMENT_FAILED = 1004,
    DB_DEVICE_EXISTS = 2031,
    DB_PROJECT_NAME_EXISTS = 2032,
};
