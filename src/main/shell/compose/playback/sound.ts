/*
 * Answers the windows' requests about the sound output, and pushes each change of it to all
 * windows whose page still exists.
 */
import { contract, pushes } from '../../../../shared/ipc';
import { register } from '../../../utils/register';
import type { Launch } from '../application/launch';

/** What the windows can't learn of the device that they sound on. */
export function composeSound({ shell, channels }: Pick<Launch, 'shell' | 'channels'>): void {
  const { sound, windows } = shell;
  register(channels.ipc, contract.sound, {
    getSoundOutput: sound.output,
    // Any count but 2 opens 8: a request for 6 gets 8.
    openSoundOutputs: (count) => sound.openOutputs(count === 2 ? 2 : 8),
  });
  sound.on('changed', (output) => {
    for (const { page } of windows.all()) {
      if (!page.isDestroyed()) page.push(pushes['sound:output-changed'].channel, output);
    }
  });
}
