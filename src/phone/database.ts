export type SqlValue = string | number | null;
export type SqlRow = Record<string, SqlValue>;
export interface SqlStatement {
  sql: string;
  values?: readonly SqlValue[];
}

export interface Database {
  /** Runs one statement with "?" placeholders. Result rows are records by column name. */
  run<Row = SqlRow>(sql: string, values?: readonly SqlValue[]): Promise<Row[]>;
  /** Runs all statements or none of them, in one transaction. */
  all(statements: readonly SqlStatement[]): Promise<void>;
}

/** Opens the database with this name, or creates it. */
export type OpenDatabase = (name: string) => Promise<Database>;
