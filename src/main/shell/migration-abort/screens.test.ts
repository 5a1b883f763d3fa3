/*
 * Runs both screens against fake ports and checks the boxes, log lines and links they leave
 * behind. `setUp` records each box and opened link and answers the boxes from a script; a test
 * replaces single ports to make one step fail or hang. The first recorded box is the screen
 * itself, and a second one appears only after Send diagnostics, as the confirmation.
 */
import { describe, expect, test } from 'vitest';
import { createRecordingLog } from '../../../shared/testing/recording-log';
import type { BoxCopy } from './copy';
import {
  createDatabaseIncompleteScreen,
  createMigrationAbortScreen,
  type MigrationAbort,
  type SupportPorts,
} from './screens';

/**
 * Has no `cause`, so on its own it leads to the general copy; the tests spread their differences
 * over it.
 */
const abort: MigrationAbort = { reason: 'no room', attempt: 1, retry: 'will-retry', abortLimit: 3, everAborted: true };

/**
 * The default answer 1 presses the second button, so a test has to ask for Send diagnostics with a
 * 0. The remaining overrides are spread last into the ports and win over the fakes.
 */
function setUp({ answers = [1], ...ports }: Partial<SupportPorts> & { answers?: number[] } = {}) {
  const boxes: BoxCopy[] = [];
  const links: string[] = [];
  const log = createRecordingLog();
  const support: SupportPorts = {
    whenReady: async () => undefined,
    // Never settles, so readiness alone decides the race in the abort screen unless a test
    // replaces this.
    wait: () => new Promise(() => undefined),
    async showMessageBox(box) {
      boxes.push(box);
      // The box is already in the list, so the first one reads `answers[0]`. Boxes beyond the
      // script answer 0, which in the confirmation is its only button.
      return answers[boxes.length - 1] ?? 0;
    },
    openLogsFolder: async () => null,
    openExternal: async (url) => void links.push(url),
    appVersion: '3.0.0',
    deviceId: 'device-1',
    brand: { displayName: 'Player Preview', diagnosticsEmail: 'logs@example.org' },
    log,
    ...ports,
  };
  return { boxes, links, log, support };
}

describe('the abort screen', () => {
  test.each([
    ['in-use', 'Another program is using your content. Wait a moment, then open the app again.'],
    ['disk-full', "This computer's disk is full. Make some room, then open the app again."],
  ] as const)('says what the operator can do about %s', async (cause, message) => {
    const { boxes, support } = setUp();
    await createMigrationAbortScreen(support)({ ...abort, cause });
    expect(boxes[0]?.message).toBe(message);
  });

  // The empty difference keeps `will-retry` and no cause. The last row shows that a cause wins
  // over `retry`: although the retries have stopped, the box is the one about loading.
  test.each([
    [{}, 'could not prepare your content for this version', 'will try again the next time you open it.'],
    [
      { retry: 'stopped' },
      'could not prepare your content for this version',
      'has tried a few times now and will not try again on its own.',
    ],
    [
      { retry: 'stopped', cause: 'engine-unloadable' },
      'could not start on this computer',
      'from loading, so it cannot open.',
    ],
  ] as const)('for %j', async (difference, message, part) => {
    const { boxes, log, support, links } = setUp();
    await createMigrationAbortScreen(support)({ ...abort, ...difference });
    expect(boxes).toHaveLength(1);
    expect(boxes[0]).toMatchObject({
      title: 'Player Preview',
      message: `Player Preview ${message}`,
      buttons: ['Send diagnostics', 'Quit'],
      defaultId: 1,
      cancelId: 1,
    });
    expect(boxes[0]?.detail).toContain(`Player Preview ${part}`);
    expect(log.lines.map(({ name }) => name)).toEqual(['shell.migration-abort.shown']);
    // Button 1 was pressed, so no mail may have been prepared.
    expect(links).toEqual([]);
  });

  test('is drawn after a while even if the application never becomes ready', async () => {
    const never = () => new Promise<never>(() => undefined);
    const waits: number[] = [];
    // Settles at once and notes the time asked for, so the twenty seconds are checked without
    // being spent.
    const { boxes, support } = setUp({ whenReady: never, wait: async (ms) => void waits.push(ms) });
    await createMigrationAbortScreen(support)(abort);
    expect([boxes.length, waits]).toEqual([1, [20_000]]);
  });

  test('a box that fails counts as closed', async () => {
    // The rejection is logged after the line about the screen and then counts as an answer that
    // matches no button, so no link is opened.
    const { log, support, links } = setUp({ showMessageBox: () => Promise.reject(new Error('no display')) });
    await createMigrationAbortScreen(support)(abort);
    expect(log.lines.at(-1)).toMatchObject({
      name: 'shell.migration-abort.box-failed',
      payload: { reason: 'no display' },
    });
    expect(links).toEqual([]);
  });
});

