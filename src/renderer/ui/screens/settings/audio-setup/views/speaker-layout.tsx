/*
 * Shows how macOS has the device's speakers laid out, and lets the user change that, put it back
 * or restart the application. What appears depends first on whether there is a reading, then on
 * whether this device's layout was changed, and last on the notice worked out from the reading,
 * the device and the rig's layout. Every action goes through the speaker layout store, and its
 * button is disabled while a session is open.
 */
import { useStore } from 'zustand';
import { Button } from '../../../../kit/controls/button';
import { Icon } from '../../../../kit/controls/icon';
import { ConfirmDialog } from '../../../../kit/dialogs/confirm-dialog';
import { useShellApi } from '../../../../window/shell-api';
import { Spell } from '../../../../window/spelling/spelling';
import { SPEAKER_LAYOUT_COPY as COPY, speakerLayoutNotice } from '../facts/speaker-layout';
import type { Setup } from './setup';

/** Says when macOS keeps outputs of the device from the application, and offers to change that. */
export function SpeakerLayout({ setup }: { readonly setup: Setup }) {
  // The store waits for this question's answer before it changes a layout. Its dialog is mounted
  // beside the notice, not inside, because the notice can draw nothing while the question must
  // still be answerable.
  const { question } = setup.store.speakerLayout;
  const prompt = useStore(question.state);
  return (
    <>
      <Notice setup={setup} />
      <ConfirmDialog prompt={prompt} onAnswer={question.answer} />
    </>
  );
}

function Notice({ setup: { store, rig, device, sessionOpen } }: { readonly setup: Setup }) {
  const { speakerLayout } = store;
  const { reading, changed, failure } = useStore(speakerLayout);
  const app = useShellApi().tenant.config?.app.appName ?? '';
  const notice = speakerLayoutNotice(reading, device, rig.layout);
  if (!reading) return null;
  // A failure counts only for the device it happened on: one kept for device A shows nothing while
  // the reading is of device B.
  const hasFailed = failure?.uid === reading.uid ? failure.step : null;
  const held = sessionOpen && (
    <div>
      <Spell>{COPY.notDuringService(app)}</Spell>
    </div>
  );

  // Comes before the notice, since a changed layout reaches the application's sound only when it
  // starts. Putting the old setup back leads here as well: both actions record the device in
  // `changed` when they succeed.
  if (changed === reading.uid) {
    return (
      <div className="qx-warning-box qx-offer">
        <Icon name="rotate-right" />
        <div className="qx-row-words">
          <div>
            <Spell>{COPY.restart(app)}</Spell>
          </div>
          {held}
          {hasFailed === 'restart' && (
            <div className="qx-tone-warning" role="alert">
              <Spell>{COPY.notRestarted(app)}</Spell>
            </div>
          )}
          <span className="qx-actions">
            <Button variant="warning" size="sm" disabled={sessionOpen} onClick={() => void speakerLayout.restart()}>
              <Spell>Restart now</Spell>
            </Button>
          </span>
        </div>
      </div>
    );
  }
  if (!notice) return null;
  // 'replaced' is the one notice that isn't a warning: it gets the plain box, without the tip or
  // the offer to use all outputs. Putting back depends on `reading.saved` alone, so it can stand
  // under either kind.
  const isAmiss = notice !== 'replaced';
  return (
    <div className={isAmiss ? 'qx-warning-box qx-offer' : 'qx-notice qx-offer'}>
      <Icon name={isAmiss ? 'triangle-exclamation' : 'circle-check'} />
      <div className="qx-row-words">
        <div>
          <Spell>{notice === 'hidden' ? COPY.hidden(app, device.outputs, reading.outputs) : COPY[notice](app)}</Spell>
        </div>
        {isAmiss && (
          <div>
            <Spell>{COPY.tip(app)}</Spell>
          </div>
        )}
        {held}
        {hasFailed === 'change' && (
          <div className="qx-tone-warning" role="alert">
            <Spell>{COPY.notChanged}</Spell>
          </div>
        )}
        <span className="qx-actions">
          {isAmiss && (
            <Button
              variant="warning"
              size="sm"
              disabled={sessionOpen}
              onClick={() => void speakerLayout.nameAllOutputs()}
            >
              <Spell>Use all outputs</Spell>
            </Button>
          )}
          {reading.saved && (
            <Button variant="ghost" size="sm" disabled={sessionOpen} onClick={() => void speakerLayout.putBack()}>
              <Spell>Put back the old speaker setup</Spell>
            </Button>
          )}
        </span>
      </div>
    </div>
  );
}
