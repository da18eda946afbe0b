export type SqlValue = string | number | null;
export type SqlRow = Record<string, SqlValue>;
export interface SqlStatement {
  sql: string;
  values?: readonly SqlValue[];
}

export interface Database {
  /** Runs one statement with "?" marks; result rows come as records by column name. */
  run<Row = SqlRow>(sql: string, values?: readonly SqlValue[]): Promise<Row[]>;
  /** Runs all statements or none of them, in one transaction. */
  all(statements: readonly SqlStatement[]): Promise<void>;
}

/** Opens the named database, or makes it. */
export type OpenDatabase = (name: string) => Promise<Database>;
