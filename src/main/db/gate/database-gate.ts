import { type MigrationInput, migrateLegacy } from '../import/migrate-legacy';
import { type MigrationOutcome, refuse } from '../import/outcome';
import { systemClock } from '../repository-ports';
import { reapLegacyDatabase } from './legacy-reaper';
import { runSchemaSteps } from './run-schema-steps';

/** Decides whether this version may use the profile's database, once a launch and before anything else opens it. */
export function runDatabaseGate(input: MigrationInput): MigrationOutcome {
  const imported = migrateLegacy(input);
  if (!imported.ok) return imported;
  const { targetPath, log } = input;
  const steps = runSchemaSteps({ targetPath, now: systemClock(), log });
  // It wrote nothing, so the next launch simply tries again.
  if (!steps.ok) return refuse(`the ${steps.step} step failed: ${steps.reason}`, 0, { code: steps.code });
  reapLegacyDatabase(input);
  return imported;
}
