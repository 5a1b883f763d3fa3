import { Dialog, DialogTitle } from '../../../../kit/dialogs/dialog';
import { Spell } from '../../../../window/spelling/spelling';
import { AudioSetupPanel, type AudioSetupStore } from '../../../settings/audio-setup';

/** How this computer is plugged in, without leaving the service. Its keys move its own sliders, and never the slides. */
export function PresenterAudioSetup({
  store,
  open,
  onClose,
}: {
  readonly store: AudioSetupStore;
  readonly open: boolean;
  readonly onClose: () => void;
}) {
  const title = (
    <DialogTitle>
      <Spell>Audio Setup</Spell>
    </DialogTitle>
  );
  return (
    <Dialog open={open} harmless onClose={onClose} className="qx-dialog qx-presenter-audio-setup">
      {open && <AudioSetupPanel store={store} head={title} />}
    </Dialog>
  );
}
