/*
 * Runs the follower against a fake pactl that ends at its first run and stays at its second, and
 * checks that a new listener starts either way, while renewed is called just for a failure.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { followServer } from './follow-server';

test.each([
  ['has failed with its server', 1, 'exit 1'],
  ['was ended by somebody', 0, 'kill -KILL $$'],
])('a listener that %s is followed by another, and what plays finds its server anew %i times', async (...given) => {
  const [, renewals, end] = given;
  const folder = mkdtempSync(join(tmpdir(), 'follow-'));
  // The runs file counts the starts: with one line in it the script ends as the case says. An exit
  // code of 1 means a lost server, a signal gives a null code and doesn't.
  const script = `#!/bin/sh\necho one >> ${folder}/runs\n[ $(wc -l < ${folder}/runs) = 1 ] && ${end}\nexec sleep 5\n`;
  writeFileSync(join(folder, 'pactl'), script, { mode: 0o755 });
  const news = { changed: vi.fn(async () => undefined), renewed: vi.fn(async () => undefined) };
  const stop = followServer(news, {
    environment: { PATH: `${folder}:${process.env.PATH}` },
    ask: async () => 'Server Name: PulseAudio (on PipeWire 0.3.65)',
    report: (error) => expect.fail(String(error)),
  });
  // The pause before a new listener is 1000 ms, so the wait needs more than that.
  await vi.waitFor(() => expect(readFileSync(join(folder, 'runs'), 'utf8')).toBe('one\none\n'), 5000);
  expect(news.renewed).toHaveBeenCalledTimes(renewals);
  stop();
  rmSync(folder, { recursive: true });
});
