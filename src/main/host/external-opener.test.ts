/*
 * Checks that a link is either handed to the system or recorded, and that a failure is told
 * without it. The opener gets fakes for the system, the file and the log, so nothing is really
 * opened or written.
 */
import { expect, it } from 'vitest';
import { createRecordingLog } from '../../shared/testing/recording-log';
import { createExternalOpener, withoutLink } from './external-opener';

/**
 * The raw space and the `%20` make each form differ: `encodeURI` gives `%20` and `%2520`, parsing
 * gives `%20` twice, `decodeURI` gives two spaces.
 */
const LINK = 'https://site.example/sign in?token=a%20b';

it('fails and logs without the link', async () => {
  const log = createRecordingLog();
  const { openExternal } = createExternalOpener({
    openSystem: (url) => Promise.reject(new Error(`no handler for "${url}"`)),
    recorderPath: '',
    appendFile: () => undefined,
    log,
  });
  await expect(openExternal(LINK)).rejects.toThrow(/^no handler for "<url>"$/);
  expect(log.lines).toEqual([
    {
      level: 'warn',
      name: 'shell.open-external.failed',
      payload: { scheme: 'https:', host: 'site.example', reason: 'no handler for "<url>"' },
    },
  ]);
});

it('hands links to the recorder instead, also when it cannot write', async () => {
  const recorded: string[] = [];
  const { openExternal } = createExternalOpener({
    // Would fail the test if the link reached the system although a recorder is named.
    openSystem: () => Promise.reject(new Error('opened')),
    recorderPath: '/links',
    appendFile: (path, text) => {
      recorded.push(path, text);
      throw new Error('EACCES');
    },
    log: createRecordingLog(),
  });
  await openExternal(LINK);
  expect(recorded).toEqual(['/links', `${LINK}\n`]);
});

it.each([
  [LINK, '<url>'],
  [encodeURI(LINK), '<url>'],
  [decodeURI(LINK), '<url>'],
  ['https://site.example/sign%20in?token=a%20b', '<url>'],
  ['no handler', 'no handler'],
])('takes the link out of "%s"', (quoted, left) => {
  expect(withoutLink(`failed: ${quoted}, ${quoted}`, LINK)).toBe(`failed: ${left}, ${left}`);
});

// `decodeURI` throws on `%zz`, so that form drops out and the link as given is still replaced.
it('takes out a link that no parser accepts', () => {
  expect(withoutLink('no mailto:%zz', 'mailto:%zz')).toBe('no <url>');
});
