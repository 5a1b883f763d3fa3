/*
 * Turns a fake page hidden and visible and checks the order of the calls that reach the client.
 */
import { expect, it } from 'vitest';
import { resyncOnRestore } from './resync-on-restore';

it('leaves a hidden stage alone, and puts it in its place before it is followed again', async () => {
  const asked: string[] = [];
  const page = Object.assign(new EventTarget(), { hidden: true });
  const stop = resyncOnRestore(page, {
    suspendFollow: () => asked.push('suspend'),
    resumeFollow: () => asked.push('resume'),
    resyncFromLastState: async () => void asked.push('resync'),
  });

  async function turn(hidden: boolean) {
    page.hidden = hidden;
    page.dispatchEvent(new Event('visibilitychange'));
  }
  turn(false);
  // Hidden again while the resync is still awaited, so no 'resume' may come before the second
  // 'suspend'.
  turn(true);
  await null;
  expect(asked).toEqual(['suspend', 'resync', 'suspend']);
  turn(false);
  await null;
  stop();
  // After the stop, hiding adds no further 'suspend'.
  turn(true);
  expect(asked.slice(3)).toEqual(['resync', 'resume']);
});
