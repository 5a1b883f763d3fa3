/*
 * Receives diagnostic reports from computers and lets a signed-in one end the request for them. A
 * report is first checked against the device's hourly limit, then split into its two parts; the
 * file goes to the folder as a zip and the metadata to the records, both under one new id.
 */
import { randomUUID } from 'node:crypto';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Accidents } from '../accidents';
import type { Accounts } from '../accounts';
import { done, json, problem } from '../http/answer';
import { readBytes } from '../http/asked';
import { readParts } from '../http/multipart';
import type { Routes } from '../http/routes';
import type { Records } from '../records';

export interface DiagnosticsPorts {
  readonly folder: string;
  readonly records: Records;
  readonly accounts: Accounts;
  readonly accidents: Accidents;
  nowMs(): number;
}

const MOST_BYTES = 256 * 1024 * 1024;
const MOST_AN_HOUR = 5;

/** What a computer tells support of itself, also when nobody is signed in. */
export function diagnosticsRoutes({ folder, records, accounts, accidents, nowMs }: DiagnosticsPorts): Routes {
  // Times of accepted reports by device, held in memory, so a restart of the service forgets them.
  const received = new Map<string, number[]>();

  return {
    async 'POST /v2/me/player/diagnostics'(asked) {
      const device = `${asked.headers['x-device-id']}`;
      // The hour slides with each request: after five reports at 10:00 a sixth is refused at 10:59
      // and taken at 11:00.
      const lately = (received.get(device) ?? []).filter((atMs) => nowMs() - atMs < 3600_000);
      if (lately.length >= MOST_AN_HOUR) {
        return problem(429, 'rate-limited', 'Too many reports', 'Please send the next report in an hour.');
      }
      const body = await readBytes(asked, MOST_BYTES);
      const parts = readParts(body ?? Buffer.alloc(0), asked.headers['content-type'] ?? '');
      const file = parts.get('file');
      const metadata = parts.get('metadata');
      if (!file || !metadata) return problem(422, 'invalid', 'Not a report', 'A report has a file and metadata.');

      const id = `bundle_${randomUUID()}`;
      await mkdir(join(folder, 'diagnostics'), { recursive: true });
      await writeFile(join(folder, 'diagnostics', `${id}.zip`), file);
      await records.write(`diagnostics/${id}`, JSON.parse(metadata.toString('utf8')));
      // Counted only after both writes, so a report that was refused doesn't use up the limit.
      received.set(device, [...lately, nowMs()]);
      return json({ bundle_id: id });
    },

    'DELETE /v2/me/player/diagnostics/request': accounts.signedIn(() => {
      // Lifts the request at whatever address it was arranged; one without `times` would otherwise
      // go on.
      accidents.lift('diagnostics-wanted');
      return done();
    }),
  };
}
