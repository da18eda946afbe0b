import type { Database, SqlRow, SqlStatement, SqlValue } from '../../phone/database.ts';
import { perPhone } from '../../phone/phone.ts';
import { openAndMigrate } from './schema.ts';

const connection = perPhone((): { opening: Promise<Database> | null } => ({ opening: null }));

/** The app's only database. If opening it fails, the next call tries again. */
export function getDb(): Promise<Database> {
  const own = connection();
  if (own.opening) return own.opening;
  const opening = openAndMigrate();
  own.opening = opening;
  opening.catch(() => {
    own.opening = null;
  });
  return opening;
}

export async function run<Row = SqlRow>(sql: string, values: readonly SqlValue[] = []): Promise<Row[]> {
  return (await getDb()).run<Row>(sql, values);
}

/** Runs all statements or none of them. */
export async function runTogether(statements: readonly SqlStatement[]): Promise<void> {
  await (await getDb()).all(statements);
}
