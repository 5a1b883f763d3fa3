import { onTestFinished } from 'vitest';
import { createTestDatabase } from './test-database';

export type TestDatabase = ReturnType<typeof createTestDatabase>;

/** A fresh database for the test that runs, closed when it ends. */
export function openTestDatabase(): TestDatabase {
  const database = createTestDatabase();
  onTestFinished(() => void database.close());
  return database;
}
