/*
 * Checks which version is reported: the shell's own when packaged, otherwise the manifest's, with
 * the shell's and one warning where the manifest gives none.
 */
import { expect, it } from 'vitest';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { createAppVersion } from './app-version';

it.each([
  [true, null, '9.9.9', 0, []],
  [false, '{"version":"2.0.0"}', '2.0.0', 1, []],
  [false, '{"version":""}', '9.9.9', 1, ['app.version.package-json-unreadable']],
  [false, '{"version":2}', '9.9.9', 1, ['app.version.package-json-unreadable']],
  [false, '{', '9.9.9', 1, ['app.version.package-json-unreadable']],
  [false, null, '9.9.9', 1, ['app.version.package-json-unreadable']],
])('packaged %s with the manifest %s is %s', (isPackaged, manifest, version, reads, warnings) => {
  const log = createRecordingLog();
  let read = 0;
  const appVersion = createAppVersion({
    app: { isPackaged, version: '9.9.9' },
    packageJsonPath: '/package.json',
    readFile: () => {
      read += 1;
      return manifest;
    },
    log,
  });
  // Asked twice, because the first answer from the manifest is kept. That includes the fallback,
  // so a broken manifest is read once and warned of once.
  expect([appVersion(), appVersion()]).toEqual([version, version]);
  expect(read).toBe(reads);
  expect(log.lines.map(({ name }) => name)).toEqual(warnings);
});
