import { reasonOf } from '../../log';
import { attempt } from '../../values/attempt';
import { isObject } from '../../values/json';
import type { Issue } from './issue';
import type { SongPackage } from './manifest';
import { explicitRules } from './validation/explicit-rules';
import { SCHEMA, type SchemaNode, validateSchema } from './validation/schema-check';

/** The format versions this build reads. */
const SCHEMA_VERSIONS: readonly number[] = [1];

/** What reading a manifest comes to: a package, perhaps with warnings, or every reason why there is none. */
export type PackageReading =
  | { ok: true; pkg: SongPackage; errors: readonly []; warnings: readonly Issue[] }
  | { ok: false; errors: readonly Issue[]; warnings: readonly Issue[] };

/** Reads a manifest from its text, or from the value a caller parsed already, which it hands on unchanged. */
export function parse(json: unknown, options?: { schema?: SchemaNode }): PackageReading {
  if (typeof json !== 'string') return validate(json, options);
  let doc: unknown;
  try {
    doc = JSON.parse(json);
  } catch (failure) {
    return refusal('', `not JSON: ${reasonOf(failure)}`);
  }
  return validate(doc, options);
}

/** Checks a parsed manifest: its version first, then its shape, and only a sound shape against the explicit rules. */
export function validate(doc: unknown, { schema = SCHEMA }: { schema?: SchemaNode } = {}): PackageReading {
  if (!isObject(doc)) return refusal('', 'a song package is a JSON object');
  const { schemaVersion } = doc;
  if (schemaVersion === undefined) return refusal('schemaVersion', 'required');
  if (!SCHEMA_VERSIONS.some((version) => version === schemaVersion)) {
    // Writing a value that is nested too deeply fails.
    const stated = attempt(() => JSON.stringify(schemaVersion), 'that is no version');
    return refusal('schemaVersion', `unknown schemaVersion ${stated} (this build reads ${SCHEMA_VERSIONS.join(', ')})`);
  }

  const violations = validateSchema(doc, schema);
  if (violations.length > 0) return { ok: false, errors: violations, warnings: [] };
  // The schema has read every field that the type states.
  const pkg = doc as unknown as SongPackage;
  const { errors, warnings } = explicitRules(pkg);
  return errors.length > 0 ? { ok: false, errors, warnings } : { ok: true, pkg, errors: [], warnings };
}

/** A refusal as one line of the field log, with its first issues spelled out. */
export function describeRefusal(id: string, { errors }: { errors: readonly Issue[] }, limit?: number): string {
  const shown = errors.slice(0, limit || 5);
  const issues = shown.map(({ field, message }) => `${field || '<root>'}: ${message}`).join('; ');
  const more = errors.length > shown.length ? ` (+${errors.length - shown.length} more)` : '';
  return `song-package refused id=${id} errors=${errors.length} — ${issues}${more}`.replace(/\s+/g, ' ');
}

function refusal(field: string, message: string): PackageReading {
  return { ok: false, errors: [{ field, message }], warnings: [] };
}
