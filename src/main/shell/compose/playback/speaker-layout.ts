import { contract } from '../../../../shared/ipc';
import { runToEnd } from '../../../host/programs';
import { createSpeakerLayout } from '../../../speaker-layout/speaker-layout';
import { register } from '../../../utils/register';
import type { Launch } from '../application/launch';

/** What macOS takes the outputs of the sound device for; other systems have no such thing. */
export function composeSpeakerLayout(
  { shell, paths, channels, settingsFile, isMac, log }: Launch,
  isServiceActive: () => boolean,
): void {
  const speakerLayout = createSpeakerLayout({
    isMac,
    runHelper: (args) => runToEnd(paths.speakerLayoutHelper, args),
    settings: settingsFile,
    isServiceActive,
    relaunch() {
      shell.app.relaunch();
      shell.app.quit();
    },
    log,
  });
  register(channels.ipc, contract.speakerLayout, speakerLayout);
}