describe('Send diagnostics says what happened', () => {
  // A function, so that the rejection arises only when the port is called; a promise rejected
  // while the table is built could be reported as unhandled before its test runs.
  const refused = () => Promise.reject(new Error('refused'));
  // The last two columns are the start of the confirmation's detail and a part of the mail's body.
  // The latter is null where opening the link was refused, as no link is recorded then.
  test.each([
    ['all opened', {}, 'Almost there', 'Your diagnostics logs folder has opened', 'that has just opened'],
    [
      'the folder did not open',
      { openLogsFolder: async () => 'denied' },
      'Almost there',
      'A message to our support team is waiting',
      'Help & Support',
    ],
    [
      'the mail did not open',
      { openExternal: refused },
      'We could not open your mail app',
      'Please email logs@example.org',
      null,
    ],
  ])('when %s', async (_, ports, message, detail, mail) => {
    // The first 0 presses Send diagnostics, the second closes the confirmation.
    const { boxes, links, support } = setUp({ answers: [0, 0], ...ports });
    await createMigrationAbortScreen(support)(abort);
    expect(boxes[1]).toMatchObject({ message, buttons: ['Quit'] });
    expect(boxes[1]?.detail.startsWith(detail)).toBe(true);
    if (mail === null) return;
    // In a `mailto:` link the address is the path, and reading the parameters decodes them, so
    // these checks work on plain text.
    const link = new URL(links[0] ?? '');
    expect([link.pathname, link.searchParams.get('subject')]).toEqual(['logs@example.org', 'device-1']);
    expect(link.searchParams.get('body')).toContain(mail);
    // Looks at the raw link, because URL parsing drops line breaks and would hide a missing
    // encoding.
    expect(links[0]).not.toMatch(/[ \n]/);
  });

  test('a computer without a device identifier is unknown', async () => {
    const { links, support } = setUp({ answers: [0], deviceId: null });
    await createMigrationAbortScreen(support)(abort);
    expect(links[0]).toContain('?subject=Unknown%20device&body=');
    // The same replacement fills the subject and the body's device line: `%3A` is the colon, `%20`
    // a blank and `%0A` the line break after it.
    expect(links[0]).toContain('Device%3A%20Unknown%20device%0A');
  });
});

describe('the database-incomplete screen', () => {
  test('stays away when every column is there', async () => {
    const { boxes, log, support } = setUp();
    await createDatabaseIncompleteScreen(support)({ columns: [] });
    // The log stays empty too, since the screen returns before it writes its line.
    expect([boxes, log.lines]).toEqual([[], []]);
  });

  test('lets the application go on, and says so', async () => {
    // One answer is enough: the confirmation falls back to 0, its Continue button.
    const { boxes, log, support } = setUp({ answers: [0] });
    await createDatabaseIncompleteScreen(support)({ columns: ['files.status', 'playlists.name'] });
    expect(boxes.map(({ buttons }) => buttons)).toEqual([['Send diagnostics', 'Continue'], ['Continue']]);
    expect(log.lines[0]).toMatchObject({
      name: 'shell.database-incomplete.shown',
      payload: { columns: 'files.status,playlists.name' },
    });
  });
});
